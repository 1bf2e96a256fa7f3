/*
 * Feeds deliberately broken records to the content check and looks for the message that names each
 * mistake. Most cases sit in one table: a record is read from a few JSON fields, checked, and its
 * messages are kept beside the words expected among them. The schedule and the season
 * configuration are checked after the table through their shared instances, which are refilled
 * before each check.
 */
#include "abilities/modificators/AbilityModificators.h"
#include "account/Passes.h"
#include "config/model/AbstractEnum.h"
#include "config/model/ContentCheck.h"
#include "content/ReadRecord.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/LevelData.h"
#include "content/buffs/BuffData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/TestWorld.h"
#include "progression/EventData.h"
#include "progression/GameResultConfig.h"
#include "progression/KelmManProfileData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/SeasonConfig.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/passes/RewardPassData.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/ItemsList.h"
#include "shop/RouletteData.h"
#include "shop/VipShopData.h"
#include "shop/offers/Offers.h"
#include "shop/products/Bonuses.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/EventShopData.h"
#include "shop/products/GachaKitData.h"
#include "social/clan/ClanMissionData.h"
#include "social/clan/ClanSaleData.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

// Reads a fresh record of type T from JSON text and returns the messages of the check. Fields that
// the text leaves out keep their defaults, so "{}" checks a record in which nothing was filled in.
template <class T>
std::vector<std::string> MistakesOf(const char* fields) {
    return Data::ContentCheck::Run(Read<T>(fields));
}

TEST(MistakesTest, WhatNobodyCouldReachIsNamed) {
    // Has to stand before the table: the records are read and checked while the table is being
    // built, not in the loop below.
    TestWorld world;
    // Each row holds what the check said and a part of the message it must contain. One record may
    // have several mistakes, so the playable hero 99 appears in three rows, each looking for
    // another of them. Numbers are chosen to break one rule: a factor of 0.95 saves a twentieth
    // where more than a tenth is asked, an id of 256 is the first one too large, and quests for
    // days 1 and 3 leave day 2 empty. When a message is reworded, its part here has to change with
    // it.
    const std::pair<std::vector<std::string>, const char*> cases[] = {
        {MistakesOf<QuestsPoolData>(R"({"_quests": [{"softCurrencyRewardValue": 5}]})"), "the quest asks for nothing"},
        {MistakesOf<QuestsPoolData>(R"({"_quests": [{"counters": [{"killModifier": {"streak": true}}]}]})"),
         "no server counts killModifier.streak"},
        {MistakesOf<ClanMissionsPoolData>(R"({"_clanMissions": [{"_id": 1}]})"), "the mission asks for nothing"},
        {MistakesOf<ClanSaleData>(R"({"_duration": 5, "_sales": [{"clanSaleKitId": 1}]})"), "kit 1 isn't one of"},
        {MistakesOf<ClanSaleData>(R"({"_duration": 5, "_milestones": [{"id": 1}], "_sales": [{"clanSaleKitId": 6}]})"),
         "kit 6 needs a bonus"},
        {MistakesOf<BattlePass>(R"({"levels": [{"id": 1}, {"id": 1}]})"), "levels are counted"},
        {MistakesOf<ClanPass>(R"({"extraLevelCycle": [{"id": 4}]})"), "levels are counted"},
        {MistakesOf<LeaderboardCompetitionData>(
             R"({"rewards": {"milestones": [{"reward": {"threshold": 9}}, {"reward": {"threshold": 5}}]}})"),
         "ascending points"},
        {MistakesOf<WeaponGeometryData>("{}"), "asset is missing"},
        {MistakesOf<HeroData>("{}"), "upgrades must not be empty"},
        {MistakesOf<HeroData>(R"({"uniqueAbilityIds": [1]})"), "IsUniqueHeroAbility"},
        {MistakesOf<HeroData>(R"({"id": 99, "playableType": "Playable"})"), "no outfit"},
        {MistakesOf<HeroData>(R"({"id": 99, "playableType": "Playable"})"),
         "no state for him in its layer \"Bearing\""},
        {MistakesOf<HeroData>(R"({"id": 99, "playableType": "Playable"})"), "no HeroShards"},
        {MistakesOf<HeroData>(R"({"_talentTree": 1, "upgrades": [{}, {}]})"), "need level 3, but he has 2 upgrades"},
        {MistakesOf<OvmListData>(R"({"_ovms": [{"_heroId": 1}, {"_heroId": 1}]})"),
         "Hero 1 stands there more than once"},
        {MistakesOf<KelmManProfileData>(R"({"_firstAbilityId": 40})"), "ability 40 costs 2500"},
        {MistakesOf<AddAbilityModificator>(R"({"_abiltyId": 6})"), "ability 6 has to be pressed"},
        {MistakesOf<AbilityData>(R"({"asset": "templates/abilities/FlashGrenade", "upgrades": [{"id": 1, "levels": [
             {"modificators": [{"type": "StackCooldownMult", "mult": 0.95}]}]}]})"),
         "must save more than a tenth"},
        {MistakesOf<GameResultConfig>("{}"), "rouletteId is missing"},
        {MistakesOf<RouletteData>(R"({"roulettes": [{}], "premiumRoulettes": [{}, {}]})"), "more circles turn"},
        {MistakesOf<ItemsList>(R"({"resultCount": 2147483647})"), "nobody gets more than"},
        {MistakesOf<PiggyBankData>(R"({"_capacity": 65536})"), "it is never full"},
        {MistakesOf<LevelData>(R"({"_maxPlayersCount": 40})"), "for 10 players, not for 40"},
        {MistakesOf<LevelData>(R"({"id": 256})"), "its id must be less than 256"},
        {MistakesOf<BattleRoyaleData>(R"({"lootBoxesCount": 5000})"), "no island has places"},
        {MistakesOf<AvatarsDataCollection>("{}"), "everybody needs an avatar"},
        {MistakesOf<RewardPassKit>("{}"), "_rewardPassDataId is missing"},
        {MistakesOf<Offer>(R"({"minPlayerLevel": 9, "maxPlayerLevel": 5})"),
         "minPlayerLevel is more than maxPlayerLevel"},
        {MistakesOf<GachaKitData>(R"({"rewards": [{"id": 1}, {"id": 1}]})"), "rewards[1] has the id of another one"},
        {MistakesOf<GachaKitData>(R"({"rewards": [{"id": 1, "_baseReward": {"rewardListId": 17}, "nameLocalizationKey":
             "gacha_cash"}]})"),
         "gives 900"},
        {MistakesOf<EventData>(R"({"_eventScreenTemplate": "templates/screens/event/LanternNight",
             "_questPoolContainers": [{"_questsPoolId": 3101, "_dayOfAccess": 1}]})"),
         "a pool of quests without a day"},
        {MistakesOf<EventData>(R"({"_questsPoolIds": [3100, 3101, 3103], "_questPoolContainers": [
             {"_questsPoolId": 3101, "_dayOfAccess": 1}, {"_questsPoolId": 3103, "_dayOfAccess": 3}]})"),
         "no quests for its day 2"},
        {MistakesOf<RewardPopupData>(R"({"_kitToBuy": 2})"), "there is no KitId 2"}, // but shards of that number
        {MistakesOf<EventCurrencySaleData>(R"({"productPlacementIds": [0]})"), "productPlacementIds[0] names nothing"},
        {MistakesOf<RewardPassData>(
             R"({"levels": [{"id": 1}], "rows": [{"id": 3, "_levelRewards": [{"levelId": 2}]}]})"),
         "row 3 has rewards for levels that the pass lacks"},
        {MistakesOf<VipShopData>(R"({"id": 5, "_vipShopTree": {"_dependencyType": 1, "_nodes": [{"id": 2}]}})"),
         "node 2 must name this shop"},
        {MistakesOf<PlayerProgressionConfig>(
             R"({"divisionSets": [{"name": "First", "upperRatingLevel": 9}, {"name": "Next", "lowerRatingLevel": 8}]})"),
         "Next must begin at 9"},
        {MistakesOf<BuffData>(R"({"modificationType": "PeriodicAbsoluteAdd", "period": 0})"), "never has its effect"},
        {MistakesOf<HeroSkinData>("{}"), "no hero can wear it"},
        {MistakesOf<HeroSkinData>(R"({"specialAnimationName": "Somersault"})"), "no pose \"Somersault\""},
        {MistakesOf<AbilityData>(
             R"({"upgrades": [{"id": 1, "levels": [{"modificators": [{"type": "CooldownMult"}]}]}]})"),
         "needs how much"},
        {MistakesOf<TalentTreeData>(
             R"({"_nodes": [{"_ownNode": {"_talents": [{"_descriptionKey": "talent_ballast_description"}]}}]})"),
         "Nothing to fill in for"},
        {MistakesOf<Data::WeaponClassFilterEnum>(R"({"elements": [[1, "Light"]]})"), "Light has no weapon classes"},
        {MistakesOf<KelmManProfileData>(R"({"_primaryWeaponId": 50, "_secondaryWeaponId": 1})"), "its own place"},
    };
    // Contains lets other messages stand beside the expected one. The bare records depend on that,
    // as a test for the exact list would break with every new rule. A failure prints the messages
    // found and the words missed, but not the JSON, so the wording has to be enough to find the
    // row.
    for (const auto& [found, mistake] : cases)
        EXPECT_THAT(found, testing::Contains(testing::HasSubstr(mistake)));

    // Two ways never to begin: a date range (filter 1) that ends at 5 before it starts at 9, and
    // an entry that waits (filter 128) for a followee 999 that isn't in the schedule. Both have
    // the id 7, which the message must name.
    for (const char* entry : {R"("_enabledFilters": 1, "_startTimestamp": 9, "_endTimestamp": 5)",
                              R"("_enabledFilters": 128, "_followee": 999)"}) {
        // The joined text is a temporary that lives until the end of this statement, so its
        // c_str() is good for the call and must not be kept for later.
        ReadInto(ScheduleConfig::Instance(), ("{\"schedule\": [{\"id\": 7, " + std::string(entry) + "}]}").c_str());
        EXPECT_THAT(Data::ContentCheck::Run(ScheduleConfig::Instance()),
                    testing::Contains(testing::HasSubstr("entry 7 never begins")));
    }
    // The weekly window goes from hour 0 on Monday to hour 24 on Sunday and so leaves no gap in
    // the week. 22 March 2027 is a Monday too, so at no moment of its range has Easter begun later
    // than the window of that week. Move the range to start in the middle of a week and this no
    // longer holds. The hour comes first in the short form of a weekly time, then the day.
    ReadInto(ScheduleConfig::Instance(), R"({"schedule": [
        {"id": 1, "schedulable": "resources/DataCollections/EventDataCollection#Lantern Night",
         "_enabledFilters": "WeeklyCycle", "_weeklyCycleStart": [0, "Monday"], "_weeklyCycleEnd": [24, "Sunday"]},
        {"id": 2, "schedulable": "resources/DataCollections/EventDataCollection#Easter",
         "_enabledFilters": "DateRange", "_startTimestamp": "2027-03-22", "_endTimestamp": "2027-04-05"}]})");
    // The message has to name both events, the hidden one and the one that hides it, since either
    // entry could be changed to mend the plan.
    EXPECT_THAT(Data::ContentCheck::Run(ScheduleConfig::Instance()),
                testing::Contains(testing::HasSubstr("nobody sees \"Easter\", as \"Lantern Night\"")));
    // Ratings 9 and 5 go down. GetRewardsCount doesn't look past the first rating out of reach, so
    // a player with 7 would get nothing although 5 is reached; hence the order is checked in
    // content.
    ReadInto(SeasonConfig::Instance(), R"({"endOfSeasonRewards": [{"requiredRating": 9}, {"requiredRating": 5}]})");
    EXPECT_THAT(Data::ContentCheck::Run(SeasonConfig::Instance()),
                testing::Contains(testing::HasSubstr("ascending rating")));
}

} // namespace
