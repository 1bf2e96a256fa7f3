/*
 * Carries out what competitions have in common: choosing their look, finding the reward for a
 * place, running the actions set in the data, and remembering that the welcome was shown. The
 * battle royale adds a step before entry: its lobby button goes through GoAlone, which lets a
 * player without an active group in at once and asks others to leave theirs first. Whether the
 * group is active is asked again on confirmation, because it may change while the dialog is open.
 */
#include "progression/competitions/CompetitionData.h"

#include "account/PlayerPrefs.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/look/CompetitionUISettings.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "guide/Operation.h"
#include "guide/SOAction.h"
#include "meta/messages/SocialMessages.h"
#include "progression/EventData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "social/GroupRequests.h"

#include <algorithm>

DATA_ID_SOURCE(CompetitionDataId, CompetitionDataCollection)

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
        FIELD(uiSettings, Engine::Needed), FIELD(_customCompetitionWelcomePopup), FIELD(_customCompetitionResultPopup),
        FIELD(statusViewDisplayWhiteList), FIELD(_showResultScreenCompetitionRewards), FIELD(_onLobbyButtonClickAction),
        FIELD(_onPlayButtonClickAction), FIELD(_onBannerClickAction), FIELD(_showWellcomeMessage),
        FIELD(pointSources, NoPatch), FIELD(serverPushTriggers, NoPatch))
REFLECT(BattleRoyaleCompetitionData, AbstractCompetitionData)
REFLECT(ClanLeaderboardCompetitionData, AbstractCompetitionData, FIELD(popupAction))
REFLECT(EventCompetitionData, AbstractCompetitionData, FIELD(_eventData, Engine::Needed),
        FIELD(_rewardsNoticeLocalizationKey), FIELD(_bgReference), FIELD(_bgColor))
REFLECT(LeaderboardCompetitionData, AbstractCompetitionData)
REFLECT(CompetitionDataCollection, Data::AbstractDataCollection, FIELD(defaultLeaderboardSize),
        FIELD(hallOfFameLeaderboardSize))

namespace {

// Used for a competition without uiSettings, so that Look can return a reference and its callers
// need no null check.
constinit const Engine::WorldLocal<UI::CompetitionUISettings> plainLook;

// Milestones with equal thresholds pass.
const Data::ContentCheck milestonesCheck(+[](const AbstractCompetitionData::Rewards& rewards, std::string& message) {
    message = "milestones stand by ascending points";
    return std::ranges::is_sorted(rewards.milestones, {}, [](const AbstractCompetitionData::Milestone& milestone) {
        return milestone.reward.threshold;
    });
});

} // namespace

const UI::CompetitionUISettings& AbstractCompetitionData::Look() const {
    return uiSettings ? *uiSettings : *plainLook;
}

bool AbstractCompetitionData::Rewards::IsEmpty() const {
    return rewardType == RewardType::TopPlaceReward && milestones.empty() ? topPlaceRewards.empty() : !fixedReward;
}

const Reward* AbstractCompetitionData::Rewards::GetReward(int position) const {
    // A fixed reward is the same for each place, so the position is ignored.
    if (rewardType == RewardType::FixedReward)
        return fixedReward ? &*fixedReward : nullptr;
    // The narrowest limit that still reaches the place wins, in whatever order the rewards stand.
    // With limits 10, 1 and 3, place 2 first takes 10, passes over 1 and ends with 3; place 11
    // gets null. Of two equal limits the earlier stays.
    const TopPlaceReward* best = nullptr;
    for (const TopPlaceReward& reward : topPlaceRewards)
        if (reward.maxPosition >= position && (!best || reward.maxPosition < best->maxPosition))
            best = &reward;
    return best;
}

void AbstractCompetitionData::Execute(SOAction* action) const {
    // A missing action is logged and otherwise ignored, so a button without one does nothing.
    if (action)
        action->Execute();
    else
        Engine::Log::Error("Can't execute an action because it's not set in inspector. {0}", *this);
}

bool AbstractCompetitionData::ShouldShowStatusBanner(Data::UINavigationNodeId node) const {
    // An invalid node skips the white list, and the banner settings alone decide. A valid node
    // must be listed, so an empty list shows the banner at none of them.
    return Look().bannerUISettings &&
           (!node.IsValidValue() || std::ranges::count(statusViewDisplayWhiteList, node) > 0);
}

void BattleRoyaleCompetitionData::OnLobbyButtonClick() const {
    // The base is named outright, since a plain call would come back to this override. The lambda
    // keeps this, so the record must outlive the dialog.
    GoAlone([this] { AbstractCompetitionData::OnLobbyButtonClick(); });
}

// Runs the given entry only once the player is without an active group: at once, on confirmation
// if the group has ended by then, or after leaving it. Cancelling leaves the group as it is and
// does not enter.
void BattleRoyaleCompetitionData::GoAlone(const Engine::Action<>& enter) {
    if (!Group::Instance().IsGroupActive())
        return enter();
    Popups().ShowDialogMessage(
        {.message = TextsManager::GetText("message_dialog_br_need_leave_group"),
         .stake = UI::DialogStake::Loss,
         .confirm = {{.label = TextsManager::GetText("friends_screen_leave_squad"),
                      .onClick =
                          [enter] {
                              // The dialog is closed before either way on, so it does not stay
                              // over what comes next.
                              Popups().HideDialogMessage();
                              // Meanwhile the others may have left, perhaps for the same.
                              if (!Group::Instance().IsGroupActive())
                                  return enter();
                              // Entry is handed over as the done callback instead of being called
                              // on the next line, so that it waits for the leaving to finish.
                              UI::Operation<Meta::LeaveGroupRequest>{.done = enter}.Run(
                                  [](auto left, auto failed) { GroupRequests::Instance().LeaveGroup(left, failed); });
                          }}},
         .cancel = {{}},
         .isOver = [] {
             // True once the schedule has no active battle royale, when there is nothing left to
             // enter.
             return !ScheduleConfig::Instance().IsActive<BattleRoyaleCompetitionData>();
         }});
}

std::string AbstractCompetitionData::WAS_COMPETITION_WELCOME_MESSAGE_SHOWN() const {
    // The id keeps competitions apart: id 12 gives "WasCompetition12WelcomeMessageShown". A
    // changed id or key text would make the welcome count as unshown again.
    return Engine::Format("WasCompetition{0}WelcomeMessageShown", id);
}

bool AbstractCompetitionData::WasWelcomeMessageShown() const {
    return PlayerPrefs::HasKey(WAS_COMPETITION_WELCOME_MESSAGE_SHOWN());
}

void AbstractCompetitionData::MarkWelcomeMessageAsShown() const {
    // WasWelcomeMessageShown looks only for the key, so the 1 itself carries no meaning.
    PlayerPrefs::SetInt(WAS_COMPETITION_WELCOME_MESSAGE_SHOWN(), 1);
}

} // namespace Game
