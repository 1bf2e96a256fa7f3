#pragma once

#include "content/Price.h"
#include "content/look/KitOpeningVisual.h"
#include "engine/math/Color.h"
#include "guide/DialogContent.h"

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
    // By now, on another device: it was bought, or what it was to bring has come from elsewhere.
    virtual bool IsOwned() const { return false; }
    const Price& ActualPrice() const { return Price::GetActualPrice(basePrice, salePrice); }

    // What the player is asked for is what the order names, whatever the product costs by then.
    Price basePrice;
    Price salePrice;
    int modifierId = 0;   // of the offer that this price belongs to; 0 for none
    int endTimestamp = 0; // when this run of what sells it is over; 0 for what stays
    // Not always what is paid for: a cell of a square and a free try name a kit that costs something else.
    const ProductPlacement* productPlacement = nullptr;
    UI::DialogThing thing; // whose picture the question has, where it isn't the product's
    bool isDraw = false;   // nobody knows what comes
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
