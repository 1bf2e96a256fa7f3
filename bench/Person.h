/*
 * Steers one battle character as a human would, by returning stick positions and button presses
 * from an input handler. Joining a battle stores it and subscribes to loot offers, which are
 * answered at once. The movement call looks the character up, renews the goal about every 400 ms,
 * picks a visible enemy and turns both into direction, speed and strafe. The button call reads the
 * character, enemy, flight time and remote distance that the movement call left in the fields, so
 * it relies on that call having run first.
 */
#pragma once

#include "Request.h"
#include "abilities/concrete/ChanceAbility.h"
#include "abilities/concrete/HeavyLifterAbility.h"
#include "abilities/concrete/MineAbility.h"
#include "abilities/concrete/RemoteControllableAbility.h"
#include "abilities/concrete/SelfAbilities.h"
#include "abilities/concrete/SetAndUseWeaponAbility.h"
#include "abilities/concrete/ShieldAbility.h"
#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/BattleUIHelper.h"
#include "battle/loot/LootBoxes.h"
#include "battle/points/ControlPoint.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/BattleRoyaleLoot.h"
#include "battle/royale/SafeZone.h"
#include "battle/zombies/ZombieLoot.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "bots/Grid.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/PickableItem.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/IInputHandler.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/RemoteControllable.h"
#include "characters/vehicles/RollingBall.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/AngleUtils.h"
#include "engine/physics/Physics.h"
#include "session/ClientManager.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/Explodable.h"
#include "weapons/missiles/AbstractMissile.h"

#include <array>
#include <cmath>

// The code below tests only for Idle and Good, so a Person made with None would move and act as a
// Newcomer does. Leaving such a character to a bot is up to the caller.
enum class Skill {
    None,     // a bot plays for him
    Idle,     // has put the device away
    Newcomer, // walks to what the mode is about, turns there to who comes near, and lets his gun fire
    Good      // turns to whom he sees, keeps moving, retreats when hurt and uses his abilities
};

// Plays as a person does, by the same input.
class Person : public Game::IInputHandler {
public:
    explicit Person(Skill skill) : _skill(skill) {}

    // In the place of the player at this device, or of another one, whom then the caller gives his input.
    void Join(Game::BattleManager& battle, const Game::BattleManager::Player* player = nullptr) {
        // Both pointers are borrowed and have to outlive their use here. The handler below
        // captures this, so the Person must also stay at its address for as long as the battle can
        // offer loot.
        _battle = &battle;
        _player = player;
        battle.BattleUIHelper().OnSelectLoot.Add([this](const Game::LootChoice& offer) {
            // Counts offers rather than items taken, so an empty offer counts too. Decide compares
            // this number with the boxes he wants before he gives up looting.
            ++_boxesOpened;
            if (const auto wanted =
                    std::ranges::max_element(offer.possibleLoot, {}, [this](const auto& id) { return Worth(id); });
                wanted != offer.possibleLoot.end())
                _battle->SelectLoot({*wanted});
        });
    }

    Game::PlayerInput GetPlayerInput() override {
        Game::PlayerInput input;
        // Looked up anew on each call, because the active avatar can change during a battle.
        // Before Join there is no battle, so this stays null and the input is returned untouched.
        _own = _player ? _player->ActiveAvatar() : _battle ? _battle->LocalCharacter() : nullptr;
        if (_skill == Skill::Idle || !_own || !_own->Health()->IsCapable())
            return input;
        if (const auto* remote = Remote()) {
            // Nearest is measured from the character himself, not from the thing he steers, and
            // walls don't matter.
            const Game::Character* target = NearestEnemy(1000, false);
            const Engine::Vector3& from = remote->DrivenObject()->WorldPosition();
            Engine::Vector3 way = target ? Place(*target) - from : Engine::Vector3();
            // Each metre of height above the first shortens the flat distance by 1.28. At height 6
            // with a target 10 m off, 10 - 1.28 * 5 leaves 3.6. Once the target is nearer than 6.4
            // m the value turns negative and the speed below goes backwards. At height 1 or lower
            // nothing is taken off.
            _remoteDistance = std::hypot(way.x, way.z) - 1.28f * std::max(0.0f, from.y - 1); // a drone fires ahead
            // A car has to drive round walls, so its heading follows the grid. The distance above
            // stays the straight one, so speed and trigger depend on the target and not on the
            // next corner.
            if (target && dynamic_cast<const Game::DrivenCar*>(remote->DrivenObject()))
                way = WayTo(from, Place(*target)) - from;
            input.direction = Engine::Quaternion::LookRotation({way.x, 0, way.z}).Yaw();
            input.speed = std::clamp(_remoteDistance, -1.0f, 1.0f);
            return input;
        }
        // Goal and waypoint are kept between decisions, so the path search doesn't run on each
        // call. Enemy and headings are worked out afresh below.
        if (IsDue(_nextDecision, 400)) {
            Decide();
            _waypoint = WayTo(Place(*_own), _goal);
        }
        // Stays null for a Newcomer, which rules out the flight, the duel and the ability presses
        // for him. He faces others only by way of _lookout.
        _enemy = _skill == Skill::Good ? NearestEnemy(45, true) : nullptr;
        // Flight starts when he is caught reloading with nothing to cover him. The IsFleeing test
        // keeps a running flight from being prolonged, and danger or something to use goes first.
        if (_enemy && _own->reload->sync.isReloading && !CanStay() && !IsFleeing() && !_isInDanger && !_wantsToUse &&
            !_own->CurrentControllable()) {
            _fleesUntil = Now() + 2000;
            // The spot is fixed for the whole flight, so he runs in one line away from it even if
            // the enemy moves or gets out of sight.
            _fleesFrom = Place(*_enemy);
        }
        const float way = Heading(_waypoint);
        input.direction = _enemy ? Heading(Place(*_enemy)) : way;
        // Speed is relative to the direction he faces, so 1 rolls straight at the enemy.
        if (_enemy && dynamic_cast<const Game::RollingBallControllable*>(_own->CurrentControllable())) {
            input.speed = 1; // over him
        } else if (IsFleeing()) {
            input.direction = Heading(_fleesFrom) + 180;
            input.speed = 1;
        } else if (_enemy && !_isInDanger && !(_wantsToUse && Distance(*_enemy) > 9)) {
            // The duel: he circles the enemy and changes sides every 800 ms. He doesn't get here
            // outside the zone, nor on his way to something usable while the enemy is more than 9
            // m away.
            if (IsDue(_nextTurn, 800))
                _side = -_side;
            const float distance = Distance(*_enemy);
            // With a reach of 20 this is 6 m, with 40 it would be 12 and is capped at 8.
            const float nearest = IsSmoking() ? 3 : std::min(8.0f, 0.3f * Reach());
            input.strafe = _side;
            // Reloading counts as being in reach, so that a missing aim target doesn't draw him
            // forward with an empty gun.
            const bool isInReach = _own->aim->sync.aimTarget || _own->reload->sync.isReloading;
            // The order matters: low health retreats at any distance. Otherwise, with nearest at
            // 6, he backs off below 6 m, holds from 6 to 9 and closes in beyond 9, or whenever he
            // has no aim target and isn't reloading.
            input.speed = HealthShare() < 0.4f                      ? -1
                          : !isInReach || distance > 1.5f * nearest ? 0.7f
                          : distance < nearest                      ? -0.5f
                                                                    : 0;
        } else if (Engine::Vector3::Distance(Place(*_own), _goal) > 1.5f && !IsResting()) {
            // Splits the way into forward and sideways parts, so he can walk to the waypoint while
            // facing an enemy. With the waypoint at 90 degrees and the enemy at 0, speed is 0 and
            // strafe is 1. Without an enemy the turn is 0 and he walks straight ahead.
            const float turn = (way - input.direction) * Engine::Mathf::DegToRad;
            input.speed = std::cos(turn);
            input.strafe = std::sin(turn);
        } else {
            // He has arrived or is resting, so he stands still and only turns.
            input.direction = Heading(_lookout);
        }
        return input;
    }

    Game::PlayerActionInput GetPlayerActionInput() override {
        Game::PlayerActionInput buttons;
        if (_skill == Skill::Idle || !_own || !_own->Health()->IsCapable())
            return buttons;
        const int now = Vexnet::NetworkEnviroment::Now().InMilliseconds();
        // True during the first 30 ms of each period of game time, so a button is tapped and let
        // go again. Nothing is remembered: calls more than 30 ms apart can miss a tap. A shift of
        // 250 in a period of 500 puts the second ability halfway between two taps of the first.
        const auto press = [now](int period, int shift = 0) {
            return (now + shift) % period < 30;
        };
        if (Remote()) {
            // Pressed within a metre of the striking point, the same stretch in which the movement
            // call slows down.
            buttons.firstAbilityButton = std::abs(_remoteDistance) < 1;
            return buttons;
        }
        // Stands before the skill check because a Newcomer opens boxes and helps team mates too.
        buttons.contextButton =
            _wantsToUse && !_own->CurrentControllable() && _own->controllable->sync.canEnter && press(300);
        if (_skill != Skill::Good)
            return buttons;
        buttons.firstAbilityButton = WantsToUse(_own->firstAbility->Ability(), press(500));
        buttons.secondAbilityButton = WantsToUse(_own->secondAbility->Ability(), press(500, 250));
        if (!_enemy)
            return buttons;
        buttons.dashButton = HealthShare() < 0.5f && press(700);
        return buttons;
    }

private:
    static constexpr int chimney = 9100; // an ability

    // While he steers something from afar.
    const Game::RemoteControllable* Remote() const {
        // The cast gives null both when he is in nothing and when he is in something else. Callers
        // may use DrivenObject without a further check.
        const auto* remote = dynamic_cast<const Game::RemoteControllable*>(_own->InsideControllable());
        return remote && remote->DrivenObject() ? remote : nullptr;
    }
    // Most abilities tell bots when they are worth a use, and he knows it as well. For the others he has rules of his
    // own, of which he thinks now and then.
    bool WantsToUse(const Game::AbstractAbility* ability, bool isThinking) {
        using namespace Game;
        // An empty slot wants nothing. The rules below go from particular ids to general kinds,
        // and the first match decides, so moving one can change what another ability does.
        if (!ability)
            return false;
        constexpr int scatterMines = 23, barrier = 30, jumpPad = 31, lifterField = 32, adrenaline = 34, hook = 35;
        // A flight starts with 2000 ms left, so this turns true after 300 ms. It ignores
        // isThinking and therefore holds the button until the flight ends.
        if (ability->Id().Value() == jumpPad)
            return IsFleeing() && _fleesUntil - Now() < 1700; // he has turned round, and runs onto it
        const auto* mines = dynamic_cast<const MineAbility*>(ability);
        const auto* charge = dynamic_cast<const ExplosivePacketAbility*>(ability);
        if (IsForEscape(*ability))
            return isThinking && _enemy && HealthShare() < 0.5f;
        if (ability->Id().Value() == barrier) // he fires over it, while much of what comes from afar hits it
            return isThinking && _enemy && Distance(*_enemy) > 7;
        if (ability->Id().Value() == scatterMines)
            return isThinking && NearestEnemy(14, false);
        // With an enemy in sight, these two go on to the general rules further down.
        if ((ability->Id().Value() == hook || ability->Id().Value() == lifterField) && !_enemy)
            return false; // he sees that a wall stands between them
        if (ability->Id().Value() == adrenaline)
            return isThinking && _enemy;
        if (ability->Id().Value() == chimney) // on his way to him
            return isThinking && _enemy && Distance(*_enemy) < 20;
        // Two steps: with an enemy within 25 m, even unseen, he picks up what the ability has
        // targeted. Once it is active, he presses again when the enemy is in sight and closer than
        // 18 m.
        if (const auto* lifter = dynamic_cast<const HeavyLifterAbility*>(ability)) // at hand before he meets somebody
            return isThinking &&
                   (lifter->syncData.isActive ? _enemy && Distance(*_enemy) < 18
                                              : lifter->gravityData.HasTarget() && NearestEnemy(25, false));
        // The ability decides for itself, and its answer isn't cut into taps. The rules below this
        // one all wait for isThinking.
        if (dynamic_cast<const ChanceAbility*>(ability))
            return ability->ShouldBeUsedByAI(*_own, _enemy);
        if (!isThinking)
            return false;
        if (dynamic_cast<const MedPackAbility*>(ability)) // which he puts away when somebody comes
            return ability->IsActive() ? _enemy != nullptr : !_enemy && HealthShare() < 0.7f;
        // While a packet lies there, the next press waits for an enemy within three quarters of
        // its blast: 3 m for a radius of 4. Returning here also keeps the rule for laying one out
        // of play.
        if (const AbstractMissile* packet = charge ? charge->LaidPacket() : nullptr)
            return HasEnemyAt(Place(*packet), 0.75f * packet->Explodable()->ExplosionRadius());
        if (charge) // for who stands close or comes round the corner
            return NearestEnemy(11, false);
        if (mines) // for who is about to come round the corner
            return !_enemy && NearestEnemy(15, false);
        if (dynamic_cast<const RemoteControllableAbility*>(ability)) // it takes time, so nobody may see him
            return !_enemy && NearestEnemy(30, false);
        if (dynamic_cast<const LimitedTimeWeaponSwitchAbility*>(ability)) {
            // Pressing while it is active goes back to the first gun. It is drawn only against an
            // enemy well within its reach, for example within 8 m if it reaches 10.
            if (ability->IsActive())
                return _own->reload->sync.isReloading; // the first one is at hand sooner
            return _enemy && _own->weapon->SecondaryWeapon() &&
                   Distance(*_enemy) < 0.8f * ReachOf(_own->weapon->SecondaryWeapon());
        }
        // The press toggles, so it is wanted whenever the shield's state and the sight of an enemy
        // disagree: to raise it when one appears and to drop it when he is gone.
        if (dynamic_cast<const ShieldAbility*>(ability)) // as long as somebody is in sight
            return ability->syncData.isActive != (_enemy != nullptr);
        const auto* gravitron = dynamic_cast<const GravitronAbility*>(ability);
        return _enemy && !ability->IsActive() && // some end by a second press
               Distance(*_enemy) < (gravitron ? gravitron->RangeDistanceMultiplier() : 20);
    }
    // It brings him away.
    static bool IsForEscape(const Game::AbstractAbility& ability) {
        constexpr int ids[] = {9, 18}; // Blink, Jetpack
        return std::ranges::count(ids, ability.Id().Value()) > 0;
    }
    // Another gun instead of the one that he reloads, or a shield before him.
    bool CanStay() const {
        // An active ability in either slot counts, and so does a weapon switch that is ready to
        // use. Empty slots are skipped.
        return std::ranges::any_of(std::array{_own->firstAbility, _own->secondAbility}, [this](const auto* slot) {
            const Game::AbstractAbility* ability = slot->Ability();
            return ability &&
                   (ability->IsActive() || ability->syncData.isActive ||
                    (dynamic_cast<const Game::LimitedTimeWeaponSwitchAbility*>(ability) && ability->CanUse(*_own)));
        });
    }
    // In metres.
    static float ReachOf(const Game::AbstractWeapon* gun) {
        // The first numerical property is taken as the reach, so the list must not be empty. No
        // gun gives 0, which makes the nearest duelling distance 0 as well.
        return gun ? gun->WeaponData->numericalProperties.front().valueMin : 0;
    }
    float Reach() const { return ReachOf(_own->weapon->ActiveWeapon()); }
    // A Chimney goes along with him.
    bool IsSmoking() const {
        const Game::AbstractAbility* ability = _own->firstAbility->Ability();
        // Only the first slot is looked at, and the effect is taken to last 15 seconds from the
        // last use. Without a last use there is none.
        return ability && ability->Id().Value() == chimney && ability->LastUseTime() &&
               Now() - ability->LastUseTime()->InMilliseconds() < 15000;
    }
    static int Now() { return Vexnet::NetworkEnviroment::Now().InMilliseconds(); }
    bool IsFleeing() const { return _fleesUntil > Now(); }
    // Out of sight, until he feels better.
    bool IsResting() const { return _skill == Skill::Good && HealthShare() < 0.5f && !_wantsToUse && !_isInDanger; }
    bool HasEnemyAt(const Engine::Vector3& place, float radius) const {
        return std::ranges::any_of(_battle->Characters(), [&](const Game::Character* other) {
            return other && other->Team() != _own->Team() && other->Health()->IsCapable() &&
                   Engine::Vector3::Distance(Place(*other), place) < radius;
        });
    }
    // Of something in a box: he looks for a gun first, and then for what makes him stronger.
    int Worth(const Game::UniversalLootId& id) const {
        using enum Game::Loot::LootType;
        const auto type = id.GetData()->Type();
        // A first primary weapon scores 3, a perk 2, a medpack 1 and anything else 0, further
        // primary weapons included. On a tie the earlier item in the offer wins.
        return type == PrimaryWeapon && !_own->weapon->PrimaryWeapon() ? 3 : type == Perk ? 2 : type == Medpack;
    }
    static const Engine::Vector3& Place(const Engine::Component& thing) { return thing.GetTransform().Position(); }
    static bool IsDue(int& next, int period) {
        const int now = Vexnet::NetworkEnviroment::Now().InMilliseconds();
        // The second test copes with a game clock that has jumped back, as next can't otherwise be
        // more than a period ahead. With next at 100400, now at 50 and a period of 400 it is due
        // at once instead of after 100 seconds.
        if (now < next && next - now <= period)
            return false;
        next = now + period;
        return true;
    }
    float Distance(const Engine::Component& thing) const {
        return Engine::Vector3::Distance(Place(*_own), Place(thing));
    }
    float Heading(const Engine::Vector3& place) const {
        const Engine::Vector3 way = place - Place(*_own);
        // Degrees from the z axis towards x: straight along z is 0, along x is 90.
        return Utils::AngleUtils::Normalize360(std::atan2(way.x, way.z) * Engine::Mathf::RadToDeg);
    }
    float HealthShare() const {
        return static_cast<float>(_own->Health()->GetValue()) / static_cast<float>(_own->Health()->GetMaxValue());
    }

    Engine::Vector3 WayTo(const Engine::Vector3& from, const Engine::Vector3& place) const {
        using Game::AI::Grid;
        Grid* grid = Grid::Instance(); // none in the training
        Grid::Node* start = grid ? grid->FindNode(from, Grid::SearchMode::Default) : nullptr;
        Grid::Node* goal = grid ? grid->FindNode(place, Grid::SearchMode::Any) : nullptr;
        Engine::Vector3 waypoint = place;
        // Gives the next point on the path. Without a grid, a node at either end or a path, he
        // heads straight for the place itself.
        return start && goal && grid->Path(start, goal, waypoint, _own->Team()) ? waypoint : place;
    }

    template <class Things, class Admits>
    auto* Nearest(const Things& things, Admits admits) const {
        // The type comes from the container's elements and begin() is never evaluated here, so an
        // empty container is fine and gives null. Null elements are skipped below.
        decltype(&**things.begin()) nearest = nullptr;
        for (const auto& thing : things)
            if (thing && admits(*thing) && (!nearest || Distance(*thing) < Distance(*nearest)))
                nearest = &*thing;
        return nearest;
    }
    template <class Thing, class Admits>
    const Thing* NearestInWorld(Admits admits) const {
        auto& world = Vexnet::NetworkEnviroment::World();
        // Asks whether the world has such components before the result of GetComponents is
        // dereferenced.
        return world.HasComponents<Thing>() ? Nearest(*world.GetComponents<Thing>(), admits) : nullptr;
    }
    Game::Character* NearestEnemy(float radius, bool inSight) const {
        return Nearest(_battle->Characters(), [&](const Game::Character& other) {
            constexpr Engine::Vector3 eyes{0, 1.5f, 0}, chest{0, 1.2f, 0};
            // The line of sight is tested last, so a ray is cast only for those who pass the
            // cheaper checks. It runs from eye height to chest height and ignores triggers.
            return other.Team() != _own->Team() && other.Health()->IsCapable() &&
                   other.battleLogic->sync.isActiveAvatar && Distance(other) < radius &&
                   (!inSight || !Engine::Physics::Linecast(Place(*_own) + eyes, Place(other) + chest,
                                                           {1, Engine::TriggerQuery::Ignore}));
        });
    }

    // Where to go now, and whether to use what is there.
    void Decide() {
        const auto isFree = [](const auto& box) {
            return box.Unlocked() && !box.HasSomeoneInside();
        };
        // What he wants to use takes precedence over the place to be. Both may stay null, which is
        // dealt with at the end.
        const Engine::Component* use = nullptr;
        const Engine::Component* place = nullptr;
        if (const auto* royale = dynamic_cast<const Game::BattleRoyaleGameLogic*>(_battle->GameLogic())) {
            const int enoughBoxes = Setting("BOXES", _skill == Skill::Good ? 8 : 2);
            const auto& zone = royale->SafeZone();
            _isInDanger = !zone.Contains(Place(*_own));
            // Boxes near the edge are left alone: with a radius of 50 only those within 40 m of
            // the centre count. Outside the zone he drops looting and makes for the centre.
            if (_boxesOpened < enoughBoxes && !_isInDanger)
                use = Nearest(royale->LootBoxes(), [&](const auto& box) {
                    return isFree(box) &&
                           Engine::Vector3::Distance(Place(box), Place(zone)) < 0.8f * zone.CurrentRadius();
                });
            place = &zone;
        } else if (const auto* zombies = dynamic_cast<const Game::ZombieModeGameLogic*>(_battle->GameLogic())) {
            use = Nearest(_battle->Characters(), [&](const Game::Character& other) {
                return &other != _own && other.Team() == _own->Team() && other.Health()->IsInjured;
            });
            // Injured team mates come before boxes, and boxes only count while no enemy is within
            // 100 m, seen or not.
            if (!use && !NearestEnemy(100, false))
                use = Nearest(zombies->LootBoxes(), isFree);
            place = zombies; // they fight in the middle
        } else {
            place = NearestInWorld<Game::ControlPoint>([](const auto& point) {
                return point.syncData.state != Game::AbstractActivationPoint::State::Inactive;
            });
            // A case he carries himself is passed over, or his goal would be his own position.
            if (!place)
                place = NearestInWorld<Game::PickableItem>([this](const auto& item) {
                    return item.Type() == Game::PickableItemType::MoneyCase && item.Carrier() != _own;
                });
        }
        _wantsToUse = use;
        // With nothing else to go for he hunts the nearest enemy. If there is none either, the
        // goal is where he stands, so he stays put.
        if (!use && !place)
            place = NearestEnemy(1000, false);
        _goal = use ? Place(*use) : place ? Place(*place) : Place(*_own);
        // Done for a Newcomer too, and it is how he comes to face an enemy. The place is taken at
        // the decision, so it can lag behind a moving one until the next.
        const Game::Character* threat = NearestEnemy(15, true);
        _lookout = threat ? Place(*threat) : _goal;
    }

    Skill _skill;
    Game::BattleManager* _battle = nullptr;
    const Game::BattleManager::Player* _player = nullptr;
    // Renewed at the start of each movement call. The private helpers use it without a check, so
    // they may run only after it was found not to be null.
    Game::Character* _own = nullptr;
    Game::Character* _enemy = nullptr; // in sight
    Engine::Vector3 _goal;
    Engine::Vector3 _waypoint;
    Engine::Vector3 _lookout; // where he looks once he is there
    bool _wantsToUse = false;
    bool _isInDanger = false; // outside the zone
    int _boxesOpened = 0;
    float _side = 1;
    float _remoteDistance = 0; // metres until what he steers can strike
    int _nextDecision = 0;     // game times
    int _nextTurn = 0;
    int _fleesUntil = 0;
    Engine::Vector3 _fleesFrom;
};
