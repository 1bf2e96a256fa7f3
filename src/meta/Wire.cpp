#include "meta/Wire.h"

#include "meta/WirePlan.h"

namespace Meta {

bool Wire::Write(Engine::ByteWriter& writer, const Engine::Type& type, const void* record) {
    return WirePlan::Of(type).Write(writer, record);
}

void Wire::Read(Engine::ByteReader& reader, const Engine::Type& type, void* record) {
    WirePlan::Of(type).Read(reader, record);
}

bool BinaryWriterExtensions::WriteStr(Engine::ByteWriter& writer, std::string_view text) {
    constexpr std::size_t longest = 65535;
    if (text.size() > longest)
        return false;
    writer.Write(static_cast<std::uint16_t>(text.size()));
    writer.Write(text.data(), text.size());
    return true;
}

std::string BinaryReaderExtension::ReadStr(Engine::ByteReader& reader) {
    return Engine::ValidUtf8(reader.Take(reader.Read<std::uint16_t>()));
}

} // namespace Meta
