/*
 * Plays the state machines of a controller and turns their clips into movement. Build flattens the
 * controller into arrays of parameters, transitions and joints, which the later calls address by
 * index. Step, run once per fixed step or frame, advances the layers, chooses transitions, moves
 * the object and places the bones of fixed poses. Pose then sums the curves of the layers over the
 * rest pose, lets other components set targets and bends the limbs towards them. The bits of
 * changed parameters, shared by the setters and FindWay, spare needless searches.
 */
#include "engine/animation/Animator.h"

#include "engine/base/Log.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Copy.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <bit>
#include <limits>

namespace Engine {

REFLECT(AnimationEvent, NoBase, FIELD(time), FIELD(functionName), FIELD(stringParameter), FIELD(floatParameter),
        FIELD(intParameter))
REFLECT(BonePose, NoBase, FIELD(bone), FIELD(position), FIELD(rotation))
REFLECT(AnimationClip, ConfigAsset, FIELD(length), FIELD(isLooping), FIELD(events), FIELD(poses), FIELD(curves))
REFLECT(ClipCurve, NoBase, FIELD(object), FIELD(property), FIELD(axis), FIELD(curve), FIELD(parameter))
REFLECT(AnimatorControllerParameter, NoBase, FIELD(name), FIELD(type), FIELD(defaultFloat), FIELD(defaultInt),
        FIELD(defaultBool))
REFLECT(AnimatorCondition, NoBase, FIELD(parameter), FIELD(mode), FIELD(threshold))
REFLECT(AnimatorTransition, NoBase, FIELD(to), FIELD(conditions), FIELD(hasExitTime), FIELD(exitTime), FIELD(duration))
REFLECT(StateMachineBehaviour, Reflected)
REFLECT(RootMotion, NoBase, FIELD(forwardParameter), FIELD(forwardSpeed), FIELD(strafeParameter), FIELD(strafeSpeed),
        FIELD(velocity))
REFLECT(AnimatorState, NoBase, FIELD(name), FIELD(clip), FIELD(speed), FIELD(speedParameter), FIELD(motion),
        FIELD(transitions), FIELD(behaviours))
REFLECT(AnimatorStateGroup, NoBase, FIELD(name), FIELD(states), FIELD(behaviours))
REFLECT(AnimatorLayer, NoBase, FIELD(name), FIELD(defaultWeight), FIELD(hasIKPass), FIELD(isOnlySeen), FIELD(states),
        FIELD(groups), FIELD(anyStateTransitions))
REFLECT(AnimatorController, ConfigAsset, FIELD(parameters), FIELD(layers))
REFLECT(Animator, Component, FIELD(controller), FIELD(updateMode), FIELD(applyRootMotion), FIELD(speed), FIELD(limbs),
        FIELD(head, MayBeMissing))

namespace {

// The enabled animators of a world, in the order in which they were enabled.
struct Running {
    Running() {
        World::Current().AddCall(Phase::Animation, [this] { StepAll(true); });
        World::Current().AddCall(Phase::FrameAnimation, [this] { StepAll(false); });
    }

    void StepAll(bool inFixedStep) {
        // Goes by index because a behaviour called during a step may enable another animator, and
        // the growing vector would invalidate an iterator.
        for (std::size_t i = 0; i < animators.size(); ++i) {
            Animator& animator = *animators[i];
            // Each animator belongs to one of the two calls: those with AnimatePhysics move in the
            // fixed step, the others once a frame.
            if ((animator.updateMode == AnimatorUpdateMode::AnimatePhysics) == inFixedStep)
                animator.Step(animator.updateMode == AnimatorUpdateMode::UnscaledTime ? Time::UnscaledDeltaTime()
                                                                                      : Time::DeltaTime());
        }
    }

    std::vector<Animator*> animators;
};

const WorldLocal<Running> running;

// ReadNumber tells the two apart: no name reads as 1, an unknown name as 0. A state without a
// speed parameter therefore plays at its own speed, while one that names a parameter the
// controller lacks stands still.
constexpr int notNamed = -1, notThere = -2; // instead of a parameter's place

std::uint64_t BitOf(int parameter) {
    // Parameters 64 places apart share a bit, such as 3 and 67. That is harmless, as a wrong hit
    // merely makes FindWay search once more. The place mustn't be negative, since it becomes a
    // shift.
    return std::uint64_t(1) << (parameter % 64);
}

int IndexOf(const AnimatorLayer& layer, std::string_view state) {
    for (std::size_t i = 0; i < layer.states.size(); ++i)
        if (layer.states[i].name == state)
            return static_cast<int>(i);
    return -1;
}

std::vector<std::unique_ptr<StateMachineBehaviour>>
CopyBehaviours(const std::vector<std::unique_ptr<StateMachineBehaviour>>& originals) {
    // The controller is an asset that several animators may use, so each animator works with
    // behaviours of its own.
    std::vector<std::unique_ptr<StateMachineBehaviour>> copies;
    CopyValue(*TypeOf<std::vector<std::unique_ptr<StateMachineBehaviour>>>::value, &originals, &copies);
    return copies;
}

} // namespace

int Animator::StringToHash(std::string_view name) {
    // This is 32-bit FNV-1a. The cast to unsigned char keeps bytes above 127 from being extended
    // with their sign, which would make the hash depend on the platform's char.
    std::uint32_t hash = 2166136261u;
    for (const char c : name)
        hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return static_cast<int>(hash);
}

bool AnimatorStateInfo::IsName(std::string_view name) const {
    return nameHash == Animator::StringToHash(name);
}

void Animator::SetController(AnimatorController* value) {
    controller = value;
    Build();
}

void Animator::Awake() {
    Build();
}

void Animator::OnEnable() {
    // The list holds plain pointers, so OnDisable has to take the animator out again before it
    // goes.
    running->animators.push_back(this);
}

void Animator::OnDisable() {
    std::erase(running->animators, this);
}

void Animator::Build() {
    _values.clear();
    // One empty slot lets Find end at once while there is no controller.
    _slots.assign(1, -1);
    _layers.clear();
    _ways.clear();
    _checks.clear();
    // The joints return to their rest pose before they are forgotten. FindTracks below records the
    // current pose as the new rest, and without this step it would take over whatever the last
    // animation left behind.
    for (const Joint& joint : _joints) {
        if (!joint.transform)
            continue;
        joint.transform->SetLocalPosition(joint.restPosition);
        joint.transform->SetLocalRotation(joint.restRotation);
        if (joint.isScaled)
            joint.transform->SetLocalScale(joint.restScale);
    }
    _joints.clear();
    if (!controller)
        return;
    for (const AnimatorControllerParameter& parameter : controller->parameters)
        _values.push_back(
            {StringToHash(parameter.name), parameter.type, parameter.defaultFloat,
             parameter.type == AnimatorParameterType::Int ? parameter.defaultInt : parameter.defaultBool});
    // The size is a power of two, so a mask can replace the division, and more than half of the
    // slots stay empty, so a search comes to an end. Three parameters give 2 * 3 + 1 = 7, rounded
    // up to 8 slots with the mask 7.
    _slots.assign(std::bit_ceil(2 * _values.size() + 1), -1);
    const std::size_t last = _slots.size() - 1;
    for (std::size_t i = 0; i < _values.size(); ++i) {
        auto slot = static_cast<std::uint32_t>(_values[i].id);
        // A taken slot sends the entry on to the next one, and the mask wraps it round the end. Of
        // two parameters with the same hash the earlier one is found.
        while (_slots[slot & last] >= 0)
            ++slot;
        _slots[slot & last] = static_cast<std::int16_t>(i);
    }
    for (const AnimatorLayer& source : controller->layers) {
        Layer& layer = _layers.emplace_back(
            Layer{.source = &source, .behaviours = {}, .tracks = {}, .states = {}, .weight = source.defaultWeight});
        layer.firstAnyWay = _ways.size();
        // Transitions look up the places of their parameters, so the table above has to be
        // complete. Layers keep indices into _ways rather than pointers, because the vector still
        // grows.
        AddWays(source, source.anyStateTransitions);
        layer.endAnyWay = _ways.size();
        for (const AnimatorState& state : source.states) {
            const std::size_t firstWay = _ways.size();
            AddWays(source, state.transitions);
            layer.states.push_back({StringToHash(state.name), PlaceOf(state.speedParameter),
                                    PlaceOf(state.motion.forwardParameter), PlaceOf(state.motion.strafeParameter),
                                    firstWay, _ways.size()});
            layer.behaviours.push_back(CopyBehaviours(state.behaviours));
            layer.tracks.push_back(state.clip ? FindTracks(*state.clip) : std::vector<Track>());
        }
        // The behaviours of groups follow those of the states, so group i lies at the number of
        // states plus i. FindWhatCounts relies on this order.
        for (const AnimatorStateGroup& group : source.groups)
            layer.behaviours.push_back(CopyBehaviours(group.behaviours));
        for (std::size_t i = 0; i < layer.states.size(); ++i)
            FindWhatCounts(layer, i);
    }
    // States are entered after the last layer has been built, because a behaviour that is told of
    // it may ask for another layer or parameter. The first state in the list is the one a layer
    // starts in.
    for (int i = 0; i < LayerCount(); ++i)
        if (!_layers[i].source->states.empty())
            Enter(i, 0, 0, 0);
}

void Animator::FindWhatCounts(Layer& layer, std::size_t index) {
    const AnimatorLayer& source = *layer.source;
    State& state = layer.states[index];
    // Collects the bits of the parameters on which leaving this state depends, through its own
    // transitions or those from any state. As long as none of them changes, just the passing of
    // time can open a way.
    const auto add = [&](std::size_t firstWay, std::size_t endWay) {
        for (std::size_t i = firstWay; i < endWay; ++i)
            for (std::size_t check = _ways[i].firstCheck; check < _ways[i].endCheck; ++check)
                if (_checks[check].parameter >= 0)
                    state.decisive |= BitOf(_checks[check].parameter);
    };
    add(layer.firstAnyWay, layer.endAnyWay);
    add(state.firstWay, state.endWay);
    // The state's own behaviours come first, then those of the groups that list its name. The
    // pointers stay valid because the layer owns the objects through unique pointers.
    for (const auto& behaviour : layer.behaviours[index])
        state.behaviours.push_back(behaviour.get());
    for (std::size_t i = 0; i < source.groups.size(); ++i)
        if (std::ranges::find(source.groups[i].states, source.states[index].name) != source.groups[i].states.end())
            for (const auto& behaviour : layer.behaviours[source.states.size() + i])
                state.behaviours.push_back(behaviour.get());
}

void Animator::AddWays(const AnimatorLayer& layer, const std::vector<AnimatorTransition>& transitions) {
    for (const AnimatorTransition& transition : transitions) {
        const std::size_t firstCheck = _checks.size();
        for (const AnimatorCondition& condition : transition.conditions)
            _checks.push_back({PlaceOf(condition.parameter), condition.mode, condition.threshold});
        // Without an exit time the limit is minus infinity, so the comparison in FindWay can't
        // hold the transition back. A target that the layer doesn't have gets the index -1, and
        // Advance then stays where it is.
        const float exitTime = transition.hasExitTime ? transition.exitTime : -std::numeric_limits<float>::infinity();
        _ways.push_back({&transition, exitTime, IndexOf(layer, transition.to), firstCheck, _checks.size()});
    }
}

const Animator::Value* Animator::Find(int id) const {
    const std::size_t last = _slots.size() - 1;
    for (auto slot = static_cast<std::uint32_t>(id);; ++slot) {
        const int place = _slots[slot & last];
        if (place < 0)
            return nullptr;
        if (const Value& value = _values[place]; value.id == id)
            return &value;
    }
}

Animator::Value* Animator::Require(int id, AnimatorParameterType type) {
    Value* value = Find(id);
    // A parameter of another kind counts as missing. Callers may pass the null on, as Change
    // ignores it. Without a controller there is no warning, since no parameter can exist then.
    if (value && value->type == type)
        return value;
    if (controller)
        Log::Warning("{0} has no such parameter of this kind: {1}", *this, id);
    return nullptr;
}

float Animator::GetFloat(int id) const {
    const Value* value = Find(id);
    return value ? value->real : 0;
}

int Animator::GetInteger(int id) const {
    const Value* value = Find(id);
    return value ? value->whole : 0;
}

bool Animator::GetBool(int id) const {
    return GetInteger(id) != 0;
}

template <class T>
void Animator::Change(Value* value, T Value::* member, T to) {
    // Writing the same value again leaves the bit alone, so setters that are called each frame
    // don't cause a new search for transitions.
    if (!value || value->*member == to)
        return;
    value->*member = to;
    _changed |= BitOf(static_cast<int>(value - _values.data()));
}

void Animator::SetFloat(int id, float number) {
    Change(Require(id, AnimatorParameterType::Float), &Value::real, number);
}

void Animator::SetInteger(int id, int number) {
    Change(Require(id, AnimatorParameterType::Int), &Value::whole, number);
}

void Animator::SetBool(int id, bool flag) {
    Change(Require(id, AnimatorParameterType::Bool), &Value::whole, static_cast<int>(flag));
}

void Animator::SetTrigger(int id) {
    // The trigger stays set until a transition that asks for it is taken or ResetTrigger is
    // called.
    Change(Require(id, AnimatorParameterType::Trigger), &Value::whole, 1);
}

void Animator::ResetTrigger(int id) {
    Change(Require(id, AnimatorParameterType::Trigger), &Value::whole, 0);
}

const std::vector<AnimatorControllerParameter>& Animator::Parameters() const {
    static const std::vector<AnimatorControllerParameter> none;
    return controller ? controller->parameters : none;
}

int Animator::PlaceOf(std::string_view parameter) const {
    if (parameter.empty())
        return notNamed;
    const Value* value = Find(StringToHash(parameter));
    return value ? static_cast<int>(value - _values.data()) : notThere;
}

// A parameter as a number; 1 where none is named.
float Animator::ReadNumber(int place) const {
    if (place < 0)
        return place == notNamed ? 1 : 0;
    const Value& value = _values[place];
    return value.type == AnimatorParameterType::Float ? value.real : static_cast<float>(value.whole);
}

void Animator::SetLayerWeight(int layer, float weight) {
    // The weight is kept as given. Its users skip a layer at zero or below and cap the share at 1.
    if (layer >= 0 && layer < LayerCount())
        _layers[static_cast<std::size_t>(layer)].weight = weight;
}

bool Animator::Play(std::string_view state, int layer, float normalizedTime) {
    return CrossFade(state, 0, layer, normalizedTime);
}

bool Animator::CrossFade(std::string_view state, float seconds, int layer, float normalizedTime) {
    if (layer < 0 || layer >= LayerCount())
        return false;
    const int index = IndexOf(*_layers[static_cast<std::size_t>(layer)].source, state);
    if (index < 0)
        return false;
    // Naming the state that is already playing starts it anew.
    Enter(layer, index, normalizedTime, seconds);
    return true;
}

AnimatorStateInfo Animator::GetCurrentState(int layer) const {
    if (layer < 0 || layer >= LayerCount() || _layers[static_cast<std::size_t>(layer)].source->states.empty())
        return {};
    // During a change this is the state being entered, not the one that is fading out.
    const Layer& running = _layers[static_cast<std::size_t>(layer)];
    return InfoOf(running, running.state, running.time);
}

Transform* Animator::GetBone(std::string_view name) const {
    // Searches depth first: a child is compared before its descendants, and those before the next
    // child. With repeated names the first one in this order wins. The animator's own object isn't
    // compared.
    const auto search = [name](const auto& self, const Transform& root) -> Transform* {
        for (Transform* child : root.Children()) {
            if (child->GetSceneObject().name == name)
                return child;
            if (Transform* found = self(self, *child))
                return found;
        }
        return nullptr;
    };
    return search(search, GetTransform());
}

AnimatorStateInfo Animator::InfoOf(const Layer& layer, int state, float time) const {
    const AnimatorState& source = layer.source->states[static_cast<std::size_t>(state)];
    return {layer.states[static_cast<std::size_t>(state)].nameHash, time, source.clip ? source.clip->length : 1,
            source.clip && source.clip->isLooping};
}

template <class Call>
void Animator::ForBehaviours(int layer, int state, Call call) {
    const Layer& running = _layers[static_cast<std::size_t>(layer)];
    for (StateMachineBehaviour* behaviour : running.states[static_cast<std::size_t>(state)].behaviours)
        call(*behaviour);
}

// The new state counts as entered from the start of the change, the old one as left at its end. One that begins anew is
// left first.
void Animator::Enter(int layer, int state, float time, float seconds) {
    Layer& running = _layers[static_cast<std::size_t>(layer)];
    // A change still under way is finished first, so that the state it was leaving hears of its
    // exit before its place is taken.
    EndChange(layer);
    if (running.state >= 0) {
        running.previous = running.state;
        running.previousTime = running.time;
    }
    // A state that restarts gets its exit here, before its new entry. This also clears the
    // previous state, so it isn't blended with itself.
    if (running.state == state)
        EndChange(layer);
    running.state = state;
    running.time = time;
    // Minus infinity makes the next FindWay search in full, since the result remembered for the
    // old state doesn't apply to this one.
    running.closedUntil = -std::numeric_limits<float>::infinity();
    running.changeLeft = running.changeLength = seconds;
    const AnimatorStateInfo info = InfoOf(running, state, time);
    ForBehaviours(layer, state, [&](StateMachineBehaviour& behaviour) { behaviour.OnStateEnter(*this, info, layer); });
    // Without a duration the old state is left at once, though still after the new one was
    // entered.
    if (seconds <= 0)
        EndChange(layer);
}

void Animator::EndChange(int layer) {
    Layer& running = _layers[static_cast<std::size_t>(layer)];
    if (running.previous < 0)
        return;
    // Cleared before the calls, so a behaviour that enters another state from its OnStateExit
    // doesn't set off the same exit again.
    const int left = std::exchange(running.previous, -1);
    const AnimatorStateInfo info = InfoOf(running, left, running.previousTime);
    ForBehaviours(layer, left, [&](StateMachineBehaviour& behaviour) { behaviour.OnStateExit(*this, info, layer); });
}

bool Animator::Holds(const Check& check) const {
    // Parameters of every kind are compared as floats. Flags and triggers read as 0 or 1, and
    // whole numbers are exact up to 16777216.
    const float value = ReadNumber(check.parameter);
    switch (check.mode) {
    case AnimatorCondition::Mode::If:
        return value != 0;
    case AnimatorCondition::Mode::IfNot:
        return value == 0;
    case AnimatorCondition::Mode::Greater:
        return value > check.threshold;
    case AnimatorCondition::Mode::Less:
        return value < check.threshold;
    case AnimatorCondition::Mode::Equals:
        return value == check.threshold;
    case AnimatorCondition::Mode::NotEqual:
        return value != check.threshold;
    }
    return false;
}

const Animator::Way* Animator::FindWay(Layer& layer) const {
    const State& state = layer.states[static_cast<std::size_t>(layer.state)];
    // A layer that is only seen may have missed a change.
    if (!layer.source->isOnlySeen && layer.time < layer.closedUntil &&
        ((_changed | _changedBefore) & state.decisive) == 0)
        return nullptr;
    // Remembers the earliest exit time that still holds a transition back. With exit times of 0.5
    // and 0.9 and nothing open at 0.3, the search rests until 0.5 unless a decisive parameter
    // changes. If the first one's conditions fail there, it rests until 0.9. Without pending exit
    // times it is infinite, and just a parameter can bring a new search.
    float closedUntil = std::numeric_limits<float>::infinity();
    const auto isOpen = [&](const Way& way) {
        if (layer.time < way.exitTime) {
            closedUntil = std::min(closedUntil, way.exitTime);
            return false;
        }
        for (std::size_t i = way.firstCheck; i < way.endCheck; ++i)
            if (!Holds(_checks[i]))
                return false;
        return true;
    };
    // Ways from any state go before the state's own, and one that leads to the current state is
    // passed over, or it would restart the state for as long as its conditions hold.
    for (std::size_t i = layer.firstAnyWay; i < layer.endAnyWay; ++i)
        if (_ways[i].to != layer.state && isOpen(_ways[i]))
            return &_ways[i];
    for (std::size_t i = state.firstWay; i < state.endWay; ++i)
        if (isOpen(_ways[i]))
            return &_ways[i];
    layer.closedUntil = closedUntil;
    return nullptr;
}

void Animator::RaiseEvents(const AnimationClip& clip, float from, float to) {
    if (clip.events.empty() || clip.length <= 0)
        return;
    // Times count in rounds of the clip. In a looping clip of 2 seconds, an event at 0.5 lies at
    // 0.25, 1.25 and so on, so a step from 0.9 to 1.3 visits rounds 0 and 1 and raises the one at
    // 1.25. A clip that doesn't loop has round 0 alone.
    const int lastRound = clip.isLooping ? static_cast<int>(std::floor(to)) : 0;
    for (int round = clip.isLooping ? static_cast<int>(std::floor(from)) : 0; round <= lastRound; ++round)
        for (const AnimationEvent& event : clip.events) {
            const float at = static_cast<float>(round) + event.time / clip.length;
            // The start belongs to the step and the end doesn't, so an event exactly on the border
            // is raised by the following step and not twice.
            if (at < from || at >= to)
                continue;
            for (auto* receiver : GetSceneObject().GetComponents<IAnimationEventReceiver>())
                receiver->OnAnimationEvent(event);
        }
}

void Animator::Advance(int index, float seconds) {
    Layer& layer = _layers[index];
    if (layer.source->states.empty())
        return;
    // The change runs in the animator's seconds, regardless of the speed of its states.
    if (layer.previous >= 0 && (layer.changeLeft -= seconds) <= 0)
        EndChange(index);

    const AnimatorState& state = layer.source->states[static_cast<std::size_t>(layer.state)];
    const float length = state.clip ? state.clip->length : 1;
    constexpr float manyRounds = 1000; // the longer the time, the coarser: after days it would no longer go on
    // Falls back to a thousand rounds rather than to zero, so exit times below that stay passed,
    // and keeps the place within the clip: 2000.25 becomes 1000.25. It comes before the old time
    // is noted, so no events are raised for the jump.
    if (state.clip && state.clip->isLooping && layer.time > 2 * manyRounds)
        layer.time = manyRounds + std::fmod(layer.time, 1.0f);
    const float before = layer.time;
    // A step of 0.1 seconds at speed 2 in a clip of 4 seconds adds 0.05 rounds. Without a clip a
    // round lasts one second, and a clip without length completes one with each step.
    layer.time += length > 0 ? seconds * state.speed *
                                   ReadNumber(layer.states[static_cast<std::size_t>(layer.state)].speed) / length
                             : 1;
    if (state.clip)
        RaiseEvents(*state.clip, before, layer.time);
    if (!layer.states[static_cast<std::size_t>(layer.state)].behaviours.empty()) {
        const AnimatorStateInfo info = InfoOf(layer, layer.state, layer.time);
        ForBehaviours(index, layer.state,
                      [&](StateMachineBehaviour& behaviour) { behaviour.OnStateUpdate(*this, info, index); });
    }

    // Reads the layer's state afresh, as a behaviour may have switched it in the update just
    // above.
    if (const Way* way = FindWay(layer); way && way->to >= 0) {
        // The transition uses up the triggers it asked for, so a later layer no longer sees them
        // in this step. It happens before Enter, which lets a behaviour of the new state set one
        // again.
        for (const AnimatorCondition& condition : way->source->conditions)
            if (Value* value = Find(StringToHash(condition.parameter));
                value && value->type == AnimatorParameterType::Trigger)
                Change(value, &Value::whole, 0);
        Enter(index, way->to, 0, way->source->duration);
    }
}

Vector3 Animator::Velocity(const Layer& layer, int index) const {
    const AnimatorState& state = layer.source->states[index];
    const State& parameters = layer.states[index];
    const RootMotion& motion = state.motion;
    Vector3 velocity = motion.velocity;
    // The name has to be checked, because an unnamed parameter reads as 1 and would add the
    // curve's value at that point.
    if (!motion.forwardParameter.empty())
        velocity.z += motion.forwardSpeed.Evaluate(ReadNumber(parameters.forward));
    if (!motion.strafeParameter.empty())
        velocity.x += motion.strafeSpeed.Evaluate(ReadNumber(parameters.strafe));
    return velocity * (state.speed * ReadNumber(parameters.speed));
}

void Animator::Step(float seconds) {
    seconds *= speed;
    // Keeps the changes made since the last step apart from those made during this one. The latter
    // are carried over, so a layer that has already advanced still notices in the next step what a
    // later layer changed.
    _changedBefore = std::exchange(_changed, 0);
    for (int i = 0; i < LayerCount(); ++i)
        if (!_layers[i].source->isOnlySeen)
            Advance(i, seconds);
    // Layers that matter just for the picture stand still here. Their time is saved up until Pose
    // makes it good.
    _unseenTime += seconds;
    if (_layers.empty())
        return;

    // The first layer moves the object; during a change both states have their share.
    const Layer& base = _layers.front();
    Vector3 velocity;
    if (!base.source->states.empty()) {
        velocity = Velocity(base, base.state);
        // The share of the old state is what is left of the change. With 0.1 of 0.4 seconds left
        // it is 0.25, so an old speed of 0 and a new one of 4 give 3.
        if (base.previous >= 0 && base.changeLength > 0)
            velocity = Vector3::Lerp(velocity, Velocity(base, base.previous), base.changeLeft / base.changeLength);
    }
    Transform& transform = GetTransform();
    // The members are filled before SendAnimatorMove, so that a component handling the move finds
    // this step's values in them.
    _deltaPosition = transform.Rotation() * velocity * seconds;
    _rootPosition = transform.Position() + _deltaPosition;
    _rootRotation = transform.Rotation();
    PlaceBones();
    if (!applyRootMotion || GetSceneObject().SendAnimatorMove() || _deltaPosition == Vector3())
        return;
    auto* body = updateMode == AnimatorUpdateMode::AnimatePhysics ? GetComponent<Rigidbody>() : nullptr;
    if (body && body->isKinematic)
        body->MovePosition(_rootPosition); // and push what is in the way
    else
        transform.SetPosition(_rootPosition);
}

void Animator::PlaceBones() {
    // Later layers are laid over what the earlier ones placed. Poses are relative to the
    // animator's object, so they are converted to the world first.
    for (const Layer& layer : _layers) {
        if (layer.weight <= 0 || layer.source->states.empty())
            continue;
        const AnimationClip* clip = layer.source->states[static_cast<std::size_t>(layer.state)].clip;
        if (!clip)
            continue;
        const float changed =
            layer.previous >= 0 && layer.changeLength > 0 ? 1 - layer.changeLeft / layer.changeLength : 1;
        // A layer of weight 0.5 that is three quarters through a change has a share of 0.375.
        const float share = std::min(1.0f, layer.weight) * changed;
        for (const BonePose& pose : clip->poses) {
            Transform* bone = GetBone(pose.bone);
            if (!bone)
                continue;
            const Transform& root = GetTransform();
            const Vector3 position = root.TransformPoint(pose.position);
            const Quaternion rotation = root.Rotation() * pose.rotation;
            if (share >= 1)
                bone->SetPositionAndRotation(position, rotation);
            else
                bone->SetPositionAndRotation(Vector3::Lerp(bone->Position(), position, share),
                                             Quaternion::Slerp(bone->Rotation(), rotation, share));
        }
    }
}

std::vector<Animator::Track> Animator::FindTracks(const AnimationClip& clip) {
    std::vector<Track> tracks;
    for (const ClipCurve& curve : clip.curves) {
        // A curve for a parameter gets a joint without a transform, known by the hash of its name.
        // For other curves the hash is 0, which marks them as moving an object.
        const int parameter = curve.property == ClipCurve::Property::Parameter ? StringToHash(curve.object) : 0;
        Transform* moved = parameter != 0 ? nullptr : GetTransform().Find(curve.object);
        if (!moved && parameter == 0) {
            Log::Warning("{0} has no \"{1}\" for its animation", *this, curve.object);
            continue;
        }
        // Clips that move the same object share one joint, so their contributions can be summed
        // and the rest pose is recorded once, before an animation has touched it.
        auto joint = std::ranges::find_if(
            _joints, [&](const Joint& known) { return known.transform == moved && known.parameter == parameter; });
        if (joint == _joints.end()) {
            joint = _joints.insert(joint, {.transform = moved, .parameter = parameter});
            if (moved) {
                joint->restPosition = moved->LocalPosition();
                joint->restRotation = moved->LocalRotation();
                joint->restScale = moved->LocalScale();
            }
        }
        joint->isScaled |= curve.property == ClipCurve::Property::Scale;
        // Tracks keep the joint's index, as the vector may still grow with the next curve.
        tracks.push_back({static_cast<std::size_t>(joint - _joints.begin()), &curve,
                          curve.parameter.empty() ? 0 : StringToHash(curve.parameter)});
    }
    return tracks;
}

void Animator::AddCurves(const Layer& layer, int state, float time, float share) {
    const auto& tracks = layer.tracks[static_cast<std::size_t>(state)];
    if (tracks.empty() || share <= 0)
        return;
    const AnimationClip& clip = *layer.source->states[static_cast<std::size_t>(state)].clip;
    // A looping clip uses the fraction: 2.25 rounds of 2 seconds are read at 0.5 seconds. Others
    // stay at their end once they have passed it. Tracks exist just for states with a clip, so the
    // check above also covers the pointer.
    const float seconds = clip.length * (clip.isLooping ? time - std::floor(time) : std::min(time, 1.0f));
    for (const Track& track : tracks) {
        const float scale = track.parameter != 0 ? share * GetFloat(track.parameter) : share;
        if (scale == 0)
            continue;
        Joint& joint = _joints[track.joint];
        const ClipCurve::Property property = track.curve->property;
        const bool isScale = property == ClipCurve::Property::Scale;
        Vector3& sum = isScale                                     ? joint.growth
                       : property == ClipCurve::Property::Position ? joint.position
                                                                   : joint.angles;
        // Scale is summed as the difference from 1, so that a resting curve adds nothing. A value
        // of 1.2 at half the share adds 0.1, and Pose makes it the factor 1.1.
        const float value = track.curve->curve.Evaluate(seconds) - (isScale ? 1.0f : 0.0f);
        (track.curve->axis == 0 ? sum.x : track.curve->axis == 1 ? sum.y : sum.z) += scale * value;
    }
}

void Animator::Pose(bool isForPicture) {
    if (_joints.empty())
        return;
    _isForPicture = isForPicture;
    // Lets the layers that are only seen catch up in one go with the time Step has collected. The
    // exchange empties it, so a second picture without a step between doesn't move them again.
    if (const float seconds = isForPicture ? std::exchange(_unseenTime, 0.0f) : 0; seconds > 0)
        for (int i = 0; i < LayerCount(); ++i)
            if (_layers[i].source->isOnlySeen)
                Advance(i, seconds);
    // Sums start from zero and are applied to the rest pose, so posing repeatedly doesn't let the
    // joints drift.
    for (Joint& joint : _joints)
        joint.position = joint.angles = joint.growth = {};
    for (const Layer& layer : _layers) {
        if (layer.weight <= 0 || layer.source->states.empty() || (layer.source->isOnlySeen && !isForPicture))
            continue;
        const float weight = std::min(1.0f, layer.weight);
        // With 0.1 of 0.25 seconds left, the old state has a share of 0.4 and the new one 0.6. The
        // old one is held at the time at which it was left.
        const float left = layer.previous >= 0 && layer.changeLength > 0 ? layer.changeLeft / layer.changeLength : 0;
        AddCurves(layer, layer.state, layer.time, weight * (1 - left));
        if (layer.previous >= 0)
            AddCurves(layer, layer.previous, layer.previousTime, weight * left);
    }
    for (const Joint& joint : _joints) {
        // Curves for parameters were summed among the angles, with their value in x. They are
        // written after the layers have been added up, so a track weighted by such a parameter
        // sees the new value in the next pose.
        if (!joint.transform) {
            SetFloat(joint.parameter, joint.angles.x);
            continue;
        }
        joint.transform->SetLocalPosition(joint.restPosition + joint.position);
        joint.transform->SetLocalRotation(joint.restRotation * Quaternion::Euler(joint.angles));
        if (joint.isScaled)
            joint.transform->SetLocalScale(Vector3::Scale(joint.restScale, Vector3::One() + joint.growth));
    }
    // Targets last for a single pose. Whoever wants to hold one has to set it again in each IK
    // call.
    _reaches = {};
    _lookWeight = 0;
    for (int i = 0; i < LayerCount(); ++i)
        if (_layers[i].source->hasIKPass)
            GetSceneObject().SendAnimatorIK(i);
    ReachOut();
}

void Animator::PoseAll(const Transform* below) {
    for (Animator* animator : running->animators)
        if (!below || animator->GetTransform().IsChildOf(*below))
            animator->Pose(true);
}

void Animator::SetLookAt(const Vector3& point, float weight) {
    _lookAt = point;
    _lookWeight = weight;
}

namespace {

// Bends and turns the two bones above the end so that it comes as near to the point as it can.
void Stretch(Transform& end, const Vector3& point) {
    // The end must have a parent and a grandparent, which are the two bones that turn.
    Transform& lower = *end.GetParent();
    Transform& upper = *lower.GetParent();
    const Vector3 root = upper.Position(), middle = lower.Position(), tip = end.Position();
    const float upperLength = Vector3::Distance(root, middle), lowerLength = Vector3::Distance(middle, tip);
    // Keeps the distance within what a triangle of these lengths allows. With 0.3 and 0.25 metres,
    // a point 1 metre away is treated as 0.549, which leaves the limb almost straight.
    const float reach = std::clamp(Vector3::Distance(root, point), std::abs(upperLength - lowerLength) + 0.001f,
                                   (upperLength + lowerLength) * 0.999f);
    // The law of cosines gives the angle at the middle joint. Lengths of 0.3 and 0.4 with a reach
    // of 0.5 yield a cosine of 0, thus 90 degrees. The inner clamp keeps rounding from pushing the
    // value out of the range of acos.
    const float wanted = std::acos(std::clamp((upperLength * upperLength + lowerLength * lowerLength - reach * reach) /
                                                  (2 * upperLength * lowerLength),
                                              -1.0f, 1.0f)) *
                         Mathf::RadToDeg;
    Vector3 hinge = Vector3::Cross(middle - root, tip - middle).Normalized();
    // A straight limb spans no plane to bend in, so the upper bone's own axis serves instead.
    if (hinge == Vector3())
        hinge = upper.Right();
    const float now = Vector3::Angle(root - middle, tip - middle);
    // Closes the joint by the difference, from 150 to 90 degrees with a turn of 60. The upper bone
    // follows second, because its swing starts from where the end lies after the bend.
    lower.SetRotation(Quaternion::AngleAxis(now - wanted, hinge) * lower.Rotation());
    upper.SetRotation(Quaternion::FromToRotation(end.Position() - root, point - root) * upper.Rotation());
}

} // namespace

void Animator::ReachOut() {
    constexpr float farthestLook = 70; // degrees
    if (head && _lookWeight > 0) {
        const Quaternion ahead = head->Rotation();
        const Quaternion there = Quaternion::LookRotation(_lookAt - head->Position());
        // The turn is limited first and weighted afterwards: a point 120 degrees aside at weight
        // 0.5 turns the head by 35 degrees.
        head->SetRotation(Quaternion::Slerp(ahead, Quaternion::RotateTowards(ahead, there, farthestLook), _lookWeight));
    }
    for (std::size_t i = 0; i < std::min(limbs.size(), _reaches.size()); ++i) {
        const Reach& reach = _reaches[i];
        if (!limbs[i])
            continue;
        if (reach.positionWeight > 0)
            Stretch(*limbs[i], Vector3::Lerp(limbs[i]->Position(), reach.position, reach.positionWeight));
        // Set after the stretch, since turning the upper bones also turns the end.
        if (reach.rotationWeight > 0)
            limbs[i]->SetRotation(Quaternion::Slerp(limbs[i]->Rotation(), reach.rotation, reach.rotationWeight));
    }
}

} // namespace Engine
