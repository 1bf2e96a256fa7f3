/*
 * Names a purchase after its placement, or with empty strings where it has none; the dialog's text
 * goes through the virtual PurchasableName, so overriding that changes both.
 */
#include "shop/PurchaseData.h"

#include "core/text/TextsManager.h"
#include "shop/products/ProductPlacement.h"

namespace Game {

std::string PurchaseData::PurchaseableDebugName() const {
    return productPlacement ? productPlacement->name : std::string();
}

std::string PurchaseData::PurchasableName() const {
    return productPlacement ? productPlacement->nameLocalizationKey : std::string();
}

std::string PurchaseData::NotEnoughCurrencyDialogString() const {
    return TextsManager::GetText(PurchasableName());
}

} // namespace Game
