/*
 * Turns objects into Json and back by walking their Type descriptions, without knowing the C++
 * types themselves. ToJson handles each kind and calls itself for elements, held objects and
 * fields. FromJson does likewise for records, lists and optionals, but gives single values to
 * ContentReader and catches its errors right there, so that the values beside a bad one are still
 * read. Both leave out fields marked NoContent.
 */
#include "engine/json/FieldsJson.h"

#include "engine/assets/ContentReader.h"
#include "engine/base/Log.h"

#include <cstring>

namespace Engine {

namespace {

// Fills the low bytes of a zeroed 64-bit word, which needs a little-endian machine and a size from
// 1 to 8. Signed values are shifted up and back to spread their sign: an 8-bit -1 is 0xFF, moves
// up by 56 and returns as -1, while an unsigned 0xFF stays 255.
std::int64_t Integer(const Type& type, const void* value) {
    std::uint64_t bits = 0;
    std::memcpy(&bits, value, type.size);
    const unsigned unused = 64 - type.size * 8;
    return type.kind == Kind::Int ? static_cast<std::int64_t>(bits << unused) >> unused
                                  : static_cast<std::int64_t>(bits);
}

} // namespace

Json ToJson(const Type& type, const void* value, std::string (*nameOf)(std::string_view)) {
    switch (type.kind) {
    case Kind::Bool:
        return *static_cast<const bool*>(value);
    case Kind::Int:
    case Kind::UInt:
        return Integer(type, value);
    case Kind::Enum:
        return Integer(*type.element, value);
    case Kind::Float:
        return type.size == sizeof(float) ? Json(*static_cast<const float*>(value))
                                          : Json(*static_cast<const double*>(value));
    case Kind::String:
        return *static_cast<const std::string*>(value);
    case Kind::List: {
        Json list = Json::Array();
        const auto* items = static_cast<const std::byte*>(type.holder->get(value));
        for (std::size_t i = 0; i < type.holder->count(value); ++i)
            list.Add(ToJson(*type.element, items + i * type.element->size, nameOf));
        return list;
    }
    case Kind::Optional:
    case Kind::Owned: {
        const void* held = type.holder->get(value);
        if (!held)
            return nullptr;
        // Polymorphic objects are written by their own type, so that the fields of a derived class
        // aren't lost. The cast needs the Reflected part to begin at the address the holder gives.
        return ToJson(type.element->IsPolymorphic() ? static_cast<const Reflected*>(held)->GetType() : *type.element,
                      held, nameOf);
    }
    case Kind::Reference:
        return nullptr;
    case Kind::Class:
        break;
    }
    Json object = Json::Object();
    type.ForEachField([&](const Field& field) {
        if (!field.marks.Has(NoContent))
            object.Set(nameOf ? nameOf(field.name) : std::string(field.name),
                       ToJson(*field.type, field.In(value), nameOf));
    });
    return object;
}

void FromJson(const Json& json, const Type& type, void* value) {
    const bool isRecord = type.kind == Kind::Class && json.IsObject();
    const bool isList = type.kind == Kind::List && json.IsArray();
    // An object that is already there is filled in place, so fields the JSON lacks keep their
    // values. With none there, the value goes on to ContentReader below.
    if (type.kind == Kind::Owned && json.IsObject() && !type.element->IsPolymorphic())
        if (void* held = type.holder->get(value))
            return FromJson(json, *type.element, held);
    if (isRecord) {
        for (const auto& [key, member] : json.Members())
            if (const Field* field = type.FindField(key); field && !field->marks.Has(NoContent))
                FromJson(member, *field->type, field->In(value));
        return;
    }
    if (isList || (type.kind == Kind::Optional && !json.IsNull())) {
        // An optional is handled as a list of one element, which is read from json itself instead
        // of json[i].
        auto* items = static_cast<std::byte*>(type.holder->resize(value, isList ? json.Size() : 1));
        for (std::size_t i = 0; i < type.holder->count(value); ++i)
            FromJson(isList ? json[i] : json, *type.element, items + i * type.element->size);
        return;
    }
    try {
        ContentReader(std::string(type.name)).ReadValue(json, type, value);
    } catch (const ContentError& error) {
        Log::Warning("A stored value is passed over: {0}", error.what());
    }
}

} // namespace Engine
