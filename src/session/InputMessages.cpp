#include "session/InputMessages.h"

namespace Game {

void HeroAbilityMessage::Fields(Vexnet::Wire& wire) {
    wire.Int(abilityType, 0, static_cast<int>(TriggerHeroAbilityComponent::AbilityType::Count));
    wire.Bool(abilityParamsInputModifier.isActive);
    // Unlike with the buttons, its aim travels in any case.
    wire.Float(abilityParamsInputModifier.direction.x, 6, -1, 1);
    wire.Float(abilityParamsInputModifier.direction.y, 6, -1, 1);
    wire.Float(abilityParamsInputModifier.power, 6, 0, 1);
}

} // namespace Game
