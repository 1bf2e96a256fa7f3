#pragma once

#include "battle_net/Wire.h"

#include <cstddef>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Vexnet {

// The message ids of the library. Those of the game follow from Count on.
enum class MessageType : int {
    None = 0, // the end of a packet's messages
    PlayerAuth = 1,
    PlayerLoaded = 2,
    LatencyInfo = 3,
    PacketConfirmation = 4,
    SyncTransform = 5,
    SyncLocalRotation = 6,
    SyncLocalPosition = 7,
    SyncAnimator = 8,
    SyncBoolVar = 9,
    SyncIntVar = 10,
    SyncFloatVar = 11,
    SyncEnabled = 12,
    SyncAudioSource = 13,
    SyncAnimation = 14,
    TriggerEmpty = 15,
    TriggerBool = 16,
    TriggerAnimator = 17,
    PartialBinaryArray = 18,
    Count = 19
};

// The name of a message of the library, the number of one of the game. For log lines.
std::string MessageTypeName(int type);

enum class UDPSendType { Reliable = 0, Unreliable = 1, Count = 2 };

class MessagePool;

// What travels inside a battle packet. A message class lists its payload once in Fields, for writing and reading.
// Messages come from pools, see GetMessage below.
class AbstractMessage {
public:
    virtual ~AbstractMessage() = default;

    int Type() const { return _type; }

    // The id, shortened when the message before had the same, and the payload. Leaves the stream as it was, and is
    // false, when they don't fit.
    bool Serialize(BinaryStream& stream, int lastMsgType);
    // The payload. The stream tells whether it made sense.
    void Deserialize(BinaryStream& stream);

    virtual void Copy(const AbstractMessage& message) = 0;

    // On the server, when the client has confirmed the packet that carried the message.
    virtual void HandleConfirmation(int connectionId) {}
    // False once the component that owns the message is gone: the message is dropped then.
    virtual bool CanSerialize() const { return true; }

    // Gives the message back to its pool. A second call does nothing.
    void Release();

    // Game time in ms; for a received message that of its packet.
    int time = 0;
    // The server keeps the packet until the client has confirmed it.
    bool holdPacketUntilConfirmation = false;

protected:
    explicit AbstractMessage(int type) : _type(type) {}
    AbstractMessage(const AbstractMessage& other)
        : time(other.time), holdPacketUntilConfirmation(other.holdPacketUntilConfirmation), _type(other._type) {}
    // All but the place in the pool.
    AbstractMessage& operator=(const AbstractMessage& other) {
        time = other.time;
        holdPacketUntilConfirmation = other.holdPacketUntilConfirmation;
        return *this;
    }

    virtual void Fields(Wire& wire) = 0;

private:
    friend class MessagePool;

    int _type;
    MessagePool* _pool = nullptr;
    bool _isInUse = false;
};

// Holds a message and gives it back to its pool at the end.
template <class T = AbstractMessage>
class MessageRef {
public:
    MessageRef() = default;
    explicit MessageRef(T* message) : _message(message) {}
    MessageRef(MessageRef&& other) noexcept : _message(std::exchange(other._message, nullptr)) {}
    template <class D>
        requires std::is_convertible_v<D*, T*>
    MessageRef(MessageRef<D>&& other) noexcept : _message(other.Take()) {}
    MessageRef& operator=(MessageRef other) noexcept {
        std::swap(_message, other._message);
        return *this;
    }
    ~MessageRef() {
        if (_message)
            _message->Release();
    }

    T* Get() const { return _message; }
    T* operator->() const { return _message; }
    T& operator*() const { return *_message; }
    explicit operator bool() const { return _message != nullptr; }
    // The caller has to release it.
    T* Take() { return std::exchange(_message, nullptr); }

private:
    T* _message = nullptr;
};

// The ready messages of one class. Grows to double its size when all are in use.
class MessagePool {
public:
    using Create = AbstractMessage* (*)();

    explicit MessagePool(Create create) : _create(create) {}

    AbstractMessage& Take();
    void GiveBack(AbstractMessage& message);

    std::size_t Capacity() const { return _all.size(); }
    std::size_t InUse() const { return _all.size() - _free.size(); }

    // Ends the pool as soon as every message is back.
    void Retire();

private:
    Create _create;
    std::vector<std::unique_ptr<AbstractMessage>> _all;
    std::vector<AbstractMessage*> _free;
    bool _isRetired = false;
};

class MessagePools {
public:
    static MessagePool& Get(int type, MessagePool::Create create);
    // How many messages of all kinds are handed out.
    static std::size_t InUse();
};

// A ready message of the class. Its fields hold what its last user left in them.
template <class T>
MessageRef<T> GetMessage() {
    MessagePool& pool = MessagePools::Get(T::Number(), []() -> AbstractMessage* { return new T; });
    return MessageRef<T>(static_cast<T*>(&pool.Take()));
}

// A message of the class, read from the stream.
template <class T>
MessageRef<T> ReadMessage(BinaryStream& stream, int packetTime) {
    MessageRef<T> message = GetMessage<T>();
    message->time = packetTime;
    message->Deserialize(stream);
    return message;
}

// Base of the concrete messages: class ScoreMessage : public Message<ScoreMessage>, with a static Number().
template <class Derived>
class Message : public AbstractMessage {
public:
    Message() : AbstractMessage(Derived::Number()) {}

    void Copy(const AbstractMessage& message) override {
        static_cast<Derived&>(*this) = static_cast<const Derived&>(message);
    }
};

// A payload that is no message of its own.
class ISerializable {
public:
    virtual ~ISerializable() = default;
    virtual bool Serialize(BinaryStream& stream) = 0;
    virtual void Deserialize(BinaryStream& stream) = 0;
};

} // namespace Vexnet
