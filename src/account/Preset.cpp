#include "account/Preset.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(AccountPreset, Engine::NoBase, FIELD(primaryWeaponId), FIELD(secondaryWeaponId), FIELD(firstAbilityId),
        FIELD(secondAbilityId), FIELD(heroId))

} // namespace Game
