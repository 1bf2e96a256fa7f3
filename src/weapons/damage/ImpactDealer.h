#pragma once

#include "content/battle/DamageType.h"
#include "engine/object/Ref.h"

namespace Game {

class Character;

// Who is answerable for an impact, and by what means.
struct ImpactDealer {
    static const ImpactDealer empty;

    // Damage of moving things that nobody set moving.
    static ImpactDealer Physics() { return {nullptr, DamageType::Physics}; }

    bool IsEmpty() const { return damageType == DamageType::None && extraDamageType == DamageType::None && !character; }
    bool operator==(const ImpactDealer&) const = default;

    Engine::Ref<Character> character;
    DamageType damageType = DamageType::None;
    DamageType extraDamageType = DamageType::None;
};

inline constinit const ImpactDealer ImpactDealer::empty{};

} // namespace Game
