/*
 * Makes a character explode, either a while after its death or when Explode is called. In
 * DeathExplosionAbility the host hears of the death, raises the alarm state and starts
 * SelfDestruct, which waits, drops the state and explodes. Clients watch syncData.abilityState in
 * OnUpdateEvent and show the alarm and the explosion as it changes. ExplodeAbility prepares its
 * gas cloud at spawn and later only enables it.
 */
#include "abilities/concrete/DeathExplosionAbilities.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/Explodable.h"
#include "weapons/missiles/GasCloud.h"
#include "weapons/missiles/MissileVisuals.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(DeathExplosionAbility, AbstractAbility, FIELD(_preparationTime), FIELD(_alarmEffect), FIELD(_explodable),
        FIELD(_explodeOwnerRagdoll))
REFLECT(ExplodeAbility, AbstractAbility, FIELD(_explodable), FIELD(_gasCloudTemplate))

void DeathExplosionAbility::SetOwner(Character& owner) {
    // The ability may pass to another owner, and the death of the former one must not set it off.
    if (_owner)
        _owner->Health()->onDeath.Remove(this, &DeathExplosionAbility::OnOwnerDeath);
    _owner = &owner;
    if (NetworkEnviroment::IsHost())
        owner.Health()->onDeath.Add(this, &DeathExplosionAbility::OnOwnerDeath);
}

// The alarm stays in the world while all that the dead character has is hidden.
void DeathExplosionAbility::SpawnParts(Character*, Vexnet::NetworkIdentity&, int&) {
    if (!_alarmEffect)
        return;
    _alarmEffect->GetTransform().SetParent(nullptr);
    _alarmEffect->SetActive(false);
}

CharacterRagdoll* DeathExplosionAbility::OwnerRagdoll() const {
    return _owner && _owner->visual ? _owner->visual->Ragdoll() : nullptr;
}

// Follows the body's hips if the ragdoll is to explode and exists, otherwise the character itself.
// _owner must be set; callers check it first.
Engine::Vector3 DeathExplosionAbility::Place() const {
    const CharacterRagdoll* body = _explodeOwnerRagdoll ? OwnerRagdoll() : nullptr;
    return (body ? *body->Hips() : _owner->GetTransform()).Position();
}

void DeathExplosionAbility::OnOwnerDeath(const Health::DeathInfo&) {
    syncData.isActive = true;
    // Must be set before ShowAlarm starts, whose loop ends as soon as the state is another.
    syncData.abilityState = ACTIVE_ALARM;
    if (CharacterRagdoll* ragdoll = _explodeOwnerRagdoll ? OwnerRagdoll() : nullptr)
        ragdoll->FallUnseen();
    // Both routines belong to the BattleManager, not to this ability, so they may outlast it and
    // hold it by a Ref.
    BattleManager::Instance()->StartRoutine(SelfDestruct(this));
    if (!NetworkEnviroment::IsServer())
        BattleManager::Instance()->StartRoutine(ShowAlarm(this));
}

Engine::Routine DeathExplosionAbility::SelfDestruct(Engine::Ref<DeathExplosionAbility> self) {
    co_await Engine::Seconds(self->_preparationTime);
    // The ability or its owner may have gone during the wait; then nothing explodes.
    if (!self || !self->_owner)
        co_return;
    self->syncData.isActive = false;
    self->syncData.abilityState = INACTIVE_ALARM;
    // The character is moved to the hips before the ragdoll is hidden.
    if (self->_explodeOwnerRagdoll && self->OwnerRagdoll()) {
        // Whoever looks at him goes on looking there.
        self->_owner->GetTransform().SetPosition(self->Place());
        self->OwnerRagdoll()->HideRagdoll();
    }
    self->Explode();
}

Engine::Routine DeathExplosionAbility::ShowAlarm(Engine::Ref<DeathExplosionAbility> self) {
    if (!self->_alarmEffect)
        co_return;
    if (auto* sides = self->_alarmEffect->GetComponent<DelayedExplosionEffect>())
        sides->SetOwner(self->_owner.Get());
    self->_alarmEffect->SetActive(true);
    const double start = Engine::Time::Now();
    while (self && self->_owner && self->syncData.abilityState == ACTIVE_ALARM) {
        self->_alarmEffect->GetTransform().SetPosition(self->Place());
        const auto passed = static_cast<float>(Engine::Time::Now() - start);
        // The share is capped at 1, as the state may last a little longer than the preparation.
        // With 2 seconds to prepare, 0.5 passed gives 0.25.
        AbilityUtils::ShowProgress(*self->_alarmEffect, std::min(passed / self->_preparationTime, 1.0f));
        co_await Engine::NextFrame();
    }
    if (self)
        self->_alarmEffect->SetActive(false);
}

void DeathExplosionAbility::Awake() {
    if (NetworkEnviroment::IsClient())
        AddEvent(EventType::OnUpdate);
}

void DeathExplosionAbility::OnUpdateEvent() {
    const bool isOn = syncData.abilityState == ACTIVE_ALARM;
    // Acts on changes only. The alarm's end is the client's sign to explode, so it needs no timer
    // of its own.
    if (std::exchange(_isAlarmActivated, isOn) == isOn)
        return;
    if (isOn)
        BattleManager::Instance()->StartRoutine(ShowAlarm(this));
    else
        Explode();
}

void DeathExplosionAbility::Explode() {
    if (_explodable && _owner)
        _explodable->Explode(Place(), {}, _owner.Get());
}

void ExplodeAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity&, int&) {
    if (_gasCloudTemplate) {
        GasCloud& cloud = Engine::Instantiate(*_gasCloudTemplate);
        // The cloud takes the id after this ability's, 42 after 41, before OnSpawn and
        // RegisterObject get to see it.
        cloud.NetworkIdentity()->objectId = NetworkIdentity()->objectId + 1;
        cloud.OnSpawn(owner);
        NetworkEnviroment::World().RegisterObject(cloud.GetSceneObject());
        _gasCloudInstance = &cloud;
    }
    if (_explodable)
        _explodable->Init();
}

void ExplodeAbility::Explode() {
    if (!_owner)
        return;
    const Engine::Transform& place = _owner->GetTransform();
    if (_explodable)
        _explodable->Explode(place.Position(), place.Rotation(), _owner.Get());
    // The explosion runs wherever this is called, but the cloud is enabled by the host alone.
    if (_gasCloudInstance && NetworkEnviroment::IsHost())
        _gasCloudInstance->Enable(place.Position(), _owner.Get());
}

} // namespace Game
