/*
 * Lets the player start a zombie match with a pass or buy one with hard currency. The panel and
 * the single button choose between the two by the number of passes on the account, and share
 * BuyPass for the purchase and PlayText for the label. The price is set once in Enable or Init,
 * while UpdateLogic and UpdateButton have to be called repeatedly to follow the squad, the client
 * state and the pass count. The panel raises an event for play, the button starts the match
 * itself.
 */
#include "ui/zombies/ZombieModePassPanel.h"

#include "account/Account.h"
#include "analytics/RewardAnalytics.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "session/ClientManager.h"
#include "social/Group.h"
#include "ui/framework/Operation.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

using ClientState = ClientManager::ClientState;

REFLECT(ZombieModePassPanel, Engine::Component, FIELD(_playPanelCanvas), FIELD(_buyPassPanelCanvas),
        FIELD(_playButtonLabel), FIELD(_attemptsCounterLabel), FIELD(_playZombieModeButton),
        FIELD(_waitForReadyResponceGroup), FIELD(_newPassTimerLabel), FIELD(_priceLabel), FIELD(_buyPassButton))
REFLECT(ZombieModePlayButton, Engine::Component, FIELD(_button), FIELD(_playButtonLabel), FIELD(_priceLabel),
        FIELD(_playCanvasGroup), FIELD(_buyCanvasGroup), FIELD(_waitForReadyResponceGroup))

namespace {

std::string PassPrice() {
    return UIConfig::FormatHardCurrency(ZombieModeConfig::Instance()->passHardCurrencyPrice);
}

bool HasPass() {
    return Account::Instance().ZombieModePassesCount() > 0;
}

void Play() {
    UIManager::Instance()->PlayButtonClick(Meta::MatchType::Zombie, {});
}

} // namespace

// Stops with a message when the player can't pay. Otherwise it asks, sends the request, and hands
// on success for when the purchase went through; a refusal doesn't lead there.
void ZombieModePassPanel::BuyPass(const Engine::Action<>& success) {
    using Request = Meta::BuyZombiePassRequest;
    const int price = ZombieModeConfig::Instance()->passHardCurrencyPrice;
    const Purchase purchase{.itemName = "zombie_lobby_party_ticket_yes_no", .price = {Meta::Currency::Hard, price}};
    if (!purchase.CanPay()) {
        purchase.SayNotEnough()();
        return;
    }
    const Operation<Request> buy{
        .question = purchase.Question(),
        .done = success,
        .refusals = {{Meta::BuyResult::PossibleDataMismatch, Say("dialog_price_was_changed")}}};
    // Sends the price the question was asked with instead of reading the config again; a mismatch
    // is answered with dialog_price_was_changed.
    buy.Run([price](auto done, auto refused) {
        Account::Instance().BuyZombieModePass(
            price, Meta::Currency::Hard,
            [price, done] {
                Utils::Analitycs::RewardAnalytics::CurrencySpent({.currencyType = "Hard",
                                                                  .price = price,
                                                                  .itemType = "EventTicket",
                                                                  .itemName = "ZombieTicket"});
                done();
            },
            refused);
    });
}

// The order decides: waiting comes first, then a running match, which beats the squad's state. In
// an active squad a player who is ready gets game_cancel, one who isn't gets play_button_ready.
std::string ZombieModePassPanel::PlayText() {
    Group& squad = Group::Instance();
    const ClientState state = ClientManager::Instance()->State();
    if (squad.IsChangeReadyStatusRequestSent() || state == ClientState::SearchingMatch ||
        state == ClientState::PreparingMatch)
        return {};
    return TextsManager::GetText(state == ClientState::IdleDuringMatch     ? "button_reconnection"
                                 : !squad.IsGroupActive()                  ? "play"
                                 : squad.LocalPlayerInfo().isReady         ? "game_cancel"
                                                                           : "play_button_ready");
}

void ZombieModePassPanel::Awake() {
    _buyPassButton->onClick.Add(this, [] { BuyPass({}); });
    _playZombieModeButton->onClick.Add(this, [this] { OnPlayZombieModeButtonClick.Raise(); });
}

void ZombieModePassPanel::Enable() {
    _priceLabel->SetText(PassPrice());
    // Without a fade, so the panel opens in the right state.
    Switch(HasPass(), true);
    UpdateLogic();
}

// With a fade, the first call may do no more than start hiding one group; the other comes with a
// later call, once the first isn't busy. UpdateLogic supplies those calls.
void ZombieModePassPanel::Switch(bool canPlay, bool immediately) {
    CustomCanvasGroup& shown = canPlay ? *_playPanelCanvas : *_buyPassPanelCanvas;
    CustomCanvasGroup& hidden = canPlay ? *_buyPassPanelCanvas : *_playPanelCanvas;
    hidden.SetActive(false, immediately, true);
    if (immediately || !hidden.IsBusy())
        shown.SetActive(true, immediately, true);
}

void ZombieModePassPanel::UpdateLogic() {
    Switch(HasPass(), false);
    _attemptsCounterLabel->SetText(std::to_string(Account::Instance().ZombieModePassesCount()));
    _newPassTimerLabel->SetText(Utils::TimeFormatter::Format(Account::Instance().SecondsUntilNewPass()));
    const std::string text = PlayText();
    _waitForReadyResponceGroup->SetActive(text.empty());
    // Either the waiting sign or the label is seen. The label keeps its last text meanwhile.
    _playButtonLabel->SetEnabled(!text.empty());
    if (!text.empty())
        _playButtonLabel->SetText(text);
}

void ZombieModePlayButton::Awake() {
    _button->onClick.Add(this, &ZombieModePlayButton::OnClick);
}

void ZombieModePlayButton::Init() {
    _priceLabel->SetText(PassPrice());
}

void ZombieModePlayButton::UpdateButton() {
    const bool isThere = ClientManager::Instance()->IsZombieModeActive();
    // With the mode closed both groups go; otherwise the pass count picks one.
    _playCanvasGroup->SetActive(isThere && HasPass(), false, true);
    _buyCanvasGroup->SetActive(isThere && !HasPass(), false, true);
    const std::string text = ZombieModePassPanel::PlayText();
    _waitForReadyResponceGroup->SetActive(text.empty());
    if (!text.empty())
        _playButtonLabel->SetText(text);
}

void ZombieModePlayButton::OnClick() {
    // Asked again at the click, as the groups may still be fading after the count changed.
    if (HasPass())
        Play();
    else
        ZombieModePassPanel::BuyPass({});
}

} // namespace Game::UI
