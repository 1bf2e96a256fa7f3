// How the shipped modes play, as a Markdown table for whoever changes their numbers: each level with bots alone, then
// with one among them who has put the device away, a newcomer, and a good player.
//
//   bench_Modes Yard HarborControl:1     only these, the second one during event 1
//   MATCHES=40 bench_Modes               so many matches of each kind, instead of 12
//   RATING=3000 bench_Modes              everybody plays as well as the best
//   BOTS_ONLY=1 bench_Modes              without people
//   BOXES=0 bench_Modes IslandRoyale     people open so many boxes there
//   JOBS=2 bench_Modes                   so many matches at once

#include "../tests/battle/TestMatch.h"
#include "Person.h"
#include "Request.h"
#include "battle/BattleHistory.h"
#include "battle/LogEntries.h"
#include "battle/rules/FFAGameLogic.h"
#include "characters/weapon/AimLogic.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "engine/json/FieldsJson.h"

#include <array>
#include <cstdio>
#include <map>
#include <set>

namespace {

using namespace Game;

// One match to play. The skill also says later to which column of the table the result belongs.
struct Order {
    Skill skill;
    int seed;
};

// What is kept of a match. Sent from one process to another, so it holds no pointers.
struct Outcome {
    // Results come back in the order in which the processes finish, so each carries its order
    // along; Row sorts them by its skill.
    Order order;
    MissionType mission;
    int length, set; // seconds
    TeamId winners;
    bool isWon;
    int place;  // where everybody fights alone
    int floors; // of zombies
    // The higher and the lower score of the two teams, whichever team had it; the points from the
    // case are those of both teams together.
    int score, otherScore, caseScore;
    int kills, killsOfPerson;
    int deaths, soonDeaths; // within three seconds of coming back
    float ground;           // share of it on which somebody was
    float standing;         // share of the time without an enemy to aim at
    float boxes;            // share of those that were opened
    float disputed;         // share of the time with attackers in a point
    bool isPointTaken;
};

// Who came back a moment ago doesn't want to die at once.
void CountDeaths(Outcome& outcome) {
    // Times in the log are milliseconds. Somebody who came back at 10000 and is killed at 12999
    // died soon, at 13000 no longer.
    constexpr int soon = 3000;
    // Holds the latest return of each player, as a new one overwrites the last. One pass is enough
    // while the log has a return before the death that follows it.
    std::map<std::string, int> returns; // game times
    for (const BattleHistory::Entry& entry : BattleManager::Instance()->History()->log) {
        if (const auto* spawn = dynamic_cast<const LogEntry::SpawnLogEntry*>(entry.get()))
            returns[spawn->playerId] = spawn->time;
        const auto* kill = dynamic_cast<const LogEntry::KillLogEntry*>(entry.get());
        if (!kill)
            continue;
        const auto found = returns.find(kill->targetId);
        if (found == returns.end())
            continue;
        ++outcome.deaths;
        outcome.soonDeaths += kill->time - found->second < soon;
    }
}

// Where people were and what they did, looked at now and then.
class Observer {
public:
    // Squares with a reachable node are the whole against which the visited ones are measured. The
    // grid must be there already, so Play makes the observer after the start.
    explicit Observer(BattleManager& battle) : _battle(battle) {
        for (const AI::Grid::Node& node : AI::Grid::Instance()->Nodes())
            if (node.isReachable)
                _ground.insert(SquareOf(node.position));
    }
    // One look counts every capable hero once and the moment itself once. So standing about is a
    // share of all heroes' looks, and a disputed point a share of the moments.
    void Look() {
        for (const auto& player : _battle.GetPlayers()) {
            const Character* character = player->ActiveAvatar();
            if (!character || !character->Health()->IsCapable())
                continue;
            const PlayerInput& input = character->input->input;
            ++_looks;
            // Somebody stands about who hardly moves, has no target and sits in nothing. The limit
            // of 0.1 lets a very faint input pass as standing.
            _standing += std::hypot(input.speed, input.strafe) < 0.1f && !character->aim->sync.aimTarget &&
                         !character->CurrentControllable();
            if (const auto square = SquareOf(character->GetTransform().Position()); _ground.contains(square))
                _visited.insert(square);
        }
        ++_moments;
        auto& world = Vexnet::NetworkEnviroment::World();
        if (world.HasComponents<ControlPoint>())
            _disputed += std::ranges::any_of(*world.GetComponents<ControlPoint>(),
                                             [](const auto& point) { return point && point->AttackersInside() > 0; });
    }
    void Tell(Outcome& outcome) const {
        const auto share = [](auto part, auto whole) {
            return static_cast<float>(part) / static_cast<float>(whole);
        };
        outcome.ground = share(_visited.size(), _ground.size());
        // Without a single look this divides by 1 and gives 0, instead of a value that would spoil
        // the mean of the whole row.
        outcome.standing = share(_standing, std::max(1, _looks));
        outcome.disputed = share(_disputed, std::max(1, _moments));
    }

private:
    using Square = std::pair<int, int>;
    // Height plays no part, so floors above one another share a square. It rounds down and not
    // towards zero: x = -1 falls into square -1 and x = 1 into 0, where a bare cast would put both
    // into 0.
    static Square SquareOf(const Engine::Vector3& place) {
        constexpr float size = 4;
        return {static_cast<int>(std::floor(place.x / size)), static_cast<int>(std::floor(place.z / size))};
    }

    BattleManager& _battle;
    std::set<Square> _ground, _visited;
    int _looks = 0, _standing = 0, _moments = 0, _disputed = 0;
};

Outcome Play(const std::string& row, const Order& order) {
    const std::size_t colon = row.find(':');
    // Without a colon its position is npos, and the cut gives the whole row as the level's name.
    // "HarborCase:1" gives HarborCase, and the 1 goes into the config below.
    TestMatch match(static_cast<std::uint64_t>(order.seed) * 7919, order.skill == Skill::None, row.substr(0, colon));
    if (colon != std::string::npos)
        Engine::FromJson(Engine::Json::Parse("{\"_offlineMatchEventId\": " + row.substr(colon + 1) + "}"),
                         GameplayConfig::Instance());
    Person person(order.skill);
    if (order.skill != Skill::None)
        ClientManager::Instance()->SetInputHandler(&person);
    match.Start();
    BattleManager& battle = match.Battle();
    person.Join(battle);
    // He has to be found before the flag changes below, which makes him one more bot when bots
    // play alone.
    const auto own = std::ranges::find_if(battle.GetPlayers(), [](const auto& player) { return !player->isBot; });
    const auto player = *own;
    player->isBot = order.skill == Skill::None; // nobody is spared
    for (const auto& one : battle.GetPlayers())
        one->rating = Setting("RATING", 0);

    // What isn't named here begins at zero and stays so if the match brings no result in time, or
    // if its mode has nothing of the kind.
    Outcome outcome{.order = order, .mission = battle.MissionType(), .set = battle.GameLogic()->GameDuration()};
    Observer observer(battle);
    constexpr double tooLong = 1200, pause = 0.3;
    const double end = match.world.clock.time + tooLong;
    // By the match's own clock, about 1200 seconds at most. A run stops at the result or after 0.3
    // seconds for another look. Once the game is finished nobody is looked at, so that waiting for
    // the result doesn't count as standing about.
    while (!match.result && match.world.clock.time < end) {
        match.RunUntil([&] { return match.result.has_value(); }, pause);
        if (!battle.IsGameFinished)
            observer.Look();
    }
    // Told before the result is asked for, so a match that ran out of time still brings its
    // ground, deaths and boxes.
    observer.Tell(outcome);
    CountDeaths(outcome);
    if (const auto* royale = dynamic_cast<const BattleRoyaleGameLogic*>(battle.GameLogic()))
        outcome.boxes = 1 - royale->LootBoxesLeftRatio();
    if (!match.result)
        return outcome;
    const MatchResultsData& result = *match.result;
    outcome.length = result.MatchTime;
    outcome.winners = result.Winners;
    outcome.isWon = result.Winners == player->teamId;
    outcome.floors = result.CompletedWaves;
    // The smaller comes first: 30 for the gang and 42 for the other side give 30 as the other
    // score and 42 as the score. Who won is told by the winners alone.
    std::tie(outcome.otherScore, outcome.score) = std::minmax(result.GangScore, result.SwatScore);
    for (const PlayerResultData& other : result.Rounds[0].Players) {
        for (const auto& life : other.Lifes) {
            outcome.caseScore += life.MoneyCaseScore;
            outcome.isPointTaken |= life.ControlPointCapturesCount > 0;
        }
        outcome.kills += other.AllKills();
        if (other.PlayerId == player->id) {
            outcome.place = other.Position;
            outcome.killsOfPerson = other.AllKills();
        }
    }
    if (const auto* rules = dynamic_cast<const FFAGameLogic*>(battle.GameLogic()))
        outcome.place = rules->GetPlace(player->teamId);
    return outcome;
}

// Each process plays every so manieth match.
std::vector<Outcome> PlayAll(const std::string& row, const std::vector<Order>& orders, std::size_t jobs) {
    std::array<int, 2> pipe{};
    if (::pipe(pipe.data()) != 0)
        std::abort();
    for (std::size_t job = 0; job < jobs; ++job) {
        if (::fork() != 0)
            continue;
        // With 48 orders and 4 jobs the first process plays 0, 4, 8 up to 44, the second 1, 5, 9
        // up to 45. The skills follow one another in the orders, so each process gets some of
        // every kind.
        for (std::size_t i = job; i < orders.size(); i += jobs) {
            const Outcome outcome = Play(row, orders[i]);
            // Small enough for a pipe to take in one piece, so outcomes of several processes don't
            // mix. The plain bytes are valid on the other side, as both are copies of one program.
            if (::write(pipe[1], &outcome, sizeof outcome) != sizeof outcome)
                break;
        }
        ::_exit(0);
    }
    ::close(pipe[1]);
    std::vector<Outcome> outcomes;
    // The end comes when the last process has closed its side. The parent had to close its own
    // above, or this would wait forever. Matches of a process that died early are simply lacking.
    for (Outcome outcome; ::read(pipe[0], &outcome, sizeof outcome) == sizeof outcome;)
        outcomes.push_back(outcome);
    ::close(pipe[0]);
    return outcomes;
}

// Takes a member or a function alike, and a flag counts as 0 or 1, so the mean of flags is a
// share. No matches give 0.
template <class Value>
double Mean(const std::vector<Outcome>& matches, Value value) {
    double sum = 0;
    for (const Outcome& match : matches)
        sum += static_cast<double>(std::invoke(value, match));
    return sum / static_cast<double>(std::max<std::size_t>(1, matches.size()));
}

template <class Value>
int Percent(const std::vector<Outcome>& matches, Value value) {
    return static_cast<int>(std::lround(100 * Mean(matches, value)));
}

bool IsEachForHimself(const Outcome& match) {
    return match.place > 0;
}

// What a match was about.
std::string Decision(const std::vector<Outcome>& matches) {
    switch (matches[0].mission) {
    case MissionType::Deathmatch:
        // Points from the case are of both teams, so they are measured against both scores: a mean
        // of 30 with scores of 60 and 40 gives "30 % of the points from the case, 60 : 40".
        return Engine::Format("{0} % of the points from the case, {1} : {2}",
                              std::lround(100 * Mean(matches, &Outcome::caseScore) /
                                          (Mean(matches, &Outcome::score) + Mean(matches, &Outcome::otherScore))),
                              std::lround(Mean(matches, &Outcome::score)),
                              std::lround(Mean(matches, &Outcome::otherScore)));
    case MissionType::Control:
        return Engine::Format("points taken in {0} %, attackers in one {1} % of the time",
                              Percent(matches, &Outcome::isPointTaken), Percent(matches, &Outcome::disputed));
    case MissionType::ZombieMode:
        return Engine::Format("{0:0.0} floors, won by {1} %", Mean(matches, &Outcome::floors),
                              Percent(matches, &Outcome::isWon));
    case MissionType::BattleRoyale:
        return Engine::Format("{0} % of the boxes opened", Percent(matches, &Outcome::boxes));
    default:
        return IsEachForHimself(matches[0]) ? "kills"
                                            : Engine::Format("{0} : {1}", std::lround(Mean(matches, &Outcome::score)),
                                                             std::lround(Mean(matches, &Outcome::otherScore)));
    }
}

// How a person fared, with his kills in a match.
std::string Success(const std::vector<Outcome>& matches) {
    if (matches.empty())
        return {};
    const std::string success = matches[0].mission == MissionType::ZombieMode
                                    ? Engine::Format("{0:0.0} floors, {1} %", Mean(matches, &Outcome::floors),
                                                     Percent(matches, &Outcome::isWon))
                                : IsEachForHimself(matches[0])
                                    ? Engine::Format("place {0:0.0}", Mean(matches, &Outcome::place))
                                    : Engine::Format("{0} %", Percent(matches, &Outcome::isWon));
    return Engine::Format("{0} ({1:0.0})", success, Mean(matches, &Outcome::killsOfPerson));
}

using Cell = std::pair<const char*, std::string>; // with its title

std::vector<Cell> Row(const std::string& name, const std::vector<Outcome>& all) {
    const auto of = [&all](Skill skill) {
        std::vector<Outcome> some = all;
        std::erase_if(some, [skill](const Outcome& match) { return match.order.skill != skill; });
        return some;
    };
    const std::vector<Outcome> bots = of(Skill::None);
    const auto mean = [&bots](auto value) {
        return Mean(bots, value);
    };
    const auto round = [](double value) {
        return std::to_string(std::lround(value));
    };
    const auto percent = [&round](double share) {
        return round(100 * share) + " %";
    };
    const auto [shortest, longest] = std::ranges::minmax(bots, {}, &Outcome::length);
    const bool hasTeams = !IsEachForHimself(bots[0]) && bots[0].mission != MissionType::ZombieMode;
    // Ratios are taken of the means and not match by match, so long matches weigh more: 40 kills
    // in 300 seconds on average are 8 a minute. With less than one death a match, the share of
    // soon ones is taken of 1.
    return {
        {"Level", name},
        {"Seconds (set)", Engine::Format("{0}, {1}-{2} ({3})", round(mean(&Outcome::length)), shortest.length,
                                         longest.length, bots[0].set)},
        {"Kills a minute", round(60 * mean(&Outcome::kills) / mean(&Outcome::length))},
        {"Gang wins",
         hasTeams ? percent(mean([](const Outcome& match) { return match.winners == TeamId::GANG; })) : ""},
        {"Of deaths within 3 s of coming back",
         percent(mean(&Outcome::soonDeaths) / std::max(1.0, mean(&Outcome::deaths)))},
        {"Ground used", percent(mean(&Outcome::ground))},
        {"Stand about", percent(mean(&Outcome::standing))},
        {"What decides", Decision(bots)},
        {"Idle wins (kills)", Success(of(Skill::Idle))},
        {"Newcomer", Success(of(Skill::Newcomer))},
        {"Good player", Success(of(Skill::Good))},
    };
}

// The same cells serve for titles, rule and values; the text picks which. Written out at once,
// because a level may take long and its row should be seen when it's done.
template <class Text>
void PrintLine(const std::vector<Cell>& cells, Text text) {
    std::string line = "|";
    for (const Cell& cell : cells)
        line += Engine::Format(" {0} |", std::invoke(text, cell));
    std::puts(line.c_str());
    std::fflush(stdout);
}

} // namespace

int main(int count, char** arguments) {
    std::vector<std::string> rows(arguments + 1, arguments + count);
    if (rows.empty())
        rows = {"Yard",        "Depot",           "Terminal",         "HarborControl",
                "HarborPoint", "HarborCase",      "IslandFreeForAll", "IslandRoyale",
                "Lighthouse",  "HarborControl:1", "HarborCase:1"};
    std::vector<Order> orders;
    for (const Skill skill : {Skill::None, Skill::Idle, Skill::Newcomer, Skill::Good})
        for (int seed = 1; seed <= Setting("MATCHES", 12); ++seed)
            if (skill == Skill::None || !Setting("BOTS_ONLY", 0))
                orders.push_back({skill, seed});
    const auto jobs = static_cast<std::size_t>(Jobs());
    for (const std::string& row : rows) {
        const std::vector<Cell> cells = Row(row, PlayAll(row, orders, jobs));
        // Titles come with the cells, so the head can be printed only once the first row has been
        // played.
        if (&row == &rows.front()) {
            PrintLine(cells, &Cell::first);
            PrintLine(cells, [](const Cell&) { return "---"; });
        }
        PrintLine(cells, &Cell::second);
    }
}
