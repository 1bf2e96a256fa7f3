#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"

#include <vector>

namespace Engine {
class ParticleSystem;
class Rigidbody;
class SphereCollider;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Vexnet {
class NetworkIdentity;
class SyncBoolVarComponent;
class SyncIntVarComponent;
class SyncTransformComponent;
} // namespace Vexnet

namespace Game {

class AbstractAbility;
class BuffCollider;
class Character;
class ColliderMaterial;

// Gas that a missile leaves where it explodes. It gives a buff to those who stand in it until its time is over or
// something blows it away.
class GasCloud : public Utils::FastBehaviour {
    REFLECTED(GasCloud)

public:
    enum class EffectState : std::int32_t { Disabled = 0, Enabled = 1, ForceDisabled = 2 };

    void SetAbilityOwner(const AbstractAbility* abilityOwner);
    // Once, when it was made.
    void OnSpawn(Character* owner);
    void ApplyOwner(Character* owner);
    void Enable(const Engine::Vector3& position, Character* owner);
    virtual void SetActive(bool isActive);

    float Duration() const { return _duration; }
    float Radius() const;
    Vexnet::NetworkIdentity* NetworkIdentity() const;

    void OnFixedUpdateEvent() override;
    void OnLateUpdateEvent() override;

protected:
    bool IsCloudEnabled() const { return _enabled; }
    const Engine::SphereCollider& RadiusCollider() const { return *_radiusCollider; }
    Character* Owner() const { return _owner.Get(); }

private:
    void SetEffectState(EffectState state);
    void BlowAway();
    void MakeEffect();

    Vexnet::SyncTransformComponent* _syncTransformComponent = nullptr;
    float _duration = 5; // seconds
    float _effectDisappearDuration = 1;
    Engine::SceneObject* _effectTemplate = nullptr;
    Engine::SceneObject* _friendlyEffectTemplate = nullptr;
    float _effectForceDisapperSpeedMult = 5;
    Engine::SphereCollider* _radiusCollider = nullptr;
    ColliderMaterial* _forceDisableTrigger = nullptr;
    BuffCollider* _poison = nullptr;
    Utils::AudioClipPlayer* _soundPlayer = nullptr;
    Vexnet::SyncIntVarComponent* _syncIntVar = nullptr;   // its first variable is the effect's state
    Vexnet::SyncBoolVarComponent* _syncBoolVar = nullptr; // its first variable tells whether the cloud is there

    mutable Vexnet::NetworkIdentity* _networkIdentity = nullptr;
    float _timer = 0;
    float _growth = 1; // by upgrades
    EffectState _effectState = EffectState::Disabled;
    bool _enabled = false;
    bool _wasThereBefore = false; // whoever watches here joined later, and hasn't seen it yet
    Engine::Ref<Engine::SceneObject> _effectRoot;
    Engine::Ref<Engine::SceneObject> _effect;
    std::vector<Engine::ParticleSystem*> _particleSystems;
    Engine::Ref<Character> _owner;
};

// A cloud that draws bodies and enemies to its middle.
class ForceCloud : public GasCloud {
    REFLECTED(ForceCloud)

public:
    void OnFixedUpdateEvent() override;

private:
    void Pull(Engine::Rigidbody& body) const;

    float _velocity = 10;          // metres per second where the curve is 1
    Engine::AnimationCurve _curve; // over the distance, 1 at the rim
    float _maxAcceleration = 100;
    int _affectedLayers = 0;
};

} // namespace Game
