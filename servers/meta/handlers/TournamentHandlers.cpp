/*
 * Answers two kinds of tournament request. Both look up the player's match series by the secret in
 * the request; for a choice, Choose works on that series before it is put into the answer, so the
 * client is told the result.
 */
#include "meta/messages/MatchMessages.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Tournaments.h"

using namespace Meta;

void AddTournamentHandlers(RequestServer& server) {
    server.On<GetTournamentMatchSeriesRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        response.tournamentMatchSeries = Tournaments::SeriesOf(player, request.secret);
    });
    server.On<MakeTournamentMatchSeriesChoiceRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        TournamentMatchSeries& series = Tournaments::SeriesOf(player, request.secret);
        Tournaments::Choose(player, series, request);
        response.tournamentMatchSeries = series;
    });
}
