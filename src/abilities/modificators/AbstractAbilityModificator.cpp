#include "abilities/modificators/AbstractAbilityModificator.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(AbstractAbilityModificator, AbstractModificator, FIELD(abilityId))

} // namespace Game
