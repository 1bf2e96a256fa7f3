#include "characters/PickableItem.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(PickableItem, Engine::Component, FIELD(_type))

} // namespace Game
