/*
 * Judges how two fighters stand to each other and finds the characters that an effect reaches.
 * Selectors first gather candidates by team from the current battle, each with the point of its
 * head, and then narrow them by shape and by walls. The cone leaves Select to its subclasses.
 */
#include "characters/CharacterRelations.h"

#include "battle/BattleEntity.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/geometry/EllipticCone.h"
#include "characters/visual/VisualLogic.h"
#include "content/battle/BattleSettings.h"
#include "engine/physics/Physics.h"

namespace Game {

using Relation = CharacterRelationsType;

REFLECT(CharacterTargetsSelector, Engine::Component, FIELD(_shouldSelectAllies))
REFLECT(CharacterTargetSelectorSphere, CharacterTargetsSelector, FIELD(_raduis))
REFLECT(CharacterTargetSelectorCone, CharacterTargetsSelector, FIELD(_cone))

Relation CharacterRelationsTypeExtension::GetRelationsType(const Character* a, const Character* b) {
    if (!a || !b || !a->BattleEntity() || !b->BattleEntity())
        return Relation::None;
    // Identity comes before team, so a zombie compared with itself is Self and not Zombie. The
    // player index also matches two different objects of one player.
    if (a->NetworkIdentity()->objectId == b->NetworkIdentity()->objectId ||
        a->battleLogic->playerIndex == b->battleLogic->playerIndex)
        return Relation::Self;
    return GetRelationsType(a->Team(), b->Team());
}

Relation CharacterRelationsTypeExtension::GetRelationsType(TeamId a, TeamId b) {
    // Tested before equality: two zombies are Zombie to each other, not Ally.
    if (a == TeamId::ZOMBIE || b == TeamId::ZOMBIE)
        return Relation::Zombie;
    return a == b ? Relation::Ally : Relation::Enemy;
}

// A team does not tell who is meant, so this never gives Self, even for the character's own team.
Relation CharacterRelationsTypeExtension::GetRelationsType(const Character* character, TeamId team) {
    return character && character->BattleEntity() ? GetRelationsType(character->Team(), team) : Relation::None;
}

// The initiator shares its own team, so it too is a candidate only when allies are selected.
bool CharacterTargetsSelector::CheckTargetTeam(TeamId initiatorTeam, const Character* possibleTarget) const {
    return possibleTarget && possibleTarget->BattleEntity() &&
           (_shouldSelectAllies || possibleTarget->Team() != initiatorTeam);
}

bool CharacterTargetsSelector::IsMatchOfTwo(TeamId initiatorTeam, const Character* possibleTarget) {
    const auto isOneOfTwo = [](TeamId team) {
        return team == TeamId::GANG || team == TeamId::SWAT;
    };
    // Also true when both are on the same one of these teams.
    return isOneOfTwo(initiatorTeam) && possibleTarget && isOneOfTwo(possibleTarget->Team());
}

std::vector<CharacterTargetsSelector::Candidate>
CharacterTargetsSelector::FindCandidates(const Character* initiator) const {
    std::vector<Candidate> found;
    const BattleManager* battle = BattleManager::Instance();
    if (!battle || !initiator || !initiator->BattleEntity())
        return found;
    for (Character* character : battle->Characters()) {
        if (!CheckTargetTeam(initiator->Team(), character))
            continue;
        // Later tests use this point alone; without a visual or a head the character's own
        // position stands in.
        const Engine::Transform* head = character->visual ? character->visual->CurrentHead() : nullptr;
        found.push_back({character, (head ? *head : character->GetTransform()).Position()});
    }
    return found;
}

bool CharacterTargetsSelector::CanSee(const Engine::Vector3& point) const {
    const auto walls = static_cast<std::uint32_t>(BattleSettings::Instance().blindingFlashBlockesRaycastLayer);
    // Any hit on the wall layers blocks the view, while triggers do not count.
    return !Engine::Physics::Linecast(Origin(), point, {walls, Engine::TriggerQuery::Ignore});
}

Engine::Vector3 CharacterTargetSelectorSphere::Origin() const {
    return WorldPosition();
}

std::vector<Character*> CharacterTargetSelectorSphere::Select(const Character* initiator) const {
    std::vector<Character*> selected;
    // Distance comes first, so a linecast is spent only on heads within the radius, its edge
    // included.
    for (const Candidate& candidate : FindCandidates(initiator))
        if (Engine::Vector3::Distance(candidate.head, Origin()) <= _raduis && CanSee(candidate.head))
            selected.push_back(candidate.character);
    return selected;
}

Engine::Vector3 CharacterTargetSelectorCone::Size() const {
    return {_cone->Height(), 0, 0};
}

Engine::Vector3 CharacterTargetSelectorCone::Origin() const {
    return _cone->WorldPosition();
}

// Tests the shape alone; a subclass that cares about walls must call CanSee as well.
bool CharacterTargetSelectorCone::IsInCone(const Candidate& candidate) const {
    return _cone->IsInside(candidate.head);
}

} // namespace Game
