#pragma once

#include "battle_net/WireRecord.h"
#include "characters/AbstractLogic.h"
#include "content/loadout/CharacterSpawnData.h"

namespace Game::CharacterLogic {

// Who the character is in the battle, and what its wounds and death mean to the match.
class BattleLogic : public AbstractLogic {
    REFLECTED(BattleLogic)

public:
    struct SyncDataBasic : Vexnet::WireRecord<SyncDataBasic> {
        void Fields(Vexnet::Wire& wire);
        bool operator==(const SyncDataBasic&) const = default;

        bool isActiveAvatar = false; // of its player's characters, the one in play
        bool isBlobVisible = false;  // the shadow below it while it is in the air
    };

    bool IsNPC() const { return _isNPC; }
    // As players count it, from 1.
    int HeroLevel() const { return spawnData.hero.level + 1; }
    void ProcessPlayerKill(Character* victim);

    void OnStart(int& freeNetworkId) override;
    void OnDeath(const Health::DeathInfo& info) override;
    void OnInjure(const Health::DeathInfo& info) override;
    void OnRevive() override;
    void OnCure() override;

    Engine::Event<Character*> OnPlayerKill;

    SyncDataBasic sync;
    std::string playerId;
    std::string playerName;
    std::uint8_t groupIndex = 0;
    CharacterSpawnData spawnData; // with levels from 0
    bool isLocal = false;
    bool isBot = false;
    int playerIndex = -1; // none for characters without a player's place
    std::string Name;
    std::string Tag;
    std::uint8_t TagColor = 0;

private:
    void OnHealthChanged(const Health::ChangeInfo& change);
    void TrackDamage(const Health::ChangeInfo& change);
    Engine::Routine DisableBattleEntity();

    float _battleEntityDisableDelay = 0.2f; // seconds after death
    bool _isNPC = false;
};

} // namespace Game::CharacterLogic
