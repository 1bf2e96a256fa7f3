#pragma once

#include "characters/AbstractLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/CharacterCapsule.h"
#include "characters/visual/BonesHelper.h"

namespace Vexnet {
class SyncIntVarComponent;
}

namespace Game {
class CharacterRagdoll;
}

namespace Game::CharacterLogic {

// Knocks the character down for a while and gets it up again. Down, it can neither act nor, as a rule, be aimed at.
class FallLogic : public AbstractLogic {
    REFLECTED(FallLogic)

public:
    enum class State : std::int32_t { None = 0, Standing = 1, Fallen = 2, PrepareToRiseUp = 3, RisingUp = 4 };

    State CurrentState() const;
    bool IsFallingRagdollActive() const {
        return CurrentState() == State::Fallen || CurrentState() == State::PrepareToRiseUp;
    }
    bool IsFell() const { return CurrentState() >= State::Fallen; }
    bool IsValidAttackTarget() const { return !IsFell() || _canBeTargetedWhenFell; }
    bool CanAttack() const { return !IsFell(); }
    bool CanDisplayAbilityAssetsOnCharacter() const { return !IsFell(); }
    bool BlockInput() const { return IsFell(); }
    bool BlockActionInput() const { return IsFell(); }
    // Each holder counts.
    bool IsFallingBlocked() const { return _fallBlockCounter > 0; }
    void SetFallingBlocked(bool value) { _fallBlockCounter += value ? 1 : -1; }

    // Refused while something forbids it, and shortly after the last time.
    void Fall(const Engine::Vector3& force, float duration);
    void AnimatedStandupStart();
    void AnimatedStandupEnd();
    void StopStandUpRoutine() { _standUpRoutine.Stop(); }

    void OnStart(int& freeNetworkId) override;
    void OnDeath(const Health::DeathInfo& info) override;
    void OnRevive() override;
    void OnDestroy() override { StopStandUpRoutine(); }
    void OnFixedUpdateEvent() override;

    Engine::Event<> onFall;
    Engine::Event<> onStandUp;

private:
    void SetState(State state);
    CharacterRagdoll* Ragdoll() const;
    void SinkToGround();
    Engine::Vector3 BodyPlace() const; // where it lies or flies
    void FollowBody();
    void SyncCharacterPositionToRagdoll();
    void FindRoomToStand(const Engine::Vector3& fellAt);
    void OnStateChanged(int variable, int value);
    Engine::Routine StandUp();

    Vexnet::SyncIntVarComponent* _intVarSync = nullptr; // its first variable is the state
    bool _canBeTargetedWhenFell = false;
    float _xzRotationFallThreshold = 50; // degrees
    float _fallTimeFromXZRotation = 0.75f;
    float _standUpImmunityTime = 1;
    std::vector<AnimatedStandupSettings> _animatedStandupSettings;
    AnimatedStandupSettings _currentAnimatedStandupSettings;
    Engine::RoutineHandle _standUpRoutine;
    BonesHelper _bonesHelper; // leads the body to the animation that gets it up
    float _fallDuration = 0;
    double _fallTimeMark = 0;
    float _sinkSpeed = 0;
    Engine::Vector3 _bodyPassed; // the last place on its way to which nothing was between
    double _standUpTime = -1e9;  // never yet
    CapsuleScale _initialCapsuleScale;
    int _fallBlockCounter = 0;
};

} // namespace Game::CharacterLogic
