/*
 * Keeps the bullet shield as a pool of points: it is filled from the character's maximum health,
 * drained by hits and restored after a pause without them. Hits and restoring meet in the
 * remaining amount and the time of the last hit. SetBulletShield has to come first, since charging
 * and updating do nothing without a shield.
 */
#include "characters/IncomingLogic.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "characters/Character.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game::CharacterLogic {

REFLECT(IncomingLogic::BulletShieldSettings, Engine::NoBase, FIELD(_shieldAmount), FIELD(_restorationTime),
        FIELD(_restorationPause), FIELD(_ignoreDamage))
REFLECT(IncomingLogic, AbstractLogic)

void IncomingLogic::SetBulletShield(const BulletShieldSettings& settings) {
    _bulletShieldSettings = settings;
    _hasBulletShield = IsBulletShieldEnabled = true;
    // Worked out once: 0.5 of 1000 gives 500, and a later change of the maximum health doesn't
    // alter it until the shield is set again.
    _bulletShieldMax = settings.ShieldAmount() * static_cast<float>(_c->Health()->GetMaxValue());
    _bulletShieldRemaining = _bulletShieldMax;
}

void IncomingLogic::ChargeBulletShield() {
    if (!_hasBulletShield)
        return;
    IsBulletShieldEnabled = true;
    _bulletShieldRemaining = _bulletShieldMax;
}

void IncomingLogic::HandleBulletHit(int damage) {
    // Not held at zero: a hit of 30 on 20 leaves -10, which IsBulletShieldActive takes as down.
    _bulletShieldRemaining -= static_cast<float>(damage);
    _bulletShieldLastHitTime = Vexnet::NetworkEnviroment::Now();
    if (_bulletShieldRemaining < 0)
        OnBulletShieldEnd.Raise();
}

bool IncomingLogic::CanReflectDamage(DamageType type) const {
    const std::vector<DamageType>& ignored = _bulletShieldSettings._ignoreDamage;
    // The list names the exceptions, so an empty one lets every type be reflected.
    return std::find(ignored.begin(), ignored.end(), type) == ignored.end();
}

void IncomingLogic::ServerUpdate(bool) {
    if (!_hasBulletShield || !IsBulletShieldEnabled || _bulletShieldRemaining >= _bulletShieldMax)
        return;
    // Counted from the latest hit, so each new one puts the restoring off by a whole pause.
    const GameTime restoredFrom = Vexnet::NetworkEnviroment::TimeManager().ConvertToGameTime(
        _bulletShieldLastHitTime, _bulletShieldSettings.RestorationPause());
    if (restoredFrom < Vexnet::NetworkEnviroment::Now())
        _bulletShieldRemaining += _bulletShieldSettings.RestorationTime() / Engine::Time::FixedDeltaTime();
}

void IncomingLogic::OnRevive() {
    _bulletShieldLastHitTime = {};
    ChargeBulletShield();
}

} // namespace Game::CharacterLogic
