#pragma once

#include "characters/AbstractLogic.h"
#include "config/ids/Ids.h"

namespace Game {
class AbstractWeapon;
}

namespace Game::CharacterLogic {

// How a boss fights: it walks for a while, then takes a stand, fires its gun and calls an air strike, and rests a
// moment before it walks on. While it stands its usual weapon is quiet.
class BossLogic : public AbstractLogic {
    REFLECTED(BossLogic)

public:
    void OnStart(int& freeNetworkId) override;
    void OnDeath(const Health::DeathInfo& info) override;
    void ServerUpdate(bool fullUpdate) override;
    void ClientUpdate() override;

private:
    void SetAttackState(bool value);
    void FireWeapons();

    // Seconds.
    float rangeAttackDelay = 10;   // between two stands
    float rangeAttackDuration = 5; // of a stand
    float mgDelayFromStart = 2;    // until the gun fires
    float asDelayFromStart = 4;    // until the air strike is called
    float stopPeriodAfterAttack = 2;
    Data::WeaponId airstrikeId;
    // Half the sides of the place that it hits.
    float xRange = 25;
    float zRange = 24;
    AbstractWeapon* _weapon = nullptr;
    Engine::Transform* _airstrikeMuzzleFlashPos = nullptr;

    float _currentTimer = 0; // seconds left of what it does now
    AbstractWeapon* _airStrike = nullptr;
    bool _wasInAttackState = false; // as was seen where the match is only followed
};

} // namespace Game::CharacterLogic
