#pragma once

#include "engine/reflect/Reflect.h"

namespace Engine {

// The mark of a reference to what is only seen or heard. It stays unset in a run that nobody watches.
inline constexpr Marks OnlySeen{1u << 5};

} // namespace Engine
