#pragma once

#include "battle_net/sync/TriggerComponent.h"
#include "config/ids/Ids.h"
#include "engine/math/Vector.h"

namespace Game {

enum class HeroAbilityType : std::uint8_t { None = 0, FirstAbility = 1, SecondAbility = 2, DashAbility = 3, Count = 4 };

struct HeroAbilityEvent {
    HeroAbilityType abilityType = HeroAbilityType::None;
    Engine::Vector2 abilityDirection; // 0 to 1
    float abilityPowerMultiplier = 0; // the same
};

// Tells everybody that a hero used an ability. Its owner sets the event before.
class TriggerHeroAbilityComponent : public Vexnet::TriggerComponent<TriggerHeroAbilityComponent, HeroAbilityEvent>,
                                    public HeroAbilityEvent {
    REFLECTED(TriggerHeroAbilityComponent)

public:
    static int Number();
    using AbilityType = HeroAbilityType;
    static constexpr unsigned NETWORK_FLOAT_PRECISION = 2;

    void Fill(HeroAbilityEvent& event) { event = *this; }
    void Fields(Vexnet::Wire& wire, HeroAbilityEvent& event);
};

struct HeroEmotionEvent {
    Data::HeroEmotionId heroEmotionId;
};

// A hero expresses something. Without an emotion he used his ultimate ability, and his line is heard.
class TriggerHeroEmotionComponent : public Vexnet::TriggerComponent<TriggerHeroEmotionComponent, HeroEmotionEvent> {
    REFLECTED(TriggerHeroEmotionComponent)

public:
    static int Number();
    void Fill(HeroEmotionEvent& event) { event.heroEmotionId = heroEmotionIdId; }
    void Fields(Vexnet::Wire& wire, HeroEmotionEvent& event) { wire.DataId(event.heroEmotionId); }

    Data::HeroEmotionId heroEmotionIdId; // of the next event
};

} // namespace Game
