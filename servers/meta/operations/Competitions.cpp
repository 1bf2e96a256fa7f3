/*
 * Settles competitions in two cases: when one finishes, and when newer configuration drops one or
 * some of its milestones. Finish writes the table, pays each player through Pay and then erases
 * his progress. KeepPrizes works in two steps: it notes open prizes while the old configuration
 * can still be read, and returns a function that mails those which the new one lacks. Both rely on
 * claimedMilestones, so a milestone is handed out once.
 */
#include "servers/meta/operations/Competitions.h"

#include "config/ids/IdExtensions.h"
#include "content/look/CompetitionUISettings.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/competitions/CompetitionData.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Farewell.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Standings.h"

#include <algorithm>
#include <functional>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;
using Game::AbstractCompetitionData;

namespace {

// The message depends on the place.
InboxMessage::Type MessageFor(const AbstractCompetitionData& data, std::uint32_t position) {
    const auto& types = data.rewards.inboxMessageTypes;
    // The first match in the list wins, so narrow limits must come before wide ones. With limits
    // of 1 and 10 and then an entry without one, place 4 takes the second and place 50 the third.
    const auto type = std::ranges::find_if(types, [&](const AbstractCompetitionData::InboxMessageType& other) {
        return !other.useMaxPosition || position <= static_cast<std::uint32_t>(other.maxPosition);
    });
    return type == types.end() ? InboxMessage::Type::CompetitionFinished : static_cast<InboxMessage::Type>(type->type);
}

// One whose reward waits to be fetched.
bool HasReached(const ServedPlayer::Competition& own, const AbstractCompetitionData::Milestone& milestone) {
    return static_cast<int>(own.points) >= milestone.reward.threshold &&
           !Contains(own.claimedMilestones, static_cast<std::uint8_t>(milestone.id));
}

// From now on they count as fetched.
Dues TakeReached(ServedPlayer::Competition& own, const AbstractCompetitionData& data) {
    // Marking goes along with collecting, so a second call returns nothing.
    Dues reached;
    for (const AbstractCompetitionData::Milestone& milestone : data.rewards.milestones)
        if (HasReached(own, milestone)) {
            own.claimedMilestones.push_back(static_cast<std::uint8_t>(milestone.id));
            reached.emplace_back(milestone.reward);
        }
    return reached;
}

std::string NameKeyOf(const AbstractCompetitionData& data) {
    return Goods::Field<std::string, "_nameLocalizationKey">(data.Look());
}

} // namespace

void Competitions::Pay(ServedPlayer& player, const AbstractCompetitionData& data, Ends::Farewell& farewell) {
    ServedPlayer::Competition& own = player.competitions[data.id];
    const std::uint32_t points = own.points;
    // The table must have been written before, since the place is read from it and not worked out
    // here.
    const auto table = std::ranges::find(player.server.calendar.tables, data.id, &ServedCalendar::Table::competition);
    if (points == 0 || table == player.server.calendar.tables.end())
        return;
    // Milestones are mailed before the place is looked at, so somebody who did score but has no
    // place still gets them.
    farewell.Mail(InboxMessage::Type::CompetitionMilestoneClaimed, TakeReached(own, data), NameKeyOf(data));
    std::uint32_t position = 0, all = points;
    for (const auto& row : table->players)
        if (row.accountInfo.playerId == player.account.playerId)
            position = row.rank;
    // Clans count only if he has no place of his own. The first suitable row sets the position and
    // so shuts out later ones, which makes it the best only if the rows run from the best place
    // down. The points reported are then the clan's.
    for (const auto& row : table->clans) // the best place of those for which he has done something
        if (position == 0 && PointsFor(player, row.clanPreviewInfo.clanId, data) > 0) {
            position = row.rank;
            all = static_cast<std::uint32_t>(row.points);
        }
    const Game::Reward* reward = data.rewards.GetReward(static_cast<int>(position));
    // The order matters: without a place isPaid stays unset, and with one it is set even if no
    // reward belongs to that place.
    if (position == 0 || std::exchange(own.isPaid, true))
        return;
    if (data.rewards.rewardClaimStrategy != AbstractCompetitionData::Rewards::RewardClaimStrategy::Automatic)
        farewell.Tell(data.CompetitionDataId(), position, all);
    else if (reward)
        farewell.Mail(MessageFor(data, position), {*reward});
}

std::function<void()> Competitions::KeepPrizes(ServedPlayer& player) {
    const auto find = [](int id) {
        return Game::CompetitionDataIdExtensions::GetData(Data::CompetitionDataId(id));
    };
    if (player.isInhabitant) // who fetches nothing
        return [] {
        };
    std::vector<std::function<void()>> kept;
    const auto keep = [&](int id, InboxMessage::Type type, const Dues& dues, const std::vector<std::string>& bindings) {
        // The dues are copied, as the old records may be gone when this runs. The player is held
        // by reference and has to outlive the function.
        kept.push_back([=, &player] {
            if (!find(id))
                Goods::Mail(player, type, dues, bindings);
        });
    };
    for (const auto& [id, own] : player.competitions)
        if (const AbstractCompetitionData* data = find(id)) {
            // Only what is open now is noted. Whether it is lost can't be told until the new
            // configuration is there.
            std::vector<std::pair<std::uint8_t, Due>> reached;
            for (const AbstractCompetitionData::Milestone& milestone : data->rewards.milestones)
                if (HasReached(own, milestone))
                    reached.emplace_back(static_cast<std::uint8_t>(milestone.id), milestone.reward);
            kept.push_back([=, &player, name = NameKeyOf(*data)] {
                const AbstractCompetitionData* now = find(id);
                Dues lost;
                // Judged milestone by milestone: if 1 and 2 were open and the competition remains
                // with only 2, then 1 is mailed and 2 can still be fetched.
                for (const auto& [milestone, due] : reached)
                    if (!now || std::ranges::count(now->rewards.milestones, milestone,
                                                   &AbstractCompetitionData::Milestone::id) == 0) {
                        player.competitions[id].claimedMilestones.push_back(milestone); // should it come again
                        lost.push_back(due);
                    }
                Goods::Mail(player, InboxMessage::Type::CompetitionMilestoneClaimed, lost, {name});
            });
        }
    // Places already told but not yet claimed. One without a reward brings no mail.
    for (const CompetitionFinished& run : player.finishedCompetitions)
        if (const AbstractCompetitionData* data = find(run.competitionId.Value()))
            if (const Game::Reward* reward = data->rewards.GetReward(static_cast<int>(run.position)))
                keep(data->id, MessageFor(*data, run.position), {*reward}, {});
    return [find, &player, kept = std::move(kept)] {
        for (const auto& mail : kept)
            mail();
        // Comes after the mails and drops each run whose competition is gone, with or without a
        // reward.
        std::erase_if(player.finishedCompetitions,
                      [&](const CompetitionFinished& run) { return !find(run.competitionId.Value()); });
    };
}

void Competitions::Finish(ServedTown& server, Data::CompetitionDataId id) {
    const AbstractCompetitionData* data = Game::CompetitionDataIdExtensions::GetData(id);
    if (!data)
        throw std::logic_error("There is no such competition");
    // Has to come before the loop, as Pay looks up places in this table.
    Competitions::WriteTable(server, *data);
    for (ServedPlayer& player : server.Players()) {
        Ends::Farewell farewell(player);
        if (!player.isInhabitant)
            Competitions::Pay(player, *data, farewell);
        // Only after Pay, which reads the points and claimed milestones from this entry.
        // Inhabitants are not paid, but their progress goes too.
        player.competitions.erase(data->id);
    }
}
