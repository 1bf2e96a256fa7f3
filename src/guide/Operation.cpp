#include "guide/Operation.h"

#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/scene/SceneObject.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"

namespace Game::UI {

bool Purchase::CanPay() const {
    if (!price.IsVirtual() || price.IsAffordable() || LocalSettings::Instance().TestMode())
        return true;
    SayNotEnough()();
    return false;
}

Engine::Action<> Purchase::SayNotEnough() const {
    using enum UIConfig::NotEnoughCurrencyAction::ActionType;
    return [self = *this] {
        IScreens::Current()->Popups().NotEnoughCurrencyToBuy(
            self.itemName, self.price.type, self.isUpgrade ? Upgrade : Buy, self.weaponId, self.abilityId, self.heroId);
    };
}

std::string Purchase::Question() const {
    return Utils::StringUtils::ToUpper(TextsManager::GetTextFormat(
        isUpgrade ? "dialog_message_upgrade_for_currency_popup" : "dialog_message_buy_for_currency_popup",
        TextsManager::GetText(itemName), UIConfig::GetPriceString(price), UIConfig::Instance().GoldColorHex()));
}

Engine::Action<> Say(std::string_view textKey) {
    return [key = std::string(textKey)] {
        IScreens::Current()->Popups().ShowDialogMessage(TextsManager::GetText(key));
    };
}

Engine::Action<> SayInPassing(std::string_view textKey) {
    return [key = std::string(textKey)] {
        IScreens::Current()->Popups().ShowDialogMessage(
            {.message = TextsManager::GetText(key), .ok = {{}}, .isPassing = true});
    };
}

Engine::Action<> SayDisconnected() {
    return [] {
        IScreens::Current()->Popups().ShowDisconnectMessage();
    };
}

Engine::Action<> CloseDialog() {
    return [] {
        IScreens::Current()->Popups().HideDialogMessage();
    };
}

void OperationSteps::Start(const std::string& question, DialogStake stake, const Engine::Action<>& inTestMode,
                           const Engine::Action<>& ask) {
    const auto start = [=] {
        IScreens::ProcessAfterConnectionCheck(ask, inTestMode, true);
    };
    if (question.empty())
        return start();
    const auto askPlayer = [=] {
        IScreens::Current()->Popups().ShowDialogMessage(
            {.message = question, .stake = stake, .confirm = {{.onClick = start}}, .cancel = {{}}});
    };
    IScreens::ProcessAfterConnectionCheck(askPlayer, inTestMode, true);
}

void OperationSteps::Wait(std::string_view textKey, bool isHeard) {
    IScreens::Current()->Popups().ShowDialogMessage(
        {.message = TextsManager::GetText(textKey), .useOnShowAudio = isHeard, .canBeHided = false});
}

void OperationSteps::Succeed(DialogStake stake, const Engine::Action<>& done) {
    if (stake == DialogStake::Price)
        Engine::Assets::LoadTemplate("templates/sounds/ui/Buy")->GetComponent<Utils::AudioClipPlayer>()->Play();
    IScreens::Current()->Popups().HideDialogMessage();
    done();
}

} // namespace Game::UI
