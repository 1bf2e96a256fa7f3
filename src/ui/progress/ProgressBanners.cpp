/*
 * Feeds the banners and status views for competitions, rating and the reward pass. Competitions
 * come sorted from CompetitionsHelper, are filtered by screen node and then shown one after
 * another, while LeaderboardNotificationView brings up a changed standing for a while. The rating
 * and pass banners rebuild themselves in UpdateView when they turn into sight or their data
 * changes. Some state lives in the widgets: whether a claim group is active is read back later, so
 * UpdateView has to run before that answer means anything. Images loaded for a view are given back
 * when it is cleaned up or turned away.
 */
#include "ui/progress/ProgressBanners.h"

#include "config/ids/IdExtensions.h"
#include "content/look/CompetitionUISettings.h"
#include "content/look/RewardPassUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/NavigationGraph.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/competitions/Competitions.h"
#include "progression/passes/PassInfo.h"
#include "progression/passes/RewardPassData.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/progress/RatingTablesScreen.h"
#include "ui/shop/KitOpeningScreen.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/input/Swipe.h"
#include "ui/widgets/lists/PositionIndicator.h"

#include <algorithm>

namespace Game::UI {

REFLECT(LeaderboardBannerItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_timerLabel),
        FIELD(_titleLabel), FIELD(_positionGroup), FIELD(_positionLabel), FIELD(_riseArrow), FIELD(_fallArrow),
        FIELD(_backBlankImage), FIELD(_readyToClaimGroup), FIELD(_backImage), FIELD(_useMiniPropeties))
REFLECT(LeaderboardBannerCrossFadeDataSwitcher, ScrollItemViewCrossFadeDataSwitcher, FIELD(_positionIndicator))
REFLECT(LeaderboardStatusViewCrossFadeDataSwitcher, ScrollItemViewCrossFadeDataSwitcher)
REFLECT(LeaderboardNotificationView, AbstractScreenView, FIELD(_view), FIELD(_contentGroup))
REFLECT(CompetitionBanner, AbstractBanner)
REFLECT(RatingProgressionBanner, AbstractBanner, FIELD(_headerLabel), FIELD(_unlockedLabel), FIELD(_ratingValueLabel),
        FIELD(_progressBar), FIELD(_rewardView), FIELD(_divisionImage), FIELD(_claimRewardGroup))

REFLECT(RaduzevivBanner, AbstractBanner, FIELD(_rewardPassId), FIELD(_passEventId), FIELD(_eventScreenNodeId),
        FIELD(_titleLabel), FIELD(_timerLabel), FIELD(_backgroundAsyncImage), FIELD(_picture), FIELD(_claimRewardGroup),
        FIELD(_rewardPassGroup), FIELD(_passName), FIELD(_shieldAsyncImage), FIELD(_levelLabel),
        FIELD(_rewardPassLevelProgressBar))
REFLECT(RatingInfoScreenView, AbstractScreenView, FIELD(_ratingLabel), FIELD(_ratingIcon), FIELD(_ratingCircleImage),
        FIELD(_divisionLabel), FIELD(_ratingTableButton))

using Competition::CompetitionInfo;
using Competition::CompetitionsHelper;

namespace {

// There may be no current milestone, hence the null check before its flag is read.
bool HasRewardToClaim(const CompetitionInfo* info) {
    return info->CurrentMilestoneInfo() && info->CurrentMilestoneInfo()->isReadyToClaim;
}

// HasInstance comes first, so that Instance is not asked for a connection that does not exist yet.
bool IsOnline() {
    return Meta::ServerConnection::HasInstance() && Meta::ServerConnection::Instance()->IsAuthed();
}

} // namespace

void LeaderboardBannerItemView::OnInit() {
    _button->onClick.Add(this, [this] {
        // The click does nothing while the item has no data or the UI manager is busy.
        if (Data() && !UIManager::Instance()->IsBusy())
            Data()->CompetitionData()->OnLobbyButtonClick();
    });
}

void LeaderboardBannerItemView::OnDataSet(CompetitionInfo* info) {
    if (!info)
        return;
    // A competition without banner settings leaves the look as it was; the standing below is still
    // updated.
    if (const BannerUISettings* look = info->CompetitionData()->Look().bannerUISettings)
        ShowLook(*look);
    const bool isReady = HasRewardToClaim(info);
    const CompetitionInfo::PositionInfo& place = info->positionInfo;
    _readyToClaimGroup->SetActive(isReady);
    // The place gives way to the claim notice, and a position of 0 counts as no place. So position
    // 7 shows its group unless a reward is ready.
    _positionGroup->SetActive(!isReady && place.position > 0);
    _positionLabel->SetText(TextsManager::GetTextFormat("event_place", place.position));
    _riseArrow->SetActive(place.status == Competition::PositionStatus::Rise);
    _fallArrow->SetActive(place.status == Competition::PositionStatus::Fall);
    // Sets the countdown at once instead of leaving the previous competition's time until the next
    // update.
    UpdateView();
}

// Applies the competition's own look. The mini flag picks other places for the two status groups
// and another background, but the title has one set of values for both sizes. Without a font in
// the settings the label keeps its present one.
void LeaderboardBannerItemView::ShowLook(const BannerUISettings& look) {
    const auto place = [](const Engine::SceneObject& part, Engine::Vector2 position) {
        part.GetComponent<Engine::RectTransform>()->SetAnchoredPosition(position);
    };
    if (look.nameFont)
        _titleLabel->SetFont(look.nameFont);
    _titleLabel->SetText(TextsManager::GetText(look.nameLocKey));
    _titleLabel->SetColor(look.nameColor);
    _titleLabel->SetFontSize(look.nameFontSize);
    _titleLabel->SetResizeTextMaxSize(look.nameFontSize);
    _titleLabel->GetRectTransform().SetSizeDelta(look.titleRectSize);
    place(_titleLabel->GetSceneObject(), look.titlePosition);
    place(*_positionGroup, _useMiniPropeties ? look.miniIndicatorAnchoredPosition : look.indicatorAnchoredPosition);
    place(*_readyToClaimGroup, _useMiniPropeties ? look.miniReadyLabelPosition : look.readyLabelPosition);
    _backBlankImage->SetColor(look.blankBackgroundColor);
    _backImage->Load(_useMiniPropeties ? look.miniBackgroundImageAssetReference : look.backgroundImageAssetReference);
}

void LeaderboardBannerItemView::UpdateView() {
    if (Data())
        _timerLabel->SetText(TextsManager::GetTextFormat("competition_event_banner_timer_3",
                                                         Utils::TimeFormatter::Format(Data()->EndTimeout())));
}

// Gives back the background that ShowLook loaded.
void LeaderboardBannerItemView::Cleanup() {
    _backImage->Unload();
}

// Sorting by id gives the banners a fixed order, whatever order the helper returns them in.
std::vector<CompetitionInfo*> LeaderboardBannerCrossFadeDataSwitcher::GetActualCompetitionInfos() {
    auto infos = CompetitionsHelper::Instance().TryToGetActualCompetitionInfos<AbstractCompetitionData>();
    std::ranges::sort(infos, {}, [](const CompetitionInfo* info) { return info->CompetitionData()->id; });
    return infos;
}

std::vector<ScrollRecord> LeaderboardBannerCrossFadeDataSwitcher::TryToGetData(Data::UINavigationNodeId node) {
    std::vector<ScrollRecord> records;
    for (CompetitionInfo* info : GetActualCompetitionInfos())
        if (info->CompetitionData()->ShouldShowStatusBanner(node))
            records.emplace_back(info);
    return records;
}

void LeaderboardBannerCrossFadeDataSwitcher::OnInit(IViewRoot* topParent) {
    ScrollItemViewCrossFadeDataSwitcher::OnInit(topParent);
    _positionIndicator->Init();
    // The base can only step forward, so a step back goes round the whole ring: with 4 items,
    // going back from index 2 takes 3 steps, over 3 and 0 to 1. With one item the backward loop
    // does not run at all. The size of the step does not matter, just its sign.
    GetSceneObject().AddComponent<Swipe>().onTurn.Add(this, [this](int step) {
        for (int i = step > 0 ? 1 : Count() - 1; i > 0; --i) // the one before comes after all others
            ShowNext();
    });
    CompetitionsHelper& competitions = CompetitionsHelper::Instance();
    // Both a new state and a timer running out can change which competitions belong here, so the
    // list is built anew instead of updating one item.
    competitions.OnChanged.Add(this, [this](const Meta::CompetitionState&) { FullUpdate(); });
    competitions.OnTimerEnd.Add(this, [this](CompetitionInfo&) { FullUpdate(); });
}

void LeaderboardBannerCrossFadeDataSwitcher::OnParentUpdate() {
    ScrollItemViewCrossFadeDataSwitcher::OnParentUpdate();
    _positionIndicator->UpdateIndicator();
}

void LeaderboardBannerCrossFadeDataSwitcher::ShowNext() {
    ScrollItemViewCrossFadeDataSwitcher::ShowNext();
    // Must follow the base call, which moves the current index that the indicator scrolls to.
    ShowPosition();
}

void LeaderboardBannerCrossFadeDataSwitcher::ShowPosition() {
    _positionIndicator->ScrollTo(CurrentIndex(), Count());
}

void LeaderboardStatusViewCrossFadeDataSwitcher::OnInit(IViewRoot* topParent) {
    ScrollItemViewCrossFadeDataSwitcher::OnInit(topParent);
    // Under a root that is not a screen the cast gives null and the node keeps its earlier value.
    if (const auto* screen = dynamic_cast<const AbstractScreen*>(topParent))
        _nodeId = screen->GetTransitionNodeId();
}

void LeaderboardNotificationView::OnInit(IViewRoot* topParent) {
    // The view starts hidden and waits for a change of standing.
    Hide();
    CompetitionsHelper::Instance().OnChanged.Add(this, [this](const Meta::CompetitionState& state) {
        const AbstractCompetitionData* competition = CompetitionDataIdExtensions::GetData(state.competitionId);
        const std::pair standing(state.position, state.points);
        // The order of these checks matters: the standing is stored last, so a change that comes
        // while the parent is disabled is not marked as told. After telling (5, 120), the same
        // pair again is ignored, while (4, 130) is shown.
        if (!ParentIsEnabled() || !dynamic_cast<const BattleRoyaleCompetitionData*>(competition) ||
            std::exchange(_told, standing) == standing)
            return;
        _competition = state.competitionId;
        // An older run has to stop first, or its closing Hide would cut the new notice short and
        // clear the competition.
        StopAllRoutines();
        StartRoutine(Show());
    });
}

// What the player left before he had seen it is shown again.
void LeaderboardNotificationView::OnParentEnable(const EnableSate& state) {
    // Show clears the competition at its end, so a valid one here means that the notice was
    // interrupted. Entering the screen other than by return drops it.
    if (_competition.IsValidValue() && state.isReturn)
        StartRoutine(Show());
    else
        _competition = {};
}

// Leaves the competition set on purpose of OnParentEnable, which needs it to show the notice
// again.
void LeaderboardNotificationView::OnParentDisable() {
    StopAllRoutines();
    Hide();
}

// Runs the notice from fade in to fade out. The competition is forgotten at the very end, so a run
// stopped halfway can be repeated. If the competition is no longer current, nothing is shown.
Engine::Routine LeaderboardNotificationView::Show() {
    CompetitionInfo* info = CompetitionsHelper::Instance().TryToGetActualCompetitionInfo(_competition);
    if (!info)
        co_return;
    _view->SetShown(true);
    _view->SetData(info);
    _contentGroup->Show();
    co_await Engine::Seconds(SHOW_TIME);
    _contentGroup->Hide();
    // Waits out the fade, since Hide switches the view off at once and would cut it.
    co_await Engine::Seconds(_contentGroup->FadeTime());
    Hide();
    _competition = {};
}

void LeaderboardNotificationView::Hide() {
    _contentGroup->Hide(Fade::None);
    _view->Cleanup();
    _view->SetShown(false);
}

BannerPriority CompetitionBanner::GetPriority() const {
    const auto infos = LeaderboardBannerCrossFadeDataSwitcher::GetActualCompetitionInfos();
    // A waiting reward raises the priority even if its competition would not show a status banner,
    // so this is checked before the filter below.
    if (std::ranges::any_of(infos, HasRewardToClaim))
        return AlertedPriority();
    const auto isShown = [](const CompetitionInfo* info) {
        return info->CompetitionData()->ShouldShowStatusBanner({});
    };
    return std::ranges::any_of(infos, isShown) ? AbstractBanner::GetPriority() : BannerPriority::Inactive;
}

// Answers from the group's active state, which is as fresh as the last UpdateView.
bool RatingProgressionBanner::HasReward() const {
    return _claimRewardGroup->IsActiveSelf();
}

void RatingProgressionBanner::OnTurn(bool isShown) {
    if (isShown)
        UpdateView();
}

void RatingProgressionBanner::OnDataChanged() {
    UpdateView();
}

// Chooses one of four things to show: a reward to claim, the next reward or unlock on the road,
// the next division, or just the present rating. The flags are worked out first, and the widgets
// then follow from them.
void RatingProgressionBanner::UpdateView() {
    const RatingProgressionConfig& road = RatingProgressionConfig::Instance();
    if (road.rewardsLine.empty())
        return;
    const PlayerProgressionConfig& divisions = PlayerProgressionConfig::Instance();
    const int rating = Account::Instance().Rating();
    const RatingProgressionConfig::Position place = road.GetRewardDataByRating(rating);
    const int reached = place.index;
    const RatingReward* next = place.next;
    const int claimed = road.GetRewardDataByRating(Account::Instance().MaxClaimedRatingReward()).index;
    // Nothing can be claimed unless the rating has passed the last claimed entry. The entry found
    // may still lie beyond the reached one, which canClaim rules out.
    const int claimable = claimed < reached ? road.GetNextClaimableRewardInd(claimed) : -1;
    const bool canClaim = claimable >= 0 && claimable <= reached;

    // With claimed 3 and reached 5, a claimable 4 is shown itself. If the claimable one is 7,
    // entry 6 is shown as the next, while a click leads to 7. This counts on next being the entry
    // at reached + 1.
    const int stop = canClaim ? claimable : next ? reached + 1 : reached;
    // The lower bound guards against a negative index when no entry has been reached.
    const RatingReward& shown = road.rewardsLine[std::max(stop, 0)];
    _target = claimable >= 0 ? claimable : stop; // maybe further ahead
    // With reached 4 and claimed 6, entry 5 was already given out, so the banner must not promise
    // it again and turns to the division instead.
    const bool isTaken = reached < claimed;      // before the rating fell
    const bool isReward = shown.IsItemsListType() && !shown.IsUseless() && (canClaim || (next && !isTaken));
    // Item lists count as nothing new here because isReward has already dealt with the useful
    // ones; what remains new is an unlock.
    const bool isNothingNew = isTaken || shown.IsNoRewardType() || shown.IsItemsListType();
    const auto& present = divisions.GetDivisionIconSet(rating);
    const bool isRewarded = canClaim || isReward;
    // Nothing comes after the last division but what is still new on the road.
    const bool hasGoal = next && (isRewarded || !isNothingNew || !present.isCup);
    const bool isDivision = hasGoal && !isRewarded && isNothingNew;
    // While a reward waits to be claimed, the goal is still the next entry's rating, not that of
    // the claimable one.
    const int to = isDivision ? present.upperRatingLevel : hasGoal ? next->requiredRating : rating;
    const auto& division = isDivision ? divisions.GetDivisionIconSet(to)
                           : hasGoal  ? divisions.GetDivisionIconSet(shown.requiredRating)
                                      : present;
    _claimRewardGroup->SetActive(canClaim);
    // Without a reward the view gets an empty list id, and the division picture takes its place.
    _rewardView->ShowList(isReward ? shown.GetKitItemsListId() : Data::KitItemsListId(), shown.kitTemplateId);
    _divisionImage->SetObjectActive(!isReward);
    _divisionImage->SetSprite(division.Icon());
    const bool isUnlocked = hasGoal && !isRewarded && !isNothingNew;
    _headerLabel->SetText(TextsManager::GetText(canClaim                 ? "rating_banner_default_caption"
                                                : isReward || isUnlocked ? "rating_banner_next_reward"
                                                : hasGoal                ? "gameresults_next_rating"
                                                                         : "gameresults_current_rating"));
    // Set to empty in the other cases, so that the name of an earlier unlock does not linger.
    _unlockedLabel->SetText(isUnlocked ? RatingNode::NameOfUnlocked(shown) : "");
    const std::string value = UIConfig::FormatValueWithCurrencyDelimiter(rating);
    _ratingValueLabel->SetText(hasGoal ? value + " / " + UIConfig::FormatValueWithCurrencyDelimiter(to) : value);
    // At rating 450 with a goal of 600 the label reads 450 / 600 and the bar gets the same two
    // numbers, measured from 0 and not from the last entry.
    _progressBar->SetFillAmount(RatingNode::ShareOfWay(0, to, rating)); // as the numbers above it
}

void RatingProgressionBanner::OnClick() {
    UIManager::Instance()->ActivateRatingTablesScreen(RatingTablesScreen::RoadTab, _target);
}

// A pass on the current schedule goes before the one set on the banner, which serves as the
// fallback.
Data::RewardPassDataId RaduzevivBanner::PassId() const {
    const auto* pass = ScheduleConfig::Instance().GetCurrentInstance<RewardPassData>();
    return pass ? pass->RewardPassDataId() : _rewardPassId;
}

// Null while offline or when the account holds no such pass, so callers have to check it.
const RewardPassInfo* RaduzevivBanner::Pass() const {
    return IsOnline() ? Account::Instance().GetRewardPassInfo(PassId()) : nullptr;
}

// The banner's own pass is held back while a valid event other than _passEventId is current. A
// different pass from the schedule is shown whatever the event.
bool RaduzevivBanner::IsPassShown() const {
    const EventData& event = *EventData::CurrentInstance();
    return Pass() && (PassId() != _rewardPassId || !event.IsValid() || event.EventId() == _passEventId);
}

BannerPriority RaduzevivBanner::GetPriority() const {
    if (!Pass() || !EventData::CurrentInstance()->EventViewTemplate()) // without a page it would lead nowhere
        return BannerPriority::Inactive;
    return HasEventScreenAlerts() ? AlertedPriority() : AbstractBanner::GetPriority();
}

bool RaduzevivBanner::HasEventScreenAlerts() const {
    return NavigationGraph::IsPainted(_eventScreenNodeId);
}

void RaduzevivBanner::OnTurn(bool isShown) {
    if (isShown) {
        UpdateView();
        // The event may come back empty, in which case nothing is sent.
        if (auto event = Utils::AnalyticsEvent::CreatePerSessionEvent("RecommendationShow"))
            event->AddParams({{"recommendationType", "raduzeviv"}}).Send();
        // Without this return the images that UpdateView has just asked for would be unloaded
        // again.
        return;
    }
    for (AsynchronousImage* image : {_backgroundAsyncImage, _picture, _shieldAsyncImage})
        image->Unload();
}

void RaduzevivBanner::OnDataChanged() {
    UpdateView();
}

// Sets what depends on the event first, then what needs a pass. With no pass it stops halfway, so
// the end time, background, shield, level and bar keep their earlier values.
void RaduzevivBanner::UpdateView() {
    const EventData& event = *EventData::CurrentInstance();
    const bool canClaim = HasEventScreenAlerts();
    const RewardPassInfo* pass = Pass();
    _titleLabel->SetText(event.IsValid() ? TextsManager::GetText(event.EventName())
                         : pass          ? TextsManager::GetText(pass->passData->Look().NameLocalizationKey())
                                         : "");
    _titleLabel->SetColor(event.GeneralColor());
    _picture->Load(event.QuestSubviewData()._imageReference);
    _claimRewardGroup->SetActive(canClaim);
    _rewardPassGroup->SetActive(IsPassShown() && !canClaim);
    _passName->SetActive(IsPassShown());
    if (!pass) {
        // Offline a missing pass is expected, since Pass gives null then; it is an error just
        // while online.
        if (IsOnline())
            Engine::Log::Error("Reward pass info is null. id: {0}", PassId().Value());
        return;
    }
    // The countdown follows what the banner presents: the pass's own end while the pass is shown,
    // otherwise the end of the event.
    _endTimestamp = IsPassShown() ? ScheduleConfig::Instance().GetInstanceEndTimestamp(pass->passData).second
                                  : EventData::CurrentEndTimestamp();
    const RewardPassUISettings& look = pass->passData->Look();
    _backgroundAsyncImage->Load(look.BannerBackSpriteAssetReference());
    if (const RewardPassRowUISettings* row = look.GetRowSettings(pass->GetMaxAvailableRowId()))
        _shieldAsyncImage->Load(row->bannerProgressIconSpriteReference);
    const RewardPassInfo::ObjectiveInfo& objective = pass->currentObjectiveInfo;
    // At the end the label shows the number of levels and the bar gets 1 of 1, which avoids a
    // maximum of 0. Before that the label is one below uiLevel: 5 gives 4, and 0 stays 0.
    const bool isAtEnd = objective.requiredProgress == 0; // nothing is left to reach
    _levelLabel->SetText(
        std::to_string(isAtEnd ? static_cast<int>(pass->passData->levels.size()) : std::max(objective.uiLevel - 1, 0)));
    _rewardPassLevelProgressBar->SetValue(isAtEnd ? 1 : static_cast<float>(objective.currentProgress),
                                          isAtEnd ? 1 : static_cast<float>(objective.requiredProgress));
}

void RaduzevivBanner::OnParentUpdate() {
    // Compares the alert with what is on display, so the full rebuild runs when the two differ.
    // UpdateView brings them into line again, and the timer below is rewritten either way.
    if (_claimRewardGroup->IsActiveSelf() != HasEventScreenAlerts())
        UpdateView();
    _timerLabel->SetText(TextsManager::GetTextFormat(
        "competition_event_banner_timer_3",
        "<b>" + Utils::TimeFormatter::Format(Meta::ServerTime::GetRemainingSeconds(_endTimestamp)) + "</b>"));
}

void RaduzevivBanner::OnClick() {
    UIManager::Instance()->ActivateEventScreen();
}

void RatingInfoScreenView::OnInit(IViewRoot* topParent) {
    _ratingTableButton->onClick.Add(this, [] {
        UIManager::ProcessAfterConnectionCheck([] { UIManager::Instance()->ActivateProfileScreen(); }, {}, true);
    });
}

// The rating may have changed while the parent was disabled, so the view is filled again on
// enabling.
void RatingInfoScreenView::OnParentEnable(const EnableSate& state) {
    OnDataChanged();
}

void RatingInfoScreenView::OnDataChanged() {
    const PlayerProgressionConfig& config = PlayerProgressionConfig::Instance();
    const int rating = Account::Instance().Rating();
    const PlayerProgressionConfig::DivisionIconSet& division = config.GetDivisionIconSet(rating);
    _divisionLabel->SetText(TextsManager::GetText(division.name));
    _ratingLabel->SetText(UIConfig::FormatValueWithCurrencyDelimiter(rating));
    _ratingIcon->SetSprite(division.Icon());
    // The ring spans the present division, unlike the banner's bar, which starts from 0: for a
    // division from 1000 to 1500 and a rating of 1200 those three numbers are passed. A cup
    // division gets a full ring.
    _ratingCircleImage->SetFillAmount(
        division.isCup ? 1 : RatingNode::ShareOfWay(division.lowerRatingLevel, division.upperRatingLevel, rating));
}

} // namespace Game::UI
