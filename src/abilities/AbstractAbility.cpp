#include "abilities/AbstractAbility.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(AbstractAbility, Engine::Component, FIELD(_cooldown), FIELD(_stackCount), FIELD(_initalStackCount),
        FIELD(_stackCooldown))

} // namespace Game
