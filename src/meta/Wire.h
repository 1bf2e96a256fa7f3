#pragma once

#include "engine/base/Bytes.h"
#include "engine/reflect/Reflect.h"

#include <string>
#include <string_view>

namespace Meta {

// Forms that a field's type cannot say.
inline constexpr Engine::Marks LongCount{1u << 8}; // a list whose count takes four bytes
inline constexpr Engine::Marks OneByte{1u << 9};   // a number that travels narrower than it is kept
inline constexpr Engine::Marks TwoBytes{1u << 10};
// What the server lets a request say besides: an id that names nothing, and equal entries in a list.
inline constexpr Engine::Marks MayBeNone{1u << 11};
inline constexpr Engine::Marks Repeats{1u << 12};

// Records on the wire of the meta server: their listed fields one behind the other, little-endian. Enumerations take a
// byte, counts and ids two, optional values a flag before them.
class Wire {
public:
    // False when a text or a list is too long to be told.
    static bool Write(Engine::ByteWriter& writer, const Engine::Type& type, const void* record);
    // What a condition leaves out keeps its value. A record that ends early sets the reader's failure flag.
    static void Read(Engine::ByteReader& reader, const Engine::Type& type, void* record);

    template <class T>
    static bool Write(Engine::ByteWriter& writer, const T& record) {
        return Write(writer, TypeOf(record), &record);
    }
    template <class T>
    static void Read(Engine::ByteReader& reader, T& record) {
        Read(reader, TypeOf(record), &record);
    }

private:
    template <class T>
    static const Engine::Type& TypeOf(const T& record) {
        if constexpr (std::is_base_of_v<Engine::Reflected, T>)
            return record.GetType();
        else
            return T::StaticType;
    }
};

class BinaryWriterExtensions {
public:
    // False, with nothing written, for more than 65535 bytes.
    static bool WriteStr(Engine::ByteWriter& writer, std::string_view text);
};

class BinaryReaderExtension {
public:
    static std::string ReadStr(Engine::ByteReader& reader);
};

} // namespace Meta

// Marks a field that is there only if the condition holds for the record, which it calls self. It may ask for fields
// that stand before this one.
#define WHEN(condition)                                                                                                \
    ::Engine::Marks {                                                                                                  \
        .when = [](const void* record) {                                                                               \
            [[maybe_unused]] const Self& self = *static_cast<const Self*>(record);                                     \
            return condition;                                                                                          \
        }                                                                                                              \
    }
