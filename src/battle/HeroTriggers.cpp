/*
 * Sends a hero's ability event and registers both trigger components for reflection. One list of
 * fields serves writing and reading.
 */
#include "battle/HeroTriggers.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(TriggerHeroAbilityComponent, Vexnet::AbstractTriggerComponent)
REFLECT(TriggerHeroEmotionComponent, Vexnet::AbstractTriggerComponent)

void TriggerHeroAbilityComponent::Fields(Vexnet::Wire& wire, HeroAbilityEvent& event) {
    if (wire.IsWriting())
        event = *this; // the newest, also for an event that waited
    // Both sides run these calls in the same order, so a new field has to be added for both.
    wire.Int(event.abilityType, 0, static_cast<int>(AbilityType::Count));
    wire.Float(event.abilityDirection.x, NETWORK_FLOAT_PRECISION, 0, 1);
    wire.Float(event.abilityDirection.y, NETWORK_FLOAT_PRECISION, 0, 1);
    wire.Float(event.abilityPowerMultiplier, NETWORK_FLOAT_PRECISION, 0, 1);
}

} // namespace Game
