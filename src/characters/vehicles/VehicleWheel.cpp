/*
 * Shows a wheel's damage in steps, drops the wheel on its death, and raises dust where it rolls
 * over a certain ground. Health events drive VehicleWheel: a change picks the preset for look,
 * radius and friction, and death hides the presets and sets a broken wheel free. WheelDust splits
 * its work: the fixed step writes a synced yes or no, and the update switches the particles by it,
 * so the two can run on different machines.
 */
#include "characters/vehicles/VehicleWheel.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/vehicles/VehicleController.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>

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
        // Each preset covers an equal share of the health, the first one the top. With four, the
        // lower bounds are 0.75, 0.5, 0.25 and 0, so 0.6 skips the first and takes the second. A
        // value right on a bound gets the better preset.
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
    // Once it has let go of the car, the wheel stays behind where it came off instead of riding
    // along.
    _brokenWheel->GetTransform().SetParent(nullptr);
    _brokenWheel->GetTransform().SetPositionAndRotation(_brokenWheelRoot->Position(), _brokenWheelRoot->Rotation());
    if (NetworkEnviroment::IsClientBehaviour(GetComponent<Vexnet::NetworkIdentity>()))
        StartRoutine(Drop(&_brokenWheel->GetTransform()));
}

// Lets the wheel fall and tip over by calculation. The reference is checked after each wait,
// because the wheel may be destroyed between two frames.
Engine::Routine VehicleWheel::Drop(Engine::Ref<Engine::Transform> wheel) {
    constexpr float halfWidth = 0.12f, turn = 90; // it comes to lie on its side
    constexpr std::uint32_t ground = 1;
    const Engine::Vector3 start = wheel->Position();
    const Engine::Quaternion upright = wheel->Rotation();
    const Engine::Vector3 side = Engine::Vector3::Cross(wheel->Right(), Engine::Vector3::Up());
    const auto below = Engine::Physics::Raycast(start, -Engine::Vector3::Up(), Engine::Physics::Endless,
                                                {ground, Engine::TriggerQuery::Ignore});
    // Lying flat, its centre ends half its width above the ground: a hit 0.52 below gives a fall
    // of 0.4. With no ground, or no room to fall, the loop doesn't run, so depth is never zero
    // where it divides.
    const float depth = below ? below->distance - halfWidth : 0;
    for (float time = 0, fallen = 0; fallen < depth;) {
        co_await Engine::NextFrame();
        if (!wheel)
            co_return;
        time += Engine::Time::DeltaTime();
        // A fall from rest, half of g times t squared: with 9.81 it is about 0.2 after 0.2
        // seconds. Of a depth of 0.4 that is half, so the wheel has turned by about 45 degrees.
        // The cap ends the last frame at exactly 90.
        fallen = std::min(depth, -Engine::Physics::Gravity().y * time * time / 2);
        wheel->SetPositionAndRotation(start - Engine::Vector3::Up() * fallen,
                                      Engine::Quaternion::AngleAxis(turn * fallen / depth, side) * upright);
    }
}

void WheelDust::Awake() {
    _wheelCollider = GetComponent<Utils::VexWheelCollider>();
    if (!NetworkEnviroment::IsServer()) {
        Engine::SceneObject& effect = Engine::Instantiate(*_dustEffectTemplate, _effectRoot);
        effect.SetActive(true);
        _particleSystems = effect.GetComponentsInChildren<Engine::ParticleSystem>(true);
        AddEvent(EventType::OnUpdate);
    }
    // A machine that both decides and shows gets both events.
    if (!NetworkEnviroment::IsClientBehaviour(GetComponent<Vexnet::NetworkIdentity>()))
        AddEvent(EventType::OnFixedUpdate);
}

void WheelDust::OnFixedUpdateEvent() {
    const Engine::Collider* ground = _wheelCollider->ContactCollider();
    // The contact is tested before its name is read, as a wheel in the air has none. It is enough
    // that _groundName is a part of that name.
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
