/*
 * Holds the shop's configuration against what the server is to receive and what the content checks
 * should report. The export tests compare whole JSON texts or single keys, so in the texts the
 * order of keys, the nulls and the form of numbers matter as much as the values. Apart from the
 * first test, records are read from short JSON literals in the spelling of the configuration, and
 * come out in the server's spelling. The last test counts the problems found in small broken
 * records, some of which refer to entries of the collections that come with a TestWorld.
 */
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/ReadRecord.h"
#include "engine/TestWorld.h"
#include "engine/json/FieldsJson.h"
#include "shop/ItemsList.h"
#include "shop/VipShopData.h"
#include "shop/offers/Offers.h"
#include "shop/products/Bonuses.h"
#include "shop/products/EventShopData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/KitSet.h"
#include "shop/products/RewardSquareData.h"

#include <gtest/gtest.h>

using namespace Game;
using Engine::Json;

namespace {

// The rows of the configuration that the server has by that name.
std::string Copied(std::string_view part, std::size_t row) {
    // Built by the first call and kept for the later ones, since a whole copy is made for each row
    // otherwise. The TestWorld is gone once the lambda returns, so the Json must not refer to
    // anything in it.
    static const Json all = [] {
        TestWorld world;
        return Data::ServerCopy::Make();
    }();
    return all[part][row].ToText();
}

TEST(ServerCopyTest, HasWhatTheShopSells) {
    EXPECT_EQ(Copied("kits", 0), R"({"id":1,"enabled":true,"items_list_id":1,"base_price":{"type":"hard","value":20},)"
                                 R"("sale_price":{"type":"none"},"max_redundancy":0.0,"purchases_limit":0,)"
                                 R"("sale_pass_id":0})");
    EXPECT_EQ(Copied("subscriptions", 1), R"({"id":"quellbrim.clubpass.monthly","usd_price":499,)"
                                          R"("product_placement_id":22})");
    EXPECT_EQ(Copied("bonuses", 0), R"({"id":75,"kit_count_threshold":2,"item_list_id":63,)"
                                    R"("required_kit_ids":[70,71,72]})");
    EXPECT_EQ(Copied("custom_kits", 0), R"({"id":14,"enabled":true,"hero_rarity":null,"weapon_type":"primary_weapon",)"
                                        R"("weapon_grade":1,"weapon_is_premium":false,)"
                                        R"("weapon_skin_pools":["rare","uncommon"],"avatar_pools":[[3],"rare"],)"
                                        R"("additional_rewards_list_id":62,"base_price":{"type":"hard","value":240},)"
                                        R"("sale_price":{"type":"hard","value":160},"purchases_limit":0})");
    // The nulls belong to the expected text: "enabled" and the amounts keep their keys, and only
    // the sale prices have values.
    EXPECT_EQ(
        Copied("hero_shards_modifiers", 0),
        R"({"id":5,"enabled":null,"sets":[{"amount":null,"sale_price":{"type":"soft","value":400}},)"
        R"({"amount":null,"sale_price":{"type":"soft","value":1000}},{"amount":null,"sale_price":{"type":"hard","value":50}}]})");
}

TEST(ServerCopyTest, OffersLeaveOutTheLimitsThatTheyDontHave) {
    TestWorld world;
    // Without "isTimeLimited" the lifetime of 60 goes out, while maxEventCurrency becomes null
    // although 9 is given. No buyer groups are named here, and the export lists three.
    const Json open = Read<Offer>(R"({"id": 5, "lifetime": 60, "maxEventCurrency": 9})").ExportData();
    EXPECT_EQ(open["buyer_group_ids"].Size(), 3u) << "for all";
    EXPECT_EQ(open["lifetime"].AsInt(), 60);
    EXPECT_TRUE(open["max_event_currency"].IsNull());
    // Here the end at 7 takes the place of the lifetime, which is null although 60 is still in the
    // record. A group that is named is exported alone.
    const Json timed = Read<Offer>(R"({"id": 5, "lifetime": 60, "isTimeLimited": true, "limitEndTimestamp": 7,
                                       "buyerGroupIds": [2]})")
                           .ExportData();
    EXPECT_EQ(timed["buyer_group_ids"].ToText(), "[2]");
    EXPECT_TRUE(timed["lifetime"].IsNull());
    EXPECT_EQ(timed["limit_end_timestamp"].AsInt(), 7);
}

TEST(ServerCopyTest, ConditionsSayWhatTheirTypeLooksAt) {
    const auto text = [](const char* condition) {
        OfferCondition read;
        Engine::FromJson(Json::Parse(condition), read);
        return read.ExportData().ToText();
    };
    // The count of 3 is dropped, as a rating is judged by its two bounds; the next condition keeps
    // its count.
    EXPECT_EQ(text(R"({"type": "Rating", "minRating": 1, "maxRating": 5, "count": 3})"),
              R"({"type":"rating","min_rating":1,"max_rating":5})");
    EXPECT_EQ(text(R"({"type": "TotalHeroShardsCount", "rarity": "Rare", "count": 3, "operation": "<"})"),
              R"({"type":"total_hero_shards_count","rarity":"rare","count":3,"operation":"lt"})");
    // Premium isn't mentioned and goes out as false. The weapon type is sent as a name but the
    // damage type as a number.
    EXPECT_EQ(text(R"({"type": "WeaponGradeMatch", "weaponGrade": 2, "weaponType": "Primary", "damageType": "SMG"})"),
              R"({"type":"weapon_grade_match","grade":2,"is_premium":false,"weapon_type":"primary","damage_type":16})");
    // The lambda reads and exports, so the unknown operation may be turned down in either step.
    EXPECT_ANY_THROW(text(R"({"type": "ModulesCount", "operation": "!"})"));
}

TEST(ServerCopyTest, RewardsAreNamedAsTheServerKnowsThem) {
    const auto text = [](const char* item) {
        Item read;
        Engine::FromJson(Json::Parse(item), read);
        return read.ExportData().ToText();
    };
    EXPECT_EQ(text(R"({"type": "Intels", "weight": 1, "rarity": "Epic", "minValue": 2, "maxValue": 3})"),
              R"({"type":"module_schemes","weight":1.0,"rarity":"epic","min_value":2,"max_value":3})");
    // A hat has no amount: minValue is left out, and the weight that nobody gave is written as
    // 0.0.
    EXPECT_EQ(text(R"({"type": "Hat", "hatId": 2, "minValue": 2})"), R"({"type":"hat","weight":0.0,"hat_id":2})");
}

TEST(ShopChecksTest, SayWhatIsWrong) {
    TestWorld world;
    const auto problems = [](const Engine::ConfigAsset& record) {
        std::vector<std::string> found = Data::ContentCheck::Run(record);
        // The records here hold only what a case is about.
        std::erase_if(found, [](const std::string& text) {
            // Problems are told apart by how their text ends, so rewording a message can change
            // the counts expected below.
            return text.ends_with("is missing") || text.ends_with("be empty") || text.ends_with("more than 0");
        });
        return found.size();
    };
    EXPECT_EQ(problems(Read<ItemsList>(R"({"items": [{"type": "Weapon"}, {"type": "Hat"}, {"type": "Module"}]})")), 3u);
    // The first item has no amount, and the second has a range that runs from 5 down to 2.
    EXPECT_EQ(problems(Read<ItemsList>(R"({"items": [{"type": "SoftCurrency"},
                                                     {"type": "Intels", "minValue": 5, "maxValue": 2}]})")),
              2u);
    EXPECT_EQ(problems(Read<ItemsList>(R"({"items": [{"type": "Weapon", "weaponId": 7}]})")), 1u) << "everybody has it";
    EXPECT_EQ(problems(Read<ItemsList>(R"({"id": 12, "items": [{"type": "ItemsList", "itemsList": 59}]})")), 1u)
        << "which holds this one";
    EXPECT_EQ(problems(Read<RewardSquareData>(R"({"_rewardCells": [
                  {"basePrice": {"type": "Soft"}, "_rewards": [{"_baseReward": [54, 15]}], "dependencyIds": [7]}]})")),
              1u)
        << "nobody gets there";
    EXPECT_EQ(problems(Read<Kit>(R"({"_basePrice": {"type": "Hard", "_value": -5}})")), 1u);
    // Five for 301 cost one more than five times the single price, 5 * 60 = 300.
    EXPECT_EQ(problems(Read<KitSet>(R"({"_sets": [{"quantity": 1, "basePrice": {"type": "Hard", "_value": 60}},
                                                  {"quantity": 5, "basePrice": {"type": "Hard", "_value": 301}}]})")),
              1u);
    EXPECT_EQ(problems(Read<RewardPopupData>(R"({"_kitToBuy": 1, "_rewards": [
                  {"class": "Game::Reward", "_baseReward": {"rewardListId": 19, "templateId": 6}}]})")),
              1u);
    EXPECT_EQ(problems(Read<Offer>(R"({"offersContext": ["ShopScreen"], "bindings": [{"type": "HeroShards"}]})")), 1u);
    EXPECT_EQ(problems(Read<Offer>(R"({"offersContext": ["ShopScreen"],
                                       "bindings": [{"type": "Kit", "kitId": 11, "modifierId": 5}]})")),
              1u)
        << "a modifier for shards";
    const Offer& shards = Read<Offer>(R"({"offersContext": ["ShopScreen"],
                                          "bindings": [{"type": "HeroShards", "heroId": 3, "modifierId": 5}]})");
    // The counterpart of the two offers above: the binding names its hero, and the modifier
    // belongs to shards.
    EXPECT_EQ(problems(shards), 0u);
    // Changes the shared modifier 5 and not the offer. The same offer then has a problem, so a
    // check has to look up the modifier each time it runs.
    ReadInto(*ProductPlacementModifierCollection::Instance().GetItem<ShardsModifier>(5),
             R"({"_sets": [{"_overrideQuantity": true, "_quantity": 6}]})");
    EXPECT_EQ(problems(shards), 1u) << "what is crossed out is the price of five";
    EXPECT_EQ(problems(Read<RewardSquareData>(R"({"_rewardCells": [
                  {"basePrice": {"type": "Soft"}, "_rewards": [{"_baseReward": [39, 8]}]},
                  {"basePrice": {"type": "Soft"}, "_id": 1,
                   "_rewards": [{"_baseReward": [39, 8]}, {"_baseReward": [64, 15], "_id": 1}]}]})")),
              1u)
        << "shards for Bolt, of whom somebody needs no more";
    EXPECT_EQ(problems(Read<Offer>(R"({"triggers": [{"type": "Rating", "minRating": 5, "maxRating": 4}]})")), 2u);
    // Two nodes alike in id and kit make one problem together, not one each.
    EXPECT_EQ(
        problems(Read<VipShopData>(R"({"_vipShopTree": {"_nodes": [{"id": 1, "kitId": 1}, {"id": 1, "kitId": 1}]}})")),
        1u);
    EXPECT_EQ(problems(Read<EventShopData>(R"({"_subviewData": {"_imageReference": "ui/Goods"}})")), 1u)
        << "which picture";
}

} // namespace
