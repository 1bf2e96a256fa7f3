#include "bots/utility/CharacterExtensions.h"

#include "bots/AIConfig.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/physics/Physics.h"
#include "weapons/AbstractWeapon.h"

#include <limits>

namespace Game::AI {

using Engine::Vector3;

namespace {

AbstractWeaponSettings* SettingsInHand(const Character& character) {
    AbstractWeapon* weapon = character.weapon->sync.currentMainWeapon;
    return weapon ? weapon->GetSettings(&character) : nullptr;
}

// None for launchers and the like, whose use isn't a matter of distance.
const Utils::EllipticCone* ReachOf(const AbstractWeaponSettings* settings) {
    if (const auto* melee = dynamic_cast<const MeleeWeaponSettings*>(settings))
        return melee->viewCone;
    const auto* projectile = dynamic_cast<const ProjectileWeaponSettings*>(settings);
    return projectile && projectile->aimSettings ? projectile->aimSettings->viewCone : nullptr;
}

} // namespace

bool CharacterExtensions::IsValidTarget(const Character* character) {
    return character && character->Health()->IsCapable() &&
           (!character->fallLogic || character->fallLogic->IsValidAttackTarget()) &&
           character->battleLogic->sync.isActiveAvatar && !IsFullyInvisible(character);
}

bool CharacterExtensions::IsFullyInvisible(const Character* character) {
    using Family = BuffData::Family;
    return character->buffLogic && character->buffLogic->GetBuff(Family::Invisibility) &&
           !character->buffLogic->GetBuff(Family::MarkTarget);
}

bool CharacterExtensions::IsTargetIgnored(const Character* character) {
    using Family = BuffData::Family;
    return character->buffLogic && character->buffLogic->GetBuff(Family::IgnoreTarget) &&
           !character->buffLogic->GetBuff(Family::MarkTarget);
}

float CharacterExtensions::HealthNormalized(const Character* character) {
    if (!IsValidTarget(character))
        return 0;
    return static_cast<float>(character->Health()->GetValue()) / static_cast<float>(character->Health()->GetMaxValue());
}

float CharacterExtensions::DistanceTo(const Character& character, const Character* target) {
    return IsValidTarget(target) ? DistanceTo(character, target->WorldPosition()) : std::numeric_limits<float>::max();
}

float CharacterExtensions::DistanceTo(const Character& character, const Vector3& position) {
    return Vector3::Distance(character.WorldPosition(), position);
}

bool CharacterExtensions::CanSee(const Character& character, const Character* other) {
    const AbstractWeaponSettings* settings = SettingsInHand(character);
    if (!settings || !settings->aimSettings || !IsValidTarget(other) || !other->aim->EnemyAimTarget())
        return false;
    const Utils::EllipticCone& viewCone = *settings->aimSettings->viewCone;
    const Vector3& eyes = viewCone.WorldPosition();
    const Vector3& point = other->aim->EnemyAimTarget()->Position();
    return Vector3::Distance(eyes, point) <= viewCone.Height() &&
           !Engine::Physics::Linecast(
               eyes, point, {static_cast<std::uint32_t>(character.aim->AimLayer()), Engine::TriggerQuery::Ignore});
}

bool CharacterExtensions::IsInSight(const Vector3& place, const Character& other) {
    constexpr Vector3 chest{0, 1.2f, 0};
    return !Engine::Physics::Linecast(
        other.WorldPosition() + chest, place + chest,
        {static_cast<std::uint32_t>(other.aim->AimLayer()), Engine::TriggerQuery::Ignore});
}

float CharacterExtensions::WeaponEffectivness(const Character& character, const Character* target) {
    const Utils::EllipticCone* reach = ReachOf(SettingsInHand(character));
    if (!reach || !IsValidTarget(target))
        return 0;
    const float share = DistanceTo(character, target) / reach->Height();
    const Engine::AnimationCurve* curve =
        AIConfig::Instance().GetWeaponEffectiveRangeCurve(character.weapon->sync.currentMainWeapon->Class);
    return share <= 1 && curve ? curve->Evaluate(share) : 0;
}

} // namespace Game::AI
