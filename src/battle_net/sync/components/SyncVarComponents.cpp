#include "battle_net/sync/components/SyncVarComponents.h"

#include "engine/base/Log.h"
#include "engine/reflect/Needed.h"

#include <algorithm>

namespace Vexnet {

REFLECT(SyncBoolVarComponent, AbstractSyncComponent, FIELD(_vars, Engine::Needed))
REFLECT(SyncIntVarComponent::Var, Engine::NoBase, FIELD(value), FIELD(minValue), FIELD(maxValue))
REFLECT(SyncIntVarComponent, AbstractSyncComponent, FIELD(_vars, Engine::Needed))
REFLECT(SyncFloatVarComponent::Var, Engine::NoBase, FIELD(value), FIELD(fracBits), FIELD(minValue), FIELD(maxValue))
REFLECT(SyncFloatVarComponent, AbstractSyncComponent, FIELD(_vars, Engine::Needed))

namespace {

template <class T>
bool IsInside(const std::vector<T>& vars, int var) {
    if (var >= 0 && static_cast<std::size_t>(var) < vars.size())
        return true;
    Engine::Log::Error("Index of var is out of range");
    return false;
}

template <class T>
bool Fits(const std::vector<T>& vars, int maxCount) {
    if (vars.size() <= static_cast<std::size_t>(maxCount))
        return true;
    Engine::Log::Error("Vars.Length exceeds MAX_VARS_COUNT!");
    return false;
}

// What the level's author set beyond the limit is cut off.
template <class T>
void CutTo(std::vector<T>& vars, int maxCount) {
    if (!Fits(vars, maxCount))
        vars.resize(static_cast<std::size_t>(maxCount));
}

} // namespace

void SyncBoolVarComponent::Prepare() {
    CutTo(_vars, MAX_VARS_COUNT);
}

void SyncBoolVarComponent::SetValue(int var, bool value) {
    if (IsInside(_vars, var))
        _vars[var] = value;
}

bool SyncBoolVarComponent::GetValue(int var) const {
    return IsInside(_vars, var) && _vars[var];
}

void SyncBoolVarComponent::Capture(State& state, SyncChanges& changes) {
    for (std::size_t i = 0; i < _vars.size(); ++i)
        changes.Take(0, state[i], _vars[i] != 0);
}

void SyncBoolVarComponent::Fields(SyncWire& wire, State& state) {
    for (std::size_t i = 0; i < _vars.size(); ++i)
        wire.Bool(state[i]);
}

void SyncBoolVarComponent::Apply(State&, State& to, float) {
    std::copy_n(to.begin(), _vars.size(), _vars.begin());
}

void SyncIntVarComponent::Prepare() {
    CutTo(_vars, MAX_VARS_COUNT);
}

void SyncIntVarComponent::SetValue(int var, int value) {
    if (!IsInside(_vars, var) || _vars[var].value == value)
        return;
    _vars[var].value = value;
    onValueChanged.Raise(var, value);
}

int SyncIntVarComponent::GetValue(int var) const {
    return IsInside(_vars, var) ? _vars[var].value : 0;
}

void SyncIntVarComponent::InitVars(std::vector<Var> vars) {
    if (Fits(vars, MAX_VARS_COUNT))
        _vars = std::move(vars);
}

void SyncIntVarComponent::AddVars(const std::vector<Var>& additionalVars) {
    std::vector<Var> vars = _vars;
    vars.insert(vars.end(), additionalVars.begin(), additionalVars.end());
    InitVars(std::move(vars));
}

void SyncIntVarComponent::Capture(State& state, SyncChanges& changes) {
    for (std::size_t i = 0; i < _vars.size(); ++i)
        changes.Take(0, state[i], _vars[i].value);
}

void SyncIntVarComponent::Fields(SyncWire& wire, State& state) {
    for (std::size_t i = 0; i < _vars.size(); ++i)
        wire.Int(state[i], _vars[i].minValue, _vars[i].maxValue);
}

void SyncIntVarComponent::Apply(State&, State& to, float) {
    for (std::size_t i = 0; i < _vars.size(); ++i)
        SetValue(static_cast<int>(i), to[i]);
}

void SyncFloatVarComponent::Prepare() {
    CutTo(_vars, MAX_VARS_COUNT);
}

void SyncFloatVarComponent::SetValue(int var, float value) {
    if (IsInside(_vars, var))
        _vars[var].value = value;
}

float SyncFloatVarComponent::GetValue(int var) const {
    return IsInside(_vars, var) ? _vars[var].value : 0;
}

void SyncFloatVarComponent::Capture(State& state, SyncChanges& changes) {
    for (std::size_t i = 0; i < _vars.size(); ++i)
        changes.Take(0, state[i], _vars[i].value, 0.01f);
}

void SyncFloatVarComponent::Fields(SyncWire& wire, State& state) {
    for (std::size_t i = 0; i < _vars.size(); ++i)
        wire.Float(state[i], static_cast<unsigned>(_vars[i].fracBits), _vars[i].minValue, _vars[i].maxValue);
}

void SyncFloatVarComponent::Apply(State& from, State& to, float t) {
    for (std::size_t i = 0; i < _vars.size(); ++i)
        _vars[i].value = from[i] + (to[i] - from[i]) * std::clamp(t, 0.0f, 1.0f);
}

} // namespace Vexnet
