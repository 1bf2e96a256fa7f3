#include "shop/Price.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(Price, Engine::NoBase, FIELD(type), FIELD(_productId), FIELD(_value))

} // namespace Game
