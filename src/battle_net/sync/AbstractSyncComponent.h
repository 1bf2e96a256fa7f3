#pragma once

#include "battle_net/Message.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "core/frame/FastBehaviour.h"
#include "engine/object/Ref.h"

#include <climits>
#include <vector>

namespace Vexnet {

class AbstractSyncComponent;

// Carries one state of a sync component.
class AbstractSyncMessage : public AbstractMessage {
public:
    void HandleConfirmation(int connectionId) override;
    bool CanSerialize() const override { return static_cast<bool>(owner); }

    int syncObjectId = 0;
    Engine::Ref<AbstractSyncComponent> owner;
    int connectionId = -1; // whom it is for

protected:
    using AbstractMessage::AbstractMessage;

    void Fields(Wire& wire) override;
};

// The parts of a state that a capture found changed.
class SyncChanges {
public:
    explicit SyncChanges(bool isForced) : _isForced(isForced) {}

    // The first capture takes everything.
    bool IsForced() const { return _isForced; }
    void Mark(int part) { _parts |= std::uint64_t{1} << part; }
    std::uint64_t Parts() const { return _parts; }

    template <class T>
    void Take(int part, T& known, const T& now) {
        if (!_isForced && known == now)
            return;
        known = now;
        Mark(part);
    }
    // Only when it moved by more than the precision.
    void Take(int part, float& known, float now, float precision) {
        if (!_isForced && !(now - known > precision || known - now > precision))
            return;
        known = now;
        Mark(part);
    }

private:
    bool _isForced;
    std::uint64_t _parts = 0;
};

// The wire of a sync message. Parts that the receiver is known to have cost one bit.
class SyncWire : public Wire {
public:
    SyncWire(BinaryStream& stream, bool isWriting, std::uint64_t knownParts)
        : Wire(stream, isWriting), _knownParts(knownParts) {}

    // Writes or reads the mark: false when the part's fields follow. A reader finds the values it has in the state.
    bool IsKnown(int part) {
        bool isKnown = _knownParts >> part & 1;
        Bool(isKnown);
        return isKnown;
    }

private:
    std::uint64_t _knownParts;
};

// Replicates one piece of an object's state. The side that decides captures it in each send tick and sends each client
// what that one has not confirmed; clients keep the states by their time and show what lies between them. A concrete
// component derives from SyncComponent and says only what its state is.
class AbstractSyncComponent : public Utils::FastBehaviour {
    REFLECTED(AbstractSyncComponent)

public:
    static constexpr std::size_t MAX_SYNC_MSGS_COUNT = 100;
    static constexpr int SYNC_MSGS_ALIVE_TIME = 250; // ms

    // Once, when the world state registers the component.
    void Init();

    // The send tick: first the capture, then the message for each connection that needs one.
    void PreServerUpdate();
    void ServerUpdate(int connectionId);

    // Reads a state and keeps it for its time.
    void Deserialize(BinaryStream& stream, int time, int syncObjectId);
    // Shows the state of this time.
    void ClientUpdate(int currentTime);
    // The server's clock begins anew: what it told before holds from its first moment on.
    void RestartAt(int time);

    void OnSyncConfirmationReceived(int time, int connectionId);
    void OnDisconnect(int connectionId);

    virtual int GetSyncType() const = 0;
    virtual int GetSyncPartsCount() const { return 1; }
    virtual void Serialize(AbstractSyncMessage& msg, Wire& wire) = 0;

    std::size_t SyncMsgsCount() const { return _syncMsgs.size(); }
    Vexnet::NetworkIdentity* NetworkIdentity() const { return _networkIdentity; }

    // It only reads, in place of a component that was destroyed while its messages still arrive.
    void MakeReader() { _isReader = true; }
    bool IsReader() const { return _isReader; }

    void Awake() final;
    void OnDestroy() override;

    int syncObjectId = 0; // place among the components of its type

protected:
    // The component's own wake-up; it may run before the object is active.
    virtual void Prepare() {}
    virtual MessageRef<AbstractSyncMessage> GetEmptyMessage() = 0;
    virtual void ApplyCurrentState(AbstractSyncMessage& syncMessage, SyncChanges& changes) = 0;
    virtual void Interpolate(AbstractSyncMessage& from, AbstractSyncMessage& to, float t) = 0;
    virtual MessageRef<AbstractSyncMessage> GetDeserializedMsg(BinaryStream& stream,
                                                               const AbstractSyncMessage* reference) = 0;

    // Its state can't be read: says whose it was.
    virtual void TellReadFailure() const {}
    // Clients only follow the replicated pose: bodies go.
    virtual void PreparePhysicsComponents(bool includeChildren);

    // What the connection has confirmed, as bits.
    std::uint64_t KnownParts(int connectionId) const;

private:
    struct SyncChannel {
        std::uint64_t syncedParts = 0;
        int createdAt = 0;
        bool exists = false;
        bool isCreated = false; // the client has confirmed a state
    };

    std::uint64_t AllParts() const { return ~std::uint64_t{0} >> (64 - GetSyncPartsCount()); }
    const AbstractSyncMessage* GetReference(int time) const;

    Vexnet::NetworkIdentity* _networkIdentity = nullptr;
    bool _isInited = false;
    bool _isAwaked = false;
    bool _isReader = false;

    // The side that decides.
    MessageRef<AbstractSyncMessage> _lastMsg;
    std::vector<int> _partTimes; // of the last change
    std::vector<SyncChannel> _syncChannels;

    // Clients: states by ascending time.
    std::vector<MessageRef<AbstractSyncMessage>> _syncMsgs;
    MessageRef<AbstractSyncMessage> _lastReceivedMsg;
    int _lastInterpolatedMessageTime = INT_MIN;
};

} // namespace Vexnet
