#include "bots/SurvivorBehaviour.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/zombies/ZombieLoot.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/RandomUtils.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Game::AI {

using Engine::Vector3;

REFLECT(SurvivorBehaviour, AbstractBehaviour, FIELD(_safeDistance), FIELD(_helpDistance), FIELD(_bearableEnemies),
        FIELD(_helpHealth), FIELD(_stepLength), FIELD(_strollRadius))

void SurvivorBehaviour::UpdateLogic() {
    if (Character->Health()->IsInjured) // waits where a friend finds him
        return Character->input->ApplyInput({.direction = Character->input->Direction()});
    if (!Character->Health()->IsCapable())
        return;
    if (Character->CurrentControllable())
        return Character->input->ApplyActionInput({.contextButton = WantsToGetOut()});
    const Surroundings around = LookAround();
    _enemy = around.nearestEnemy;
    const Vector3& place = Character->WorldPosition();
    PlayerActionInput actions = ChooseEquipment(around.nearestEnemy, false);
    actions.switchWeapon |= around.nearestEnemy && IsOtherWeaponBetter();
    if (around.fallenFriend && DaresToHelp(around)) {
        const Vector3& fallen = around.fallenFriend->WorldPosition();
        Move(fallen, fallen);
        const CharacterLogic::ControllableLogic& entrances = *Character->controllable;
        actions.contextButton = entrances.HasEntranceToControllableOfType<HelpingCharacterContollable>() &&
                                !entrances.HasEntranceToControllableOfType<ZombieMode::ZombieLootBox>();
    } else if (!around.nearestEnemy) {
        const AbstractBox* box = FindBox();
        const Vector3 goal = box ? box->WorldPosition() : Stroll();
        Move(goal, goal == place ? place + Character->GetTransform().Forward() : goal);
        actions.contextButton = box && Character->controllable->sync.canEnter;
    } else {
        const bool isSafe = around.enemyDistance > _safeDistance;
        Move(isSafe ? place : FindSafePlace(), around.nearestEnemy->WorldPosition());
    }
    Character->input->ApplyActionInput(actions);
}

bool SurvivorBehaviour::IsOtherWeaponBetter() const {
    const CharacterLogic::WeaponLogic& weapons = *Character->weapon;
    const AbstractWeapon *inHand = weapons.ActiveWeapon(), *other = weapons.InactiveWeapon();
    if (!inHand || !other || weapons.IsChangingWeapon() || other->IsManualShooting() || other->syncData.ammoAmount <= 0)
        return false;
    return inHand->syncData.ammoAmount == 0 || (weapons.sync.isSecondaryWeaponSelected && other->HasFullClip());
}

bool SurvivorBehaviour::DaresToHelp(const Surroundings& around) const {
    const bool isStrong = CharacterExtensions::HealthNormalized(Character) >= _helpHealth;
    return around.closeEnemies <= (isStrong ? _bearableEnemies : 0);
}

SurvivorBehaviour::Surroundings SurvivorBehaviour::LookAround() const {
    Surroundings around{.enemyDistance = std::numeric_limits<float>::infinity()};
    float nearest = std::numeric_limits<float>::infinity(), friendDistance = nearest;
    const TeamId team = Character->Team();
    for (Game::Character* other : BattleManager::Instance()->Characters()) {
        const float distance = FlatDistance(other->WorldPosition(), Character->WorldPosition());
        if (other->Team() != team) {
            if (!CharacterExtensions::IsValidTarget(other))
                continue;
            around.closeEnemies += distance <= _helpDistance;
            // Between two who are as near he doesn't turn to and fro.
            constexpr float known = 0.7f;
            if (const float asNearAs = other == _enemy ? distance * known : distance; asNearAs < nearest) {
                around.nearestEnemy = other;
                around.enemyDistance = distance;
                nearest = asNearAs;
            }
        } else if (other->Health()->IsInjured && distance < friendDistance) {
            around.fallenFriend = other;
            friendDistance = distance;
        }
    }
    return around;
}

const AbstractBox* SurvivorBehaviour::FindBox() const {
    if (Character->Player->isBot)
        return nullptr;
    const auto* rules = dynamic_cast<const ZombieModeGameLogic*>(BattleManager::Instance()->GameLogic());
    std::vector<const AbstractBox*> open;
    for (const AbstractBox* box : rules ? rules->LootBoxes() : std::vector<ZombieMode::ZombieLootBox*>())
        if (box->Unlocked() && !box->HasSomeoneInside())
            open.push_back(box);
    const auto players = std::ranges::count_if(BattleManager::Instance()->GetPlayers(),
                                               [](const auto& player) { return !player->aiControlled; });
    return std::ssize(open) > players ? open.back() : nullptr;
}

Vector3 SurvivorBehaviour::Stroll() {
    constexpr float shortestPause = 1, longestPause = 3; // seconds
    Grid& grid = *Grid::Instance();
    if (const GameTime now = Vexnet::NetworkEnviroment::Now(); now >= _nextStroll) {
        _nextStroll = now + GameTime::Seconds(Utils::RandomUtils::Next(shortestPause, longestPause));
        _strollGoal = grid.RandomNodeInRadius(Grid::NodePositionType::Any, Vector3(), 0, _strollRadius);
    }
    const Vector3& place = Character->WorldPosition();
    Grid::Node* start = grid.FindNode(place, Grid::SearchMode::Default);
    Vector3 waypoint;
    if (start == _strollGoal || !grid.Path(start, _strollGoal, waypoint, Character->Team()))
        return place;
    return place + (waypoint - place).Normalized() * _stepLength;
}

Vector3 SurvivorBehaviour::FindSafePlace() const {
    constexpr int directions = 8;
    const Vector3& place = Character->WorldPosition();
    const auto nearness = [this](const Vector3& point) {
        float sum = 0;
        for (const Game::Character* enemy : *BattleManager::Instance()->GetEnemies(Character->Team()))
            sum += 1 / std::max(0.1f, FlatDistance(point, enemy->WorldPosition()));
        return sum;
    };
    Vector3 best = place;
    float least = nearness(place);
    for (int i = 0; i < directions; ++i) {
        const Vector3 way = Engine::Quaternion::Euler(0, 360.0f / directions * static_cast<float>(i), 0) *
                            (Vector3::Forward() * _stepLength);
        const Grid::Node* node = Grid::Instance()->FindNode(place + way, Grid::SearchMode::Any);
        // Beyond the edge the nearest square is another one.
        if (!node || FlatDistance(node->position, place + way) > Grid::Instance()->GridSize())
            continue;
        if (const float value = nearness(place + way); value < least) {
            least = value;
            best = place + way;
        }
    }
    return best;
}

void SurvivorBehaviour::Move(const Vector3& goal, const Vector3& lookAt) const {
    constexpr float closeEnough = 1;
    const Vector3& place = Character->WorldPosition();
    PlayerInput input;
    input.direction = HeadingTo(lookAt);
    if (FlatDistance(goal, place) > closeEnough) {
        const Vector3 way = Engine::Quaternion::Euler(0, -input.direction, 0) * (NextStepTo(goal) - place);
        const float length = std::hypot(way.x, way.z);
        input.speed = way.z / length;
        input.strafe = way.x / length;
    }
    Character->input->ApplyInput(input);
}

} // namespace Game::AI
