#include "meta/Message.h"

#include "meta/Wire.h"

namespace Meta {

REFLECT(AbstractResponse, Engine::Reflected)
REFLECT(AbstractRequest, Engine::Reflected)
REFLECT(AbstractEvent, Engine::Reflected)

void AbstractResponse::Deserialize(Engine::ByteReader& reader) {
    Wire::Read(reader, *this);
}

bool AbstractRequest::SerializeData(Engine::ByteWriter& writer) const {
    return Wire::Write(writer, *this);
}

std::vector<std::uint8_t> AbstractRequest::Serialize() const {
    Engine::ByteWriter writer;
    writer.Write(static_cast<std::uint16_t>(_type));
    writer.Write(id);
    return SerializeData(writer) ? writer.Take() : std::vector<std::uint8_t>{};
}

void AbstractEvent::Deserialize(Engine::ByteReader& reader) {
    Wire::Read(reader, *this);
}

} // namespace Meta
