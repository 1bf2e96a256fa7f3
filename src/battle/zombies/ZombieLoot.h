#pragma once

#include "battle/loot/LootBoxes.h"
#include "battle/loot/LootHelper.h"

namespace Game::ZombieMode {

class ZombieQuestManager;

// A box on the platform. It can be searched between two floors, while its lid is open.
class ZombieLootBox : public AbstractLootBox {
    REFLECTED(ZombieLootBox)

public:
    bool Unlocked() const override;
    void SetUnlocked(bool value) override;

protected:
    GameTime GetLockTimestamp() const override;
};

// The boxes are open from the end of a floor's wave until the next floor is reached. The last one is the reward of
// the floor's quest.
class ZombieLootManager : public LootHelperBase {
public:
    ZombieLootManager(const std::vector<ZombieLootBox*>& lootBoxes, const ZombieQuestManager& questManager);

    void OnFloorCleared();
    void CloseBoxes();
    // For developers.
    void CheatGiveLoot(Loot::LootType type, Character& character);

private:
    const ZombieQuestManager& _questManager;
};

} // namespace Game::ZombieMode
