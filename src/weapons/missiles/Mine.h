#pragma once

#include "engine/base/Event.h"
#include "engine/object/Ref.h"
#include "weapons/Explodable.h"
#include "weapons/missiles/AbstractMissile.h"

#include <vector>

namespace Game {

// Lies in wait for an enemy. It arms itself once it lies still or after a time, and explodes at last in any case.
class Mine : public AbstractMissile {
    REFLECTED(Mine)

public:
    bool IsActivated() const { return _isActivated; }

    void OnSpawn(Character* owner) override;
    void Init() override;
    void OnDisable() override;
    void OnFixedUpdateEvent() override;
    void OnCollisionEnterEvent(const Engine::Collision& collision) override;

    Engine::Event<Mine*> OnActivated; // where the match is decided

protected:
    void OnSetupPhysics(RigidbodyConnectionMode mode) override;

private:
    bool ShouldActivate() const;

    bool _stickAndActivatekOnCollision = false;
    float _softActivationTime = 1; // seconds, as all others
    float _softActivationSpeedThreshold = 1;
    float _hardActivationTime = 3;
    float _forceActivationTime = 3;

    RigidbodyConnectionMode _connectionMode = RigidbodyConnectionMode::None;
    bool _isActivated = false;
    bool _isSticked = false;
};

// The space around a mine that an enemy must not enter.
class MineActivationTrigger : public Utils::FastBehaviour {
    REFLECTED(MineActivationTrigger)

public:
    // Takes away what lies in wait where he comes back into the match: he would be dead before he sees it.
    static void ClearFor(const Character& comer);

    // Looks who stands there already.
    void ProcessMineActivated(Mine* mine);

    void Awake() override;
    void OnDisable() override;
    void OnFixedUpdateEvent() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnTriggerExitEvent(Engine::Collider& other) override;

private:
    // Blows up if it is an enemy.
    void Meet(const Engine::Collider& other, const Character* character);
    // Who touches it, also with what he drives.
    static const Character* VictimOf(const Engine::Collider& other);
    // What most that lies around it doesn't get past.
    bool MayMeet(const Engine::Collider& other) const;
    bool IsOnItsFloor(const Engine::Collider& other) const;
    bool IsBehindWall(const Engine::Collider& other) const;
    bool IsVictim(const Engine::Collider& other, const Character* character) const;

    std::vector<Engine::Ref<Engine::Collider>> _near; // of people, and of what they may sit in
    Mine* _mine = nullptr;
    bool _activateOnlyForCharacters = false;
    bool _checkTriggerAfterActivation = false;
    Explodable::TriggerTargetType _activationTriggerTargetTypesMask = Explodable::TriggerTargetType::None;
};

} // namespace Game
