#include "bots/navigation/NavigationManager.h"

#include "battle/BattleEntity.h"
#include "battle/points/AbstractActivationPoint.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/BattleRoyaleLoot.h"
#include "battle/royale/SafeZone.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "bots/AIConfig.h"
#include "bots/Grid.h"
#include "bots/utility/AIContext.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/PickableItem.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/RandomUtils.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Game::AI {

using Engine::Vector3;
using Utils::RandomUtils;
using Vexnet::NetworkEnviroment;

REFLECT(NavigationManager, Engine::Component, FIELD(_navigationPointsRoots))

namespace {

const AIConfig::NavigationSettings& Settings() {
    return AIConfig::Instance().navigationSettings;
}

bool SpreadsInfluence(const Character& character) {
    return !character.Health()->IsDead && !(character.fallLogic && character.fallLogic->IsFell()) &&
           character.battleLogic->sync.isActiveAvatar && character.Team() != TeamId::ZOMBIE;
}

// There isn't a primary weapon for every bot.
bool FindsMore(const BattleRoyaleGameLogic& rules, const Character& character) {
    const Loot::PlayerDropStorage* own = rules.LootManager()->GetPlayerDropStorage(character.Player->id);
    return own && own->HasLoot();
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
    _controlPoints = _navigationPoints;
    std::erase_if(_controlPoints, [](const NavigationPoint* point) { return !point->IsObjective(); });
}

void NavigationManager::UpdateInfluence(const AIContext* context) {
    const AIConfig::NavigationSettings& settings = Settings();
    const GameTime now = NetworkEnviroment::Now();
    if (now < _nextInfluenceUpdateTime)
        return;
    _nextInfluenceUpdateTime = now + GameTime::Seconds(settings.influenceUpdateTime);
    const auto influence = [&](const Vector3& from, const Vector3& to) {
        const float share = Vector3::Distance(from, to) / settings.influenceDistance;
        return Engine::Mathf::Clamp01(settings.falloffCurve.Evaluate(share));
    };
    for (NavigationPoint* point : _navigationPoints) {
        const Vector3& position = point->Position();
        point->ClearInfluence();
        for (const Character* character : BattleManager::Instance()->Characters())
            if (SpreadsInfluence(*character))
                point->AddTeamInfluence(character->Team(), influence(character->WorldPosition(), position));
        for (const NavigationPoint* base : _basePoints)
            if (base != point)
                point->AddTeamInfluence(base->Team(),
                                        influence(position, base->Position()) * settings.homeBaseInfluence);
        if (context)
            point->AddObjectiveInfluence(influence(context->objectivePosition, position));
    }
}

void NavigationManager::CheckObjective(AIContext& context) {
    using enum AbstractGameLogic::Objective;
    switch (BattleManager::Instance()->GameLogic()->GetObjective()) {
    case MoneyCase:
        return CheckBag(context);
    case PriorityTarget:
        return CheckPriorityTarget(context);
    case AttackedPoints:
        return context.owner->Team() == TeamId::GANG ? CheckControlPoint(context) : DefendControlPoint(context);
    case ContestedPoints:
        return CheckControlPoint(context);
    case LootBoxes:
        return CheckLootBox(context);
    case Fight:
        return GoWhereTheFightIs(context);
    }
}

void NavigationManager::GoWhereTheFightIs(AIContext& context) {
    const GameTime now = NetworkEnviroment::Now();
    if (now < context.fightUpdateTime)
        return;
    const AIConfig::UtilityAISettings& pace = AIConfig::Instance().aISettings;
    context.fightUpdateTime =
        now + GameTime::Seconds(RandomUtils::Next(pace.minPointsUpdateTime, pace.maxPointsUpdateTime));
    const auto wanted = static_cast<std::size_t>(std::max(0, Settings().numberOfHighTensionPointsToSelectFrom));
    Points points;
    for (NavigationPoint* point : GetHighTensionPoints(static_cast<int>(_navigationPoints.size())))
        if (points.size() < wanted && MayGo(*context.owner, point->Position()))
            points.push_back(point);
    if (!points.empty())
        context.objectivePosition = RandomUtils::PickRandom(points)->Position();
}

bool NavigationManager::MayGo(const Character& character, const Vector3& place) const {
    if (BattleManager::Instance()->GameLogic()->GetObjective() != AbstractGameLogic::Objective::AttackedPoints ||
        character.Team() != TeamId::SWAT)
        return true;
    float toObjective = std::numeric_limits<float>::infinity(), toAttackers = toObjective;
    for (const NavigationPoint* point : _navigationPoints) {
        const float distance = Vector3::Distance(point->Position(), place);
        if (point->IsObjective())
            toObjective = std::min(toObjective, distance);
        else if (point->Team() == TeamId::GANG)
            toAttackers = std::min(toAttackers, distance);
    }
    return toObjective <= toAttackers;
}

void NavigationManager::CheckPriorityTarget(AIContext& context) {
    context.objectiveIsActive = context.objectiveIsReachable = true;
    const Character* target = BattleManager::Instance()->GameLogic()->GetPriorityTarget(context.owner->Team());
    if (CharacterExtensions::IsValidTarget(target))
        context.objectivePosition = target->WorldPosition();
    else
        GoWhereTheFightIs(context);
}

void NavigationManager::CheckBag(AIContext& context) {
    UpdateBag();
    context.objectiveIsReachable = _havePathToBag;
    context.bagCarier = _bagCarrier.Get();
    if (!_moneyBag)
        return;
    context.objectivePosition = _moneyBag->WorldPosition();
    context.objectiveIsActive = !_bagCarrier;
}

void NavigationManager::UpdateBag() {
    if (!_moneyBag)
        for (const Engine::Ref<PickableItem>& item : *NetworkEnviroment::World().GetComponents<PickableItem>())
            if (item && item->Type() == PickableItemType::MoneyCase)
                _moneyBag = item;
    if (!_moneyBag) {
        _bagCarrier = nullptr;
        _havePathToBag = false;
        return;
    }
    const GameTime now = NetworkEnviroment::Now();
    if (now < _nextCheckBagTime)
        return;
    _nextCheckBagTime = now + GameTime::Seconds(Settings().checkBagTimePeriod);

    const Vector3& place = _moneyBag->WorldPosition();
    _highTensionPointsCloseToBag = _navigationPoints;
    const auto keepFirst = [this](int count, auto value) {
        std::ranges::sort(_highTensionPointsCloseToBag, {}, value);
        if (const auto most = static_cast<std::size_t>(std::max(0, count)); _highTensionPointsCloseToBag.size() > most)
            _highTensionPointsCloseToBag.resize(most);
    };
    keepFirst(Settings().numberOfCloseToBagPoints,
              [&](const NavigationPoint* point) { return Vector3::Distance(point->Position(), place); });
    keepFirst(Settings().numberOfHighTensionClosestPoints,
              [](const NavigationPoint* point) { return -point->Tension(); });

    Character* carrier = _moneyBag->Carrier();
    _bagCarrier = carrier && carrier->Team() != TeamId::ZOMBIE ? carrier : nullptr;
    _havePathToBag = HavePathToBag();
}

bool NavigationManager::HavePathToBag() {
    Grid* grid = Grid::Instance();
    const Vector3& place = _moneyBag->WorldPosition();
    Grid::Node* goal = grid ? grid->FindNode(place, Grid::SearchMode::Any) : nullptr;
    if (!goal || goal->isCarved || !goal->isReachable)
        return false;
    if (Vector3::Distance(goal->position, place) > grid->GridSize()) {
        // It lies on a roof, and will for a while.
        _nextCheckBagTime = NetworkEnviroment::Now() + GameTime::Seconds(Settings().checkBagTimePeriod * 10);
        return false;
    }
    Points starts = _navigationPoints;
    std::ranges::sort(starts, std::greater(), &NavigationPoint::ObjectivePower);
    starts.resize(std::min(starts.size(),
                           static_cast<std::size_t>(std::max(0, Settings().numberOfHighTensionPointsToSelectFrom))));
    if (starts.empty())
        return false;
    Vector3 waypoint;
    Grid::Node* start = grid->FindNode(RandomUtils::PickRandom(starts)->Position(), Grid::SearchMode::Default);
    return start == goal || grid->Path(start, goal, waypoint, TeamId::NONE);
}

namespace {

Vector3 PlaceIn(const NavigationPoint& point) {
    const Engine::Vector2 beside = Engine::Random::Rules().InsideUnitCircle() * point.ObjectiveCloseRadius();
    return point.Position() + Vector3(beside.x, 0, beside.y);
}

bool IsAttacked(const NavigationPoint* point) {
    const AbstractActivationPoint::SyncData& data = point->ControlPoint()->syncData;
    return data.state == AbstractActivationPoint::State::CapturedByAttackers ||
           (data.state == AbstractActivationPoint::State::CapturedByDefenders && data.captureProgress > 0);
}

} // namespace

// Only the gang can take points; the others meet it on its way there.
void NavigationManager::DefendControlPoint(AIContext& context) {
    const auto attacked = std::ranges::find_if(_controlPoints, IsAttacked);
    context.objectiveIsActive = context.objectiveIsReachable = attacked != _controlPoints.end();
    if (!context.objectiveIsActive)
        GoWhereTheFightIs(context);
    else if (Vector3::Distance(context.objectivePosition, (*attacked)->Position()) >
             (*attacked)->ObjectiveCloseRadius())
        context.objectivePosition = PlaceIn(**attacked);
}

void NavigationManager::CheckControlPoint(AIContext& context) {
    context.objectiveIsActive = context.objectiveIsReachable = true;
    const GameTime now = NetworkEnviroment::Now();
    const auto isOpen = [](const NavigationPoint* point) {
        return point->ControlPoint()->syncData.state != AbstractActivationPoint::State::Inactive;
    };
    // Where none is open yet, he waits at the one that he chose.
    const bool isClosed = context.controlPoint &&
                          context.controlPoint->syncData.state == AbstractActivationPoint::State::Inactive &&
                          std::ranges::any_of(_controlPoints, isOpen);
    if ((now < context.controlPointUpdateTime && !isClosed) || _controlPoints.empty())
        return;
    context.controlPointUpdateTime =
        now + GameTime::Seconds(RandomUtils::Next(Settings().minControlUpdate, Settings().maxControlUpdate));
    const NavigationPoint* point = RandomUtils::PickRandom(_controlPoints);
    context.controlPoint = point->ControlPoint();
    context.objectivePosition = PlaceIn(*point);
}

// Whoever has no primary weapon yet looks for one.
void NavigationManager::CheckLootBox(AIContext& context) {
    const auto* rules = dynamic_cast<const BattleRoyaleGameLogic*>(BattleManager::Instance()->GameLogic());
    Grid* grid = Grid::Instance();
    context.objectiveIsActive = false;
    if (!rules || !grid || context.owner->weapon->PrimaryWeapon() || !FindsMore(*rules, *context.owner))
        return;
    const Vector3& position = context.owner->WorldPosition();
    std::vector<const BattleRoyale::BattleRoyaleLootBox*> boxes(rules->LootBoxes().begin(), rules->LootBoxes().end());
    std::erase_if(boxes, [&](const auto* box) {
        return !box->Unlocked() || box->HasSomeoneInside() || !rules->SafeZone().Contains(box->WorldPosition());
    });
    std::ranges::sort(boxes, {}, [&](const auto* box) { return (box->WorldPosition() - position).SqrMagnitude(); });
    Grid::Node* start = grid->FindNode(position, Grid::SearchMode::Default);
    for (const auto* box : boxes) {
        Grid::Node* goal = grid->FindNode(box->WorldPosition(), Grid::SearchMode::Default); // beside it
        Vector3 waypoint;
        if (!goal || !goal->isReachable || (start != goal && !grid->Path(start, goal, waypoint, TeamId::NONE)))
            continue;
        context.objectiveIsActive = context.objectiveIsReachable = true;
        context.objectivePosition = goal->position;
        return;
    }
}

const NavigationPoint* NavigationManager::GetSafeBattleRoyalePosition() {
    const auto* rules = dynamic_cast<const BattleRoyaleGameLogic*>(BattleManager::Instance()->GameLogic());
    if (!rules || !rules->ZoneCenter())
        return nullptr;
    if (_zonePhase != rules->CurrentPhaseIndex()) {
        _zonePhase = rules->CurrentPhaseIndex();
        _pointsInZone =
            GetPointsInCircle(rules->ZoneCenter()->Position(), rules->CurrentPhaseSettings().targetZoneRadius);
        std::ranges::sort(_pointsInZone, std::greater(), &NavigationPoint::SumInfluence);
        _pointsInZone.resize(
            std::min(_pointsInZone.size(), static_cast<std::size_t>(std::max(1, rules->PlayersLeft()))));
    }
    return _pointsInZone.empty() ? rules->ZoneCenter() : RandomUtils::PickRandom(_pointsInZone);
}

const NavigationPoint* NavigationManager::GetSafePointOnBase(TeamId team) const {
    return FindSafest(_navigationPoints, team, [team](const NavigationPoint& point) { return point.Team() == team; });
}

const NavigationPoint* NavigationManager::GetSafePointInRadius(const Character& character, float radius) const {
    const Vector3& position = character.WorldPosition();
    return FindSafest(_navigationPoints, character.Team(), [&](const NavigationPoint& point) {
        return Vector3::Distance(point.Position(), position) <= radius;
    });
}

const NavigationPoint* NavigationManager::GetCoverInRadius(const Character& character, float radius,
                                                           const Character& enemy) const {
    const NavigationPoint* nearest = nullptr;
    float best = radius;
    for (const NavigationPoint* point : _navigationPoints) {
        const float distance = Vector3::Distance(point->Position(), character.WorldPosition());
        if (distance > best || CharacterExtensions::IsInSight(point->Position(), enemy))
            continue;
        best = distance;
        nearest = point;
    }
    return nearest;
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
