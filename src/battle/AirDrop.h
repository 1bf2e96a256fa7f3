#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"
#include "engine/routine/Routine.h"

#include <vector>

namespace Engine {
class Animator;
class Rigidbody;
} // namespace Engine

namespace Game {

class Explodable;
class PickableItem;

// A crate that comes down on a parachute, bursts open where it lands and leaves what hangs under it. Those that are not
// on their way wait in a pool.
class AirDropLogic : public Utils::FastBehaviour {
    REFLECTED(AirDropLogic)

public:
    enum class State { Hanging = 0, Launching = 1, InAir = 2, Landed = 3 };

    static bool HasFreeInstance();
    // Null when all are on their way.
    static AirDropLogic* GrabFreeInstance();
    // From there, at once.
    void Drop(const Engine::Vector3& position);

    void SetPickable(PickableItem* item) { _pickable = item; }
    State GetState() const { return _state; }

    void Awake() override;
    void OnDestroy() override;
    void OnUpdateEvent() override;
    void OnCollisionEnterEvent(const Engine::Collision& collision) override;

private:
    static Engine::Routine DropRoutine(Engine::Ref<AirDropLogic> crate);
    Engine::Routine LandRoutine();
    void UpdateFlight();
    void Reset();
    void SetFired(bool value);
    void ShowBoxParts(bool isShown);
    void Burst();
    void WaitInPool();

    bool _autostartOnAwake = true;
    Engine::Animator* _animator = nullptr;
    std::vector<Engine::SceneObject*> _boxParts; // seen until it bursts
    float _startDelay = 0;                       // seconds, as below
    PickableItem* _pickable = nullptr;
    Engine::Vector3 _forceVector; // wind
    bool _randomForce = false;
    Explodable* _explodable = nullptr;
    float _delayAfterExplode = 0.01f;
    float _delayAfterDrop = 5;

    Engine::Rigidbody* _selfBody = nullptr;
    Engine::Collider* _selfCollider = nullptr;
    float _currentTimer = 0;
    State _state = State::Hanging;
    bool _gotFire = true; // what was last seen where the match is only followed
    Engine::Vector3 _initialPosition;
};

// A place where crates may come down.
class AirDropPoint : public Engine::Component {
    REFLECTED(AirDropPoint)

public:
    // The origin when the level has none.
    static Engine::Vector3 RandomDropPosition();

    void Awake() override;
    void OnDestroy() override;
};

} // namespace Game
