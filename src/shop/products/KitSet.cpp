/*
 * Sells one loot list in several quantities, and finds the opening animation for a box from its
 * pictures. Sets() ties the stored sets to their product, a set's GetPurchaseData() passes that
 * link on, and the purchase name and request are made from it. A kit set is on sale while the base
 * product is enabled and ShouldShow() agrees. The functions in the UI namespace are apart from
 * this: they search the kits and kit sets in the shop by picture id.
 */
#include "shop/products/KitSet.h"

#include "account/Account.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/look/KitBundleViewTemplate.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Needed.h"
#include "meta/messages/EconomyMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/products/ExportPack.h"

namespace Game {

REFLECT(KitSet::Set, Engine::NoBase, FIELD(quantity, Engine::Needed), FIELD(basePrice), FIELD(salePrice),
        FIELD(parentKitSet))
REFLECT(KitSet, ProductPlacement, FIELD(_itemsListId, Engine::Needed), FIELD(_kitBundleViewTemplateId),
        FIELD(_profitMult), FIELD(_roundParam), FIELD(_minPlayerLevel), FIELD(_rarity), FIELD(_signBoard),
        FIELD(singleItemSetLocalizationKey), FIELD(multipleItemsSetLocalizationKey), FIELD(_sets, Engine::Needed))
REFLECT(KitSetModifier, ProductPlacementModifier)

void KitSetPurchaseData::Buy(const PurchaseOrder& order) const {
    order.account.BuyKitSetRequest(*this, order.success, order.failure);
}

std::string KitSetPurchaseData::PurchasableName() const {
    // Relies on productPlacement being a KitSet and not null. GetPurchaseData() sees to that for
    // sets that came through Sets().
    const auto& kitSet = static_cast<const KitSet&>(*productPlacement);
    // Only a quantity of exactly 1 takes the singular text, and 0 takes the plural.
    const std::string& key =
        quantity == 1 ? kitSet.singleItemSetLocalizationKey : kitSet.multipleItemsSetLocalizationKey;
    return Engine::Format("{0} {1}", quantity, Utils::StringUtils::ToUpper(TextsManager::GetText(key)));
}

KitSetPurchaseData KitSet::Set::GetPurchaseData() const {
    KitSetPurchaseData data;
    data.basePrice = basePrice;
    data.salePrice = salePrice;
    data.productPlacement = parentKitSet;
    data.purchaseMessageDialogColor = UIConfig::Instance().whiteColor;
    data.quantity = quantity;
    return data;
}

// The required level is inclusive: with a minimum of 10, a player of level 10 sees the kit set. It
// disappears once its loot list has nothing more of use.
bool KitSet::ShouldShow() const {
    return PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience()) >= _minPlayerLevel &&
           !ItemsList::IsUseless(_itemsListId) && abTestEntityData.IsValid();
}

// Not const because it writes into the stored sets. They are returned by reference, without a
// copy, and until the first call their parent is null.
const std::vector<KitSet::Set>& KitSet::Sets() {
    for (Set& set : _sets)
        set.parentKitSet = this;
    return _sets;
}

Engine::Json KitSet::Set::ExportData() const {
    return ExportPack(quantity, basePrice, salePrice);
}

Engine::Json KitSet::ExportData() const {
    return Data::ExportRecord(
        {{"id", id}, {"enabled", EnabledForMeta()}, {"items_list_id", _itemsListId}, {"sets", _sets}});
}

namespace {

const Data::ServerCopy kitSetsCopy("kit_sets", Data::ExportRecords<ProductPlacementCollection, KitSet>);

} // namespace

namespace UI {

// Takes the first product in the collection's order that uses this picture. For a Kit the id
// already includes the active offer's override, so a kit can be found by its offer's picture. The
// pointer leads to the product's own data.
template <class Kits>
static const KitOpeningVisual* OpeningAsOf(Data::KitBundleViewTemplateId id) {
    for (const Kits* kit : ProductPlacementCollection::Instance().GetItems<Kits>())
        if (kit->KitBundleViewTemplateId() == id)
            return &kit->KitOpeningData();
    return nullptr;
}

// May return the very object passed as usual, so that one has to outlive the result.
const KitOpeningVisual& KitOpeningOf(const std::vector<Data::KitBundleViewTemplateId>& ids,
                                     const KitOpeningVisual& usual) {
    for (const Data::KitBundleViewTemplateId id : ids) {
        const KitBundleViewTemplate* look = KitBundleViewTemplateIdExtensions::GetData(id);
        // Pictures that are unknown or show no crate can't decide the opening, and the next id is
        // tried.
        if (!look || !std::ranges::count(look->elements, VisualElementType::Kit, &KitBundleViewTemplate::Element::type))
            continue;
        const KitOpeningVisual* single = OpeningAsOf<Kit>(id);
        // A single kit goes before a kit set with the same picture. When neither uses it, the loop
        // goes on to the next id.
        if (const KitOpeningVisual* opening = single ? single : OpeningAsOf<KitSet>(id))
            return *opening;
    }
    return usual;
}

} // namespace UI

} // namespace Game
