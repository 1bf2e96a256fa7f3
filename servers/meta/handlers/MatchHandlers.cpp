#include "content/battle/LevelData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "servers/meta/data/Names.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Matchmaking.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/Results.h"
#include "servers/meta/operations/Squads.h"

#include <algorithm>
#include <string>
#include <vector>

using namespace Meta;
using Game::LevelData;

namespace {

// Whoever has left a match may be done with it, at the price of a defeat. One that has just been found he is only late
// to stop, except for the zombies, where it costs nothing before they come.
bool GiveUp(ServedPlayer& player) {
    constexpr double late = 2; // seconds that his wish may take to come here
    ServedMatch* match = player.server.MatchOf(player);
    if (!match || (match->info.matchType != MatchType::Zombie && player.server.Now() - match->openedAt < late))
        return false;
    match->done.insert(player.account.playerId);
    const std::vector<ServedPlayer*> squad = player.server.SquadOf(player);
    const auto isPlaying = [&](const ServedPlayer* mate) {
        return !mate->isInhabitant && mate->IsOnline() && match->Has(mate->account.playerId) &&
               !match->left.contains(mate->account.playerId);
    };
    if (std::ranges::none_of(squad, isPlaying)) // his friends from the town come along
        for (const ServedPlayer* mate : squad)
            if (mate->isInhabitant)
                match->done.insert(mate->account.playerId);
    if (match->info.matchType == MatchType::Rating)
        Progress::LoseLeftMatch(player);
    player.server.Tell(player);
    player.server.Push(player, MatchmakingFailedEvent()); // there is no match for him any more
    Squads::TellMates(player);
    return true;
}

} // namespace

void AddMatchHandlers(RequestServer& server) {
    server.On<StartMatchmakingRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        response.body = Matchmaking::Search(player, request);
        if (player.search) {
            player.busyUntil = 0; // he is back from what he played alone
            Squads::TellMates(player);
        }
    });
    server.On<StopMatchmakingRequest>([](ServedPlayer& player, const auto&, auto& response) {
        if (!player.search) {
            if (player.server.MatchOf(player) && !GiveUp(player)) // it may just have ended
                response.result = StopMatchmakingRequest::ResponseType::AlreadyMatched;
            return;
        }
        Matchmaking::StopSearch(player);
    });
    server.On<SpectateMatchRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        response.result = SpectateMatchRequest::ResponseType::MatchNotReady;
        player.watchedCode = request.secret;
        player.watchesSince = player.server.Now();
        for (const ServedMatch& match : player.server.Matches())
            if (!match.info.secret.empty() && match.info.secret == Names::CodeOf(request.secret)) {
                player.watchedCode.clear();
                response.result = SpectateMatchRequest::ResponseType::MatchFound;
                response.matchInfo = match.info;
                response.matchSession = match.SessionFor(player);
            }
    });
    server.On<UpdateRegionPrioritiesRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (!request.manual)
            return;
        player.account.manualPriorityRegions.clear();
        for (const auto& region : request.regionPriorities)
            player.account.manualPriorityRegions.push_back(region.region);
    });
    server.On<OfflineMatchResultsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const Engine::Json& document = request.matchResults._obj;
        const std::string id = document["match_id"].AsString();
        const ServedMatch* match = player.server.MatchOf(player);
        const bool isHis = match && match->session.host == "localhost" && match->info.matchId == id;
        const bool isCounted = id.empty() ? Results::PayTraining(player, document)
                                          : isHis && Results::FinishMatch(player.server, document);
        if (!isCounted)
            response.result = OfflineMatchResultsRequest::ResponseType::ReachedLimitsOfflineMatch;
    });
}
