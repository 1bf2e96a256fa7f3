#include "characters/vehicles/VehicleWheel.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/vehicles/VehicleController.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(VehicleWheel::BrokenPreset, Engine::NoBase, FIELD(visual), FIELD(wheelRadius), FIELD(wheelFriction))
REFLECT(VehicleWheel, Engine::Component, FIELD(_health), FIELD(_wheelCollider), FIELD(_bulletsTriggerCollider),
        FIELD(_presets), FIELD(_brokenWheel), FIELD(_brokenWheelRoot))
REFLECT(WheelDust, Utils::FastBehaviour, FIELD(_controller), FIELD(_dustEffectTemplate), FIELD(_effectRoot),
        FIELD(_groundName), FIELD(_syncBoolVarComponent))

void VehicleWheel::Awake() {
    if (NetworkEnviroment::IsClientBehaviour(GetComponent<Vexnet::NetworkIdentity>()))
        _wheelCollider->SetEnabled(false);
    _health->onDeath.Add([this](const Health::DeathInfo&) { OnDeath(); });
    _health->onValueChanged.Add([this](const Health::ChangeInfo& info) { OnHealthChanged(info); });
}

void VehicleWheel::HideAll() {
    for (const BrokenPreset& preset : _presets)
        preset.visual->SetActive(false);
}

void VehicleWheel::OnHealthChanged(const Health::ChangeInfo& info) {
    HideAll();
    const auto count = static_cast<float>(_presets.size());
    for (std::size_t i = 0; i < _presets.size(); ++i) {
        if (info.percent < 1 - static_cast<float>(i + 1) / count)
            continue;
        const BrokenPreset& preset = _presets[i];
        _wheelCollider->radius = preset.wheelRadius;
        _wheelCollider->frictionSettings = preset.wheelFriction;
        if (_bulletsTriggerCollider)
            _bulletsTriggerCollider->SetRadius(preset.wheelRadius);
        preset.visual->SetActive(true);
        return;
    }
}

void VehicleWheel::OnDeath() {
    _wheelCollider->SetEnabled(false);
    HideAll();
    if (!_brokenWheel)
        return;
    _brokenWheel->SetActive(true);
    _brokenWheel->GetTransform().SetParent(nullptr);
    _brokenWheel->GetTransform().SetPositionAndRotation(_brokenWheelRoot->Position(), _brokenWheelRoot->Rotation());
}

void WheelDust::Awake() {
    _wheelCollider = GetComponent<Utils::VexWheelCollider>();
    if (!NetworkEnviroment::IsServer()) {
        Engine::SceneObject& effect = Engine::Instantiate(*_dustEffectTemplate, _effectRoot);
        effect.SetActive(true);
        _particleSystems = effect.GetComponentsInChildren<Engine::ParticleSystem>(true);
        AddEvent(EventType::OnUpdate);
    }
    if (!NetworkEnviroment::IsClientBehaviour(GetComponent<Vexnet::NetworkIdentity>()))
        AddEvent(EventType::OnFixedUpdate);
}

void WheelDust::OnFixedUpdateEvent() {
    const Engine::Collider* ground = _wheelCollider->ContactCollider();
    _syncBoolVarComponent->SetValue(0, _wheelCollider->IsEnabled() && _controller->Speed() > 1 && ground &&
                                           ground->GetSceneObject().name.find(_groundName) != std::string::npos);
}

void WheelDust::OnUpdateEvent() {
    const bool isActive = _syncBoolVarComponent->GetValue(0);
    if (isActive == _effectIsActive)
        return;
    _effectIsActive = isActive;
    for (Engine::ParticleSystem* particles : _particleSystems)
        particles->SetEmitting(isActive);
}

} // namespace Game
