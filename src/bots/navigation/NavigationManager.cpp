#include "bots/navigation/NavigationManager.h"

#include "battle/BattleEntity.h"
#include "battle/MissionType.h"
#include "battle/rules/TeamDeathmatchGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "bots/AIConfig.h"
#include "bots/utility/AIContext.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "core/util/RandomUtils.h"

#include <algorithm>

namespace Game::AI {

using Engine::Vector3;

REFLECT(NavigationManager, Engine::Component, FIELD(_navigationPointsRoots))

namespace {

bool SpreadsInfluence(const Character& character) {
    return !character.Health()->IsDead && !(character.fallLogic && character.fallLogic->IsFell()) &&
           character.battleLogic->sync.isActiveAvatar && character.BattleEntity()->teamId != TeamId::ZOMBIE;
}

// The first one on ties.
template <class Admits>
const NavigationPoint* FindSafest(const NavigationManager::Points& points, TeamId team, Admits admits) {
    const NavigationPoint* safest = nullptr;
    for (const NavigationPoint* point : points)
        if (admits(*point) && (!safest || point->GetTeamSafety(team) > safest->GetTeamSafety(team)))
            safest = point;
    return safest;
}

} // namespace

void NavigationManager::Start() {
    _isInitialized = true;
    ProcessChangesInLevelStructure();
}

void NavigationManager::ProcessChangesInLevelStructure() {
    if (!_isInitialized)
        return;
    _navigationPoints.clear();
    for (const Engine::Transform* root : _navigationPointsRoots)
        root->GetSceneObject().CollectBelow(_navigationPoints, true);
    _basePoints = _navigationPoints;
    std::erase_if(_basePoints, [](const NavigationPoint* point) {
        return point->Team() != TeamId::GANG && point->Team() != TeamId::SWAT;
    });
}

void NavigationManager::UpdateInfluence(const AIContext* context) {
    const AIConfig::NavigationSettings& settings = AIConfig::Instance()->navigationSettings;
    const auto now = static_cast<float>(Vexnet::NetworkEnviroment::Now());
    if (now < _nextInfluenceUpdateTime)
        return;
    _nextInfluenceUpdateTime = now + settings.influenceUpdateTime * 1000;
    const auto influence = [&](const Vector3& from, const Vector3& to) {
        const float share = Vector3::Distance(from, to) / settings.influenceDistance;
        return Engine::Mathf::Clamp01(settings.falloffCurve.Evaluate(share));
    };
    for (NavigationPoint* point : _navigationPoints) {
        const Vector3& position = point->Position();
        point->ClearInfluence();
        for (const Character* character : BattleManager::Instance()->Characters())
            if (SpreadsInfluence(*character))
                point->AddTeamInfluence(character->BattleEntity()->teamId,
                                        influence(character->GetTransform().Position(), position));
        for (const NavigationPoint* base : _basePoints)
            if (base != point)
                point->AddTeamInfluence(base->Team(),
                                        influence(position, base->Position()) * settings.homeBaseInfluence);
        if (context)
            point->AddObjectiveInfluence(influence(context->objectivePosition, position));
    }
}

void NavigationManager::CheckObjective(AIContext& context) {
    const BattleManager& battle = *BattleManager::Instance();
    if (battle.MissionType() == MissionType::Control)
        return;
    if (battle.MissionType() == MissionType::TeamDeathmatch) {
        context.objectiveIsActive = context.objectiveIsReachable = true;
        const auto* rules = dynamic_cast<const TeamDeathmatchGameLogic*>(battle.GameLogic());
        const TeamId team = context.owner->BattleEntity()->teamId;
        const Character* target = !rules                 ? nullptr
                                  : team == TeamId::SWAT ? rules->SwatPriorityTargetCharacter()
                                  : team == TeamId::GANG ? rules->GangPriorityTargetCharacter()
                                                         : nullptr;
        if (CharacterExtensions::IsValidTarget(target)) {
            context.objectivePosition = target->GetTransform().Position();
            return;
        }
    }
    const auto points =
        GetHighTensionPoints(AIConfig::Instance()->navigationSettings.numberOfHighTensionPointsToSelectFrom);
    if (!points.empty())
        context.objectivePosition = Utils::RandomUtils::PickRandom(points)->Position();
}

const NavigationPoint* NavigationManager::GetSafePointOnBase(TeamId team) const {
    return FindSafest(_navigationPoints, team, [team](const NavigationPoint& point) { return point.Team() == team; });
}

const NavigationPoint* NavigationManager::GetSafePointInRadius(const Character& character, float radius) const {
    const Vector3& position = character.GetTransform().Position();
    return FindSafest(_navigationPoints, character.BattleEntity()->teamId, [&](const NavigationPoint& point) {
        return Vector3::Distance(point.Position(), position) <= radius;
    });
}

std::span<NavigationPoint* const> NavigationManager::GetHighTensionPoints(int count) {
    std::ranges::sort(_navigationPoints, std::greater(), &NavigationPoint::Tension);
    return std::span(_navigationPoints)
        .first(std::min(static_cast<std::size_t>(std::max(0, count)), _navigationPoints.size()));
}

NavigationManager::Points NavigationManager::GetPointsInCircle(const Vector3& center, float radius) const {
    Points points = _navigationPoints;
    std::erase_if(points, [&](const NavigationPoint* point) {
        return (point->Position() - center).SqrMagnitude() >= radius * radius;
    });
    return points;
}

NavigationManager::Points NavigationManager::GetTeamPoints(TeamId team) const {
    Points points = _navigationPoints;
    std::erase_if(points, [team](const NavigationPoint* point) { return point->Team() != team; });
    return points;
}

} // namespace Game::AI
