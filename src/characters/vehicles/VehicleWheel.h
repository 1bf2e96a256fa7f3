#pragma once

#include "characters/Health.h"
#include "characters/vehicles/VexWheelCollider.h"

namespace Engine {
class ParticleSystem;
class SphereCollider;
} // namespace Engine

namespace Vexnet {
class SyncBoolVarComponent;
}

namespace Utils {
class VehicleController;
}

namespace Game {

// What a wheel has of its own to lose: shot at, its tyre goes flat, and at last it comes off.
class VehicleWheel : public Engine::Component {
    REFLECTED(VehicleWheel)

public:
    struct BrokenPreset {
        REFLECTED_RECORD(BrokenPreset)
        Engine::SceneObject* visual = nullptr;
        float wheelRadius = 0.35f;
        Utils::VexWheelCollider::FrictionSettings wheelFriction;
    };

    void Awake() override;

private:
    void OnHealthChanged(const Health::ChangeInfo& info);
    void OnDeath();
    void HideAll();
    // To the ground, where only the battle server's bodies move.
    static Engine::Routine Drop(Engine::Ref<Engine::Transform> wheel);

    Health* _health = nullptr;
    Utils::VexWheelCollider* _wheelCollider = nullptr;
    Engine::SphereCollider* _bulletsTriggerCollider = nullptr;
    std::vector<BrokenPreset> _presets; // the whole one first
    Engine::SceneObject* _brokenWheel = nullptr;
    Engine::Transform* _brokenWheelRoot = nullptr;
};

// Dust that a wheel raises on ground of a certain name.
class WheelDust : public Utils::FastBehaviour {
    REFLECTED(WheelDust)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override;
    void OnUpdateEvent() override;

private:
    Utils::VehicleController* _controller = nullptr;
    Engine::SceneObject* _dustEffectTemplate = nullptr;
    Engine::Transform* _effectRoot = nullptr;
    std::string _groundName;
    Vexnet::SyncBoolVarComponent* _syncBoolVarComponent = nullptr; // value 0

    Utils::VexWheelCollider* _wheelCollider = nullptr;
    bool _effectIsActive = true;
    std::vector<Engine::ParticleSystem*> _particleSystems;
};

} // namespace Game
