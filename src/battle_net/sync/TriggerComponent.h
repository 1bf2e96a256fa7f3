#pragma once

#include "battle_net/sync/AbstractTriggerComponent.h"

namespace Vexnet {

// A concrete trigger component says what an event carries:
//
//     struct ShotEvent { int weapon = 0; };
//     class TriggerShotComponent : public TriggerComponent<TriggerShotComponent, ShotEvent> {
//         static int Number();                         // on the wire
//         void Fill(ShotEvent& event);                 // what the next event carries
//         void Fields(Wire& wire, ShotEvent& event);   // the same list for writing and reading
//     };
template <class Derived, class PayloadType>
class TriggerComponent : public AbstractTriggerComponent {
public:
    using Payload = PayloadType;

    class TriggerMessage : public AbstractTriggerMessage {
    public:
        static int Number() { return Derived::Number(); }

        TriggerMessage() : AbstractTriggerMessage(Derived::Number()) {}
        void Copy(const AbstractMessage& message) override { *this = static_cast<const TriggerMessage&>(message); }

        Payload payload;
    };

    int GetTriggerType() const final { return Derived::Number(); }

    void Serialize(AbstractTriggerMessage& msg, Wire& wire) final {
        Self().Fields(wire, static_cast<TriggerMessage&>(msg).payload);
    }

protected:
    MessageRef<AbstractTriggerMessage> GetTriggerMsg() final {
        MessageRef<TriggerMessage> msg = GetMessage<TriggerMessage>();
        Self().Fill(msg->payload);
        return msg;
    }

    MessageRef<AbstractTriggerMessage> GetDeserializedMsg(BinaryStream& stream) final {
        MessageRef<TriggerMessage> msg = GetMessage<TriggerMessage>();
        Wire wire(stream, false);
        Self().Fields(wire, msg->payload);
        return msg;
    }

private:
    Derived& Self() { return static_cast<Derived&>(*this); }
};

} // namespace Vexnet
