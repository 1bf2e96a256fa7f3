/*
 * Runs a round patch of gas that is spawned once and can then be switched on again and again. On
 * the host, Enable places it, and a timer in the fixed update ends it unless a force on its
 * trigger blows it away first. SetActive governs the collider and the buff, SetEffectState the
 * look and sound, and on the host both write sync variables. Viewers compare those with their own
 * state in the late update and go through the same two methods. ForceCloud adds a pull on bodies
 * to the fixed step. OnSpawn must come first, as it registers the updates and makes the effect's
 * root.
 */
#include "weapons/missiles/GasCloud.h"

#include "abilities/AbstractAbility.h"
#include "abilities/buffs/BuffApplicator.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/Character.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/visual/CharacterRagdoll.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/base/Format.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/SeenMovement.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/missiles/MissileVisuals.h"

#include <algorithm>
#include <array>

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(GasCloud, Utils::FastBehaviour, FIELD(_syncTransformComponent), FIELD(_duration),
        FIELD(_effectDisappearDuration), FIELD(_effectTemplate), FIELD(_friendlyEffectTemplate, Engine::MayBeMissing),
        FIELD(_effectForceDisapperSpeedMult), FIELD(_radiusCollider), FIELD(_forceDisableTrigger, Engine::MayBeMissing),
        FIELD(_poison, Engine::MayBeMissing), FIELD(_syncIntVar), FIELD(_syncBoolVar),
        FIELD(_soundPlayer, Engine::MayBeMissing))
REFLECT(ForceCloud, GasCloud, FIELD(_velocity), FIELD(_curve), FIELD(_maxAcceleration), FIELD(_affectedLayers))

float GasCloud::Radius() const {
    return _radiusCollider->Radius();
}

Vexnet::NetworkIdentity* GasCloud::NetworkIdentity() const {
    if (!_networkIdentity)
        _networkIdentity = GetComponent<Vexnet::NetworkIdentity>();
    return _networkIdentity;
}

// The multipliers change the fields in place, so they build up over modifiers and over calls: a
// duration of 5 seconds with two multipliers of 1.2 becomes 7.2.
void GasCloud::SetAbilityOwner(const AbstractAbility* abilityOwner) {
    using enum AbilityData::UpgradeModifier::Type;
    if (!abilityOwner)
        return;
    for (const AbilityData::UpgradeModifier* modifier : abilityOwner->UpgradeModifiers()) {
        if (modifier->type == BuffIdSet && _poison)
            _poison->SetBuffId(modifier->buffId);
        else if (modifier->type == MissileGasCloudDurationMult)
            _duration *= modifier->mult;
        else if (modifier->type == MissileGasCloudRadiusMult) {
            _radiusCollider->SetRadius(_radiusCollider->Radius() * modifier->mult);
            // Kept apart from the radius because particles take it over only when MakeEffect
            // creates them.
            _growth *= modifier->mult;
        } else if (modifier->type == MissileGasCloudVisualSet)
            _effectTemplate = modifier->setGO;
        else if (modifier->type == MissileFriendlyGasCloudVisualSet)
            _friendlyEffectTemplate = modifier->setGO;
    }
    // An effect that exists already was built from the former template and growth, so it is
    // replaced. If there is none yet, MakeEffect will find the new values when it runs.
    if (_effect)
        MakeEffect();
}

void GasCloud::OnSpawn(Character* owner) {
    _owner = owner;
    // The effect hangs on a root of its own, not on the cloud, so the last particles can fade
    // where they are after the cloud is switched off.
    _effectRoot = &Engine::SceneObject::Create(Engine::Format("GasCloud({0})Effect", GetSceneObject().name));
    if (NetworkEnviroment::IsHost()) {
        AddEvent(EventType::OnFixedUpdate);
        if (_forceDisableTrigger)
            _forceDisableTrigger->onForceDealed.Add(this, &GasCloud::BlowAway);
    }
    if (!NetworkEnviroment::IsServer()) {
        OnceBattleRuns(this, &GasCloud::MakeEffect);
        AddEvent(EventType::OnLateUpdate);
        // A change that arrives during catch-up belongs to a cloud that was there before this
        // viewer. A later live change clears the mark again.
        if (_syncIntVar)
            _syncIntVar->onValueChanged.Add(this, [this](int, int) { _wasThereBefore = Vexnet::CatchUp::IsRunning(); });
    }
    SetEffectState(EffectState::Disabled);
    SetActive(false);
}

// Whoever picks up gas makes it his side's.
void GasCloud::ApplyOwner(Character* owner) {
    const bool isOthers = _owner.Get() != owner;
    _owner = owner;
    // The look depends on whether the owner is on the viewer's side, so a new owner may need the
    // other template.
    if (isOthers && !NetworkEnviroment::IsServer())
        OnceBattleRuns(this, &GasCloud::MakeEffect);
}

// Replaces the effect as a whole. The list holds plain pointers into the old one, so it is emptied
// before the early return below, and later loops then find nothing to touch.
void GasCloud::MakeEffect() {
    Engine::Destroy(_effect.Get());
    _particleSystems.clear();
    const bool isFriendly = _friendlyEffectTemplate && IsFriendlyToViewer(Owner());
    const Engine::SceneObject* effect = isFriendly ? _friendlyEffectTemplate : _effectTemplate;
    if (!effect || !_effectRoot)
        return;
    _effect = &Engine::Instantiate(*effect, &_effectRoot->GetTransform());
    _effect->GetTransform().SetLocalPosition({});
    _effect->GetTransform().SetLocalRotation({});
    _effect->GetTransform().SetLocalScale(Vector3::One());
    _effect->SetActive(true);
    _particleSystems = _effect->GetComponentsInChildren<Engine::ParticleSystem>();
    for (Engine::ParticleSystem* system : _particleSystems) {
        // With a growth of 1.5 particles start 1.5 times as fast and, with the same lifetime,
        // spread further to fill the larger radius. The change is made to the new instance, so the
        // template keeps its speeds.
        system->velocityMin = system->velocityMin * _growth;
        system->velocityMax = system->velocityMax * _growth;
    }
    // New particle systems know nothing of the current state, so it is applied again.
    SetEffectState(_effectState);
}

// The check keeps a force that comes after the end from turning a normal fade into a forced one.
// SetActive also stops the timer, since the fixed update returns at once for a disabled cloud.
void GasCloud::BlowAway() {
    if (!_enabled)
        return;
    SetActive(false);
    SetEffectState(EffectState::ForceDisabled);
}

void GasCloud::Enable(const Vector3& position, Character* owner) {
    _timer = 0;
    GetTransform().SetPosition(position);
    // The buff gets its owner before SetActive turns it on, so it doesn't start working for the
    // previous one.
    if (_poison)
        _poison->Owner = owner;
    // The bit is flipped rather than set, so that the next reuse of the cloud changes it as well.
    if (_syncTransformComponent)
        _syncTransformComponent->ServerTeleporatationBit = !_syncTransformComponent->ServerTeleporatationBit;
    _owner = owner;
    SetActive(true);
    SetEffectState(EffectState::Enabled);
}

// Switches what the gas does, not how it looks. The particles have their own state because they
// stop earlier than the buff.
void GasCloud::SetActive(bool isActive) {
    _radiusCollider->SetEnabled(isActive);
    if (_forceDisableTrigger)
        _forceDisableTrigger->SetObjectActive(isActive);
    if (_poison)
        _poison->SetEnabled(isActive);
    _enabled = isActive;
    if (_syncBoolVar && NetworkEnviroment::IsHost())
        _syncBoolVar->SetValue(0, isActive);
}

void GasCloud::SetEffectState(EffectState state) {
    constexpr float fade = 0.5f; // seconds
    _effectState = state;
    if (_soundPlayer && state == EffectState::Enabled)
        _soundPlayer->Play(fade);
    else if (_soundPlayer)
        _soundPlayer->Stop(fade);
    // Particles that are already out live on when emission stops. After a forced end they run
    // faster, and the speed has to go back to 1 for the next use.
    for (Engine::ParticleSystem* system : _particleSystems) {
        system->SetEmitting(state == EffectState::Enabled);
        system->SetSpeed(state == EffectState::ForceDisabled ? _effectForceDisapperSpeedMult : 1);
        if (state == EffectState::Enabled)
            system->Play();
    }
    if (_syncIntVar && NetworkEnviroment::IsHost())
        _syncIntVar->SetValue(0, static_cast<int>(state));
}

void GasCloud::OnFixedUpdateEvent() {
    if (!_enabled)
        return;
    _timer += fixedDeltaTime;
    // With 5 seconds of duration and 1 of disappearing, emission stops at 4 seconds and the buff
    // and collider go off at 5. The check of the state makes this happen once and leaves a forced
    // end alone.
    if (_effectState == EffectState::Enabled && _timer >= _duration - _effectDisappearDuration)
        SetEffectState(EffectState::Disabled);
    if (_timer >= _duration)
        SetActive(false);
}

// Compares instead of applying blindly, so that sound and particles aren't started anew in each
// frame.
void GasCloud::OnLateUpdateEvent() {
    if (_syncIntVar && _syncIntVar->GetValue(0) != static_cast<int>(_effectState))
        SetEffectState(static_cast<EffectState>(_syncIntVar->GetValue(0)));
    if (_syncBoolVar && _syncBoolVar->GetValue(0) != _enabled)
        SetActive(_syncBoolVar->GetValue(0));
    if (_enabled && _effectRoot) {
        _effectRoot->GetTransform().SetPosition(WorldPosition());
        Engine::SeenMovement::Current().Carry(_effectRoot->GetTransform(), GetTransform());
    }
    // The mark stays until the effect has been made, which may be later than the state arrived.
    // Prewarming then shows a cloud that is already spread out instead of one that begins to grow.
    if (!_wasThereBefore || _particleSystems.empty())
        return;
    _wasThereBefore = false;
    for (Engine::ParticleSystem* system : _particleSystems)
        if (_effectState == EffectState::Enabled)
            system->Prewarm();
}

void ForceCloud::OnFixedUpdateEvent() {
    // The base class may end the cloud in this very step, and then nothing is pulled any more. As
    // it registers the fixed update on the host alone, the pull happens there, too.
    GasCloud::OnFixedUpdateEvent();
    if (!IsCloudEnabled())
        return;
    std::array<Engine::Collider*, 256> found;
    const std::size_t count = Engine::Physics::OverlapSphere(RadiusCollider().WorldPosition(), Radius(), found,
                                                             {.layers = static_cast<std::uint32_t>(_affectedLayers),
                                                              .triggers = Engine::TriggerQuery::Ignore,
                                                              .extras = true});
    // A body with several colliders is found several times but must be pulled once, or its force
    // would grow with the number of its colliders. One step looks at 256 colliders at most.
    std::vector<Engine::Rigidbody*> bodies;
    for (const Engine::Collider* collider : std::span(found).first(count))
        if (Engine::Rigidbody* body = collider->GetRigidbody();
            body && std::find(bodies.begin(), bodies.end(), body) == bodies.end())
            bodies.push_back(body);
    for (Engine::Rigidbody* body : bodies)
        Pull(*body);
}

// Steers a body towards a wanted velocity instead of pushing it ever faster. At 2 metres in a
// cloud of radius 4 the curve is read at 0.5; if it gives 0.6 there, a velocity of 10 makes 6
// metres per second. To reach that from rest within a step of 0.02 seconds would take 300, so the
// limit of 100 cuts it to 2 metres per second gained per step.
void ForceCloud::Pull(Engine::Rigidbody& body) const {
    const Vector3 center = WorldPosition();
    const float distance = Engine::Mathf::Clamp01(Vector3::Distance(body.Position(), center) / Radius());
    const Vector3 wanted = (center - body.WorldCenterOfMass()).Normalized() * (_velocity * _curve.Evaluate(distance));
    const Vector3 acceleration = Vector3::ClampMagnitude((wanted - body.velocity) / fixedDeltaTime, _maxAcceleration);
    auto* controller = body.GetComponent<PhysicsBasedCharacterController>();
    // Without an owner nobody counts as a friend, and the cloud pulls both sides.
    const auto isFriend = [&](const Character* character) {
        return character && Owner() && character->Team() == Owner()->Team();
    };
    if (!controller) {
        if (body.isKinematic) // a train goes its own way, and remains nobody's
            return;
        const auto* fallen = body.GetSceneObject().GetComponentInParent<CharacterRagdoll>();
        const Character* character = fallen ? fallen->AssociatedCharacter() : nullptr;
        // A ragdoll of a living friend is spared, while that of a dead one is drawn in like any
        // loose thing.
        if (isFriend(character) && !character->Health()->IsDead)
            return;
        // It is its thrower's doing whom a car hits that it draws along.
        if (RigidbodyMaterial* material = RigidbodyExtensions::GetMaterial(&body); material && Owner())
            material->SetImpactDealer(ImpactDealer{Owner(), DamageType::Physics});
        // Multiplied by the mass, so that light and heavy bodies get the same acceleration.
        body.AddForce(acceleration * body.mass);
        return;
    }
    if (!isFriend(body.GetComponent<Character>()))
        controller->AddForce(acceleration * body.mass, Engine::ForceMode::Force);
}

} // namespace Game
