/*
 * Deals the damage of a held beam and drives its colour and sound. On the host, MakeAttack turns a
 * rate per second into whole points for each call and takes them from the aimed target.
 * OnLateUpdateEvent follows the firing power of the same owner, whom MakeAttack stores in
 * _attackOwner, so before the first attack that power is 0.
 */
#include "weapons/special/LaserWeapon.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "characters/vehicles/RollingBall.h"
#include "characters/weapon/AimLogic.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

namespace Game {

namespace Mathf = Engine::Mathf;
using Vexnet::NetworkEnviroment;

REFLECT(LaserWeapon, ProjectileWeapon, FIELD(_damagePerSecond), FIELD(_colorGradient), FIELD(_defaultScale),
        FIELD(_maxDamageScale), FIELD(_laserLoop, Engine::MayBeMissing), FIELD(_defaultVolume), FIELD(_maxVolume),
        FIELD(_defaultPitch), FIELD(_maxPitch))

float LaserWeapon::FiringPower() const {
    return _attackOwner ? _attackOwner->aim->sync.fireSettingsPower : 0;
}

float LaserWeapon::LaserBeamScale() const {
    return Mathf::Lerp(_defaultScale, _maxDamageScale, FiringPower());
}

void LaserWeapon::OnEnable() {
    ProjectileWeapon::OnEnable();
    _damageBuffer = 0;
}

void LaserWeapon::OnDisable() {
    ProjectileWeapon::OnDisable();
    StopLoop(0);
}

void LaserWeapon::StopLoop(float delay) {
    // The source is forgotten as it is stopped, so a second call does nothing. As it only ever
    // comes from _laserLoop, that pointer needs no test here.
    if (std::exchange(_laserLoopSource, nullptr))
        _laserLoop->Stop(delay);
}

void LaserWeapon::MakeAttack(Character* owner, GameTime) {
    // Stored before the host test, because clients need the owner for colour, width and sound too.
    _attackOwner = owner;
    const auto* settings = static_cast<const ProjectileWeaponSettings*>(GetSettings(owner));
    if (!NetworkEnviroment::IsHost() || !settings)
        return;
    const BattleManager& battle = *BattleManager::Instance();
    const CharacterLogic::AimLogic& aim = *owner->aim;
    const BattleEntity* entity = aim.sync.aimTarget.Get();
    const Character* target = entity ? battle.GetCharacter(entity) : nullptr;
    const ImpactDealer dealer{owner, Game::DamageType::Radiation};
    const CharacterLogic::ModificatorsLogic* modificators = target ? target->modificators : nullptr;
    const float share = modificators ? modificators->IncomingShareOf(dealer.damageType) *
                                           modificators->IncomingShareFrom(owner->WorldPosition())
                                     : 1;
    // The fraction is carried over instead of being lost in each call. At 2.6 points a call, the
    // first deals 2 and keeps 0.6, and the next has 3.2, deals 3 and keeps 0.2.
    _damageBuffer += _damagePerSecond * battle.GetDamageMultiplier(target, owner) * settings->bulletDamageMult *
                     (aim.sync.isBackAim ? aim.BackAimDamageMult() : 1) * share * Engine::Time::FixedDeltaTime();
    const int damage = static_cast<int>(_damageBuffer);
    _damageBuffer -= static_cast<float>(damage);
    // The whole points have left the buffer by now, so a beam that hits nobody doesn't save them
    // up for the next target.
    if (!target || damage <= 0)
        return;
    Health& health = RollingBallControllable::ArmourOf(*target);
    health.SetValue(health.GetValue() - damage, dealer);
}

void LaserWeapon::OnLateUpdateEvent() {
    ProjectileWeapon::OnLateUpdateEvent();
    if (!LaserBeam())
        return;
    for (auto* shape : LaserBeam()->GetSceneObject().GetComponentsInChildren<Engine::ShapeRenderer>(true))
        shape->color = _colorGradient.Evaluate(FiringPower());
    if (!_laserLoop || !_attackOwner)
        return;
    if (!IsLaserBeamShown()) {
        constexpr float fade = 0.15f;
        StopLoop(fade);
        return;
    }
    if (!_laserLoopSource)
        _laserLoopSource = _laserLoop->Play();
    // If Play gave no source, the field is still null and the next update tries again.
    if (!_laserLoopSource || !_laserLoopSource->clip)
        return;
    _laserLoopSource->clip->volume = Mathf::Lerp(_defaultVolume, _maxVolume, FiringPower());
    // With a range of 1 to 2, half the firing power gives a pitch of 1.5.
    _laserLoopSource->clip->pitch = Mathf::Lerp(_defaultPitch, _maxPitch, FiringPower());
}

} // namespace Game
