#pragma once

#include "engine/reflect/Reflected.h"

namespace Game {

class Health;
class WeaponData;

// How much one hit takes from each kind of target.
struct DamageSettings {
    REFLECTED_RECORD(DamageSettings)

    struct Value {
        REFLECTED_RECORD(Value)
        int value = 0;
        bool isAbsolute = false; // value is a percentage of the target's maximum
    };

    float GetDamage(const Health& health) const;
    // Takes the default damage from the weapon's levels up to this one, counted from 0, and the others grow alike.
    // Without levels they stay.
    void ApplyUpgrades(const WeaponData& data, int level, bool isAttached);

    Value defaultDamage;
    Value carDamage;
    Value zombieDamage;
    Value eventDamage;
};

} // namespace Game
