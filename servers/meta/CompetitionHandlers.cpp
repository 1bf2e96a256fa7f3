#include "config/ids/IdExtensions.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/LeaderboardMessages.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Progress.h"

#include <algorithm>

using namespace Meta;
using Game::AbstractCompetitionData;

namespace {

std::vector<const AbstractCompetitionData*> RunningCompetitions() {
    std::vector<const AbstractCompetitionData*> running;
    for (const auto* entry : Calendar::Running<AbstractCompetitionData>())
        running.push_back(static_cast<const AbstractCompetitionData*>(entry->schedulable));
    return running;
}

bool IsRunning(const AbstractCompetitionData* data) {
    const auto running = RunningCompetitions();
    return data && std::ranges::find(running, data) != running.end();
}

std::uint32_t PointsOf(const ServedPlayer& player, const AbstractCompetitionData& data) {
    const auto found = player.competitions.find(data.id);
    return found == player.competitions.end() ? 0 : found->second.points;
}

std::uint64_t PointsOf(const ServedClan& clan, const AbstractCompetitionData& data) {
    std::uint64_t points = 0;
    for (const ClanMember& member : clan.clan.clanInfo.members)
        points += PointsOf(clan.server.Player(member.info.playerId), data);
    return points;
}

// The best first.
template <class T, class Points>
std::vector<const T*> Ranked(std::vector<const T*> all, Points points) {
    std::ranges::sort(all, [&](const T* a, const T* b) { return points(*a) > points(*b); });
    return all;
}

template <class Points>
std::vector<const ServedPlayer*> RankedPlayers(AccountServer& server, Points points) {
    std::vector<const ServedPlayer*> all;
    for (const ServedPlayer& player : server.Players())
        all.push_back(&player);
    return Ranked(std::move(all), points);
}

std::vector<const ServedClan*> RankedClans(AccountServer& server, const AbstractCompetitionData& data) {
    std::vector<const ServedClan*> all;
    for (const auto& clan : server.Clans())
        all.push_back(clan.get());
    return Ranked(std::move(all), [&](const ServedClan& clan) { return PointsOf(clan, data); });
}

// From 1; 0 for who isn't there.
template <class T>
std::uint32_t PlaceOf(const T* one, const std::vector<const T*>& ranked) {
    const auto found = std::ranges::find(ranked, one);
    return found == ranked.end() ? 0 : static_cast<std::uint32_t>(found - ranked.begin() + 1);
}

CompetitionState StateOf(ServedPlayer& player, const AbstractCompetitionData& data) {
    const auto& own = player.competitions[data.id];
    CompetitionState state;
    state.competitionId = data.CompetitionDataId();
    const bool isOfClans = data.participantType == ParticipantType::Clan;
    state.points = isOfClans ? static_cast<std::uint32_t>(player.clan ? PointsOf(*player.clan, data) : 0) : own.points;
    state.position = isOfClans
                         ? PlaceOf<ServedClan>(player.clan, RankedClans(player.server, data))
                         : PlaceOf<ServedPlayer>(&player, RankedPlayers(player.server, [&](const ServedPlayer& other) {
                               return PointsOf(other, data);
                           }));
    for (const AbstractCompetitionData::Milestone& milestone : data.rewards.milestones) {
        const auto id = static_cast<std::uint8_t>(milestone.id);
        const bool isClaimed = Contains(own.claimedMilestones, id);
        if (isClaimed)
            state.claimedMilestoneIds.push_back(id);
        if (isClaimed || static_cast<int>(state.points) >= milestone.reward.threshold)
            state.completedMilestoneIds.push_back(id);
    }
    return state;
}

void AddPoints(ServedPlayer& player, const AbstractCompetitionData& data, std::uint32_t points) {
    player.competitions[data.id].points += points;
    const auto tell = [&](ServedPlayer& whose) {
        if (!whose.IsOnline())
            return;
        CompetitionStateChangedEvent event;
        event.state = StateOf(whose, data);
        whose.server.Push(whose, event);
    };
    if (data.participantType != ParticipantType::Clan)
        return tell(player);
    if (player.clan)
        for (const ClanMember& member : player.clan->clan.clanInfo.members)
            tell(player.server.Player(member.info.playerId));
}

void GetLeaderboard(ServedPlayer& player, const GetCompetitionLeaderboardRequest& request,
                    GetCompetitionLeaderboardRequest::Response& response) {
    using enum GetCompetitionLeaderboardRequest::ResponseType;
    const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId);
    const bool isHallOfFame = request.leaderboardType == GetCompetitionLeaderboardRequest::LeaderboardType::HallOfFame;
    if (!data || (!isHallOfFame && !IsRunning(data))) {
        response.result = CompetitionNotAvailable;
        return;
    }
    response.type = data->participantType;
    if (data->participantType == ParticipantType::Clan) {
        for (const ServedClan* clan : RankedClans(player.server, *data))
            response.clanSortedLeaderboard.push_back(
                {static_cast<std::uint32_t>(response.clanSortedLeaderboard.size() + 1), PointsOf(*clan, *data),
                 clan->Preview()});
        return;
    }
    for (const ServedPlayer* other :
         RankedPlayers(player.server, [&](const ServedPlayer& one) { return PointsOf(one, *data); }))
        response.playerSortedLeaderboard.push_back(
            {static_cast<std::uint32_t>(response.playerSortedLeaderboard.size() + 1), PointsOf(*other, *data),
             other->Info()});
}

void AddCompetitions(AccountServer& server) {
    server.On<GetCompetitionLeaderboardRequest>(GetLeaderboard);
    server.On<CheckCompetitionStatesRequest>([](ServedPlayer& player, const auto&, auto& response) {
        Progress::Refresh(player);
        response.competitionFinishedEvents = player.finishedCompetitions;
        for (const AbstractCompetitionData* data : RunningCompetitions())
            response.competitionStateChangedEvents.push_back(StateOf(player, *data));
    });
    server.On<ClaimCompetitionMilestoneRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimCompetitionMilestoneRewardRequest::ResponseType;
        const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId);
        if (!IsRunning(data)) {
            response.result = CompetitionNotAvailable;
            return;
        }
        const auto& milestones = data->rewards.milestones;
        const auto milestone =
            std::ranges::find(milestones, request.milestoneId, &AbstractCompetitionData::Milestone::id);
        if (milestone == milestones.end() ||
            !Contains(StateOf(player, *data).completedMilestoneIds, request.milestoneId) ||
            Contains(player.competitions[data->id].claimedMilestones, request.milestoneId)) {
            response.result = MilestoneRewardCannotBeClaimed;
            return;
        }
        player.competitions[data->id].claimedMilestones.push_back(request.milestoneId);
        Goods::Reward(player, Goods::ListOf(player, milestone->reward), response);
        response.competitionStateChanged = StateOf(player, *data);
    });
    server.On<ClaimCompetitionRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimCompetitionRewardRequest::ResponseType;
        const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId);
        // Of several runs, the one that he was told of.
        const auto finished = std::ranges::find_if(player.finishedCompetitions, [&](const CompetitionFinished& run) {
            return run.competitionId == request.competitionId && run.scheduleVersion == request.scheduleVersion;
        });
        if (!data || finished == player.finishedCompetitions.end())
            response.result = CompetitionNotAvailable;
        else if (const Game::Reward* reward = data->rewards.GetReward(static_cast<int>(finished->position));
                 !reward || finished->position != request.position)
            response.result = CompetitionRewardCannotBeClaimed;
        else {
            player.finishedCompetitions.erase(finished);
            Goods::Reward(player, Goods::ListOf(player, *reward), response);
        }
    });
}

void Mail(ServedPlayer& player, InboxMessage::Type type, const Game::Reward& reward) {
    InboxMessage message;
    message.type = type;
    message.rewards = Goods::Draw(player, Goods::ListOf(player, reward));
    player.server.SendMail(player, InboxType::Event, std::move(message));
}

// What he had reached and not claimed.
void PayMilestones(ServedPlayer& player, const AbstractCompetitionData& data, const CompetitionState& last) {
    for (const AbstractCompetitionData::Milestone& milestone : data.rewards.milestones)
        if (const auto id = static_cast<std::uint8_t>(milestone.id);
            Contains(last.completedMilestoneIds, id) && !Contains(last.claimedMilestoneIds, id))
            Mail(player, InboxMessage::Type::CompetitionMilestoneClaimed, milestone.reward);
}

// The message depends on the place.
void MailReward(ServedPlayer& player, const AbstractCompetitionData& data, std::uint32_t position) {
    const auto& types = data.rewards.inboxMessageTypes;
    const auto type = std::ranges::find_if(types, [&](const AbstractCompetitionData::InboxMessageType& other) {
        return !other.useMaxPosition || position <= static_cast<std::uint32_t>(other.maxPosition);
    });
    if (const Game::Reward* reward = data.rewards.GetReward(static_cast<int>(position)))
        Mail(player,
             type == types.end() ? InboxMessage::Type::CompetitionFinished
                                 : static_cast<InboxMessage::Type>(type->type),
             *reward);
}

void AddLeaderboards(AccountServer& server) {
    const auto byRating = [](const ServedPlayer& player) {
        return player.account.rating;
    };
    server.On<GetTopLeaderboardRequest>([byRating](ServedPlayer& player, const auto& request, auto& response) {
        for (const ServedPlayer* other : RankedPlayers(player.server, byRating)) {
            const auto add = [other](GetTopLeaderboardRequest::Leaderboard& board) {
                board.players.push_back({static_cast<std::uint32_t>(board.players.size() + 1), other->Info()});
            };
            add(response.globalLeaderboard);
            if (other->account.countryCode == request.countryCode)
                add(response.countryLeaderboard);
        }
    });
    server.On<GetTopPositionRequest>([byRating](ServedPlayer& player, const auto& request, auto& response) {
        if (request.leaderboardType == GetTopPositionRequest::LeaderboardType::Rating)
            response.position = PlaceOf<ServedPlayer>(&player, RankedPlayers(player.server, byRating));
        else if (const auto* data = Game::CompetitionDataIdExtensions::GetData(request.competitionId))
            response.position = StateOf(player, *data).position;
        else
            response.result = GetTopPositionRequest::ResponseType::ServiceUnavailable;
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

void AccountServer::AddCompetitionPoints(ServedPlayer& player, CompetitionType type, std::uint32_t points) {
    for (const AbstractCompetitionData* data : RunningCompetitions())
        if (data->GetCompetitionType() == type)
            AddPoints(player, *data, points);
}

void Progress::CountEarned(ServedPlayer& player, Currency currency, std::uint32_t amount) {
    Count(player, Game::QuestCounter::Type::TotalCurrencyEarned, static_cast<int>(amount),
          [currency](const Game::QuestCounter& counter) {
              return counter.totalCurrencyEarnedModifier.priceType == currency;
          });
    using Type = AbstractCompetitionData::PointSource::Type;
    for (const AbstractCompetitionData* data : RunningCompetitions())
        for (const AbstractCompetitionData::PointSource& source : data->pointSources)
            if (source.type == Type::Currency && source.currency == currency)
                AddPoints(player, *data, static_cast<std::uint32_t>(static_cast<float>(amount) * source.coefficient));
}

std::vector<Meta::CompetitionReward> AccountServer::PayCompetitors(ServedPlayer& player, CompetitionType type,
                                                                   std::uint32_t forMatch, std::uint32_t forPlace) {
    std::vector<Meta::CompetitionReward> rewards;
    const auto points = [&](std::uint32_t amount) {
        Meta::KitReward reward;
        reward.type = Meta::KitRewardType::CompetitionPoints;
        reward.competitionType = type;
        reward.amount = amount;
        return reward;
    };
    for (const AbstractCompetitionData* data : RunningCompetitions())
        if (data->GetCompetitionType() == type)
            rewards.push_back({data->CompetitionDataId(), points(forMatch), points(forPlace)});
    AddCompetitionPoints(player, type, forMatch + forPlace);
    return rewards;
}

void AccountServer::FinishCompetition(Data::CompetitionDataId id) {
    const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(id);
    if (!data)
        throw std::logic_error("There is no such competition");
    std::vector<std::pair<ServedPlayer*, CompetitionState>> standings;
    for (ServedPlayer& player : _players)
        if (!player.isInhabitant)
            if (const CompetitionState last = StateOf(player, *data); last.points > 0)
                standings.emplace_back(&player, last);
    for (ServedPlayer& player : _players)
        player.competitions.erase(data->id);
    for (const auto& [player, last] : standings) {
        PayMilestones(*player, *data, last);
        if (data->rewards.rewardClaimStrategy == AbstractCompetitionData::Rewards::RewardClaimStrategy::Automatic) {
            MailReward(*player, *data, last.position);
            continue;
        }
        CompetitionFinishedEvent event;
        event.state = {id, std::to_string(static_cast<std::int64_t>(Now())), last.position, last.points};
        player->finishedCompetitions.push_back(event.state);
        Push(*player, event);
    }
}

void AddCompetitionHandlers(AccountServer& server) {
    AddCompetitions(server);
    AddLeaderboards(server);
}
