#pragma once

#include "engine/reflect/Reflect.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Utils {

// Packs records as compressed JSON with names in snake case.
// Nothing in the game needs it yet.
class ProtocolHelper {
public:
    template <class T>
    static std::vector<std::uint8_t> ToByteArray(const T& data) {
        return ToByteArray(ActualType(data), &data);
    }
    template <class T>
    static std::string ToBase64(const T& data) {
        return ToBase64(ActualType(data), &data);
    }

private:
    template <class T>
    static const Engine::Type& ActualType(const T& data) {
        if constexpr (std::is_base_of_v<Engine::Reflected, T>)
            return data.GetType();
        else
            return *Engine::TypeOf<T>::value;
    }

    static std::vector<std::uint8_t> ToByteArray(const Engine::Type& type, const void* data);
    static std::string ToBase64(const Engine::Type& type, const void* data);
};

} // namespace Utils
