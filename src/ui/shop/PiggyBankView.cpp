/*
 * Shows after a match how the piggy bank filled, and offers a full one for sale. SetData works out
 * where the bar starts, Animate or SkipAnimation brings it to the real progress, and UpdateState
 * then switches between the bar and the buy button. A full bank counts as ready only after its
 * progress has been shown, which is what _lastProgress tracks. PlayerPrefs carries this over to
 * later sessions. The info popup reads the same account data but doesn't depend on what was shown.
 */
#include "ui/shop/PiggyBankView.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "shop/PurchaseHelper.h"
#include "shop/products/CurrencyPacks.h"
#include "ui/battle/results/Haste.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(PiggyBankView, AbstractScreenView, FIELD(_descriptionLabel), FIELD(_asynchronousImage), FIELD(_infoButton),
        FIELD(_buyButton), FIELD(_buyButtonLabel), FIELD(_progressLabel), FIELD(_progressBarImage),
        FIELD(_saleIndicator), FIELD(_formattedTimer), FIELD(_animationTime), FIELD(_delay), FIELD(_matchTypeWhiteList),
        FIELD(_progressBarCanvasGroup), FIELD(_descriptionCanvasGroup), FIELD(_buyButtonCanvasGroup),
        FIELD(_saleCanvasGroup))
REFLECT(PiggyBankInfoMessage, SimplePopupMessage, FIELD(_saleIndicator), FIELD(_progressLabel))

namespace {

// Null both where the account has no active bank and where the configuration doesn't know its id.
PiggyBankData* ActiveBank() {
    const auto& bank = Account::Instance().ActivePiggyBank();
    return bank ? PiggyBankIdExtensions::GetData(bank->piggyBankId) : nullptr;
}

// Until when the one lasts that the player has seen full, maybe days ago.
constexpr std::string_view seenFullKey = "PiggyBankSeenFull";
constexpr std::string_view seenKey = "PiggyBankSeen"; // how much the player last saw in it

int Progress() {
    const auto& bank = Account::Instance().ActivePiggyBank();
    return bank ? bank->progress : 0;
}

std::string ProgressOf(int value, const PiggyBankData& bank) {
    return Engine::Format("{0}/{1}", UIConfig::FormatValueWithCurrencyDelimiter(value),
                          UIConfig::FormatValueWithCurrencyDelimiter(bank.Capacity()));
}

} // namespace

// Needs the match type first, because ActualizePiggyBank decides by it whether the view appears at
// all.
void PiggyBankView::SetData(const std::vector<Meta::PatchReward>& patchRewards, Meta::MatchType matchType) {
    _matchType = matchType;
    _lastState = false; // of another match
    if (!ActualizePiggyBank())
        return;
    _startValue = Progress();
    // Goes back from the present progress to the one before the match. Each patch is rounded up
    // before it is multiplied by its amount: at 500, with a multiplier of 0.5 and three patches of
    // 5, it is 500 - 3 * 3 = 491. If the player last saw 495, the start is raised to 495. A seen
    // value that isn't below the progress is ignored, as after a change to an emptier bank.
    for (const Meta::PatchReward& reward : patchRewards)
        if (const PatchData* patch = PatchIdExtensions::GetData(reward.patchId))
            _startValue -= static_cast<int>(std::ceil(_piggyBank->CurrencyMultiplier() * patch->softCurrencyReward)) *
                           reward.amount;
    // A full one didn't take all of that.
    if (const int seen = PlayerPrefs::GetInt(seenKey); seen < Progress())
        _startValue = std::max(_startValue, seen);
    // Only for a view that has shown nothing yet. If the stored mark is this bank's timestamp, its
    // full state was seen before and needs no animation; otherwise the bank has to fill up from
    // the start value first.
    if (_lastProgress < 0)
        _lastProgress = PlayerPrefs::GetInt(seenFullKey) == Account::Instance().ActivePiggyBank()->timestamp
                            ? Progress()
                            : _startValue;
    SetProgress(_startValue);
}

// Refreshes _piggyBank and hides the view where the match type isn't listed or no bank is active.
// What dereferences _piggyBank relies on this having returned true.
bool PiggyBankView::ActualizePiggyBank() {
    _piggyBank = std::ranges::count(_matchTypeWhiteList, _matchType) > 0 ? ActiveBank() : nullptr;
    SetObjectActive(_piggyBank);
    return _piggyBank;
}

// With 500 of 500 in the bank and 491 shown, it is still false; it turns true when _lastProgress
// reaches 500.
bool PiggyBankView::IsReadyToBuy() const {
    const auto& bank = Account::Instance().ActivePiggyBank();
    return bank && bank->IsReadyToBuy() && _lastProgress >= bank->progress;
}

void PiggyBankView::OnInit(IViewRoot*) {
    _infoButton->onClick.Add(this, [] { PiggyBankInfoMessage::TryToShow(); });
    _buyButton->onClick.Add(this, &PiggyBankView::Buy);
}

void PiggyBankView::OnParentEnable(const EnableSate& state) {
    OnDataChanged(); // he may have been in the shop
    if (!ActualizePiggyBank())
        return;
    // Set to the opposite so that UpdateState sees a change and writes the description. It must
    // come after OnDataChanged, which needs the old value.
    _lastState = !IsReadyToBuy();
    UpdateState(true);
}

void PiggyBankView::OnParentDisable() {
    _asynchronousImage->Unload();
}

// Where the full one was bought, the next one begins to fill.
void PiggyBankView::OnDataChanged() {
    // Goes on only where the bank was shown as ready and no longer is. Mere progress is left to
    // the animation.
    if (!ActualizePiggyBank() || !_lastState || IsReadyToBuy())
        return;
    _lastProgress = Progress();
    SetProgress(_lastProgress);
    UpdateState(true);
}

// Clamping keeps the label and the bar within the bank: 520 in a bank of 500 shows as 500/500 with
// a fill of 1.
void PiggyBankView::SetProgress(int value) {
    value = std::clamp(value, 0, _piggyBank->Capacity());
    _progressLabel->SetText(ProgressOf(value, *_piggyBank));
    _progressBarImage->SetFillAmount(static_cast<float>(value) / static_cast<float>(_piggyBank->Capacity()));
}

void PiggyBankView::Animate() {
    if (!_piggyBank || IsReadyToBuy())
        return;
    // An earlier run is stopped, or two routines would write to the same bar.
    StopAllRoutines();
    StartRoutine(ShowProgress());
}

Engine::Routine PiggyBankView::ShowProgress() {
    co_await Engine::Seconds(_delay);
    const int end = Progress();
    for (float time = 0; time < _animationTime;) {
        // Time is capped at the full duration, so the last step lands exactly on the end. Halfway
        // from 491 to 500 it shows 495, the fraction being cut off. Unscaled time keeps the pace
        // independent of the game's time scale.
        time = std::min(time + Engine::Time::UnscaledDeltaTime(), _animationTime);
        SetProgress(static_cast<int>(
            std::lerp(static_cast<float>(_startValue), static_cast<float>(end), time / _animationTime)));
        co_await Engine::NextFrame();
    }
    // Has to precede UpdateState, which asks IsReadyToBuy and would otherwise still find the bank
    // unseen.
    _lastProgress = end;
    UpdateState(false);
}

// Reaches the same end state as ShowProgress, but without fades. The routine is stopped first so
// that it can't set the bar back.
void PiggyBankView::SkipAnimation() {
    if (!_piggyBank)
        return;
    StopAllRoutines();
    _lastProgress = Progress();
    SetProgress(_lastProgress);
    UpdateState(true);
}

void PiggyBankView::UpdateState(bool instant) {
    _asynchronousImage->Load(ShopCard::Of(*_piggyBank).picture);
    const bool isReady = IsReadyToBuy();
    _progressBarCanvasGroup->SetShown(!isReady, FadeUnless(instant));
    _buyButtonCanvasGroup->SetShown(isReady, FadeUnless(instant));
    const SaleInfo sale = Price::GetSaleInfo(_piggyBank->BasePrice(), _piggyBank->SalePrice());
    _saleCanvasGroup->SetShown(isReady, FadeUnless(instant));
    _saleIndicator->SetData(sale);
    _buyButtonLabel->SetData(sale.actualPrice, sale);
    // The text is replaced and faded in only when the state switches, not on each refresh.
    if (isReady != _lastState) {
        Describe(isReady);
        _descriptionCanvasGroup->Hide(Fade::None);
        _descriptionCanvasGroup->Show(FadeUnless(instant));
    }
    _lastState = isReady;
    // The timestamp marks this very bank as seen full, and 0 clears the mark. SetData compares it
    // later.
    PlayerPrefs::SetInt(seenFullKey, isReady ? Account::Instance().ActivePiggyBank()->timestamp : 0);
    PlayerPrefs::SetInt(seenKey, _lastProgress);
    UpdateTimer();
}

// A full bank gets its configured text; one still filling keeps that look but takes a common text.
void PiggyBankView::Describe(bool isReady) {
    const TextParams& look = _piggyBank->cardDescriptionParams;
    if (isReady)
        look.Apply(*_descriptionLabel);
    else
        look.Apply(*_descriptionLabel, TextsManager::GetText("str_piggy_bank_description_3"));
}

// It runs only once the bank is full.
void PiggyBankView::UpdateTimer() {
    // Runs with each parent update, even without an active bank. That counts as 0 seconds and
    // hides the timer.
    const auto& bank = Account::Instance().ActivePiggyBank();
    const int left = bank ? bank->SecondsRemaining() : 0;
    _formattedTimer->GetSceneObject().SetActive(left > 0);
    _formattedTimer->SetData(std::max(0, left));
}

void PiggyBankView::Buy() {
    // The bank is looked up again, since it may have gone since the button was shown.
    if (ActualizePiggyBank())
        PurchaseHelper::TryToBuy(*_piggyBank, {.success = &Haste::End}); // what he pays for he wants to see
}

void PiggyBankInfoMessage::TryToShow() {
    const PiggyBankData* bank = ActiveBank();
    // The connection check comes last, so its warning appears only when there is a popup to open.
    if (bank && bank->PopupMessage() && !UIManager::Instance()->TryToShowConnectionWarning())
        Popups().ShowPopupMessage(*bank->PopupMessage(), {});
}

bool PiggyBankInfoMessage::HasOccasion() const {
    return ActiveBank();
}

// Runs for new data and for each UpdatePopup. HasOccasion must hold, because the bank is
// dereferenced. The sale appears as soon as the account's bank is full, whether or not the match
// view has shown it.
void PiggyBankInfoMessage::OnDataSet() {
    const PiggyBankData& bank = *ActiveBank();
    _progressLabel->SetText(ProgressOf(Progress(), bank));
    const bool isFull = Account::Instance().ActivePiggyBank()->IsReadyToBuy();
    _saleIndicator->SetObjectActive(isFull);
    if (isFull)
        _saleIndicator->SetData(Price::GetSaleInfo(bank.BasePrice(), bank.SalePrice()));
}

} // namespace Game::UI
