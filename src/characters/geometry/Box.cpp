/*
 * Registers the box's size and its two gizmo settings for reflection.
 */
#include "characters/geometry/Box.h"

#include "engine/reflect/Reflect.h"

namespace Utils {

REFLECT(Box, Engine::Component, FIELD(_size), FIELD(_drawGizmos), FIELD(_gizmosColor))

} // namespace Utils
