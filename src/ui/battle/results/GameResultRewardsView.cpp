/*
 * Shows what a match has earned and tells through onDone when that is over. SetData stores the
 * rewards, builds the list records from them and puts the totals back to zero; Show then plays
 * them through the ShowPatches routine or hands over to Skip. Both paths set _alreadySkipped
 * before they raise onDone, so a later Skip does nothing until the next SetData. ShowTotals
 * remembers the amounts on display, and a count starts from those, which lets ShowCurrency carry
 * on from wherever the last one stood.
 */
#include "ui/battle/results/GameResultRewardsView.h"

#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "meta/MatchDoneExtensions.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "ui/battle/results/Haste.h"
#include "ui/battle/results/RewardScrollViews.h"
#include "ui/shop/PiggyBankView.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/CurrencyFlightAnimator.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <limits>

namespace Game::UI {

REFLECT(GameResultRewardsView, Engine::Component, FIELD(_canvas), FIELD(_skipAnimationButton),
        FIELD(_totalCurrencyLabel), FIELD(_sourcesLabel), FIELD(_totalEventCurrencyLabel), FIELD(_patchesScrollContent),
        FIELD(_showPatchTime), FIELD(_patchesRoot), FIELD(_patchesCanvasGroup), FIELD(_piggyBankView),
        FIELD(_currencyFlightAnimator), FIELD(_currencyAudioPlayer))

namespace {

// In the first so many entries.
template <class Reward>
std::int64_t SoftCurrencyIn(const std::vector<Reward>& entries, std::size_t count) {
    // The count is a number of entries from the front: zero gives an empty sum, and more than
    // there are is cut down to the size.
    std::int64_t sum = 0;
    for (std::size_t i = 0; i < std::min(count, entries.size()); ++i)
        for (const Meta::KitReward& reward : entries[i].rewards)
            if (reward.type == Meta::KitRewardType::SoftCurrency)
                sum += reward.amount;
    return sum;
}

// What isn't listed comes last.
int PlaceOf(const Meta::PatchReward& reward) {
    // A negative position would sort before place 0, so it becomes the largest int instead.
    const int place = DisplayOrderConfig::PositionIn(DisplayOrderConfig::Instance().patches, reward.patchId);
    return place < 0 ? std::numeric_limits<int>::max() : place;
}

// A share of 1 or more gives the end itself, as the last frame of a count can overshoot and a
// float can't hold every large amount exactly. From 100 to 300, a share of 0.25 gives 150.
std::int64_t Between(std::int64_t start, std::int64_t end, float share) {
    return share >= 1 ? end : start + static_cast<std::int64_t>(static_cast<float>(end - start) * share);
}

} // namespace

void GameResultRewardsView::Init() {
    _skipAnimationButton->onClick.Add(this, [this] {
        Haste::Begin();
        Skip(false);
    });
}

void GameResultRewardsView::SetData(const Meta::MatchDoneEvent& match) {
    // A routine left from the previous match would go on writing its own totals over the new ones.
    StopAllRoutines();
    _rewards = GameResultConfig::MatchDoneRewardContainer(match);
    _isOfIsland = match.matchType == Meta::MatchType::BattleRoyale;
    _skipAnimationButton->SetObjectActive(true);
    _alreadySkipped = false;
    // Zero is also where the first count starts from. ShowSources reads _rewards and _isOfIsland,
    // so both have to be set before it.
    ShowTotals(0, 0);
    ShowSources(0);
    _totalEventCurrencyLabel->SetObjectActive(GetEventReward().second);
    _piggyBankView->SetData(_rewards.patchRewards, match.matchType);
    _patchDatas = MakeRecords(MatchDoneExtensions::GetCompetitionRewards(match));
    _patchesRoot->SetActive(!_patchDatas.empty());
    _patchesScrollContent->SetData(_patchDatas);
    _patchesScrollContent->ResetPosition();
    _patchesCanvasGroup->Hide(Fade::None);
}

// Points for competitions, then the badges.
std::vector<ScrollRecord>
GameResultRewardsView::MakeRecords(const std::vector<Meta::CompetitionReward>& competitions) const {
    std::vector<ScrollRecord> records;
    for (const Meta::CompetitionReward& reward : competitions) {
        const AbstractCompetitionData* data = CompetitionDataIdExtensions::GetData(reward.competitionId);
        if (!data || !data->ShowResultScreenCompetitionRewards())
            continue;
        using View = GameResultCompetitionPointsScrollSubview::ViewData;
        // Up to two records for a competition, the match's points before those for the position;
        // an amount of zero gets none.
        for (const bool isExtra : {false, true}) {
            const Meta::KitReward& points = isExtra ? reward.positionReward : reward.matchReward;
            if (points.amount != 0)
                records.emplace_back(std::make_shared<View>(reward.competitionId, isExtra, KitReward(points)));
        }
    }
    std::vector<const Meta::PatchReward*> rewards;
    // The upper bound puts a badge behind those of equal place, so they keep the order in which
    // they were earned: places 2, 0, 2 become 0, first 2, second 2. The pointers lead into
    // _rewards and are used only within this method.
    for (const Meta::PatchReward& reward : _rewards.patchRewards)
        rewards.insert(std::ranges::upper_bound(rewards, PlaceOf(reward), {},
                                                [](const Meta::PatchReward* other) { return PlaceOf(*other); }),
                       &reward);
    for (const Meta::PatchReward* reward : rewards) {
        const PatchData* patch = PatchIdExtensions::GetData(reward->patchId);
        if (!patch)
            continue;
        // Those that don't stack stand one by one.
        const int entries = patch->isStackable ? std::min<int>(reward->amount, 1) : reward->amount;
        // Three of a stackable badge make one record with a count of 3, three of another make
        // three records with a count of 1. An amount of zero makes none either way.
        const int count = patch->isStackable ? reward->amount : 1;
        for (int i = 0; i < entries; ++i)
            if (patch->visualType == PatchData::VisualType::Default)
                records.emplace_back(std::make_shared<GameResultPatchScrollSubview::ViewData>(patch, count));
            else if (patch->visualType == PatchData::VisualType::Extended)
                records.emplace_back(std::make_shared<GameResultPatchExtendedScrollSubview::ViewData>(patch, count));
    }
    return records;
}

// The three indices are numbers of entries to include, so 0 leaves a source out and the full size
// takes all of it. With match rewards of 50, 30 and 20, a rewardIndex of 2 gives 80.
std::int64_t GameResultRewardsView::GetCurrencyReward(std::size_t rewardIndex, bool withPatches,
                                                      std::size_t levelupRewardIndex, std::size_t rouletteIndex) const {
    std::int64_t sum = SoftCurrencyIn(_rewards.levelupRewards, levelupRewardIndex) +
                       SoftCurrencyIn(_rewards.rouletteResults, rouletteIndex);
    for (std::size_t i = 0; i < std::min(rewardIndex, _rewards.matchRewards.size()); ++i)
        sum += _rewards.matchRewards[i].softCurrency;
    // Badges pay whether or not MakeRecords found a visual type to list them with; only those
    // without data are passed over. The product is taken in 64 bits.
    if (withPatches)
        for (const Meta::PatchReward& reward : _rewards.patchRewards)
            if (const PatchData* patch = PatchIdExtensions::GetData(reward.patchId))
                sum += std::int64_t{patch->softCurrencyReward} * reward.amount;
    return sum;
}

std::pair<std::int64_t, bool> GameResultRewardsView::GetEventReward() const {
    std::pair<std::int64_t, bool> result;
    for (const Meta::PatchReward& reward : _rewards.patchRewards)
        if (const PatchData* patch = PatchIdExtensions::GetData(reward.patchId)) {
            result.first += std::int64_t{patch->eventCurrencyReward} * reward.amount;
            // One badge is enough to have the label shown: it either pays event currency or names
            // it as the price type for its zero reward.
            result.second |= patch->eventCurrencyReward >= 1 || patch->zeroRewardPriceType == Meta::Currency::Event;
        }
    return result;
}

void GameResultRewardsView::ShowTotals(std::int64_t currency, std::int64_t eventCurrency) {
    _currentCurrencyReward = currency;
    _currentEventCurrencyReward = eventCurrency;
    _totalCurrencyLabel->SetText(
        TextsManager::GetTextFormat("gameresults_total", UIConfig::FormatSoftCurrency(currency)));
    _totalEventCurrencyLabel->SetText(UIConfig::FormatEventCurrency(eventCurrency));
}

// The lines for match, badges and levels depend on _rewards alone, so they stand from SetData on;
// only the crates follow the total.
void GameResultRewardsView::ShowSources(std::int64_t total) {
    const std::int64_t forMatch = GetCurrencyReward(_rewards.matchRewards.size(), false, 0, 0);
    const std::int64_t forLevels = GetCurrencyReward(0, false, _rewards.levelupRewards.size(), 0);
    // Whatever the total holds beyond match, badges and levels is put down to the crates. With
    // 100, 40 and 60 for those, a total of 250 leaves 50; a total of 0 leaves a negative rest,
    // which add drops.
    const std::int64_t withoutCrates =
        GetCurrencyReward(_rewards.matchRewards.size(), true, _rewards.levelupRewards.size(), 0);
    std::string lines;
    const auto add = [&lines](std::string_view key, std::int64_t amount) {
        if (amount > 0)
            lines +=
                (lines.empty() ? "" : "\n") + TextsManager::GetTextFormat(key, UIConfig::FormatSoftCurrency(amount));
    };
    add("gameresults_for_match", forMatch);
    add("gameresults_for_badges", GetCurrencyReward(0, true, 0, 0));
    add("gameresults_for_levels", forLevels);
    add("gameresults_for_crates", total - withoutCrates);
    if (lines.empty() && _isOfIsland) // a match that outlasts the competition brings nothing for it
        lines = TextsManager::GetText(ScheduleConfig::Instance().IsActive<BattleRoyaleCompetitionData>()
                                          ? "gameresults_island_pay"
                                          : "page_has_ended");
    _sourcesLabel->SetText(lines);
}

// Needs SetData first, because Skip returns at once while _alreadySkipped is still set.
void GameResultRewardsView::Show(bool skipAnimation) {
    if (skipAnimation)
        Skip(true);
    else
        StartRoutine(ShowPatches());
}

Engine::Routine GameResultRewardsView::ShowPatches() {
    if (_patchDatas.empty()) {
        _alreadySkipped = true;
        _skipAnimationButton->SetObjectActive(false);
        // Levels and roulette are left out here, to be counted later through ShowCurrency.
        ShowTotals(GetCurrencyReward(_rewards.matchRewards.size(), true, 0, 0), GetEventReward().first);
        // The wait keeps onDone from being raised within the call to Show.
        co_await Engine::NextFrame();
    } else {
        // The list and the count get the same time: five records at 0.4 seconds each take 2
        // seconds.
        const float time = _showPatchTime * static_cast<float>(_patchDatas.size());
        _patchesCanvasGroup->Show();
        _patchesScrollContent->ResetPosition();
        _patchesScrollContent->Show(time);
        co_await ShowCurrencyRoutine(GetCurrencyReward(_rewards.matchRewards.size(), true, 0, 0),
                                     GetEventReward().first, time);
        TryToShowPiggyBankAnimation();
        // Set before onDone, so that a handler which disables the view doesn't have it raised a
        // second time by Skip.
        _alreadySkipped = true;
        _skipAnimationButton->SetObjectActive(false);
    }
    onDone.Raise();
}

void GameResultRewardsView::ShowCurrency(std::int64_t newCurrencyReward, float time) {
    ShowSources(newCurrencyReward);
    // Two counts at once would write different amounts to the same labels. One stopped at 130 on
    // its way to 200 goes on from 130 to the new total.
    _showCurrencyRoutine.Stop();
    _showCurrencyRoutine = StartRoutine(ShowCurrencyRoutine(newCurrencyReward, GetEventReward().first, time));
}

Engine::Routine GameResultRewardsView::ShowCurrencyRoutine(std::int64_t newCurrency, std::int64_t newEventCurrency,
                                                           float time) {
    // Taken before the first wait, since ShowTotals overwrites both members on each frame.
    const std::int64_t start = _currentCurrencyReward, eventStart = _currentEventCurrencyReward;
    if (newCurrency == start && newEventCurrency == eventStart)
        co_return;
    PlayCounting(true);
    // The timer moves by the frame time, so from 0 to 200 in 2 seconds shows 50 after half a
    // second, and the frame that reaches the end shows exactly 200.
    for (float timer = 0; timer < time;) {
        co_await Engine::NextFrame();
        timer += Engine::Time::DeltaTime();
        ShowTotals(Between(start, newCurrency, timer / time), Between(eventStart, newEventCurrency, timer / time));
    }
    PlayCounting(false);
}

void GameResultRewardsView::TryToShowPiggyBankAnimation() const {
    if (!_piggyBankView->IsActiveSelf() || _piggyBankView->IsReadyToBuy())
        return;
    _currencyFlightAnimator->Show();
    _piggyBankView->Animate();
}

void GameResultRewardsView::PlayCounting(bool isCounting) const {
    if (isCounting)
        _currencyAudioPlayer->Play();
    else
        _currencyAudioPlayer->Stop();
}

// Ends the presentation in its final state, at most once for each SetData. The flag is set first,
// as a handler of onDone may come back here through Disable.
void GameResultRewardsView::Skip(bool rouletteRewards) {
    if (_alreadySkipped)
        return;
    _alreadySkipped = true;
    PlayCounting(false);
    // This also ends ShowPatches, which would otherwise raise onDone itself. A stopped routine
    // doesn't reach its own PlayCounting(false), hence the call above.
    StopAllRoutines();
    _piggyBankView->SkipAnimation();
    _currencyFlightAnimator->Clear();
    _skipAnimationButton->SetObjectActive(false);
    // Unlike ShowPatches, this takes in the levels too. The roulette is added only when Show was
    // asked to leave out the animation.
    const std::int64_t total = GetCurrencyReward(_rewards.matchRewards.size(), true, _rewards.levelupRewards.size(),
                                                 rouletteRewards ? _rewards.rouletteResults.size() : 0);
    ShowTotals(total, GetEventReward().first);
    ShowSources(total);
    _patchesCanvasGroup->Show(Fade::None);
    _patchesScrollContent->ResetPosition();
    _patchesScrollContent->Show(0);
    onDone.Raise();
}

void GameResultRewardsView::UpdateView() {
    _patchesScrollContent->UpdateContent();
}

void GameResultRewardsView::Enable(bool isReturn) {
    _canvas->SetEnabled(true);
    // Disable has cleaned up the list, so a return fills it again from _patchDatas, which stay
    // until the next SetData.
    if (isReturn && !_patchDatas.empty())
        _patchesScrollContent->SetData(_patchDatas);
    UpdateView();
}

void GameResultRewardsView::Disable() {
    // This may raise onDone from within Disable, if the presentation was still running.
    Skip(false);
    _canvas->SetEnabled(false);
    UpdateView();
    _patchesScrollContent->Cleanup();
}

} // namespace Game::UI
