/*
 * Lets a bot use the ability with a given chance, drawn at most once per cooldown.
 */
#include "abilities/concrete/ChanceAbility.h"

#include "core/util/RandomUtils.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

namespace Game {

REFLECT(ChanceAbility, AbstractAbility, FIELD(_useIcon), FIELD(_aiCheckCooldown), FIELD(_usePropability))

bool ChanceAbility::ShouldBeUsedByAI(const Character& owner, const Character*) const {
    const double now = Engine::Time::Now();
    if (now < _aiCheckTime + _aiCheckCooldown)
        return false;
    // Noted before the other checks, so a refusal or a lost draw also costs the full wait.
    _aiCheckTime = now;
    return HasReasonForAI(owner) && CanUse(owner) && Utils::RandomUtils::Next(1.0f) < _usePropability;
}

} // namespace Game
