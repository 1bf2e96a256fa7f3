/*
 * Keeps a value whose type is known only at run time behind a bare pointer, and lets reflection
 * handle it as an optional and a Values as a list. Renew and Clear choose by the same type
 * properties how memory is made and freed, so the two have to change together. Copying, assignment
 * and the holder calls all build on them.
 */
#include "devtools/meta_mock/Value.h"

#include "engine/reflect/Copy.h"

#include <stdexcept>

namespace Meta::Mock {

namespace {

using Engine::HolderCalls, Engine::Kind;

constexpr HolderCalls valueCalls{
    .count = [](const void* value) -> std::size_t { return static_cast<const Value*>(value)->Get() != nullptr; },
    .resize = [](void* value, std::size_t count) -> void* {
        auto& held = *static_cast<Value*>(value);
        // Clearing comes first even when a value is held, so resizing to one always gives a
        // default value and resizing to zero gives null.
        held.Clear();
        if (count != 0)
            held.Renew();
        return held.Get();
    },
    .get =
        [](const void* value) {
            return static_cast<const Value*>(value)->Get();
        }};

constexpr HolderCalls valuesCalls{
    .count = [](const void* values) { return static_cast<const Values*>(values)->items.size(); },
    .resize = [](void* values, std::size_t count) -> void* {
        auto& held = *static_cast<Values*>(values);
        // Drops the old items and fills the list with separate copies of one default Value.
        // Pointers from an earlier get or resize are no longer valid afterwards.
        held.items.assign(count, Value(*held.type));
        return held.items.data();
    },
    .get = [](const void* values) -> void* {
        return const_cast<Value*>(static_cast<const Values*>(values)->items.data());
    }};

} // namespace

// A type's own create goes first, and a class without one can't be made. What is left shares one
// zeroed 64-bit slot. Clearing beforehand leaves _data null if making the value throws.
void Value::Renew() {
    Clear();
    if (_type->create)
        _data = _type->create();
    else if (_type->kind == Kind::Class)
        throw std::runtime_error("Nothing can make a " + std::string(_type->FullName()));
    else if (_type->kind == Kind::String)
        _data = new std::string;
    else
        _data = new std::uint64_t(0); // numbers, enumerations and ids
}

void Value::Clear() {
    void* data = std::exchange(_data, nullptr);
    if (_type->create)
        _type->destroy(data);
    else if (_type->kind == Kind::String)
        delete static_cast<std::string*>(data);
    else
        delete static_cast<std::uint64_t*>(data);
}

// Self-assignment has to stop here, because Clear would destroy the source. Clear also has to run
// before _type changes, since it frees the old data by the old type. An empty source leaves this
// one empty.
Value& Value::operator=(const Value& other) {
    if (this == &other)
        return *this;
    Clear();
    _type = other._type;
    if (other._data) {
        Renew();
        Engine::CopyValue(*_type, other._data, _data);
    }
    return *this;
}

// Type and data are swapped together, so the other object later frees the old data in the right
// way.
Value& Value::operator=(Value&& other) noexcept {
    std::swap(_type, other._type);
    std::swap(_data, other._data);
    return *this;
}

ValueTypes::ValueTypes(const Engine::Type& type)
    : one{.name = type.name, .kind = Kind::Optional, .size = sizeof(Value), .element = &type, .holder = &valueCalls},
      list{.name = "list", .kind = Kind::List, .size = sizeof(Values), .element = &one, .holder = &valuesCalls} {}

} // namespace Meta::Mock
