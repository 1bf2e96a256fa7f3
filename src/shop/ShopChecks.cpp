// What the content tool tests of things that are sold and given.

#include "config/model/ContentCheck.h"
#include "shop/ItemsList.h"
#include "shop/RewardDoublerSettings.h"
#include "shop/VipShopTree.h"
#include "shop/offers/Offers.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/Kits.h"

#include <algorithm>
#include <set>

namespace Game {

namespace {

template <class T>
bool AreDistinct(const std::vector<T>& values) {
    return std::set<T>(values.begin(), values.end()).size() == values.size();
}

// A sale makes something cheaper. Prices in different currencies can't be compared, but a value is one everywhere.
template <class T>
bool IsSaleCheaper(const T& sold, std::string& message) {
    const Price &base = sold.BasePrice(), &sale = sold.SalePrice();
    message = "the sale price must be below the base price";
    return !base.IsValid() || !sale.IsValid() || (base.Value() == 0 && sale.Value() == 0) ||
           sale.Value() < base.Value();
}

const Data::ContentCheck kitPrices(&IsSaleCheaper<AbstractKit>);
const Data::ContentCheck piggyBankPrices(&IsSaleCheaper<PiggyBankData>);

const Data::ContentCheck signBoards(+[](const KitSignBoard& board, std::string& message) {
    message = "a sign needs a text";
    return !board.enabled || !board.localizationKey.empty();
});

const Data::ContentCheck items(+[](const Item& item, std::string& message) {
    using enum Meta::KitRewardType;
    const std::pair<Meta::KitRewardType, bool> isNamed[] = {
        {ItemsList, item.itemsList.IsValidValue()},
        {Hero, item.heroId.IsValidValue()},
        {HeroShards, item.heroId.IsValidValue()},
        {Weapon, item.weaponId.IsValidValue()},
        {CollectibleWeapon, item.collectibleWeaponId.IsValidValue()},
        {Ability, item.abilityId.IsValidValue()},
        {HeroSkin, item.heroSkinId.IsValidValue()},
        {HeroSkinShards, item.heroSkinId.IsValidValue()},
        {WeaponSkin, item.weaponSkinId.IsValidValue()},
        {Avatar, item.avatarId.IsValidValue()},
    };
    message = "an item must say what it gives";
    return std::ranges::none_of(isNamed, [&](const auto& rule) { return rule.first == item.type && !rule.second; });
});

const Data::ContentCheck goods(+[](const GoodsSetData::Goods& sold, std::string& message) {
    message = "goods need a reward";
    return !sold.rewards.empty();
});

const Data::ContentCheck contexts(+[](const AbstractOffer& offer, std::string& message) {
    message = "an offer needs a place where it is made";
    return !offer.offersContext.empty();
});

const Data::ContentCheck conditions(+[](const OfferCondition& condition, std::string& message) {
    message = "the highest rating is below the lowest";
    return condition.maxRating >= condition.minRating;
});

const Data::ContentCheck bindings(+[](const Offer& offer, std::string& message) {
    using enum ModifierBinding::Type;
    message = "a binding must name what it changes";
    return std::ranges::none_of(offer.bindings, [](const ModifierBinding& binding) {
        return (binding.type == Kit && !binding.kitId.IsValidValue()) ||
               (binding.type == HeroShards && !binding.heroId.IsValidValue());
    });
});

const Data::ContentCheck doublers(+[](const RewardDoublerSettings& doubler, std::string& message) {
    return doubler.ValidateAllowedToDoubleRewardTypes(message);
});

const Data::ContentCheck nodes(+[](const VipShopTreeNode& node, std::string& message) {
    std::vector<int> ids;
    for (const VipShopTreeNode::VipShopNodeId& dependency : node.nodeDependencies)
        ids.push_back(dependency.id);
    message = "a node can depend on every other one once";
    return AreDistinct(ids) && std::ranges::none_of(ids, [&](int id) { return id == 0 || id == node.id; });
});

} // namespace

} // namespace Game
