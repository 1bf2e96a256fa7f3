#pragma once

#include "battle/events/BattleCollectibleItem.h"
#include "characters/AbstractLogic.h"
#include "content/events/GameplayEventHatKillConfirmData.h"

namespace Game::CharacterLogic {

// Lets the character drop something when it dies, by the hat that it wears and by who killed it.
class HatKillConfirmLogic : public AbstractLogic {
    REFLECTED(HatKillConfirmLogic)

public:
    // The hats of the account count for its best one, the equipped one only against enemies.
    enum class Rule : std::uint8_t { EquippedHat, AccountHat };

    void Setup(const GameplayEventHatKillConfirmData& event, const CollectibleItemsPool& pool, Rule rule,
               Data::HatId bestHat = {});
    void OnDeath(const Health::DeathInfo& info) override;

private:
    using Drops = GameplayEventHatKillConfirmData::GameModeDropsModificaticationConfig;

    const Drops* FindDrops() const;
    Data::BattleCollectibleItemId SelectBattleCollectibleToSpawn(const Character* killer) const;

    const GameplayEventHatKillConfirmData* _event = nullptr;
    const CollectibleItemsPool* _collectibleItemsPool = nullptr;
    Rule _rule = Rule::EquippedHat;
    Data::HatId _bestHatId;
};

} // namespace Game::CharacterLogic
