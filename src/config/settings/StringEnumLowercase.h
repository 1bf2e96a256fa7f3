#pragma once

#include "engine/json/Json.h"
#include "engine/reflect/Reflect.h"

#include <optional>
#include <string>
#include <string_view>

namespace Game {

// Enumerations in JSON documents go by their names in snake case: "point_control_scoring".
class StringEnumLowercase {
public:
    static std::string CamelToSnake(std::string_view name);

    // A value without a name is written as its number.
    template <class E>
    static Engine::Json WriteJson(E value) {
        const std::string_view name = Engine::EnumName(value);
        return name.empty() ? Engine::Json(static_cast<std::int64_t>(value)) : Engine::Json(CamelToSnake(name));
    }

    // Takes a name in any case, with or without underscores, and a number. None for anything else.
    template <class E>
    static std::optional<E> ReadJson(const Engine::Json& json) {
        const auto value = ReadValue(json, *Engine::TypeOf<E>::value);
        return value ? std::optional(static_cast<E>(*value)) : std::nullopt;
    }

private:
    static std::optional<std::int64_t> ReadValue(const Engine::Json& json, const Engine::Type& enumeration);
};

} // namespace Game
