#include "engine/reflect/Copy.h"

#include "engine/object/Object.h"
#include "engine/reflect/Reflect.h"

#include <cstring>

namespace Engine {

namespace {

const Type& ActualClass(const Type& declared, const void* object) {
    return declared.IsPolymorphic() ? static_cast<const Reflected*>(object)->GetType() : declared;
}

bool EqualValue(const Type& type, const void* a, const void* b);

bool EqualElements(const Type& element, const std::byte* a, const std::byte* b, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i)
        if (!EqualValue(element, a + i * element.size, b + i * element.size))
            return false;
    return true;
}

bool EqualValue(const Type& type, const void* a, const void* b) {
    switch (type.kind) {
    case Kind::Bool:
    case Kind::Int:
    case Kind::UInt:
    case Kind::Float:
    case Kind::Enum:
        return std::memcmp(a, b, type.size) == 0;
    case Kind::String:
        return *static_cast<const std::string*>(a) == *static_cast<const std::string*>(b);
    case Kind::List:
    case Kind::Optional: {
        const std::size_t count = type.holder->count(a);
        return count == type.holder->count(b) &&
               EqualElements(*type.element, static_cast<const std::byte*>(type.holder->get(a)),
                             static_cast<const std::byte*>(type.holder->get(b)), count);
    }
    case Kind::Owned: {
        const void* x = type.holder->get(a);
        const void* y = type.holder->get(b);
        if (!x || !y)
            return x == y;
        const Type& actual = ActualClass(*type.element, x);
        return &actual == &ActualClass(*type.element, y) && EqualFields(actual, x, y);
    }
    case Kind::Reference:
        return type.holder->get(a) == type.holder->get(b);
    case Kind::Class:
        return EqualFields(type, a, b);
    }
    return false;
}

// Whether a value is nothing but listed numbers, so that many can be copied at once.
bool IsPlain(const Type& type) {
    if (type.kind != Kind::Class)
        return type.kind <= Kind::Float || type.kind == Kind::Enum;
    std::size_t size = 0;
    bool isPlain = true;
    type.ForEachField([&](const Field& field) {
        isPlain = isPlain && IsPlain(*field.type);
        size += field.type->size;
    });
    return isPlain && size == type.size;
}

} // namespace

void CopyValue(const Type& type, const void* from, void* to, const ObjectMap* copies) {
    switch (type.kind) {
    case Kind::Bool:
    case Kind::Int:
    case Kind::UInt:
    case Kind::Float:
    case Kind::Enum:
        std::memcpy(to, from, type.size);
        break;
    case Kind::String:
        *static_cast<std::string*>(to) = *static_cast<const std::string*>(from);
        break;
    case Kind::List:
    case Kind::Optional: {
        const std::size_t count = type.holder->count(from);
        const auto* source = static_cast<const std::byte*>(type.holder->get(from));
        auto* target = static_cast<std::byte*>(type.holder->resize(to, count));
        if (count > 1 && IsPlain(*type.element)) {
            std::memcpy(target, source, count * type.element->size);
            break;
        }
        for (std::size_t i = 0; i < count; ++i)
            CopyValue(*type.element, source + i * type.element->size, target + i * type.element->size, copies);
        break;
    }
    case Kind::Owned: {
        const void* source = type.holder->get(from);
        if (!source) {
            type.holder->set(to, nullptr);
            break;
        }
        const Type& actual = ActualClass(*type.element, source);
        void* made = actual.create();
        CopyFields(actual, source, made, copies);
        type.holder->set(to, made);
        break;
    }
    case Kind::Reference: {
        auto* object = static_cast<Object*>(type.holder->get(from));
        Object* copy = copies && object ? copies->Find(object) : nullptr;
        type.holder->set(to, copy ? copy : object);
        break;
    }
    case Kind::Class:
        CopyFields(type, from, to, copies);
        break;
    }
}

void CopyFields(const Type& type, const void* from, void* to, const ObjectMap* copies) {
    type.ForEachField([&](const Field& field) { CopyValue(*field.type, field.In(from), field.In(to), copies); });
}

bool EqualFields(const Type& type, const void* a, const void* b) {
    bool equal = true;
    type.ForEachField([&](const Field& field) { equal = equal && EqualValue(*field.type, field.In(a), field.In(b)); });
    return equal;
}

} // namespace Engine
