#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Quaternion.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Animator;

// Called by an animation when it passes a point in time.
struct AnimationEvent {
    REFLECTED_RECORD(AnimationEvent)

    float time = 0; // seconds from the clip's start
    std::string functionName;
    std::string stringParameter;
    float floatParameter = 0;
    int intParameter = 0;
};

// Where a named bone stands, seen from the animated object.
struct BonePose {
    REFLECTED_RECORD(BonePose)

    std::string bone;
    Vector3 position;
    Quaternion rotation;
};

// Moves one axis of an object's place over the seconds of a clip. Players of single clips put the object there;
// animators add up what all layers say to how the object stood at first.
struct ClipCurve {
    REFLECTED_RECORD(ClipCurve)

    enum class Property : std::uint8_t { Position, Rotation, Scale, Parameter };

    std::string object; // its path below the animated one; none: that itself. Or the animator's parameter to be set
    Property property = Property::Position;
    int axis = 0; // x, y or z; of a rotation in degrees
    AnimationCurve curve;
    std::string parameter; // of the animator: its value scales the curve
};

// A movement of known length. Poses say where hands, head and aim points are while it runs.
class AnimationClip : public ConfigAsset {
    REFLECTED(AnimationClip)

public:
    float length = 1;
    bool isLooping = true;
    std::vector<AnimationEvent> events; // in the order of their times
    std::vector<BonePose> poses;
    std::vector<ClipCurve> curves; // what is only seen, in an animator
};

enum class AnimatorParameterType : std::uint8_t { Float = 1, Int = 3, Bool = 4, Trigger = 9 };

struct AnimatorControllerParameter {
    REFLECTED_RECORD(AnimatorControllerParameter)

    std::string name;
    AnimatorParameterType type = AnimatorParameterType::Float;
    float defaultFloat = 0;
    int defaultInt = 0;
    bool defaultBool = false;
};

struct AnimatorCondition {
    REFLECTED_RECORD(AnimatorCondition)

    enum class Mode : std::uint8_t { If = 1, IfNot = 2, Greater = 3, Less = 4, Equals = 6, NotEqual = 7 };

    std::string parameter;
    Mode mode = Mode::If;
    float threshold = 0;
};

// Leads to another state once all conditions hold and, if it waits for it, the state has run so many lengths.
struct AnimatorTransition {
    REFLECTED_RECORD(AnimatorTransition)

    std::string to;
    std::vector<AnimatorCondition> conditions;
    bool hasExitTime = false;
    float exitTime = 1;
    float duration = 0.1f; // seconds in which the poses change over
};

struct AnimatorStateInfo {
    int nameHash = 0;
    float normalizedTime = 0; // 1 after one length, 2.5 in the middle of the third
    float length = 0;
    bool isLooping = false;

    bool IsName(std::string_view name) const;
};

// Code on an animation state. Each animator has instances of its own.
class StateMachineBehaviour : public Reflected {
    REFLECTED(StateMachineBehaviour)

public:
    virtual void OnStateEnter(Animator& animator, const AnimatorStateInfo& state, int layer) {}
    virtual void OnStateUpdate(Animator& animator, const AnimatorStateInfo& state, int layer) {}
    virtual void OnStateExit(Animator& animator, const AnimatorStateInfo& state, int layer) {}
};

// How a state moves its object: metres per second by the value of a parameter.
struct RootMotion {
    REFLECTED_RECORD(RootMotion)

    std::string forwardParameter;
    AnimationCurve forwardSpeed;
    std::string strafeParameter;
    AnimationCurve strafeSpeed;
    Vector3 velocity; // of its own, whatever the parameters say
};

struct AnimatorState {
    REFLECTED_RECORD(AnimatorState)

    std::string name;
    AnimationClip* clip = nullptr;
    float speed = 1;
    std::string speedParameter; // multiplies the speed of time and of the root motion
    RootMotion motion;
    std::vector<AnimatorTransition> transitions;
    std::vector<std::unique_ptr<StateMachineBehaviour>> behaviours;
};

// Behaviours shared by several states: entering and leaving any of them counts.
struct AnimatorStateGroup {
    REFLECTED_RECORD(AnimatorStateGroup)

    std::string name;
    std::vector<std::string> states;
    std::vector<std::unique_ptr<StateMachineBehaviour>> behaviours;
};

struct AnimatorLayer {
    REFLECTED_RECORD(AnimatorLayer)

    std::string name;
    float defaultWeight = 1;
    bool hasIKPass = false;
    // It runs for pictures alone and costs nothing without them, so nothing that counts may follow from it: it has no
    // events, poses or behaviours, and leaves triggers to the others.
    bool isOnlySeen = false;
    std::vector<AnimatorState> states; // the first one is where it begins
    std::vector<AnimatorStateGroup> groups;
    std::vector<AnimatorTransition> anyStateTransitions;
};

// The states, transitions and parameters that animators of one kind share.
class AnimatorController : public ConfigAsset {
    REFLECTED(AnimatorController)

public:
    std::vector<AnimatorControllerParameter> parameters;
    std::vector<AnimatorLayer> layers;
};

} // namespace Engine
