/*
 * Sells the elite half of a pass in a popup with one or two price groups. Open stores the product,
 * the bonus and the way to buy, then draws and shows it. A press on a price runs the stored
 * purchase, which hides the popup on success. While visible, it is redrawn when a patch is applied
 * or the account changes.
 */
#include "ui/passes/ElitePassMessage.h"

#include "config/patch/DataUpdateManager.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "shop/products/PassProducts.h"
#include "ui/popups/GetPopup.h"
#include "ui/shop/CurrencyBonus.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

namespace Game::UI {

REFLECT(ElitePassMessage::BuyGroup, Engine::NoBase, FIELD(_root), FIELD(_titleLabel), FIELD(_buyButton),
        FIELD(_priceLabel), FIELD(_profitLabel), FIELD(_image), FIELD(_decoratorContainer))
REFLECT(ElitePassMessage, SimplePopupMessage, FIELD(_defaultBuyGroup), FIELD(_extraBuyGroup))

void ElitePassMessage::BuyGroup::Draw(const std::string& title, const Price& oldPrice, const Price& price,
                                      const Engine::AssetReference& picture) const {
    const SaleInfo sale = Price::GetSaleInfo(oldPrice, price);
    _titleLabel->SetText(title);
    _priceLabel->SetData(sale.actualPrice, sale);
    _profitLabel->SetData(sale);
    _image->Load(picture);
    _decoratorContainer->SetData(Price::GetActualPrice(oldPrice, price));
}

void ElitePassMessage::OnInit() {
    const auto sells = [this](const BuyGroup& group, bool isExtra) {
        // Bound once, but the product and the purchase are read at the press, so the handlers fit
        // whatever Open stored last.
        group._buyButton->onClick.Add(this, [this, isExtra] {
            // Name and context are set before the purchase starts, because its success ends in
            // Hide.
            _bundleId = _product->name;
            _hideContext = HidePopupMessageContext::Confirmed;
            _buy(isExtra, [this] { Hide(false); });
        });
    };
    sells(_defaultBuyGroup, false);
    sells(_extraBuyGroup, true);
    const auto renew = [this] {
        if (IsVisible())
            ShowPrices();
    };
    DataUpdateManager::OnPatchApplied().Add(this, renew);
    Account::OnChanged().Add(this, renew); // fewer levels are left
}

// With the pass that it shows.
bool ElitePassMessage::IsOver() const {
    // An end of 0 means no time limit. Otherwise it is over when no seconds remain, or earlier if
    // the product is withdrawn from sale.
    return (_endTimestamp > 0 && Meta::ServerTime::GetRemainingSeconds(_endTimestamp) == 0) || !_product->IsForSale();
}

void ElitePassMessage::Open(const ExtraPriceProductPlacement& product, std::string bundleId, const Bonus& bonus,
                            const Buy& buy) {
    auto& popup = GetPopup<ElitePassMessage>("templates/screens/battlepass/ElitePassPopup");
    popup._bundleId = std::move(bundleId);
    popup._buy = buy;
    // Kept as a pointer, so the product has to outlive the popup. ShowPrices reads both it and the
    // bonus, and must come after they are set.
    popup._product = &product;
    popup._endTimestamp = product.EndTimestamp();
    popup._bonus = bonus;
    popup.ShowPrices();
    popup.Show(false);
}

void ElitePassMessage::ShowPrices() {
    // Asked at each redraw, so a bonus that has run out takes the second group away.
    const std::string bonus = _bonus();
    const std::string title = UIConfig::GetColorizedString(TextsManager::GetText(_product->nameLocalizationKey),
                                                           UIConfig::Instance().battlePassColor);
    // The pass alone has no second price and gets an empty one; the other group passes two, from
    // which its sale is worked out.
    _defaultBuyGroup.Draw(title, _product->price, {}, _product->defaultImage);
    _extraBuyGroup.Draw(Engine::Format("{0}\n+ {1}", title, bonus), _product->oldPrice, _product->extraPrice,
                        _product->eliteImage);
    // Alone it stands in the middle.
    _extraBuyGroup._root->SetObjectActive(!bonus.empty());
    Engine::Vector2 place = _extraBuyGroup._root->AnchoredPosition();
    // Mirrors the extra group: at x 200 it puts the default one at -200. The extra group itself
    // isn't moved, so repeated redraws give the same place.
    place.x = bonus.empty() ? 0 : -place.x;
    _defaultBuyGroup._root->SetAnchoredPosition(place);
}

} // namespace Game::UI
