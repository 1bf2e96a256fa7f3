#include "meta/Wire.h"

#include "meta/GZipObject.h"

#include <algorithm>

namespace Meta {

namespace {

using Engine::ByteReader;
using Engine::ByteWriter;
using Engine::Kind;
using Engine::Marks;
using Engine::Type;

constexpr std::size_t longest = 65535; // of a text in bytes, of a list in elements

std::uint32_t SizeOf(const Type& number, Marks marks) {
    return marks.Has(OneByte) ? 1 : marks.Has(TwoBytes) ? 2 : number.size;
}

// Enumerations travel as their low byte.
std::int64_t FromByte(std::uint8_t byte, const Type& number) {
    return number.kind == Kind::Int ? static_cast<std::int8_t>(byte) : byte;
}

bool WriteFields(ByteWriter& writer, const Type& type, const void* record);
void ReadFields(ByteReader& reader, const Type& type, void* record);

bool WriteValue(ByteWriter& writer, const Type& type, const void* value, Marks marks) {
    switch (type.kind) {
    case Kind::Bool:
    case Kind::Float:
    case Kind::Int:
    case Kind::UInt:
        writer.Write(value, SizeOf(type, marks));
        return true;
    case Kind::Enum:
        writer.Write(value, 1);
        return true;
    case Kind::String:
        return BinaryWriterExtensions::WriteStr(writer, *static_cast<const std::string*>(value));
    case Kind::Optional: {
        const void* held = type.holder->get(value);
        writer.Write(held != nullptr);
        return !held || WriteValue(writer, *type.element, held, {});
    }
    case Kind::List: {
        const std::size_t count = type.holder->count(value);
        if (marks.Has(LongCount))
            writer.Write(static_cast<std::uint32_t>(count));
        else if (count <= longest)
            writer.Write(static_cast<std::uint16_t>(count));
        else
            return false;
        const auto* element = static_cast<const std::byte*>(type.holder->get(value));
        for (std::size_t i = 0; i < count; ++i, element += type.element->size)
            if (!WriteValue(writer, *type.element, element, {}))
                return false;
        return true;
    }
    case Kind::Class:
        if (type.wireSize != 0) {
            writer.Write(value, type.wireSize); // a typed id
            return true;
        }
        if (&type == &GZipObject::StaticType) {
            static_cast<const GZipObject*>(value)->Write(writer);
            return true;
        }
        return WriteFields(writer, type, value);
    case Kind::Owned:
    case Kind::Reference:
        break;
    }
    return false;
}

bool WriteFields(ByteWriter& writer, const Type& type, const void* record) {
    if (type.base && !WriteFields(writer, *type.base, record))
        return false;
    return std::all_of(type.fields, type.fields + type.fieldCount, [&](const Engine::Field& field) {
        return (field.marks.when && !field.marks.when(record)) ||
               WriteValue(writer, *field.type, field.In(record), field.marks);
    });
}

// A list can't have more elements than there are bytes left: each takes one at least.
std::size_t ReadCount(ByteReader& reader, Marks marks) {
    const std::size_t count = marks.Has(LongCount) ? reader.Read<std::uint32_t>() : reader.Read<std::uint16_t>();
    if (count <= reader.Left())
        return count;
    reader.Fail();
    return 0;
}

bool IsPlainNumber(const Type& type) {
    return type.kind == Kind::Int || type.kind == Kind::UInt || type.kind == Kind::Float;
}

void ReadValue(ByteReader& reader, const Type& type, void* value, Marks marks) {
    switch (type.kind) {
    case Kind::Bool:
        *static_cast<bool*>(value) = reader.Read<std::uint8_t>() != 0;
        return;
    case Kind::Float:
    case Kind::Int:
    case Kind::UInt: {
        const std::uint32_t size = SizeOf(type, marks);
        if (size != type.size)
            std::memset(value, 0, type.size);
        reader.Read(value, size);
        return;
    }
    case Kind::Enum: {
        const std::int64_t number = FromByte(reader.Read<std::uint8_t>(), *type.element);
        std::memcpy(value, &number, type.size);
        return;
    }
    case Kind::String:
        *static_cast<std::string*>(value) = BinaryReaderExtension::ReadStr(reader);
        return;
    case Kind::Optional: {
        const bool isThere = reader.Read<std::uint8_t>() != 0;
        if (void* held = type.holder->resize(value, isThere))
            ReadValue(reader, *type.element, held, {});
        return;
    }
    case Kind::List: {
        const std::size_t count = ReadCount(reader, marks);
        auto* element = static_cast<std::byte*>(type.holder->resize(value, count));
        if (IsPlainNumber(*type.element)) {
            reader.Read(element, count * type.element->size);
            return;
        }
        for (std::size_t i = 0; i < count && !reader.HasFailed(); ++i, element += type.element->size)
            ReadValue(reader, *type.element, element, {});
        return;
    }
    case Kind::Class:
        if (type.wireSize != 0) {
            std::uint32_t id = 0;
            reader.Read(&id, type.wireSize);
            std::memcpy(value, &id, sizeof id);
        } else if (&type == &GZipObject::StaticType) {
            static_cast<GZipObject*>(value)->Read(reader);
        } else {
            ReadFields(reader, type, value);
        }
        return;
    case Kind::Owned:
    case Kind::Reference:
        reader.Fail();
        return;
    }
}

void ReadFields(ByteReader& reader, const Type& type, void* record) {
    if (type.base)
        ReadFields(reader, *type.base, record);
    for (std::uint32_t i = 0; i < type.fieldCount; ++i) {
        const Engine::Field& field = type.fields[i];
        if (!field.marks.when || field.marks.when(record))
            ReadValue(reader, *field.type, field.In(record), field.marks);
    }
}

} // namespace

bool Wire::Write(ByteWriter& writer, const Type& type, const void* record) {
    return WriteValue(writer, type, record, {});
}

void Wire::Read(ByteReader& reader, const Type& type, void* record) {
    ReadValue(reader, type, record, {});
}

bool BinaryWriterExtensions::WriteStr(ByteWriter& writer, std::string_view text) {
    if (text.size() > longest)
        return false;
    writer.Write(static_cast<std::uint16_t>(text.size()));
    writer.Write(text.data(), text.size());
    return true;
}

std::string BinaryReaderExtension::ReadStr(ByteReader& reader) {
    return Engine::ValidUtf8(reader.Take(reader.Read<std::uint16_t>()));
}

} // namespace Meta
