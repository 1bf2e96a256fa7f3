/*
 * Leads the player through what a match earned, from the rewards to the buttons that go on.
 * Init(match) must come before Enable: it drops what an earlier match left and loads the wheels,
 * and Enable then starts the rewards view. From there callbacks carry control: when the rewards
 * are done the roulette starts, each stop that it reports opens a prize or lets it continue, and
 * its end brings up the buttons. A watched advertisement swaps in new wheel results and runs the
 * roulette part again through the same callbacks. The prizes and crates gathered so far live in
 * members, because several runs of one routine add to them.
 */
#include "ui/battle/results/FakeGameResultScreen.h"

#include "account/AdsActions.h"
#include "account/KitReward.h"
#include "config/ids/IdExtensions.h"
#include "config/settings/ABTestConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "guide/Announcements.h"
#include "meta/MatchDoneExtensions.h"
#include "meta/messages/EconomyMessages.h"
#include "progression/RateMeConfig.h"
#include "session/ClientManager.h"
#include "shop/AdvertisingManager.h"
#include "shop/RouletteData.h"
#include "social/Group.h"
#include "ui/battle/results/GameResultRewardsView.h"
#include "ui/battle/results/Haste.h"
#include "ui/battle/results/Roulette.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/StoreReviewManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(FakeGameResultScreen, ResultScreen, FIELD(_rewardsView), FIELD(_continueButtonGroup), FIELD(_continueButton),
        FIELD(_playAgainButton), FIELD(_roulette), FIELD(_rouletteRewardDelay), FIELD(_videoAdsGroup),
        FIELD(_videoAdsButton), FIELD(_rouletteChargeGroup), FIELD(_rouletteChargeLabel),
        FIELD(_oldRouletteChargeGroup), FIELD(_chargeUseLabel), FIELD(_timerGroup), FIELD(_timerLabel))

using State = Meta::RouletteResult::State;

void FakeGameResultScreen::Init() {
    _rewardsView->Init();
    _rewardsView->onDone.Add(this, &FakeGameResultScreen::OnRewardsViewDone);
    _continueButton->onClick.Add(this, &FakeGameResultScreen::OnContinueButtonClick);
    _playAgainButton->onClick.Add(this, &FakeGameResultScreen::PlayAgain);
    _roulette->ManadatoryInit();
    _roulette->onCircleDone.Add(this, &FakeGameResultScreen::OnCircleDone);
    _roulette->onRouletteDone.Add(this, &FakeGameResultScreen::OnRouletteDone);
    _videoAdsButton->onClick.Add(this, &FakeGameResultScreen::OnVideoRewardsButton);
    // An account change can only hide the offer here. Showing it is left to the end of the
    // roulette, so it can't appear while wheels still turn.
    Account::OnChanged().Add(this, [this] {
        if (!Account::Instance().RouletteRewardAvailable()) // used, also where the answer got lost
            _videoAdsGroup->Hide();
    });
}

void FakeGameResultScreen::Init(const Meta::MatchDoneEvent& match) {
    // Comes before the new results are stored, since a routine left from the last match would go
    // on indexing _rouletteResults with its old place.
    TryToReset();
    ResultScreen::Init(match);
    Report("OnlineGameResultScreen");
    _continueButtonGroup->Hide(Fade::None);
    _timerGroup->Hide(Fade::None);
    _videoAdsGroup->Hide(Fade::None);
    _videoAdsShown = false;
    _rewardsView->SetData(match);

    // A match whose roulette has no data is treated like one without wheels: the results stay
    // empty, and that is what later steps test before they touch _rouletteData.
    _rouletteData = RouletteIdExtensions::GetData(MatchDoneExtensions::GetRouletteId(match));
    _rouletteResults =
        _rouletteData ? MatchDoneExtensions::GetRouletteResults(match) : std::vector<Meta::RouletteResult>();
    _roulette->SetActive(false, true);
    _rouletteChargeGroup->SetActive(!_rouletteResults.empty());
    if (_rouletteResults.empty())
        return;
    _roulette->Init(*_rouletteData, _rouletteResults, false);
    // Reads the first wheel, so it has to stay below the return for empty results.
    ReadEnergy();
    UpdateRoulettePosition();
}

// Turns the server's remaining seconds into a point in time, so the countdown needs no counter of
// its own: a timeout of 90 becomes now plus 90, while 0 stays 0 and means no countdown. Needs at
// least one wheel and looks only at the first for the timeout and for whether there was a spin.
void FakeGameResultScreen::ReadEnergy() {
    const std::uint32_t timeout = _rouletteResults.front().energyRecoveryTimeout;
    _energyTime = timeout == 0 ? 0 : Engine::Time::UtcNow() + timeout;
    const bool hadSpin = _rouletteResults.front().state != State::Ignore;
    constexpr std::uint32_t whole = 1'000'000; // of which chances are parts
    // One wheel below certainty is enough to lose the "sure" text: chances of 1000000 and 1000000
    // are sure, 1000000 and 999999 are not. Without a spin this result is ignored.
    const bool isSure = std::ranges::all_of(_rouletteResults, [](const auto& wheel) { return wheel.chance == whole; });
    _chargeUseLabel->SetText(!hadSpin ? "gameresults_charges_none"
                             : isSure ? "gameresults_charges_sure"
                                      : "gameresults_charges_use");
}

void FakeGameResultScreen::TryToReset() {
    // The routines go first, as one of them could otherwise still add to the prizes or open them.
    StopAllRoutines();
    _prizes.clear();
    _crates = 0;
    _roulette->ResetRoulette();
}

// Beside the wheels there is room for what the club pass adds, or would have added.
void FakeGameResultScreen::UpdateRoulettePosition() const {
    // The first wheel that did not win decides. If its premiumChanceDelta is 0 the position flag
    // is true, if it is 50000 the flag is false. When all wheels won there is no such wheel, and
    // the club pass itself decides.
    const auto miss =
        std::ranges::find_if(_rouletteResults, [](const auto& result) { return result.state != State::Success; });
    _roulette->SetPosition(miss == _rouletteResults.end() ? Account::Instance().IsClubPassActive()
                                                          : miss->premiumChanceDelta < 1);
}

void FakeGameResultScreen::Enable(const EnableSate& state) {
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->AwaitDefault();
    const bool isOldStyle =
        ABTestConfig::Instance().HasGroupForTest(Meta::ABTestId::RouletteChargeLabel, Meta::ABTestGroup::A);
    _rouletteChargeLabel->SetObjectActive(!isOldStyle);
    _oldRouletteChargeGroup->SetActive(isOldStyle);
    _rewardsView->Enable(state.isReturn);
    // On a return, say from an opened crate, the presentation must not start over; the waiting
    // routine takes it up again.
    if (!state.isReturn)
        _rewardsView->Show(Haste::IsOn());
}

void FakeGameResultScreen::UpdateScreen() {
    if (!IsEnabled())
        return;
    _rewardsView->UpdateView();
    UpdateTimer();
    if (PopupMessages().VisiblePopup())
        Haste::End(); // he reads what something was for
}

void FakeGameResultScreen::UpdateTimer() {
    // While the group is hidden the time is kept but not acted on. If it runs out meanwhile, the
    // first update after the group is shown finishes the countdown.
    if (_energyTime == 0 || !_timerGroup->Enabled())
        return;
    const double left = _energyTime - Engine::Time::UtcNow();
    // Rounded up, so 0.2 seconds left still reads as 1 and zero appears only when the time is
    // over. A late frame can make the rest negative, hence the lower bound.
    _timerLabel->SetText(Utils::TimeFormatter::Format(static_cast<std::int64_t>(std::ceil(std::max(left, 0.0)))));
    if (left > 0)
        return;
    // Zero makes the next update return early, so the energy below is added once.
    _energyTime = 0;
    _timerGroup->Hide();
    _roulette->AddBatteryCeil(_rouletteResults.front().energy);
}

void FakeGameResultScreen::Disable() {
    _rewardsView->Disable();
    // Being disabled doesn't tell whether the player comes back, so the clean-up is left to a
    // routine that waits to find out.
    StartRoutine(EndWithoutPlayer());
}

// What he has won leads back here, and so does the shop. The next match doesn't, and no prize belongs over it.
Engine::Routine FakeGameResultScreen::EndWithoutPlayer() {
    const UIManager& ui = *UIManager::Instance();
    while (ui.IsBusy() || ui.LeadsBackTo(*this))
        co_await Engine::NextFrame();
    // Either he is back and the presentation goes on, or it had already reached its end and there
    // is nothing to cut short.
    if (IsEnabled() || _continueButtonGroup->Enabled())
        co_return;
    // With this group shown, the back button leads on if the screen is opened again, though the
    // roulette never finished.
    _continueButtonGroup->Show(Fade::None);
    // Has to be the last step, since it stops all routines of the screen and this is one of them.
    TryToReset();
}

void FakeGameResultScreen::OnRewardsViewDone() {
    // What new levels brought comes on top. Whoever is in haste has seen all of it.
    _rewardsView->ShowCurrency(TotalWith(Haste::IsOn() ? _rouletteResults.size() : 0), 0.5f);
    if (_rouletteResults.empty())
        return OnRouletteDone();
    if (_energyTime != 0 && _rouletteResults.front().state != State::Success) // a spin that wins is still there
        _timerGroup->Show();
    StartRoutine(ShowRoulette());
}

Engine::Routine FakeGameResultScreen::ShowRoulette() {
    // The wheels fade in first and start only after the fade time, so the player sees them begin.
    _roulette->SetActive(true, false);
    co_await Engine::Seconds(_roulette->FadeTime());
    _roulette->StartRoullete();
}

void FakeGameResultScreen::OnCircleDone(int index) {
    // For a winning first wheel OnRewardsViewDone held the countdown back; now that a wheel has
    // stopped it may appear.
    if (_energyTime != 0)
        _timerGroup->Show();
    StartRoutine(ShowRouletteReward(index));
}

// All that the match earned, with the prizes of so many wheels.
std::int64_t FakeGameResultScreen::TotalWith(std::size_t wheels) const {
    // Gives the sum to display once the first so many wheels of the current roulette have paid;
    // the number must not exceed the size of _rouletteResults.
    const std::size_t rewards = MatchDoneExtensions::GetMatchRewards(Match()).size();
    const std::size_t levelups = MatchDoneExtensions::GetLevelUpRewards(Match()).size();
    if (!_videoAdsShown)
        return _rewardsView->GetCurrencyReward(rewards, true, levelups, wheels);
    // After an advertisement _rouletteResults holds the new wheels, while the match still has its
    // own. Those of the match are counted in full and the new ones are added by hand: if the match
    // comes to 300 and the new wheels pay 50 and 20, one wheel gives 350 and two give 370.
    std::int64_t total = _rewardsView->GetCurrencyReward(rewards, true, levelups,
                                                         MatchDoneExtensions::GetRouletteResults(Match()).size());
    for (std::size_t i = 0; i < wheels; ++i)
        for (const Meta::KitReward& reward : _rouletteResults[i].rewards)
            if (reward.type == Meta::KitRewardType::SoftCurrency)
                total += reward.amount;
    return total;
}

// Each wheel that wins has a crate. Whoever is in haste gets all that is left in one.
Engine::Routine FakeGameResultScreen::ShowRouletteReward(int index) {
    const auto place = static_cast<std::size_t>(index);
    // The prizes go into a member, since in haste this run may end without opening them and leave
    // them to a later one.
    std::ranges::copy(KitRewardExtensions::Convert(_rouletteResults[place].rewards), std::back_inserter(_prizes));
    ++_crates;
    // A wheel is the last when none follows or the next did not win. With Success, Success, Ignore
    // that is index 1.
    const bool isLast = place + 1 == _rouletteResults.size() || _rouletteResults[place + 1].state != State::Success;
    // In haste only the last win opens a crate. With three wins, the runs for index 0 and 1 end
    // here, and the run for index 2 finds three crates and all their prizes.
    if (!isLast && Haste::IsOn())
        co_return _roulette->Continue();
    co_await Engine::Seconds(_rouletteRewardDelay);
    UIManager& ui = *UIManager::Instance();
    // He may read what a badge was for, or see what he has just bought.
    while (!IsEnabled() || !Announcements::Is(Moment::Free))
        co_await Engine::NextFrame();
    // A single crate is named after its wheel, counted from 1; several are named by their number
    // instead.
    const std::string occasion = _crates == 1 ? TextsManager::GetTextFormat("roulette_prize", index + 1)
                                              : TextsManager::GetTextFormat("roulette_prizes", _crates);
    _crates = 0;
    ui.ActivateKitOpeningScreen(_rouletteData->roulettes[place].kitOpeningVisual.For(occasion),
                                std::exchange(_prizes, {}), {});
    // Waits until the opened crate is closed and this screen is back, so the sum rises where the
    // player can see it.
    while (!IsEnabled() || ui.IsBusy())
        co_await Engine::NextFrame();
    _rewardsView->ShowCurrency(TotalWith(place + 1), 1.5f);
    _roulette->Continue();
}

void FakeGameResultScreen::OnRouletteDone() {
    // Comes before the play button is decided, which is shown only if the advertisement offer
    // isn't.
    TryToEnableVideoAdsButton();
    TryToAskForRating();
    // Who is in a squad goes on from the start screen, where he sees when the others are ready.
    _playAgainButton->SetObjectActive(Match().matchType == Meta::MatchType::Rating &&
                                      !Group::Instance().IsGroupActive() && !_videoAdsGroup->Enabled());
    _continueButtonGroup->Show();
    _roulette->OpenOffer();
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->BeginAnew(); // where one skipped the wheels, one goes on
}

void FakeGameResultScreen::TryToEnableVideoAdsButton() const {
    // The offer stands once per match, and only after a match that had wheels of its own.
    if (!_videoAdsShown && !_rouletteResults.empty() && AdvertisingManager::IsEnabled() &&
        Account::Instance().RouletteRewardAvailable())
        _videoAdsGroup->Show();
}

void FakeGameResultScreen::OnVideoRewardsButton() {
    using Request = Meta::ClaimVideoAdsRewardRequest;
    AdvertisingManager::ShowRewardedAd<Request>(
        "RouletteSpin",
        [type = Match().matchType](const auto& done, const auto& failed) {
            // The match type was copied when the button was pressed, so the claim doesn't depend
            // on which match the screen holds by the time the advertisement ends.
            AdsActions::Instance().ClaimVideoAdsReward(type, done, failed);
        },
        [this](const Request::Response& response) {
            // An answer that arrives while the screen is disabled doesn't start the wheels.
            if (IsEnabled())
                VideoAdsShown(Data::RouletteId(response.rouletteId), response.rouletteResults);
        });
}

void FakeGameResultScreen::VideoAdsShown(Data::RouletteId rouletteId,
                                         const std::vector<Meta::RouletteResult>& results) {
    const RouletteData* roulette = RouletteIdExtensions::GetData(rouletteId);
    // Returns before anything is changed, so the buttons stay and the player can still go on.
    if (!roulette || results.empty())
        return;
    // From here TotalWith counts the match's wheels and the new ones apart, so this has to be set
    // before the first new wheel pays.
    _videoAdsShown = true;
    Haste::End(); // he wants to see it
    _rouletteData = roulette;
    _rouletteResults = results;
    _videoAdsGroup->Hide(Fade::None);
    _continueButtonGroup->Hide();
    ReadEnergy();
    if (_energyTime == 0)
        _timerGroup->Hide(Fade::None);
    UpdateRoulettePosition();
    _roulette->Init(*roulette, results, true);
    _roulette->StartRoullete();
}

// Who has just won much is asked whether he likes the game.
void FakeGameResultScreen::TryToAskForRating() const {
    // Searches from the back for the last win. For Success, Success, Ignore the distance to rend
    // is 2 and the index 1; with no win, or no wheels at all, the distance is 0 and the index -1.
    const auto last = std::ranges::find(_rouletteResults.rbegin(), _rouletteResults.rend(), State::Success,
                                        &Meta::RouletteResult::state);
    const auto index = static_cast<int>(_rouletteResults.rend() - last) - 1;
    if (RateMeConfig::Instance().ShouldShow<RoulettePlacement>(index))
        StoreReviewManager::AskHere();
}

void FakeGameResultScreen::OnBackButtonClicked() {
    // Until the continue button is there, going back does nothing, so the presentation can't be
    // left halfway by this way.
    if (_continueButtonGroup->Enabled())
        OnContinueButtonClick();
}

// Whoever comes from the battle has seen its table there.
void FakeGameResultScreen::OnContinueButtonClick() {
    constexpr int table = 0, leaders = 1;
    ClientManager::CloseLevel(); // a battle royale comes here straight from the battle
    UIManager& ui = *UIManager::Instance();
    if (Match().matchType == Meta::MatchType::BattleRoyale)
        ui.ActivateBattleRoyaleResultScreen(Match(), 0, true, false);
    else
        ui.ActivateGameResultScreen(Match(), Match().ratingMatchResults.leaders.empty() ? table : leaders, true, false);
    ClientManager& session = *ClientManager::Instance();
    if (session.State() == ClientManager::ClientState::WatchingGameResult)
        session.StopWatchingGameResult();
}

void FakeGameResultScreen::PlayAgain() {
    // Drops a press while the UI is busy, before the session is touched.
    if (UIManager::Instance()->IsBusy())
        return;
    ClientManager& session = *ClientManager::Instance();
    if (session.State() == ClientManager::ClientState::WatchingGameResult)
        session.StopWatchingGameResult();
    OnPlayButtonClicked();
}

} // namespace Game::UI
