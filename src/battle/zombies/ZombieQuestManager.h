#pragma once

#include "config/ids/Ids.h"
#include "content/battle/ZombieModeData.h"

namespace Game {
class ZombieQuestData;
}

namespace Game::ZombieMode {

// The short task of a floor. It opens the best of the boxes.
class ZombieQuestManager {
public:
    // A new floor: one of the wave's quests begins, if it has any.
    void OnFloorReached(const ZombieModeData::Wave& wave);
    // What happened to a player during the wave.
    void OnInjured();
    void OnDamage();
    void UpdateLogic(bool isWaveActive);

    Data::ZombieQuestId CurrentQuestId() const;
    // Also while there is none.
    bool IsQuestFailed() const { return _isQuestFailed; }
    GameTime CompleteTargetTS() const { return _completeTargetTS; } // of a quest against time

private:
    void OnQuestStart();
    void Fail();

    const ZombieQuestData* _currentQuest = nullptr;
    GameTime _questStartTimestamp;
    GameTime _completeTargetTS;
    bool _isQuestFailed = true;
};

} // namespace Game::ZombieMode
