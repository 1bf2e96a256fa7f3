#pragma once

#include "battle_net/Message.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "engine/base/Event.h"
#include "engine/object/Ref.h"

#include <vector>

namespace Vexnet {

class AbstractTriggerComponent;

// Carries one event of a trigger component.
class AbstractTriggerMessage : public AbstractMessage {
public:
    bool CanSerialize() const override { return static_cast<bool>(owner); }

    int triggerObjectId = 0;
    Engine::Ref<AbstractTriggerComponent> owner;

protected:
    using AbstractMessage::AbstractMessage;

    void Fields(Wire& wire) override;
};

// Sends events of an object (a shot, an explosion) from the side that decides to the clients, which play each one when
// they show its time. Offline an event is played at once. A concrete component derives from TriggerComponent.
class AbstractTriggerComponent : public Engine::Component {
    REFLECTED(AbstractTriggerComponent)

public:
    static constexpr std::size_t MAX_TRIGGERS_COUNT = 256;

    // Once, when the world state registers the component.
    void Init();

    // Now, for all players or one.
    void Trigger(std::string_view playerId = {});

    // Reads an event and keeps it for its time.
    void Deserialize(BinaryStream& stream, int time, int triggerObjectId);
    // Plays what became due since the last time.
    void ClientUpdate(int prevTime, int currentTime);

    virtual int GetTriggerType() const = 0;
    virtual void Serialize(AbstractTriggerMessage& msg, Wire& wire) = 0;

    std::size_t TriggersCount() const { return _triggers.size(); }
    Vexnet::NetworkIdentity* NetworkIdentity() const { return _networkIdentity; }

    // See AbstractSyncComponent.
    void MakeReader() { _isReader = true; }
    bool IsReader() const { return _isReader; }

    // Overrides call it.
    void OnDestroy() override;

    // The message is good until the handler returns.
    Engine::Event<AbstractTriggerMessage&> OnTrigger;
    int triggerObjectId = 0; // place among the components of its type

    // Reliable, and played when late, where nobody may miss one, however bad his line is.
    UDPSendType _sendType = UDPSendType::Unreliable;
    bool _ignoreTimeoutTriggers = true; // what arrives after its time is not played

protected:
    virtual MessageRef<AbstractTriggerMessage> GetTriggerMsg() = 0;
    virtual MessageRef<AbstractTriggerMessage> GetDeserializedMsg(BinaryStream& stream) = 0;

private:
    MessageRef<AbstractTriggerMessage> MakeMessage();

    Vexnet::NetworkIdentity* _networkIdentity = nullptr;
    std::vector<MessageRef<AbstractTriggerMessage>> _triggers;
    bool _isInited = false;
    bool _isReader = false;
};

} // namespace Vexnet
