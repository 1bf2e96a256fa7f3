#include "weapons/damage/DamageSettings.h"

#include "characters/Health.h"
#include "content/battle/GameplayConfig.h"
#include "weapons/damage/DamageType.h"

namespace Game {

REFLECT(DamageSettings::Value, Engine::NoBase, FIELD(value), FIELD(isAbsolute))
REFLECT(DamageSettings, Engine::NoBase, FIELD(defaultDamage), FIELD(carDamage), FIELD(zombieDamage), FIELD(eventDamage))

float DamageSettings::GetDamage(const Health& health) const {
    const Value& damage = health.Type() == HealthType::Car      ? carDamage
                          : health.Type() == HealthType::Zombie ? zombieDamage
                          : health.Type() == HealthType::Event  ? eventDamage
                                                                : defaultDamage;
    return damage.isAbsolute ? static_cast<float>(health.GetMaxValue() * damage.value) / 100
                             : static_cast<float>(damage.value);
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
    if (const GameplayConfig* config = GameplayConfig::Instance())
        for (const DamageType type : config->TransmittedDamageTypes)
            if (type < DamageType::Count)
                transmitted->isTransmitted[static_cast<std::size_t>(type)] = true;
}

bool DamageTypeExtensions::IsTransmitted(DamageType type) {
    InitTransmittedDamageTypes();
    return type < DamageType::Count && transmitted->isTransmitted[static_cast<std::size_t>(type)];
}

} // namespace Game
