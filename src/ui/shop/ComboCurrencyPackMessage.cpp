#include "ui/shop/ComboCurrencyPackMessage.h"

#include "config/patch/DataUpdateManager.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "shop/PurchaseHelper.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/ShopCardView.h"

namespace Game::UI {

REFLECT(ComboCurrencyPackMessage::CurrencyPackItem, Engine::NoBase, FIELD(name), FIELD(image, Engine::MayBeMissing),
        FIELD(value, Engine::MayBeMissing), FIELD(button), FIELD(price), FIELD(sale))
REFLECT(ComboCurrencyPackMessage, SimplePopupMessage, FIELD(_firstPackItem), FIELD(_secondPackItem),
        FIELD(_bothPacksItem))

void ComboCurrencyPackMessage::CurrencyPackItem::SetData(const ComboCurrencyPack::CurrencyPack& pack,
                                                         Meta::Currency currency) const {
    name->SetText(TextsManager::GetText(pack.name));
    if (image)
        image->SetSprite(pack.currencySprite);
    if (value)
        value->SetText(currency == Meta::Currency::Hard ? UIConfig::FormatHardCurrency(pack.currencyValue)
                                                        : UIConfig::FormatSoftCurrency(pack.currencyValue));
    const SaleInfo prices = Price::GetSaleInfo(pack.basePrice, pack.salePrice);
    price->SetData(prices.actualPrice, prices);
    sale->OverrideData(TextsManager::GetTextFormat("recommedation_banner_label_profit", pack.salePercent));
}

ComboCurrencyPack& ComboCurrencyPackMessage::Packs() const {
    return static_cast<ComboCurrencyPack&>(*ViewData<OfferViewData>()->productPlacement);
}

std::string ComboCurrencyPackMessage::BundleId() const {
    return ViewData<OfferViewData>() ? Packs().name : std::string();
}

void ComboCurrencyPackMessage::OnInit() {
    using enum Meta::ComboCurrencyVariant;
    _firstPackItem.button->onClick.Add(this, [this] { Buy(First); });
    _secondPackItem.button->onClick.Add(this, [this] { Buy(Second); });
    _bothPacksItem.button->onClick.Add(this, [this] { Buy(Both); });
    DataUpdateManager::OnPatchApplied().Add(this, [this] {
        if (IsVisible())
            OnDataSet();
    });
}

void ComboCurrencyPackMessage::OnDataSet() {
    using enum Meta::ComboCurrencyVariant;
    ComboCurrencyPack& packs = Packs();
    _firstPackItem.SetData(packs.GetCurrencyPack(First), packs.currencyType);
    _secondPackItem.SetData(packs.GetCurrencyPack(Second), packs.currencyType);
    ComboCurrencyPack::CurrencyPack both = packs.GetCurrencyPack(Both);
    both.name = "combo_pack_both";
    _bothPacksItem.SetData(both, packs.currencyType);
}

void ComboCurrencyPackMessage::Buy(Meta::ComboCurrencyVariant variant) {
    if (UIManager::Instance()->IsBusy())
        return;
    const auto done = [this] {
        _hideContext = HidePopupMessageContext::Confirmed;
        Hide(true);
    };
    PurchaseHelper::TryToBuy(Packs().GetCurrencyPack(variant), {.success = done});
}

} // namespace Game::UI
