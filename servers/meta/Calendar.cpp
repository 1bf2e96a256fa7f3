#include "servers/meta/Calendar.h"

#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/competitions/CompetitionData.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Days.h"
#include "servers/meta/operations/Ends.h"
#include "servers/meta/operations/Farewell.h"
#include "servers/meta/operations/Refresh.h"
#include "servers/meta/operations/Standings.h"
#include "servers/meta/operations/Tournaments.h"

#include <algorithm>
#include <utility>
#include <vector>

using namespace Game;
using Meta::ServerTime;

namespace {

// --- Personal offers

bool AreSame(const ServedRuns& one, const ServedRuns& other) {
    return std::ranges::equal(one, other, [](const auto& a, const auto& b) {
        return a.entryId == b.entryId && a.startTimestamp == b.startTimestamp;
    });
}

// The points of quests that end at the same time still count for a competition.
void TurnCompetitions(RequestServer& server, const std::vector<Ends::Run>& running) {
    {
        const Competitions::AtOnce earning(server); // what was left, by dozens
        for (ServedPlayer& player : server.Players())
            Ends::Turn(player, running, Ends::Until::Tables);
    }
    ServedRuns now;
    for (const Ends::Run& run : running)
        if (dynamic_cast<const AbstractCompetitionData*>(run.record))
            now.push_back({run.id, run.start});
    if (AreSame(now, server.calendar.competitions))
        return;
    for (const Meta::Account::ScheduleEntry& known : server.calendar.competitions) {
        const auto* data = dynamic_cast<const AbstractCompetitionData*>(Calendar::FindRecord(server, known.entryId));
        if (data && std::ranges::none_of(running, [&](const Ends::Run& run) { return run.Is(known); }))
            Competitions::WriteTable(server, *data);
    }
    server.calendar.competitions = std::move(now);
}

void TurnPlayers(RequestServer& server, const std::vector<Ends::Run>& running) {
    const Competitions::AtOnce earning(server);
    for (ServedPlayer& player : server.Players())
        if (!player.IsOnline())
            Ends::Turn(player, running);
        else {
            Progress::Refresh(player);
            server.Tell(player);
        }
}

// Nobody wins because the others were asleep with the server: what they have done since counts for the competition that
// was on, up to its end. Those that he has missed altogether are nobody's, and the present one begins at its start.
void CatchUp(RequestServer& server, const std::vector<Ends::Run>& running) {
    const auto& known = server.calendar.competitions;
    double next = server.Now(), end = next;
    for (const Ends::Run& run : running) {
        if (!dynamic_cast<const AbstractCompetitionData*>(run.record) ||
            std::ranges::any_of(known, [&](const auto& other) { return run.Is(other); }))
            continue;
        next = std::min<double>(next, run.startsAt);
        for (const Meta::Account::ScheduleEntry& former : known)
            if (former.entryId == run.id)
                end = std::min(end, static_cast<double>(former.startTimestamp) + run.endsAt - run.startsAt);
    }
    if (next >= server.Now())
        return;
    Inhabitants::Live(server, std::min(end, next));
    server.calendar.livedUntil = std::max(server.calendar.livedUntil, next);
}

} // namespace

void Calendar::Update(RequestServer& server) {
    for (const auto& clan : server.Clans())
        Inhabitants::BuyInOverSale(*clan);
    const std::vector<Ends::Run> running = Ends::FindRunning();
    ServedRuns now;
    for (const Ends::Run& run : running)
        now.push_back({run.id, run.start});
    if (!AreSame(now, server.running)) {
        CatchUp(server, running);
        server.running = std::move(now);
        Tournaments::ForgetOld(server);
        const ServedRuns competitions = server.calendar.competitions;
        TurnCompetitions(server, running);
        TurnPlayers(server, running);
        server.calendar.planned.clear();
        for (const Ends::Run& run : running)
            if (run.record)
                server.calendar.planned.push_back({run.id, run.record->GetType().FullName(), run.record->id});
        Competitions::TellOfNew(server, competitions);
    }
    for (const auto& clan : server.Clans())
        clan->EndSale();
    server.ForEachPlayer([&](ServedPlayer& player) {
        const bool hasChanged = player.IsOnline() && Progress::RefreshPiggyBank(player);
        if (hasChanged)
            server.Tell(player);
        return hasChanged;
    });
}
