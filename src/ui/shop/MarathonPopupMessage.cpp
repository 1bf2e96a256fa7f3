/*
 * Shows the active marathon in a popup with a cell for each day, and in a small view on a screen.
 * Both read the account's count of claimed rewards, which is also the index of the next reward. In
 * the popup, UpdateDays fills the cells and resets the shown time, so that the next UpdatePopup
 * renews button and countdown; UpdatePopup in turn calls UpdateDays when a reward becomes due.
 * Claim sends the request, and changes of the account refresh whatever is visible. The popup notes
 * the day in seenDay, by which ShowNewDay knows whether to come up.
 */
#include "ui/shop/MarathonPopupMessage.h"

#include "account/GivenRewards.h"
#include "account/PassClaims.h"
#include "account/PlayerLocal.h"
#include "config/ids/IdExtensions.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "progression/MarathonData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "progression/schedule/ScheduleManager.h"
#include "shop/RewardOperation.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/KitContentView.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/shop/RandomRewardPreviews.h"
#include "ui/shop/RewardGridScreen.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>

namespace Game::UI {

REFLECT(MarathonPopupMessage, SimplePopupMessage, FIELD(_days), FIELD(_claimButton), FIELD(_claimButtonLabel),
        FIELD(_claimButtonFX), FIELD(_timerLabel), FIELD(_nextRewardLabel))
REFLECT(MarathonTimerView, AbstractScreenView, FIELD(_weekFillBar), FIELD(_timer), FIELD(_kitContentView),
        FIELD(_completedMarathonGroup), FIELD(_readyGroup), FIELD(_button))

namespace {

// The day is kept as the count of claimed rewards. While this is empty it differs from any count,
// so the first ready reward is new.
constinit const PlayerLocal<std::optional<int>> seenDay; // with a reward that was ready

// A result that is not null also means that ActiveMarathon has a value, which is why callers
// dereference it without asking again.
const MarathonData* RunningMarathon() {
    const auto& marathon = Account::Instance().ActiveMarathon();
    return marathon ? MarathonIdExtensions::GetData(marathon->marathonId) : nullptr;
}

void NoteSeenDay() {
    if (const Account::Marathon* ready = Account::Instance().TryToGetReadyToShowMarathon())
        *seenDay = ready->claimedRewardsCount;
}

// With 3 of 7 rewards claimed and no time remaining, the fourth is due. With 7 of 7 claimed
// nothing is, whatever the time says.
bool IsRewardDue(const MarathonData& marathon) {
    const auto& progress = *Account::Instance().ActiveMarathon();
    return static_cast<std::size_t>(progress.claimedRewardsCount) < marathon.Rewards().size() &&
           progress.RewardRemainingTime() == 0;
}

// A day that is over goes on showing what it gave.
std::shared_ptr<const PassReward> RewardOf(const MarathonData& marathon, std::size_t day) {
    // With 3 days claimed, indices 0 to 2 are looked up among the given rewards, while 3 and later
    // are copied from the marathon's own list.
    const PassReward& reward = marathon.Rewards()[day].Reward();
    const int index = static_cast<int>(day);
    if (index >= Account::Instance().ActiveMarathon()->claimedRewardsCount)
        return std::make_shared<PassReward>(reward);
    return GivenRewards::Find(reward, {.track = GivenRewards::Track::Marathon, .id = marathon.id, .level = index});
}

} // namespace

void MarathonPopupMessage::Open() {
    const MarathonData* marathon = RunningMarathon();
    if (marathon && marathon->PopupMessage())
        PopupMessages().RegisterPopupMessage(*marathon->PopupMessage())->SetDataAndShow(nullptr);
}

bool MarathonPopupMessage::ShowNewDay() {
    // If the popup was seen with 2 rewards claimed, it stays away while the count is 2. Once the
    // count is 3 and that reward is ready, it may come again. The noting is handed on as a
    // callback, not done here, so a popup that is turned down here does not count as seen by this
    // call.
    const Account::Marathon* ready = Account::Instance().TryToGetReadyToShowMarathon();
    const MarathonData* marathon = RunningMarathon();
    return ready && *seenDay != ready->claimedRewardsCount && marathon && marathon->PopupMessage() &&
           Popups().ShowPopupMessage(*marathon->PopupMessage(), nullptr, &NoteSeenDay);
}

bool MarathonPopupMessage::HasOccasion() const {
    return RunningMarathon();
}

void MarathonPopupMessage::OnInit() {
    _claimButton->onClick.Add(this, &MarathonPopupMessage::Claim);
    for (std::size_t i = 0; i < _days.size(); ++i)
        _days[i]->onClick.Add(this, [this, i] { LookInto(i); });
    // A hidden popup can skip this, since OnDataSet fills the days anew.
    Account::OnChanged().Add(this, [this] {
        if (IsVisible())
            UpdateDays();
    });
}

void MarathonPopupMessage::UpdatePopup() {
    const MarathonData* marathon = RunningMarathon();
    if (!marathon)
        return;
    NoteSeenDay(); // also when he has opened it himself
    const auto& progress = *Account::Instance().ActiveMarathon();
    const bool isOver = static_cast<std::size_t>(progress.claimedRewardsCount) >= marathon->Rewards().size();
    const int left = isOver ? 0 : progress.RewardRemainingTime();
    // The texts are renewed only when the time has changed. UpdateDays sets the shown time to -1,
    // so that a claim gets through here even if the time is 0 both before and after.
    if (std::exchange(_shownTime, left) == left)
        return;
    // When the wait runs out, the cell of the next day has to change too. UpdateDays also brings
    // _isDue up to date, on which the button below depends.
    if (IsRewardDue(*marathon) != _isDue)
        UpdateDays();
    _claimButtonLabel->SetText(_isDue ? "str_get_it" : "teaser_button_close");
    _claimButtonFX->SetActive(_isDue);
    _timerLabel->SetText(left == 0 ? std::string() : Utils::TimeFormatter::Format(left));
}

void MarathonPopupMessage::OnHideRoutineFinish() {
    for (RewardCellView* day : _days)
        day->Hide();
}

void MarathonPopupMessage::UpdateDays() {
    const MarathonData* marathon = RunningMarathon();
    if (!marathon)
        return Hide(false);
    _isDue = IsRewardDue(*marathon);
    const std::vector<MarathonReward>& rewards = marathon->Rewards();
    const auto claimed = static_cast<std::size_t>(Account::Instance().ActiveMarathon()->claimedRewardsCount);
    for (std::size_t i = 0; i < _days.size(); ++i) {
        // Cells beyond the marathon's length are hidden, so a marathon of 5 days leaves the last
        // two of 7 cells out.
        if (i >= rewards.size()) {
            _days[i]->Hide();
            continue;
        }
        const auto reward = RewardOf(*marathon, i);
        // Days are counted from 1 for the player, and from 0 in the list.
        RewardCellData day = RewardCellData::Of(static_cast<int>(i) + 1, *reward);
        day.label = TextsManager::GetTextFormat("daily_reward_message_day", day.key);
        day.title = DescriptionOf(*reward);
        // With 2 rewards claimed, cells 0 and 1 are owned, and cell 2 is the one that can be
        // ready.
        day.isOwned = i < claimed;
        day.act = [this] { // by the button below, where a gamepad begins
            Claim();
        };
        _days[i]->SetData(day, _isDue && i == claimed);
    }
    _shownTime = -1;
    UpdateNextRewardLabel();
}

// Only when there is time enough for one more.
void MarathonPopupMessage::UpdateNextRewardLabel() {
    const MarathonData& marathon = *RunningMarathon();
    const auto& progress = *Account::Instance().ActiveMarathon();
    constexpr int hour = 3600;
    const int end = ScheduleConfig::Instance().GetCurrentTimeBounds<MarathonData>().endTimestamp;
    // If a reward can be claimed now, the next one takes a whole timeout from here; otherwise it
    // is what remains of the current wait.
    const int wait =
        progress.RewardRemainingTime() > 0 ? progress.RewardRemainingTime() : marathon.RewardClaimTimeout();
    // The marathon must have a reward after the one now in turn, and its end, less an hour to
    // spare, must lie beyond the wait. With a wait of 72000 seconds, an end in 80000 leaves 76400
    // and the label shows; an end in 75000 leaves 71400 and it does not.
    const bool hasNext = static_cast<std::size_t>(progress.claimedRewardsCount) + 1 < marathon.Rewards().size() &&
                         Meta::ServerTime::GetRemainingSeconds(end) - hour > wait;
    _nextRewardLabel->SetObjectActive(hasNext);
    _nextRewardLabel->SetText(TextsManager::GetTextFormat(
        "marathon_next_reward_label", Utils::TimeFormatter::FormatHours(marathon.RewardClaimTimeout())));
}

// The cells keep their index from OnInit, whichever marathon runs later, so the index is checked
// against the current rewards.
void MarathonPopupMessage::LookInto(std::size_t day) {
    const MarathonData* marathon = RunningMarathon();
    if (marathon && day < marathon->Rewards().size() && !UIManager::Instance()->IsBusy())
        RewardPreview::Of(*RewardOf(*marathon, day)).Open();
}

void MarathonPopupMessage::Claim() {
    const MarathonData* marathon = RunningMarathon();
    if (UIManager::Instance()->IsBusy())
        return;
    // With nothing to claim, the button just closes the popup.
    if (!marathon || !Account::Instance().TryToGetReadyToShowMarathon())
        return Hide(false);
    // Read before the request, because the count moves on with the claim. With 2 claimed, this is
    // index 2, the third reward.
    const auto next = static_cast<std::size_t>(Account::Instance().ActiveMarathon()->claimedRewardsCount);
    // Once the player has it, another one stands for this day.
    const KitOpeningVisual visual =
        marathon->Rewards()[next].Reward().KitOpeningVisual().For(TextsManager::GetText("marathon_title"));
    using Request = Meta::ClaimMarathonRewardsRequest;
    // It comes by itself once a day anyway, and the player may look at the days at any time.
    const auto giveUp = [this](std::string_view textKey) {
        // Each refusal gets a handler of its own, which tells the reason and then closes the
        // popup, as there is nothing left to claim in it.
        return [this, say = Say(textKey)] {
            say();
            Hide(false);
        };
    };
    const Operation<Request> claim{
        .refusals = {{Request::ResponseType::MarathonNotAvailable, giveUp("str_marathon_error_marathon_not_available")},
                     {Request::ResponseType::RewardNotAvailable, giveUp("str_marathon_error_reward_not_available")}}};
    // The callback takes a copy of the id, so it needs neither the marathon's data nor this popup
    // when it runs.
    ClaimRewards(claim, visual, [id = Data::MarathonId(marathon->id)](auto given, auto refused) {
        ClaimMarathonReward(id, given, refused);
    });
}

void MarathonTimerView::OnInit(IViewRoot* topParent) {
    _button->onClick.Add(this, [] {
        if (!UIManager::Instance()->TryToShowConnectionWarning())
            MarathonPopupMessage::Open();
    });
    // The screen tells a hidden view of no change, and before the login there is no marathon.
    const auto update = [this] {
        if (ParentIsEnabled())
            UpdateView();
    };
    // A claim changes the account, while a start or an end changes the schedule, so the view
    // listens to both.
    Account::OnChanged().Add(this, update);
    Managers::ScheduleManager::Instance()->GetManager<MarathonData>().OnEntriesGroupUpdate.Add(
        this, [update](const auto&) { update(); });
}

void MarathonTimerView::OnParentEnable(const EnableSate& state) {
    UpdateView();
}

void MarathonTimerView::OnParentDisable() {
    _kitContentView->Cleanup();
}

void MarathonTimerView::UpdateView() {
    const MarathonData* marathon = RunningMarathon();
    // A marathon without rewards counts as off. Below, the number of days is a divisor, and one
    // less than it is an index.
    const bool isOn = marathon && marathon->IsActive() && !marathon->Rewards().empty();
    SetObjectActive(isOn);
    if (!isOn)
        return _kitContentView->Cleanup();
    const std::size_t days = marathon->Rewards().size();
    const auto claimed = static_cast<std::size_t>(Account::Instance().ActiveMarathon()->claimedRewardsCount);
    _weekFillBar->SetFillAmount(static_cast<float>(claimed) / static_cast<float>(days));
    // Shows the next reward, or the last one when all are claimed: with 7 days, 3 claimed gives
    // index 3, and 7 claimed gives 6.
    _kitContentView->Init(KitItemsListParser::GetVisualData(marathon->Rewards()[std::min(claimed, days - 1)].Reward(),
                                                            VisualDataType::Reward),
                          UsageContext::Default);
    _completedMarathonGroup->SetActive(claimed >= days);
}

void MarathonTimerView::OnParentUpdate() {
    const auto& marathon = Account::Instance().ActiveMarathon();
    if (!marathon || !IsActiveSelf())
        return;
    const bool isReady = Account::Instance().TryToGetReadyToShowMarathon();
    _readyGroup->SetActive(isReady);
    // The countdown makes way for a ready reward and for a finished marathon. The latter is read
    // from the group that UpdateView has set.
    _timer->SetObjectActive(!isReady && !_completedMarathonGroup->IsActiveSelf());
    _timer->SetData(std::int64_t(marathon->RewardRemainingTime()));
}

} // namespace Game::UI
