/*
 * Leads the player through an operation by way of dialogs. Start asks the question, if there is
 * one, and goes on through the connection check; Wait holds a message on the screen; Succeed takes
 * it away and reports the end. The free functions check a price, word the question, or make
 * actions that show or close a dialog when they are called.
 */
#include "ui/framework/Operation.h"

#include "content/Price.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

bool CanPay(std::string_view itemName, const Price& price, Data::WeaponId weaponId, Data::AbilityId abilityId,
            Data::HeroId heroId) {
    // A price that isn't virtual passes without a look at what the player owns. When the result is
    // false the player has already been told, so the caller only has to stop.
    if (!price.IsVirtual() || price.IsAffordable())
        return true;
    UIManager::Instance()->PopupMessages().NotEnoughCurrencyToBuy(
        itemName, price.type, UIConfig::NotEnoughCurrencyAction::ActionType::Buy, weaponId, abilityId, heroId);
    return false;
}

std::string PurchaseQuestion(std::string_view itemText, const Price& price) {
    return Utils::StringUtils::ToUpper(TextsManager::GetTextFormat("dialog_message_buy_for_currency_popup", itemText,
                                                                   UIConfig::GetPriceString(price),
                                                                   UIConfig::Instance()->GoldColorHex()));
}

Engine::Action<> Say(std::string_view textKey) {
    // The key is copied, as the view may no longer be valid when the action runs. The text is
    // looked up only then.
    return [key = std::string(textKey)] {
        UIManager::Instance()->PopupMessages().ShowDialogMessage(TextsManager::GetText(key));
    };
}

Engine::Action<> SayDisconnected() {
    return [] {
        UIManager::Instance()->PopupMessages().ShowDisconnectMessage();
    };
}

Engine::Action<> CloseDialog() {
    return [] {
        UIManager::Instance()->PopupMessages().HideDialogMessage();
    };
}

void OperationSteps::Start(const std::string& question, const Engine::Action<>& inTestMode,
                           const Engine::Action<>& ask) {
    // Captures copies, because the dialog calls it after Start has returned and its references may
    // be gone.
    const auto start = [=] {
        UIManager::ProcessAfterConnectionCheck(ask, inTestMode, true);
    };
    if (question.empty())
        start();
    else
        UIManager::Instance()->PopupMessages().ShowDialogMessage(
            {.message = question, .confirm = {{.onClick = start}}, .cancel = {{}}});
}

void OperationSteps::Wait(std::string_view textKey, bool isHeard) {
    UIManager::Instance()->PopupMessages().ShowDialogMessage(
        {.message = TextsManager::GetText(textKey), .useOnShowAudio = isHeard, .canBeHided = false});
}

void OperationSteps::Succeed(const Engine::Action<>& done) {
    // Closed before done runs, so a dialog that done opens stays.
    UIManager::Instance()->PopupMessages().HideDialogMessage();
    if (done)
        done();
}

} // namespace Game::UI
