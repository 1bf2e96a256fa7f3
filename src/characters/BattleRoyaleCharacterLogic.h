#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "battle_net/LogicSyncComponent.h"
#include "characters/AbstractLogic.h"
#include "content/loot/UniversalLootId.h"

namespace Game {

class BattleRoyaleGameLogic;

namespace BattleRoyale {
class PostMortemBox;
}

namespace CharacterLogic {

// What the character found in a battle royale, and what the zone does to it.
class BattleRoyaleCharacterLogic : public AbstractLogic {
    REFLECTED(BattleRoyaleCharacterLogic)

public:
    struct SyncData {
        static constexpr int MAXIMUM_PERK_COUNT = 32;

        void Fields(Vexnet::Wire& wire);
        // Perks only come, so their number tells.
        bool IsDifferent(const SyncData& other) const;

        bool inSafeZone = true;
        UniversalLootId PrimaryWeaponLootId, SecondaryWeaponLootId, AbilityLootId;
        std::vector<UniversalLootId> currentPerks;
    };

    bool InSafeZone() const { return syncData.inSafeZone; }
    bool GotValidLoot() const;
    // Takes something new in the place of what it had of that kind.
    void UpdateSelectedLoot(const UniversalLootId& lootId);
    // It drops where the character dies.
    void SetPostMortemBox(BattleRoyale::PostMortemBox& box);

    void OnAwake(Character& character) override;
    void OnDeath(const Health::DeathInfo& info) override;
    void ServerUpdate(bool fullUpdate) override;

    SyncData syncData;

private:
    void UpdateZoneDamage(float passed);

    const BattleRoyaleGameLogic* _gameLogic = nullptr; // none in other modes
    BattleRoyale::PostMortemBox* _postMortemBox = nullptr;
    float _acommulatedZoneDmg = 0; // less than one point of health
};

} // namespace CharacterLogic

class SyncBattleRoyaleCharacterLogic
    : public LogicSyncComponent<SyncBattleRoyaleCharacterLogic, CharacterLogic::BattleRoyaleCharacterLogic::SyncData,
                                CharacterLogic::BattleRoyaleCharacterLogic> {
    REFLECTED(SyncBattleRoyaleCharacterLogic)

public:
    static int Number();
    CharacterLogic::BattleRoyaleCharacterLogic::SyncData& Record() const { return _syncable->syncData; }
};

class AddBattleRoyaleCharacterLogic : public AbstractModificator {
    REFLECTED(AddBattleRoyaleCharacterLogic)

public:
    void Modify(Character& character, int& freeNetworkId) const override;
};

} // namespace Game
