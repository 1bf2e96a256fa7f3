#pragma once

#include "battle_net/sync/SyncComponent.h"

#include <array>

namespace Game {

// Game times that a rule of the match shares with everybody.
class SyncTimestampVarComponent : public Vexnet::SyncComponent<SyncTimestampVarComponent, std::array<GameTime, 1>> {
    REFLECTED(SyncTimestampVarComponent)

public:
    static int Number();
    static constexpr int MAX_VARS_COUNT = 1;

    // The start of the match, with an error logged, for an unknown index.
    GameTime GetValue(int index) const { return IsKnown(index) ? _vars[index] : GameTime(); }
    void SetValue(int index, GameTime value) {
        if (IsKnown(index))
            _vars[index] = value;
    }

    void Capture(State& state, Vexnet::SyncChanges& changes) { changes.Take(0, state, _vars); }
    void Fields(Vexnet::SyncWire& wire, State& state) {
        for (GameTime& time : state)
            wire.GameTime(time);
    }
    void Apply(State&, State& to, float) { _vars = to; }

private:
    static bool IsKnown(int index);

    State _vars{};
};

} // namespace Game
