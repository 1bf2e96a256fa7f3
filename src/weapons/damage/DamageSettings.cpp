/*
 * Turns per-target settings into the damage of one hit, grows them with a weapon's upgrades, and
 * tells which damage types are transmitted. ApplyUpgrades overwrites the values that GetDamage
 * reads afterwards. The transmitted flags are filled from the battle settings on the first query.
 */
#include "weapons/damage/DamageSettings.h"

#include "characters/Health.h"
#include "content/battle/BattleSettings.h"
#include "content/battle/DamageType.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Log.h"

#include <algorithm>
#include <span>

namespace Game {

REFLECT(DamageSettings::Value, Engine::NoBase, FIELD(value), FIELD(isAbsolute))
REFLECT(DamageSettings, Engine::NoBase, FIELD(defaultDamage), FIELD(carDamage), FIELD(zombieDamage), FIELD(eventDamage))

float DamageSettings::GetDamage(const Health& health) const {
    // Health types other than these three take the default.
    const Value& damage = health.Type() == HealthType::Car      ? carDamage
                          : health.Type() == HealthType::Zombie ? zombieDamage
                          : health.Type() == HealthType::Event  ? eventDamage
                                                                : defaultDamage;
    // A value of 33 against a maximum of 50 gives 1650 / 100 = 16.5, as the division is done in
    // float.
    return damage.isAbsolute ? static_cast<float>(health.GetMaxValue() * damage.value) / 100
                             : static_cast<float>(damage.value);
}

void DamageSettings::ApplyUpgrades(const WeaponData& data, int level, bool isAttached) {
    if (data.upgrades.empty())
        return;
    if (defaultDamage.isAbsolute)
        Engine::Log::Error("Can't apply damage upgrade to absolute damage value!");
    // Callers must keep levels within the upgrade count, because first() does not check it.
    const auto sum = [&](std::size_t levels) {
        int damage = 0;
        for (const WeaponData::UpgradeData& upgrade : std::span(data.upgrades).first(levels))
            damage += isAttached ? upgrade.attachedWeaponPowerModifier : upgrade.powerModifier;
        return damage;
    };
    // With modifiers 20, 5, 5 and level 2 the default becomes 30 and the first level 20, so a car
    // damage of 40 becomes 40 * 30 / 20 = 60. Multiplying first keeps integer division from losing
    // the ratio.
    defaultDamage.value = sum(std::min<std::size_t>(level + 1, data.upgrades.size()));
    // What is better against people is so against everything.
    if (const int first = sum(1); first > 0)
        for (Value* other : {&carDamage, &zombieDamage, &eventDamage})
            if (!other->isAbsolute)
                other->value = other->value * defaultDamage.value / first;
}

namespace {

struct TransmittedDamageTypes {
    std::array<bool, static_cast<std::size_t>(DamageType::Count)> isTransmitted{};
    bool isInited = false;
};

const Engine::WorldLocal<TransmittedDamageTypes> transmitted;

} // namespace

void DamageTypeExtensions::InitTransmittedDamageTypes() {
    if (std::exchange(transmitted->isInited, true))
        return;
    for (const DamageType type : BattleSettings::Instance().TransmittedDamageTypes)
        if (type < DamageType::Count)
            transmitted->isTransmitted[static_cast<std::size_t>(type)] = true;
}

bool DamageTypeExtensions::IsTransmitted(DamageType type) {
    InitTransmittedDamageTypes();
    // The range check comes first, so Count and above answer false without touching the array.
    return type < DamageType::Count && transmitted->isTransmitted[static_cast<std::size_t>(type)];
}

} // namespace Game
