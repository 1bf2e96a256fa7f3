/*
 * Plays back results that were settled beforehand on a row of wheels, one after another. Init
 * takes the results, StartRoullete turns the first wheel, and each win raises onCircleDone and
 * then waits for Continue to turn the next. A miss, an ignored spin or the last win leads to
 * RouletteDoneRoutine, which raises onRouletteDone. _lastDoneCircleIndex holds the last wheel won,
 * -1 before the first, so the wheel in play is always the one after it. Beside the wheels it keeps
 * a battery of spins and shows what the club pass adds to a chance.
 */
#include "ui/battle/results/Roulette.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "analytics/RewardAnalytics.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/animation/Animator.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "shop/RouletteData.h"
#include "shop/offers/MetaOffersConfig.h"
#include "ui/battle/results/Haste.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

REFLECT(Roulette::CircleInfo, Engine::NoBase, FIELD(_title), FIELD(_chanceValue), FIELD(_ofNext), FIELD(_backImages),
        FIELD(_success), FIELD(_failure), FIELD(_light), FIELD(_crate), FIELD(_wheel))
REFLECT(Roulette, Engine::Component, FIELD(_root), FIELD(_canvasGroup), FIELD(_animator), FIELD(_circles),
        FIELD(_circlesInfo), FIELD(_batteryCeils), FIELD(_winTime), FIELD(_doneDelay), FIELD(_rouletteWinPlayer),
        FIELD(_rouletteLoosePlayer), FIELD(_clubPassGroup), FIELD(_clubPassActiveGroup), FIELD(_clubPassInactiveGroup),
        FIELD(_clubPassButton), FIELD(_clubPassBonusChanceValueLabel), FIELD(_clubPassColorizedTextRarityGraphics),
        FIELD(_clubPassImageRoot), FIELD(_clubPassImageGroup), FIELD(_clubPassImageMoveTime),
        FIELD(_clubPassImageSizeCurve), FIELD(_clubPassImageRotationCurve), FIELD(_clubPassImageAudioPlayer),
        FIELD(_skipButton))

using State = Meta::RouletteResult::State;

namespace {

// For the next time.
bool HasChange(const Meta::RouletteResult& result) {
    return result.chanceDelta != 0 || result.premiumChanceDelta != 0;
}

} // namespace

void Roulette::CircleInfo::SetRarity(Meta::ItemRarity rarity) const {
    const UIConfig::RarityColorSet& look = UIConfig::Instance().GetRarityColorSet(rarity);
    _title->SetText(TextsManager::GetText(look.localizationKey));
    for (Engine::UIText* label : {_title, _chanceValue})
        label->SetColor(look.textColor);
    for (Engine::Graphic* back : _backImages)
        back->SetColor(look.color);
}

void Roulette::CircleInfo::SetValue(float chance, bool isOfNext) const {
    // The chance is a fraction: 0.125 is shown as 12.50 percent.
    _chanceValue->SetText(Percent(TextsManager::Format("{0:0.00}", chance * 100)));
    _ofNext->SetActive(isOfNext);
}

void Roulette::CircleInfo::ShowResult(bool isSuccess) const {
    _success->SetActive(isSuccess);
    _failure->SetActive(!isSuccess);
}

// Share runs from 0 to 1. The light starts two full turns away and slows down as it nears its
// rest, since the angle shrinks with the square of what is left: 720 degrees at 0, 180 half way, 0
// at the end. It stays fully visible for the first two thirds and then fades out.
void Roulette::CircleInfo::ShowWin(float share) const {
    const float left = 1 - share;
    _light->GetTransform().SetLocalRotation(Engine::Quaternion::Euler(0, 0, 720 * left * left));
    Engine::Color color = _light->GetColor();
    color.a = std::min(3 * left, 1.0f);
    _light->SetColor(color);
    const float size = 1 + share * left; // a quarter more half way
    _crate->GetTransform().SetLocalScale({size, size, 1});
}

void Roulette::CircleInfo::Reset() const {
    // The end of the win animation is also the state of rest: no rotation, an invisible light and
    // a crate of normal size.
    ShowWin(1);
    _success->SetActive(false);
    _failure->SetActive(false);
    _wheel->Show(Fade::None);
}

void Roulette::Awake() {
    // Has to be read before SetPosition first centres the root, or there would be no way back to
    // the side.
    _defaultPosition = _root->AnchoredPosition().x;
}

void Roulette::ManadatoryInit() {
    for (std::size_t i = 0; i < _circles.size(); ++i) {
        const int index = static_cast<int>(i);
        _circles[i]->onDone.Add(this, [this, index] { OnCircleDone(index); });
        _circles[i]->onIgnoreDone.Add(this, [this, index] { OnCircleIgnoreDone(index); });
        _circles[i]->onBonusChance.Add(this, [this, i] { OnBonusChance(*_circles[i]); });
        // Looks into _elements at the wheel's own index, so a wheel without a result must not
        // raise this. Init replaces the results before it sets up the wheels for the same reason.
        _circles[i]->onChanceChanged.Add(
            this, [this, i](float chance) { _circlesInfo[i].SetValue(chance, HasChange(_elements[i])); });
    }
    Account::OnChanged().Add(this, &Roulette::OnAccountChanged);
    _clubPassButton->onClick.Add(this, &Roulette::OnClubPassButtonClick);
    _skipButton->onClick.Add(this, &Roulette::OnSkipButtonClick);
}

void Roulette::Init(const RouletteData& roulette, std::vector<Meta::RouletteResult> elements, bool isSecondRun) {
    // Comes first because it stops the routines of the last run, which would otherwise go on with
    // the new results.
    ResetRoulette();
    _lastDoneCircleIndex = -1;
    _elements = std::move(elements);
    // Results, wheels and configured roulettes are matched by index, so the shortest list decides.
    // Five results with three wheels and four roulettes leave three.
    _elements.resize(std::min({_elements.size(), _circles.size(), roulette.roulettes.size()})); // which can be shown
    const UIConfig& look = UIConfig::Instance();
    for (std::size_t i = 0; i < _circles.size(); ++i) {
        const bool isThere = i < _elements.size();
        _circles[i]->SetObjectActive(isThere);
        if (!isThere)
            continue;
        const Meta::ItemRarity rarity = roulette.roulettes[i].rarity;
        _circlesInfo[i].SetRarity(rarity);
        _circles[i]->Init(_elements[i], look.GetRarityColorSet(rarity).color, Account::Instance().IsClubPassActive());
        // Marked as the chance of this spin, not of the next; the mark changes only when a wheel
        // reports a new chance.
        _circlesInfo[i].SetValue(_circles[i]->Chance(), false);
    }
    _animator->SetTrigger("Idle");
    if (_elements.empty())
        return;
    if (_elements.front().state != State::Ignore)
        ReportAttempt(roulette, isSecondRun);
    // The energy in the result is what remains after a win, so the spent cell is added back at
    // first. With 2 left after a win, three cells are lit here, and OnCircleDone drains the third
    // when the first wheel has stopped.
    ResetBattery(_elements.front().energy + (_elements.front().state == State::Success ? 1 : 0));
}

void Roulette::ReportAttempt(const RouletteData& roulette, bool isSecondRun) const {
    // The distance to the first result that isn't a win is the number of wins in a row: two wins
    // and a miss report 2, and wins throughout report the full count.
    const auto firstMiss =
        std::ranges::find_if(_elements, [](const auto& result) { return result.state != State::Success; });
    Report("RouletteAttempt", {{"result", static_cast<int>(firstMiss - _elements.begin())},
                               {"energy", static_cast<int>(_elements.front().energy)},
                               {"afterVideoAds", isSecondRun},
                               {"rouletteType", roulette.name}});
    std::vector<KitReward> rewards;
    for (const Meta::RouletteResult& result : _elements)
        for (const KitReward& reward : KitRewardExtensions::Convert(result.rewards))
            rewards.push_back(reward);
    Utils::Analitycs::RewardAnalytics::LogRewards(rewards, isSecondRun ? "RouletteAds" : "Roulette",
                                                  {{"rouletteType", roulette.name}});
}

void Roulette::ResetRoulette() {
    // A stopped RouletteDoneRoutine can no longer clear _isBusy, so that is done by hand. An
    // interrupted run doesn't raise onRouletteDone.
    StopAllRoutines();
    _isBusy = false;
    for (RouletteCircle* circle : _circles)
        circle->Reset();
    for (const CircleInfo& info : _circlesInfo)
        info.Reset();
    _clubPassGroup->Hide(Fade::None);
    _clubPassButton->SetObjectActive(false);
    _clubPassImageGroup->Hide(Fade::None);
    SetSkipShown(false);
}

void Roulette::SetActive(bool isShown, bool immediately) {
    _canvasGroup->SetShown(isShown, FadeUnless(immediately));
}

float Roulette::FadeTime() const {
    return _canvasGroup->FadeTime();
}

void Roulette::SetPosition(bool toCenter) const {
    _root->SetAnchoredPosition({toCenter ? 0 : _defaultPosition, _root->AnchoredPosition().y});
}

void Roulette::SetSkipShown(bool isShown) const {
    _skipButton->SetObjectActive(isShown);
}

void Roulette::StartRoullete() {
    if (_elements.empty())
        return onRouletteDone.Raise();
    _isBusy = true;
    Turn(0, 0);
}

void Roulette::Turn(std::size_t circle, float delay) {
    const bool isHurried = Haste::IsOn();
    // The button is set before the wheel starts, so that a wheel which finishes at once still has
    // the last word through OnCircleDone. In haste the wheel starts without delay and is skipped
    // right away.
    SetSkipShown(!isHurried && _elements[circle].state != State::Ignore);
    _circles[circle]->StartRotation(isHurried ? 0 : delay);
    if (isHurried)
        _circles[circle]->Skip();
}

void Roulette::OnCircleDone(int index) {
    const auto place = static_cast<std::size_t>(index);
    const bool isSuccess = _elements[place].state == State::Success;
    SetSkipShown(false);
    _circlesInfo[place].ShowResult(isSuccess);
    (isSuccess ? _rouletteWinPlayer : _rouletteLoosePlayer)->Play();
    if (isSuccess) {
        StartRoutine(WinRoutine(place));
        if (index == 0) // the spin is spent
            StartRoutine(BatteryCeilRoutine(_elements.front().energy + 1, true));
        // Stored before the event is raised, because a listener may call Continue from inside it,
        // and that reads the index.
        _lastDoneCircleIndex = index;
        onCircleDone.Raise(index);
    } else {
        // The wheel that missed stays lit and only those after it fade. The index isn't advanced,
        // which lets OnAccountChanged find this wheel later.
        DimFrom(place + 1);
        _circles[place]->ShowChangeChance();
        StartRoutine(RouletteDoneRoutine(_doneDelay, index));
    }
}

// A wheel that is sure to win doesn't turn, so this is what tells that it has won.
Engine::Routine Roulette::WinRoutine(std::size_t circle) {
    // The lambda refers to the parameter, which lives in the coroutine's frame for as long as the
    // tween is awaited.
    co_await Tween(_winTime, TweenClock::Scaled, [&](float share) { _circlesInfo[circle].ShowWin(share); });
}

void Roulette::OnCircleIgnoreDone(int index) {
    SetSkipShown(false);
    // This wheel fades as well, since it had no real spin. The pause is kept only if there is a
    // changed chance to look at.
    DimFrom(static_cast<std::size_t>(index));
    StartRoutine(RouletteDoneRoutine(HasChange(_elements[index]) ? _doneDelay : 0, index));
}

void Roulette::DimFrom(std::size_t circle) const {
    for (; circle < _circlesInfo.size(); ++circle)
        _circlesInfo[circle]._wheel->Hide();
}

// Valid only after a win: with the index still at -1 the conversion would wrap to a huge number.
// The event onCircleDone is the signal that it may be called.
void Roulette::Continue() {
    const auto done = static_cast<std::size_t>(_lastDoneCircleIndex), next = done + 1;
    _circles[done]->ShowChangeChance();
    if (next >= _elements.size()) {
        // After the last win there is no failed chance to improve, and -1 leaves the club pass
        // out.
        StartRoutine(RouletteDoneRoutine(_doneDelay, -1));
        return;
    }
    // The first wheel starts at once, but later ones wait while the Shift animation plays. Its
    // trigger carries the index of the wheel just won, so Shift0 leads from the first to the
    // second.
    Turn(next, 1);
    _animator->SetTrigger(Engine::Format("Shift{0}", done));
}

void Roulette::OnSkipButtonClick() {
    SetSkipShown(false);
    // After no win this is wheel 0, after a win on wheel 0 it is wheel 1. Past the last wheel
    // there is nothing to skip.
    const auto turning = static_cast<std::size_t>(_lastDoneCircleIndex + 1);
    if (turning < _circles.size())
        _circles[turning]->Skip();
}

Engine::Routine Roulette::RouletteDoneRoutine(float delay, int clubPassCircle) {
    co_await Engine::Seconds(delay);
    if (clubPassCircle >= 0)
        co_await ShowClubPassRoutine(clubPassCircle);
    SetSkipShown(false);
    // Cleared before the event, so listeners already find the roulette idle and the club pass
    // button answers again.
    _isBusy = false;
    onRouletteDone.Raise();
}

// What the club pass adds, or would add, to the chance that wasn't enough.
Engine::Routine Roulette::ShowClubPassRoutine(int circle) {
    const bool isActive = Account::Instance().IsClubPassActive();
    const int bonus = _elements[static_cast<std::size_t>(circle)].premiumChanceDelta;
    // Set even when there is no bonus to show, as OnAccountChanged reads this flag to tell whether
    // the pass has been taken into account.
    _clubPassActiveGroup->SetActive(isActive);
    _clubPassInactiveGroup->SetActive(!isActive);
    if (bonus < 1)
        co_return;
    const Engine::Color color = _circlesInfo[static_cast<std::size_t>(circle)]._title->GetColor();
    for (Engine::Graphic* graphic : _clubPassColorizedTextRarityGraphics)
        graphic->SetColor(color);
    // The bonus counts ten-thousandths of a percent: 25000 is shown as +2.50 percent.
    _clubPassBonusChanceValueLabel->SetText(
        Percent(TextsManager::Format("+{0:0.00}", static_cast<float>(bonus) / 10000)));
    _clubPassGroup->Show();
    co_await Engine::Seconds(_clubPassGroup->FadeTime());
}

void Roulette::OnBonusChance(const RouletteCircle& circle) {
    _clubPassImageRoot->GetTransform().SetPosition(circle.WorldPosition());
    // The handle is kept so that OnAccountChanged can stop the flight half way.
    _clubPassRoutine = StartRoutine(ShowClubPassImage());
}

Engine::Routine Roulette::ShowClubPassImage() {
    _clubPassImageGroup->Show(Fade::None);
    _clubPassImageAudioPlayer->Play();
    co_await Tween(_clubPassImageMoveTime, TweenClock::Scaled, [this](float share) {
        const float size = _clubPassImageSizeCurve.Evaluate(share);
        _clubPassImageRoot->GetTransform().SetLocalScale({size, size, 1});
        _clubPassImageRoot->GetTransform().SetLocalRotation(
            Engine::Quaternion::Euler(0, 0, _clubPassImageRotationCurve.Evaluate(share)));
    });
    _clubPassImageGroup->Hide();
}

void Roulette::OnAccountChanged() {
    // Goes on only if the pass is active while the group for players without it was shown last, so
    // other account changes pass by.
    if (!Account::Instance().IsClubPassActive() || _clubPassActiveGroup->IsActiveSelf())
        return;
    _clubPassRoutine.Stop();
    _clubPassImageGroup->Hide(Fade::None);
    // A miss doesn't move the index, so the next wheel is the one that failed: after a win on
    // wheel 0 and a miss on wheel 1 it is 0 + 1.
    if (_clubPassGroup->Enabled()) // what it offered is his now
        _circles[static_cast<std::size_t>(_lastDoneCircleIndex + 1)]->AddPremiumChance();
    _clubPassGroup->Hide(Fade::None);
}

void Roulette::OpenOffer() const {
    // Stays visible until ResetRoulette hides it for the next run.
    _clubPassButton->SetObjectActive(true);
}

void Roulette::OnClubPassButtonClick() {
    if (!_isBusy)
        MetaOffersConfig::TryToShowPremiumSubscriptionOffer();
}

void Roulette::ResetBattery(int energy) const {
    const Engine::Color color = UIConfig::Instance().greenColor;
    for (std::size_t i = 0; i < _batteryCeils.size(); ++i) {
        _batteryCeils[i]->SetColor(color);
        // Fills cells from the first up to the given number. More energy than cells fills them
        // all, and 0 empties them.
        _batteryCeils[i]->SetFillAmount(static_cast<int>(i) < energy ? 1 : 0);
    }
}

void Roulette::AddBatteryCeil(int energy) {
    // Draws the old amount first, so the new cell starts empty: from 2, two cells are full and the
    // third fills up.
    ResetBattery(energy);
    StartRoutine(BatteryCeilRoutine(energy + 1, false));
}

Engine::Routine Roulette::BatteryCeilRoutine(int energy, bool decrease) {
    // Energy counts from 1 and names the cell to animate, so 3 is the cell at index 2. Anything
    // beyond the battery is passed over without animation.
    if (energy < 1 || energy > static_cast<int>(_batteryCeils.size()))
        co_return;
    Engine::UIImage& cell = *_batteryCeils[energy - 1];
    // Unscaled time lets the cell finish in half a second even when the game is slowed or paused.
    co_await Tween(0.5f, TweenClock::Unscaled, [&](float share) { cell.SetFillAmount(decrease ? 1 - share : share); });
}

} // namespace Game::UI
