#include "ui/shop/IntelWorkshopPopup.h"

#include "account/Account.h"
#include "account/ShopActions.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "shop/products/Intel.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/GetPopup.h"
#include "ui/popups/PopupMessageManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(IntelWorkshopPopup::Toggle, Engine::NoBase, FIELD(button), FIELD(label), FIELD(pickedGroup))
REFLECT(IntelWorkshopPopup, SimplePopupMessage, FIELD(_toggles), FIELD(_minusButton), FIELD(_plusButton),
        FIELD(_maxButton), FIELD(_sliderGroup), FIELD(_boughtLabel), FIELD(_spentLabel), FIELD(_intelsLabel),
        FIELD(_convertButton), FIELD(_notEnoughLabel))

void IntelWorkshopPopup::Open(const Intel& intel) {
    auto& popup = GetPopup<IntelWorkshopPopup>("templates/screens/shop/IntelWorkshopPopup");
    popup._intel = &intel;
    popup.Pick(0);
    popup.Show(false);
}

void IntelWorkshopPopup::OnInit() {
    for (std::size_t i = 0; i < _toggles.size(); ++i)
        _toggles[i].button->onClick.Add(this, [this, i] { Pick(i); });
    _minusButton->onClick.Add(this, [this] { SetAmount(_amount - 1); });
    _plusButton->onClick.Add(this, [this] { SetAmount(_amount + 1); });
    _maxButton->onClick.Add(this, [this] { SetAmount(MaxAmount()); });
    _convertButton->onClick.Add(this, &IntelWorkshopPopup::Convert);
    Account::OnChanged().Add(this, [this] {
        if (IsVisible() && _currentSet < _intel->Sets().size())
            SetAmount(_amount);
        else if (IsVisible())
            Hide(false); // a newer configuration doesn't offer it
    });
}

const IntelSet& IntelWorkshopPopup::CurrentSet() const {
    return _intel->Sets()[_currentSet];
}

int IntelWorkshopPopup::MaxAmount() const {
    const Price& price = CurrentSet().ActualPrice();
    return price.Value() > 0 ? Account::Instance().GetIntelCount(price.type) / price.Value() : 0;
}

void IntelWorkshopPopup::Pick(std::size_t set) {
    _currentSet = set;
    SetAmount(1);
}

void IntelWorkshopPopup::SetAmount(int amount) {
    _amount = std::clamp(amount, 1, std::max(1, MaxAmount()));
    UpdateView();
}

namespace {

std::string NameOf(Meta::ItemRarity rarity) {
    const UIConfig::RarityColorSet& look = UIConfig::Instance().GetRarityColorSet(rarity);
    return UIConfig::GetColorizedString(TextsManager::GetText(look.localizationKey), look.color);
}

} // namespace

void IntelWorkshopPopup::UpdateView() {
    using enum Meta::ItemRarity;
    for (std::size_t i = 0; i < _toggles.size(); ++i) {
        const bool isShown = i < _intel->Sets().size();
        _toggles[i].button->SetObjectActive(isShown);
        _toggles[i].pickedGroup->SetActive(i == _currentSet);
        _toggles[i].button->isDefault = i == _currentSet; // where a gamepad begins
        if (isShown)
            _toggles[i].label->SetText(NameOf(_intel->Sets()[i].rarity));
    }
    std::string owned;
    for (const Meta::ItemRarity rarity : {Common, Uncommon, Rare, Epic, Legendary})
        owned += UIConfig::FormatIntelCurrency(Account::Instance().GetIntelCount(rarity), rarity) + "   ";
    _intelsLabel->SetText(owned);

    const IntelSet& set = CurrentSet();
    const Price& price = set.ActualPrice();
    const bool canConvert = MaxAmount() > 0;
    _sliderGroup->SetActive(canConvert);
    _convertButton->SetObjectActive(canConvert);
    _notEnoughLabel->SetObjectActive(!canConvert);
    _notEnoughLabel->SetText(TextsManager::GetTextFormat("workshop_not_enough_label", UIConfig::GetPriceString(price),
                                                         UIConfig::FormatIntelCurrency(1, set.rarity)));
    _boughtLabel->SetText(UIConfig::FormatIntelCurrency(_amount, set.rarity));
    _spentLabel->SetText(UIConfig::GetPriceString(Price(price.type, price.Value() * _amount)));
    _minusButton->SetInteractable(_amount > 1);
    _plusButton->SetInteractable(_amount < MaxAmount());
}

void IntelWorkshopPopup::Convert() {
    using enum Meta::ConvertIntelsRequest::ResponseType;
    const IntelSet& set = CurrentSet();
    const Price price(set.ActualPrice().type, set.ActualPrice().Value() * _amount);
    const auto tooLittle = [this, price, rarity = set.rarity] {
        Hide(false);
        Popups().NotEnoughCurrencyToBuy(UIConfig::FormatIntelCurrency(_amount, rarity), price,
                                        "dialog_message_not_enough_currency_to_buy", {});
    };
    const auto mismatch = [this] {
        Hide(false);
        Say("dialog_data_mismatch")();
    };
    const Operation<Meta::ConvertIntelsRequest> conversion{.refusals = {{NotEnoughCurrency, tooLittle}},
                                                           .otherwise = mismatch,
                                                           .unanswered =
                                                               Say("dialog_message_disconnected_while_paying")};
    conversion.Run([set = CurrentSet(), amount = _amount](auto done, auto refused) {
        ShopActions::Instance().ConvertIntels(set, amount, done, refused);
    });
}

} // namespace Game::UI
