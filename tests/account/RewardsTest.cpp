/*
 * Checks how rewards, passes, offers and quests behave for a given account, and in which form
 * their records are exported or put into patches. Several tests edit shipped records or singletons
 * in place and then query them, which works because the answers are computed from the current
 * state at each call. The offer and quest tests hand the account a snapshot through Init. The
 * patch tests compare whole byte strings, so a change in the order or the width of a field fails
 * them.
 */
#include "abilities/modificators/RouletteChanceIncrementModificator.h"
#include "account/Account.h"
#include "account/KitReward.h"
#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/PatchAdvice.h"
#include "content/ReadRecord.h"
#include "content/heroes/HeroData.h"
#include "engine/TestWorld.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/quests/QuestsPoolData.h"
#include "shop/offers/Offers.h"
#include "shop/products/Kits.h"
#include "shop/products/PassProducts.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace {

constexpr bool None = false; // for a reference to an object

// The shipped list 39 has shards of hero 3 alone.
TEST(RewardsTest, AnotherRewardComesWhenTheFirstIsUseless) {
    TestWorld world;
    // The pairs are a list and a template. The levels differ in one point each: a plain
    // alternative, one that is hidden on the client, one whose template is 0, and a first reward
    // that is never useless.
    const auto& pass = Read<BattlePass>(R"({"levels": [
        {"basicReward": {"_baseReward": [39, 1], "_alternativeReward": [1, 1], "customAlternativeDescriptionKey": "b"}},
        {"basicReward": {"_baseReward": [39, 1], "_alternativeReward": [1, 1], "_hideAlternativeRewardOnClient": true}},
        {"basicReward": {"_baseReward": [39, 1], "_alternativeReward": [1, 0]}},
        {"basicReward": {"_baseReward": [1, 1], "_alternativeReward": [39, 1]}}]})");
    // Asks again at each call, since the list of a reward depends on the hero's level at that
    // moment.
    const auto lists = [&] {
        std::vector<int> ids;
        for (const BattlePass::Level& level : pass.levels)
            ids.push_back(level.basicReward.RewardListId().Value());
        return ids;
    };
    EXPECT_THAT(lists(), ElementsAre(39, 39, 39, 1));
    const HeroData& hero = *HeroIdExtensions::GetData(Data::HeroId(3));
    // A hero with all upgrades has no more use for shards, which makes list 39 useless.
    Account::Instance().GetHero(hero.HeroId()).level = static_cast<int>(hero.upgrades.size());
    // Only the first level switches. The second keeps 39 because its alternative is hidden, the
    // third because an alternative with template 0 doesn't count, and the last one was useful from
    // the start.
    EXPECT_THAT(lists(), ElementsAre(1, 39, 39, 1));
    EXPECT_EQ(pass.levels[0].basicReward.CurrentCustomDescriptionKey(), "b");
}

TEST(RewardsTest, PatchesCarryPassesAndTheRatingRoad) {
    TestWorld world;
    const PatchAdvice advice;
    // Builds the bytes of one reward. List and template are written twice in a row, and the
    // parameters are the parts in which the expected rewards differ; everything else keeps its
    // default.
    const auto reward = [](int list, int templateId, const char* name, bool special) {
        const std::string text = Bytes("", false, 0, None);
        return Bytes(list, templateId, None, list, templateId, None, 0, 0, None, false, false, 1, false, "", "") +
               Bytes(false, false, false, None, None, name, "") + text + text + Bytes(special, "");
    };
    // Most of the values are distinct, so two swapped fields would show. The level has no basic
    // reward in the JSON, yet a default one is written before the elite reward.
    EXPECT_EQ(PatchOf<BattlePass>(R"({"id": 9, "battlePassIdForUI": 8, "levels": [{"id": 7, "requiredProgressDelta": 6,
                  "buyProgressPrice": {"type": "Soft", "_value": 5}, "eliteReward": {"_baseReward": [3, 4],
                  "nameLocalizationKey": "a", "specialReward": true}}]})"),
              Bytes(9, false, 8, None, None, std::uint8_t{0}, 1, 7, 6, false, std::uint8_t{1}, 0, 5) +
                  reward(0, 0, "", false) + reward(3, 4, "a", true) + Bytes(0));
    // The reward type and the screen are given by name but travel as numbers; the caption is the
    // only text in the result.
    EXPECT_EQ(PatchOf<RatingProgressionConfig>(R"({"dummyItemsListId": 2, "rewardsLine": [{"requiredRating": 3,
                  "rewardType": "UnlockScreen", "kitItemListId": 4, "weaponGrade": 5, "abilityId": 6, "levelId": 7,
                  "unlockableScreen": "Clan", "kitTemplateId": 8, "hasCustomData": true,
                  "customCaptionLocalization": "a", "isRecommendation": true}]})"),
              Bytes(2, 1, 3, 8, 4, 5, 6, 7, 1, 8, true, "a", None, None, 0, 0, 500));
    // An empty level still produces an entry with two default rewards. Unlike in the battle pass
    // above, no bytes of a price stand before them.
    EXPECT_EQ(PatchOf<ClanPass>(R"({"id": 9, "levels": [{}]})"),
              Bytes(9, false, 0, None, None, std::uint8_t{0}, 1, 0, 0, false) + reward(0, 0, "", false) +
                  reward(0, 0, "", false) + Bytes(0));
}

TEST(RewardsTest, PassesSellLevelsAndExportWithTheirProducts) {
    TestWorld world;
    BattlePass& pass = *BattlePassIdExtensions::GetData(Data::BattlePassId(1));
    EXPECT_EQ(pass.BuyableLevels(), 5);
    // Index 1 holds the level with id 2, which is the id asked for below.
    pass.levels[1].buyProgressPrice = Price(Meta::Currency::Hard, 50);
    ASSERT_TRUE(pass.GetPurchasableProgress(2));
    EXPECT_EQ(pass.GetPurchasableProgress(2)->purchaseData.basePrice, Price(Meta::Currency::Hard, 50));
    // MatchesRegex has to match the whole text, so the pattern allows for anything around the
    // number.
    EXPECT_THAT(pass.GetPurchasableProgress(2)->priceString, testing::MatchesRegex("Buy this level\n.*50.*"));
    // Cuts the pass down to one default level to keep the expected export short. That level has no
    // price, so no level can be bought any more.
    pass.levels.resize(1);
    pass.levels.front() = {};
    EXPECT_EQ(pass.BuyableLevels(), 0);
    pass.extraLevelCycle.clear();
    EXPECT_EQ(pass.ExportData().ToText(),
              R"({"id":1,"seq_id":1,"product_placement_id":3,"premium_price":{"type":"hard","value":400},)"
              R"("upgraded_premium_price":{"type":"hard","value":450},"objective_type":"kill","levels":[{"id":1,)"
              R"("required_progress_delta":0,"reward":{"type":"fixed_reward","item_list_pair":{"item_list_id":0,)"
              R"("alternative_item_list_id":0}},"premium_reward":{"type":"fixed_reward","item_list_pair":)"
              R"({"item_list_id":0,"alternative_item_list_id":0}}}],"extra_level_cycle":[],"points_product_id":4})");
    // The export holds the increase and not the factor: 1.125 becomes 0.125, which is written with
    // two decimals as 0.12.
    EXPECT_EQ(
        Read<RouletteChanceIncrementModificator>(R"({"_rouletteType": "RARE", "_mult": 1.125})").ExportData().ToText(),
        R"({"type":"roulette_chance_increment_modificator","roulette_index":2,"multiplicator":0.12})");
}

TEST(RewardsTest, TheRatingRoadKnowsWhereAPlayerStands) {
    TestWorld world;
    RatingProgressionConfig& road = RatingProgressionConfig::Instance();
    // A short road with simple numbers takes the place of the shipped one. The voice chat stands
    // between two item lists, so that a search for claimable rewards has something to skip.
    road.rewardsLine = {{.requiredRating = 50, .rewardType = RatingRewardType::ItemsList},
                        {.requiredRating = 100, .rewardType = RatingRewardType::UnlockVoiceChat},
                        {.requiredRating = 300, .rewardType = RatingRewardType::ItemsList}};
    // A reward counts as reached at exactly its rating: 99 gives index 0 and 100 gives index 1.
    // Below the first reward the index is -1, and no next reward is reported although one lies
    // ahead. Behind the last there is none either.
    for (const auto& [rating, index, hasNext] :
         {std::tuple(10, -1, false), std::tuple(99, 0, true), std::tuple(100, 1, true), std::tuple(5000, 2, false)}) {
        EXPECT_EQ(road.GetRewardDataByRating(rating).index, index);
        EXPECT_EQ(road.GetRewardDataByRating(rating).next != nullptr, hasNext);
    }
    // From index 0 the search passes over the voice chat at 1, which is unlocked and not claimed.
    // From the last index it finds nothing and gives -1.
    EXPECT_EQ(road.GetNextClaimableRewardInd(0), 2);
    EXPECT_EQ(road.GetNextClaimableRewardInd(2), -1);
    EXPECT_EQ(road.RatingForVoiceChat(), 100);
}

TEST(RewardsTest, OffersChangeWhatTheySellUntilTheyEnd) {
    TestWorld world;
    Account& account = Account::Instance();
    auto& modifier = Read<KitModifier>(R"({"id": 90, "_overridePriority": true, "_priority": -5,
                                           "_overrideSalePrice": true, "_salePrice": {"type": "Hard", "_value": 9}})");
    // Kits find their modifier by id in this collection, so the cache is reset to make id 90
    // known.
    ProductPlacementModifierCollection::Instance().elements.push_back(&modifier);
    ProductPlacementModifierCollection::Instance().ResetCache();
    // Only the first binding gets the modifier, so the kit's changed values depend on the shorter
    // of the two offers.
    OfferIdExtensions::GetData(Data::OfferId(1))->bindings[0].modifierId = 90;
    const Kit& kit = *KitIdExtensions::GetData(Data::KitId(1));
    // Read before the snapshot arrives, while no offer changes the kit.
    const int usualPriority = kit.Priority();

    Meta::Account snapshot;
    snapshot.playerId = "mara";
    // Of the two bindings, 6 means the first and 7 the second.
    snapshot.offers = {{Data::OfferId(1), 6, 60}, {Data::OfferId(1), 7, 90}, {Data::OfferId(99), 0, 60}};
    account.Init(snapshot, false);
    EXPECT_EQ(kit.Priority(), -5);
    EXPECT_EQ(kit.SalePrice().Value(), 9);
    EXPECT_TRUE(account.GetOffer(Data::PPID(2)));
    EXPECT_FALSE(account.CheckOffersExpiration());

    // The first offer lasts 60 seconds and the second 90, so after 61 just the first is over.
    world.Step(61);
    // The usual priority is back before the test calls CheckOffersExpiration, so the kit doesn't
    // depend on that call.
    EXPECT_EQ(kit.Priority(), usualPriority);
    EXPECT_TRUE(account.CheckOffersExpiration());
    EXPECT_FALSE(account.GetOffer(Data::PPID(1)));
    EXPECT_TRUE(account.GetOffer(Data::PPID(2)));
}

// Pool 1 has the quests 101 to 103, pool 2 has 201.
TEST(RewardsTest, QuestsAreListedByTheirPools) {
    TestWorld world;
    Account& account = Account::Instance();
    Meta::Account snapshot;
    snapshot.playerId = "mara";
    // The snapshot names 102 before 101 on purpose, since the list keeps this order. No quest has
    // the id 999, so it is dropped.
    snapshot.quests = {{.id = 102}, {.id = 101, .ready = true}, {.id = 201}, {.id = 999}};
    // Pool 2 now has the type that is asked for below, so its quest 201 is missing from the list
    // because of the feature and not of the type.
    ReadInto(*QuestsPoolIdExtensions::GetData(Data::QuestsPoolId(2)),
             R"({"_type": "Common", "_feature": "BattleRoyale"})");
    account.Init(snapshot, false);
    const auto listed = [&] {
        std::vector<int> ids;
        for (const QuestData* quest : account.GetQuestsByType(QuestType::Common, true))
            ids.push_back(quest->id);
        return ids;
    };
    EXPECT_THAT(listed(), ElementsAre(102, 101));
    ReadInto(*QuestsPoolIdExtensions::GetData(Data::QuestsPoolId(1)), R"({"_showOnlyFirstActiveQuest": true})");
    // With the new flag one quest of the pool remains. It is 101, although the snapshot names 102
    // first.
    EXPECT_THAT(listed(), ElementsAre(101));
    EXPECT_TRUE(account.HasReadyQuests(QuestType::Common));
    EXPECT_FALSE(account.HasReadyQuests(QuestType::Weekly));
}

TEST(RewardsTest, WhatWasGivenHasItsAmountAndRarity) {
    TestWorld world;
    using enum Meta::KitRewardType;
    // The three amounts differ, so the converted value tells which field it was taken from.
    Meta::KitReward source;
    source.amount = 1;
    source.shards = 2;
    source.heroShards = 3;
    source.rarity = Meta::ItemRarity::Epic;
    // Skin shards use shards, hero shards use heroShards, and the other two types use amount. The
    // source is epic throughout, but hero shards and soft currency come out as common, so their
    // rarity isn't taken from it.
    const struct {
        Meta::KitRewardType type;
        int value;
        Meta::ItemRarity rarity;
    } cases[] = {{WeaponSkinShards, 2, Meta::ItemRarity::Epic},
                 {HeroShards, 3, Meta::ItemRarity::Common},
                 {Intels, 1, Meta::ItemRarity::Epic},
                 {SoftCurrency, 1, Meta::ItemRarity::Common}};
    for (const auto& [type, value, rarity] : cases) {
        source.type = type;
        const KitReward reward = KitRewardExtensions::Convert({source}).at(0);
        EXPECT_EQ(reward.value, value);
        EXPECT_EQ(reward.Rarity(), rarity);
    }
}

} // namespace
