#include "progression/competitions/CompetitionData.h"

#include "config/patch/PatchTables.h"
#include "engine/base/Format.h"
#include "engine/device/Preferences.h"
#include "engine/reflect/Reflect.h"
#include "progression/EventData.h"

#include <algorithm>

namespace Game {

using Engine::NoBase, Engine::NoPatch;

REFLECT(AbstractCompetitionData::Milestone, NoBase, FIELD(id), FIELD(reward))
REFLECT(AbstractCompetitionData::InboxMessageType, NoBase, FIELD(type), FIELD(useMaxPosition), FIELD(maxPosition))
REFLECT(AbstractCompetitionData::Rewards, NoBase, FIELD(rewardType), FIELD(rewardClaimStrategy),
        FIELD(inboxMessageTypes), FIELD(topPlaceRewards), FIELD(fixedReward), FIELD(eventId), FIELD(milestones))
REFLECT(AbstractCompetitionData::PointSource, NoBase, FIELD(type), FIELD(currency), FIELD(rewardPassId),
        FIELD(coefficient))
REFLECT(AbstractCompetitionData::ServerPushTrigger, NoBase, FIELD(liminalPosition), FIELD(pushDataId))
REFLECT(AbstractCompetitionData, Data::AbstractData, FIELD(rewards), FIELD(participantType),
        FIELD(statusViewDisplayWhiteList), FIELD(_showResultScreenCompetitionRewards), FIELD(_showWellcomeMessage),
        FIELD(pointSources, NoPatch), FIELD(serverPushTriggers, NoPatch))
REFLECT(BattleRoyaleCompetitionData, AbstractCompetitionData)
REFLECT(ClanLeaderboardCompetitionData, AbstractCompetitionData)
REFLECT(EventCompetitionData, AbstractCompetitionData, FIELD(_eventData), FIELD(_rewardsNoticeLocalizationKey),
        FIELD(_bgReference), FIELD(_bgColor))
REFLECT(LeaderboardCompetitionData, AbstractCompetitionData)
REFLECT(CompetitionDataCollection, Data::AbstractDataCollection, FIELD(defaultLeaderboardSize),
        FIELD(hallOfFameLeaderboardSize))

namespace {

// Patches also carry the looks, the popups and what the buttons do.
const PatchTables::Unfinished battleRoyale(BattleRoyaleCompetitionData::StaticType),
    clan(ClanLeaderboardCompetitionData::StaticType), event(EventCompetitionData::StaticType),
    leaderboard(LeaderboardCompetitionData::StaticType), collection(CompetitionDataCollection::StaticType);

} // namespace

bool AbstractCompetitionData::Rewards::IsEmpty() const {
    return rewardType == RewardType::TopPlaceReward && milestones.empty() ? topPlaceRewards.empty() : !fixedReward;
}

const Reward* AbstractCompetitionData::Rewards::GetReward(int position) const {
    if (rewardType == RewardType::FixedReward)
        return fixedReward ? &*fixedReward : nullptr;
    const TopPlaceReward* best = nullptr;
    for (const TopPlaceReward& reward : topPlaceRewards)
        if (reward.maxPosition >= position && (!best || reward.maxPosition < best->maxPosition))
            best = &reward;
    return best;
}

std::string AbstractCompetitionData::WAS_COMPETITION_WELCOME_MESSAGE_SHOWN() const {
    return Engine::Format("WasCompetition{0}WelcomeMessageShown", id);
}

bool AbstractCompetitionData::WasWelcomeMessageShown() const {
    return Engine::Preferences::HasKey(WAS_COMPETITION_WELCOME_MESSAGE_SHOWN());
}

void AbstractCompetitionData::MarkWelcomeMessageAsShown() const {
    Engine::Preferences::SetInt(WAS_COMPETITION_WELCOME_MESSAGE_SHOWN(), 1);
    Engine::Preferences::Save();
}

} // namespace Game
