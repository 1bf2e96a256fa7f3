#pragma once

#include "content/Price.h"
#include "content/look/KitOpeningVisual.h"
#include "engine/math/Color.h"

#include <string>

namespace Game {

class ProductPlacement;
struct PurchaseOrder;

// One purchase: what it costs and what the player is told of it. What is sold in choices has its own kind.
class PurchaseData {
public:
    virtual ~PurchaseData() = default;

    // Calls the account's operation for it.
    virtual void Buy(const PurchaseOrder& order) const = 0;

    // For logs.
    virtual std::string PurchaseableDebugName() const;
    // The key of a text; some kinds give the text itself.
    virtual std::string PurchasableName() const;
    // A text.
    virtual std::string NotEnoughCurrencyDialogString() const;
    virtual bool IsProductPlacementPurchase() const { return productPlacement; }
    const Price& ActualPrice() const { return Price::GetActualPrice(basePrice, salePrice); }

    Price basePrice;
    Price salePrice;
    const ProductPlacement* productPlacement = nullptr;
    Engine::Color purchaseMessageDialogColor = Engine::Color::White();
    const UI::KitOpeningVisual* kitOpeningScreenData = nullptr; // null: the placement's
};

// Of what is sold as it is: the product knows how.
template <class Product>
class ProductPurchase : public PurchaseData {
public:
    void Buy(const PurchaseOrder& order) const override { static_cast<const Product&>(*productPlacement).Buy(order); }
};

} // namespace Game
