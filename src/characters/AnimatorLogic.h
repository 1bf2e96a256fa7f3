/*
 * Links what a character does to its animator through named parameters. The character starts this
 * logic, then calls ServerUpdate in the fixed step where the match is decided, ClientUpdate late
 * in the frame except on a server, and AnimatorMoveEvent when the animator moves. The parameters
 * are public because other logics use them too: the boss sets its attack pose and reads whether
 * the attack range was entered. The setters work the other way round: the animator calls them as
 * its states begin and end, and they write a parameter from the name and value they hold.
 */
#pragma once

#include "characters/AbstractLogic.h"
#include "core/util/AnimatorUtils.h"
#include "engine/animation/Animator.h"

namespace Game {

enum class BodyType : std::uint8_t { Man = 0, Zombie = 1, Boss = 2 };

// How a character gets up, chosen by how it lies.
struct AnimatedStandupSettings {
    REFLECTED_RECORD(AnimatedStandupSettings)
    // The first that covers the turn of the hips, or the first of all. The list must not be empty.
    static const AnimatedStandupSettings& PickSettings(const std::vector<AnimatedStandupSettings>& settings,
                                                       const Engine::Transform& hips);

    // An upper bound for this way of getting up, so the order of the list matters: with entries of
    // 90 and 180, hips turned by 60 degrees fit both and the first is taken.
    float hipsRotationMax = 0; // degrees from face down
    int animatorStateValue = 0;
    float moveRagdollToAnimationTime = 0;
    float standupAnimationTime = 0;
};

namespace CharacterLogic {

// Turns what the character is to do into the parameters of its animator. Where the match is decided the animation moves
// the character, so that these values are its real speed.
class AnimatorLogic : public AbstractLogic, public Engine::IAnimationEventReceiver {
    REFLECTED(AnimatorLogic)

public:
    BodyType Body() const { return _bodyType; }
    // A boss has taken his stand.
    bool InRangeAttackPose() const;
    // Takes no pose, so the start position must come from the animator or the logic itself.
    void SetAnimatorToStartPos();
    // An event of a clip that sets a parameter by its name.
    void ParameterChangeRequestAnimatorEvent(const Engine::AnimationEvent& event);
    // The first divider stands between a parameter and its value, the second between one such pair
    // and the next. With "=" and ";" the text has the form a=1;b=2.
    std::string GetAnimatorParametersStateString(std::string_view parameterToValueDivider,
                                                 std::string_view parametersDivider) const;

    // The counter is shared by all logics of the character, so an id taken here shifts those of
    // the logics that start later.
    void OnStart(int& freeNetworkId) override;
    // On the host the character is switched on again before this is called, so the animator's
    // object is active by then.
    void OnRevive() override;
    // The flag for a full update is not used: the parameters are brought up to date in the same
    // way in either case. While the character lives this runs in the fixed step, after the match
    // has started.
    void ServerUpdate(bool fullUpdate) override { UpdateAnimator(); }
    // Runs in the late update and stops as soon as the health is dead, so nothing here may be
    // relied on to finish a death.
    void ClientUpdate() override;
    // The time passed is the fixed step if the animator animates physics, otherwise that of the
    // frame. Unlike the two updates above, the character calls this without asking whether it is
    // still alive or the match has begun.
    void AnimatorMoveEvent(float dt) override;
    void OnAnimationEvent(const Engine::AnimationEvent& event) override;

    // The names are those of the character's own animator.
    Utils::AnimatorParameter turnSpeedParam{"turnSpeed"};
    // Each string is a key that must match the animator letter for letter. Renaming the member is
    // free, but the string can only change together with the animator.
    Utils::AnimatorParameter absSpeedParam{"absSpeed"};
    Utils::AnimatorParameter turnParam{"turn"};
    Utils::AnimatorParameter strafeParam{"strafe"};
    Utils::AnimatorParameter speedParam{"speed"};
    Utils::AnimatorParameter altitudeParam{"altitude"};
    Utils::AnimatorParameter rollParam{"roll"};
    Utils::AnimatorParameter controllableTypeParam{"controllableType"};
    Utils::AnimatorParameter isMountedParam{"isMounted"};
    Utils::AnimatorParameter mountParam{"mount"};
    Utils::AnimatorParameter unmountParam{"unmount"};
    Utils::AnimatorParameter rolloutParam{"rollout"};
    Utils::AnimatorParameter takeWeaponParam{"takeWeapon"};
    Utils::AnimatorParameter untakeWeaponParam{"untakeWeapon"};
    Utils::AnimatorParameter isWeaponTaken{"isWeaponTaken"};
    Utils::AnimatorParameter takeWeaponPreparationParam{"takeWeaponPreparation"};
    Utils::AnimatorParameter currentWeaponTypeParam{"currentWeaponType"};
    Utils::AnimatorParameter aimingParam{"aiming"};
    Utils::AnimatorParameter verticalAimParam{"verticalAim"};
    Utils::AnimatorParameter horizontalAimParam{"horizontalAim"};
    Utils::AnimatorParameter fireParam{"fire"};
    Utils::AnimatorParameter canUseWeaponParam{"canUseWeapon"};
    Utils::AnimatorParameter canChangeWeaponParam{"canChangeWeapon"};
    Utils::AnimatorParameter isCrouchingParam{"isCrouching"};
    // The key is "reload", without the suffix of the member, and is distinct from "isReloading"
    // below.
    Utils::AnimatorParameter reloadTriggerParam{"reload"};
    Utils::AnimatorParameter isReloadingParam{"isReloading"};
    Utils::AnimatorParameter reloadTimeLeft{"reloadTimeLeft"};
    Utils::AnimatorParameter changeWeaponParam{"changeWeapon"};
    Utils::AnimatorParameter weaponChangeSpeedMultiplier{"weaponChangeSpeedMultiplier"};
    Utils::AnimatorParameter isChangingWeaponParam{"isChangingWeapon"};
    Utils::AnimatorParameter isFallingParam{"isFalling"};
    Utils::AnimatorParameter movementSpeedParam{"movementSpeed"};
    Utils::AnimatorParameter isShockedParam{"isShocked"};
    // BossLogic sets this to begin and end a stand, and clears it on the host when the boss dies.
    Utils::AnimatorParameter inRangeAttackPoseParam{"inRangeAttackPose"};
    // BossLogic counts down the time of a stand only while this is true, so if it is never set the
    // stand does not end by itself.
    Utils::AnimatorParameter enteredAttackRange{"enteredAttackRange"};
    Utils::AnimatorParameter Ressurect{"Ressurect"};
    Utils::AnimatorParameter tauntTypeParam{"tauntType"};
    Utils::AnimatorParameter audioLogicMode{"audioLogicMode"};
    Utils::AnimatorParameter isTauntingParam{"isTaunting"};
    Utils::AnimatorParameter shieldState{"shieldState"};
    Utils::AnimatorParameter shieldAnimationSpeedMultiplier{"shieldAnimationSpeedMultiplier"};
    Utils::AnimatorParameter standUp{"standUp"};
    Utils::AnimatorParameter standUpTrigger{"standUpTrigger"};
    Utils::AnimatorParameter isGrounded{"isGrounded"};
    Utils::AnimatorParameter holdDynamicObject{"holdDynamicObject"};
    // As with the reload trigger, the key leaves out the word Trigger; so does that of the grab
    // below.
    Utils::AnimatorParameter throwDynamicObjectTrigger{"throwDynamicObject"};
    Utils::AnimatorParameter grabDynamicObjectTrigger{"grabDynamicObject"};
    // Such a character is not subscribed to the animator's move event, so AnimatorMoveEvent is not
    // called for it. The character reads this once, after its logics have started, so a later
    // change does not alter the subscription.
    bool allwaysIdle = false; // it is only there to be looked at

private:
    // The three values that are steered together; they start at zero, which is standing still.
    struct Locomotion {
        float speed = 0;
        float strafe = 0;
        float turn = 0;
    };
    // Gives the values to head for, not those to set at once; the change speeds below are the
    // rates of approach.
    Locomotion FindTarget(float speedNow);
    bool IsHeldInPlace() const;
    // Shared body of the server update; it takes no time step, so any rate must get its time
    // elsewhere.
    void UpdateAnimator();
    void SetLayerWeight(int layer, float weight);

    BodyType _bodyType = BodyType::Man;
    int _aimLayerIndex = 0;
    int _weaponlessLayerIndex = 0;
    // Layers are addressed by their index in the animator, so reordering them there requires
    // changing these numbers too.
    int _additiveLayerIndex = 3;
    // Taken as a steady rate, 4 per second covers the way from 0 to a limit of 1 in a quarter of a
    // second.
    float _speedChangeSpeed = 4; // per second, as below
    float _strafeChangeSpeed = 4;
    float _speedLimit = 1;
    float _strafeLimit = 1;
};

} // namespace CharacterLogic

// These set a parameter when an animation state begins or ends, where the match is decided.
class AnimatorSetter : public Engine::StateMachineBehaviour {
protected:
    // Null where others decide.
    Character* Decider(Engine::Animator& animator);

private:
    Character* _character = nullptr;
    // Kept apart from the pointer because null is a proper answer of Decider and so cannot also
    // mean that nobody has looked yet.
    bool _isFound = false;
};

// The name and value are fields of the behaviour, so one class serves for any bool parameter. The
// five setters that follow differ only in the type of the value and in whether they act on
// entering or on leaving a state.
class OnStateEnterBoolSetter : public AnimatorSetter {
    REFLECTED(OnStateEnterBoolSetter)
public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override;
    std::string _boolName;
    bool _value = false;
};

class OnStateEnterFloatSetter : public AnimatorSetter {
    REFLECTED(OnStateEnterFloatSetter)
public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override;
    std::string _floatName;
    float _value = 0;
};

class OnStateEnterIntegerSetter : public AnimatorSetter {
    REFLECTED(OnStateEnterIntegerSetter)
public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override;
    std::string _name;
    int _value = 0;
};

// Acts when the state is left, so the value stays as it was for as long as the state runs.
class OnStateExitBoolSetter : public AnimatorSetter {
    REFLECTED(OnStateExitBoolSetter)
public:
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override;
    std::string _boolName;
    bool _value = false;
};

class OnStateExitFloatSetter : public AnimatorSetter {
    REFLECTED(OnStateExitFloatSetter)
public:
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override;
    std::string _floatName;
    float _value = 0;
};

class OnStateExitIntegerSetter : public AnimatorSetter {
    REFLECTED(OnStateExitIntegerSetter)
public:
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override;
    std::string _name;
    int _value = 0;
};

// Holds a flag while any state of a group runs.
class SubStateMachineBoolSetter : public AnimatorSetter {
    REFLECTED(SubStateMachineBoolSetter)
public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override {
        // Entering adds one and leaving takes one away. If the next state of the group begins
        // before the last has ended, the count goes 1, 2, 1 and does not touch zero between them,
        // so the flag need not flicker.
        Count(animator, 1);
    }
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override {
        Count(animator, -1);
    }
    std::string _boolName;
    bool _value = false;
    bool _evaluateOnClient = false;

private:
    void Count(Engine::Animator& animator, int change);
    // Number of states of the group that are running. It relies on enter and exit coming in pairs.
    int _counter = 0;
};

} // namespace Game
