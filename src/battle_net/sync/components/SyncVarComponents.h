#pragma once

#include "battle_net/sync/SyncComponent.h"
#include "engine/base/Event.h"

#include <array>

namespace Vexnet {

// A few values that the rules write on the side that decides and read everywhere.
class SyncBoolVarComponent : public SyncComponent<SyncBoolVarComponent, std::array<bool, 8>> {
    REFLECTED(SyncBoolVarComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncBoolVar); }
    static constexpr int MAX_VARS_COUNT = 8;

    int Length() const { return static_cast<int>(_vars.size()); }
    void SetValue(int var, bool value);
    bool GetValue(int var) const;

    void Capture(State& state, SyncChanges& changes);
    void Fields(SyncWire& wire, State& state);
    void Apply(State& from, State& to, float t);

    std::vector<std::uint8_t> _vars;

protected:
    void Prepare() override;
};

class SyncIntVarComponent : public SyncComponent<SyncIntVarComponent, std::array<int, 4>> {
    REFLECTED(SyncIntVarComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncIntVar); }
    static constexpr int MAX_VARS_COUNT = 4;

    struct Var {
        REFLECTED_RECORD(Var)
        int value = 0;
        int minValue = 0;
        int maxValue = 0;
    };

    int VarsLength() const { return static_cast<int>(_vars.size()); }
    void SetValue(int var, int value);
    int GetValue(int var) const;
    void InitVars(std::vector<Var> vars);
    void AddVars(const std::vector<Var>& additionalVars);

    void Capture(State& state, SyncChanges& changes);
    void Fields(SyncWire& wire, State& state);
    void Apply(State& from, State& to, float t);

    Engine::Event<int, int> onValueChanged; // index, new value
    std::vector<Var> _vars;

protected:
    void Prepare() override;
};

class SyncFloatVarComponent : public SyncComponent<SyncFloatVarComponent, std::array<float, 4>> {
    REFLECTED(SyncFloatVarComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncFloatVar); }
    static constexpr int MAX_VARS_COUNT = 4;

    struct Var {
        REFLECTED_RECORD(Var)
        float value = 0;
        int fracBits = 0;
        int minValue = 0;
        int maxValue = 0;
    };

    void SetValue(int var, float value);
    float GetValue(int var) const;

    void Capture(State& state, SyncChanges& changes);
    void Fields(SyncWire& wire, State& state);
    void Apply(State& from, State& to, float t);

    std::vector<Var> _vars;

protected:
    void Prepare() override;
};

} // namespace Vexnet
