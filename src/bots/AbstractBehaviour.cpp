#include "bots/AbstractBehaviour.h"

#include "battle/loot/LootBoxes.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/AngleUtils.h"
#include "core/util/RandomUtils.h"
#include "weapons/AbstractWeapon.h"

#include <cmath>

namespace Game::AI {

REFLECT(AbstractBehaviour, Engine::Component)

PlayerActionInput AbstractBehaviour::ChooseEquipment(const Game::Character* target, bool withDash) const {
    const auto isWanted = [&](const auto* slot) {
        const AbstractAbility* ability = slot ? slot->Ability() : nullptr;
        return ability && ability->ShouldBeUsedByAI(*Character, target);
    };
    PlayerActionInput actions;
    actions.firstAbilityButton = isWanted(Character->firstAbility);
    actions.secondAbilityButton = isWanted(Character->secondAbility);
    actions.dashButton = withDash && isWanted(Character->dash);
    const AbstractWeapon* active = Character->weapon->ActiveWeapon();
    const AbstractWeapon* other = Character->weapon->InactiveWeapon();
    actions.switchWeapon = active && other && active->IsManualShooting() && !other->IsManualShooting();
    actions.crouchButton = Character->movement->sync.isCrouching; // its player has left it so
    return actions;
}

bool AbstractBehaviour::WantsToGetOut() const {
    const Controllable* seat = Character->CurrentControllable();
    return seat && !dynamic_cast<const AbstractBox*>(seat) && !dynamic_cast<const HelpingCharacterContollable*>(seat);
}

float AbstractBehaviour::FlatDistance(const Engine::Vector3& a, const Engine::Vector3& b) {
    return std::hypot(a.x - b.x, a.z - b.z);
}

float AbstractBehaviour::HeadingTo(const Engine::Vector3& point) const {
    const Engine::Vector3 way = point - Character->WorldPosition();
    return Utils::AngleUtils::Normalize360(std::atan2(way.x, way.z) * Engine::Mathf::RadToDeg);
}

Engine::Vector3 AbstractBehaviour::NextStepTo(const Engine::Vector3& goal) const {
    Grid& grid = *Grid::Instance();
    Grid::Node* start = grid.FindNode(Character->WorldPosition(), Grid::SearchMode::Default);
    Grid::Node* end = grid.FindNode(goal, Grid::SearchMode::Default);
    Engine::Vector3 waypoint;
    return grid.Path(start, end, waypoint, Character->Team()) && waypoint != end->position
               ? grid.AroundCorner(Character->WorldPosition(), *start, waypoint)
               : goal;
}

// The error turns about the vertical axis, so that it changes where the character looks.
Engine::Vector3 AbstractBehaviour::MissedPosition(const Engine::Vector3& target, float leastError,
                                                  float greatestError) const {
    const float error = Utils::RandomUtils::Next(leastError, greatestError);
    const float side = Utils::RandomUtils::NextBool() ? 1.0f : -1.0f;
    const Engine::Vector3 own = Character->WorldPosition();
    return own + Engine::Quaternion::Euler(0, error * side, 0) * (target - own);
}

} // namespace Game::AI
