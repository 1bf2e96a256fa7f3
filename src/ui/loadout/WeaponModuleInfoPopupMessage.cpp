/*
 * Fills the popup that shows one weapon module with either an explanation or a question. OnDataSet
 * turns the type in PopupData into a caption, button words and a price face, while the caller's
 * onConfirm decides whether there is a confirm button at all. QuestionToBuy and PriceToBuy are
 * static, so that a screen can pick the question by the same rule with which IsOver later tests
 * whether that question still holds.
 */
#include "ui/loadout/WeaponModuleInfoPopupMessage.h"

#include "account/Account.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "content/weapons/ModuleData.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/loadout/WeaponModuleViews.h"
#include "ui/shop/ShopCardView.h"

namespace Game::UI {

REFLECT(WeaponModuleInfoPopupMessage, SimplePopupMessage, FIELD(_weaponModuleView), FIELD(_captionLabel),
        FIELD(_priceLabel), FIELD(_modificatorPropertyLabels), FIELD(_confirmButton), FIELD(_confirmPrice),
        FIELD(_closeLabel))

auto WeaponModuleInfoPopupMessage::QuestionToBuy(const ModuleData& module) -> WeaponModuleInfoPopupMessageType {
    using enum WeaponModuleInfoPopupMessageType;
    // In test mode the count doesn't matter: with 0 intels the answer is still BuyModuleForIntel.
    const bool canPay =
        Account::Instance().GetIntelCount(module.rarity) >= PriceToBuy() || LocalSettings::Instance().TestMode();
    return canPay ? BuyModuleForIntel : NotEnoughIntelsToBuyModule;
}

int WeaponModuleInfoPopupMessage::PriceToBuy() {
    return ModulesConfig::Instance().weaponModulePriceValueInIntels;
}

void WeaponModuleInfoPopupMessage::OnInit() {
    _confirmButton->onClick.Add(this, &WeaponModuleInfoPopupMessage::OnConfirmClick);
}

void WeaponModuleInfoPopupMessage::OnDataSet() {
    using enum WeaponModuleInfoPopupMessageType;
    const auto& data = *ViewData<PopupData>();
    const ModuleData& module = *data.module;
    const std::string name = module.FormattedName();
    const int price = data.price;
    std::string caption = name, priceText, confirm = "game_confirm", close = "game_cancel";
    switch (data.type) {
    case Info:
        close = "game_ok";
        break;
    case UnmountedAlert:
        caption = TextsManager::GetTextFormat("weapon_module_unmounted", name);
        close = "game_ok";
        break;
    case BuyModuleForIntel:
        caption = TextsManager::GetTextFormat("talents_buy_for_question", name,
                                              Configs::IntelVisualConfig::NameOf(price, module.rarity));
        break;
    // The one case that fills priceText: with 3 intels and a price of 10 it reads "3 / " and then
    // the name of those 10. That text also makes the loop below empty the property labels.
    case NotEnoughIntelsToBuyModule:
        caption = TextsManager::GetTextFormat("dialog_message_not_enough_schemes", name);
        priceText = Engine::Format("{0} / {1}", Account::Instance().GetIntelCount(module.rarity),
                                   Configs::IntelVisualConfig::NameOf(price, module.rarity));
        confirm = "black_friday_to_the_shop";
        close = "game_ok";
        break;
    case ConfirmMount:
        caption = TextsManager::GetTextFormat("weapon_module_confirm_mount", name);
        break;
    case ConfirmUnMount:
        caption = TextsManager::GetTextFormat("weapon_module_confirm_unmount", name);
        break;
    case ConfirmUnMountCancel:
        caption = TextsManager::GetTextFormat("weapon_module_confirm_unmount_cancel", name);
        break;
    }
    _weaponModuleView->SetModuleData(&module);
    _weaponModuleView->SetSelected(false);
    _captionLabel->SetText(caption);
    _priceLabel->SetText(priceText);
    // Each label is written, even past the last modificator, where PropertyText returns an empty
    // string. Otherwise a module with fewer modificators would keep lines of the one shown before.
    for (std::size_t i = 0; i < _modificatorPropertyLabels.size(); ++i)
        _modificatorPropertyLabels[i]->SetText(priceText.empty() ? WeaponModuleView::PropertyText(module, i) : "");
    // Only a purchase gets a currency. Going to the shop or mounting costs nothing here, so these
    // pass None.
    _confirmPrice->SetData(TextsManager::GetText(confirm),
                           {.type = data.type == BuyModuleForIntel ? Price::ConvertItemRarityToIntelType(module.rarity)
                                                                   : Meta::Currency::None});
    _confirmButton->SetObjectActive(static_cast<bool>(data.onConfirm));
    _closeLabel->SetText(TextsManager::GetText(close));
    // With no onConfirm the confirm button is hidden, so the closing one has to be the default.
    _closeLabel->GetSceneObject().GetComponentInParent<Engine::Selectable>()->isDefault = !data.onConfirm;
}

// He has bought it, or taken it off, on another device, or has got or spent the plans for it, or it costs something
// else now.
bool WeaponModuleInfoPopupMessage::IsOver() const {
    using enum WeaponModuleInfoPopupMessageType;
    const auto* data = ViewData<PopupData>();
    if (!data)
        return false;
    const Account& account = Account::Instance();
    const Data::ModuleId id = data->module->ModuleId();
    // This question holds while the module is mounted on some weapon, whichever it is.
    if (data->type == ConfirmUnMount)
        return !account.WeaponModuleMountedWeaponId(id).IsValidValue();
    // QuestionToBuy is asked again: if the price is 10 and the count rises from 4 to 10,
    // NotEnoughIntelsToBuyModule no longer matches and the popup is over. The types that aren't
    // about buying or unmounting don't expire.
    return (data->type == BuyModuleForIntel || data->type == NotEnoughIntelsToBuyModule) &&
           (account.IsWeaponModuleUnlocked(id) || data->type != QuestionToBuy(*data->module) ||
            data->price != PriceToBuy());
}

// The picture is released only when hiding has finished, so that it stays in place while the popup
// goes away.
void WeaponModuleInfoPopupMessage::OnHideRoutineFinish() {
    _weaponModuleView->Disable();
}

void WeaponModuleInfoPopupMessage::OnConfirmClick() {
    // A copy, because the action is called after Hide and must not depend on the popup's data by
    // then.
    const Engine::Action<> confirm = ViewData<PopupData>()->onConfirm;
    Hide(false);
    confirm();
}

} // namespace Game::UI
