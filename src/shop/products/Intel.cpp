/*
 * Sells intel in sets of one rarity each, and picks the set to propose when the player is short of
 * it. The sets belong to the product and get their back pointer once, after the configuration is
 * read, so purchase data can be made from them directly. GetSuitableSetIndex() marks its choice in
 * the set itself, and that mark travels with the purchase data until the next search or
 * RecommendNothing() clears it. The static methods work on the first intel product, while the
 * export goes through them all.
 */
#include "shop/products/Intel.h"

#include "account/Account.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "content/weapons/ModuleData.h"
#include "engine/reflect/Needed.h"

#include <algorithm>

namespace Game {

REFLECT(IntelSet, Engine::NoBase, FIELD(quantity, Engine::Needed), FIELD(rarity), FIELD(basePrice), FIELD(salePrice),
        FIELD(parentIntel))
REFLECT(Intel, ProductPlacement, FIELD(_sets, Engine::Needed))

void IntelPurchaseData::Buy(const PurchaseOrder& order) const {
    order.account.BuyIntel(*this, order.success, order.failure);
}

std::string IntelPurchaseData::PurchaseableDebugName() const {
    const std::string name = PurchaseData::PurchaseableDebugName();
    return name + " " + name + " intel";
}

std::string IntelPurchaseData::PurchasableName() const {
    return UI::Configs::IntelVisualConfig::NameOf(purchaseInfo.quantity, purchaseInfo.rarity);
}

IntelPurchaseData IntelSet::GetPurchaseData() const {
    IntelPurchaseData data;
    data.basePrice = basePrice;
    data.salePrice = salePrice;
    data.productPlacement = parentIntel;
    data.purchaseMessageDialogColor = UIConfig::Instance().GetRarityColorSet(rarity).color;
    // The recommendation mark is copied here, so clearing it later doesn't change purchase data
    // made before.
    data.purchaseInfo = {quantity, rarity, ActualPrice().type, ActualPrice().Value(), isRecommendation};
    return data;
}

// Has to run after _sets is filled: the pointers go into the elements themselves, and sets added
// later would keep a null parent.
void Intel::AfterFieldsRead() {
    for (Set& set : _sets)
        set.parentIntel = this;
}

// Keeps the order in which the rarities first appear: sets of rarities A, B, A give A, B.
std::vector<Meta::ItemRarity> Intel::Rarities() const {
    std::vector<Meta::ItemRarity> rarities;
    for (const Set& set : _sets)
        if (!std::ranges::count(rarities, set.rarity))
            rarities.push_back(set.rarity);
    return rarities;
}

Intel* Intel::GetProductPlacement() {
    const auto& all = ProductPlacementCollection::Instance().GetItems<Intel>();
    return all.empty() ? nullptr : all.front();
}

void Intel::RecommendNothing() {
    if (Intel* intel = GetProductPlacement())
        for (Set& set : intel->_sets)
            set.isRecommendation = false;
}

bool Intel::IsOfUse() {
    const Account& account = Account::Instance();
    // A hero without a talent tree has nothing left to buy. Otherwise he does as long as he has
    // fewer talents than the tree has nodes.
    const auto hasTalentsLeft = [&](const HeroData* hero) {
        const TalentTreeData* tree = TalentTreeIdExtensions::GetData(hero->TalentTree());
        return tree && std::ssize(account.GetHeroTalents(hero->HeroId())) < tree->NodesCount();
    };
    return std::ranges::any_of(
               ModulesDataCollection::Instance().GetItems(),
               [&](const auto* module) { return !account.IsWeaponModuleUnlocked(module->ModuleId()); }) ||
           std::ranges::any_of(HeroesDataCollection::Instance().GetPlayableOperators(), hasTalentsLeft);
}

int Intel::GetSuitableSetIndex(const Price& price) {
    // Comes before the early returns, so a search that finds nothing also leaves no earlier
    // recommendation standing.
    RecommendNothing();
    Intel* intel = GetProductPlacement();
    if (!intel)
        return -1;
    const Meta::ItemRarity rarity = Price::ConvertIntelTypeToItemRarity(price.type);
    const int held = Account::Instance().GetIntelCount(rarity);
    Set* suitable = nullptr;
    // The choice moves on to the next set of the rarity until the chosen one, with what is held,
    // covers the price. With 5 held, a price of 30 and sets of 10, 30 and 50, the set of 10 gives
    // 15 and is passed over, and the set of 30 gives 35 and stays. For a price of 100 the search
    // ends on the set of 50.
    for (Set& set : intel->_sets)
        if (set.rarity == rarity && !(suitable && suitable->quantity + held >= price.Value()))
            suitable = &set;
    if (!suitable)
        return -1;
    suitable->isRecommendation = true;
    // The index counts sets of all rarities, so it fits Sets() and not a list filtered by rarity.
    return static_cast<int>(suitable - intel->_sets.data());
}

Engine::Json IntelSet::ExportData() const {
    return Data::ExportRecord({{"rarity", rarity}, {"base_price", basePrice}, {"sale_price", salePrice}});
}

namespace {

// Makes one flat list of the sets, without a record for the product they belong to.
const Data::ServerCopy intelsCopy("intels", [] {
    Engine::Json list = Engine::Json::Array();
    for (const Intel* intel : ProductPlacementCollection::Instance().GetItems<Intel>())
        for (const auto& set : intel->Sets())
            list.Add(Data::ExportValue(set));
    return list;
});

} // namespace

} // namespace Game
