/*
 * Keeps a recording in two forms, as streams while it is written or played and as Base64 text in
 * the asset. OnEnable turns the text into streams, and Close turns the streams into text, so what
 * was appended reaches the text only through Close.
 */
#include "battle_net/sync/RecordStorage.h"

#include "battle_net/Message.h"
#include "battle_net/NetworkEnviroment.h"
#include "engine/base/Digest.h"
#include "engine/base/Log.h"

namespace Vexnet {

REFLECT(RecordStorage, Engine::ConfigAsset, FIELD(_syncData), FIELD(_triggerData))

namespace {

void CloseStream(BinaryStream& stream, std::string& data) {
    stream.Expand(8);
    stream.WriteMessageType(static_cast<int>(MessageType::None), -1);
    // The offset counts bits. At 17 bits this keeps 3 bytes, and at 16 also 3, so a byte that is
    // only partly filled is not lost.
    const std::vector<std::uint8_t> bytes(stream.Buffer(), stream.Buffer() + stream.Offset() / 8 + 1);
    stream.Init(bytes.data(), bytes.size());
    data = Engine::ToBase64(bytes);
}

void OpenStream(BinaryStream& stream, const std::string& data) {
    const std::vector<std::uint8_t> bytes = Engine::FromBase64(data);
    stream.Init(bytes.data(), bytes.size());
}

} // namespace

void RecordStorage::Append(BinaryStream& stream, AbstractMessage& message, std::string_view owner) {
    if (message.Serialize(stream, -1))
        return;
    // The message gets one second try in the larger stream; if that fails too, it is only logged.
    stream.Expand(1024);
    if (!message.Serialize(stream, -1))
        Engine::Log::Error("Record storage too small. {0}", owner);
}

void RecordStorage::Close() {
    CloseStream(syncStream, _syncData);
    CloseStream(triggerStream, _triggerData);
}

void RecordStorage::Clear() {
    for (BinaryStream* stream : {&syncStream, &triggerStream}) {
        stream->Init(nullptr, 0);
        stream->SetLimits(NetworkEnviroment::Limits());
    }
}

void RecordStorage::Rewind() {
    for (BinaryStream* stream : {&syncStream, &triggerStream}) {
        stream->Reset();
        stream->SetLimits(NetworkEnviroment::Limits());
    }
}

void RecordStorage::OnEnable() {
    OpenStream(syncStream, _syncData);
    OpenStream(triggerStream, _triggerData);
}

} // namespace Vexnet
