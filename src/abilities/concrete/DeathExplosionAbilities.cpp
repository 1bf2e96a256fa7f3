#include "abilities/concrete/DeathExplosionAbilities.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/Explodable.h"
#include "weapons/missiles/GasCloud.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(DeathExplosionAbility, AbstractAbility, FIELD(_preparationTime), FIELD(_alarmEffect), FIELD(_explodable))
REFLECT(ExplodeAbility, AbstractAbility, FIELD(_explodable), FIELD(_gasCloudTemplate))

void DeathExplosionAbility::SetOwner(Character& owner) {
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

void DeathExplosionAbility::OnOwnerDeath(const Health::DeathInfo&) {
    BattleManager::Instance()->StartRoutine(SelfDestruct(this));
}

Engine::Routine DeathExplosionAbility::SelfDestruct(Engine::Ref<DeathExplosionAbility> self) {
    self->syncData.isActive = true;
    self->syncData.abilityState = ACTIVE_ALARM;
    self->ShowAlarm(true);
    co_await Engine::Seconds(self->_preparationTime);
    if (!self)
        co_return;
    self->syncData.isActive = false;
    self->syncData.abilityState = INACTIVE_ALARM;
    self->ShowAlarm(false);
    self->Explode();
}

void DeathExplosionAbility::Awake() {
    if (NetworkEnviroment::IsClient())
        AddEvent(EventType::OnUpdate);
}

void DeathExplosionAbility::OnUpdateEvent() {
    const bool isOn = syncData.abilityState == ACTIVE_ALARM;
    if (std::exchange(_isAlarmActivated, isOn) == isOn)
        return;
    ShowAlarm(isOn);
    if (!isOn)
        Explode();
}

void DeathExplosionAbility::ShowAlarm(bool isShown) {
    if (!_alarmEffect || !_owner || NetworkEnviroment::IsServer())
        return;
    _alarmEffect->GetTransform().SetPosition(_owner->GetTransform().Position());
    _alarmEffect->SetActive(isShown);
}

void DeathExplosionAbility::Explode() {
    if (_explodable && _owner)
        _explodable->Explode(_owner->GetTransform().Position(), {}, _owner.Get());
}

void ExplodeAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity&, int&) {
    if (_gasCloudTemplate) {
        GasCloud& cloud = Engine::Instantiate(*_gasCloudTemplate);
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
    if (_gasCloudInstance)
        _gasCloudInstance->Enable(place.Position(), _owner.Get());
}

} // namespace Game
