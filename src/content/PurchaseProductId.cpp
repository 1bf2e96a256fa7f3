/*
 * Decides whether a real-money product can be bought on this device, under which id, and how
 * products are listed for tools and for the publisher's catalogue. IsSupported reads the platform,
 * IsSold adds the store's answer, and IsPayable and IsAnySold build on IsSold. The cents are
 * reference prices for lists and exports; the store's own price text decides whether something is
 * sold.
 */
#include "content/PurchaseProductId.h"

#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/Export.h"
#include "content/Price.h"
#include "engine/base/Format.h"
#include "engine/device/Device.h"
#include "engine/device/SystemServices.h"
#include "engine/reflect/Needed.h"

#include <algorithm>
#include <map>

DATA_ID_SOURCE(ProductId, PurchaseProductIdCollection)

namespace Game {

REFLECT(PurchaseProductId, Data::AbstractData, FIELD(_isIosSupported), FIELD(productType),
        FIELD(euroCents, Engine::Needed), FIELD(usdCents, Engine::Needed), FIELD(rubCents, Engine::Needed),
        FIELD(productId, Engine::Needed), FIELD(overrideProductId))
REFLECT(PurchaseProductIdCollection, Data::AbstractDataCollection)

namespace {

bool IsOnIos() {
    return Engine::Device::Info().platform == Engine::Platform::IPhone;
}

} // namespace

bool PurchaseProductId::IsSupported() const {
    return _isIosSupported || !IsOnIos();
}

bool PurchaseProductId::IsSold() const {
    // An empty price text means that the store doesn't sell it. An unsupported product is ruled
    // out before the store is asked.
    return IsSupported() && !Engine::SystemServices::Current().ProductPrice(GetPlatformDependentProductId()).empty();
}

bool PurchaseProductId::IsAnySold() {
    return std::ranges::any_of(PurchaseProductIdCollection::Instance().GetItems<PurchaseProductId>(),
                               &PurchaseProductId::IsSold);
}

bool PurchaseProductId::IsPayable(const Price& price) {
    const PurchaseProductId* product = ProductIdExtensions::GetData(price.ProductId());
    // Prices in game currencies pass whatever the lookup found. Real money needs both a known
    // product and a store that sells it.
    return price.type != Meta::Currency::Real || (product && product->IsSold());
}

const std::string& PurchaseProductId::GetPlatformDependentProductId() const {
    return IsOnIos() && !overrideProductId.empty() ? overrideProductId : productId;
}

std::vector<std::string> PurchaseProductId::ProductIds() const {
    std::vector<std::string> ids{productId, overrideProductId};
    // Without an override the second id is empty and is dropped, which leaves one.
    std::erase(ids, "");
    return ids;
}

Engine::Json PurchaseProductId::ExportOrsantaItemId() const {
    return Data::ExportRecord({{"product_id", productId}, {"itemdefid", id}});
}

Engine::Json PurchaseProductId::ExportOrsantaStoreItem() const {
    const std::string title = Engine::Format("Quellbrim product #{0}", id);
    // Amounts stay in cents: 499, 449 and 29900 give "1;USD499,EUR449,RUB29900".
    return Data::ExportRecord({{"itemdefid", id},
                               {"type", "item"},
                               {"name", title},
                               {"description", title},
                               {"price", Engine::Format("1;USD{0},EUR{1},RUB{2}", usdCents, euroCents, rubCents)}});
}

Data::DropdownValues PurchaseProductIdCollection::GetDropdownValues() const {
    // The map sorts by price, and being a multimap it keeps products that cost the same. A product
    // of 499 cents is then listed as 4.99.
    std::multimap<int, const PurchaseProductId*> products;
    for (const PurchaseProductId* product : GetItems<PurchaseProductId>())
        products.emplace(product->usdCents, product);
    Data::DropdownValues values{{"NONE", Data::AbstractData::NONE_VALUE}};
    for (const auto& [cents, product] : products)
        values.emplace_back(Engine::Format("{0:0.00} - {1} - {2}", cents / 100.0, product->productId, product->id),
                            product->id);
    return values;
}

namespace {

// Makes a plain function out of an export method, so that both catalogues below share one loop
// over the products.
template <auto Export>
Engine::Json ExportProducts() {
    return Data::ExportAll(PurchaseProductIdCollection::Instance().GetItems<PurchaseProductId>(), Export);
}

const Data::ServerCopy itemsCopy("orsanta_item_ids", ExportProducts<&PurchaseProductId::ExportOrsantaItemId>);
const Data::ServerCopy storeCopy("orsanta_store_items", ExportProducts<&PurchaseProductId::ExportOrsantaStoreItem>);

} // namespace

} // namespace Game
