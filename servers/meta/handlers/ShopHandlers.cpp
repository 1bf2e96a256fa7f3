/*
 * Answers the requests by which a player buys, opens or claims goods, from kits, shards and packs
 * to promo codes and rewards for advertisements. A purchase typically runs in one order: find the
 * placement, apply the modifier of an offer he holds, check that it is sold to him, take the
 * price, then count the purchase, use up the offer and give the rewards. A buying handler returns
 * as soon as its result isn't Success, so a refused request counts and gives nothing. The state
 * they share is the ServedPlayer: the offers, gacha kits and piggy bank in his account, his
 * purchase counts and his unheardRewards. AddShopHandlers ties each request type to its handler.
 */
#include "config/ids/IdExtensions.h"
#include "core/text/StringUtils.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/PassMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/GameResultConfig.h"
#include "progression/PlayerProgressionConfig.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Products.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/Rewards.h"
#include "servers/meta/operations/Wheels.h"
#include "shop/ItemsList.h"
#include "shop/RouletteData.h"
#include "shop/offers/Offers.h"
#include "shop/products/Advertisements.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/KitSet.h"
#include "shop/products/Kits.h"
#include "shop/products/PassProducts.h"
#include "shop/products/StarterKit.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

using namespace Meta;
using namespace Game;

namespace {

// Record is what the caller expects to find under the number. The callers here take null for a
// placement they can't sell or open, and test for it before they touch the record.
template <class Record, class Id>
const Record* Placement(Id id) {
    return ProductPlacementCollection::Instance().GetItem<Record>(static_cast<int>(id.Value()));
}

// Call it only after the price was taken. It raises the count that IsSoldOut holds against the
// limit, and reports the same purchase to Progress.
void HasBought(ServedPlayer& player, Data::PPID id) {
    ++Goods::Bought(player, id).purchasesCount;
    Progress::CountBought(player, {.productPlacementId = id});
}

// That makes something else of a placement; null when he has none of that number.
Meta::Account::Offer* FindOffer(ServedPlayer& player, Data::PPID placement, int modifierId) {
    for (Meta::Account::Offer& offer : player.account.offers) {
        const Offer* data = OfferIdExtensions::GetData(offer.offerId);
        // An offer without data or bindings can't name a placement, and with no bindings the
        // remainder below would divide by zero. One whose timeout is 0 is passed over as if he
        // didn't have it.
        if (!data || data->bindings.empty() || offer.timeout == 0)
            continue;
        // The index may run past the end and wraps around: with 3 bindings, index 4 means binding
        // 1. Only this one binding of the offer is in force, so the others don't match.
        const ModifierBinding& binding = data->bindings[offer.modifierBindingIndex % data->bindings.size()];
        if (binding.GetProductPlacementId() == placement && binding.modifierId == modifierId)
            return &offer;
    }
    return nullptr;
}

// A modifier counts only while one of his offers binds it to this very placement. That a request
// names its number isn't enough, so a lapsed offer gives null here even though the modifier still
// exists.
template <class Modifier>
const Modifier* OfferedModifier(ServedPlayer& player, Data::PPID placement, int modifierId) {
    return FindOffer(player, placement, modifierId)
               ? ProductPlacementModifierCollection::Instance().GetItem<Modifier>(modifierId)
               : nullptr;
}

// An offer may also sell what the shop doesn't have.
bool IsOnSale(const ProductPlacement& product, const ProductPlacementModifier* modifier) {
    // A modifier that says whether it is enabled decides alone, in both directions: false takes a
    // product off sale that the shop has enabled. Without a modifier, or when it leaves this open,
    // the product's own setting holds.
    return (modifier ? modifier->Enabled() : std::nullopt).value_or(product.EnabledForMeta());
}

// It is good for one purchase, also where two offers make the same of the placement.
void TakeOffer(ServedPlayer& player, Data::PPID placement, int modifierId) {
    // Each round erases the offer it has found, so the search runs out in the end. BuyKit also
    // calls this with modifier 0 for a plain purchase, which then uses up only offers whose
    // current binding has modifier 0.
    while (const Meta::Account::Offer* offer = FindOffer(player, placement, modifierId)) {
        // The id is copied because the erasing below leaves the pointer to the offer invalid.
        const Data::OfferId id = offer->offerId;
        double& notBefore = Goods::Of(player.progress.offers, id.Value()).notBefore;
        // The later time wins, so a purchase never shortens a wait that is set already. At time
        // 1000 with a cooldown of 600, a notBefore of 1200 becomes 1600, while one of 2000 stays.
        // FindOffer has checked that the offer's data exists.
        notBefore = std::max(notBefore, player.server.Now() + OfferIdExtensions::GetData(id)->afterPurchaseCooldown);
        std::erase_if(player.account.offers, [id](const Meta::Account::Offer& other) { return other.offerId == id; });
    }
}

template <class Product>
bool IsSoldOut(ServedPlayer& player, const Product& product) {
    // A limit of 0 or less means that there is none. With a limit of 3, the third purchase passes
    // with a count of 2, and the fourth is refused with a count of 3.
    const int limit = Goods::Field<int, "_purchasesLimit">(product);
    return limit > 0 && Goods::Bought(player, product.ProductPlacementId()).purchasesCount >= limit;
}

// What a plain kit asks for beyond being on sale: purchases left, a high enough level and, if it
// stands in the tab of event kits, that the current event shop sells this placement. Kits in other
// tabs skip the question about the event.
bool MayBuy(ServedPlayer& player, const Kit& kit) {
    const bool isOfEvent = Goods::Field<UI::ShopTab, "_tabId">(kit) == UI::ShopTab::EventKits;
    return !IsSoldOut(player, kit) && Goods::LevelOf(player.account) >= Goods::Field<int, "_minPlayerLevel">(kit) &&
           (!isOfEvent || EventShopData::CurrentInstance().Sells(kit.ProductPlacementId()));
}

// Of a pass.
bool HasRows(ServedPlayer& player, Data::KitItemsListId id) {
    // True only if the account already has the pass and the row of every item in the list. One
    // missing row is enough to keep the kit for sale.
    const ItemsList* list = KitItemsListIdExtensions::GetData(id);
    // The test for an empty list matters: all_of is true of nothing, so such a kit would pass for
    // one whose rows he has already.
    return list && !list->items.empty() && std::ranges::all_of(list->items, [&](const Item& item) {
               const auto* pass = Goods::Find(player.account.rewardPasses, Data::RewardPassDataId(item.rewardPassId));
               return pass &&
                      std::ranges::count(pass->rows, item.rewardPassRowId, &Meta::Account::RewardPassRow::rowId) > 0;
           });
}

// Serves both plain kits and those of a reward pass, so kit may be null and its real type is found
// out further down. The request and the response only need the fields that Goods::Buy and
// Goods::Reward use.
template <class Request, class Response>
void BuyKit(ServedPlayer& player, const AbstractKit* kit, int modifierId, const Request& request, Response& response) {
    const auto* modifier =
        kit && modifierId != 0 ? OfferedModifier<KitModifier>(player, kit->ProductPlacementId(), modifierId) : nullptr;
    // This comes before the question whether the named modifier was found. If his offer has
    // lapsed, a kit that only the offer sold is unavailable, while a kit the shop still sells
    // gives PossibleDataMismatch below.
    if (!kit || !IsOnSale(*kit, modifier)) {
        response.result = BuyResult::PurchaseUnavailable;
        return;
    }
    Price price =
        Price::GetActualPrice(Goods::Field<Price, "_basePrice">(*kit), Goods::Field<Price, "_salePrice">(*kit));
    auto list = Goods::Field<Data::KitItemsListId, "_itemsListId">(*kit);
    // Modifier 0 means the kit on its own terms. Any other number needs a live offer; he isn't
    // silently charged the ordinary price instead of the one he saw.
    if (modifierId != 0) {
        if (!modifier) {
            response.result = BuyResult::PossibleDataMismatch;
            return;
        }
        // A modifier replaces only what it sets. One with a sale price but no list sells the kit's
        // own contents for that price, and one with just a list keeps the kit's price.
        price = modifier->SalePrice() ? *modifier->SalePrice() : price;
        list = modifier->KitItemsListId().value_or(list);
    }
    // Limits, level and event apply to a plain Kit only. Any other kit is refused when he has all
    // the pass rows in its list, which here is already the modifier's list if there is one.
    const auto* plain = dynamic_cast<const Kit*>(kit);
    const bool isSold = plain ? MayBuy(player, *plain) : !HasRows(player, list);
    // The order of these questions counts: Goods::Buy is reached only when the kit is sold to him
    // and its list still holds something of use, so the other answers cost him nothing.
    response.result = !isSold                          ? BuyResult::PurchaseUnavailable
                      : Goods::IsUseless(player, list) ? BuyResult::NotEnoughRewards
                                                       : Goods::Buy(player, price, request);
    if (response.result != BuyResult::Success)
        return;
    // Count and offer change only after the payment has succeeded, so he keeps his offer if he
    // couldn't pay.
    HasBought(player, kit->ProductPlacementId());
    TakeOffer(player, kit->ProductPlacementId(), modifierId);
    Goods::Reward(player, {list}, response);
}

// The same amount may be sold for several currencies.
template <class Set, class Request>
const Set* FindSet(const std::vector<Set>& sets, const Request& request) {
    // The currency tells apart sets of equal size: of two sets of 50, one for soft currency and
    // one for another, the request's currency picks the right one. The price's number isn't
    // compared here. The first match is returned as a pointer into sets, which holds only while
    // that vector lives unchanged.
    const auto found = std::ranges::find_if(sets, [&](const Set& set) {
        return set.quantity == static_cast<int>(request.amount) &&
               Price::GetActualPrice(set.basePrice, set.salePrice).type == request.currency;
    });
    return found == sets.end() ? nullptr : &*found;
}

void BuyHeroShards(ServedPlayer& player, const BuyHeroShardsRequest& request,
                   BuyHeroShardsRequest::Response& response) {
    // The request names a hero and no placement, so the placement with his shards is looked up
    // first. The offers are then searched under that id.
    const Data::PPID id = ProductPlacementCollection::Instance().GetShardsId(request.heroId);
    const HeroShards* placement = Placement<HeroShards>(id);
    // The refusal is set in advance, so that the early returns and a search without a matching set
    // all end with it.
    response.result = BuyResult::PossibleDataMismatch;
    if (!placement)
        return;
    // A copy, because a modifier rewrites the sets below and the shop's own data must stay as it
    // is for everybody else.
    std::vector<HeroShards::Set> sets = Goods::Field<std::vector<HeroShards::Set>, "_sets">(*placement);
    if (request.modifierId != 0) {
        const auto* modifier = OfferedModifier<ShardsModifier>(player, id, request.modifierId);
        if (!modifier)
            return;
        // The modifier decides how many sets there are. With 2 of the shop's own and 3 in the
        // modifier, sets 0 and 1 keep their base price and get the modifier's as sale price, while
        // set 2 has no price yet and gets it as base price. With fewer in the modifier, the shop's
        // last ones fall away. A quantity the modifier doesn't give stays as it was.
        const std::size_t own = sets.size();
        sets.resize(modifier->Sets().size());
        for (std::size_t i = 0; i < sets.size(); ++i) {
            sets[i].quantity = modifier->Sets()[i].Quantity().value_or(sets[i].quantity);
            (i < own ? sets[i].salePrice : sets[i].basePrice) = modifier->Sets()[i].SalePrice();
        }
    }
    // The need for shards is checked before the payment: a hero who needs no more gives
    // NotEnoughRewards and costs nothing.
    if (const auto* set = FindSet(sets, request))
        response.result = Goods::NeedsShards(player.account, request.heroId)
                              ? Goods::Buy(player, Price::GetActualPrice(set->basePrice, set->salePrice), request)
                              : BuyResult::NotEnoughRewards;
    if (response.result != BuyResult::Success)
        return;
    TakeOffer(player, id, request.modifierId);
    // FindSet has matched the request's amount with the quantity of a set, so this is the amount
    // he has paid for.
    Meta::KitReward reward;
    reward.type = KitRewardType::HeroShards;
    reward.heroId = request.heroId;
    reward.heroShards = request.amount;
    Goods::Reward(player, {reward}, response);
}

void BuyComboPack(ServedPlayer& player, const BuyComboCurrencyPackRequest& request,
                  BuyComboCurrencyPackRequest::Response& response) {
    auto* pack = ProductPlacementCollection::Instance().GetItem<ComboCurrencyPack>(request.packId.Value());
    // Stands until Goods::Pay has succeeded, so an unknown pack, one sold to him before and a
    // failed payment are all answered with it.
    response.result = BuyResult::PurchaseUnavailable;
    if (!pack)
        return;
    // The pack holds several amounts of one currency, and the request's choice picks one with its
    // own prices. HasBought counts by the pack, so taking one choice also uses up the others.
    const ComboCurrencyPack::CurrencyPack chosen = pack->GetCurrencyPack(request.choice);
    const Price& price = Price::GetActualPrice(chosen.basePrice, chosen.salePrice);
    // It is sold once, but whoever has paid the store for more, such as on two devices, gets it.
    if (price.type != Currency::Real && Goods::Bought(player, request.packId).purchasesCount > 0)
        return;
    // The request's currency is that of what is in the pack.
    if (request.currency != pack->currencyType || price.Value() != static_cast<int>(request.price)) {
        // The price he was shown must be the one that holds now. If he sends 80 while a sale price
        // of 60 is in force, he is refused and not charged either of them.
        response.result = BuyResult::PossibleDataMismatch;
        return;
    }
    if (!Goods::Pay(player, price))
        return;
    response.result = BuyResult::Success;
    // This handler pays through Goods::Pay, not Goods::Buy as the others do, so it sets the result
    // and gives the store's bonuses itself.
    Goods::GiveStoreBonuses(player, price);
    HasBought(player, request.packId);
    Goods::Reward(player, {Goods::Money(pack->currencyType, chosen.currencyValue)}, response);
}

// The request has to fit the kit exactly. Where the kit offers heroes, the hero must be one of
// them; where it offers no avatars, the avatar must be left unset. So he can neither leave out a
// choice nor add a thing the kit doesn't have.
bool Holds(ServedPlayer& player, const StarterKit& kit, const BuyCustomKitRequest& request) {
    const auto isOne = [](const auto& choices, auto chosen) {
        return choices ? Contains(*choices, chosen) : !chosen.IsValidValue();
    };
    const Goods::KitChoices choices = Goods::ChoicesOf(player, kit);
    return isOne(choices.heroes, request.heroId) && isOne(choices.weapons, request.weaponId) &&
           isOne(choices.weaponSkins, request.weaponSkinId) && isOne(choices.avatars, request.avatarId);
}

void BuyCustomKit(ServedPlayer& player, const BuyCustomKitRequest& request, BuyCustomKitRequest::Response& response) {
    const auto* kit = Placement<StarterKit>(request.productPlacementId);
    // Null when he has no such offer, and then the kit's own setting decides whether it is on
    // sale. The modifier has no say in the price here: Goods::Buy gets the kit itself.
    const auto* modifier = OfferedModifier<CustomKitModifier>(player, request.productPlacementId, request.modifierId);
    // The kit is tested first because everything after it looks into the kit.
    const bool isSold = kit && IsOnSale(*kit, modifier) && !IsSoldOut(player, *kit) && Holds(player, *kit, request);
    response.result = isSold ? Goods::Buy(player, kit, request) : BuyResult::PurchaseUnavailable;
    if (response.result != BuyResult::Success)
        return;
    HasBought(player, request.productPlacementId);
    // A purchase with a hero counts twice for Progress, once by placement and once by hero, so
    // that both kinds of counting see it.
    if (request.heroId.IsValidValue())
        Progress::CountBought(player, {.heroId = request.heroId});
    TakeOffer(player, request.productPlacementId, request.modifierId);
    Dues rewards = {kit->AdditionalRewardsListId()};
    // The four kinds of choice have different id types and fields, so the field comes in as a
    // pointer to member. Kinds that he hasn't chosen, because the kit doesn't offer them, add
    // nothing.
    const auto add = [&](auto id, auto Meta::KitReward::* field, KitRewardType type) {
        if (!id.IsValidValue())
            return;
        Meta::KitReward reward;
        reward.type = type;
        reward.amount = 1;
        reward.*field = id;
        rewards.push_back(reward);
    };
    add(request.heroId, &Meta::KitReward::heroId, KitRewardType::Hero);
    add(request.weaponId, &Meta::KitReward::weaponId, KitRewardType::Weapon);
    add(request.weaponSkinId, &Meta::KitReward::weaponSkinId, KitRewardType::WeaponSkin);
    add(request.avatarId, &Meta::KitReward::avatarId, KitRewardType::Avatar);
    // A skin can be put on only if the same purchase names the weapon; a skin bought alone is just
    // given.
    if (request.weaponId.IsValidValue() && request.weaponSkinId.IsValidValue())
        Goods::Weapon(player.account, request.weaponId).skinId = request.weaponSkinId; // as it was shown
    Goods::Reward(player, rewards, response);
}

void BuyGachaKit(ServedPlayer& player, const BuyGachaKitRequest& request, BuyGachaKitRequest::Response& response) {
    const auto* kit = GachaKitIdExtensions::GetData(request.gachaKitId);
    // What he has won from this kit and his free keys are kept in the account. Without such an
    // entry the kit isn't sold to him, even if its data exists.
    Meta::Account::GachaKit* state =
        Goods::Find(player.account.gachaKits, static_cast<std::uint16_t>(request.gachaKitId.Value()));
    if (!kit || !state || !kit->EnabledForMeta()) {
        response.result = BuyResult::PurchaseUnavailable;
        return;
    }
    // The pool for the draw: what he hasn't won yet, without rewards of which both lists are
    // useless to him. If just one of the two is of use, the reward stays in. Of 10 rewards with 3
    // won and 1 useless, 6 are left.
    std::vector<const GachaReward*> left;
    for (const GachaReward& reward : kit->rewards)
        if (!Contains(state->purchasedIds, reward.id) &&
            !(Goods::IsUseless(player, Goods::ListOf(reward, false)) && // which his client takes for won
              Goods::IsUseless(player, Goods::ListOf(reward, true))))
            left.push_back(&reward);
    // Asked before the payment, so that he never pays for a draw from an empty pool.
    if (left.empty()) {
        response.result = BuyResult::NotEnoughRewards;
        return;
    }
    // A key is used only if he asks for the free price in its currency. With a key left but the
    // ordinary price in the request, he pays and keeps the key.
    const bool isFree = state->freeKeys > 0 && request.price == static_cast<std::uint32_t>(kit->freePrice.Value()) &&
                        request.currency == kit->freePrice.type;
    response.result = Goods::Buy(
        player, isFree ? kit->freePrice : Price::GetActualPrice(kit->BasePrice(), kit->SalePrice()), request);
    if (response.result != BuyResult::Success)
        return;
    // The key goes only after Goods::Buy has accepted the free price, so a failed request doesn't
    // cost him one.
    if (isFree)
        --state->freeKeys;
    // The pool is never empty here. Noting the id keeps this reward out of later draws, so with
    // each purchase fewer are left until the kit is exhausted.
    const GachaReward& won = Goods::Choose(player.server.random, left);
    state->purchasedIds.push_back(static_cast<std::uint16_t>(won.id));
    Goods::Reward(player, {won}, response);
}

void BuyPiggyBank(ServedPlayer& player, const BuyPiggyBankRequest& request, BuyPiggyBankRequest::Response& response) {
    const auto* data = Placement<PiggyBankData>(request.piggyBankId);
    const auto& bank = player.account.activePiggyBank;
    // Only the bank he is filling now can be bought, and only once its progress has reached the
    // capacity. At 99 of 100 the purchase is unavailable.
    const bool isFull = data && bank && bank->id.Value() == data->id && bank->progress >= data->Capacity();
    response.result = isFull ? Goods::Buy(player, data, request) : BuyResult::PurchaseUnavailable;
    if (response.result != BuyResult::Success)
        return;
    player.unheardRewards = Goods::Give(player, {data->KitItemsListId()});
    // A new bank with the same id takes the place of the paid one, so the old progress can't be
    // sold a second time.
    player.account.activePiggyBank = Meta::Account::PiggyBank{.id = Data::PiggyBankId(data->id)};
}

// An advertisement's reward is there once until a match or the time brings the next.
template <class Request>
void OnAdvertisement(RequestServer& server, bool Meta::Account::* isAvailable, Data::KitItemsListId (*list)()) {
    // Captured by value, since the handler is called long after this function has returned. The
    // list is a function, so the configuration is read at each claim and not at registration.
    server.On<Request>([=](ServedPlayer& player, const auto&, auto& response) {
        // Reading and clearing the flag is one step: a repeated request finds it false and gets
        // NoReward.
        if (!std::exchange(player.account.*isAvailable, false)) {
            response.result = Request::ResponseType::NoReward;
            return;
        }
        const Data::KitItemsListId reward = list();
        // If the configuration names no list, he gets 100 of the soft currency, so that the
        // advertisement isn't watched for nothing.
        Dues rewards = {reward.IsValidValue() ? Due(reward) : Due(Goods::Money(Currency::Soft, 100))};
        if (player.clan && std::is_same_v<Request, ClaimInstantAdsRewardRequest>)
            rewards.emplace_back(Meta::KitReward{.type = KitRewardType::ClanPoints, .amount = 10});
        Goods::Reward(player, rewards, response);
    });
}

void AddAdvertisements(RequestServer& server) {
    OnAdvertisement<ClaimInstantAdsRewardRequest>(server, &Meta::Account::instantRewardAvailable, [] {
        return PlayerProgressionConfig::Instance().InstantAdsRewardItemsListId();
    });
    server.On<ClaimVideoAdsRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // Here a claim without an available reward leaves the response as it was, without roulette
        // results and without a message.
        if (!std::exchange(player.account.rouletteRewardAvailable, false))
            return;
        ++player.account.claimedVideoAdsRewards;
        const GameResultConfig& config = GameResultConfig::Instance();
        const Data::RouletteId roulette = request.rouletteType == ClaimVideoAdsRewardRequest::RouletteType::BattleRoyale
                                              ? config.battleRoyaleRouletteId
                                              : config.rouletteId;
        response.rouletteId = static_cast<std::uint16_t>(roulette.Value());
        if (const RouletteData* data = RouletteIdExtensions::GetData(roulette))
            response.rouletteResults = Goods::SpinRoulette(player, *data, false, true);
        // The roulette may have several circles, each with its own rewards. They are joined into
        // one list, so that he gets a single inbox message with all he has won.
        std::vector<Meta::KitReward> won;
        for (const RouletteResult& circle : response.rouletteResults)
            std::ranges::copy(circle.rewards, std::back_inserter(won));
        response.inboxMessageId = Goods::LeaveMessage(player, won);
    });
    server.On<ClaimLevelupAdsRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const auto& ranges = PlayerProgressionConfig::Instance().LevelupReward().rewardRanges;
        // The last range that starts at or below the level wins, so the ranges must be in rising
        // order. With starts at 1, 5 and 10, level 7 takes the list of the second. Below the first
        // start the list stays invalid.
        Data::KitItemsListId list;
        for (const auto& range : ranges)
            if (request.level >= range.minLevel)
                list = range.kitItemsListId;
        // The level is compared before it is inserted, so asking for one he hasn't reached yet
        // doesn't use it up. The insertion fails for a level claimed before, which gives one
        // reward for each level.
        if (request.level > Goods::LevelOf(player.account) || !player.watchedLevels.insert(request.level).second ||
            !list.IsValidValue())
            response.result = ClaimLevelupAdsRewardRequest::ResponseType::NoReward;
        else
            Goods::Reward(player, {list}, response);
    });
    server.On<RegisterRandomAdsKitViewRequest>([](ServedPlayer& player, const auto&, auto& response) {
        const Game::RandomAdsKit* kit = ProductPlacementCollection::Instance().GetRandomAdsKit();
        // Views count only while no wait is running and the kit isn't full yet. With an AdsCount
        // of 3, a fourth view gets NoReward until the kit was claimed and the wait is over.
        if (!kit || player.account.secondsUntilRandomAdsKitReward > 0 ||
            player.account.randomAdsKitCounter >= kit->AdsCount()) {
            response.result = RegisterRandomAdsKitViewRequest::ResponseType::NoReward;
            return;
        }
        ++player.account.randomAdsKitCounter;
        // Each single view already earns soft currency; the kit itself comes with
        // ClaimRandomAdsKitRewardRequest.
        player.unheardRewards = Goods::Give(player, {Goods::Money(Currency::Soft, kit->AdRewardCurrency())});
    });
    server.On<ClaimRandomAdsKitRewardRequest>([](ServedPlayer& player, const auto&, auto& response) {
        const Game::RandomAdsKit* kit = ProductPlacementCollection::Instance().GetRandomAdsKit();
        if (!kit || player.account.randomAdsKitCounter < kit->AdsCount()) {
            response.result = ClaimRandomAdsKitRewardRequest::ResponseType::NoReward;
            return;
        }
        // The counter starts again and the wait begins together. Without the wait he could go
        // straight on to the next round of views.
        player.account.randomAdsKitCounter = 0;
        player.account.secondsUntilRandomAdsKitReward = static_cast<std::uint32_t>(kit->WatchTimeout());
        Goods::Reward(player, {kit->ItemsListId()}, response);
    });
    server.On<ClaimHeroShardsAdsRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account& account = player.account;
        const auto& config = PlayerProgressionConfig::Instance();
        if (account.secondsUntilHeroShardsReward > 0) {
            response.result = ClaimHeroShardsAdsRewardRequest::ResponseType::NoReward;
            return;
        }
        // The count stays while he waits: that is how his client knows.
        if (account.countHeroShardsAdsViewed >= config.WatchAdsForHeroShardsCount())
            account.countHeroShardsAdsViewed = 0;
        // With 3 views to a round, the third makes the count 3 and starts the wait. The first view
        // after it finds 3, sets 0 and makes it 1. Each view earns shards, also the one that
        // starts the wait.
        if (++account.countHeroShardsAdsViewed >= config.WatchAdsForHeroShardsCount())
            account.secondsUntilHeroShardsReward =
                static_cast<std::uint32_t>(config.HeroShardsVideoAdsReward().longTermPeriod);
        Meta::KitReward reward;
        reward.type = KitRewardType::HeroShards;
        reward.heroId = request.heroId;
        // At least one shard, even where the configuration has 0 or less; a negative number would
        // become a huge one in the unsigned type.
        reward.heroShards = static_cast<std::uint16_t>(std::max(1, config.CommonHeroShardsAdsReward()));
        Goods::Reward(player, {reward}, response);
    });
    server.On<ClaimAdDoubledRewardRequest>([](ServedPlayer& player, const auto&, auto& response) {
        if (player.doubles.empty()) {
            response.responseType = ClaimAdDoubledRewardRequest::ResponseType::RewardNotAvailable;
            return;
        }
        Goods::Reward(player, {player.doubles.begin(), player.doubles.end()}, response);
    });
}

} // namespace

void AddShopHandlers(RequestServer& server) {
    server.On<BuyKitRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        BuyKit(player, Placement<AbstractKit>(request.kitId), request.modifierId, request, response);
    });
    // A pass kit is bought without a modifier, so it is sold on its own price and list.
    server.On<BuyRewardPassKitRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        BuyKit(player, Placement<RewardPassKit>(request.productPlacementId), 0, request, response);
    });
    server.On<BuyKitSetRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const auto* kits = Placement<KitSet>(request.productPlacementId);
        const auto* set = kits ? FindSet(Goods::Field<std::vector<KitSet::Set>, "_sets">(*kits), request) : nullptr;
        // A missing placement leaves no set either, so past the first question kits is there to be
        // used. Payment is again the last step.
        response.result = !set                      ? BuyResult::PossibleDataMismatch
                          : !kits->EnabledForMeta() ? BuyResult::PurchaseUnavailable
                          : Goods::IsUseless(player, kits->KitItemsListId())
                              ? BuyResult::NotEnoughRewards
                              : Goods::Buy(player, Price::GetActualPrice(set->basePrice, set->salePrice), request);
        if (response.result != BuyResult::Success)
            return;
        HasBought(player, kits->ProductPlacementId());
        // The same list is repeated once for each kit in the set: a quantity of 5 gives five dues.
        // The parentheses are needed, as braces would mean a list of elements.
        Goods::Reward(player, Dues(static_cast<std::size_t>(set->quantity), kits->KitItemsListId()), response);
    });
    server.On<BuyCustomKitRequest>(BuyCustomKit);
    server.On<BuyHeroShardsRequest>(BuyHeroShards);
    server.On<BuyComboCurrencyPackRequest>(BuyComboPack);
    server.On<BuyGachaKitRequest>(BuyGachaKit);
    server.On<BuyPiggyBankRequest>(BuyPiggyBank);

    // Kits that he has and hasn't opened yet.
    server.On<OpenKitRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // The count holds kits waiting to be opened and is separate from purchasesCount. Opening
        // one lowers only the count, so it doesn't make room under a purchase limit.
        Meta::Account::ProductPlacement& owned = Goods::Bought(player, request.kitId);
        const auto* kit = Placement<AbstractKit>(request.kitId);
        if (owned.count == 0 || !kit) {
            response.result = OpenKitRequest::ResponseType::NoAvailableKits;
            return;
        }
        --owned.count;
        Goods::Reward(player, {Goods::Field<Data::KitItemsListId, "_itemsListId">(*kit)}, response);
    });
    server.On<TestKitRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // Asks no price and lowers no count: the response just shows what a draw from the kit's
        // list yields. For an unknown kit the rewards are left as they were.
        if (const auto* kit = Placement<AbstractKit>(request.kitId))
            response.rewards = Goods::Draw(player, {Goods::Field<Data::KitItemsListId, "_itemsListId">(*kit)});
    });
    server.On<ActivatePromocodeRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ActivatePromocodeRequest::ResponseType;
        // Case and outer spaces don't matter: " abc " is looked up as "ABC". The codes in the
        // server's table must therefore be in upper case.
        const std::string typed = Utils::StringUtils::ToUpper(Utils::StringUtils::Trim(request.promoCode));
        const auto code = player.server.promocodes.find(typed);
        // A code that is known but has no rewards counts as expired. Only after both checks is it
        // entered among those he has used, so an unknown or expired code isn't remembered and can
        // be tried again.
        if (code == player.server.promocodes.end())
            response.result = InvalidPromocode;
        else if (code->second.empty())
            response.result = PromocodeIsExpired;
        else if (!player.promocodes.insert(typed).second)
            response.result = PromocodeAlreadyActivated;
        else
            Goods::Reward(player, {code->second.begin(), code->second.end()}, response);
    });
    server.On<ClaimSalePassRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const auto* pass = Placement<SalePass>(request.productPlacementId);
        // The pass is tested first, as TakeOnce needs it. If TakeOnce declines, he gets the same
        // answer as for an unknown pass, and no gift.
        if (pass && Goods::TakeOnce(player, *pass))
            player.unheardRewards = Goods::Give(player, {pass->Gift()});
        else
            response.result = BuyResult::PurchaseUnavailable;
    });
    server.On<ClaimBonusRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const auto* bonus = Placement<BonusProduct>(request.productPlacementId);
        if (bonus && Goods::TakeOnce(player, *bonus))
            player.unheardRewards = Goods::Give(player, {bonus->ItemsList()});
        else
            response.result = BuyResult::PurchaseUnavailable;
    });
    AddAdvertisements(server);
}
