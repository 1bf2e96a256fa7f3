/*
 * Moves animator parameters between the animator, a sync state and the wire. Prepare first
 * shortens the lists to what the state can hold. After that Capture reads the animator into a
 * state, Fields passes the state over the wire, and Apply blends two states back into the
 * animator. All three walk floats, then ints, then flags, so an index means the same parameter in
 * each, and the part numbers counted in Capture must match those in Fields.
 */
#include "battle_net/sync/components/SyncAnimatorComponent.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <cmath>

namespace Vexnet {

REFLECT(SyncAnimatorComponent::FloatParameter, Engine::NoBase, FIELD(param), FIELD(minValue), FIELD(maxValue),
        FIELD(fracBits), FIELD(diffPrecision))
REFLECT(SyncAnimatorComponent::IntParameter, Engine::NoBase, FIELD(param), FIELD(minValue), FIELD(maxValue))
REFLECT(SyncAnimatorComponent::BoolParameter, Engine::NoBase, FIELD(param))
REFLECT(SyncAnimatorComponent, AbstractSyncComponent, FIELD(_floatParameters), FIELD(_intParameters),
        FIELD(_boolParameters))

namespace {

// The state's arrays have a fixed size, and Capture, Fields and Apply index them by the length of
// these lists without a check, so a longer list would run past the end.
template <class T>
void CutParameters(std::vector<T>& parameters, const SyncAnimatorComponent& component) {
    if (parameters.size() <= AnimatorSyncState::MAX_PARAMS_COUNT)
        return;
    Engine::Log::Error("{0} has {1} parameters of one kind, the most are {2}", component, parameters.size(),
                       AnimatorSyncState::MAX_PARAMS_COUNT);
    parameters.resize(AnimatorSyncState::MAX_PARAMS_COUNT);
}

} // namespace

void SyncAnimatorComponent::Prepare() {
    CutParameters(_floatParameters, *this);
    CutParameters(_intParameters, *this);
    CutParameters(_boolParameters, *this);
    // Set before the first call of Animator(), which would otherwise settle on this object's own
    // animator and keep it.
    _owner = GetComponent<ISyncAnimatorOwner>();
    if (Animator() && NetworkEnviroment::IsClientBehaviour(NetworkIdentity()))
        Animator()->applyRootMotion = false;
}

// Found on first need and then kept. While the result is null, each call looks again. With an
// owner, the object's own animator isn't tried, even if the owner gives null.
Engine::Animator* SyncAnimatorComponent::Animator() {
    if (!_animator)
        _animator = _owner ? _owner->GetAnimator() : GetComponent<Engine::Animator>();
    return _animator;
}

void SyncAnimatorComponent::Capture(AnimatorSyncState& state, SyncChanges& changes) {
    const Engine::Animator* animator = Animator();
    if (!animator)
        return;
    int part = 0;
    for (std::size_t i = 0; i < _floatParameters.size(); ++i)
        changes.Take(part++, state.floatParameters[i], animator->GetFloat(_floatParameters[i].param.Id()),
                     _floatParameters[i].diffPrecision);
    for (std::size_t i = 0; i < _intParameters.size(); ++i)
        changes.Take(part++, state.intParameters[i], animator->GetInteger(_intParameters[i].param.Id()));
    // The part number stays put here: with two floats and one int, the floats are parts 0 and 1,
    // the int is 2 and the flags together are 3.
    for (std::size_t i = 0; i < _boolParameters.size(); ++i)
        changes.Take(part, state.boolParameters[i], animator->GetBool(_boolParameters[i].param.Id()));
}

void SyncAnimatorComponent::Fields(SyncWire& wire, AnimatorSyncState& state) {
    int part = 0;
    for (std::size_t i = 0; i < _floatParameters.size(); ++i) {
        const FloatParameter& parameter = _floatParameters[i];
        // The number goes up even for a skipped part, or the later ones would shift.
        if (wire.IsKnown(part++))
            continue;
        float& value = state.floatParameters[i];
        // With 6 fraction bits, a result closer to 0 than 0.5 / 64, about 0.0078, becomes exactly
        // 0.
        wire.Float(value, static_cast<unsigned>(parameter.fracBits), parameter.minValue, parameter.maxValue);
        // A range around 0 has steps on both sides of it, but none for it.
        if (std::abs(value) < 0.5f / static_cast<float>(1 << parameter.fracBits))
            value = 0;
    }
    for (std::size_t i = 0; i < _intParameters.size(); ++i)
        if (!wire.IsKnown(part++))
            wire.Int(state.intParameters[i], _intParameters[i].minValue, _intParameters[i].maxValue);
    if (wire.IsKnown(part))
        return;
    for (std::size_t i = 0; i < _boolParameters.size(); ++i)
        wire.Bool(state.boolParameters[i]);
}

void SyncAnimatorComponent::Apply(AnimatorSyncState& from, AnimatorSyncState& to, float t) {
    Engine::Animator* animator = Animator();
    if (!animator)
        return;
    const float share = std::clamp(t, 0.0f, 1.0f);
    for (std::size_t i = 0; i < _floatParameters.size(); ++i) {
        const float start = from.floatParameters[i];
        animator->SetFloat(_floatParameters[i].param.Id(), start + (to.floatParameters[i] - start) * share);
    }
    // Ints and flags can't be blended and take the newer state at once, whatever t is.
    for (std::size_t i = 0; i < _intParameters.size(); ++i)
        animator->SetInteger(_intParameters[i].param.Id(), to.intParameters[i]);
    for (std::size_t i = 0; i < _boolParameters.size(); ++i)
        animator->SetBool(_boolParameters[i].param.Id(), to.boolParameters[i]);
}

} // namespace Vexnet
