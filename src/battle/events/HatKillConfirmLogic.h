#pragma once

#include "battle/events/BattleCollectibleItem.h"
#include "characters/AbstractLogic.h"
#include "content/events/GameplayEventHatKillConfirmData.h"

namespace Game::CharacterLogic {

// Lets the character drop something when it dies, by who killed it and by its player's hat.
class HatKillConfirmLogic : public AbstractLogic {
    REFLECTED(HatKillConfirmLogic)

public:
    void OnDeath(const Health::DeathInfo& info) override;

protected:
    using Drops = GameplayEventHatKillConfirmData::GameModeDropsModificaticationConfig;

    void Setup(const GameplayEventHatKillConfirmData& event, CollectibleItemsPool& pool);
    // None: nothing drops.
    virtual const Drops* FindDrops() const = 0;
    virtual Data::BattleCollectibleItemId DropForAlly(const Drops&) const { return {}; }

    const GameplayEventHatKillConfirmData* _event = nullptr;

private:
    Data::BattleCollectibleItemId SelectBattleCollectibleToSpawn(const Character* killer) const;
    void SpawnBattleCollectible(Data::BattleCollectibleItemId id, Character* killer) const;

    CollectibleItemsPool* _collectibleItemsPool = nullptr;
};

// By the best hat that the player owns. What isn't a hat of the event counts as none, for which there is a drop, too.
class HatAccountKillConfirmLogic : public HatKillConfirmLogic {
    REFLECTED(HatAccountKillConfirmLogic)

public:
    void Setup(const GameplayEventHatKillConfirmData& event, CollectibleItemsPool& pool, Data::HatId bestHat);

protected:
    const Drops* FindDrops() const override;
    Data::BattleCollectibleItemId DropForAlly(const Drops& drops) const override {
        return drops.AllyDropData().CollectibleItemId();
    }

private:
    Data::HatId _bestHatId;
};

// By the hat of the event that the character wears, and only for its enemies.
class HatEquippedKillConfirmLogic : public HatKillConfirmLogic {
    REFLECTED(HatEquippedKillConfirmLogic)

public:
    using HatKillConfirmLogic::Setup;

protected:
    const Drops* FindDrops() const override;
};

} // namespace Game::CharacterLogic
