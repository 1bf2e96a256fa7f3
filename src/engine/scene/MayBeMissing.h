#pragma once

#include "engine/reflect/Reflect.h"

namespace Engine {

// The mark of a component's reference that templates may leave unset. A template that lacks any other can't be used.
inline constexpr Marks MayBeMissing{1u << 3};

} // namespace Engine
