#include "weapons/missiles/MissileDefense.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/effects/ParticlesEmitter.h"
#include "core/settings/LocalSettings.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/BulletTrails.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/missiles/MissileVisuals.h"

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(MissileDefenseTrigger, Utils::FastBehaviour, FIELD(_detectionCollider))
REFLECT(MissileDefense, AbstractMissile, FIELD(_canDetectAllyMissiles), FIELD(_shotsCount), FIELD(_hasLiveTimeLimit),
        FIELD(_liveTimeLimit), FIELD(_reloadTime), FIELD(_mountTime), FIELD(_maxMountDelay), FIELD(_selfDestructDelay),
        FIELD(_aimLayer), FIELD(_trigger), FIELD(_effectStart), FIELD(_aimRoot), FIELD(_trailEffectTemplates),
        FIELD(_muzzleFlashTemplate), FIELD(_detectionRadiusEffectTemplate, Engine::MayBeMissing),
        FIELD(_shotAudioPlayer, Engine::MayBeMissing), FIELD(_mountAudioPlayer, Engine::MayBeMissing),
        FIELD(_animator, Engine::MayBeMissing), FIELD(_battleTarget), FIELD(_shotTrigger), FIELD(_colliderMaterial))
REFLECT(MissileDefenseAimReset, Engine::StateMachineBehaviour)
REFLECT(MissileDefenseToggleDetectionEffect, Engine::StateMachineBehaviour)

float MissileDefenseTrigger::DetectionRadius() const {
    return _detectionCollider->Radius();
}

void MissileDefenseTrigger::Awake() {
    if (!NetworkEnviroment::IsClientBehaviour(GetSceneObject().GetComponentInParent<Vexnet::NetworkIdentity>()))
        AddEvent(EventType::OnTriggerEnter);
}

void MissileDefenseTrigger::OnTriggerEnterEvent(Engine::Collider& other) {
    auto* missile = other.GetSceneObject().GetComponent<AbstractMissile>();
    if (missile && missile->CanBeDetectedByMissileDefense())
        onMissileDetect.Raise(missile);
}

void MissileDefense::Awake() {
    AbstractMissile::Awake();
    if (!IsClientBehaviour())
        _trigger->onMissileDetect.Add(this, &MissileDefense::OnMissileDetect);
    if (NetworkEnviroment::IsServer())
        return;
    for (const BulletTrailsSystem* trail : _trailEffectTemplates)
        _trailEffects.push_back(BulletTrailsManager::Instance()->SpawnTrails(*trail));
    if (_muzzleFlashTemplate && LocalSettings::Instance().ShowMuzzleFlash()) {
        Engine::SceneObject& flash = Engine::Instantiate(*_muzzleFlashTemplate, _effectStart);
        flash.GetTransform().SetLocalPosition({});
        flash.GetTransform().SetLocalRotation({});
        _muzzleFlashEmitters = flash.GetComponentsInChildren<ParticlesEmitter>(true);
    }
    if (_detectionRadiusEffectTemplate) {
        _detectionRadiusEffect = &Engine::Instantiate(*_detectionRadiusEffectTemplate);
        _detectionRadiusEffect->GetTransform().SetLocalScale(Vector3::One() * (2 * _trigger->DetectionRadius()));
        _detectionRadiusEffect->SetActive(false);
    }
}

void MissileDefense::SetAbilityOwner(const AbstractAbility* abilityOwner) {
    AbstractMissile::SetAbilityOwner(abilityOwner);
    if (!abilityOwner)
        return;
    for (const AbilityData::UpgradeModifier* modifier : abilityOwner->UpgradeModifiers()) {
        if (modifier->type == AbilityData::UpgradeModifier::Type::MissileLiveDurationMult)
            _liveTimeLimit *= modifier->mult;
        else if (modifier->type == AbilityData::UpgradeModifier::Type::ShotsCountAdd)
            _shotsCount += modifier->addInt;
    }
}

void MissileDefense::OnSpawn(Character* owner) {
    AbstractMissile::OnSpawn(owner);
    if (_battleTarget && owner)
        _battleTarget->teamId = owner->BattleEntity()->teamId;
    Health()->onDeath.Add(this, &MissileDefense::OnTurretDeath);
}

void MissileDefense::Init() {
    AbstractMissile::Init();
    if (!NetworkEnviroment::IsServer() && !std::exchange(_isInitialized, true) && _shotTrigger)
        _shotTrigger->OnTrigger.Add(this, &MissileDefense::OnShot);
    if (IsClientBehaviour())
        return;
    _nextReloadTime = 0;
    if (_colliderMaterial)
        _colliderMaterial->ToggleCollisionDamage(false);
    SetState(State::Fly);
    _detectedMissiles.clear();
    _remainingShotsCount = _shotsCount;
}

void MissileDefense::OnEnable() {
    AbstractMissile::OnEnable();
    if (NetworkEnviroment::IsHost() && !IsBeingMade())
        BattleManager::Instance()->RebuildTargets();
    for (ParticlesEmitter* emitter : _muzzleFlashEmitters)
        emitter->Stop();
}

void MissileDefense::SetState(State state) {
    _state = state;
    if (_animator)
        _animator->SetInteger("State", static_cast<int>(state));
}

void MissileDefense::SelfDestruct() {
    Health()->SetValue(0, ImpactDealer::empty);
}

void MissileDefense::UpdateMounting() {
    constexpr float least = 0.5f, still = 0.3f;
    if (_state == State::Mounting) {
        _mountTimer -= fixedDeltaTime;
        if (_mountTimer < 0)
            SetState(State::Mounted);
    } else if (Rigidbody()->IsSleeping() || (_liveTime > least && Rigidbody()->velocity.Magnitude() < still)) {
        SetState(State::Mounting);
        _mountTimer = _mountTime;
        if (_colliderMaterial)
            _colliderMaterial->ToggleCollisionDamage(true);
    } else if (_liveTime > _maxMountDelay) {
        SelfDestruct();
    }
}

void MissileDefense::OnFixedUpdateEvent() {
    AbstractMissile::OnFixedUpdateEvent();
    if (_hasLiveTimeLimit && _liveTime > _liveTimeLimit) {
        SelfDestruct();
        return;
    }
    if (_state != State::Mounted)
        UpdateMounting();
    else if (_remainingShotsCount > 0 && _liveTime >= _nextReloadTime)
        ProcessMissiles();
    else if (_remainingShotsCount <= 0 && _liveTime >= _selfDestructTime)
        SelfDestruct();
}

void MissileDefense::OnMissileDetect(AbstractMissile* missile) {
    const Character* thrower = missile->Owner();
    const bool isFriendly = thrower && Owner() && thrower->BattleEntity()->teamId == Owner()->BattleEntity()->teamId;
    if (_state != State::Mounted || _remainingShotsCount <= 0 || (isFriendly && !_canDetectAllyMissiles))
        return;
    const float delay =
        missile->HasMissileDefenseExplosionDelay() ? missile->MissileDefenseExplosionDelay() : ExplosionDelay();
    _detectedMissiles.push_back({_liveTime + delay, missile});
}

// All that are due, even if the shots don't suffice.
void MissileDefense::ProcessMissiles() {
    std::vector<MissileData> due;
    std::erase_if(_detectedMissiles, [&](const MissileData& data) {
        if (data.DetonationTime > _liveTime)
            return false;
        due.push_back(data);
        return true;
    });
    for (const MissileData& data : due)
        if (data.Missile && data.Missile->GetSceneObject().IsActiveInHierarchy())
            DestroyMissile(*data.Missile);
}

void MissileDefense::DestroyMissile(AbstractMissile& missile) {
    const Vector3 target = missile.GetTransform().Position();
    _aimRoot->LookAt(target);
    const Vector3 muzzle = _effectStart->Position();
    if (_aimLayer != 0 && Engine::Physics::Linecast(
                              muzzle, target, {static_cast<std::uint32_t>(_aimLayer), Engine::TriggerQuery::Ignore}))
        return;
    if (_shotTrigger) {
        _shotTrigger->targetPos = target;
        _shotTrigger->Trigger();
    }
    missile.Destroy();
    _nextReloadTime = _liveTime + _reloadTime;
    if (--_remainingShotsCount <= 0)
        _selfDestructTime = _liveTime + _selfDestructDelay;
}

void MissileDefense::OnTurretDeath(const Health::DeathInfo&) {
    if (_detectionRadiusEffect)
        _detectionRadiusEffect->SetActive(false);
    Destroy();
    if (NetworkEnviroment::IsHost())
        BattleManager::Instance()->RebuildTargets();
}

void MissileDefense::ResetAim() {
    _aimRoot->SetLocalRotation({});
}

void MissileDefense::ToggleDetectionEffect(bool isEnabled) {
    if (_detectionRadiusEffect && IsFriendlyToViewer(Owner())) {
        _detectionRadiusEffect->GetTransform().SetPosition(GetTransform().Position());
        _detectionRadiusEffect->SetActive(isEnabled);
    }
    if (_mountAudioPlayer)
        _mountAudioPlayer->Play();
}

void MissileDefense::OnShot(Vexnet::AbstractTriggerMessage&) {
    ShowShot(_shotTrigger->targetPos);
}

void MissileDefense::ShowShot(const Vector3& target) {
    _aimRoot->LookAt(target);
    for (BulletTrailsSystem* trail : _trailEffects)
        trail->Emit(_effectStart->Position(), target);
    for (ParticlesEmitter* emitter : _muzzleFlashEmitters)
        emitter->Emit();
    if (_shotAudioPlayer)
        _shotAudioPlayer->Play();
}

void MissileDefenseAimReset::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    if (auto* defense = animator.GetSceneObject().GetComponent<MissileDefense>())
        defense->ResetAim();
}

void MissileDefenseToggleDetectionEffect::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&,
                                                       int) {
    if (auto* defense = animator.GetSceneObject().GetComponent<MissileDefense>())
        defense->ToggleDetectionEffect(true);
}

void MissileDefenseToggleDetectionEffect::OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&,
                                                      int) {
    if (auto* defense = animator.GetSceneObject().GetComponent<MissileDefense>())
        defense->ToggleDetectionEffect(false);
}

} // namespace Game
