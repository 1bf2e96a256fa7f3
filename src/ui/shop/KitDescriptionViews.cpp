/*
 * Turns a kit into the texts, colours and weapon panels beside its picture. The weapon views go
 * from the kit's list id to the list and from there to a weapon record, and the banner hands the
 * whole kit on to a nested weapon view that repeats this search. The currency views only look up a
 * text, but the offer one also remembers whether its label stands in the sale place. SetData has
 * to come before UpdateView there, as it fills the label and puts it in a known place.
 */
#include "ui/shop/KitDescriptionViews.h"

#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "content/look/UIConfigSets.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "shop/ItemsListExtensions.h"
#include "shop/products/Kits.h"
#include "ui/loadout/WeaponPropertiesView.h"

namespace Game::UI {

REFLECT(WeaponKitDescriptionView, KitDescriptionView, FIELD(_standardView), FIELD(_premiumView))
REFLECT(WeaponBannerDescriptionView, KitDescriptionView, FIELD(_titleLabel), FIELD(_weaponClassImage),
        FIELD(_weaponDescriptionView))
REFLECT(CurrencyKitDescriptionView, KitDescriptionView, FIELD(_descriptionLabel))
REFLECT(CurrencyKitOfferDescriptionView, CurrencyKitDescriptionView, FIELD(_descriptionGroupSalePosition),
        FIELD(_descriptionGroupDefaultPosition))

namespace {

// Null when the list isn't found or its weapon id has no record, so callers have to test it.
const WeaponData* WeaponIn(const AbstractKit& kit) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(kit.KitItemsListId());
    return list ? WeaponIdExtensions::GetData(list->GetAnyWeaponId()) : nullptr;
}

// A kit without a timeout counts as 0 and isn't on sale; 1 is still on sale, 0 no longer.
bool IsOnSale(const AbstractKit& kit) {
    return kit.GetOfferTimeout().value_or(0) > 0;
}

} // namespace

void WeaponKitDescriptionView::SetData(const AbstractKit& kit) {
    const WeaponData* weapon = WeaponIn(kit);
    // Both panels are switched each time, since a view that is used again may go from a premium
    // weapon to a standard one. Without a weapon both are hidden and keep their old data.
    _standardView->SetObjectActive(weapon && !weapon->isPremium);
    _premiumView->SetObjectActive(weapon && weapon->isPremium);
    if (weapon)
        (weapon->isPremium ? _premiumView : _standardView)->SetData(*weapon);
}

void WeaponBannerDescriptionView::SetData(const AbstractKit& kit) {
    const WeaponData* weapon = WeaponIn(kit);
    const UIConfig& look = UIConfig::Instance();
    // The pictures are looked up by class, so without a weapon there is no lookup and Show gets
    // null.
    const UIConfig::WeaponHUDImages* images = weapon ? look.GetWeaponHUDImages(weapon->classType) : nullptr;
    _weaponClassImage->Show(images ? images->battleLogSprite : nullptr);
    _weaponDescriptionView->SetData(kit);
    _titleLabel->SetText(TextsManager::GetText(kit.nameLocalizationKey));
    _titleLabel->SetColor(weapon && weapon->isPremium ? look.goldColor : look.whiteColor);
}

void CurrencyKitDescriptionView::SetData(const AbstractKit& kit) {
    _descriptionLabel->SetText(TextsManager::GetText(kit.cardDescriptionParams.textString));
}

void CurrencyKitOfferDescriptionView::SetData(const AbstractKit& kit) {
    _descriptionLabel->SetText(TextsManager::GetText(kit.offerDescriptionParams.textString));
    // Placed without comparing: _isSale starts as false, so a first kit that isn't on sale would
    // otherwise leave the label wherever the layout had it.
    Place(IsOnSale(kit));
}

void CurrencyKitOfferDescriptionView::UpdateView(const AbstractKit& kit) {
    // The label moves only when the state changes. When the timeout goes from 5 to 0, this places
    // it once, and later calls do nothing.
    if (const bool isSale = IsOnSale(kit); isSale != _isSale)
        Place(isSale);
}

void CurrencyKitOfferDescriptionView::Place(bool isSale) {
    _isSale = isSale;
    _descriptionLabel->GetRectTransform().SetAnchoredPosition(isSale ? _descriptionGroupSalePosition
                                                                     : _descriptionGroupDefaultPosition);
}

} // namespace Game::UI

REFLECT(KitCurrenciesView, Engine::Component, FIELD(_hardLabel), FIELD(_softLabel), FIELD(_useCurrencySign))

std::string KitCurrenciesView::GetCurrencyLabelText(const std::string& value) const {
    // An empty value stays empty, so that the label doesn't show a sign without a number.
    return value.empty() || !_useCurrencySign ? value : value + " ‰";
}

void KitCurrenciesView::SetData(const std::string& hard, const std::string& soft) const {
    _hardLabel->SetText(GetCurrencyLabelText(hard));
    _softLabel->SetText(GetCurrencyLabelText(soft));
}
