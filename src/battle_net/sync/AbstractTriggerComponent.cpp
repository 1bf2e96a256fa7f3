/*
 * Sends one-off events from the server to loaded players and plays them on clients when their time
 * comes. Trigger() chooses between recording, local play and sending; on the receiving side
 * Deserialize() collects events in order of arrival and ClientUpdate() raises OnTrigger for those
 * that are due. Handlers may change the list or destroy the component in the middle of that loop,
 * which shapes how it is written.
 */
#include "battle_net/sync/AbstractTriggerComponent.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ServerEntity.h"
#include "battle_net/sync/WorldState.h"
#include "engine/base/Log.h"

namespace Vexnet {

REFLECT(AbstractTriggerComponent, Engine::Component, FIELD(_sendType), FIELD(_ignoreTimeoutTriggers))

void AbstractTriggerMessage::Fields(Wire& wire) {
    wire.Int(triggerObjectId, 0, NetworkEnviroment::World().GetTriggerMappingLength(Type()));
    if (!owner) {
        wire.Fail();
        return;
    }
    if (owner->NetworkIdentity() && owner->NetworkIdentity()->recordStatus == RecordStatus::Record)
        wire.GameTime(time);
    owner->Serialize(*this, wire);
}

void AbstractTriggerComponent::Init() {
    if (_isInited)
        return;
    _isInited = true;
    _networkIdentity = GetComponent<Vexnet::NetworkIdentity>();
    if (_networkIdentity)
        _networkIdentity->RegisterTriggerComponent(*this);
}

MessageRef<AbstractTriggerMessage> AbstractTriggerComponent::MakeMessage() {
    MessageRef<AbstractTriggerMessage> msg = GetTriggerMsg();
    // The time of the call, by which clients decide when to play the event.
    msg->time = NetworkEnviroment::Now().InMilliseconds();
    msg->holdPacketUntilConfirmation = false;
    msg->owner = this;
    msg->triggerObjectId = triggerObjectId;
    return msg;
}

void AbstractTriggerComponent::Trigger(std::string_view playerId) {
    // The record status is checked before the network role, so a recorded or replayed object sends
    // nothing to players. A plain client matches no branch, and its call has no effect.
    const RecordStatus recordStatus = _networkIdentity ? _networkIdentity->recordStatus : RecordStatus::None;
    if (recordStatus == RecordStatus::Record) {
        if (RecordStorage* storage = _networkIdentity->Storage())
            RecordStorage::Append(storage->triggerStream, *MakeMessage(), ToString());
    } else if (recordStatus == RecordStatus::Play) {
        // Its events come from the recording.
    } else if (NetworkEnviroment::IsOffline()) {
        const MessageRef<AbstractTriggerMessage> msg = MakeMessage();
        OnTrigger.Raise(*msg);
    } else if (NetworkEnviroment::IsServer()) {
        ServerEntity& server = NetworkEnviroment::Server();
        for (ServerEntity::PlayerConnection& player : server.Connections())
            if (player.IsActiveAuthedAndLoaded() && (playerId.empty() || player.playerId == playerId))
                player.connection.SendMessage(MakeMessage(), _sendType);
    }
}

void AbstractTriggerComponent::Deserialize(BinaryStream& stream, int time, int triggerObjectId) {
    // Read before anything is decided, so that the stream moves past the event even when it is not
    // kept.
    MessageRef<AbstractTriggerMessage> msg = GetDeserializedMsg(stream);
    if (stream.HasFailed() || _isReader)
        return;
    msg->time = time;
    msg->triggerObjectId = triggerObjectId;
    // When the list is full the new event is lost, not the oldest.
    if (_triggers.size() == MAX_TRIGGERS_COUNT)
        Engine::Log::Error("Too small pool size for triggers");
    else
        _triggers.push_back(std::move(msg));
}

void AbstractTriggerComponent::ClientUpdate(int prevTime, int currentTime) {
    // A handler may cause new triggers, or the end of this component.
    std::size_t kept = 0, i = 0;
    const Engine::Ref<AbstractTriggerComponent> self = this;
    // The size is read anew in each round, as a handler may add events or clear the list.
    for (; i < _triggers.size(); ++i) {
        const int time = _triggers[i]->time;
        if (time > currentTime) {
            // Events of the future move to the front, over places already dealt with, and wait for
            // a later call.
            std::swap(_triggers[kept++], _triggers[i]);
            continue;
        }
        // Moved out of the list, so the message stays alive if the handler makes the list grow or
        // empties it.
        const MessageRef<AbstractTriggerMessage> due = std::move(_triggers[i]);
        // Who has just joined may hear of a shot before he knows where the shooter is.
        if ((time > prevTime && IsActiveAndEnabled()) || !_ignoreTimeoutTriggers)
            OnTrigger.Raise(*due);
        // The handler may have destroyed this component; its members must not be touched then.
        if (!self)
            return;
    }
    // OnDestroy() may have emptied the list meanwhile, and resizing to kept alone would refill it
    // with empty messages.
    _triggers.resize(std::min(kept, _triggers.size()));
}

void AbstractTriggerComponent::OnDestroy() {
    _triggers.clear();
    if (_isInited)
        NetworkEnviroment::World().ReplaceByReader(*this);
}

} // namespace Vexnet
