#pragma once

#include "config/model/AbstractDataCollection.h"

#include <string>

namespace Engine {
class Json;
}

namespace Game {

class Price;

// Something that is sold for real money: its names in the stores and its reference prices.
class PurchaseProductId : public Data::AbstractData {
    REFLECTED(PurchaseProductId)

public:
    enum class ProductType : std::int32_t { Consumable = 0, NonConsumable = 1, Subscription = 2 };

    // By this platform's store.
    bool IsSupported() const;
    // That store is there and names a price for it. A desktop has none.
    bool IsSold() const;
    static bool IsAnySold();
    // False for real money where there is no store.
    static bool IsPayable(const Price& price);
    const std::string& GetPlatformDependentProductId() const;
    // In all stores.
    std::vector<std::string> ProductIds() const;
    // For the publisher's catalogue, which lists its items and what its store asks for them.
    Engine::Json ExportOrsantaItemId() const;
    Engine::Json ExportOrsantaStoreItem() const;

    ProductType productType = ProductType::Consumable;
    int euroCents = 0;
    int usdCents = 0;
    int rubCents = 0;
    std::string productId;
    std::string overrideProductId; // on iOS, when there is one

private:
    bool _isIosSupported = true;
};

class PurchaseProductIdCollection : public Data::DataCollection<PurchaseProductIdCollection> {
    REFLECTED(PurchaseProductIdCollection)

public:
    // Tools offer them by their prices, the lowest first.
    Data::DropdownValues GetDropdownValues() const;
};

} // namespace Game
