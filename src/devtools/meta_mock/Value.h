#pragma once

#include "core/util/ReflectionUtils.h"

#include <vector>

namespace Meta::Mock {

// A value of any type where it lies: how mocks hand values to each other.
using Place = Utils::Reflection::FieldValue;

// Owns one value of a type that is only known at run time. Copies are deep.
class Value {
public:
    explicit Value(const Engine::Type& type) : _type(&type) { Renew(); }
    Value(const Value& other) : _type(other._type) { *this = other; }
    Value(Value&& other) noexcept : _type(other._type), _data(std::exchange(other._data, nullptr)) {}
    Value& operator=(const Value& other);
    Value& operator=(Value&& other) noexcept;
    ~Value() { Clear(); }

    const Engine::Type& Type() const { return *_type; }
    // Null for none, which only lists of content files bring.
    void* Get() const { return _data; }
    Place At() const { return {_type, _data}; }

    void Renew(); // at its defaults
    void Clear(); // none

private:
    const Engine::Type* _type;
    void* _data = nullptr;
};

// A list of such values, of one type.
struct Values {
    explicit Values(const Engine::Type& type) : type(&type) {}

    const Engine::Type* type;
    std::vector<Value> items;
};

// How a content file fills a Value or Values of a type.
class ValueTypes {
public:
    explicit ValueTypes(const Engine::Type& type);

    const Engine::Type one;
    const Engine::Type list; // refers to the first: stays where it was made
    ValueTypes(const ValueTypes&) = delete;
};

} // namespace Meta::Mock
