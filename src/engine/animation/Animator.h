#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/scene/Component.h"

#include <array>
#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class AvatarIKGoal : std::uint8_t { LeftFoot, RightFoot, LeftHand, RightHand };

enum class AnimatorUpdateMode : std::uint8_t { Normal, AnimatePhysics, UnscaledTime };

// Runs a controller's state machine on a scene object: parameters decide the states, states place the bones and move
// the object. It runs without a picture, since its movement and its events are part of the rules.
class Animator : public Component {
    REFLECTED(Animator)

public:
    // The number by which parameters and states are also known.
    static int StringToHash(std::string_view name);

    AnimatorController* GetController() const { return controller; }
    void SetController(AnimatorController* value);

    // Unknown names read as 0 and false, and setting them is reported.
    float GetFloat(int id) const;
    int GetInteger(int id) const;
    bool GetBool(int id) const;
    void SetFloat(int id, float value);
    void SetInteger(int id, int value);
    void SetBool(int id, bool value);
    // Stays set until a transition uses it.
    void SetTrigger(int id);
    void ResetTrigger(int id);
    const std::vector<AnimatorControllerParameter>& Parameters() const;

    float GetFloat(std::string_view name) const { return GetFloat(StringToHash(name)); }
    int GetInteger(std::string_view name) const { return GetInteger(StringToHash(name)); }
    bool GetBool(std::string_view name) const { return GetBool(StringToHash(name)); }
    void SetFloat(std::string_view name, float value) { SetFloat(StringToHash(name), value); }
    void SetInteger(std::string_view name, int value) { SetInteger(StringToHash(name), value); }
    void SetBool(std::string_view name, bool value) { SetBool(StringToHash(name), value); }
    void SetTrigger(std::string_view name) { SetTrigger(StringToHash(name)); }
    void ResetTrigger(std::string_view name) { ResetTrigger(StringToHash(name)); }

    int LayerCount() const { return static_cast<int>(_layers.size()); }
    void SetLayerWeight(int layer, float weight);

    // Enters the state at once, or changes over to it in so many seconds. False when the layer has no such state.
    bool Play(std::string_view state, int layer = 0, float normalizedTime = 0);
    bool CrossFade(std::string_view state, float seconds, int layer = 0, float normalizedTime = 0);
    AnimatorStateInfo GetCurrentState(int layer = 0) const;

    // What the last step moved the object by, in the world. When a component on the object takes OnAnimatorMove, it
    // decides what becomes of it; otherwise the object moves by it.
    const Vector3& DeltaPosition() const { return _deltaPosition; }
    const Vector3& RootPosition() const { return _rootPosition; }
    const Quaternion& RootRotation() const { return _rootRotation; }

    // A named bone: a scene object somewhere below this one.
    Transform* GetBone(std::string_view name) const;

    // Runs the machine for so long; the world does it by itself while the component is enabled.
    void Step(float seconds);

    // Places what is only seen: what the curves of the clips move, then the limbs that reach for something. Whoever
    // lets something follow from it asks for it, and gets the same whether or not there are pictures.
    void Pose() { Pose(false); }
    // Before a picture is drawn, with the layers that are only there for it; all animators without an object.
    static void PoseAll(const Transform* below = nullptr);
    bool IsPosingForPicture() const { return _isForPicture; }

    // Where a limb reaches, and with which share. Components say it in each OnAnimatorIK.
    struct Reach {
        Vector3 position;
        Quaternion rotation;
        float positionWeight = 0;
        float rotationWeight = 0;
    };
    Reach& GetReach(AvatarIKGoal goal) { return _reaches[static_cast<std::size_t>(goal)]; }
    void SetLookAt(const Vector3& point, float weight);

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

    AnimatorUpdateMode updateMode = AnimatorUpdateMode::Normal;
    bool applyRootMotion = false;
    float speed = 1;

private:
    struct Value {
        int id;
        AnimatorParameterType type;
        float real;
        int whole;
    };
    // Something that curves move, or a parameter that they set.
    struct Joint {
        Transform* transform;
        int parameter; // 0: none
        Vector3 restPosition;
        Quaternion restRotation;
        Vector3 restScale;
        Vector3 position, angles, growth;
        bool isScaled = false; // only then the scale is the animator's
    };
    struct Track {
        std::size_t joint;
        const ClipCurve* curve;
        int parameter; // 0: none
    };
    // What a step asks of conditions, transitions and states, with their names already looked up. A parameter is its
    // place among the values.
    struct Check {
        int parameter;
        AnimatorCondition::Mode mode;
        float threshold;
    };
    struct Way {
        const AnimatorTransition* source;
        float exitTime; // before which it is closed
        int to;
        std::size_t firstCheck, endCheck;
    };
    // One bit for each parameter; some may share one.
    using ParameterSet = std::uint64_t;
    struct State {
        int nameHash;
        int speed, forward, strafe; // parameters
        std::size_t firstWay, endWay;
        ParameterSet decisive = 0;                           // those that open its ways and those from any state
        std::vector<StateMachineBehaviour*> behaviours = {}; // its own, then those of its groups
    };
    using Behaviours = std::vector<std::unique_ptr<StateMachineBehaviour>>;
    struct Layer {
        const AnimatorLayer* source;
        std::vector<Behaviours> behaviours;     // of each state, then of each group
        std::vector<std::vector<Track>> tracks; // of each state
        std::vector<State> states;
        std::size_t firstAnyWay = 0, endAnyWay = 0; // from any state
        float weight;
        int state = -1;
        float time = 0; // in lengths of the state's clip
        int previous = -1;
        float previousTime = 0;
        float changeLeft = 0;
        float changeLength = 0;
        // No way was open when it last looked, and until then none opens by time alone.
        float closedUntil = -std::numeric_limits<float>::infinity();
    };

    const Value* Find(int id) const;
    Value* Find(int id) { return const_cast<Value*>(std::as_const(*this).Find(id)); }
    Value* Require(int id, AnimatorParameterType type);
    template <class T>
    void Change(Value* value, T Value::* member, T to);
    int PlaceOf(std::string_view parameter) const;
    float ReadNumber(int place) const;
    void Build();
    void FindWhatCounts(Layer& layer, std::size_t state);
    void AddWays(const AnimatorLayer& layer, const std::vector<AnimatorTransition>& transitions);

    void Advance(int layer, float seconds);
    void Enter(int layer, int state, float time, float seconds);
    void EndChange(int layer);
    template <class Call>
    void ForBehaviours(int layer, int state, Call call);
    const Way* FindWay(Layer& layer) const;
    bool Holds(const Check& check) const;
    void RaiseEvents(const AnimationClip& clip, float from, float to);
    Vector3 Velocity(const Layer& layer, int state) const;
    void PlaceBones();
    void Pose(bool isForPicture);
    std::vector<Track> FindTracks(const AnimationClip& clip);
    void AddCurves(const Layer& layer, int state, float time, float share);
    void ReachOut();
    AnimatorStateInfo InfoOf(const Layer& layer, int state, float time) const;

    AnimatorController* controller = nullptr;
    std::vector<Transform*> limbs; // the ends, by AvatarIKGoal; the two objects above each end are its bones
    Transform* head = nullptr;

    std::vector<Joint> _joints;
    std::array<Reach, 4> _reaches;
    Vector3 _lookAt;
    float _lookWeight = 0;
    bool _isForPicture = false;
    float _unseenTime = 0; // seconds since the last picture
    std::vector<Value> _values;
    // Each value's place, by the last bits of its id or in the next slot that was free. Their number is a power of two.
    std::vector<std::int16_t> _slots = {-1};
    ParameterSet _changed = 0;       // in this step
    ParameterSet _changedBefore = 0; // since the last one began
    std::vector<Layer> _layers;
    std::vector<Way> _ways;
    std::vector<Check> _checks;
    Vector3 _deltaPosition;
    Vector3 _rootPosition;
    Quaternion _rootRotation;
};

// A component on the animated object that gets the events of its clips.
class IAnimationEventReceiver {
public:
    virtual ~IAnimationEventReceiver() = default;
    virtual void OnAnimationEvent(const AnimationEvent& event) = 0;
};

} // namespace Engine
