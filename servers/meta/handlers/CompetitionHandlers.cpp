#include "config/ids/IdExtensions.h"
#include "content/CountryCodes.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/LeaderboardMessages.h"
#include "progression/competitions/CompetitionData.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Refresh.h"
#include "servers/meta/operations/Standings.h"

#include <algorithm>
#include <string>
#include <utility>

using namespace Meta;
using Game::AbstractCompetitionData;

namespace {

void GetLeaderboard(ServedPlayer& player, const GetCompetitionLeaderboardRequest& request,
                    GetCompetitionLeaderboardRequest::Response& response) {
    const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId);
    const bool isHallOfFame = request.leaderboardType == GetCompetitionLeaderboardRequest::LeaderboardType::HallOfFame;
    if (!isHallOfFame && !Competitions::IsRunning(player.server, data)) {
        response.result = GetCompetitionLeaderboardRequest::ResponseType::CompetitionNotAvailable;
        return;
    }
    ServedCalendar::Table table;
    if (!isHallOfFame)
        table = Competitions::TableOf(player.server, *data);
    else if (const auto& all = player.server.calendar.tables;
             std::ranges::count(all, data->id, &ServedCalendar::Table::competition) > 0) {
        table = *std::ranges::find(all, data->id, &ServedCalendar::Table::competition);
        for (PlayerParticipant& row : table.players)
            player.server.Renew(row.accountInfo);
        for (ClanParticipant& row : table.clans)
            player.server.Renew(row.clanPreviewInfo);
    }
    response.type = data->participantType;
    response.playerSortedLeaderboard = std::move(table.players);
    response.clanSortedLeaderboard = std::move(table.clans);
}

void AddCompetitions(RequestServer& server) {
    server.On<GetCompetitionLeaderboardRequest>(GetLeaderboard);
    server.On<CheckCompetitionStatesRequest>([](ServedPlayer& player, const auto&, auto& response) {
        Progress::Refresh(player);
        response.competitionFinishedEvents = player.finishedCompetitions;
        for (const AbstractCompetitionData* data : Competitions::Running(player.server))
            response.competitionStateChangedEvents.push_back(Competitions::StateOf(player, *data));
    });
    server.On<ClaimCompetitionMilestoneRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimCompetitionMilestoneRewardRequest::ResponseType;
        const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId);
        if (!Competitions::IsRunning(player.server, data)) {
            response.result = CompetitionNotAvailable;
            return;
        }
        const auto& milestones = data->rewards.milestones;
        const auto milestone =
            std::ranges::find(milestones, request.milestoneId, &AbstractCompetitionData::Milestone::id);
        if (milestone == milestones.end() ||
            !Contains(Competitions::StateOf(player, *data).completedMilestoneIds, request.milestoneId) ||
            Contains(player.competitions[data->id].claimedMilestones, request.milestoneId)) {
            response.result = MilestoneRewardCannotBeClaimed;
            return;
        }
        player.competitions[data->id].claimedMilestones.push_back(request.milestoneId);
        Goods::Reward(player, {milestone->reward}, response);
        response.competitionStateChanged = Competitions::StateOf(player, *data);
    });
    server.On<ClaimCompetitionRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimCompetitionRewardRequest::ResponseType;
        const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId);
        // Of several runs, the one that he was told of.
        const auto finished = std::ranges::find_if(player.finishedCompetitions, [&](const CompetitionFinished& run) {
            return run.competitionId == request.competitionId && run.scheduleVersion == request.scheduleVersion;
        });
        if (finished == player.finishedCompetitions.end())
            response.result = CompetitionNotAvailable;
        else if (finished->position != request.position)
            response.result = CompetitionRewardCannotBeClaimed;
        else {
            player.finishedCompetitions.erase(finished);
            const Game::Reward* reward = data->rewards.GetReward(request.position); // none for a place too far down
            Goods::Reward(player, reward ? Dues{*reward} : Dues(), response);
        }
    });
}

void AddLeaderboards(RequestServer& server) {
    server.On<GetTopLeaderboardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        for (const ServedPlayer* other : Competitions::ByRating(player.server)) {
            const auto add = [other](GetTopLeaderboardRequest::Leaderboard& board) {
                board.players.push_back({static_cast<std::uint32_t>(board.players.size() + 1), other->Info()});
            };
            add(response.globalLeaderboard);
            if (Game::CountryCodes::IsSame(other->account.countryCode, request.countryCode))
                add(response.countryLeaderboard);
        }
    });
    server.On<GetTopPositionRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        if (request.leaderboardType == GetTopPositionRequest::LeaderboardType::Rating)
            response.position = Competitions::PlaceOf<ServedPlayer>(&player, Competitions::ByRating(player.server));
        else
            response.position =
                Competitions::StateOf(player, *Game::CompetitionDataIdExtensions::GetData(request.competitionId))
                    .position;
    });
    server.On<GetPlayersEventCurrencyRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        for (const std::string& id : request.playerIds)
            if (const ServedPlayer* other = player.server.Find(id))
                response.extendedAccountInfo.push_back({other->Info(), other->account.eventCurrency});
    });
    server.On<ClaimEventLeaderboardRewardRequest>([](ServedPlayer&, const auto&, auto& response) {
        response.result = ClaimEventLeaderboardRewardRequest::ResponseType::RewardNotAvailable;
    });
}

} // namespace

void AddCompetitionHandlers(RequestServer& server) {
    AddCompetitions(server);
    AddLeaderboards(server);
}
