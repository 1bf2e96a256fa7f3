#include "bots/utility/UtilityAIBehaviour.h"

#include "abilities/concrete/HeavyLifterAbility.h"
#include "battle/BattleEntity.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/BattleRoyaleLoot.h"
#include "battle/royale/SafeZone.h"
#include "battle/rules/AbstractPvPGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "bots/navigation/NavigationManager.h"
#include "bots/utility/AIAgent.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/VehicleSeats.h"
#include "characters/weapon/AimLogic.h"
#include "core/util/AngleUtils.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Format.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Game::AI {

using Engine::Vector3;
using Utils::RandomUtils;
using Vexnet::NetworkEnviroment;

REFLECT(UtilityAIBehaviour, AbstractBehaviour, FIELD(_movementAiAgent), FIELD(_aimingAiAgent), FIELD(_targetingAgent),
        FIELD(_specialActionsAgent), FIELD(_inputSmooth), FIELD(_directionSmooth))

namespace {

const AIConfig::UtilityAISettings& UtilitySettings() {
    return AIConfig::Instance().aISettings;
}

GameTime RandomTime(float leastSeconds, float mostSeconds) {
    return GameTime::Seconds(RandomUtils::Next(leastSeconds, mostSeconds));
}

} // namespace

TeamId UtilityAIBehaviour::OwnTeam() const {
    return Character->Team();
}

const Vector3& UtilityAIBehaviour::OwnPosition() const {
    return Character->WorldPosition();
}

std::string UtilityAIBehaviour::ToString() const {
    if (!_movementAiAgent || !_aimingAiAgent)
        return {};
    const auto nameOf = [](const AIAgent& agent) {
        return agent.TopAction ? Engine::EnumName(agent.TopAction->ActionType()) : std::string_view("NONE");
    };
    return Engine::Format("{0}\n{1}", nameOf(*_movementAiAgent), nameOf(*_aimingAiAgent));
}

void UtilityAIBehaviour::UpdateLogic() {
    if (!_inited)
        Initialize();
    UpdateContext();
    if (NavigationManager* navigation = NavigationManager::Instance())
        navigation->UpdateInfluence(&_context);
    UpdatePointOfInterest();
    _propertiesContainer.EvaluateProperties(_context);
    for (AIAgent* agent : Agents())
        agent->UpdateAgent();
    SelectTarget();
    _stop = BattleManager::Instance()->IsGameFinished;
    if (!_stop) {
        ExecuteMovement();
        ExecuteAim();
    }
    ApplyInput();
}

void UtilityAIBehaviour::Initialize() {
    _inited = true;
    for (AIAgent* agent : Agents())
        agent->Init(_propertiesContainer);
    _goalPosition = OwnPosition();
    _lookPosition = OwnPosition() + Character->GetTransform().Forward();
    for (Game::Character* other : BattleManager::Instance()->Characters())
        if (other->Team() != OwnTeam())
            _enemies.push_back(other);
    _aimSettings = UtilitySettings().GetAimSettings(Character->Player ? Character->Player->rating : 0);
    _context.owner = Character;
    _context.aggression = RandomUtils::Next(UtilitySettings().minAggression, UtilitySettings().maxAggression);
    _context.isStupid = IsStupid();
    _context.scanRadius = UtilitySettings().scanRadius;
    _context.respawnPosition = FindRespawnPosition();
    _context.checkRandomTime = UtilitySettings().minPointsUpdateTime;
}

bool UtilityAIBehaviour::IsStupid() const {
    const BattleManager::Player* player = Character->Player;
    return player && player->rating <= AIConfig::Instance().stupidityRatingThreshold &&
           std::ranges::all_of(BattleManager::Instance()->GetPlayers(),
                               [player](const auto& other) { return other->teamId != player->teamId || other->isBot; });
}

Vector3 UtilityAIBehaviour::FindRespawnPosition() const {
    const auto* rules = dynamic_cast<const AbstractPvPGameLogic*>(BattleManager::Instance()->GameLogic());
    if (!rules || (OwnTeam() != TeamId::SWAT && OwnTeam() != TeamId::GANG))
        return {};
    const auto& points = OwnTeam() == TeamId::SWAT ? rules->SwatRespawnsPoints() : rules->GangRespawnsPoints();
    return points.empty() ? Vector3() : RandomUtils::PickRandom(points)->Position();
}

void UtilityAIBehaviour::UpdateContext() {
    std::erase_if(_enemies, [](const auto& enemy) { return !enemy; });
    if (std::ranges::none_of(_enemies, [this](const auto& enemy) { return enemy == _context.selectedEnemy; }))
        _context.selectedEnemy = nullptr;
    _context.potentialEnemy = FindPotentialEnemy();
    _context.attackTarget = nullptr;
    if (const Game::BattleEntity* aimedAt = Character->aim->sync.aimTarget.Get()) {
        const auto found =
            std::ranges::find_if(_enemies, [aimedAt](const auto& enemy) { return enemy->BattleEntity() == aimedAt; });
        if (found != _enemies.end()) {
            _context.attackTarget = found->Get();
            if (!_context.selectedEnemy)
                _context.selectedEnemy = found->Get();
        }
    }
    const AbstractGameLogic* rules = BattleManager::Instance()->GameLogic();
    if (rules->HasScores()) {
        _context.gangScore = rules->GetTeamScore(TeamId::GANG);
        _context.swatScore = rules->GetTeamScore(TeamId::SWAT);
    }
    if (NavigationManager* navigation = NavigationManager::Instance())
        navigation->CheckObjective(_context);
}

Game::Character* UtilityAIBehaviour::FindPotentialEnemy() const {
    Game::Character* nearest = nullptr;
    float best = 0;
    for (const Engine::Ref<Game::Character>& known : _enemies) {
        Game::Character* enemy = known.Get();
        if (enemy == _context.selectedEnemy || enemy->Team() == TeamId::ZOMBIE ||
            !CharacterExtensions::IsValidTarget(enemy) || CharacterExtensions::IsTargetIgnored(enemy))
            continue;
        const float distance = CharacterExtensions::DistanceTo(*Character, enemy);
        if (!nearest || distance < best) {
            best = distance;
            nearest = enemy;
        }
    }
    return nearest;
}

void UtilityAIBehaviour::UpdatePointOfInterest() {
    using enum AbstractGameLogic::Objective;
    const AbstractGameLogic::Objective objective = BattleManager::Instance()->GameLogic()->GetObjective();
    if (objective == MoneyCase)
        ChoosePlaceForBag();
    else if (objective == LootBoxes)
        ChoosePlaceInZone();
    else if (IsPointDue(_nextPointsUpdateTime))
        _context.destination = _context.objectivePosition;
}

bool UtilityAIBehaviour::IsPointDue(GameTime& nextTime) {
    const GameTime now = NetworkEnviroment::Now();
    if (now < nextTime)
        return false;
    nextTime = now + RandomTime(UtilitySettings().minPointsUpdateTime, UtilitySettings().maxPointsUpdateTime);
    return true;
}

// With the case back to the base, without it after those who have it. The others wait around it for their enemies.
void UtilityAIBehaviour::ChoosePlaceForBag() {
    const NavigationManager* navigation = NavigationManager::Instance();
    const auto goNear = [this](const NavigationPoint& point) {
        const Engine::Vector2 beside = Engine::Random::Rules().InsideUnitCircle() * UtilitySettings().minRandomDistance;
        _context.destination = point.Position() + Vector3(beside.x, 0, beside.y);
    };
    if (_context.HasBag() && !_context.isStupid) {
        const NavigationPoint* base = navigation ? navigation->GetSafePointOnBase(OwnTeam()) : nullptr;
        if (base && IsPointDue(_nextRespawnUpdateTime))
            goNear(*base);
    } else if ((_context.objectiveIsActive && _context.objectiveIsReachable) ||
               (_context.bagCarier && _context.bagCarier->Team() != OwnTeam())) {
        _context.destination = _context.objectivePosition;
    } else if (navigation && !navigation->GetHighTensionPointsNearBag().empty() && IsPointDue(_nextPointsUpdateTime)) {
        goNear(*RandomUtils::PickRandom(navigation->GetHighTensionPointsNearBag()));
    }
}

// The nearest enemy who has been in one place for so long that it knows of him.
const Game::Character* UtilityAIBehaviour::FindWaitingEnemy() {
    constexpr float step = 2; // metres
    constexpr GameTime patience = GameTime::Seconds(10);
    const GameTime now = NetworkEnviroment::Now();
    const auto* rules = dynamic_cast<const BattleRoyaleGameLogic*>(BattleManager::Instance()->GameLogic());
    const Game::Character* nearest = nullptr;
    float best = UtilitySettings().scanRadius;
    for (const auto& enemy : _enemies) {
        auto& [place, since] = _places[enemy.Get()];
        const float distance = CharacterExtensions::DistanceTo(*Character, enemy.Get());
        if (Vector3::Distance(enemy->WorldPosition(), place) > step) {
            place = enemy->WorldPosition();
            since = now;
        } else if (now >= since + patience && distance < best && rules && rules->SafeZone().Contains(place)) {
            best = distance;
            nearest = enemy.Get();
        }
    }
    return nearest;
}

void UtilityAIBehaviour::ChoosePlaceInZone() {
    if (!IsPointDue(_nextPointsUpdateTime))
        return;
    NavigationManager* navigation = NavigationManager::Instance();
    const Game::Character* waiting = FindWaitingEnemy();
    if (_context.objectiveIsActive)
        _context.destination = _context.objectivePosition;
    else if (waiting)
        _context.destination = waiting->WorldPosition();
    else if (const NavigationPoint* point = navigation ? navigation->GetSafeBattleRoyalePosition() : nullptr)
        _context.destination = point->Position();
}

void UtilityAIBehaviour::SelectTarget() {
    if (!_targetingAgent->TopAction)
        return;
    if (!_context.selectedEnemy || _targetingAgent->GetActionScore(AIAction::Type::PotentialEnemyBetter) >
                                       _targetingAgent->GetActionScore(AIAction::Type::SelectedEnemyBetter))
        _context.selectedEnemy = _context.potentialEnemy;
}

void UtilityAIBehaviour::ExecuteMovement() {
    if (!_movementAiAgent->TopAction)
        return;
    if (Character->InsideControllable()) {
        if (_context.selectedEnemy)
            MoveTo(_context.selectedEnemy->WorldPosition());
        return;
    }
    const NavigationManager* navigation = NavigationManager::Instance();
    switch (_movementAiAgent->TopAction->ActionType()) {
    case AIAction::Type::MoveAwayFromEnemy:
        MoveAwayFromEnemy();
        break;
    case AIAction::Type::StandIdleOnBase:
    case AIAction::Type::StandAttacking:
    case AIAction::Type::StandIdleOnPoint:
        _stop = true;
        break;
    case AIAction::Type::MoveToObjectivePosition:
        MoveTo(_context.objectivePosition);
        break;
    case AIAction::Type::MoveToBase:
        if (const NavigationPoint* point = navigation ? navigation->GetSafePointOnBase(OwnTeam()) : nullptr)
            MoveTo(point->Position());
        break;
    case AIAction::Type::MoveToSelectedEnemy:
        Chase();
        break;
    case AIAction::Type::MoveToSelectedPosition:
        if (_context.destination)
            MoveTo(*_context.destination);
        break;
    default:
        break;
    }
}

void UtilityAIBehaviour::Chase() {
    if (!_context.selectedEnemy)
        return;
    constexpr float closeEnough = 2.5f; // chest to chest both would look past each other
    const NavigationManager* navigation = NavigationManager::Instance();
    const Vector3& enemy = _context.selectedEnemy->WorldPosition();
    if (Vector3::Distance(enemy, OwnPosition()) < closeEnough &&
        CharacterExtensions::CanSee(*Character, _context.selectedEnemy))
        _stop = true;
    else if (!navigation || navigation->MayGo(*Character, enemy))
        MoveTo(enemy);
    else if (_context.destination)
        MoveTo(*_context.destination);
}

void UtilityAIBehaviour::MoveAwayFromEnemy() {
    const Game::Character* enemy = _context.selectedEnemy ? _context.selectedEnemy : _context.potentialEnemy;
    if (const NavigationPoint* refuge = FindRefuge(enemy)) {
        _context.destination = refuge->Position();
        MoveTo(refuge->Position());
        return;
    }
    const Vector3 away = enemy ? OwnPosition() - enemy->WorldPosition() : -Character->GetTransform().Forward();
    MoveTo(OwnPosition() + away.Normalized() * UtilitySettings().retreatDistance);
}

// Behind something, or else where friends are.
const NavigationPoint* UtilityAIBehaviour::FindRefuge(const Game::Character* enemy) const {
    const NavigationManager* navigation = NavigationManager::Instance();
    if (!navigation)
        return nullptr;
    const float radius = UtilitySettings().retreatRadius;
    const NavigationPoint* cover = enemy ? navigation->GetCoverInRadius(*Character, radius, *enemy) : nullptr;
    return cover ? cover : navigation->GetSafePointInRadius(*Character, radius);
}

void UtilityAIBehaviour::MoveTo(const Vector3& position) {
    Grid* grid = Grid::Instance();
    CurrentNode = grid ? grid->FindNode(OwnPosition(), Grid::SearchMode::Precise) : nullptr;
    if (!CurrentNode)
        return;
    if (CurrentNode->isCarved) {
        if (const Grid::Node* free = grid->FindNode(OwnPosition(), Grid::SearchMode::Default))
            _goalPosition = grid->AroundCorner(OwnPosition(), *free, free->position);
        return;
    }
    Vector3 waypoint;
    Grid::Node* goal = grid->FindNode(position, Grid::SearchMode::Default);
    // Whom he comes to from far away moves, and the way there begins the same for a while.
    constexpr float few = 0.125f;
    if (goal && _wayGoal && !_wayGoal->isCarved &&
        FlatDistance(goal->position, _wayGoal->position) < FlatDistance(goal->position, OwnPosition()) * few)
        goal = _wayGoal;
    _wayGoal = goal;
    if (!grid->Path(CurrentNode, goal, waypoint, OwnTeam()))
        return;
    constexpr float thereAlready = 0.7f; // who went on would run around the place
    _goalPosition = grid->AroundCorner(OwnPosition(), *CurrentNode, waypoint);
    _stop = waypoint == goal->position && FlatDistance(waypoint, OwnPosition()) < thereAlready;
}

// At the wheel it goes on. Behind a mounted gun or in a parked car it would wait for enemies until the end.
bool UtilityAIBehaviour::IsSittingIdle() const {
    const Controllable* seat = Character->CurrentControllable();
    const auto* passenger = dynamic_cast<const PassengerSeat*>(seat);
    return seat && (seat->IsStationary() || (passenger && !passenger->IsDriven()));
}

// It opens the box that it came for.
bool UtilityAIBehaviour::WantsToUseContext() const {
    return IsSittingIdle() ||
           (_context.objectiveIsActive && !Character->CurrentControllable() &&
            Character->controllable->HasEntranceToControllableOfType<BattleRoyale::BattleRoyaleLootBox>());
}

void UtilityAIBehaviour::ExecuteAim() {
    if (!_aimingAiAgent->TopAction)
        return;
    const AIAction::Type action = _aimingAiAgent->TopAction->ActionType();
    if (action == AIAction::Type::AimAtPath) {
        if (!_stop) // who stands still watches where he saw somebody last
            _lookPosition = _goalPosition;
    } else if (action == AIAction::Type::AimAtEnemy && _context.selectedEnemy) {
        const GameTime now = NetworkEnviroment::Now();
        const Engine::Transform* target = _context.selectedEnemy->aim->EnemyAimTarget();
        if (now < _lookPositionNextUpdate || !target)
            return;
        // Nobody loses sight of who stands right before him.
        constexpr float near = 6;
        const float share = std::min(1.0f, Vector3::Distance(target->Position(), OwnPosition()) / near);
        _lookPosition = MissedPosition(target->Position(), _aimSettings.bestTargetPositionAccuracy * share,
                                       _aimSettings.worstTargetPositionAccuracy * share);
        _lookPositionNextUpdate =
            now + RandomTime(_aimSettings.minTargetPositionLag * share, _aimSettings.maxTargetPositionLag * share);
    }
}

// Degrees per second. Whoever holds something heavy in the air swings it around.
float UtilityAIBehaviour::TurnSpeed() const {
    constexpr float swinging = 500;
    const auto* lifter =
        Character->firstAbility ? dynamic_cast<const HeavyLifterAbility*>(Character->firstAbility->Ability()) : nullptr;
    return lifter && lifter->gravityData.state != HeavyLifterAbility::GrabState::Idle ? swinging : _directionSmooth;
}

// Degrees. Whoever stands before it or comes towards it is passed rather than pushed, on the right if both are on one
// line.
float UtilityAIBehaviour::Detour() const {
    constexpr float ahead = 1.3f, width = 0.7f, slow = 2; // metres, and metres per second
    constexpr float aside = 50;
    const Vector3 direct = _goalPosition - OwnPosition(), way = Vector3(direct.x, 0, direct.z).Normalized();
    for (const Game::Character* other : BattleManager::Instance()->Characters()) {
        const Vector3 offset = other->WorldPosition() - OwnPosition();
        const float distance = Vector3::Dot(offset, way), right = offset.x * way.z - offset.z * way.x;
        if (other != Character && distance > 0 && distance < ahead && std::abs(right) < width &&
            std::abs(offset.y) < 1 && CharacterExtensions::IsValidTarget(other) &&
            !(_wayGoal && FlatDistance(_wayGoal->position, other->WorldPosition()) < 1) && // it would run around him
            Vector3::Dot(other->PBController()->Velocity(), way) < slow)
            return right > 0 ? -aside : aside;
    }
    return 0;
}

void UtilityAIBehaviour::ApplyInput() {
    const auto frameTime = static_cast<float>(Engine::Time::DeltaTime());
    const float facing = HeadingTo(_lookPosition);
    // The way to go as seen by one who looks elsewhere.
    Vector3 wanted;
    if (!_stop) {
        const float turn = (facing - HeadingTo(_goalPosition) - Detour()) * Engine::Mathf::DegToRad;
        wanted = {std::cos(turn), -std::sin(turn), 0};
    }
    const PlayerInput& last = Character->input->input;
    const Vector3 moved = Vector3::MoveTowards({last.speed, last.strafe, 0}, wanted, _inputSmooth * frameTime);
    PlayerInput input;
    input.speed = moved.x;
    input.strafe = moved.y;
    input.direction = Utils::AngleUtils::Normalize360(
        Engine::Mathf::MoveTowardsAngle(last.direction, facing, TurnSpeed() * frameTime));
    Character->input->ApplyInput(input);
    PlayerActionInput actions = ChooseEquipment(_context.attackTarget, true);
    actions.contextButton = WantsToUseContext();
    Character->input->ApplyActionInput(actions);
}

} // namespace Game::AI
