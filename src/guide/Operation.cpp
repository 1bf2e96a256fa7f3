/*
 * Checks whether a purchase can be paid for, words its question and holds the steps that
 * operations on the server share. Start checks the connection and asks the player, Wait shows a
 * dialog that can't be put away, and Succeed or the reaction to a refusal ends it. The functions
 * that return an action do nothing yet: texts are looked up and dialogs shown when the result is
 * called. The time of the last payment links Succeed to the next Start.
 */
#include "guide/Operation.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/base/Format.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventSystem.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/ItemsListExtensions.h"

namespace Game::UI {

// Not a mere query: a false comes with a popup that says why, so callers need no message of their
// own. The level is checked before the price, and only the first obstacle is told.
bool Purchase::CanPay() const {
    if (LocalSettings::Instance().TestMode())
        return true;
    if (PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience()) < minPlayerLevel) {
        IScreens::Current()->Popups().Refuse(TextsManager::GetTextFormat("quest_108_description", minPlayerLevel));
        return false;
    }
    // Only virtual prices are compared with what the player has; others pass here.
    if (!price.IsVirtual() || price.IsAffordable())
        return true;
    SayNotEnough()();
    return false;
}

Engine::Action<> Purchase::SayNotEnough() const {
    using enum UIConfig::NotEnoughCurrencyAction::ActionType;
    // Copies the whole purchase, as the action may run when the original is gone.
    return [self = *this] {
        IScreens::Current()->Popups().NotEnoughCurrencyToBuy(self.itemName, self.price, self.isUpgrade ? Upgrade : Buy,
                                                             self.weaponId, self.abilityId, self.heroId);
    };
}

Engine::Action<> Purchase::SayOwned() const {
    return [self = *this] {
        // CanPay runs when the refusal arrives, not when the action is built. If it fails it has
        // shown its own popup, and the message about owning is left out.
        if (self.CanPay())
            Say("dialog_message_already_owned")();
    };
}

std::string Purchase::Question() const {
    // A gain of "+5" is passed as ", +5"; an empty one stays empty, so that no comma is left
    // behind.
    const std::string question = TextsManager::GetTextFormat(
        isUpgrade ? "dialog_message_upgrade_for_currency_popup" : "dialog_message_buy_for_currency_popup",
        TextsManager::GetText(itemName), UIConfig::GetPriceString(price), UIConfig::Instance().GoldColorHex(),
        gain.empty() ? gain : ", " + gain);
    const bool isGear = weaponId.IsValidValue() || abilityId.IsValidValue();
    return isGear ? AskForGear(question) : question;
}

DialogThing Purchase::Thing() const {
    KitReward thing;
    thing.weaponId = weaponId;
    if (weaponId.IsValidValue())
        thing.skinId = Account::Instance().GetSelectedWeaponSkin(weaponId); // as he has it
    thing.abilityId = abilityId;
    thing.heroId = heroId;
    thing.hatId = hatId;
    thing.heroEmotionId = emotionId;
    // The first valid id decides, in this order; with none valid the type is Emotion.
    thing.type = weaponId.IsValidValue()    ? Meta::KitRewardType::Weapon
                 : abilityId.IsValidValue() ? Meta::KitRewardType::Ability
                 : heroId.IsValidValue()    ? Meta::KitRewardType::Hero
                 : hatId.IsValidValue()     ? Meta::KitRewardType::Hat
                                            : Meta::KitRewardType::Emotion;
    return {.reward = std::make_shared<KitReward>(thing)};
}

Engine::Action<> Explain(std::string_view textKey) {
    return [key = std::string(textKey)] {
        IScreens::Current()->Popups().ShowDialogMessage(TextsManager::GetText(key));
    };
}

Engine::Action<> Say(std::string_view textKey, const Engine::Action<>& then) {
    return [key = std::string(textKey), then] {
        IScreens::Current()->Popups().ShowDialogMessage(
            {.message = TextsManager::GetText(key), .ok = {{.onClick = then}}, .isRefusal = true});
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

Engine::Action<> SayUnanswered(DialogStake stake) {
    return stake == DialogStake::Price ? Say("dialog_message_disconnected_while_paying") : SayDisconnected();
}

Engine::Action<> CloseDialog() {
    return [] {
        IScreens::Current()->Popups().HideDialogMessage();
    };
}

// When he last paid for something.
static const Engine::WorldLocal<std::optional<double>> paidAt;

void OperationSteps::Start(DialogContent question, const Engine::Action<>& inTestMode, const Engine::Action<>& ask) {
    const auto start = [=] {
        IScreens::ProcessAfterConnectionCheck(ask, inTestMode, true);
    };
    if (question.message.empty())
        return start();
    if (question.stake == DialogStake::Price) {
        question.message = Utils::StringUtils::ToUpper(question.message);
        // paidAt is tested before it is dereferenced, as nothing may have been paid yet in this
        // world.
        question.isOnceMore = *paidAt && Engine::EventSystem::HasOnlyPressedOn(**paidAt);
    }
    question.confirm = {{.onClick = start}};
    question.cancel = {{}};
    const auto askPlayer = [=] {
        IScreens::Current()->Popups().ShowDialogMessage(question);
    };
    // The connection is checked before the question and, through start, again after the yes, since
    // it may be lost while the dialog is open.
    IScreens::ProcessAfterConnectionCheck(askPlayer, inTestMode, true);
}

void OperationSteps::Wait(std::string_view textKey, bool isHeard) {
    IScreens::Current()->Popups().ShowDialogMessage(
        {.message = TextsManager::GetText(textKey), .useOnShowAudio = isHeard, .canBeHided = false});
}

void OperationSteps::Succeed(DialogStake stake, const Engine::Action<>& done) {
    if (stake == DialogStake::Price) {
        *paidAt = Engine::Time::UnscaledTime();
        Engine::Assets::LoadTemplate("templates/sounds/ui/Buy")->GetComponent<Utils::AudioClipPlayer>()->Play();
    }
    // The waiting dialog ends first, so that ending it can't touch a dialog that done opens.
    IScreens::Current()->Popups().EndWaiting();
    done();
}

} // namespace Game::UI
