/*
 * Registers two marker components without fields of their own for reflection.
 */
#include "battle/ColliderTags.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(IgnoreRaycastTag, Engine::Component)
REFLECT(Border, Engine::Component)

} // namespace Game
