#include "ui/battle/log/DeathCause.h"

#include "abilities/concrete/RemoteControllableAbility.h"
#include "abilities/concrete/TransformToBallAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/look/UIConfig.h"
#include "content/look/UIConfigSets.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "ui/battle/displays/GameplayUIConfig.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/Explodable.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

namespace {

bool WasJustUsed(const AbstractAbility& ability) {
    constexpr float longest = 2.5f; // seconds until whoever leaps lands, also from a roof
    const auto hasBegun = [](const Cooldown& pause) {
        return pause.hasCooldown && !HasPassed(pause.startTime, longest);
    };
    const AbstractAbility::SyncData& state = ability.syncData;
    const std::optional<GameTime> used = ability.LastUseTime(); // while another charge still comes back
    return state.isActive || hasBegun(state.useCooldown) || hasBegun(state.stackCooldown) ||
           (used && !HasPassed(*used, longest));
}

// Whether its owner has just thrown himself at others by it, or them away. Later he may have thrown something else, or
// shot a car.
bool IsBlow(const AbstractAbility& ability, DamageType type) {
    return WasJustUsed(ability) &&
           ((type == DamageType::Physics && dynamic_cast<const TransformToBallAbility*>(&ability)) ||
            std::ranges::any_of(ability.GetSceneObject().GetComponentsInChildren<Explodable>(true),
                                [type](const Explodable* blow) { return blow->DamageType() == type; }));
}

// The greater, the likelier. Whoever drives a toy car or a drone does nothing else, and afterwards it hurts nobody any
// more; but a charge that was laid before may.
auto Likelihood(const AbstractAbility& ability) {
    const bool isDriven = dynamic_cast<const RemoteControllableAbility*>(&ability);
    return std::pair(!isDriven ? 1 : WasJustUsed(ability) ? 2 : 0, ability.LastUseTime());
}

// Falls, what is thrown and cars that explode are no ability's own. Anything else is, also for whoever came later and
// hasn't seen it used. Of two that do the same damage, it was the one used last.
const AbilityData* AbilityBehind(const ImpactDealer& dealer) {
    if (!dealer.character || dealer.damageType == DamageType::None)
        return nullptr;
    const auto in = [](const auto* place) -> const AbstractAbility* {
        return place ? place->Ability() : nullptr;
    };
    const Character& owner = *dealer.character;
    const bool isShared = dealer.damageType == DamageType::Physics || dealer.damageType == DamageType::PureExplosion;
    const AbstractAbility* used = nullptr;
    for (const AbstractAbility* ability : {in(owner.firstAbility), in(owner.secondAbility), in(owner.dash)}) {
        const bool fits =
            ability && (isShared ? IsBlow(*ability, dealer.damageType) : ability->DamageType() == dealer.damageType);
        if (fits && (!used || Likelihood(*ability) > Likelihood(*used)))
            used = ability;
    }
    return used ? AbilityIdExtensions::GetData(used->Id()) : nullptr;
}

// Its shells are those of grenade launchers. Whoever carries none has stood behind a mortar.
bool IsOfMortar(const ImpactDealer& dealer) {
    const AbstractWeapon* carried = dealer.character ? dealer.character->weapon->PrimaryWeapon() : nullptr;
    return dealer.damageType == DamageType::MGLGrenade && carried && carried->DamageType() != dealer.damageType;
}

// He may have changed his weapon since.
DeathCause Gun(const ImpactDealer& dealer) {
    const auto* hands = dealer.character ? dealer.character->weapon : nullptr;
    const bool isSecondary = DamageTypeExtensions::IsSecondaryWeapon(dealer.damageType);
    const AbstractWeapon* weapon = !hands ? nullptr : isSecondary ? hands->SecondaryWeapon() : hands->PrimaryWeapon();
    const WeaponData* data = weapon ? weapon->WeaponData : nullptr;
    const auto* images = data ? UIConfig::Instance().GetWeaponHUDImages(data->classType) : nullptr;
    return {.sprite = images ? images->battleLogSprite : nullptr, .isGun = true, .isSecondary = isSecondary};
}

} // namespace

DeathCause DeathCause::Of(const ImpactDealer& dealer, const Character* victim) {
    const GameplayUIConfig::DamageTypeImage& usual = GameplayUIConfig::Instance().GetDamageTypeImage(dealer.damageType);
    DeathCause cause{.sprite = usual.sprite, .name = TextsManager::GetText(usual.name)};
    const bool isBeam = dealer.damageType == DamageType::Radiation && dealer.character; // and not the zone
    if (isBeam || DamageTypeExtensions::IsWeapon(dealer.damageType))
        cause = Gun(dealer);
    else if (dealer.damageType == DamageType::Physics && dealer.character == victim)
        cause.name = TextsManager::GetText("death_cause_fall");
    else if (IsOfMortar(dealer))
        cause.name = TextsManager::GetText("death_cause_mortar");
    else if (const AbilityData* ability = AbilityBehind(dealer))
        cause = {.sprite = ability->asset->GetActionButtonIcon(), .name = TextsManager::GetText(ability->name)};
    if (!cause.sprite)
        cause.sprite = usual.sprite;
    return cause;
}

} // namespace Game::UI
