/*
 * Registers ZombiesLogic with the reflection system as derived from ShipLogic.
 */
#include "battle/zombies/ZombiesLogic.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(ZombiesLogic, ShipLogic)

} // namespace Game
