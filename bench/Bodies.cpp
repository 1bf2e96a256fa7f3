// What becomes of people and cars that something else than their legs moves: who gets out of a car at a wall, is
// pressed by one, blinks, falls or stands below a lift. In thousands of places it asks whether somebody went through a
// wall, was thrown, fell to his death or can't walk away.
//
//   bench_Bodies                         every level and every way, 300 cases of each
//   bench_Bodies Terminal press 31 d5    only these ways there; a number is an ability, with d a dash
//   CASES=50 bench_Bodies                so many of each
//   SERVER=1 bench_Bodies                in matches as battle servers decide them
//   JOBS=2 bench_Bodies                  so many matches at once
//   SEED=24 bench_Bodies Terminal press  only that match, with all that moves there

#include "../tests/battle/TestMatch.h"
#include "Request.h"
#include "abilities/AbstractAbility.h"
#include "battle/AirDrop.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "bots/Grid.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/InputLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/IInputHandler.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/Vehicle.h"
#include "characters/vehicles/VehicleController.h"
#include "characters/vehicles/VehicleSeats.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/LevelData.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "session/WorldStateExtensions.h"
#include "weapons/missiles/AbstractMissile.h"

#include <cmath>
#include <cstdio>
#include <map>
#include <random>
#include <set>

namespace {

using namespace Game;
using Engine::Quaternion;
using Engine::Vector3;

const std::vector<std::string> allLevels{"Yard",         "Depot",      "HarborCase", "Terminal",
                                         "IslandRoyale", "Lighthouse", "Tutorial"};
// Deeds, then abilities and dashes that move somebody or set something down.
const std::vector<std::string> allWays{"bots", "walk", "fall", "revive", "drop",  "leave", "press", "enter",
                                       "lift", "9",    "10",   "15",     "18",    "20",    "21",    "22",
                                       "23",   "24",   "26",   "30",     "31",    "32",    "35",    "36",
                                       "37",   "38",   "39",   "d5",     "d9400", "d10",   "d19"};

// Masks with a bit for each layer: all of them, the first alone, or the first and the thirteenth.
// Triggers are ignored throughout, or people would be taken to cross walls that nobody can touch.
constexpr Engine::PhysicsFilter everything{~0u, Engine::TriggerQuery::Ignore};
constexpr Engine::PhysicsFilter level{1, Engine::TriggerQuery::Ignore};
constexpr Engine::PhysicsFilter levelAndBorder{1u | 1u << 12, Engine::TriggerQuery::Ignore};
// Lines between places are drawn at this height above the feet, so that a kerb or a step isn't
// taken for a wall.
constexpr Vector3 chest{0, 0.9f, 0};

// Tells a wall from what merely passes: things without a body count, and so do kinematic ones
// lighter than 40000, unless they are missiles. Whatever physics pushes about doesn't.
bool IsStill(const Engine::Collider& collider) {
    constexpr float train = 40000; // or tank, which may have come since
    const Engine::Rigidbody* body = collider.GetRigidbody();
    return !body || (body->isKinematic && body->mass < train && !body->GetComponent<AbstractMissile>());
}

// The first thing of the level between two points, if there is any.
std::optional<Engine::RaycastHit> HitBetween(const Vector3& from, const Vector3& to) {
    // Moving things among the hits are passed over, so that a wall behind a car is still found. No
    // more than eight hits are looked at.
    Engine::RaycastHit hits[8];
    auto* end = hits + Engine::Physics::RaycastAll(from, to - from, hits, Vector3::Distance(from, to), levelAndBorder);
    auto* found = std::find_if(hits, end, [](const auto& hit) { return IsStill(*hit.collider); });
    return found == end ? std::nullopt : std::optional(*found);
}
const Engine::Collider* Between(const Vector3& from, const Vector3& to) {
    const auto hit = HitBetween(from, to);
    return hit ? hit->collider : nullptr;
}
// Not if only a corner stands there, around which somebody was pushed.
bool IsBehind(const Engine::Collider& thing, const Vector3& from, const Vector3& to) {
    // Looks at the thing from both sides. Where the two hits are less than 0.6 m apart, the faces
    // decide: those of a thin wall look opposite ways, with a product of -1, and it counts; at a
    // square corner the product is 0, and he is excused.
    constexpr float corner = 0.6f;
    const auto there = HitBetween(from, to), back = HitBetween(to, from);
    return there && there->collider == &thing &&
           !(back && back->collider == &thing && Vector3::Distance(there->point, back->point) < corner &&
             Vector3::Dot(there->normal, back->normal) > -0.5f);
}

// What always stands at a point.
const Engine::Collider* WallAt(const Vector3& point) {
    // Stricter than IsStill: whatever has a body at all, even one that doesn't move, isn't a wall
    // here.
    constexpr float thin = 0.01f;
    Engine::Collider* found[8];
    auto* end = found + Engine::Physics::OverlapSphere(point, thin, found, levelAndBorder);
    auto* wall = std::find_if(found, end, [](const auto* collider) { return !collider->GetRigidbody(); });
    return wall == end ? nullptr : *wall;
}

// Puts the place on the ground. False where nobody can stand.
bool Settle(Vector3& place) {
    // Searches from 0.7 m above the place to 1.1 m below it, and refuses ground steeper than about
    // 45 degrees. The place is moved as soon as ground is found, even if the answer is then false,
    // so callers must not use it after a failure.
    const auto ground = Engine::Physics::Raycast(place + Vector3::Up() * 0.7f, -Vector3::Up(), 1.8f, level);
    if (!ground || ground->normal.y < 0.7f)
        return false;
    place = ground->point;
    // Two balls stand for a body from 0.26 to 1.76 m above the ground. The gap below keeps the
    // ground itself from counting; other people and cars do count.
    return !Engine::Physics::CheckSphere(place + Vector3::Up() * 0.62f, 0.36f, everything) &&
           !Engine::Physics::CheckSphere(place + Vector3::Up() * 1.4f, 0.36f, everything);
}

float Yaw(const Vector3& ahead) {
    // 0 is along z and 90 along x. Adding 360 before the remainder keeps the result from being
    // negative: for (-1, 0, 0) the angle of -90 becomes 270.
    return std::fmod(std::atan2(ahead.x, ahead.z) * Engine::Mathf::RadToDeg + 360, 360.0f);
}

std::string Text(const Vector3& place) {
    char text[64];
    std::snprintf(text, sizeof text, "(%.2f %.2f %.2f)", place.x, place.y, place.z);
    return text;
}

struct Person {
    // On his own feet: alive, not in a seat or at anything else that he controls, and not knocked
    // down. Not everybody has a fallLogic, hence the test.
    bool IsUp() const {
        return !it->Health()->IsDead && !it->CurrentControllable() && !(it->fallLogic && it->fallLogic->IsFell());
    }

    // Not owned, and not the same for the whole match: Calm and Bots put the player's new
    // character here after a revival.
    Character* it = nullptr;
    // Stays in force step after step until something changes it, unlike the buttons below.
    PlayerInput input;
    PlayerActionInput press; // once
    bool isCase = false;     // something is done to him, or by him
    bool wasDead = false;
    // Where he was at the last Forget, and where he was one step ago.
    Vector3 start, last;
    // The most that he has been above his start or the floor below him, whichever is higher.
    float rise = 0;
    Vector3 outside; // where he was before he went through something
    const Engine::Collider* behind = nullptr;
    Vector3 behindAt; // which may move on
    // 0 while no crossing waits to be judged.
    int checkAt = 0;  // the step
    int stepsInWall = 0;
};

// The player's own character is led by the battle itself.
struct Hand : IInputHandler {
    // Gives empty input as long as nobody is assigned, which is so while the match starts.
    PlayerInput GetPlayerInput() override { return person ? person->input : PlayerInput(); }
    PlayerActionInput GetPlayerActionInput() override {
        // Taking the buttons also clears them, so that one press acts once.
        return person ? std::exchange(person->press, {}) : PlayerActionInput();
    }
    Person* person = nullptr;
};

// Thrown by Run and caught by Play, so that a deed ends at once from however deep a call. What was
// counted until then stays in _outcome.
struct MatchIsOver {};

struct Outcome {
    int cases = 0;
    std::map<std::string, int> faults;
};

// One match, in which the same is done again and again to as many as there is room for.
class Trial {
public:
    // The seed drives both the match and the choices made here, so that a single trial can be
    // called up again by its number.
    Trial(const std::string& levelName, std::string way, int seed, bool isTraced)
        : _name(levelName + " " + way + " " + std::to_string(seed)), _way(std::move(way)), _isTraced(isTraced),
          _random(static_cast<unsigned>(seed)) {
        const bool isServer = Setting("SERVER", 0) != 0;
        std::optional<MatchInfo> document;
        if (isServer) {
            // Made only so that the levels can be looked up, and gone at the end of this block,
            // before the real match is built.
            const TestMatch before(static_cast<std::uint64_t>(seed));
            for (const LevelData* data : LevelsDataCollection::Instance().GetItems<LevelData>())
                if (data->sceneName == levelName)
                    document = MatchInfo::GenerateFakeMatchInfo(
                        data->LevelId(), {BattleManager::Player::CreateLocalPlayer(TeamId::SWAT, {})});
        }
        _match.emplace(static_cast<std::uint64_t>(seed), false, levelName);
        if (document)
            StartOnServer(*document);
        else
            ClientManager::Instance()->SetInputHandler(&_hand);
        // Without a start nobody is in _people, and PlayRounds then does nothing.
        if (!_match->Start())
            return;
        // Must be set before the first Run, which takes a missing battle for the end of the match.
        _battle = BattleManager::Instance();
        if (TutorialLogic* script = TutorialLogic::Current()) // it allows only what it teaches just now
            Engine::Destroy(script);
        Run(0.1f);
        for (const auto& player : _match->Battle().GetPlayers()) {
            player->aiControlled = false;
            if (Character* character = player->ActiveAvatar()) {
                character->weapon->SetCanUseWeapon(true); // nobody shoots
                // After this loop the list must not grow: the hand and the crews keep pointers
                // into it, and NameOf counts from its beginning.
                _people.emplace_back().it = character;
            }
        }
        // In a local match the first one gets his input through the hand. On a server nobody does,
        // and Free then gives everybody.
        if (!isServer && !_people.empty())
            _hand.person = &_people[0];
        for (Vehicle* car : Engine::Scenes::FindObjects<Vehicle>())
            if (car->GetSceneObject().GetComponentInChildren<DriverSeat>(true))
                _cars.push_back(car);
        // Comes last, because without a grid the search starts from where people stand.
        FindGround();
    }
    ~Trial() {
        if (_match)
            _match->world.Quit();
    }

    // Until there are so many cases, or the match ends.
    Outcome Play(int cases) {
        try {
            PlayRounds(cases);
        } catch (const MatchIsOver&) {
        }
        return _outcome;
    }

private:
    void FindGround() {
        // Only nodes that are active and can be reached are taken, so that nobody is put on a roof
        // with no way down and then called stuck.
        if (const AI::Grid* grid = AI::Grid::Instance()) {
            for (const AI::Grid::Node& node : grid->Nodes())
                if (node.isActive && node.isReachable)
                    _ground.push_back(node.position);
            return;
        }
        // No bots find their way there: what can be seen from where people begin.
        constexpr float far = 20;
        for (const Person& person : _people)
            for (float x = -far; x <= far; ++x)
                for (float z = -far; z <= far; ++z) {
                    // Tries 41 by 41 places a metre apart around each person. Settle shifts the
                    // height to the ground, and only then is it asked whether the place can be
                    // seen from the start.
                    const Vector3 start = person.it->WorldPosition();
                    Vector3 place = start + Vector3(x, 0, z);
                    if (Settle(place) && !Between(start + chest, place + chest))
                        _ground.push_back(place);
                }
    }

    void PlayRounds(int cases) {
        using Deed = void (Trial::*)();
        // Names of deeds lead to their methods. Whatever isn't among them is taken for the number
        // of an ability or a dash and goes to Use.
        static const std::map<std::string, Deed> deeds{
            {"walk", &Trial::Walk},   {"fall", &Trial::Fall},   {"revive", &Trial::Revive},
            {"drop", &Trial::Drop},   {"leave", &Trial::Leave}, {"press", &Trial::Press},
            {"enter", &Trial::Enter}, {"lift", &Trial::Lift},   {"bots", &Trial::Bots}};
        const auto found = deeds.find(_way);
        const Deed deed = found == deeds.end() ? &Trial::Use : found->second;
        constexpr int mostRounds = 12, roundsInVain = 3;
        // Ends with enough cases, after twelve rounds, or when the first four have brought none,
        // as on a level without cars. Bots ends it too, by emptying the list of people.
        for (int round = 0; round < mostRounds && _outcome.cases < cases && !_people.empty(); ++round) {
            for (Person& person : _people)
                Calm(person);
            // The same fault of the same person may be told again in the next round.
            _said.clear();
            (this->*deed)();
            if (_outcome.cases == 0 && round == roundsInVain)
                break;
        }
    }

    // Sets up by hand a battle that takes its players and level from the document. The wait comes
    // first because BattleManager must be there for everything after it, and the countdown of 0
    // saves waiting for the preparation.
    void StartOnServer(const MatchInfo& document) {
        Vexnet::NetworkEnviroment::Init(Vexnet::NetworkType::Server, Vexnet::NetworkConfig::Instance());
        _match->RunUntil([] { return BattleManager::Instance() != nullptr; }, 1);
        BattleManager& battle = _match->Battle();
        battle.SetLevelId(Data::LevelId(document.LevelId));
        battle.ProcessMapLoaded(document);
        Vexnet::WorldState& world = Vexnet::NetworkEnviroment::World();
        world.Init(false);
        battle.SpawnBattleObjects(document.BattlePlayers(), document);
        world.SetCountdownUntilPreparation(0);
        WorldStateExtensions::PrepareComponents(world);
        battle.StartBattle();
    }

    // Every choice draws from the same generator, so an added or moved call changes what all later
    // ones give for a seed.
    float Any(float from, float to) { return std::uniform_real_distribution<float>(from, to)(_random); }
    // From 0 to count - 1, and count must be at least 1. Any(4) > 0 is thus true three times in
    // four, and Any(2) half the time.
    int Any(int count) { return std::uniform_int_distribution<int>(0, count - 1)(_random); }
    template <class T>
    const T& Any(const std::vector<T>& all) {
        // The list must have something in it.
        return all[static_cast<std::size_t>(Any(static_cast<int>(all.size())))];
    }
    Vector3 AnyWay() { return Quaternion::Euler(0, Any(0.0f, 360.0f), 0) * Vector3::Forward(); }

    // Each fault of a person, or a thing, once in a round.
    void Say(const char* kind, const std::string& whose, const std::string& text) {
        // A fault that lasts many steps would otherwise be counted at each of them.
        if (!_said.insert(kind + whose).second)
            return;
        ++_outcome.faults[kind];
        std::printf("%s | %s | %.1f s: %s %s\n", _name.c_str(), kind, _match->world.clock.time, whose.c_str(),
                    text.c_str());
    }
    void Say(const char* kind, const Person& person, const std::string& text) { Say(kind, NameOf(person), text); }
    // The number is his index, so the person must be an element of _people itself and not a copy.
    std::string NameOf(const Person& person) const { return "p" + std::to_string(&person - _people.data()); }

    // Whole again, and ready for the next round.
    static void Calm(Person& person) {
        // A player may have got another character since the last round. If he has none just now,
        // the old one stays and the dead are left as they are.
        if (Character* avatar = person.it->Player->ActiveAvatar())
            person.it = avatar;
        person.isCase = false;
        person.input = {};
        person.press = {};
        // Far more than usual, so that a blow doesn't end the case before it can be judged.
        if (!person.it->Health()->IsDead)
            SetHealth(person, 60000);
    }
    // Most have 1100.
    static void SetHealth(const Person& person, int value) {
        person.it->Health()->SetMaxValue(value);
        person.it->Health()->ForceSetValue(value, {});
    }
    // Moves him without leaving a trace: old speed is stopped, both his wish and his character
    // look the new way, and Forget keeps the jump from being taken for a way through walls.
    static void Put(Person& person, const Vector3& place, const Vector3& ahead) {
        person.it->GetTransform().SetPositionAndRotation(place, Quaternion::Euler(0, Yaw(ahead), 0));
        person.it->PBController()->ForceStopMovement();
        person.input = {};
        person.input.direction = Yaw(ahead);
        person.it->input->SetDirection(Yaw(ahead));
        Forget(person);
    }
    static void Forget(Person& person) {
        person.start = person.last = person.it->WorldPosition();
        person.rise = 0;
        person.checkAt = 0;
        person.wasDead = person.it->Health()->IsDead;
    }

    // Only people who are already marked as a case keep others away, so each must be marked right
    // after he is put down, before the next place is sought.
    bool IsApart(const Vector3& place) const {
        constexpr float apart = 6;
        return std::ranges::none_of(_people, [&](const Person& person) {
            return person.isCase && Vector3::Distance(person.it->WorldPosition(), place) < apart;
        });
    }
    // Where somebody can stand beside a wall, away from all others.
    bool FindWall(Vector3& place, Vector3& toWall) {
        // Looks from random ground in random directions until an upright, still wall is within 6
        // m. After a false answer, place and toWall hold the remains of the last try.
        for (int tries = 0; tries < 300; ++tries) {
            toWall = AnyWay();
            const auto hit = Engine::Physics::Raycast(Any(_ground) + chest, toWall, 6, levelAndBorder);
            if (!hit || !IsStill(*hit->collider) || std::abs(hit->normal.y) > 0.3f)
                continue;
            // The ray may have met the wall at a slant; this turns toWall straight at it and
            // level. A face that passed the test above can't have a level part of zero.
            toWall = -Vector3(hit->normal.x, 0, hit->normal.z).Normalized();
            // Kept for Park and Enter, which need the point on the wall and not just the place
            // before it.
            _wall = hit->point;
            // The balls in Settle are 0.36 m wide from the middle, so 0.42 m is just clear of the
            // wall.
            place = hit->point - toWall * Any(0.42f, 0.9f);
            if (Settle(place) && IsApart(place))
                return true;
        }
        return false;
    }
    // Below or beside what moves or hangs; else anywhere.
    bool FindOpen(Vector3& place) {
        // Filled in about half of the calls; if it stays empty, any ground will do.
        std::vector<Vector3> movers;
        if (Any(2) == 0)
            for (const Engine::Rigidbody* body : Engine::Scenes::FindObjects<Engine::Rigidbody>())
                if (!body->GetComponent<Character>() && !body->GetComponent<AbstractMissile>())
                    movers.push_back(body->WorldPosition());
        for (int tries = 0; tries < 300; ++tries) {
            place = Any(_ground);
            if (!movers.empty()) {
                // Only the mover's x and z are used, with the height of some walkable ground,
                // since a lift may hang far above.
                const Vector3 near = Any(movers);
                place = Vector3(near.x, place.y, near.z) + AnyWay() * Any(0.5f, 4.0f);
            }
            if (Settle(place) && IsApart(place))
                return true;
        }
        return false;
    }
    // All but him whom the battle leads.
    std::span<Person> Free() { return std::span(_people).subspan(_hand.person ? 1 : 0); }
    // Everybody, or every second one, to a place of his own, most of them to walls.
    void Scatter(std::size_t each = 1) {
        // Three in four are sent to walls and look at them with up to 35 degrees to either side.
        // Who is down or finds no place stays where he is and isn't a case. With each at 2, the
        // odd ones are left for Use to place.
        const std::span<Person> all = Free();
        for (std::size_t i = 0; i < all.size(); i += each) {
            Vector3 place, ahead = AnyWay();
            if (!all[i].IsUp() || (Any(4) > 0 ? !FindWall(place, ahead) : !FindOpen(place)))
                continue;
            Put(all[i], place, Quaternion::Euler(0, Any(-35.0f, 35.0f), 0) * ahead);
            all[i].isCase = true;
        }
    }
    // Lets everybody settle unwatched, then takes where they stand as their start. From here
    // faults are recorded until Judge ends it.
    void Begin(float pause = 0.5f) {
        Run(pause);
        for (Person& person : _people)
            Forget(person);
        _isWatching = true;
    }

    void Run(float seconds) {
        // Rounded, so that a quotient just below a whole number doesn't lose a step: at 0.02 s a
        // step, 0.1 s are 5.
        for (int left = static_cast<int>(std::lround(seconds / Engine::World::FixedDeltaTime)); left > 0; --left) {
            for (Person& person : _people) {
                // The dead take no input, bots in a match of their own lead themselves, and the
                // one with the hand would get his twice.
                if (!_isLed || person.it->Health()->IsDead || &person == _hand.person)
                    continue;
                person.it->input->ApplyInput(person.input);
                person.it->input->ApplyActionInput(std::exchange(person.press, {}));
            }
            _match->Step();
            if (_match->result || !_battle) // the training begins anew by itself
                throw MatchIsOver();
            // Also counts steps that aren't watched, so it serves only to compare steps with each
            // other.
            ++_step;
            if (!_isWatching)
                continue;
            for (Person& person : _people)
                Watch(person);
            WatchThings();
        }
    }

    void Watch(Person& person) {
        const Character& it = *person.it;
        // For somebody upright this is simply his position. For somebody tipped over it is the
        // point below his chest.
        const Vector3 now = it.GetTransform().TransformPoint(chest) - chest; // a push tips him about his middle
        if (it.Health()->IsDead) {
            // Told once for each death, and only if it was physical and his own doing, which is
            // how a fall shows. A car's blow has another dealer.
            const ImpactDealer& dealer = it.Health()->LastImpactDealer;
            if (!std::exchange(person.wasDead, true) && dealer.damageType == DamageType::Physics &&
                dealer.character == &it)
                Say("fell to death", person, "at " + Text(now) + " from " + Text(person.start));
            return;
        }
        // Starting afresh keeps the way from the place of death to that of revival from looking
        // like a walk through walls.
        if (std::exchange(person.wasDead, false)) // he came back elsewhere
            return Forget(person);
        // Only when a single seed was asked for, and only for moves of more than 1 cm.
        if (_isTraced && person.isCase && Vector3::Distance(now, person.last) > 0.01f)
            std::printf("  %.3f %s %s%s\n", _match->world.clock.time, NameOf(person).c_str(), Text(now).c_str(),
                        it.CurrentControllable() ? (" in " + it.CurrentControllable()->GetSceneObject().name).c_str()
                        : person.IsUp()          ? ""
                                                 : " down");
        // Who blinks has no body.
        const bool hasBody = it.PBController()->IsEnabled() || !person.IsUp();
        // Compares his chest with where it was one step ago. While one crossing waits for
        // judgement no other is taken, so outside remains the place before the first.
        if (const auto* crossed =
                hasBody && person.checkAt == 0 ? Between(person.last + chest, now + chest) : nullptr) {
            person.outside = person.last;
            person.behind = crossed;
            person.behindAt = crossed->WorldPosition();
            // Judged only 40 steps later, because he may be pushed back out at once.
            person.checkAt = _step + 40;
        }
        if (person.checkAt > 0 && _step >= person.checkAt) {
            person.checkAt = 0;
            // Counts only if he is still near, the thing hasn't moved since and it still lies
            // between. A door or lift that passed over him, or somebody carried far off, drops out
            // here.
            if (Vector3::Distance(person.outside, now) < 4 && person.behind->WorldPosition() == person.behindAt &&
                IsBehind(*person.behind, person.outside + chest, now + chest))
                Say("through a wall", person,
                    person.behind->GetSceneObject().name + " from " + Text(person.outside) + " to " + Text(now));
        }
        constexpr int blink = 7; // steps in which nobody sees it
        const auto* wall = hasBody && person.IsUp() ? WallAt(now + chest) : nullptr;
        person.stepsInWall = wall ? person.stepsInWall + 1 : 0;
        // Equality tells it once for each stay, though the count goes on; the first step outside
        // sets it back to 0.
        if (person.stepsInWall == blink)
            Say("in a wall", person, wall->GetSceneObject().name + " at " + Text(now) + " from " + Text(person.start));
        if (it.PBController()->IsEnabled() && now.y > person.start.y + 1) {
            // Height is taken from the floor if that is above his start: who rode a lift from 0 to
            // 5 m and stands at 5.2 has risen 0.2 and not 5.2.
            const auto floor = Engine::Physics::Raycast(now + chest, -Vector3::Up(), 50, level); // maybe of a lift
            person.rise = std::max(person.rise, now.y - std::max(person.start.y, floor ? floor->point.y : 0));
        }
        if (now.y < _match->Battle().LowestHeigth() - 2)
            Say("below the level", person, Text(now) + " from " + Text(person.start));
        // Must come after the test for crossings, which needs the place from the step before.
        person.last = now;
    }
    // Whatever somebody sets down or sends off begins on his side of a wall. Cars stay in the level.
    void WatchThings() {
        const auto watch = [this](const Engine::Component& thing, const Character* maker) {
            // Things already known only get the new step number. A new one is checked once, in the
            // step in which it first appears, and only if somebody owns it.
            const auto [known, isNew] = _made.try_emplace(&thing, _step);
            known->second = _step;
            if (!maker || !isNew)
                return;
            // The line starts above its maker, at least 1 m up and no lower than the thing: for
            // one at 3 m over somebody at 0, both ends are at 3.15, and a fence thrown over
            // doesn't count.
            const Vector3 from = {maker->WorldPosition().x,
                                  std::max(maker->WorldPosition().y + 1, thing.WorldPosition().y + 0.15f),
                                  maker->WorldPosition().z},
                          place = thing.WorldPosition() + Vector3::Up() * 0.15f;
            const Vector3 to = Vector3::MoveTowards(place, from, 0.2f); // it may stick to the wall
            // Beyond 6 m it is no longer asked, and a thing's own collider isn't a wall before it.
            if (const auto* crossed = Vector3::Distance(from, to) < 6 ? Between(from, to) : nullptr;
                crossed && crossed->GetRigidbody() != thing.GetComponent<Engine::Rigidbody>())
                Say("thing behind a wall", thing.GetSceneObject().name,
                    "at " + Text(to) + " behind " + crossed->GetSceneObject().name + " from " + Text(from));
        };
        for (const AbstractMissile* missile : Engine::Scenes::FindObjects<AbstractMissile>())
            watch(*missile, missile->Owner());
        for (const DrivenObject* driven : Engine::Scenes::FindObjects<DrivenObject>())
            watch(*driven, driven->Owner());
        // Forgets what wasn't seen in this step, so that another thing later made at the same
        // address counts as new.
        std::erase_if(_made, [this](const auto& made) { return made.second != _step; });
        constexpr float aboveAll = 25;
        // The line runs 25 m up, above lower buildings, from ground where people walk to over the
        // car. Whatever still stands between them is taken for the edge of the level.
        for (const Vehicle* car : _cars)
            if (const Vector3 place = car->Controller().Rigidbody().GetTransform().TransformPoint(chest);
                place.y < _match->Battle().LowestHeigth() - 1 || place.y > 9 ||
                Between(_ground[0] + Vector3::Up() * aboveAll, place + Vector3::Up() * aboveAll))
                Say("car out of the level", car->GetSceneObject().name, "at " + Text(place));
    }

    // Somebody may push him.
    static bool IsCrowded(const Person& person) {
        // Excuses somebody from trembling when another living person is within 1 m.
        return std::ranges::any_of(BattleManager::Instance()->Characters(), [&](const Character* other) {
            return other != person.it && !other->Health()->IsDead &&
                   Vector3::Distance(other->WorldPosition(), person.it->WorldPosition()) < 1;
        });
    }

    // Once all has come to rest: nobody was thrown, trembles or can't walk away.
    void Judge(float mostRise) {
        // Three tests in turn: how high people rose, whether they keep moving on the spot, and
        // whether they can leave it. Only cases who are on their feet take part in the last two.
        // How much rise is allowed depends on the deed.
        struct Stand {
            Vector3 place;
            float path = 0;
        };
        std::map<Person*, Stand> waiting;
        for (Person& person : _people) {
            person.input = {};
            if (person.isCase && !person.it->Health()->IsDead && person.rise > mostRise)
                Say("thrown", person, std::to_string(person.rise) + " m up from " + Text(person.start));
            if (person.isCase && person.IsUp())
                waiting[&person].place = person.it->WorldPosition();
        }
        Run(0.3f);
        // Adds up his speed over 30 steps, which gives the path even where he comes back to the
        // same point.
        for (int i = 0; i < 30; ++i) {
            Run(Engine::World::FixedDeltaTime);
            for (auto& [person, stand] : waiting)
                stand.path += person->it->PBController()->Velocity().Magnitude() * Engine::World::FixedDeltaTime;
        }
        for (auto& [person, stand] : waiting) {
            const Vector3 now = person->it->WorldPosition();
            // A path of 0.6 m that ends 0.1 m away is trembling, since a third of it is 0.2; one
            // that ends 0.3 m away is a slide.
            if (stand.path > 0.4f && !IsCrowded(*person) && Vector3::Distance(stand.place, now) < stand.path / 3)
                Say("trembles", *person, std::to_string(stand.path) + " m at " + Text(now));
            stand.place = now;
        }
        const float first = Any(0.0f, 360.0f);
        // Nine turns of 80 degrees, which go round twice and so try nine different ways 40 degrees
        // apart.
        for (float turn = 0; turn < 720 && !waiting.empty(); turn += 80) {
            for (auto& [person, stand] : waiting) {
                person->input.direction = std::fmod(first + turn, 360.0f);
                person->input.speed = 1;
                // Who crouches gets up first, since the button switches and is pressed only in the
                // first turn.
                person->press.crouchButton = turn == 0 && person->it->movement->sync.isCrouching;
            }
            Run(0.7f);
            // Freed once he is 0.8 m from where the test began, however many turns it took. His
            // speed must be set to 0 as he leaves the list, or he would walk on while others are
            // tried.
            std::erase_if(waiting, [](const auto& entry) {
                const Vector3 way = entry.first->it->WorldPosition() - entry.second.place;
                const bool isGone = !entry.first->IsUp() || std::hypot(way.x, way.z) > 0.8f;
                entry.first->input.speed = isGone ? 0.0f : 1.0f;
                return isGone;
            });
        }
        for (auto& [person, stand] : waiting)
            Say("stuck", *person, "at " + Text(stand.place) + " from " + Text(person->start));
        // Until the next Begin people may be moved about without being reported.
        _isWatching = false;
    }
    void CountCases() { _outcome.cases += static_cast<int>(std::ranges::count_if(_people, &Person::isCase)); }

    // Walks three times in four and turns one time in three, so that most keep pushing the same
    // way for a while.
    void Wander(Person& person) {
        person.input.speed = Any(4) ? 1 : 0;
        if (Any(3) == 0)
            person.input.direction = Any(0.0f, 360.0f);
    }
    void Walk() {
        Scatter();
        CountCases();
        Begin();
        // Nearly 10 s in which everybody also crouches and dashes at random, often against the
        // wall he was put at.
        for (int i = 0; i < 16; ++i) {
            for (Person& person : Free()) {
                Wander(person);
                person.press.crouchButton = Any(3) == 0;
                person.press.dashButton = Any(4) == 0;
            }
            Run(0.6f);
        }
        Judge(8);
    }

    void Fall() {
        Scatter();
        CountCases();
        Begin();
        // Throws people mostly forwards, which for most is at a wall, but also up to 3 backwards.
        for (Person& person : Free())
            person.it->fallLogic->Fall(person.it->GetTransform().Forward() * Any(-3.0f, 12.0f) +
                                           Vector3::Up() * Any(0.0f, 6.0f),
                                       Any(0.5f, 3.0f));
        Run(6);
        Judge(7);
    }

    void Revive() {
        // Kills with a pistol's damage and then waits for the battle to bring them back by itself.
        for (Person& person : Free())
            person.it->Health()->ForceSetValue(0, {nullptr, DamageType::Pistol});
        Run(12);
        for (Person& person : _people) {
            Calm(person);
            person.it->weapon->SetCanUseWeapon(true);
            // Only who is back by now is a case; the one with the hand wasn't killed.
            person.isCase = !person.it->Health()->IsDead && &person != _hand.person;
        }
        CountCases();
        // No pause, since the place where the battle put them is what is tested.
        Begin(0);
        Judge(2);
    }

    void Drop() {
        AirDropLogic* drop = Engine::Scenes::FindObject<AirDropLogic>(true);
        // Such a level gives no cases, so the rounds soon end.
        if (!drop)
            return;
        Scatter();
        CountCases();
        Begin();
        for (const Person& person : Free()) {
            // Close above the head but not quite, so that the load may also land against his side.
            // The drops come one after another, 6 s apart, at where each stands by then.
            drop->Drop(person.it->WorldPosition() + Vector3{Any(-0.6f, 0.6f), Any(8.0f, 12.0f), Any(-0.6f, 0.6f)});
            Run(6);
        }
        Judge(3);
    }

    // Every second one uses an ability or a dash, mostly beside a wall; the others stand before them.
    void Use() {
        const bool isDash = _way[0] == 'd';
        // The flag is added as an offset and skips the letter: "d9400" gives 9400 and "31" gives
        // 31.
        const Data::AbilityId id(std::atoi(_way.c_str() + isDash));
        const std::span<Person> all = Free();
        Scatter(2);
        std::vector<Person*> users;
        for (std::size_t i = 0; i < all.size(); i += 2) {
            if (!all[i].isCase)
                continue;
            users.push_back(&all[i]);
            const Engine::Transform& user = all[i].it->GetTransform();
            Vector3 before =
                user.Position() + Quaternion::Euler(0, Any(-60.0f, 60.0f), 0) * user.Forward() * Any(0.9f, 5.0f);
            // The next in the list becomes his target if he is up and there is free ground for him
            // in plain sight, between 0.9 and 5 m ahead. If not, the user acts alone.
            if (i + 1 < all.size() && all[i + 1].IsUp() && Settle(before) &&
                !Between(user.Position() + chest, before + chest)) {
                Put(all[i + 1], before, -user.Forward());
                all[i + 1].isCase = true;
            }
            Equip(*all[i].it, id, isDash);
            all[i].it->weapon->SetCanUseWeapon(false);
        }
        Begin(0.6f);
        std::set<Person*> used;
        for (int i = 0; i < 56; ++i) {
            for (Person* user : users) {
                // Everybody begins at once, then tries again about once in 25 looks, or 2.5 s.
                if (i == 0 || Any(25) == 0)
                    (isDash ? user->press.dashButton : user->press.firstAbilityButton) = true;
                // A dash begins at a run straight ahead; otherwise the way changes only at every
                // seventh look.
                if (isDash && i == 0)
                    user->input.speed = 1;
                else if (i % 7 == 6)
                    Wander(*user);
                const AbstractAbility* ability = isDash ? user->it->dash->Ability() : user->it->firstAbility->Ability();
                // A running ability or its cooldown shows that it truly worked. Who was refused
                // throughout isn't counted as a case.
                if (ability && (ability->IsActive() || ability->syncData.useCooldown.hasCooldown))
                    used.insert(user);
            }
            Run(0.1f);
        }
        _outcome.cases += static_cast<int>(used.size());
        for (Person* user : users) {
            user->input.speed = 0;
            // Some abilities put the user at something that he controls; he must leave it before
            // Judge can make him walk.
            user->press.contextButton = user->it->CurrentControllable() != nullptr;
        }
        Run(4);
        Judge(8);
        for (const Person* user : users)
            user->it->weapon->SetCanUseWeapon(true);
    }
    // A dash has a slot of its own, which takes the id and starts anew. Abilities go into the
    // first slot, the one whose button Use presses.
    void Equip(Character& user, Data::AbilityId id, bool isDash) {
        if (isDash) {
            user.dash->SetAbilityId(id);
            user.dash->OnStart(_nextId);
            return;
        }
        CharacterSpawnData::Ability order;
        order.id = id;
        user.firstAbility->ReplaceAbility(AbstractAbility::Spawn(user, order, _nextId));
        if (AbstractAbility* ability = user.firstAbility->Ability())
            ability->IncUltimateProgress(1);
    }

    // The box is 1.78 m wide, 4.3 m long and reaches from 0.25 to 1.75 m above the place, so the
    // ground doesn't count. The car's own colliders are allowed, as it may already stand there.
    static bool HasRoom(const Vehicle& car, const Vector3& place, const Quaternion& turn) {
        Engine::Collider* found[32];
        auto* end = found + Engine::Physics::OverlapBox(place + turn * Vector3(0, 1, 0), {0.89f, 0.75f, 2.15f}, turn,
                                                        found, everything);
        return std::all_of(found, end, [&](const Engine::Collider* other) {
            return other->GetRigidbody() == &car.Controller().Rigidbody();
        });
    }
    // Wants flatter ground than people do, within about 14 degrees. The car isn't touched unless
    // there is room; then it is set 6 cm above the ground, without any speed left.
    static bool SetDown(Vehicle& car, const Vector3& place, float yaw) {
        const auto ground = Engine::Physics::Raycast(place + Vector3::Up() * 0.6f, -Vector3::Up(), 1.5f, level);
        const Quaternion turn = Quaternion::Euler(0, yaw, 0);
        if (!ground || ground->normal.y < 0.97f || !HasRoom(car, ground->point + Vector3::Up() * 0.06f, turn))
            return false;
        Engine::Rigidbody& body = car.Controller().Rigidbody();
        body.GetTransform().SetPositionAndRotation(ground->point + Vector3::Up() * 0.06f, turn);
        body.velocity = body.angularVelocity = {};
        return true;
    }
    // Along a wall, at the left or the right.
    bool Park(Vehicle& car, bool leftToWall, float gap) {
        // The car's middle goes half its width and the gap away from the wall. With the wall along
        // z and on the left, the yaw is 0 + 90: the car looks along x and its left side to z.
        constexpr float halfWidth = 0.9f;
        Vector3 place, toWall;
        for (int tries = 0; tries < 100 && FindWall(place, toWall); ++tries) {
            const Vector3 middle = _wall - toWall * (halfWidth + gap);
            if (SetDown(car, {middle.x, place.y, middle.z}, Yaw(toWall) + (leftToWall ? 90 : -90)))
                return true;
        }
        return false;
    }
    // Goes through the entrance that belongs to this very seat, and fails if there is none.
    static bool GetIn(Person& person, const Controllable& seat) {
        for (ControllableEntrance* entrance : seat.GetSceneObject().GetComponentsInChildren<ControllableEntrance>())
            if (entrance->Controllable() == &seat)
                return person.it->controllable->TryToEnterInControllable(*entrance, true);
        return false;
    }

    // Points to elements of _people and to cars of the level, and owns none of them.
    struct Crew {
        Vehicle* car;
        Person* driver;
        Person* other;
        bool isMoving = false;
    };
    // For each car a driver and another one, of his team or not.
    std::vector<Crew> Crews(bool onlyMates) {
        std::vector<Crew> crews;
        std::vector<Person*> free;
        for (Person& person : Free())
            if (!person.it->Health()->IsDead)
                free.push_back(&person);
        for (Vehicle* car : _cars) {
            if (!car->CanDrive() || free.empty())
                continue;
            car->Health().ForceSetValue(car->Health().GetMaxValue(), {});
            // Each driver is taken out of the list, so nobody serves two cars. If there is no
            // fitting second person, the car sits out this round, and so does he.
            Person* driver = free.back();
            free.pop_back();
            const bool isMate = onlyMates || Any(2) == 0;
            const auto other = std::ranges::find_if(
                free, [&](const Person* person) { return (person->it->Team() == driver->it->Team()) == isMate; });
            if (other == free.end())
                continue;
            // The other is copied before he is erased, since erasing moves what the iterator
            // points to.
            crews.push_back({car, driver, *other});
            free.erase(other);
        }
        return crews;
    }
    void Vacate(const std::vector<Crew>& crews) {
        // Asks both to get out. A driver who is still inside after 2.5 s is killed, so that the
        // car is free for the next round.
        for (const Crew& crew : crews)
            for (Person* person : {crew.driver, crew.other})
                person->press.contextButton = person->it->CurrentControllable() != nullptr;
        Run(2.5f);
        for (const Crew& crew : crews)
            if (crew.driver->it->CurrentControllable())
                crew.driver->it->Health()->ForceSetValue(0, {nullptr, DamageType::Pistol});
    }

    // Out of a car that stands at a wall, drives along it or was thrown over.
    void Leave() {
        std::vector<Crew> crews = Crews(true);
        // The test itself does the work: it parks the car, puts both people on its free side and
        // seats the driver. Crews with which any of this fails are dropped.
        std::erase_if(crews, [this](const Crew& crew) {
            const bool left = Any(2) == 0;
            if (!Park(*crew.car, left, Any(0.05f, 1.3f)))
                return true;
            const Engine::Transform& place = crew.car->Controller().Rigidbody().GetTransform();
            Put(*crew.driver, place.TransformPoint({left ? 1.6f : -1.6f, 0, -0.2f}), place.Forward());
            Put(*crew.other, place.TransformPoint({left ? 1.6f : -1.6f, 0, 1.1f}), place.Forward());
            Run(0.2f);
            return !GetIn(*crew.driver, *crew.car->GetSceneObject().GetComponentInChildren<DriverSeat>());
        });
        Run(1.5f);
        for (const Crew& crew : crews) {
            // In about half of the cars the second one gets in as well and is then the one who is
            // watched; else it is the driver.
            const bool hasPassenger =
                Any(2) == 0 && GetIn(*crew.other, *crew.car->GetSceneObject().GetComponentInChildren<PassengerSeat>());
            (hasPassenger ? crew.other : crew.driver)->isCase = true;
        }
        CountCases();
        Begin(1.5f);
        for (Crew& crew : crews) {
            Engine::Rigidbody& body = crew.car->Controller().Rigidbody();
            const Vector3 above = body.Position() + Vector3::Up() * 1.8f;
            const Quaternion over = body.Rotation() * Quaternion::Euler(0, 0, Any(2) ? 90.0f : 180.0f);
            // A third each for driving off, being turned onto the side or the roof, and standing
            // still. A car without room to be turned also stands.
            const int kind = Any(3);
            if (kind == 0) {
                crew.driver->input.direction = body.Rotation().Yaw();
                crew.driver->input.speed = 1;
                // The speed is given at once, as the short wait below leaves no time to gather it.
                body.velocity = body.GetTransform().Forward() * Any(6.0f, 16.0f);
            } else if (kind == 1 && HasRoom(*crew.car, above, over)) {
                body.GetTransform().SetPositionAndRotation(above, over);
            } else {
                continue;
            }
            crew.isMoving = true;
        }
        Run(Any(0.05f, 0.5f));
        for (int tries = 0; tries < 3; ++tries) { // until the car has come to rest
            // Pressed only by who is still inside, since outside the same button could take him
            // back in.
            for (Person& person : _people)
                person.press.contextButton = person.isCase && person.it->InsideControllable();
            Run(2);
        }
        for (const Crew& crew : crews) {
            // The line from the car to the leaver means something only if the car stood still;
            // otherwise he may have left it elsewhere.
            const Person& leaver = crew.other->isCase ? *crew.other : *crew.driver;
            const Vector3 from = crew.car->Controller().Rigidbody().Position() + chest,
                          to = leaver.it->WorldPosition() + chest;
            if (!leaver.it->Health()->IsDead && leaver.it->CurrentControllable())
                Say("still inside", leaver, "at " + Text(from));
            else if (!leaver.it->Health()->IsDead && !crew.isMoving && Between(from, to))
                Say("out through a wall", leaver, "from " + Text(from) + " to " + Text(to));
        }
        Judge(1.8f);
        Vacate(crews);
    }

    // A car comes at somebody who stands at a wall, or in the open.
    void Press() {
        std::vector<Crew> crews = Crews(false);
        std::erase_if(crews, [this](const Crew& crew) {
            Vector3 place, ahead = AnyWay();
            if (Any(4) > 0 ? !FindWall(place, ahead) : !FindOpen(place))
                return true;
            // The car starts 4 to 8 m back and up to 0.7 m to a side, so that it also hits with a
            // corner. For an ahead along z the sideways vector is along x.
            const Vector3 from = place - ahead * Any(4.0f, 8.0f) + Vector3(ahead.z, 0, -ahead.x) * Any(-0.7f, 0.7f);
            if (Between(from + chest, place + chest) || !SetDown(*crew.car, from, Yaw(ahead)))
                return true;
            Put(*crew.other, place, AnyWay());
            Put(*crew.driver, crew.car->Controller().Rigidbody().GetTransform().TransformPoint({-1.6f, 0, 0}), ahead);
            Run(0.3f);
            // The one before the car is the case, and only if there is somebody to drive it.
            crew.other->isCase = GetIn(*crew.driver, *crew.car->GetSceneObject().GetComponentInChildren<DriverSeat>());
            return !crew.other->isCase;
        });
        CountCases();
        Begin(1.5f);
        for (const Crew& crew : crews) {
            // What most people have, instead of the large amount from Calm, so that the blow can
            // kill as usual. Judge passes over who died of it.
            SetHealth(*crew.other, 1100);
            Engine::Rigidbody& car = crew.car->Controller().Rigidbody();
            crew.driver->input.direction = car.Rotation().Yaw();
            crew.driver->input.speed = Any(0.5f, 1.0f);
            car.velocity = car.GetTransform().Forward() * Any(0.0f, 15.0f);
        }
        Run(Any(1.0f, 3.0f));
        // Half of the drivers back away, the others just let go and leave the car where it is.
        for (const Crew& crew : crews)
            crew.driver->input.speed = Any(2) ? -1 : 0;
        Run(3.5f);
        Judge(1.5f);
        Vacate(crews);
    }

    // Somebody presses the button on the other side of something from a car.
    void Enter() {
        const std::span<Person> all = Free();
        std::size_t next = 0;
        for (Vehicle* car : _cars)
            for (int tries = 0; tries < 40 && car->CanDrive() && Park(*car, Any(2) == 0, Any(0.05f, 0.4f)); ++tries) {
                Person& person = all[next];
                const Vector3 middle = car->Controller().Rigidbody().Position();
                // Park has left the point on the wall in _wall, from which the side to stand on is
                // found.
                const Vector3 toWall = Vector3(_wall.x - middle.x, 0, _wall.z - middle.z).Normalized();
                Vector3 place = middle + Quaternion::Euler(0, Any(-40.0f, 40.0f), 0) * toWall * Any(1.4f, 3.2f);
                // Only a place with something between it and the car is of use; else the car is
                // parked elsewhere for another try.
                if (!Settle(place) || !Between(middle + chest, place + chest))
                    continue;
                Put(person, place, -toWall);
                person.isCase = true;
                Begin();
                person.press.contextButton = true;
                Run(1.5f);
                const Controllable* seat = person.it->CurrentControllable(); // maybe of another car
                // Getting in is no fault by itself, as long as the seat is on his side: he may
                // have found another car there.
                if (seat && Between(place + chest, seat->WorldPosition() + chest))
                    Say("in through a wall", person, "from " + Text(place) + " to " + Text(seat->WorldPosition()));
                ++next;
                break;
            }
        CountCases();
        Judge(1);
    }

    // People and cars where something heavy comes down or along.
    void Lift() {
        std::vector<const Engine::Rigidbody*> movers;
        // Found by the names of their scene objects. Without any of them the round has no cases.
        for (const Engine::Rigidbody* body : Engine::Scenes::FindObjects<Engine::Rigidbody>())
            if (const std::string& name = body->GetSceneObject().name;
                name == "Platform" || name == "Leaf" || name == "Train")
                movers.push_back(body);
        if (movers.empty())
            return;
        const auto below = [&] {
            const Engine::Rigidbody& mover = *Any(movers);
            // A train passes along a long stretch around z = 0, so places are spread 27 m to
            // either side; for the others they stay within 1.4 m of the thing.
            const float length = mover.GetSceneObject().name == "Train" ? 27.0f : 1.4f;
            const float middle = length > 2 ? 0 : mover.Position().z;
            return Vector3{mover.Position().x + Any(-1.6f, 1.6f), 0, middle + Any(-length, length)};
        };
        // A random wait, so that each round finds the movers at another point of their way.
        Run(Any(0.0f, 9.0f));
        for (Person& person : Free())
            for (int tries = 0; tries < 40 && !person.isCase; ++tries)
                if (Vector3 place = below(); Settle(place)) {
                    Put(person, place, AnyWay());
                    person.isCase = true;
                }
        CountCases();
        std::set<const Vehicle*> cars;
        for (Vehicle* car : _cars)
            for (int tries = 0; tries < 40 && !cars.contains(car); ++tries)
                if (SetDown(*car, below(), Any(0.0f, 360.0f)))
                    cars.insert(car);
        // Cars count as cases of their own here, as they can be pressed down too.
        _outcome.cases += static_cast<int>(cars.size());
        Begin();
        constexpr float deep = -0.7f;
        for (int i = 0; i < 240; ++i) {
            Run(0.1f);
            for (const Person& person : _people)
                if (person.isCase && person.IsUp() && person.it->WorldPosition().y < deep)
                    Say("pressed into the ground", person, "at " + Text(person.it->WorldPosition()));
            for (const Vehicle* car : cars)
                if (car->Controller().Rigidbody().Position().y < deep)
                    Say("car pressed into the ground", car->GetSceneObject().name,
                        "at " + Text(car->Controller().Rigidbody().Position()));
        }
        Judge(6);
    }

    // A match of bots, only watched.
    void Bots() {
        // Gives everybody back to the bots; _isLed below keeps Run from overruling what they
        // decide.
        for (const auto& player : _match->Battle().GetPlayers())
            player->aiControlled = true;
        for (Person& person : _people) {
            person.it->weapon->SetCanUseWeapon(false);
            SetHealth(person, 1100); // or all would meet, and stay
            person.isCase = true;
        }
        CountCases();
        _isLed = false;
        Begin(0);
        struct Stand {
            Vector3 place;
            double since;
        };
        std::map<Person*, Stand> stands;
        const double start = _match->world.clock.time;
        // Looks ten times a second for 240 s of the match.
        for (double now = start; now < start + 240; now = _match->world.clock.time) {
            Run(0.1f);
            for (Person& person : _people) {
                // After a revival he may have another character, whose way must not be joined to
                // that of the old one.
                if (Character* avatar = person.it->Player->ActiveAvatar(); avatar && avatar != person.it) {
                    person.it = avatar;
                    Forget(person);
                }
                const PlayerInput& wish = person.it->input->input;
                const Vector3 place = person.it->WorldPosition();
                Stand& stand = stands.try_emplace(&person, Stand{place, now}).first->second;
                // The clock starts again whenever he is down, hardly wants to move, or has got 0.4
                // m away. Only 5 s of wanting without getting anywhere are a fault.
                if (!person.IsUp() || std::hypot(wish.speed, wish.strafe) < 0.5f ||
                    Vector3::Distance(place, stand.place) > 0.4f)
                    stand = {place, now};
                else if (now > stand.since + 5) {
                    // His wish is relative to where he looks, so it is turned into the level's
                    // directions to find what stops him. The cast begins 0.3 m behind him to meet
                    // also what he touches.
                    const Vector3 way = Quaternion::Euler(0, wish.direction, 0) * Vector3(wish.strafe, 0, wish.speed);
                    const auto ahead =
                        Engine::Physics::SphereCast(place + chest - way * 0.3f, 0.2f, way, 1.2f, everything);
                    Say("walks on the spot", person,
                        "at " + Text(place) + " against " +
                            (ahead ? ahead->collider->GetSceneObject().name : "nothing"));
                }
            }
        }
        // Leaves nobody for another round, so one watched match is all that a seed gives.
        _people.clear();
    }

    // Stands before the match so that it is destroyed after it, as the client keeps its address.
    Hand _hand;
    std::optional<TestMatch> _match;
    Engine::Ref<BattleManager> _battle;
    std::string _name, _way;
    bool _isTraced;
    std::mt19937 _random;
    bool _isWatching = false, _isLed = true;
    std::vector<Person> _people;
    std::vector<Vehicle*> _cars;
    std::vector<Vector3> _ground;                  // where bots can walk
    std::map<const Engine::Component*, int> _made; // the step in which each was last there
    std::set<std::string> _said;
    Vector3 _wall; // the last one that was found
    int _step = 0;
    int _nextId = 1500;
    Outcome _outcome;
};

// Goes through seeds from 1 until there are enough cases, 200 at most, and asks each trial only
// for what is still lacking. With SEED set it is that one alone, and traced.
void Measure(const std::string& levelName, const std::string& way, int cases) {
    Outcome sum;
    const int only = Setting("SEED", 0), last = only ? only : 200;
    for (int seed = only ? only : 1; sum.cases < cases && seed <= last; ++seed) {
        const Outcome outcome = Trial(levelName, way, seed, only != 0).Play(cases - sum.cases);
        sum.cases += outcome.cases;
        for (const auto& [kind, count] : outcome.faults)
            sum.faults[kind] += count;
        // If the first seed finds nothing to try, others won't be asked.
        if (sum.cases == 0)
            break;
    }
    if (sum.cases == 0)
        return; // such things aren't there
    std::string line = "SUM " + levelName + " " + way + ": " + std::to_string(sum.cases);
    for (const auto& [kind, count] : sum.faults)
        line += ", " + kind + " " + std::to_string(count);
    std::puts(line.c_str());
}

} // namespace

int main(int argc, char** argv) {
    std::vector<std::pair<std::string, std::string>> parts;
    // The first word is a level and the rest are ways; what isn't given stands for all. Each pair
    // is then measured on its own.
    for (const std::string& levelName : argc > 1 ? std::vector<std::string>{argv[1]} : allLevels)
        for (const std::string& way : argc > 2 ? std::vector<std::string>(argv + 2, argv + argc) : allWays)
            parts.emplace_back(levelName, way);
    DoAtOnce(parts, [](const auto& part) { Measure(part.first, part.second, Setting("CASES", 300)); });
}
