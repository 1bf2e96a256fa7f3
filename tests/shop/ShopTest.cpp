/*
 * Buys from the shop as a player would and compares what the client shows with what the test
 * server records. Tests change the server's side through Served() and call Tell() before they rely
 * on the change in the client. A purchase goes through PurchaseHelper or the product itself,
 * perhaps a dialog, and then a request; Settle() stands between these steps because answers don't
 * come at once. Other tests go through the configured products without buying and check that
 * prices, bundles and crates agree with each other.
 */
#include "account/AccountActions.h"
#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/operations/Goods.h"
#include "shop/ItemsList.h"
#include "shop/PurchaseHelper.h"
#include "shop/VipCurrencyRefusals.h"
#include "shop/VipShopData.h"
#include "shop/offers/SaleBanner.h"
#include "shop/products/Bonuses.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/Intel.h"
#include "shop/products/KitSet.h"
#include "shop/products/PassProducts.h"
#include "shop/products/RewardSquareData.h"
#include "shop/products/StarterKit.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"

using namespace Game;
using testing::HasSubstr, testing::IsEmpty, testing::Contains, testing::Not;

namespace {

// The menus with a server behind them, and helpers for buying. AccountActions is the client's own
// view of the player, so the tests read balances and purchases from it and not from Served().
struct ShopTest : ServedMenus {
    // The id must be that of a product of type T, as the result is dereferenced at once.
    template <class T>
    static T& Sold(int id) {
        return *ProductPlacementCollection::Instance().GetItem<T>(id);
    }
    // Presses "buy" and says yes where he is asked.
    template <class T>
    void Buy(const T& thing) {
        PurchaseHelper::TryToBuy(thing);
        Settle();
        // What is free is bought without a question, so the button is pressed only if a dialog is
        // open. Whatever dialog that is gets confirmed, which is why tests that expect a refusal
        // by the client call TryToBuy themselves.
        if (!Dialog().empty())
            Click("Body/Confirm");
        Settle();
    }
    static std::vector<std::string> Names(UI::ShopTab tab) {
        std::vector<std::string> names;
        for (const ProductPlacement* placement : ProductPlacementCollection::Instance().GetProductsForTab(tab))
            names.push_back(placement->name);
        return names;
    }

    // Changes only the server's side; the caller has to use Tell() afterwards. One reward is made
    // of each record, and the server hands them all out in one go.
    void GiveEverything() {
        std::vector<Meta::KitReward> all;
        const auto add = [&all](const auto& records, Meta::KitRewardType type, auto Meta::KitReward::* id) {
            for (const auto* record : records) {
                Meta::KitReward& reward = all.emplace_back();
                reward.type = type;
                // The last parameter says which id field of the reward to fill. As reward.*id is
                // an lvalue, its decltype is a reference; without the reference it names the id
                // type that is made from the record's id.
                reward.*id = std::remove_cvref_t<decltype(reward.*id)>(record->id);
            }
        };
        using enum Meta::KitRewardType;
        add(WeaponsDataCollection::Instance().GetEquippableWeapons(), Weapon, &Meta::KitReward::weaponId);
        add(AbilitiesDataCollection::Instance().GetItems(), Ability, &Meta::KitReward::abilityId);
        add(HeroSkinsDataCollection::Instance().GetItems(), HeroSkin, &Meta::KitReward::heroSkinId);
        add(WeaponSkinsDataCollection::Instance().GetItems(), WeaponSkin, &Meta::KitReward::weaponSkinId);
        add(AvatarsDataCollection::Instance().GetItems(), Avatar, &Meta::KitReward::avatarId);
        add(HatsDataCollection::Instance().GetItems(), Hat, &Meta::KitReward::hatId);
        add(HeroEmotionsDataCollection::Instance().GetItems(), Emotion, &Meta::KitReward::emotionId);
        add(CollectibleWeaponsDataCollection::Instance().GetItems<CollectibleWeaponData>(), CollectibleWeapon,
            &Meta::KitReward::collectibleId);
        server.Give(*player, all);
        // Each playable hero gets as many levels as he has upgrades, so one with 10 upgrades ends
        // at level 10 and has nothing left to buy.
        for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
            Goods::Of(Served().heroes, hero->HeroId()).level = static_cast<std::uint8_t>(hero->upgrades.size());
    }
    // Names the exceptions only: Intels are found in the list and give false, a Hat isn't and
    // gives true. A reward type added later therefore counts as owned once until it is listed
    // here.
    static bool IsOwnedOnce(Meta::KitRewardType type) {
        using enum Meta::KitRewardType;
        constexpr Meta::KitRewardType repeatable[] = {SoftCurrency, HardCurrency, EventCurrency, Intels, ClubPass};
        return std::ranges::find(repeatable, type) == std::end(repeatable);
    }

    AccountActions& account = AccountActions::Instance();
};

constexpr int dockersCrate = 11;

TEST_F(ShopTest, AKitIsAskedForPaidAndOpened) {
    const Kit& kit = Sold<Kit>(dockersCrate);
    const std::int64_t gold = account.HardCurrency();
    PurchaseHelper::TryToBuy(kit);
    Settle();
    EXPECT_THAT(Dialog(), HasSubstr("DOCKERS"));
    // Asking alone must not send anything; the request waits for the confirmation.
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 0);

    // The answer is held back so that the second press falls into the time when the first purchase
    // is still under way. Without the stall the first might be over, and a second request would be
    // legitimate.
    server.Stall<Meta::BuyKitRequest>();
    Click("Body/Confirm");
    Settle();
    PurchaseHelper::TryToBuy(kit); // a second press while the server thinks
    Settle();
    server.Release();
    Settle();
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 1);
    EXPECT_EQ(account.GetPurchasesCount(kit.ProductPlacementId()), 1);
    EXPECT_NE(account.HardCurrency(), gold);
}

// What is crossed out, or sold by the dozen, would cost no less one by one.
TEST_F(ShopTest, NobodyPaysMoreForABundle) {
    // Looks at the first item only, so the list must not be empty.
    const auto amountOf = [](Data::KitItemsListId list) {
        return KitItemsListIdExtensions::GetData(list)->items.front().minValue;
    };
    // The crossed out price has to be exactly the sum of the parts, and the bundle has to cost
    // less. With a pass for 100 and a rest of 50, oldPrice must be 150 and extraPrice at most 149.
    const auto isBargain = [](const ExtraPriceProductPlacement& pass, int rest) {
        EXPECT_EQ(pass.oldPrice.Value(), pass.price.Value() + rest) << pass.name;
        EXPECT_LT(pass.extraPrice.Value(), pass.oldPrice.Value()) << pass.name;
    };
    for (const BattlePass* pass : BattlePassDataCollection::Instance().GetItems())
        isBargain(*pass->productPlacement, pass->pointsProductPlacement->price.Value());
    for (const ClanPass* pass : ClanPassDataCollection::Instance().GetItems()) {
        const Kit& points = *pass->extraClanPassPointsKit;
        // What the extra points would cost when bought as kits. It multiplies before it divides
        // because these are integers: at 20 for 100 points, 150 points cost 20 * 150 / 100 = 30,
        // while 150 / 100 first would give 1 and a cost of 20.
        isBargain(*pass->productPlacement, points.BasePrice().Value() *
                                               amountOf(pass->productPlacement->extraItemList) /
                                               amountOf(points.KitItemsListId()));
    }

    // By what it is and the currency: the amount, and what it costs; as a rule, and now.
    std::map<std::pair<std::string, Meta::Currency>, std::multimap<int, int>> sold, soldNow;
    // The base price always goes into the table of rules, and the price of today into the other
    // one unless it is a kit with a purchase limit. A sale must be in the currency of the base
    // price and below it.
    const auto add = [&](const ProductPlacement& product, const std::string& what, int amount, const Price& base,
                         const Price& sale) {
        sold[{what, base.type}].emplace(amount, base.Value());
        const auto* kit = dynamic_cast<const Kit*>(&product);
        if (!kit || kit->PurchasesLimit() < 1) // what is sold only a few times may be cheaper than anything
            soldNow[{what, base.type}].emplace(amount, Price::GetActualPrice(base, sale).Value());
        EXPECT_TRUE(!sale.IsValid() || (sale.type == base.type && sale.Value() < base.Value())) << product.name;
    };
    const auto addList = [&](const ProductPlacement& product, Data::KitItemsListId id, int times, const Price& base,
                             const Price& sale) {
        const std::vector<Item>& items = KitItemsListIdExtensions::GetData(id)->items;
        // A list with one item, a positive amount and no hero can be compared with other products
        // that give the same thing. Three times a list of 50 HardCurrency is filed as
        // "HardCurrency" with 150; three times a mixed list 7 is filed as "list 7" with 3, and
        // compares only with sales of that list.
        const bool isMoney = items.size() == 1 && items.front().minValue > 0 && !items.front().heroId.IsValidValue();
        add(product,
            isMoney ? std::string(Engine::EnumName(items.front().type)) : Engine::Format("list {0}", id.Value()),
            isMoney ? items.front().minValue * times : times, base, sale);
    };
    // Gacha kits are kept out of the comparison by the second cast, though they are AbstractKits
    // too.
    for (ProductPlacement* product : ProductPlacementCollection::Instance().GetItems())
        if (const auto* kit = dynamic_cast<AbstractKit*>(product); kit && !dynamic_cast<GachaKitData*>(product)) {
            addList(*kit, kit->KitItemsListId(), 1, kit->BasePrice(), kit->SalePrice());
        } else if (auto* crates = dynamic_cast<KitSet*>(product)) {
            for (const KitSet::Set& set : crates->Sets())
                addList(*crates, crates->KitItemsListId(), set.quantity, set.basePrice, set.salePrice);
        } else if (auto* shards = dynamic_cast<HeroShards*>(product)) {
            for (const HeroShards::Set& set : shards->Sets())
                add(*shards, Engine::Format("hero {0}", shards->heroId.Value()), set.quantity, set.basePrice,
                    set.salePrice);
        } else if (const auto* intel = dynamic_cast<Intel*>(product)) {
            for (const Intel::Set& set : intel->Sets())
                add(*intel, Engine::Format("intel {0}", Engine::EnumName(set.rarity)), set.quantity, set.basePrice,
                    set.salePrice);
        } else if (const auto* starter = dynamic_cast<StarterKit*>(product)) {
            // A starter kit doesn't enter the tables; it only has to be cheaper than its own base
            // price.
            EXPECT_LT(starter->SalePrice().Value(), starter->BasePrice().Value()) << starter->name;
        }
    // Compares the prices of one piece without dividing, so nothing is rounded. Ten for 90 against
    // one for 10 is 90 * 1 <= 10 * 10. The prices are 64 bits wide to leave room for the products.
    const auto isNoDearer = [](const std::string& what, int more, std::int64_t price, int amount, std::int64_t other) {
        EXPECT_LE(price * amount, other * more) << what << ": " << more << " cost more each than " << amount;
    };
    // Each larger amount is held against each smaller one of the same thing and currency. Under
    // the base prices equal amounts are compared as well, and in both directions, so they must
    // cost the same: 10 for 90 beside 10 for 100 fails. The multimap keeps both entries for that.
    for (const auto* offers : {&sold, &soldNow})
        for (const auto& [what, prices] : *offers)
            for (const auto& [more, price] : prices)
                for (const auto& [amount, other] : prices)
                    if (amount < more || (amount == more && offers == &sold)) // a clan has sales of its own
                        isNoDearer(what.first, more, price, amount, other);

    // Two packs are compared with what the shop has for the same money.
    auto& packs = Sold<ComboCurrencyPack>(16);
    const auto priceOf = [&packs](Meta::ComboCurrencyVariant variant) {
        const ComboCurrencyPack::CurrencyPack pack = packs.GetCurrencyPack(variant);
        return Price::GetActualPrice(pack.basePrice, pack.salePrice).Value();
    };
    using enum Meta::ComboCurrencyVariant;
    EXPECT_LT(priceOf(Both), priceOf(First) + priceOf(Second));
    // Only offers that cost no more than the pack are compared, as a dearer one may well give more
    // for the money. If nothing sells HardCurrency for real money, at() throws and the test fails
    // instead of passing with nothing compared.
    for (const auto variant : {First, Second, Both})
        for (const auto& [amount, price] : soldNow.at({"HardCurrency", Meta::Currency::Real}))
            if (price <= priceOf(variant))
                isNoDearer(packs.name, packs.GetCurrencyPack(variant).currencyValue, priceOf(variant), amount, price);
}

TEST_F(ShopTest, WhatCannotBeBoughtSaysWhy) {
    const Kit& kit = Sold<Kit>(dockersCrate);
    // The client can't foresee this refusal, so the request is sent and the dialog comes from the
    // server's answer.
    server.Refuse<Meta::BuyKitRequest>(Meta::BuyResult::PurchaseUnavailable);
    Buy(kit);
    EXPECT_EQ(Dialog(), "This is no longer on sale.");
    Click("Body/Ok");

    Served().hardCurrency = 5;
    Tell();
    PurchaseHelper::TryToBuy(kit);
    Settle();
    EXPECT_THAT(Dialog(), HasSubstr("NOT ENOUGH"));
    // The one request is that of the refused purchase. With 5 gold the client says no by itself
    // and sends nothing more.
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 1);
    EXPECT_EQ(account.GetPurchasesCount(kit.ProductPlacementId()), 0);
}

TEST_F(ShopTest, WhatHelpsAClanIsUselessWithoutOne) {
    const auto isUseless = [](Meta::KitRewardType type) {
        Item item;
        item.type = type;
        return item.IsUseless();
    };
    using enum Meta::KitRewardType;
    EXPECT_TRUE(isUseless(ClanPointDoublers));
    EXPECT_TRUE(isUseless(ClanPassPoints));
    // ClanPoints count as useful even before the player has a clan, unlike the two types above.
    EXPECT_FALSE(isUseless(ClanPoints));
    // An empty record is enough: what matters to IsUseless is that there is a clan at all.
    Clan::Instance().Init(Meta::Clan{}, 1, true);
    EXPECT_FALSE(isUseless(ClanPointDoublers));
}

// What can be bought of a card by one press; nothing of one that leads elsewhere.
std::shared_ptr<const PurchaseData> PurchaseOf(ProductPlacement& product) {
    const auto describe = [](const auto& thing) -> std::shared_ptr<const PurchaseData> {
        using Data = decltype(thing.GetPurchaseData());
        // Data is here the type that GetPurchaseData returns, not the namespace. The copy is made
        // with that full type and only then held as a pointer to PurchaseData, so nothing of it is
        // cut off.
        return std::make_shared<Data>(thing.GetPurchaseData());
    };
    // Kits of the reward square are AbstractKits but are bought through their cells, so they get
    // no purchase here.
    if (auto* kit = dynamic_cast<AbstractKit*>(&product); kit && !dynamic_cast<RewardSquareKitData*>(kit))
        return describe(*kit);
    // The last set stands for the whole KitSet, the first one for HeroShards below; neither may be
    // without sets.
    if (auto* sets = dynamic_cast<KitSet*>(&product))
        return describe(sets->Sets().back());
    if (auto* shards = dynamic_cast<HeroShards*>(&product))
        return describe(shards->Sets().front());
    if (auto* starter = dynamic_cast<StarterKit*>(&product)) {
        const auto idOf = [](const auto* record, auto none) {
            // A starter kit may lack some of its parts; a null record then gives the empty id of
            // the right type.
            return record ? decltype(none)(record->id) : none;
        };
        const StarterKit::Content& shown = starter->ShownContent();
        // The rewards are set to what the card shows before the purchase is described. This
        // changes the shared product.
        starter->SetRewards(idOf(shown.hero, Data::HeroId()), idOf(shown.weapon, Data::WeaponId()),
                            idOf(shown.weaponSkin, Data::WeaponSkinId()), idOf(shown.avatar, Data::AvatarId()));
        return describe(*starter);
    }
    return nullptr;
}

// One of each kind, at the price that the card shows. Who owns everything gets only what one can have more of.
TEST_F(ShopTest, TheServerSellsAllThatTheShopShowsAndNothingUseless) {
    for (const bool ownsAll : {false, true}) {
        // Filled anew in both rounds, as the first one spends from the same balances. That round
        // also leaves its purchases behind, and GiveEverything comes on top of them.
        Served().softCurrency = Served().hardCurrency = Served().eventCurrency = 1'000'000;
        if (ownsAll)
            GiveEverything();
        Tell();
        for (const UI::ShopTab tab : {UI::ShopTab::Sales, UI::ShopTab::HardCurrency, UI::ShopTab::SoftCurrency,
                                      UI::ShopTab::Shards, UI::ShopTab::EventKits, UI::ShopTab::EventCurrency}) {
            // A copy taken before the first purchase, so the loop keeps going through the same
            // products even if buying changes what the tab offers.
            const auto products = ProductPlacementCollection::Instance().GetProductsForTab(tab);
            // Keeps the test from passing on empty tabs. Who owns everything may find a tab empty.
            EXPECT_TRUE(ownsAll || products.size() >= 2) << "tab " << static_cast<int>(tab);
            for (ProductPlacement* product : products) {
                SCOPED_TRACE(product->name);
                const auto purchase = PurchaseOf(*product);
                // Left out are cards without a purchase and prices that aren't in a virtual
                // currency.
                if (!purchase || !purchase->ActualPrice().IsVirtual())
                    continue;
                std::optional<Meta::BuyResult> refused;
                std::optional<Account::Rewards> bought;
                // The callbacks write to the two locals, so the wait has to end within this turn
                // of the loop. It stops at either outcome, and a refusal is then printed with its
                // reason.
                account.BuyProductPlacement(
                    *purchase, [&](const auto& rewards) { bought = rewards; }, [&](auto result) { refused = result; });
                RunUntil([&] { return bought || refused; });
                ASSERT_TRUE(bought) << testing::PrintToString(refused);
                for (const Meta::KitReward& reward : *bought)
                    EXPECT_FALSE(ownsAll && IsOwnedOnce(reward.type)) << Engine::EnumName(reward.type);
                // An owner of everything must still get something for his money, and by the loop
                // above nothing that one can own only once.
                EXPECT_FALSE(ownsAll && bought->empty());
            }
        }
    }
}

TEST_F(ShopTest, SomeCrateHoldsTheShardsOfEachLookThatCountsThem) {
    const auto isInACrate = [](Meta::KitRewardType type, Meta::ItemRarity rarity) {
        // Searches the lists of items themselves, whatever kit uses them. Type and rarity have to
        // match in the same item.
        return std::ranges::any_of(ItemsListCollection::Instance().GetItems(), [&](const ItemsList* list) {
            return std::ranges::any_of(list->items,
                                       [&](const Item& item) { return item.type == type && item.rarity == rarity; });
        });
    };
    for (const AvatarData* avatar : AvatarsDataCollection::Instance().GetItems())
        if (!account.IsAvatarUnlocked(avatar->AvatarId()))
            EXPECT_TRUE(!avatar->isUnique && isInACrate(Meta::KitRewardType::AvatarShards, avatar->rarity))
                << avatar->name;
    // Skins that need no shards are skipped. For the others a unique skin fails, even if shards of
    // its rarity can be found.
    for (const WeaponSkinData* skin : WeaponSkinsDataCollection::Instance().GetItems())
        if (skin->requiredShards > 0)
            EXPECT_TRUE(!skin->isUnique && isInACrate(Meta::KitRewardType::WeaponSkinShards, skin->rarity))
                << skin->name;
    // A weapon whose class isn't in the display order would have no place in it, so each class in
    // use must be listed.
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetEquippableWeapons())
        EXPECT_THAT(DisplayOrderConfig::Instance().weaponClasses, Contains(weapon->classType)) << weapon->name;
}

TEST_F(ShopTest, TabsFollowOffersAndEvents) {
    EXPECT_THAT(Names(UI::ShopTab::EventKits), Contains("LanternCrate"));
    EXPECT_THAT(Names(UI::ShopTab::Sales), Not(Contains("InstantAd"))); // advertisements are off
    const Kit& kit = Sold<Kit>(dockersCrate);
    const int usual = kit.SalePrice().Value();
    Served().offers = {{.offerId = Data::OfferId(2), .timeout = 60}};
    Tell();
    EXPECT_LT(kit.SalePrice().Value(), usual);
    // One second past the offer's timeout of 60. The same kit then gives its usual price again, as
    // SalePrice() is worked out on each call.
    Advance(61);
    EXPECT_EQ(kit.SalePrice().Value(), usual);
}

TEST_F(ShopTest, OnlyTheFreeTryIsFree) {
    const auto& kit = Sold<GachaKitData>(17);
    ASSERT_TRUE(kit.IsActive());
    EXPECT_GT(kit.TimeLeft(), 0);
    const std::int64_t gold = account.HardCurrency();
    // forFree can be set through a const reference: it is a choice kept on the shared product and
    // not part of its configuration.
    kit.forFree = true;
    Buy(kit);
    EXPECT_EQ(account.GetGachaKit(kit.GachaKitId())->purchasedIds.size(), 1u);
    // The test doesn't clear forFree, yet the next try costs 30: the free one is used up.
    EXPECT_EQ(kit.GetPurchaseData().ActualPrice(), Price(Meta::Currency::Hard, 30));
    // Not an exact comparison, because the kit may itself contain gold; the free try just must not
    // take any.
    EXPECT_GE(account.HardCurrency(), gold);
    Buy(kit);
    EXPECT_EQ(account.GetGachaKit(kit.GachaKitId())->purchasedIds.size(), 2u);
}

TEST_F(ShopTest, ASaleThatIsNotCheaperCrossesNoPriceOut) {
    using enum Meta::Currency;
    const auto crossesOut = [](const Price& sale) {
        return Price::GetSaleInfo({Hard, 60}, sale).showOldPrice;
    };
    EXPECT_TRUE(crossesOut({Hard, 40}));
    // Another currency can't be compared by number, so the old price of 60 is crossed out even
    // beside 4000.
    EXPECT_TRUE(crossesOut({Soft, 4'000}));
    EXPECT_FALSE(crossesOut({Hard, 60}));
    EXPECT_FALSE(crossesOut({Hard, 80}));
}

TEST(GachaKitDataTest, ARepeatedIdIsToldOnce) {
    TestWorld world;
    std::vector<GachaReward> rewards(6);
    // Gives the ids 7, 7, 9, 9, 9, 1. The message has one line for 9 although it comes three
    // times, and none for 1.
    for (int i = 0; i < 6; ++i)
        rewards[i].id = i < 2 ? 7 : i < 5 ? 9 : 1;
    std::string message;
    EXPECT_FALSE(GachaKitData::ValidateUniqueness(rewards, message));
    EXPECT_EQ(message, "Duplicated id #7\nDuplicated id #9\n");
}

TEST_F(ShopTest, TheTreeOfTheVipShopOpensNodeByNode) {
    const VipShopData& shop = VipShopData::CurrentInstance();
    const VipShopTree& tree = shop.VipShopTree();
    ASSERT_TRUE(shop.IsValid());
    // Asks with the balance of the moment, so the result changes both with purchases and with
    // currency.
    const auto open = [&] {
        std::vector<int> ids;
        for (const VipShopTreeNode* node : tree.GetAllAvailableToPurchaseNodes(account.VipCurrency()))
            ids.push_back(node->id);
        return ids;
    };
    EXPECT_THAT(open(), testing::ElementsAre(1));
    Buy(*tree.GetNode(1)); // free
    EXPECT_THAT(open(), IsEmpty());

    // Spending 120 earns 24 diamonds, but they arrive only when the reward is claimed. Until then
    // the nodes after the first stay out of reach.
    Served().vipShops.front().spendingCurrency = 120;
    Tell();
    shop.ClaimVipCurrencyReward({});
    Settle();
    EXPECT_EQ(account.VipCurrency(), 24);
    EXPECT_THAT(open(), testing::ElementsAre(2, 3));
    Buy(*tree.GetNode(3));
    EXPECT_TRUE(account.IsVipShopTreeNodePurchased(shop.VipShopId(), 3));
    // Node 3 cost 20 of the 24.
    EXPECT_EQ(account.VipCurrency(), 4);
    // Not with Buy(), which would press a confirm button as soon as it saw the dialog.
    PurchaseHelper::TryToBuy(*tree.GetNode(5));
    Settle();
    EXPECT_THAT(Dialog(), HasSubstr("more diamonds"));
}

TEST_F(ShopTest, ASquareIsFilledAndPaysForFullRows) {
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    ASSERT_TRUE(square.IsValid());
    const auto& special = Sold<RewardSquareSpecialKitData>(21);
    EXPECT_TRUE(Sold<RewardSquareKitData>(20).Enabled());
    // The status is read when the cell's turn comes, after the purchases before it. Cells that
    // aren't in the default state are passed over, and the special kit has to stay closed at each
    // step.
    for (const auto& cell : square.RewardCells()) {
        EXPECT_FALSE(special.Enabled());
        if (cell.cellStatus == RewardSquareData::CellStatus::Default)
            Buy(square.GetPurchasable(cell, false));
    }
    // Counted from 0 in rows of four, 3, 7 and 11 end the first three rows and 12 to 15 form the
    // last one. Only with these is the square passed and the special kit on sale.
    for (const int id : {3, 7, 11, 12, 13, 14, 15})
        Buy(square.GetPurchasable(square.RewardCells()[static_cast<std::size_t>(id)], false));
    EXPECT_TRUE(square.IsPassed());
    EXPECT_TRUE(special.Enabled());
}

TEST_F(ShopTest, EachRunOfAnEventSellsEverythingAnew) {
    constexpr Data::PPID secondRow(90); // of a pass that lasts for a month
    // Both were bought once; 71 belongs to the event and 90 to something that runs longer, so the
    // two must be reset at different times.
    Served().productPlacements = {{.id = Data::PPID(71), .purchasesCount = 1}, {.id = secondRow, .purchasesCount = 1}};
    Served().totalEventCurrency = 100;
    Tell();
    EXPECT_FALSE(Sold<Kit>(71).Enabled());
    EXPECT_TRUE(Sold<SalePass>(29).CanClaim());
    // Moving the clock doesn't renew the records by itself. The server is made to answer a quest
    // update for the player, and then the client is told.
    const auto wait = [this](int days) {
        server.Advance(days * 86'400);
        server.Answer(*player, Meta::UpdateQuestsRequest());
        Tell();
    };
    wait(7);
    EXPECT_TRUE(Sold<Kit>(71).Enabled());
    EXPECT_FALSE(Sold<SalePass>(29).CanClaim());
    EXPECT_TRUE(account.WasProductPlacementPurchased(secondRow));
    // Together with the first wait this makes 38 days, longer than any month.
    wait(31);
    EXPECT_FALSE(account.WasProductPlacementPurchased(secondRow));
}

TEST_F(ShopTest, ASaleBannerGetsOverAnEntryThatIsNone) {
    auto& banner = Engine::ConfigAsset::Create<SaleBanner>();
    using Placements = std::vector<ProductPlacement*>;
    // The field is reached by its name and is const, hence the cast. The null comes first so that
    // a banner that simply took the first entry would fail here.
    const_cast<Placements&>(Goods::Field<Placements, "_productPlacements">(banner)) = {nullptr,
                                                                                       &Sold<Kit>(dockersCrate)};
    EXPECT_FALSE(banner.Ignore());
    banner.OnClick();
    Settle();
    EXPECT_EQ(Screen(), "ShopScreen");
}

TEST_F(ShopTest, AGiftIsPaidForEachFriendUnlessItIsFree) {
    const auto& gifts = Sold<GoodsSetData>(73);
    ASSERT_TRUE(gifts.Enabled());
    std::vector<std::string> friends;
    for (const char* name : {"one", "two", "three"})
        friends.push_back(server.AddPlayer(name).account.playerId);
    player->friends = friends;
    gifts.TryToBuy(1, {friends[0], friends[1]}); // the free one
    Settle();
    EXPECT_EQ(server.Count<Meta::GiftGoodsRequest>(), 1);
    // Three friends at 10 each make the 30 that the dialog names. The gift before it was free and
    // went out without a question.
    gifts.TryToBuy(2, friends);
    Settle();
    EXPECT_THAT(Dialog(), HasSubstr("30"));
    const std::int64_t gold = account.HardCurrency();
    Click("Body/Confirm");
    Settle();
    EXPECT_EQ(account.HardCurrency(), gold - 30);
}

} // namespace
