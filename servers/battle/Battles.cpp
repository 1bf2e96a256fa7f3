/*
 * Runs the matches that the meta server arranges, one BattleServer for each, and carries their
 * results back. The constructor puts Open into the account server's openBattle; from there a match
 * becomes an entry of _battles, and the caller gets a session with its secret and port. StepNext
 * then moves one battle per call, and the private Step asks that battle whether it is decided,
 * forsaken or still going on, and tells the meta server. The helpers look into a battle within
 * BattleServer::On, in its own world, and bring out copies, so that the account server is called
 * outside of that world.
 */
#include "servers/battle/Battles.h"

#include "battle/BattlePlayer.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/BattleRoyaleResults.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/Health.h"
#include "config/patch/DataUpdateManager.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "servers/meta/operations/Matchmaking.h"
#include "servers/meta/operations/Zombies.h"
#include "session/GameServerConfig.h"
#include "session/MatchInfoExtensions.h"

#include <algorithm>
#include <map>
#include <optional>
#include <string>
#include <utility>

namespace {

// Whoever hasn't been heard of for so long has left the match to a bot. Who leaves is told this time beforehand.
bool HasLeft(const Game::BattleManager::Player& player) {
    constexpr float longest = 30; // seconds
    // A bot sends no input of its own from a device, so the time of its last input says nothing
    // about it.
    return !player.isBot && HasPassed(player.lastInputTime, longest);
}

// With what the document has no room for: the places on the island, and who has left.
Engine::Json ResultSoFar(Game::BattleManager& battle) {
    const Game::MatchResultsData result = battle.MatchResultHelper()->GenerateMatchResult();
    Engine::Json document = result.ToDocument();
    Engine::Json& places = document.Set("places", Engine::Json::Object());
    // at throws if the result has no round at all; during a step, StepNext catches that and ends
    // this battle alone.
    for (const Game::PlayerResultData& player : result.Rounds.at(0).Players)
        places.Set(player.PlayerId, player.Position);
    Engine::Json& left = document.Set("left", Engine::Json::Object());
    for (const auto& player : battle.GetPlayers())
        left.Set(player->id, HasLeft(*player));
    return document;
}

// Of the battle, once it is decided.
std::optional<Engine::Json> ResultOf(BattleServer& server) {
    return server.On([](Game::BattleManager* battle) -> std::optional<Engine::Json> {
        if (!battle || !battle->IsGameFinished)
            return {};
        // For any other mode the cast gives null, and the result is made without this step.
        if (auto* royale = dynamic_cast<Game::BattleRoyaleGameLogic*>(battle->GameLogic()))
            for (const auto& player : battle->GetPlayers())
                royale->GenerateMatchResult(*player); // the events count their badges by it
        return ResultSoFar(*battle);
    });
}

// On the island nobody waits for the others. Tells who is out now, with the result so far. What he had thrown before
// may still hit somebody, while his device shows him who it was.
template <class Tell>
void TellWhoIsOut(BattleServer& server, std::set<std::string>& gone, Tell tell) {
    constexpr float lastThrow = 5; // seconds
    // Gathered in the battle's world and told after the call has returned, since tell goes on into
    // the account server.
    std::map<std::string, Engine::Json> results;
    server.On([&](Game::BattleManager* battle) {
        auto* royale = battle ? dynamic_cast<Game::BattleRoyaleGameLogic*>(battle->GameLogic()) : nullptr;
        if (!royale)
            return;
        Game::BattleRoyaleGameLogic::Result place;
        for (const auto& player : battle->GetPlayers()) {
            const Game::Character* avatar = player->isBot ? nullptr : player->ActiveAvatar();
            // The insertion comes last, so a player is marked as told once everything else holds.
            // Who has been dead for 3 of the 5 seconds is passed over without a mark and looked at
            // again in the next step; after 6 seconds he is inserted and told, and from then on
            // the insertion fails and he is skipped.
            if (!avatar || !avatar->Health()->IsDead || !player->LastDeathTime ||
                !HasPassed(*player->LastDeathTime, lastThrow) || !royale->TryGetPlayerResult(player->id, place) ||
                !gone.insert(player->id).second)
                continue;
            royale->GenerateMatchResult(*player);
            results[player->id] = ResultSoFar(*battle);
        }
    });
    for (const auto& [player, result] : results)
        tell(player, result);
}

// For whom a bot plays now. Whoever comes back in time is paid all the same.
std::set<std::string> WhoIsAway(BattleServer& server) {
    std::set<std::string> away;
    server.On([&](Game::BattleManager* battle) {
        if (battle)
            for (const auto& player : battle->GetPlayers())
                if (HasLeft(*player) || (player->LastDisconnectTime && !player->HasLine()))
                    away.insert(player->id);
    });
    return away;
}

// Seconds. In their first matches people don't know the modes and heroes yet.
int CountdownFor(AccountServer& server, const Game::MatchInfo& match) {
    constexpr std::uint32_t firstMatches = 6; // by then they have seen each mode
    constexpr int forNewcomers = 12;          // clients don't wait for much longer
    // One newcomer is enough to slow the start for everybody: with players of 5 and 40 matches it
    // takes 12 seconds, with 6 and 40 the configured time. Bots and players whom the server
    // doesn't know don't count as newcomers.
    const bool isForNewcomers = std::ranges::any_of(match.Players, [&](const Game::PlayerData& player) {
        const ServedPlayer* known = player.IsBot ? nullptr : server.Find(player.PlayerId);
        return known && known->MatchesPlayed() < firstMatches;
    });
    return isForNewcomers ? forNewcomers
                          : static_cast<int>(Game::GameServerConfig::Instance().gameliftGameStartCountdownDuration);
}

} // namespace

Battles::Battles(AccountServer& server, std::function<void()> useNetwork)
    : _server(server), _useNetwork(std::move(useNetwork)) {
    // The call holds this object's address, which is why the destructor takes it back. Both ends
    // need the account server to be alive.
    server.openBattle = [this](const Meta::MatchInfo& match) {
        return Open(match);
    };
}

Battles::~Battles() {
    _server.openBattle = nullptr;
}

Meta::MatchSession Battles::Open(const Meta::MatchInfo& match) {
    // The battle server checks the tickets with this secret, and the session takes the same one
    // back to the meta server.
    const std::string secret = Engine::NewGuid();
    Game::MatchInfo document = Game::MatchInfoExtensions::ToPlayed(match);
    for (Game::PlayerData& player : document.Players) // badges for what goes on from match to match
        if (const ServedPlayer* known = _server.Find(player.PlayerId))
            for (const ServedProgress::BadgeCounter& counter : known->progress.badgeCounters)
                player.PatchCounters.push_back({counter.id, counter.value});
    // Before the document is moved into the battle server below.
    const int countdown = CountdownFor(_server, document);
    // A deque leaves its elements in place when one is added at the end, so a reference to another
    // battle that is being stepped stays valid.
    Battle& battle = _battles.emplace_back();
    const auto prepare = [this] {
        Engine::Random::Rules().Seed(_server.random.Next()); // or each match would go like the one before
        if (_useNetwork)
            _useNetwork();
        if (!_server.configuration.data.empty())
            Game::DataUpdateManager::dataPatch().ApplyPatch(_server.configuration.data);
    };
    battle.server = std::make_unique<BattleServer>(std::move(document), secret, prepare);
    battle.server->obeysCheats = _server.isForTests;
    if (givesTimeToRead)
        battle.server->countdown = countdown;
    battle.matchId = match.matchId;
    Meta::MatchSession session;
    session.playerSessionId = secret;
    session.host = "127.0.0.1";
    session.port = static_cast<std::uint16_t>(_battles.back().server->Port());
    return session;
}

std::size_t Battles::Running() const {
    // Decided battles stay in the list while the clients show the end, so its size would be too
    // much.
    return static_cast<std::size_t>(
        std::ranges::count_if(_battles, [](const Battle& battle) { return !battle.isOver; }));
}

void Battles::EndZombies() {
    for (Battle& battle : _battles) {
        // A battle doesn't know its type, so the match is looked up by its id; one that the meta
        // server has dropped already is left alone.
        const bool isOfZombies = std::ranges::any_of(_server.Matches(), [&](const ServedMatch& match) {
            return match.info.matchId == battle.matchId && match.info.matchType == Meta::MatchType::Zombie;
        });
        if (battle.isOver || !isOfZombies)
            continue;
        battle.isOver = true;
        battle.server->On([](Game::BattleManager* running) {
            if (running && running->IsGameStarted)
                running->FinishBattle(Game::TeamId::ZOMBIE);
        });
        // Where the battle hadn't started and isn't finished, there is no result and nothing is
        // reported.
        if (const auto result = ResultOf(*battle.server))
            _server.FinishMatch(*result);
    }
}

void Battles::Step(Battle& battle) {
    battle.server->Step();
    if (battle.server->IsRunning())
        Zombies::UsePasses(_server, battle.matchId, battle.hadPass);
    // A decided battle just counts down its remaining seconds, so its result goes to the meta
    // server once.
    if (battle.isOver) {
        battle.endsIn -= Engine::World::FixedDeltaTime;
    } else if (const auto result = ResultOf(*battle.server)) {
        battle.isOver = true;
        _server.FinishMatch(*result);
    } else if (battle.server->IsForsaken()) {
        // Nobody is there to see an end, so StepNext removes it right after this step without the
        // 20 seconds.
        battle.endsIn = 0;
        Matchmaking::CallOff(_server, battle.matchId);
    } else {
        TellWhoIsOut(*battle.server, battle.gone, [this](const std::string& player, const Engine::Json& result) {
            _server.FinishMatch(result, player);
        });
        Matchmaking::SetLeft(_server, battle.matchId, WhoIsAway(*battle.server));
    }
}

void Battles::Step() {
    // If StepNext has been called in between, this finishes the round that it began.
    while (!StepNext()) {
    }
}

bool Battles::StepNext() {
    // After an erasure _next stays, as the following battle has moved into that place. Of three
    // battles where the second ends, the first call makes _next 1, the second erases and leaves it
    // at 1, and the third handles the former third one, reaches the new size 2, sets _next to 0
    // and returns true. With no battles the round is over at once.
    if (_next < _battles.size()) {
        Battle& battle = _battles[_next];
        try {
            Step(battle);
        } catch (const std::exception& fault) { // ends this one alone
            Engine::Log::Error("A battle can't go on: {0}", fault.what());
            battle.server->DropPlayers();
            battle.endsIn = 0;
            // No result will come any more, so the meta server drops the match as well.
            std::erase_if(_server.Matches(),
                          [&](const ServedMatch& match) { return match.info.matchId == battle.matchId; });
        }
        if (battle.endsIn <= 0)
            _battles.erase(_battles.begin() + static_cast<std::ptrdiff_t>(_next));
        else
            ++_next;
    }
    if (_next < _battles.size())
        return false;
    _next = 0;
    return true;
}
