#pragma once

#include "battle_net/sync/AbstractSyncComponent.h"

namespace Vexnet {

// A concrete sync component says what its state is and nothing else:
//
//     struct DoorState { float angle = 0; };
//     class SyncDoorComponent : public SyncComponent<SyncDoorComponent, DoorState> {
//         static int Number();                                      // on the wire
//         void Capture(DoorState& state, SyncChanges& changes);     // takes over what changed since the last time
//         void Fields(SyncWire& wire, DoorState& state);            // the same list for writing and reading
//         void Apply(DoorState& from, DoorState& to, float t);      // shows the state between the two
//     };
template <class Derived, class StateType>
class SyncComponent : public AbstractSyncComponent {
public:
    using State = StateType;

    class SyncMessage : public AbstractSyncMessage {
    public:
        static int Number() { return Derived::Number(); }

        SyncMessage() : AbstractSyncMessage(Derived::Number()) {}
        void Copy(const AbstractMessage& message) override { *this = static_cast<const SyncMessage&>(message); }

        State state;
    };

    int GetSyncType() const final { return Derived::Number(); }

    void Serialize(AbstractSyncMessage& msg, Wire& wire) final {
        SyncWire ownWire(wire.Stream(), true, KnownParts(msg.connectionId));
        Self().Fields(ownWire, StateOf(msg));
        if (!ownWire.IsGood())
            wire.Fail();
    }

protected:
    MessageRef<AbstractSyncMessage> GetEmptyMessage() final { return GetMessage<SyncMessage>(); }

    void ApplyCurrentState(AbstractSyncMessage& syncMessage, SyncChanges& changes) final {
        Self().Capture(StateOf(syncMessage), changes);
    }

    void Interpolate(AbstractSyncMessage& from, AbstractSyncMessage& to, float t) final {
        Self().Apply(StateOf(from), StateOf(to), t);
    }

    MessageRef<AbstractSyncMessage> GetDeserializedMsg(BinaryStream& stream,
                                                       const AbstractSyncMessage* reference) final {
        MessageRef<SyncMessage> msg = GetMessage<SyncMessage>();
        msg->state = reference ? static_cast<const SyncMessage*>(reference)->state : State();
        SyncWire wire(stream, false, 0);
        Self().Fields(wire, msg->state);
        return msg;
    }

private:
    static State& StateOf(AbstractSyncMessage& msg) { return static_cast<SyncMessage&>(msg).state; }
    Derived& Self() { return static_cast<Derived&>(*this); }
};

} // namespace Vexnet
