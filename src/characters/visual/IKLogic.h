#pragma once

#include "battle_net/LogicSyncComponent.h"
#include "characters/AbstractLogic.h"
#include "characters/visual/Posture.h"
#include "engine/animation/Animator.h"
#include "engine/math/AnimationCurve.h"

#include <array>
#include <string>
#include <vector>

namespace Game {

namespace CharacterLogic {

// Fits the animated body into the world: feet stand on the ground, the head looks where the character aims, and hands
// hold on to grips.
class IKLogic : public AbstractLogic {
    REFLECTED(IKLogic)

public:
    struct SyncData {
        // What a hand holds on to.
        struct State {
            bool IsDifferent(const State& other) const;
            void Fields(Vexnet::Wire& wire);

            bool isEnabled = false;
            bool isControllableIK = false; // a target of the controllable that the character uses, not of its own
            int ikBoneIndex = 0;
            // Not sent.
            int enabledCounter = 0; // requests for an own target that are in force
            int ownBoneIndex = 0;
        };

        bool IsDifferent(const SyncData& other) const;
        void Fields(Vexnet::Wire& wire);

        State leftHandState;
        State rightHandState;
    };

    // Where the match is decided: requests come in pairs, and a hand holds on until all are taken back. Animation
    // states outlive the character, and so do their requests. What a seat offers goes before the character's own.
    void ChangeIKState(bool enable, Engine::AvatarIKGoal iktype, const std::string& boneName);
    // None while the hand is free.
    Engine::Transform* GetIKTarget(const SyncData::State& state) const;
    // For tools: tilts the character for a while.
    void TestRotation();

    void OnAwake(Character& character) override;
    void OnStart(int& freeNetworkId) override;
    void OnAnimatorIKEvent(int layer) override;

    SyncData sync;

private:
    void ProccesIK(Engine::AvatarIKGoal goal, const Engine::Vector3& right, float weight);
    void LookAhead();
    void HoldOn(Engine::AvatarIKGoal goal, const SyncData::State& state);
    Engine::Routine Tilt();

    std::vector<Engine::Transform*> _ikTargets;
    std::vector<Engine::Transform*> _limbs; // left foot, right foot, left hand, right hand
    float _footIKCastLength = 0.2f;
    float _footOffset = 0.2f;
    int _footIKCastMask = 1;
    float _IKWeight = 1;
    float _footIKPositionWeight = 1;
    float _footIKRotationWeight = 1;
    Engine::Transform* _leftToe = nullptr;
    float _leftToeForwardMult = 1;
    Engine::Transform* _rightToe = nullptr;
    float _rightToeForwardMult = -1;
    Engine::Transform* _pov = nullptr;
    Engine::Transform* _weaponSeat = nullptr; // where the weapon in his hands is seen
    Engine::Vector3 _leftRest, _rightRest;    // his own grips, while nothing moves them
    Posture _posture;
    Engine::AnimationCurve _xCurve;
    float _xScale = 15;
    Engine::AnimationCurve _zCurve;
    float _zScale = 15;
    float _testAnimationDuration = 1; // seconds
};

} // namespace CharacterLogic

class SyncCharacterIKComponent
    : public LogicSyncComponent<SyncCharacterIKComponent, CharacterLogic::IKLogic::SyncData, CharacterLogic::IKLogic> {
    REFLECTED(SyncCharacterIKComponent)

public:
    static int Number();
    CharacterLogic::IKLogic::SyncData& Record() const { return _syncable->sync; }
};

// Lets a hand hold on to something while an animation state runs.
class IKEnabler : public Engine::StateMachineBehaviour {
    REFLECTED(IKEnabler)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override {
        Change(animator, true);
    }
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override {
        Change(animator, false);
    }

private:
    void Change(Engine::Animator& animator, bool enable);

    Engine::AvatarIKGoal _ikType = Engine::AvatarIKGoal::RightHand;
    std::string _targetName;
};

} // namespace Game
