#pragma once

#include <cstdlib>
#include <string>

namespace Engine {

// What whoever starts the application sets for it: addresses and keys that don't ship with it. Set to nothing is unset.
inline std::string Environment(const char* name, std::string fallback = {}) {
    const char* value = std::getenv(name);
    return value && *value ? std::string(value) : fallback;
}

} // namespace Engine
