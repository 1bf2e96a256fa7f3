#pragma once

#include "battle/BattlePlayer.h"
#include "battle/KillerData.h"

namespace Game {

struct SelectPresetData {
    Game::KillerData killerData;
    int time = 0; // game time at which the choice was offered
    int activePresetIndex = 0;
    std::vector<std::uint8_t> isPresetBlocked;
};

// The way from the battle to the panels that let its player choose.
class BattleUIHelper {
public:
    bool IsSelectingPreset() const;
    void HandleOfflineSelectPreset(float respawnDelay, const BattleManager::Player& player, Character* killer);
    // Once per frame.
    void Update();

    Engine::Event<const SelectPresetData&> OnSelectPreset;
    Engine::Event<> OnSelectPresetFinished;
    float SelectPresetTime = 0; // seconds left

private:
    bool _isChoiceOpen = false;
};

} // namespace Game
