// What the content tool tests of things that are sold and given.

#include "account/RatingReward.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/assets/AssetReferenceHelper.h"
#include "core/text/TextsManager.h"
#include "progression/PresetsConfig.h"
#include "progression/quests/QuestsPoolData.h"
#include "shop/ItemsList.h"
#include "shop/RewardDoublerSettings.h"
#include "shop/VipShopData.h"
#include "shop/VipShopTree.h"
#include "shop/offers/Offers.h"
#include "shop/products/Bonuses.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/EventShopData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Intel.h"
#include "shop/products/KitSet.h"
#include "shop/products/Kits.h"
#include "shop/products/RewardSquareData.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <set>

namespace Game {

namespace {

// A set drops repeated values, so its size falls behind as soon as one occurs twice: {3, 5, 3}
// leaves 2 of 3.
template <class T>
bool AreDistinct(const std::vector<T>& values) {
    return std::set<T>(values.begin(), values.end()).size() == values.size();
}

// A sale makes something cheaper. Prices in different currencies can't be compared, but a value is one everywhere.
template <class T>
bool IsSaleCheaper(const T& sold, std::string& message) {
    const Price &base = sold.BasePrice(), &sale = sold.SalePrice();
    // The message is written before the outcome is known, as in other checks below, so it means
    // something only together with a result of false.
    message = "the sale price must be below the base price";
    // Without a valid base or sale price there is nothing to compare. Two prices of 0 pass, but
    // otherwise equal ones don't: 100 on sale for 100 fails, for 99 it passes.
    return !base.IsValid() || !sale.IsValid() || (base.Value() == 0 && sale.Value() == 0) ||
           sale.Value() < base.Value();
}

// Whoever looks into lists that hold each other, never comes to an end.
bool IsEndless(const ItemsList& list, std::vector<int> way) {
    // The way holds the ids of the lists from the outermost down to the one before this, so
    // meeting an id again means a circle. Callers start with an empty way.
    if (std::ranges::count(way, list.id) > 0)
        return true;
    // The way is passed by value, so each branch goes on with its own copy. If A holds B and C,
    // and both hold D, then D is met twice but on different ways, which is no circle.
    way.push_back(list.id);
    return std::ranges::any_of(list.items, [&](const Item& item) {
        // Only items of the type ItemsList lead further down. An id without data ends the branch.
        const ItemsList* inner =
            item.type == Meta::KitRewardType::ItemsList ? KitItemsListIdExtensions::GetData(item.itemsList) : nullptr;
        return inner && IsEndless(*inner, way);
    });
}

// The + turns the lambda into a plain function pointer, so a check can't capture anything and has
// to work from its arguments and the collections. The object isn't used by name here: constructing
// it is all that is done with it.
const Data::ContentCheck nesting(+[](const ItemsList& list, std::string& message) {
    message = "a list must not hold itself, nor lists that hold each other";
    return !IsEndless(list, {});
});

const Data::ContentCheck results(+[](const ItemsList& list, std::string& message) {
    message = Engine::Format("nobody gets more than {0} things at once", ItemsList::mostResults);
    return list.resultCount <= ItemsList::mostResults;
});

// Null also for one without an end, which the check above names.
const ItemsList* FindList(Data::KitItemsListId id) {
    // Code that walks down through nested lists gets them from here, which is why its recursion
    // comes to an end.
    const ItemsList* list = KitItemsListIdExtensions::GetData(id);
    return list && !IsEndless(*list, {}) ? list : nullptr;
}

// Follows the chain of products that each kit overrides, until it leads to something that is no
// kit or to nothing. With A to B to A, the third insertion fails and the check with it. A kit that
// isn't part of the circle but leads into one fails too.
const Data::ContentCheck hiding(+[](const Kit& kit, std::string& message) {
    message = "kits hide each other in a circle";
    std::set<const Kit*> way;
    for (const Kit* next = &kit; next;
         next = dynamic_cast<const Kit*>(PPIDExtensions::GetData(next->OverrideProduct())))
        if (!way.insert(next).second)
            return false;
    return true;
});

const Data::ContentCheck chances(+[](const AbstractKit& kit, std::string& message) {
    message = "the chances that it shows are those of one thing, but it holds several";
    const ProductPlacement::InfoButton* info = kit.InfoButtonSettings();
    const ItemsList* list = KitItemsListIdExtensions::GetData(kit.KitItemsListId());
    // Only a kit that shows drop chances and has a list is tested; then the list must give exactly
    // one result.
    return !info || !info->_showDropChances || !list || list->resultCount == 1;
});

const Data::ContentCheck kitPrices(&IsSaleCheaper<AbstractKit>);
const Data::ContentCheck piggyBankPrices(&IsSaleCheaper<PiggyBankData>);
const Data::ContentCheck piggyBanks(+[](const PiggyBankData& bank, std::string& message) {
    message = Engine::Format("it is never full: savings are counted up to {0}", PiggyBankData::mostSavings);
    // A capacity of exactly mostSavings passes, as the count still gets that far.
    return bank.Capacity() <= PiggyBankData::mostSavings;
});

// --- What is sold is worth its price

// Whoever takes more at once never pays more for each.
template <class Sets>
bool IsMoreNeverDearer(const Sets& sets, std::string& message) {
    message = "a larger quantity must not cost more for each than a smaller one";
    // Compares the price for each by multiplying crosswise, which needs no division and so no
    // rounding; 64 bits keep the products from overflowing. With 10 for 100 and 50 for 600, 600 *
    // 10 = 6000 is more than 100 * 50 = 5000, so the larger set is dearer and the check fails.
    // Sets with different currencies or equal quantities aren't compared.
    const auto isDearer = [](const auto& small, const auto& large) {
        const Price& price = Price::GetActualPrice(small.basePrice, small.salePrice);
        const Price& total = Price::GetActualPrice(large.basePrice, large.salePrice);
        return price.type == total.type && small.quantity < large.quantity &&
               std::int64_t{total.Value()} * small.quantity > std::int64_t{price.Value()} * large.quantity;
    };
    // Every pair is looked at in both orders, so the sets needn't be sorted by quantity.
    for (const auto& small : sets)
        for (const auto& large : sets)
            if constexpr (requires { small.rarity; }) {
                // Where sets have a rarity, as those of Intel do, only sets of the same rarity are
                // compared: a rare plan may well cost more than a common one. The choice is made
                // at compile time, so sets without that field compile as well.
                if (small.rarity == large.rarity && isDearer(small, large))
                    return false;
            } else if (isDearer(small, large))
                return false;
    return true;
}

const Data::ContentCheck kitSets(+[](const KitSet& kits, std::string& message) {
    return IsMoreNeverDearer(const_cast<KitSet&>(kits).Sets(), message);
});
const Data::ContentCheck shards(+[](const HeroShards& sold, std::string& message) {
    return IsMoreNeverDearer(const_cast<HeroShards&>(sold).Sets(), message);
});
const Data::ContentCheck heroesShards(+[](const HeroData& hero, std::string& message) {
    message = "the shop has no HeroShards for him, which he needs for his levels";
    // Heroes who aren't playable need no shards. The items are pointers, and the projection reads
    // heroId through them.
    return hero.playableType != HeroData::OperatorPlayableType::Playable ||
           std::ranges::count(ProductPlacementCollection::Instance().GetItems<HeroShards>(), hero.HeroId(),
                              &HeroShards::heroId) > 0;
});

// A rarity is of use if a module has it or a node of a talent tree does. Modules are looked at
// first, and the trees only if no module fits. All sets are tested for use before their prices,
// and each of the two tests leaves its own message.
const Data::ContentCheck plans(+[](const Intel& sold, std::string& message) {
    const auto isOfUse = [](const IntelSet& set) {
        const auto& modules = ModulesDataCollection::Instance().GetItems();
        if (std::ranges::count(modules, set.rarity, &ModuleData::rarity) > 0)
            return true;
        return std::ranges::any_of(TalentTreesDataCollection::Instance().GetItems<TalentTreeData>(),
                                   [&](const TalentTreeData* tree) {
                                       for (int i = 0; i < tree->NodesCount(); ++i)
                                           if (const TalentNode* node = tree->GetNode(i); // a tree may lead nowhere
                                               node && node->Rarity() == set.rarity)
                                               return true;
                                       return false;
                                   });
    };
    if (!std::ranges::all_of(sold.Sets(), isOfUse)) {
        message = "nothing costs plans of a rarity that is sold";
        return false;
    }
    return IsMoreNeverDearer(sold.Sets(), message);
});
// The counterpart of the check above: there each rarity on sale needs a use, here the rarity of
// each module needs a seller. One set in any Intel product is enough.
const Data::ContentCheck modulePlans(+[](const ModuleData& module, std::string& message) {
    message = "plans of its rarity are sold nowhere";
    const auto& sold = ProductPlacementCollection::Instance().GetItems<Intel>();
    return std::ranges::any_of(sold, [&](const Intel* plans) {
        return std::ranges::count(plans->Sets(), module.rarity, &IntelSet::rarity) > 0;
    });
});
const Data::ContentCheck planPictures(+[](const Intel& sold, std::string& message) {
    message = "the UIConfig has no picture for plans of exactly these rarities";
    // Compares addresses, not contents: the dummy picture stands for a combination of rarities
    // that has none. This works only as long as GetIntelSpriteReference hands out the reference of
    // the UIConfig itself and not a copy.
    return &UI::Configs::IntelVisualConfig::GetIntelSpriteReference(sold.Rarities()) !=
           &UIConfig::Instance().DummySpriteReference();
});

// The price that counts at the moment, chosen between base and sale price. The checks of weapon
// kits, bundles, rooms and offers compare this one, so a kit on sale is judged by what is asked
// for it now.
const Price& PriceOf(const AbstractKit& kit) {
    return Price::GetActualPrice(kit.BasePrice(), kit.SalePrice());
}

// The most cash that the shop gives for one gold.
double CashForGold() {
    // Looks at enabled kits that cost gold and whose list has cash as its only item, and keeps the
    // best rate. Packs of 500 cash for 10 gold and 6000 for 100 give 50 and 60, so the result is
    // 60. Without such a pack it stays 0.
    double most = 0;
    for (const Kit* kit : ProductPlacementCollection::Instance().GetItems<Kit>())
        if (const ItemsList* list = KitItemsListIdExtensions::GetData(kit->KitItemsListId());
            list && list->items.size() == 1 && list->items.front().type == Meta::KitRewardType::SoftCurrency &&
            PriceOf(*kit).type == Meta::Currency::Hard && kit->EnabledForMeta())
            most = std::max(most, static_cast<double>(list->items.front().minValue) / PriceOf(*kit).Value());
    return most;
}

const Data::ContentCheck weaponKits(+[](const Kit& kit, std::string& message) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(kit.KitItemsListId());
    // Only a list with a single item is looked at, since in a bundle the price couldn't be
    // assigned to the weapon alone.
    const WeaponData* weapon =
        list && list->items.size() == 1 ? WeaponIdExtensions::GetData(list->items.front().weaponId) : nullptr;
    // Leaves out what can't be compared: kits without a weapon, weapons without upgrades, whose
    // first entry is read below, and kits that aren't sold for gold.
    if (!weapon || weapon->upgrades.empty() || PriceOf(kit).type != Meta::Currency::Hard)
        return true;
    // The sale price of the weapon goes before the price of its first upgrade, so a sale in the
    // loadout can make a kit fail that passes otherwise.
    const double cash = weapon->SalePrice().IsValid() ? weapon->SalePrice().Value()
                                                      : static_cast<double>(weapon->upgrades[0].softPrice);
    message = "the weapon costs less in the loadout, for cash that this gold buys";
    // Turns the gold of the kit into cash at the best rate. If a gold buys 60 cash at best, a kit
    // for 50 gold needs a weapon that costs at least 3000 cash. Without a pack of cash the rate is
    // 0, and every weapon whose price isn't negative passes.
    return cash >= PriceOf(kit).Value() * CashForGold();
});

// --- What is sold together costs no more than one by one

// So much cash costs a gold in the smallest pack; 0 without one.
double CashInSmallestPack() {
    // Takes the lowest rate of all packs as that of the smallest: with 500 cash for 10 gold and
    // 6000 for 100 this is 50. A low rate makes things priced in cash worth more gold, which is in
    // favour of a bundle that contains them. Here 0 means that no pack has been found yet, and
    // kits that cost nothing are left out because the price is a divisor.
    double least = 0;
    for (const Kit* kit : ProductPlacementCollection::Instance().GetItems<Kit>())
        if (const ItemsList* list = KitItemsListIdExtensions::GetData(kit->KitItemsListId());
            list && list->items.size() == 1 && list->items.front().type == Meta::KitRewardType::SoftCurrency &&
            PriceOf(*kit).type == Meta::Currency::Hard && PriceOf(*kit).Value() > 0 && kit->EnabledForMeta())
            if (const double cash = static_cast<double>(list->items.front().minValue) / PriceOf(*kit).Value();
                least == 0 || cash < least)
                least = cash;
    return least;
}

// None for what isn't sold for cash or gold.
std::optional<double> InGold(const Price& price) {
    // Searches all kits anew on each call, so the rate always fits the current content. At 50 cash
    // for a gold, a price of 2500 cash is worth 50 gold. The test for more than 0 keeps a shop
    // without packs from dividing by 0; cash then has no value in gold.
    const double cash = CashInSmallestPack();
    return price.type == Meta::Currency::Hard               ? std::optional<double>(price.Value())
           : price.type == Meta::Currency::Soft && cash > 0 ? std::optional(price.Value() / cash)
                                                            : std::nullopt;
}

// The smallest set is the dearest for each, and what somebody buys who wants only this.
template <class Sets>
std::optional<double> InGold(const Sets& sets, int quantity, auto isMeant) {
    // Takes the highest price for each among the sets that isMeant lets through, then multiplies
    // it by the wanted quantity. With 10 for 20 gold and 100 for 150, one costs 2 or 1.5, so 30
    // are worth 60. It counts base prices, not those of a sale, and the result is empty if no set
    // fits or none has a price in gold.
    std::optional<double> each;
    for (const auto& set : sets)
        if (const auto price = InGold(set.basePrice); price && isMeant(set))
            each = std::max(each.value_or(0), *price / set.quantity);
    return each ? std::optional(*each * quantity) : std::nullopt;
}

// Declared ahead because lists and items call each other: an item may be a list, whose items are
// priced in turn.
std::optional<double> InGold(const ItemsList& list);

// What a thing costs by itself, as much as there is of it at best.
std::optional<double> InGold(const Item& item) {
    using enum Meta::KitRewardType;
    // Amounts count with their maximum, so that a bundle is compared with the most it can give. An
    // empty result means that the thing has no price of its own, and it then makes the whole list
    // around it unpriced.
    switch (item.type) {
    case SoftCurrency:
        return InGold(Price(Meta::Currency::Soft, item.maxValue));
    case HardCurrency:
        // Gold is the unit of all these values, so its amount is already the price.
        return item.maxValue;
    case HeroShards:
        // Within this function the enum's HeroShards and ItemsList hide the classes of the same
        // name, so these need Game:: in front.
        for (const auto* sold : ProductPlacementCollection::Instance().GetItems<Game::HeroShards>())
            if (sold->heroId == item.heroId)
                return InGold(const_cast<Game::HeroShards*>(sold)->Sets(), item.maxValue,
                              [](const auto&) { return true; });
        return {};
    case Intels:
        // Several products may sell plans. The first with a priced set of this rarity decides, and
        // those without one are passed over.
        for (const auto* sold : ProductPlacementCollection::Instance().GetItems<Intel>())
            if (const auto price =
                    InGold(sold->Sets(), item.maxValue, [&](const IntelSet& set) { return set.rarity == item.rarity; }))
                return price;
        return {};
    case Weapon: {
        const WeaponData* weapon = WeaponIdExtensions::GetData(item.weaponId);
        // A weapon counts with the cash of its first upgrade. The test for an empty list has to
        // come before that access.
        return weapon && !weapon->upgrades.empty()
                   ? InGold(Price(Meta::Currency::Soft, static_cast<int>(weapon->upgrades[0].softPrice)))
                   : std::nullopt;
    }
    case Hat: {
        const HatData* hat = HatIdExtensions::GetData(item.hatId);
        return hat ? InGold(hat->BasePrice()) : std::nullopt;
    }
    case Emotion: {
        const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(item.emotionId);
        return emotion ? InGold(emotion->BasePrice()) : std::nullopt;
    }
    case ItemsList: {
        // FindList gives null for a list that leads back into itself, so the recursion ends and
        // such a list has no price.
        const Game::ItemsList* inner = FindList(item.itemsList);
        return inner ? InGold(*inner) : std::nullopt;
    }
    // Types without a case have no price to compare, so a bundle that contains one isn't judged by
    // its parts.
    default:
        return {};
    }
}

// Of the best draw.
std::optional<double> InGold(const ItemsList& list) {
    // Adds up the dearest items, as many as the list gives at once. With values of 10, 50 and 30
    // and a resultCount of 2 the best draw is 50 + 30 = 80. A single item without a price makes
    // the whole result empty, because a sum without it would be too low.
    std::vector<double> prices;
    for (const Item& item : list.items)
        if (const auto price = InGold(item))
            prices.push_back(*price);
        else
            return {};
    std::ranges::sort(prices, std::greater());
    // The list may have fewer items than it gives results; the smaller number keeps resize from
    // adding zeros for results that don't exist.
    prices.resize(std::min(prices.size(), static_cast<std::size_t>(list.resultCount)));
    return std::accumulate(prices.begin(), prices.end(), 0.0);
}

const Data::ContentCheck bundles(+[](const Kit& kit, std::string& message) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(kit.KitItemsListId());
    const auto price = InGold(PriceOf(kit));
    // A list with a single result is no bundle and isn't priced.
    const auto parts = list && list->resultCount > 1 ? InGold(*list) : std::nullopt;
    message = "even the best that it gives costs less by itself";
    // Passes whatever can't be compared: kits that are switched off, prices in neither cash nor
    // gold, and lists with an unpriced part. Otherwise the kit may cost exactly as much as its
    // parts, but no more.
    return !kit.EnabledForMeta() || !price || !parts || *price <= *parts;
});

// A square is no way to make money out of itself.
const Data::ContentCheck squares(+[](const RewardSquareData& square, std::string& message) {
    message = "it gives more cash or gold than it takes";
    return std::ranges::all_of(
        std::initializer_list<std::pair<Meta::Currency, Meta::KitRewardType>>{
            {Meta::Currency::Soft, Meta::KitRewardType::SoftCurrency},
            {Meta::Currency::Hard, Meta::KitRewardType::HardCurrency}},
        [&](const auto& currency) {
            // Cash and gold are balanced separately, so gold that is spent doesn't make up for
            // cash that is given. Cells that take 100 and 200 gold and give 50 and 100 pass, as
            // 150 is not more than 300. The sums have 64 bits because they run over all cells.
            std::int64_t taken = 0, given = 0;
            for (const RewardSquareData::RewardSquareCell& cell : square.RewardCells()) {
                if (cell.ActualPrice().type == currency.first)
                    taken += cell.ActualPrice().Value();
                const RewardSquareReward* reward = cell.GetReward(-1);
                // A cell without a reward, or with one that has no list, still counts with what it
                // takes.
                if (const ItemsList* list =
                        reward ? KitItemsListIdExtensions::GetData(reward->TmpExportBaseRewardListId()) : nullptr)
                    for (const Item& item : list->items)
                        given += item.type == currency.second ? item.minValue : 0;
            }
            return given <= taken;
        });
});

// --- What something costs can be earned

bool IsGiven(auto isMeant) {
    // Looks at the items of all lists in the collection one by one. Nested lists need no descent,
    // as long as they are in the collection themselves.
    return std::ranges::any_of(ItemsListCollection::Instance().GetItems(),
                               [&](const ItemsList* list) { return std::ranges::any_of(list->items, isMeant); });
}

const Data::ContentCheck prices(+[](const Price& price, std::string& message) {
    // Comes first, because a price below 0 is wrong whatever its currency and needs its own
    // message.
    if (price.IsVirtual() && price.Value() < 0) {
        message = "whoever buys it is paid for that";
        return false;
    }
    message = "nothing gives what this costs";
    using enum Meta::KitRewardType;
    // For plans the rarity has to match as well: a list that gives common ones doesn't help with a
    // price in rare ones.
    if (Price::IsPriceIntelType(price.type))
        return IsGiven([rarity = Price::ConvertIntelTypeToItemRarity(price.type)](const Item& item) {
            return item.type == Intels && item.rarity == rarity;
        });
    // Prices in other currencies pass without a search; those of events need at least one item
    // that gives event currency.
    return price.type != Meta::Currency::Event || IsGiven([](const Item& item) { return item.type == EventCurrency; });
});

// Where there is no store, no room of the shop is empty.
const Data::ContentCheck rooms(+[](const ProductPlacementCollection& shop, std::string& message) {
    // Collects the tabs with enabled kits for real money and those with anything else, free kits
    // included. A tab may be in both.
    std::set<UI::ShopTab> forMoney, forMore;
    for (const Kit* kit : shop.GetItems<Kit>())
        if (kit->EnabledForMeta())
            (PriceOf(*kit).type == Meta::Currency::Real ? forMoney : forMore).insert(kit->TabId());
    message = "a room of the shop has nothing but what costs real money";
    // Every tab that sells for real money must be among the others too: {1, 2} against {2, 3}
    // fails because of tab 1. The function needs both ranges in order, which std::set provides.
    return std::ranges::includes(forMore, forMoney);
});

// --- What is promised is given

bool IsSame(const Item& a, const Item& b) {
    // The first item is the promise, the second what is given, and they can't be swapped: the
    // promised amount must lie within the range that is given. A promise of exactly 100 fits an
    // item that gives 50 to 200, but not the other way round.
    return a.type == b.type && a.minValue >= b.minValue && a.maxValue <= b.maxValue && a.heroId == b.heroId &&
           a.weaponId == b.weaponId && a.weaponSkinId == b.weaponSkinId && a.heroSkinId == b.heroSkinId &&
           a.avatarId == b.avatarId && a.hatId == b.hatId && a.emotionId == b.emotionId && a.rarity == b.rarity;
}

bool CanGive(const ItemsList& list, const ItemsList& promised) {
    // The same list gives what it promises, whatever it holds. This is also how a promise of
    // several items can be met, since the comparison of items below accepts only a promise of one.
    if (&list == &promised)
        return true;
    return std::ranges::any_of(list.items, [&](const Item& item) {
        // One item that can give the promise is enough, at any depth. What FindList doesn't return
        // is compared as an item itself.
        const ItemsList* inner = FindList(item.itemsList);
        return inner ? CanGive(*inner, promised) : promised.items.size() == 1 && IsSame(promised.items.front(), item);
    });
}

const Data::ContentCheck popups(+[](const RewardPopupData& popup, std::string& message) {
    const Kit* kit = KitIdExtensions::GetData(popup.KitToBuy());
    const ItemsList* list = kit ? KitItemsListIdExtensions::GetData(kit->KitItemsListId()) : nullptr;
    message = "the kit doesn't give all that is shown";
    // A popup whose kit or list isn't found passes here. Otherwise each reward shown must have a
    // list of its own, and the kit must be able to give it.
    return !list || std::ranges::all_of(popup.Rewards(), [&](const auto& reward) {
        const ItemsList* shown = KitItemsListIdExtensions::GetData(reward->TmpExportBaseRewardListId());
        return shown && CanGive(*list, *shown);
    });
});

// A name such as "900 cash" tells how much of one thing the list gives.
bool IsNamedRightly(std::string_view nameKey, Data::KitItemsListId id, std::string& message) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(id);
    // A number is expected only where a single kind of thing is given more than once; with several
    // items it wouldn't be clear which one the name counts.
    if (nameKey.empty() || !list || list->items.size() != 1 || list->items.front().minValue <= 1)
        return true;
    const std::string name = TextsManager::GetText(nameKey);
    std::string told = name;
    // Keeps only the digits and joins them, so "1 000 cash" is read as 1000 and separators between
    // thousands don't matter. A name without digits promises no number and passes.
    std::erase_if(told, [](char letter) { return letter < '0' || letter > '9'; });
    message = Engine::Format("it is called \"{0}\", but gives {1}", name, list->items.front().minValue);
    return told.empty() || told == std::to_string(list->items.front().minValue);
}

const Data::ContentCheck namedKits(+[](const AbstractKit& kit, std::string& message) {
    return IsNamedRightly(kit.nameLocalizationKey, kit.KitItemsListId(), message);
});
const Data::ContentCheck namedRewards(+[](const RewardWithDescription& reward, std::string& message) {
    // The second name is tested only if the first is right, so the message stays with the name
    // that failed. The nodes below rely on the same order.
    return IsNamedRightly(reward.nameLocalizationKey, reward.TmpExportBaseRewardListId(), message) &&
           IsNamedRightly(reward.alternativeNameLocalizationKey, reward.AlternativeRewardListId(), message);
});
const Data::ContentCheck namedNodes(+[](const VipShopTreeNode& node, std::string& message) {
    return IsNamedRightly(node.nameLocalizationKey, node.kitItemsListId, message) &&
           IsNamedRightly(node.alternativeNameLocalizationKey, node.alternativeKitItemsListId, message);
});

bool IsFree(const Price& price) {
    // Something without a currency is free, and so is a virtual price of 0. A price that isn't
    // virtual doesn't count as free, even with a value of 0.
    return price.type == Meta::Currency::None || (price.IsVirtual() && price.Value() == 0);
}

// Everybody has it from the start.
bool IsEverybodys(const Item& item) {
    using enum Meta::KitRewardType;
    const auto& given = PresetsConfig::Instance().DefaultPresets();
    // Takes pairs of a preset's field and the value looked for, and is true if in any preset one
    // of the fields has its value. A weapon passes two pairs, as it may be the primary or the
    // secondary one.
    const auto isIn = [&](auto... fields) {
        return std::ranges::any_of(
            given, [&](const auto& preset) { return ((preset.*(fields.first) == fields.second) || ...); });
    };
    using Preset = PresetsConfig::DefaultPreset;
    // Heroes and weapons are looked up in the default presets, while abilities, hats and emotions
    // count if they are free. Skins and avatars count if they need no shards. Data that isn't
    // found, like any other type, is not taken for everybody's.
    switch (item.type) {
    case Hero:
        return isIn(std::pair(&Preset::hero, item.heroId));
    case Weapon:
        return isIn(std::pair(&Preset::primaryWeapon, item.weaponId),
                    std::pair(&Preset::secondaryWeapon, item.weaponId));
    case Ability: {
        const AbilityData* ability = AbilityIdExtensions::GetData(item.abilityId);
        return ability && IsFree(ability->price);
    }
    case Hat: {
        const HatData* hat = HatIdExtensions::GetData(item.hatId);
        return hat && IsFree(hat->BasePrice());
    }
    case Emotion: {
        const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(item.emotionId);
        return emotion && IsFree(emotion->BasePrice());
    }
    case HeroSkin: {
        const HeroSkinData* skin = HeroSkinIdExtensions::GetData(item.heroSkinId);
        return skin && skin->requiredShards == 0;
    }
    case WeaponSkin: {
        const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(item.weaponSkinId);
        return skin && skin->requiredShards == 0;
    }
    case Avatar: {
        const AvatarData* avatar = AvatarIdExtensions::GetData(item.avatarId);
        return avatar && avatar->requiredShards == 0;
    }
    default:
        return false;
    }
}

const Data::ContentCheck news(+[](const Item& item, std::string& message) {
    message = "everybody has this from the start";
    return !IsEverybodys(item);
});

// --- Whoever has all of it gets something else

// Somebody may have everything that the list could give.
bool RunsOut(Data::KitItemsListId id) {
    // Null stands for no list or one without an end, and neither counts as running out. Callers
    // that need a list to be there have to test the id as well.
    const ItemsList* list = FindList(id);
    // One item that can be had again and again, such as cash, keeps the whole list from running
    // out. Nested lists are judged the same way, and a list without items runs out at once.
    return list && std::ranges::all_of(list->items, [](const Item& item) {
               using enum Meta::KitRewardType;
               constexpr Meta::KitRewardType ownedOnce[] = {
                   Hero,           HeroShards, HeroRarityShards, Weapon, CollectibleWeapon, Ability, HeroSkin,
                   HeroSkinShards, WeaponSkin, WeaponSkinShards, Avatar, AvatarShards,      Emotion, Hat};
               return item.type == ItemsList ? RunsOut(item.itemsList)
                                             : std::ranges::find(ownedOnce, item.type) != std::end(ownedOnce);
           });
}

constexpr std::string_view needsAnother =
    "who has all of it gets nothing: it needs another reward that nobody has all of";

// One test for all kinds of rewards that have a base list and an alternative one; the function
// pointers below pick the kind.
template <class Kind>
bool HasSecond(const Kind& reward, std::string& message) {
    message = needsAnother;
    const Data::KitItemsListId second = reward.AlternativeRewardListId();
    // The second list matters only if the first runs out. Its id must be valid because RunsOut is
    // also false where there is no list, and an unset alternative would otherwise pass as a good
    // one.
    return !RunsOut(reward.TmpExportBaseRewardListId()) || (second.IsValidValue() && !RunsOut(second));
}
const Data::ContentCheck fixedRewards(&HasSecond<FixedReward>);
const Data::ContentCheck milestoneRewards(&HasSecond<MilestoneReward>);
const Data::ContentCheck placeRewards(&HasSecond<TopPlaceReward>);
const Data::ContentCheck passRewards(&HasSecond<PassReward>);
const Data::ContentCheck drawnRewards(&HasSecond<GachaReward>);
const Data::ContentCheck cells(+[](const RewardSquareData::RewardSquareCell& cell, std::string& message) {
    message = needsAnother;
    // A cell may have several rewards, and one that doesn't run out is enough. A cell without
    // rewards fails.
    return std::ranges::any_of(
        cell.Rewards(), [](const RewardSquareReward& reward) { return !RunsOut(reward.TmpExportBaseRewardListId()); });
});
const Data::ContentCheck questLists(+[](const QuestData& quest, std::string& message) {
    message = needsAnother;
    const Data::KitItemsListId second = quest.Alternative().listId;
    // The same rule as HasSecond, written out because a quest keeps its lists in fields of other
    // names.
    return !RunsOut(quest.listId) || (second.IsValidValue() && !RunsOut(second));
});
const Data::ContentCheck secondNodes(+[](const VipShopTreeNode& node, std::string& message) {
    message = needsAnother;
    return !RunsOut(node.kitItemsListId) || !RunsOut(node.alternativeKitItemsListId);
});

const Data::ContentCheck ratingStops(+[](const RatingReward& stop, std::string& message) {
    message = "who has all of it gets nothing, as a stop of the road has no second reward";
    // Stops of other types have no list to run out.
    return !stop.IsItemsListType() || !RunsOut(stop.GetKitItemsListId());
});

const Data::ContentCheck signBoards(+[](const KitSignBoard& board, std::string& message) {
    message = "a sign needs a text";
    // The text matters only on a board that is switched on.
    return !board.enabled || !board.localizationKey.empty();
});

const Data::ContentCheck items(+[](const Item& item, std::string& message) {
    using enum Meta::KitRewardType;
    // Pairs each type that refers to something with whether this item names it. Types that aren't
    // in the table pass, so a new one that needs an id has to be added here.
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
        {Emotion, item.emotionId.IsValidValue()},
        {Hat, item.hatId.IsValidValue()},
        {AvatarFrameLevelup, item.avatarFrameId.IsValidValue()},
        {RewardPassRow, item.rewardPassId != 0 && item.rewardPassRowId != 0},
        {ClanShopItem, item.clanShopItemId.IsValidValue()},
        {Module, false}, // an item has no place for one
    };
    message = "an item must say what it gives";
    // Only the row with the item's own type can fail it; ids that belong to other types are
    // ignored.
    return std::ranges::none_of(isNamed, [&](const auto& rule) { return rule.first == item.type && !rule.second; });
});

const Data::ContentCheck amounts(+[](const Item& item, std::string& message) {
    using enum Meta::KitRewardType;
    constexpr Meta::KitRewardType counted[] = {
        SoftCurrency, HardCurrency,     EventCurrency,     ClanCurrency,        VipCurrency,  Intels,
        HeroShards,   HeroRarityShards, HeroSkinShards,    WeaponSkinShards,    AvatarShards, CompetitionPoints,
        ClanPoints,   ClanPassPoints,   ClanPointDoublers, ClanMissionsProgress};
    message = "an item must say how much it gives";
    // Both ends of the range must be above 0, so that no draw from it gives nothing. Types that
    // aren't counted pass with any amounts.
    return std::ranges::find(counted, item.type) == std::end(counted) || (item.minValue > 0 && item.maxValue > 0);
});

const Data::ContentCheck contexts(+[](const AbstractOffer& offer, std::string& message) {
    message = "an offer needs a place where it is made";
    return !offer.offersContext.empty();
});

const Data::ContentCheck lifetimes(+[](const Offer& offer, std::string& message) {
    message = "lifetime must be more than 0";
    // The lifetime is tested only for offers that aren't marked as time limited.
    return offer.isTimeLimited || offer.lifetime > 0;
});

template <class Modifier>
bool IsModifier(int id) {
    // The pointer that is found turns into the result, so null means false. The type makes sure
    // that the modifier fits the kind of thing the binding changes.
    return ProductPlacementModifierCollection::Instance().GetItem<Modifier>(id);
}

const Data::ContentCheck bindings(+[](const Offer& offer, std::string& message) {
    using enum ModifierBinding::Type;
    message = "a binding must name what it changes, and a modifier for that kind of thing";
    return std::ranges::all_of(offer.bindings, [](const ModifierBinding& binding) {
        // Kits and shards need both the id of the thing and a modifier of their kind. Any other
        // type is treated as a custom kit, for which only the modifier is tested.
        return binding.type == Kit ? binding.kitId.IsValidValue() && IsModifier<KitModifier>(binding.modifierId)
               : binding.type == HeroShards
                   ? binding.heroId.IsValidValue() && IsModifier<ShardsModifier>(binding.modifierId)
                   : IsModifier<CustomKitModifier>(binding.modifierId);
    });
});

// With more in it, it may cost more.
const Data::ContentCheck kitsForLess(+[](const Offer& offer, std::string& message) {
    message = "a kit costs more in an offer than without it";
    return std::ranges::all_of(offer.bindings, [](const ModifierBinding& binding) {
        const auto* kit = dynamic_cast<const AbstractKit*>(PPIDExtensions::GetData(binding.GetProductPlacementId()));
        const auto* modifier = ProductPlacementModifierCollection::Instance().GetItem<KitModifier>(binding.modifierId);
        // Bindings are skipped if they don't concern a kit, set no sale price, or replace the list
        // of the kit, since then the contents differ. For a kit that now costs 80, an offer at 80
        // passes and one at 90 fails.
        return !kit || !modifier || !modifier->SalePrice() || modifier->KitItemsListId() ||
               modifier->SalePrice()->Value() <= PriceOf(*kit).Value();
    });
});

const Data::ContentCheck shardsForLess(+[](const Offer& offer, std::string& message) {
    message = "what an offer crosses out must be what as many shards cost without it";
    return std::ranges::all_of(offer.bindings, [](const ModifierBinding& binding) {
        auto* sold = dynamic_cast<HeroShards*>(
            PPIDExtensions::GetData(ProductPlacementCollection::Instance().GetShardsId(binding.heroId)));
        const auto* modifier =
            ProductPlacementModifierCollection::Instance().GetItem<ShardsModifier>(binding.modifierId);
        // The lookups above run for bindings of every kind, so the kind is tested here, together
        // with whether both were found.
        if (binding.type != ModifierBinding::Type::HeroShards || !sold || !modifier)
            return true;
        const std::vector<HeroShards::Set> usual = sold->Sets();
        // Sets are compared by their position, as far as both sides have them. A set that is on
        // sale without the offer fails, since its base price isn't what it costs. So does another
        // quantity: 20 shards in the offer against 10 in the shop. A modifier that names no
        // quantity keeps the usual one.
        for (std::size_t i = 0; i < std::min(usual.size(), modifier->Sets().size()); ++i)
            if (usual[i].salePrice.IsValid() ||
                modifier->Sets()[i].Quantity().value_or(usual[i].quantity) != usual[i].quantity)
                return false;
        return true;
    });
});

const Data::ContentCheck doublers(+[](const RewardDoublerSettings& doubler, std::string& message) {
    // The settings test themselves and write the message.
    return doubler.ValidateAllowedToDoubleRewardTypes(message);
});

const Data::ContentCheck nodes(+[](const VipShopTreeNode& node, std::string& message) {
    std::vector<int> ids;
    for (const VipShopTreeNode::VipShopNodeId& dependency : node.nodeDependencies)
        ids.push_back(dependency.id);
    message = "a node can depend on every other one once";
    // Fails for an id that occurs twice, for 0 and for the node's own id. Longer circles, such as
    // two nodes that wait for each other, are found by the check of the ways below.
    return AreDistinct(ids) && std::ranges::none_of(ids, [&](int id) { return id == 0 || id == node.id; });
});

// Step by step, as players open them.
template <class Things>
bool CanAllBeOpened(const Things& things, auto keyOf, auto isUnlocked) {
    // Goes over all things again and again, and opens whatever its open predecessors allow, until
    // a round adds nothing. If C needs B, B needs A, and they stand in the order C, B, A, the
    // first round opens A, the second B, the third C, and the fourth ends the loop.
    std::set<int> open;
    // Starts with a number that the size of the empty set can't equal, so there is at least one
    // round.
    for (std::size_t before = things.size() + 1; before != open.size();) {
        before = open.size();
        for (const auto& thing : things)
            if (isUnlocked(thing, open))
                open.insert(keyOf(thing));
    }
    // What is still closed waits for itself in a circle, or for something that never opens.
    return std::ranges::all_of(things, [&](const auto& thing) { return open.contains(keyOf(thing)); });
}

const Data::ContentCheck ways(+[](const VipShopTree& tree, std::string& message) {
    message = "no way leads to some of its nodes";
    // The key must be of the kind that Dependencies returns, which is compared with it below: the
    // kit's id in a tree based on kits, otherwise the node's own.
    return CanAllBeOpened(
        tree.Nodes(), [&](const VipShopTreeNode& node) { return tree.IsKitBased() ? node.kitId.Value() : node.id; },
        [&](const VipShopTreeNode& node, const std::set<int>& open) {
            const std::vector<int> before = tree.Dependencies(node);
            const auto isOpen = [&](int key) {
                return open.contains(key);
            };
            // A node without dependencies is where a way begins. It needs its own test, because
            // any_of is false for an empty range and such a node of the type Any would never open.
            return before.empty() ||
                   (node.dependencyType == VipShopTreeNode::DependencyType::Any ? std::ranges::any_of(before, isOpen)
                                                                                : std::ranges::all_of(before, isOpen));
        });
});
const Data::ContentCheck waysInSquare(+[](const RewardSquareData& square, std::string& message) {
    using Cell = RewardSquareData::RewardSquareCell;
    message = "no way leads to some of its cells";
    return CanAllBeOpened(square.RewardCells(), std::mem_fn(&Cell::Id),
                          [](const Cell& cell, const std::set<int>& open) {
                              // All dependencies of a cell must be open. For a cell without any
                              // this is true at once, which makes it a beginning.
                              return std::ranges::all_of(cell.dependencyIds, [&](int id) { return open.contains(id); });
                          });
});

const Data::ContentCheck trees(+[](const VipShopTree& tree, std::string& message) {
    constexpr int greatest = 125;
    message = Engine::Format("each node needs a number from 1 to {0}", greatest);
    // The number 0 is left out here, just as the check of the nodes refuses it as a dependency.
    return std::ranges::all_of(tree.Nodes(),
                               [](const VipShopTreeNode& node) { return node.id > 0 && node.id <= greatest; });
});

const Data::ContentCheck sold(+[](const VipShopTree& tree, std::string& message) {
    // The message is written anew for each node, and the search stops at the first that fails, so
    // it names that one.
    return std::ranges::all_of(tree.Nodes(), [&](const VipShopTreeNode& node) {
        message = Engine::Format("node {0} sells nothing", node.id);
        return tree.IsKitBased() ? node.kitId.IsValidValue() : node.kitItemsListId.IsValidValue();
    });
});
const Data::ContentCheck shopOfNodes(+[](const VipShopData& shop, std::string& message) {
    return std::ranges::all_of(shop.VipShopTree().Nodes(), [&](const VipShopTreeNode& node) {
        message = Engine::Format("node {0} must name this shop", node.id);
        // Only nodes that sell lists need to name the shop; in a tree based on kits the field
        // isn't looked at.
        return shop.VipShopTree().IsKitBased() || node.vipShopId == shop.VipShopId();
    });
});

const Data::ContentCheck pictures(+[](const EventShopData::EventShopSubviewData& subview, std::string& message) {
    message = subview.image ? Engine::Format("image is NOT NULL in {0}: this field is deprecated and asset reference "
                                             "should be used instead",
                                             EventShopData::StaticType.SimpleName())
                            : "the shop needs a picture";
    // Both must hold: the old field is empty and the reference is valid. If the old field is set,
    // the message speaks of that, even when the reference is invalid too.
    return !subview.image && Addressables::AssetReferenceHelper::IsVaild(subview.ImageReference());
});

} // namespace

} // namespace Game
