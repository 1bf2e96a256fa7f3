#pragma once

#include "engine/assets/Assets.h"

#include <algorithm>

namespace Data {

// Not what a data patch has brought, which has to get along with the pictures, animations and bots of the build.
inline bool IsShipped(const Engine::Object& asset) {
    return std::ranges::any_of(Engine::Assets::Named(), [&asset](const auto& named) { return named.second == &asset; });
}

} // namespace Data
