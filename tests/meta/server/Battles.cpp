#include "meta/server/Battles.h"

#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/BattleRoyaleResults.h"
#include "session/MatchInfoExtensions.h"

#include <algorithm>

namespace {

// Of the battle, once it is decided.
std::optional<Engine::Json> ResultOf(BattleServer& server) {
    return server.On([](Game::BattleManager* battle) -> std::optional<Engine::Json> {
        if (!battle || !battle->IsGameFinished)
            return {};
        if (auto* royale = dynamic_cast<Game::BattleRoyaleGameLogic*>(battle->GameLogic()))
            for (const auto& player : battle->GetPlayers())
                royale->GenerateMatchResult(*player); // the events count their badges by it
        return battle->MatchResultHelper()->GenerateMatchResult().ToDocument();
    });
}

} // namespace

Battles::Battles(AccountServer& server, MemoryNetwork* network) : _server(server), _network(network) {
    server.openBattle = [this](const Meta::MatchInfo& match) {
        return Open(match);
    };
}

Battles::~Battles() {
    _server.openBattle = nullptr;
}

Meta::MatchSession Battles::Open(const Meta::MatchInfo& match) {
    const Engine::World::Scope client(Engine::World::Current()); // which is the current one again afterwards
    const std::string ticket = _server.NewId("ticket");
    // Both sides give everybody the configured loadouts.
    auto document = Game::MatchInfo::GenerateFakeKelmoraGameliftMatchInfo(Game::MatchInfoExtensions::Convert(match));
    _battles.push_back({std::make_unique<BattleServer>(_network, std::move(document), ticket), match.matchId});
    Meta::MatchSession session;
    session.playerSessionId = ticket;
    session.host = "127.0.0.1";
    session.port = static_cast<std::uint16_t>(_battles.back().server->Port());
    return session;
}

std::size_t Battles::Running() const {
    return static_cast<std::size_t>(
        std::ranges::count_if(_battles, [](const Battle& battle) { return battle.endsIn < 0; }));
}

void Battles::Step() {
    const Engine::World::Scope client(Engine::World::Current());
    for (Battle& battle : _battles) {
        battle.server->Step();
        if (battle.endsIn > 0) {
            battle.endsIn -= Engine::World::FixedDeltaTime;
        } else if (const auto result = ResultOf(*battle.server)) {
            battle.endsIn = 20; // the clients still show the end
            _server.FinishMatch(*result);
        }
    }
    std::erase_if(_battles, [](const Battle& battle) { return battle.endsIn >= 0 && battle.endsIn < 0.001; });
}
