/*
 * Writes messages into a packet, reads them back and lends them out of one pool per type. A
 * message remembers its pool, so Release can return it from anywhere. The list of pools belongs to
 * the world, but a pool with messages still handed out when that list goes outlives it and ends
 * with the last return.
 */
#include "battle_net/Message.h"

#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

#include <algorithm>

namespace Vexnet {

namespace {

constexpr std::size_t firstPoolSize = 32;

struct Pools {
    std::vector<MessagePool*> byType;

    ~Pools() {
        for (MessagePool* pool : byType)
            if (pool)
                pool->Retire();
    }
};

constinit const Engine::WorldLocal<Pools> pools;

} // namespace

std::string MessageTypeName(int type) {
    return type >= 0 && type < static_cast<int>(MessageType::Count)
               ? std::string(Engine::EnumName(static_cast<MessageType>(type)))
               : std::to_string(type);
}

// The fields are written even if the id found no room. Only then is the whole judged, and a
// failure rewinds to the Backup, so the message can still go into another packet.
bool AbstractMessage::Serialize(BinaryStream& stream, int lastMsgType) {
    stream.Backup();
    const bool hasId = stream.WriteMessageType(_type, lastMsgType);
    const std::uint32_t payload = stream.Offset();
    Wire wire(stream, true);
    Fields(wire);
    // A reader takes a whole id at the very end of the data for no message at all.
    const bool endsPacket = stream.Offset() == payload && stream.IsFull() && _type != lastMsgType;
    if (hasId && wire.IsGood() && !endsPacket)
        return true;
    stream.Restore();
    return false;
}

void AbstractMessage::Deserialize(BinaryStream& stream) {
    Wire wire(stream, false);
    Fields(wire);
}

// A retired pool may delete itself here, and this message with it, so nothing may touch the
// message afterwards.
void AbstractMessage::Release() {
    if (_isInUse)
        _pool->GiveBack(*this);
}

AbstractMessage& MessagePool::Take() {
    if (_free.empty()) {
        // 32 at first, then as many as there are already, so the pool grows to 32, 64, 128.
        const std::size_t count = std::max(_all.size(), firstPoolSize);
        _all.reserve(_all.size() + count);
        // Room for every message of the pool, so that GiveBack never has to allocate.
        _free.reserve(_all.size() + count);
        for (std::size_t i = 0; i < count; ++i) {
            _all.emplace_back(_create());
            _all.back()->_pool = this;
            _free.push_back(_all.back().get());
        }
    }
    AbstractMessage& message = *_free.back();
    _free.pop_back();
    message._isInUse = true;
    return message;
}

void MessagePool::GiveBack(AbstractMessage& message) {
    message._isInUse = false;
    _free.push_back(&message);
    if (_isRetired && _free.size() == _all.size())
        delete this;
}

void MessagePool::Retire() {
    _isRetired = true;
    if (_free.size() == _all.size())
        delete this;
}

// The type is used as an index: it must not be negative, and numbers not asked for yet hold null.
// Only the first call for a type uses create.
MessagePool& MessagePools::Get(int type, MessagePool::Create create) {
    std::vector<MessagePool*>& byType = pools->byType;
    const auto index = static_cast<std::size_t>(type);
    if (index >= byType.size())
        byType.resize(index + 1);
    if (!byType[index])
        byType[index] = new MessagePool(create);
    return *byType[index];
}

std::size_t MessagePools::InUse() {
    std::size_t count = 0;
    for (const MessagePool* pool : pools->byType)
        count += pool ? pool->InUse() : 0;
    return count;
}

} // namespace Vexnet
