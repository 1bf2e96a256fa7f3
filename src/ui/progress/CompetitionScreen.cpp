/*
 * Shows one competition with its timer, leaderboard, rewards for top places, next milestone and
 * play button. The screen keeps just the id and looks the competition up anew at each use, so one
 * that is gone reads as null. FullUpdate loads the pictures and the leaderboard when the screen
 * opens or a timer ends; UpdateStanding redoes what depends on the clan, the squad and the
 * player's progress. Events subscribed to in Init call these while the screen is enabled. The
 * milestone view sends its own claims and has to be filled before the play button, which yields
 * the default focus to a waiting reward.
 */
#include "ui/progress/CompetitionScreen.h"

#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/look/CompetitionUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "meta/ServerConnection.h"
#include "progression/PlayerProgressionConfig.h"
#include "session/ClientManager.h"
#include "shop/RewardOperation.h"
#include "social/Group.h"
#include "social/InboxMessage.h"
#include "social/clan/Clan.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/TutorialPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/Leaderboard.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

using Competition::CompetitionInfo;
using Competition::CompetitionsHelper;

REFLECT(CompetitionMilestoneView, AbstractScreenView, FIELD(_hasActiveMilestonesGroup), FIELD(_counterGroup),
        FIELD(_claimGroup), FIELD(_allRewardsClaimedGroup), FIELD(_rewardView), FIELD(_counterLabel),
        FIELD(_isCounterWhite), FIELD(_iconImage), FIELD(_progressBar), FIELD(_claimButton))
REFLECT(TopPlaceRewardView, RewardView, FIELD(_back), FIELD(_placeLabel), FIELD(_medal), FIELD(_medals))
REFLECT(TopPlaceRewardGroup, Engine::UIBehaviour, FIELD(_elementTemplate), FIELD(_spacing))
REFLECT(CompetitionPlayButton, Engine::Component, FIELD(_playButton), FIELD(_playButtonLabel), FIELD(_quietFace),
        FIELD(_playButtonImage))
REFLECT(CompetitionScreen, AbstractScreen, FIELD(_titleLabel), FIELD(_timerLabel), FIELD(_descriptionLabel),
        FIELD(_infoButton), FIELD(_iconImage), FIELD(_backgroundImage), FIELD(_leaderboard), FIELD(_rewardsGroup),
        FIELD(milestoneView), FIELD(_playButton))

namespace {

// Gives the info only together with its configuration, so callers may use CompetitionData() of a
// result that isn't null without another check.
const CompetitionInfo* InfoOf(Data::CompetitionDataId id) {
    const CompetitionInfo* info = CompetitionsHelper::Instance().TryToGetActualCompetitionInfo(id);
    return info && info->CompetitionData() ? info : nullptr;
}

// True for a clan competition while the player has no clan; the play button then leads to the
// search for one.
bool NeedsClan(const AbstractCompetitionData& competition) {
    return competition.participantType == Meta::ParticipantType::Clan && Clan::Instance().IsEmpty();
}

// Tells whether the play button works as the squad's ready button. A competition that still needs
// a clan doesn't count, since its button has another job.
bool IsForSquads(const AbstractCompetitionData& competition) {
    return !NeedsClan(competition) && competition.GetCompetitionType() != Meta::CompetitionType::BattleRoyale &&
           !UIManager::IsWithZombieSquad();
}

template <class Given, class Refused>
void ClaimMilestone(const Meta::ClaimCompetitionMilestoneRewardRequest& request, Given given, Refused refused) {
    using Request = Meta::ClaimCompetitionMilestoneRewardRequest;
    // The account is taken from any answer, but the competition's state only from a successful
    // one. The rewards are handed on before the inbox message about them is deleted.
    const auto take = [=](Request::Response& response) {
        const bool isClaimed = response.result == Request::ResponseType::Success;
        if (isClaimed)
            CompetitionsHelper::Instance().OnStateChanged(response.competitionStateChanged);
        Account::Instance().Init(response.account, true);
        if (!isClaimed) {
            CompetitionsHelper::Instance().CheckCompetitionStatus(); // he may have it, though the answer got lost
            return refused(response.result);
        }
        const int competition = request.competitionId.Value(), milestone = request.milestoneId;
        Report("ClaimCompetitionMilestoneReward", {{"competitionId", competition}});
        Utils::Analitycs::RewardAnalytics::LogRewards(KitRewardExtensions::Convert(response.rewards),
                                                      "CompetitionMilestone",
                                                      {{"competitionId", competition}, {"milestoneId", milestone}});
        given(response.rewards);
        InboxMessage::DeleteNotSeenRewardsMessage(response.inboxMessageId);
    };
    Meta::ServerConnection::Ask(request, take, refused);
}

} // namespace

void CompetitionMilestoneView::OnInit(IViewRoot* topParent) {
    _claimButton->onClick.Add(this, &CompetitionMilestoneView::OnClaimButtonClick);
    // The event comes for every competition and also while the screen is off, so both are checked.
    // What is missed meanwhile is made up for by SetData when the screen opens.
    CompetitionsHelper::Instance().OnChanged.Add(this, [this](const Meta::CompetitionState& state) {
        if (ParentIsEnabled() && state.competitionId == _competition)
            SetData(_competition);
    });
}

// Ends in one of three ways: hidden if the competition has no milestones, the group for all
// rewards claimed if none is left, or the current milestone with either its counter or its claim
// button.
void CompetitionMilestoneView::SetData(Data::CompetitionDataId competition) {
    _competition = competition;
    const AbstractCompetitionData* data = CompetitionDataIdExtensions::GetData(competition);
    const bool hasMilestones = data && !data->rewards.milestones.empty();
    SetObjectActive(hasMilestones);
    if (!hasMilestones)
        return;
    const CompetitionInfo* info = InfoOf(competition);
    // An empty value means that every milestone is claimed. Without info the first milestone
    // stands in with its other fields at their defaults; front() is allowed here because an empty
    // list has returned above.
    const auto current = info ? info->CurrentMilestoneInfo()
                              : CompetitionInfo::MilestoneInfo{.milestone = data->rewards.milestones.front()};
    _allRewardsClaimedGroup->SetActive(!current);
    _hasActiveMilestonesGroup->SetActive(current.has_value());
    if (!current)
        return;
    // Kept for OnClaimButtonClick, so the claim names the milestone that is on view.
    _milestoneId = current->milestone.id;
    const MilestoneReward& reward = current->milestone.reward;
    _rewardView->SetData(reward);
    _claimGroup->SetActive(current->isReadyToClaim);
    _counterGroup->SetActive(!current->isReadyToClaim);
    // Both patterns take the same arguments: {0} the progress, {1} the color, {2} the goal. With
    // 40 of 100 points, the first colors "40 / 100" whole and the second only the 100.
    _counterLabel->SetText(
        Engine::Format(_isCounterWhite ? "<color={1}>{0} / {2}</color>" : "{0} / <color={1}>{2}</color>",
                       current->progressPoints, UIConfig::Instance().WhiteColorHex(), reward.threshold));
    _iconImage->Load(data->Look().rewardIconImageAssetReference);
    _progressBar->SetValue(static_cast<float>(current->progressPoints), static_cast<float>(reward.threshold));
}

bool CompetitionMilestoneView::HasReward() const {
    // Read from the button and not from the data, so it tells what the last SetData has shown and
    // is of no use before it.
    return _claimButton->IsActiveAndEnabled();
}

void CompetitionMilestoneView::OnParentDisable() {
    // The next SetData that shows a milestone loads the icon again.
    _iconImage->Unload();
}

void CompetitionMilestoneView::OnClaimButtonClick() {
    using Request = Meta::ClaimCompetitionMilestoneRewardRequest;
    using enum Request::ResponseType;
    Request request;
    request.competitionId = _competition;
    request.milestoneId = static_cast<std::uint8_t>(_milestoneId);
    // Nothing is set for success, because ClaimMilestone passes the new state to
    // CompetitionsHelper and the view follows its OnChanged.
    const Operation<Request> claim{
        .refusals = {{CompetitionNotAvailable, Say("dialog_message_competition_not_available")},
                     {MilestoneRewardCannotBeClaimed, Say("dialog_message_milestone_reward_cannot_be_claimed")}}};
    const AbstractCompetitionData* data = CompetitionDataIdExtensions::GetData(_competition);
    // Milestones borrow the opening visual of the level-up reward, under the competition's name,
    // or an empty one if its data is gone. The request is copied into the lambda, so a later
    // change of milestone in the view can't alter it.
    ClaimRewards(claim,
                 PlayerProgressionConfig::Instance().LevelupReward().kitOpeningVisual.For(
                     data ? data->Look().NameString() : std::string()),
                 [request](auto given, auto refused) { ClaimMilestone(request, given, refused); });
}

// The reward covers the places from firstPlace to its maxPosition. With three medals, place 1
// alone gets the medal at index 0, place 4 alone has index 3 and gets a label, and places 4 to 10
// get a label with 10.
void TopPlaceRewardView::SetPlaces(const TopPlaceReward& reward, int firstPlace) {
    SetData(reward);
    const Engine::Color dark = reward.backColor * 0.45f; // what is written there is white
    // The alpha is written as 1, so the darkening leaves the back opaque.
    _back->SetColor({dark.r, dark.g, dark.b, 1});
    // A maxPosition of 0 would turn into a huge index here, which the comparison with the number
    // of medals rejects.
    const auto place = static_cast<std::size_t>(reward.maxPosition - 1);
    const bool hasMedal = firstPlace == reward.maxPosition && place < _medals.size();
    _medal->SetObjectActive(hasMedal);
    if (hasMedal)
        _medal->SetSprite(_medals[place]);
    _placeLabel->SetText(hasMedal ? "" : TextsManager::GetTextFormat("reward_rating_top_label", reward.maxPosition));
}

// Elements are created when first needed and then reused. The loop runs to the larger of both
// counts, so that those left over from a longer list are switched off.
void TopPlaceRewardGroup::SetData(const std::vector<TopPlaceReward>& rewards) {
    const float height = _elementTemplate->GetRectTransform().SizeDelta().y;
    for (std::size_t i = 0; i < std::max(rewards.size(), _elements.size()); ++i) {
        if (i == _elements.size())
            _elements.push_back(&Utils::SceneObjectUtils::Instantiate(*_elementTemplate, &GetTransform()));
        TopPlaceRewardView& element = *_elements[i];
        element.SetObjectActive(i < rewards.size());
        if (i >= rewards.size())
            continue;
        // Odd indexes lie on the left and even ones on the right, except for the first, which has
        // a row to itself. A left one that comes last takes the full width too: of four rewards, 0
        // is alone, 1 and 2 share a row, and 3 is alone again.
        const bool isLeft = i % 2 == 1, isAlone = i == 0 || (isLeft && i + 1 == rewards.size());
        // The row is (i + 1) / 2 in whole numbers, so indexes 0 to 4 give rows 0, 1, 1, 2, 2.
        // Offsets go down from the top edge and are therefore negative: with a height of 100 and a
        // spacing of 8, row 1 begins at -108.
        const float top = -static_cast<float>((i + 1) / 2) * (height + _spacing);
        // Between anchors, so that it follows the window's width.
        const float left = isAlone || isLeft ? 0 : 0.5f, right = isAlone || !isLeft ? 1 : 0.5f;
        // Both vertical anchors are at the top, so the height stays fixed while the width
        // stretches.
        element.GetRectTransform().SetAnchors({left, 1}, {right, 1});
        // Each of a pair gives up half of the spacing at the middle: with 8, the left one ends 4
        // before it and the right one starts 4 after it.
        element.GetRectTransform().SetOffsets({left > 0 ? _spacing / 2 : 0, top - height},
                                              {right < 1 ? -_spacing / 2 : 0, top});
        // A reward starts one place after the previous one ends, so the list must be sorted by
        // maxPosition: 1, 3, 10 gives places 1, 2 to 3 and 4 to 10.
        element.SetPlaces(rewards[i], i == 0 ? 1 : rewards[i - 1].maxPosition + 1);
    }
}

void CompetitionPlayButton::Awake() {
    // Only passes the click on; what it leads to is decided by whoever listens.
    _playButton->onClick.Add(this, [this] { OnClick.Raise(); });
}

// The first case that fits wins: a missing clan comes before a match to return to, and that before
// the squad. The order matters, because a player without a clan can't be offered anything else
// here.
CompetitionUISettings::PlayButtonInfo
CompetitionUISettings::GetPlayButtonInfo(const AbstractCompetitionData& competition) {
    Group& group = Group::Instance();
    if (NeedsClan(competition))
        return {.label = TextsManager::GetText("clan_find")};
    if (ClientManager::Instance()->IsMatchWaiting())
        return {.label = WithWhoWaits(TextsManager::GetText("button_reconnection"))};
    // A competition for squads also gets the plain play button as long as no group is active.
    if (!IsForSquads(competition) || !group.IsGroupActive())
        return {TextsManager::GetText("competition_eventwindow_button_play"), true};
    const bool isReady = group.LocalPlayerInfo().isReady; // only for the squad's match, not for the competition
    // The last two values are opposites: a player who is ready is offered to cancel, one who isn't
    // is offered to get ready.
    return {WithWhoWaits(TextsManager::GetText(isReady ? "game_cancel" : "play_button_ready")), !isReady, isReady};
}

void CompetitionPlayButton::SetData(const AbstractCompetitionData& competition, bool isFirst) {
    _playButton->isDefault = isFirst;
    const CompetitionUISettings::PlayButtonInfo info = CompetitionUISettings::GetPlayButtonInfo(competition);
    _playButtonLabel->SetText(info.label);
    _quietFace->SetActive(info.isCancel);
    _playButtonImage->SetSprite(competition.Look().playButtonIconSprite);
    // The icon needs both a state that wants it and a look that has one; otherwise the image is
    // hidden and not left blank.
    _playButtonImage->SetObjectActive(info.showIcon && competition.Look().playButtonIconSprite);
}

// These subscriptions outlast a single opening, so the handlers of outside events check that the
// screen is enabled before they touch it.
void CompetitionScreen::Init() {
    _infoButton->onClick.Add(this, &CompetitionScreen::OnInfoButtonClick);
    // The clan is checked at the click and not remembered from the last update, so a player who
    // has joined one since goes on to play.
    _playButton->OnClick.Add(this, [this] {
        if (const AbstractCompetitionData* competition = Competition(); competition && NeedsClan(*competition))
            UIManager::Instance()->ActivateEmptyClanScreen();
        else
            OnPlayButtonClicked();
    });
    Group::Instance().onChanged.Add(this, [this](const std::optional<Meta::GroupInfo>&) {
        if (IsEnabled())
            UpdateStanding();
    });
    CompetitionsHelper::Instance().OnTimerEnd.Add(this, [this](CompetitionInfo& info) {
        if (!IsEnabled() || info.CompetitionData() != Competition())
            return;
        // Looked up anew, since the timer that ended may have been followed by another. With no
        // time left the screen updates at once, and FullUpdate leaves it if the competition is
        // gone. With time left, the update waits for the leaderboard's connection.
        const CompetitionInfo* now = InfoOf(_competitionId);
        if (!now || now->EndTimeout() <= 0)
            FullUpdate();
        else
            _leaderboard->AwaitConnection([this] { FullUpdate(); });
    });
    CompetitionsHelper::Instance().OnChanged.Add(this, [this](const Meta::CompetitionState& state) {
        if (IsEnabled() && state.competitionId == _competitionId)
            UpdateStanding();
    });
}

const AbstractCompetitionData* CompetitionScreen::Competition() const {
    const CompetitionInfo* info = InfoOf(_competitionId);
    return info ? info->CompetitionData() : nullptr;
}

// Newer configuration may lack it.
bool CompetitionScreen::HasEnded() const {
    // Asks the configuration alone, unlike Competition(), so a competition that is merely not
    // running isn't reported as ended.
    return !CompetitionDataIdExtensions::GetData(_competitionId);
}

bool CompetitionScreen::HasReadyButton() const {
    const AbstractCompetitionData* competition = Competition();
    // Goes by the kind of competition and not by whether a group is active now; GetPlayButtonInfo
    // looks at that.
    return competition && IsForSquads(*competition);
}

void CompetitionScreen::Enable(const EnableSate& state) {
    // The screen is filled only once the connection check lets it through.
    UIManager::ProcessAfterConnectionCheck([this] { FullUpdate(); }, {}, true);
}

void CompetitionScreen::Disable() {
    // FullUpdate loads both pictures again at the next opening; the milestone view unloads its own
    // icon.
    _iconImage->Unload();
    _backgroundImage->Unload();
}

void CompetitionScreen::FullUpdate() {
    const AbstractCompetitionData* competition = Competition();
    if (!competition) {
        // Without the competition there is nothing to show, so the player is taken home and then
        // told of the error.
        UIManager::Instance()->ActivateHomeScreen();
        PopupMessages().ShowErrorDuringPerformOperationMessage();
        return;
    }
    const CompetitionUISettings& look = competition->Look();
    _iconImage->Load(look.iconImageAssetReference);
    _backgroundImage->Load(look.backgroundImageAssetReference);
    _titleLabel->SetText(look.NameString());
    _titleLabel->SetColor(look.GeneralColor());
    UpdateStanding();
    _leaderboard->Actualize(_competitionId, Meta::GetCompetitionLeaderboardRequest::LeaderboardType::Default);
}

void CompetitionScreen::UpdateStanding() {
    const AbstractCompetitionData* competition = Competition();
    // Events may call this after the competition is gone. It then leaves everything as it is;
    // sending the player home is left to FullUpdate.
    if (!competition)
        return;
    _descriptionLabel->SetText(NeedsClan(*competition)
                                   ? UIConfig::GetColorizedString(TextsManager::GetText("competition_needs_clan"),
                                                                  UIConfig::Instance().goldColor)
                                   : competition->Look().CompetitionDescriptionString());
    _rewardsGroup->SetData(competition->rewards.topPlaceRewards); // he may have got one of them elsewhere
    // Has to come before the play button, which asks HasReward. In the other order the default
    // focus would follow the milestone shown before.
    milestoneView->SetData(_competitionId);
    _playButton->SetData(*competition, !milestoneView->HasReward());
}

void CompetitionScreen::UpdateScreen() {
    // Once the competition is gone, the last text stays on the timer.
    if (const CompetitionInfo* info = InfoOf(_competitionId))
        _timerLabel->SetText(
            TextsManager::GetTextFormat("competition_window_timer", Utils::TimeFormatter::Format(info->EndTimeout())));
}

void CompetitionScreen::OnDataChanged() {
    UpdateStanding();
}

void CompetitionScreen::OnInfoButtonClick() {
    // The text takes the golden color as {0} for its own markup.
    if (const AbstractCompetitionData* competition = Competition())
        Popups().ShowDialogMessage(
            Engine::Format(competition->Look().CompetitionInfoString(), UIConfig::Instance().GoldColorHex()));
}

void CompetitionScreen::OnPlayButtonClicked() {
    // The competition is looked up inside the callback, because it may end before the welcome is
    // through; the click then does nothing.
    TutorialPopup::WelcomeThen([this] {
        if (const AbstractCompetitionData* competition = Competition())
            competition->OnPlayButtonClick();
    });
}

AbstractScreen::AnalyticsParams CompetitionScreen::GetAnalyticsEventParams() const {
    // Without a running competition no id is reported, even though the screen still holds one.
    return Competition() ? AnalyticsParams{{"competitionId", _competitionId.Value()}} : AnalyticsParams{};
}

} // namespace Game::UI
