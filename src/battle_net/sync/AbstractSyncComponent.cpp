/*
 * Captures a component's state on the server, tracks per connection which parts are confirmed, and
 * on clients buffers received states and interpolates between them. Init() fills _lastMsg on the
 * server alone, and without it both server updates do nothing. In a tick PreServerUpdate() must
 * run before ServerUpdate(), as it stamps the changed parts and marks them unsynced for every
 * channel. Confirmations come back through the message's owner and set those marks again. On
 * clients Deserialize() feeds the sorted buffer that ClientUpdate() reads and trims.
 */
#include "battle_net/sync/AbstractSyncComponent.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/ServerEntity.h"
#include "battle_net/sync/CatchUp.h"
#include "battle_net/sync/WorldState.h"
#include "engine/physics/Rigidbody.h"

#include <algorithm>

namespace Vexnet {

REFLECT(AbstractSyncComponent, Utils::FastBehaviour)

void AbstractSyncMessage::HandleConfirmation(int connectionId) {
    if (owner)
        owner->OnSyncConfirmationReceived(time, connectionId);
}

void AbstractSyncMessage::Fields(Wire& wire) {
    // One function both writes and reads, so the order of fields is the format. The id's range
    // depends on the number of mapped components, which has to be equal on both sides.
    wire.Int(syncObjectId, 0, NetworkEnviroment::World().GetSyncMappingLength(Type()));
    if (!owner) {
        wire.Fail();
        return;
    }
    // Only recorded states carry a time of their own.
    if (owner->NetworkIdentity() && owner->NetworkIdentity()->recordStatus == RecordStatus::Record)
        wire.GameTime(time);
    owner->Serialize(*this, wire);
}

void AbstractSyncComponent::Awake() {
    // Init() may call this ahead of the engine, so the second call must do nothing.
    if (_isAwaked)
        return;
    _isAwaked = true;
    // Needed before Prepare(), where a component may ask whether it belongs to a client or the
    // server.
    _networkIdentity = GetComponent<Vexnet::NetworkIdentity>();
    Prepare();
}

void AbstractSyncComponent::Init() {
    if (_isInited)
        return;
    _isInited = true;
    Awake();
    if (!NetworkEnviroment::IsServerBehaviour(_networkIdentity))
        return;
    _lastMsg = GetEmptyMessage();
    // A forced capture takes each part without comparing, so later captures have a complete state
    // to compare with.
    SyncChanges everything(true);
    ApplyCurrentState(*_lastMsg, everything);
    _lastMsg->time = NetworkEnviroment::Now().InMilliseconds();
    _lastMsg->owner = this;
    _lastMsg->connectionId = -1;
    _partTimes.assign(static_cast<std::size_t>(GetSyncPartsCount()), NetworkEnviroment::Now().InMilliseconds());
}

void AbstractSyncComponent::PreServerUpdate() {
    if (!_lastMsg)
        return;
    SyncChanges changes(false);
    // _lastMsg is both what the present state is compared with and where the changes are stored.
    ApplyCurrentState(*_lastMsg, changes);
    if (changes.Parts() == 0)
        return;
    _lastMsg->time = NetworkEnviroment::Now().InMilliseconds();
    for (std::size_t part = 0; part < _partTimes.size(); ++part)
        if (changes.Parts() >> part & 1)
            _partTimes[part] = NetworkEnviroment::Now().InMilliseconds();
    for (SyncChannel& channel : _syncChannels)
        channel.syncedParts &= ~changes.Parts();
}

void AbstractSyncComponent::ServerUpdate(int connectionId) {
    if (!_lastMsg)
        return;
    // Connection ids start at 1, so connection 3 has index 2.
    const auto index = static_cast<std::size_t>(connectionId - 1);
    if (index >= _syncChannels.size())
        _syncChannels.resize(index + 1);
    SyncChannel& channel = _syncChannels[index];
    const int now = NetworkEnviroment::Now().InMilliseconds();
    const bool isRecording = _networkIdentity && _networkIdentity->recordStatus == RecordStatus::Record;
    // The first state goes whole and reliably, and nothing follows until it is confirmed. A client that could not read
    // it gets it again.
    const int patience = 20 * NetworkEnviroment::Settings().SyncConfirmationWaitTime();
    // With a wait time of 50, an unconfirmed first state is sent again after 1000 ms. That resets
    // createdAt, so the waiting starts over.
    const bool isFirst = !channel.exists || (!isRecording && !channel.isCreated && now - channel.createdAt >= patience);
    if (isFirst)
        channel = {0, now, true, false};
    else if ((!channel.isCreated && !isRecording) || channel.syncedParts == AllParts())
        return;

    MessageRef<AbstractSyncMessage> msg = GetEmptyMessage();
    msg->Copy(*_lastMsg);
    msg->time = now;
    msg->holdPacketUntilConfirmation = isFirst;
    msg->connectionId = connectionId;
    msg->syncObjectId = syncObjectId;
    if (isRecording) {
        if (RecordStorage* storage = _networkIdentity->Storage())
            RecordStorage::Append(storage->syncStream, *msg, ToString());
        // Nobody confirms a recording, so what was appended counts as synced, and the next entry
        // follows only after another change.
        channel.syncedParts = AllParts();
        return;
    }
    // Later states may get lost: their parts stay unsynced and go out with the next tick.
    NetworkEnviroment::Server().SendMessage(std::move(msg), connectionId,
                                            isFirst ? UDPSendType::Reliable : UDPSendType::Unreliable);
}

std::uint64_t AbstractSyncComponent::KnownParts(int connectionId) const {
    const auto index = static_cast<std::size_t>(connectionId - 1);
    // Zero until a first confirmation, so no part is taken for known before that.
    return index < _syncChannels.size() && _syncChannels[index].isCreated ? _syncChannels[index].syncedParts : 0;
}

void AbstractSyncComponent::OnSyncConfirmationReceived(int time, int connectionId) {
    const auto index = static_cast<std::size_t>(connectionId - 1);
    if (index >= _syncChannels.size() || !_syncChannels[index].exists)
        return;
    for (std::size_t part = 0; part < _partTimes.size(); ++part)
        if (time >= _partTimes[part])
            _syncChannels[index].syncedParts |= std::uint64_t{1} << part;
    _syncChannels[index].isCreated = true;
}

void AbstractSyncComponent::OnDisconnect(int connectionId) {
    const auto index = static_cast<std::size_t>(connectionId - 1);
    // Emptied, not erased, which would shift the other connections' places. A new connection with
    // this number starts with a whole state.
    if (index < _syncChannels.size())
        _syncChannels[index] = {};
}

const AbstractSyncMessage* AbstractSyncComponent::GetReference(int time) const {
    if (!_lastReceivedMsg || time >= _lastReceivedMsg->time)
        return _lastReceivedMsg.Get();
    // With states of 100, 150 and 200, a late one of time 170 is read against 150. If all are
    // later, the newest received one serves; before the first state there is none.
    for (std::size_t i = _syncMsgs.size(); i-- > 0;)
        if (_syncMsgs[i]->time <= time)
            return _syncMsgs[i].Get();
    return _lastReceivedMsg.Get();
}

void AbstractSyncComponent::Deserialize(BinaryStream& stream, int time, int syncObjectId) {
    MessageRef<AbstractSyncMessage> msg = GetDeserializedMsg(stream, GetReference(time));
    if (stream.HasFailed())
        return TellReadFailure();
    // A reader has to read the message as well, or the stream would not stand at the next one.
    if (_isReader)
        return;
    msg->time = time;
    msg->syncObjectId = syncObjectId;
    const bool isNewest = !_lastReceivedMsg || time >= _lastReceivedMsg->time;
    // A separate copy, because the buffered states are dropped as they age while this one must
    // stay available as reference.
    if (!_lastReceivedMsg)
        _lastReceivedMsg = GetEmptyMessage();
    if (isNewest)
        _lastReceivedMsg->Copy(*msg);
    if (_syncMsgs.size() == MAX_SYNC_MSGS_COUNT)
        _syncMsgs.erase(_syncMsgs.begin());
    // States may arrive out of order: 170 goes between 150 and 200.
    const auto place = std::lower_bound(_syncMsgs.begin(), _syncMsgs.end(), time,
                                        [](const auto& buffered, int t) { return buffered->time < t; });
    _syncMsgs.insert(place, std::move(msg));
}

void AbstractSyncComponent::ClientUpdate(int currentTime) {
    if (_syncMsgs.empty())
        return;
    const CatchUp catchUp(_lastInterpolatedMessageTime == INT_MIN);
    AbstractSyncMessage& newest = *_syncMsgs.back();
    // The newest state is already due, so it is shown as it is, with nothing extrapolated. Passing
    // it twice with 1 avoids a division by a zero time span.
    if (newest.time <= currentTime && newest.time >= _lastInterpolatedMessageTime) {
        Interpolate(newest, newest, 1);
        _lastInterpolatedMessageTime = newest.time;
    } else {
        const int tooFar = currentTime + 2 * NetworkEnviroment::Settings().SyncUpdateIniterval();
        // With an interval of 50 and a current time of 1000, states from 1100 on are too far ahead
        // to blend towards. A late state older than the last target is passed over.
        const auto to = std::find_if(_syncMsgs.begin(), _syncMsgs.end(), [&](const auto& msg) {
            return msg->time >= tooFar || (msg->time >= currentTime && msg->time >= _lastInterpolatedMessageTime);
        });
        if (to != _syncMsgs.end() && to != _syncMsgs.begin() && (*to)->time < tooFar) {
            AbstractSyncMessage& from = **std::prev(to);
            // States of 960 and 1010 at time 1000 give 40 / 50 = 0.8. The earlier one failed the
            // test that the later one passed, so their times differ and the divisor is above zero.
            Interpolate(from, **to,
                        static_cast<float>(currentTime - from.time) / static_cast<float>((*to)->time - from.time));
            _lastInterpolatedMessageTime = (*to)->time;
        }
    }
    // At time 1000 all states before 750 go.
    const auto alive = std::find_if(_syncMsgs.begin(), _syncMsgs.end(),
                                    [&](const auto& msg) { return msg->time >= currentTime - SYNC_MSGS_ALIVE_TIME; });
    _syncMsgs.erase(_syncMsgs.begin(), alive);
}

void AbstractSyncComponent::RestartAt(int time) {
    // States of the new clock may overtake the word that it has begun. They are the newest ones all the same.
    constexpr int early = 1000; // ms
    const auto old = std::ranges::find_if(_syncMsgs, [&](const auto& msg) { return msg->time > time + early; });
    // The buffer is sorted, so everything from the first old state on is old. Restarting at 0, the
    // times 10, 40, 90000, 90050 become 10, 40, -1, -1, and the rotation makes them -1, -1, 10,
    // 40.
    std::for_each(old, _syncMsgs.end(), [&](const auto& msg) { msg->time = time - 1; });
    std::rotate(_syncMsgs.begin(), old, _syncMsgs.end());
    // Left at the old clock's time, it would make each new state look outdated to Deserialize().
    if (_lastReceivedMsg && _lastReceivedMsg->time > time + early) {
        if (!_syncMsgs.empty())
            _lastReceivedMsg->Copy(*_syncMsgs.back());
        _lastReceivedMsg->time = _syncMsgs.empty() ? time - 1 : _syncMsgs.back()->time;
    }
    // Lowered so that states of the new clock qualify as targets. INT_MIN, for nothing shown yet,
    // is kept.
    _lastInterpolatedMessageTime = std::min(_lastInterpolatedMessageTime, time - 1);
}

void AbstractSyncComponent::OnDestroy() {
    _syncMsgs.clear();
    _lastMsg = {};
    // Only an initialised component is replaced; messages for it can then still be read.
    if (_isInited)
        NetworkEnviroment::World().ReplaceByReader(*this);
}

void AbstractSyncComponent::PreparePhysicsComponents(bool includeChildren) {
    const Engine::SceneObject& object = GetSceneObject();
    if (NetworkEnviroment::IsClientBehaviour(_networkIdentity))
        for (Engine::Rigidbody* body : includeChildren ? object.GetComponentsInChildren<Engine::Rigidbody>(true)
                                                       : object.GetComponents<Engine::Rigidbody>())
            Engine::Destroy(body);
}

} // namespace Vexnet
