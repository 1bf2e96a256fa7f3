#pragma once

#include <cstdlib>
#include <string>

namespace Engine {

// What whoever starts the application sets for it: addresses and keys that don't ship with it.
inline std::string Environment(const char* name, std::string fallback = {}) {
    const char* value = std::getenv(name);
    return value ? std::string(value) : fallback;
}

} // namespace Engine
