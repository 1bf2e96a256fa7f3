#pragma once

#include "battle_net/sync/SyncComponent.h"
#include "engine/scene/SceneObject.h"

namespace Game {

// Tells other devices of the record in which a logic on the same object keeps what they need to know. A concrete one
// names where the record is: State& Record() const. The record lists its fields; one that can be compared is told when
// it differs.
template <class Derived, class StateType, class Holder>
class LogicSyncComponent : public Vexnet::SyncComponent<Derived, StateType> {
public:
    void Capture(StateType& state, Vexnet::SyncChanges& changes) {
        const StateType& now = Self().Record();
        if constexpr (requires { state.IsDifferent(now); }) {
            if (!changes.IsForced() && !state.IsDifferent(now))
                return;
            state = now;
            changes.Mark(0);
        } else {
            changes.Take(0, state, now);
        }
    }
    void Fields(Vexnet::SyncWire& wire, StateType& state) { state.Fields(wire); }
    void Apply(StateType&, StateType& to, float) { Self().Record() = to; }

protected:
    void Prepare() override { _syncable = this->template GetComponent<Holder>(); }

    Holder* _syncable = nullptr;

private:
    const Derived& Self() const { return static_cast<const Derived&>(*this); }
};

} // namespace Game
