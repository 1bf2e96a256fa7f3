/*
 * Sells shards of one hero in sets, from the configured list through to the purchase request.
 * Sets() copies that list, lays the active offer's changes over it and points each copy back at
 * its product. UsefulSets() then drops sets larger than the hero can still use, and GetSaleInfo()
 * reads the last one left. GetPurchaseData() follows the back pointer, so sets must come from one
 * of these two methods. The export functions write the products and their offers as JSON for the
 * server copies.
 */
#include "shop/products/HeroShards.h"

#include "account/Account.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "shop/products/ExportPack.h"

#include <algorithm>
#include <limits>

namespace Game {

REFLECT(OverrideShardsSet, Engine::NoBase, FIELD(description), FIELD(_overrideQuantity), FIELD(_quantity),
        FIELD(_overridePrice), FIELD(_salePrice))
REFLECT(ShardsModifier, ProductPlacementModifier, FIELD(_overrideSets), FIELD(_sets))
REFLECT(HeroShards::Set, Engine::NoBase, FIELD(quantity, Engine::Needed), FIELD(basePrice), FIELD(salePrice),
        FIELD(parentShards))
REFLECT(HeroShards, ProductPlacement, FIELD(heroId, Engine::Needed), FIELD(_sets, Engine::Needed))

void HeroShardsPurchaseData::Buy(const PurchaseOrder& order) const {
    order.account.BuyHeroShards(purchaseInfo, order.success, order.failure);
}

std::string HeroShardsPurchaseData::PurchaseableDebugName() const {
    const std::string name = PurchaseData::PurchaseableDebugName();
    return name + " " + name + " shards";
}

std::string HeroShardsPurchaseData::PurchasableName() const {
    return Engine::Format("{0}{1} {2}", purchaseInfo.quantity, UIConfig::Instance().gearCurrencySign,
                          TextsManager::GetText(PurchaseData::PurchasableName()));
}

std::string HeroShardsPurchaseData::NotEnoughCurrencyDialogString() const {
    // An unknown hero id gives no data, and the message then has an empty name in place of the
    // hero's.
    const HeroData* hero = HeroIdExtensions::GetData(purchaseInfo.heroId);
    const Engine::Color& color = purchaseMessageDialogColor;
    return TextsManager::GetTextFormat(
        "upgrade_pack_popup_message_no_enough_money",
        UIConfig::GetColorizedString(hero ? TextsManager::GetText(hero->name) : std::string(), color),
        UIConfig::GetColorizedString(
            Engine::Format("{0}{1}", purchaseInfo.quantity, UIConfig::Instance().gearCurrencySign), color));
}

// Needs parentShards to be set, since the offer, the rarity colour and the hero id are read
// through it. The price is stored as currency and amount of whichever of the two prices applies
// now, while both full prices are kept beside it.
HeroShardsPurchaseData HeroShards::Set::GetPurchaseData() const {
    const Price& price = Price::GetActualPrice(basePrice, salePrice);
    // Null also when the active offer is of another type than ShardsModifier, because Modifier()
    // casts dynamically. The id sent is 0 then.
    const ShardsModifier* modifier = parentShards->Modifier();
    HeroShardsPurchaseData data;
    data.basePrice = basePrice;
    data.salePrice = salePrice;
    data.productPlacement = parentShards;
    data.purchaseMessageDialogColor = UIConfig::Instance().GetRarityColorSet(parentShards->ShardsRarity()).color;
    data.purchaseInfo = {parentShards->heroId, modifier ? modifier->id : 0,   quantity, price.type,
                         price.Value(),        parentShards->isRecommendation};
    return data;
}

bool HeroShards::Enabled() const {
    const Account& account = Account::Instance();
    return ProductPlacement::Enabled() && account.IsHeroUnlocked(heroId) && !account.IsHeroUseless(heroId);
}

bool HeroShards::HasAlert() const {
    return Account::Instance().IsFirstUnlockedHero(heroId);
}

Meta::ItemRarity HeroShards::ShardsRarity() const {
    const HeroData* hero = HeroIdExtensions::GetData(heroId);
    return hero ? hero->rarity : Meta::ItemRarity::Common;
}

std::vector<HeroShards::Set> HeroShards::Sets() {
    // Works on a copy, so the configured sets stay as they were and are back once the offer ends.
    std::vector<Set> sets = _sets;
    if (const ShardsModifier* modifier = Modifier()) {
        // The offer decides how many sets there are. With three configured sets, an offer of two
        // drops the third, and an offer of four adds one that starts from the defaults: quantity 0
        // and empty prices.
        sets.resize(modifier->Sets().size());
        for (std::size_t i = 0; i < sets.size(); ++i) {
            // A quantity that the offer leaves alone stays as configured. The price doesn't work
            // that way: without an overridden one, an empty Price is written over the configured
            // sale price.
            const OverrideShardsSet& change = modifier->Sets()[i];
            sets[i].quantity = change.Quantity().value_or(sets[i].quantity);
            // One that only the offer has is sold for its price alone.
            (i < _sets.size() ? sets[i].salePrice : sets[i].basePrice) = change.SalePrice();
        }
    }
    // Done last, because sets added by the resize start with a null parent. The pointer is to this
    // product, so the copies mustn't be used after it is gone.
    for (Set& set : sets)
        set.parentShards = this;
    return sets;
}

std::vector<HeroShards::Set> HeroShards::UsefulSets() {
    std::vector<Set> sets = Sets();
    const int left = Account::Instance().GetHeroShardsLeft(heroId);
    // With 30 shards left and sets of 10, 25, 50 and 100, this becomes 50 and the set of 100 is
    // dropped. With 200 left no set is enough, so the limit stays at the maximum and nothing is
    // dropped.
    int enough = std::numeric_limits<int>::max(); // the smallest that is
    for (const Set& set : sets)
        if (set.quantity >= left)
            enough = std::min(enough, set.quantity);
    std::erase_if(sets, [enough](const Set& set) { return set.quantity > enough; });
    return sets;
}

SaleInfo HeroShards::GetSaleInfo() {
    const std::vector<Set> sets = UsefulSets();
    // The last set counts as the largest, which holds as long as the sets are listed by rising
    // quantity.
    return sets.empty() ? SaleInfo() : Price::GetSaleInfo(sets.back().basePrice, sets.back().salePrice);
}

Engine::Json HeroShards::Set::ExportData() const {
    return ExportPack(quantity, basePrice, salePrice);
}

Engine::Json HeroShards::ExportData() {
    return Data::ExportRecord({{"hero_id", heroId}, {"enabled", EnabledForMeta()}, {"sets", Sets()}});
}

Engine::Json OverrideShardsSet::ExportData() const {
    // An overridden price without a currency means no sale price, so it is exported as null, just
    // like one that isn't overridden.
    const bool hasPrice = _overridePrice && _salePrice.type != Meta::Currency::None;
    return Data::ExportRecord({{"amount", Quantity()}, {"sale_price", hasPrice ? &_salePrice : nullptr}});
}

Engine::Json ShardsModifier::ExportData() const {
    return Data::ExportRecord({{"id", id}, {"enabled", Enabled()}, {"sets", _sets}});
}

namespace {

// Nothing uses this constant by name. Constructing it at startup is what passes the export
// function to ServerCopy. The records are sorted by hero id.
const Data::ServerCopy heroShardsCopy("hero_shards",
                                      Data::ExportSorted<ProductPlacementCollection, HeroShards, &HeroShards::heroId>);
const Data::ServerCopy shardsModifiersCopy("hero_shards_modifiers",
                                           Data::ExportSorted<ProductPlacementModifierCollection, ShardsModifier>);

} // namespace

} // namespace Game
