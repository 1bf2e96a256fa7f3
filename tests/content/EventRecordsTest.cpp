/*
 * Checks what event, cosmetic and battle records make of their JSON: the bytes of a patch, the
 * text of an export, lookups and the messages about mistakes. Short JSON goes through PatchOf or
 * Read and the result is compared with literals, so a moved field or a reworded message fails
 * here. Other checks use the shipped collections and the account, which are reached through
 * singletons, so each test builds its TestWorld before it touches them.
 */
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/PatchAdvice.h"
#include "content/ReadRecord.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/battle/PatchData.h"
#include "content/battle/ZombieModeData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/events/BattleCollectibleItemData.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "content/events/GameplayEventHatKillConfirmData.h"
#include "content/events/ZombieData.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/loot/LootData.h"
#include "engine/TestWorld.h"
#include "progression/EventData.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

// Serves two tests. Id 1 is used on both days, 0 is no valid id, and nextId 3 is already taken by
// a combo, so giving out new ids has something to mend and something to skip.
const char* const danceEvent = R"({"id": 2, "nextId": 3, "_timeToDanceUncommonMs": 1, "_timeToDanceRareMs": 2,
    "_timeToDanceEpicMs": 3, "_days": [
        {"combos": [{"id": 1, "taunts": [{"taunt": 4}, {"taunt": 5, "isHidden": true}], "reward": 7}]},
        {"saleRewardIds": [6], "combos": [{"id": 1}, {"id": 3}, {"id": 0}]}]})";

// Patches are compared as hex, two digits a byte. Numbers have the lowest byte first, so 3 is
// 03000000 and the float 1.5 (0x3FC00000) is 0000C03F; a flag is one byte. Fields carry no names,
// so only their place tells what they are.
TEST(EventRecordsTest, PatchesCarryTheFieldsInTheirOrder) {
    TestWorld world;
    const PatchAdvice advice;
    // Id, flag; then the record's own fields.
    EXPECT_EQ(PatchOf<GameplayEventNewYear2022Data>(R"({"id": 1, "isAuxiliary": true})"), "01000000"
                                                                                          "01"
                                                                                          "00000000");
    // After the three times comes the number of days, 02000000. A list is its count and then its
    // items: day 0 has no sale rewards and one combo, which has id 1 and two taunts. A taunt puts
    // isHidden before its id, 00 04000000 and 01 05000000, though the JSON has them the other way
    // round, and the reward 7 closes the combo. Day 1 has one sale reward, 6, and three combos
    // whose missing taunts and rewards are zeros.
    EXPECT_EQ(PatchOf<GameplayEventDanceFloorData>(danceEvent), "02000000"
                                                                "00"
                                                                "00000000"
                                                                "03000000"
                                                                "01000000"
                                                                "02000000"
                                                                "03000000"
                                                                "02000000"
                                                                "00000000"
                                                                "01000000"
                                                                "01000000"
                                                                "02000000"
                                                                "00"
                                                                "04000000"
                                                                "01"
                                                                "05000000"
                                                                "07000000"
                                                                "01000000"
                                                                "06000000"
                                                                "03000000"
                                                                "01000000"
                                                                "00000000"
                                                                "00000000"
                                                                "03000000"
                                                                "00000000"
                                                                "00000000"
                                                                "00000000"
                                                                "00000000"
                                                                "00000000"
                                                                "00"
                                                                "00");
    // Settings that the JSON leaves out still take up their bytes as zeros, so what follows keeps
    // its place. The hat is the count 1, then 5, 01 and 1.5; the bots' entry is the count 1, then
    // 5, 2 and 3.
    EXPECT_EQ(PatchOf<GameplayEventHatKillConfirmData>(R"({"id": 3,
                  "_floatingTextSettings": {"_displayFloatingText": true, "_floatingTextSize": 9},
                  "_eventHatsConfig": [{"_hatId": 5, "_isPremium": true, "_pickupScoreMultiplier": 1.5}],
                  "_botHatsDistributionData": [{"_hatId": 5, "_maxBotsAmount": 2, "_weight": 3}]})"),
              "03000000"
              "00"
              "00000000"
              "01"
              "09000000"
              "00"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "01000000"
              "05000000"
              "01"
              "0000C03F"
              "00"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "00000000"
              "01000000"
              "05000000"
              "02000000"
              "03000000");
    // Defaults are written too and need not be zero: the eight 0000803F are floats of 1.0 that no
    // key here sets.
    EXPECT_EQ(PatchOf<HeroEmotionData>(R"({"id": 4, "_emotionType": "Taunt", "_respawnScreenBackgroundDisplay":
                  "SpeechBubble", "_teamOnly": true, "_rarity": "Rare", "_tauntType": 8,
                  "_staticRenderData": {"_mainAnimationTiming": {"_animationName": "Wave"}},
                  "_basePrice": {"type": "Soft", "_value": 5}})"),
              "04000000"
              "00"
              "02"
              "00"
              "01"
              "01"
              "00"
              "00"
              "02"
              "0000803F"
              "0000803F"
              "0000803F"
              "0000803F"
              "0000803F"
              "0000803F"
              "0000803F"
              "0000803F"
              "08000000"
              "00"
              "00000000"
              "00000000"
              "01"
              "00000000"
              "05000000"
              "00"
              "00000000"
              "00000000");
    // Enums are sent here as numbers in one byte, 06 for Legendary and 02 for Skull, so
    // renumbering them changes what a patch means.
    EXPECT_EQ(PatchOf<AvatarData>(R"({"id": 5, "rarity": "Legendary", "isUnique": true, "requiredShards": 4,
                  "censoredType": "Skull", "frameId": 3, "hideIfLocked": true})"),
              "05000000"
              "00"
              "06"
              "01"
              "04000000"
              "02"
              "00"
              "00"
              "00"
              "03000000"
              "01");
    EXPECT_EQ(PatchOf<AvatarFrameData>(R"({"id": 6, "maxLevel": 2, "maxGrade": 3})"), "06000000"
                                                                                      "00"
                                                                                      "02000000"
                                                                                      "03000000"
                                                                                      "00");
    EXPECT_EQ(PatchOf<BattleCollectibleItemData>(R"({"id": 7, "_deactivationTime": 1.5})"), "07000000"
                                                                                            "00"
                                                                                            "0000C03F"
                                                                                            "00");
    const std::string zombie = PatchOf<ZombieData>(R"({"id": 8, "speed": {"normalPeriod": 1.5}, "poolSize": 2,
                  "_forceKillStat": true})");
    // Only the tail is compared, so the fields written before it do not matter here. 1.5 is
    // normalPeriod, 02000000 the pool size and the last 01 is _forceKillStat.
    const std::string end = "00"
                            "00"
                            "0000C03F"
                            "00000000"
                            "00000000"
                            "00000000"
                            "02000000"
                            "01";
    EXPECT_TRUE(zombie.ends_with(end)) << zombie;
}

TEST(EventRecordsTest, CombosAreFoundByIdAndRewardedOnce) {
    TestWorld world;
    auto& event = Read<GameplayEventDanceFloorData>(danceEvent);
    // Day first, then the place in that day, both from 0. Id 1 occurs twice and the first one
    // wins. An unknown id gives -1 for both, and null from GetCombo, so callers must check before
    // they index.
    EXPECT_EQ(event.GetComboIndexes(1), std::pair(0, 0));
    EXPECT_EQ(event.GetComboIndexes(3), std::pair(1, 1));
    EXPECT_EQ(event.GetComboIndexes(9), std::pair(-1, -1));
    EXPECT_EQ(event.GetCombo(9), nullptr);

    // The event looks into the account at each call, so writing through this reference is enough
    // to change its answer. Combo 1 has two taunts: one done is too few, two are enough, and three
    // must still count.
    auto& progress = Account::Instance().GetGameplayEventDataByDanceComboId(1);
    progress.completedTauntsCount = 1;
    EXPECT_FALSE(event.HasReadyToClaimRewardsInDay(0));
    progress.completedTauntsCount = 2;
    EXPECT_TRUE(event.HasReadyToClaimRewardsInDay(0));
    progress.completedTauntsCount = 3;
    EXPECT_TRUE(event.HasReadyToClaimRewardsInDay(0)) << "newer configuration has made it shorter";
    // Once claimed, the count no longer matters; otherwise the reward could be offered twice.
    progress.rewardIsClaimed = true;
    EXPECT_FALSE(event.HasReadyToClaimRewardsInDay(0));

    // The next id, 3, is taken by a later combo, which must keep it.
    std::string message;
    // The second id 1 stands before the 0, so it is the one named.
    EXPECT_FALSE(event.ValidateCombos(message));
    EXPECT_EQ(message, "combo id 1 is out of range or used twice");
    event.OnValidate();
    EXPECT_TRUE(event.ValidateCombos(message));
    std::vector<int> ids;
    for (const auto* combo : event.GetAllCombos())
        ids.push_back(combo->id);
    // In list order: the first 1 stays, the second gets 4 because 3 is taken, 3 stays and 0
    // becomes 5. NextId ends one past the highest id, so the next new combo cannot clash.
    EXPECT_EQ(ids, (std::vector{1, 4, 3, 5}));
    EXPECT_EQ(event.NextId(), 6);
}

TEST(EventRecordsTest, MistakesInEventHatsAreNamed) {
    TestWorld world;
    // The checks run hats, bots, drops, so a text meant for a later check must pass the earlier
    // ones; that is why all but the first list a hat. Having no bots is fine, having no hats is
    // not. With score and delay both -1, only the score is named.
    const struct {
        const char* fields;
        const char* message;
    } cases[] = {
        {R"({})", "eventHatsConfig cannot be empty"},
        {R"({"_eventHatsConfig": [{"_hatId": 1}, {"_hatId": 2}, {"_hatId": 1}]})",
         "eventHatsConfig has duplicate hat ids at [0] and [2]"},
        {R"({"_eventHatsConfig": [{"_hatId": 1}], "_botHatsDistributionData": [{"_hatId": 2}]})",
         "botHatsDistributionData contains hat not listed in _eventHatsConfig"},
        {R"({"_eventHatsConfig": [{"_hatId": 1}], "_botHatsDistributionData": [{"_hatId": 1}, {"_hatId": 1}]})",
         "botHatsDistributionData has duplicate hat ids at [0] and [1]"},
        {R"({"_eventHatsConfig": [{"_hatId": 1, "_dropsConfig": {"_isEnabled": true}}]})",
         "CollectibleItemId has invalid value"},
        {R"({"_eventHatsConfig": [{"_hatId": 1}], "_defaultDropConfig": {"_isEnabled": true,
             "_allyDropData": {"_collectibleItemId": 1},
             "_enemyDropData": {"_collectibleItemId": 1, "_pickupScore": -1, "_pickupDelay": -1}}})",
         "PickupScore cannot be negative"},
        {R"({"_eventHatsConfig": [{"_hatId": 1}]})", ""},
    };
    for (const auto& [fields, expected] : cases) {
        const auto& event = Read<GameplayEventHatKillConfirmData>(fields);
        std::string message;
        // && stops at the first failing check, so a later one cannot overwrite its message.
        const bool isValid =
            event.ValidateEventHats(message) && event.ValidateBotHats(message) && event.ValidateDrops(message);
        // A failing check has to say why, and a passing one must leave the message alone.
        EXPECT_EQ(isValid, message.empty()) << fields;
        EXPECT_EQ(message, expected) << fields;
    }
}

// Each of these would stop a match, or the server that decides it.
TEST(EventRecordsTest, WhatNobodyCouldPlayIsRefused) {
    TestWorld world;
    const struct {
        const Engine::ConfigAsset& record;
        const char* problem;
    } cases[] = {
        {Read<ZombieModeData>(R"({"waves": [{"hasBoss": true, "bossZombies": {"zombieId": 1}}]})"),
         "Floor 1 never ends"},
        {Read<ZombieModeData>(R"({"waves": [{"elevatorSpeed": 0}]})"), "never reaches floor 1"},
        {Read<ZombieModeData>(R"({"waves": [{"subwaves": [{"zombieGroups": [{"zombieId": 1, "minPackSize": 0}]}]}]})"),
         "minPackSize < 1 in subwave 0, group 0"},
        {Read<BattleRoyaleData>(R"({"heroes": [[1, 1]]})"), "the boxes have none for hero 1"},
        {Read<LootDropListData>(R"({"id": 1, "dropList": [{"type": "List", "lootDropList": 1}]})"), "within itself"},
        {Read<PatchData>(R"({"counterThresholdValue": 0})"), "must be at least 1"},
        {Read<GameplayEventDanceFloorData>(R"({"_days": [{"combos": [{"id": 1}]}]})"), "needs 1 to 11 taunts"},
        {Read<GameplayEventDanceFloorData>(R"({"_days": [{"combos": [{}, {}, {}, {}]}]})"), "shows 3 combos"},
    };
    // The problem only has to be among those reported: the four empty combos, for example, lack
    // taunts too, which the case before them shows to be a mistake.
    for (const auto& [record, problem] : cases)
        EXPECT_THAT(Data::ContentCheck::Run(record), testing::Contains(testing::HasSubstr(problem)));
}

// Who picks something up reads over his head what it brought.
TEST(EventRecordsTest, WhatLiesInMatchesSaysInWhichCurrencyItPays) {
    TestWorld world;
    int found = 0;
    // Rules are a separate record found by the event's id. dynamic_cast gives null for rules of
    // another kind as well as for none, so the pointer is tested before its settings are read.
    for (const EventData* event : EventDataCollection::Instance().GetItems())
        if (const auto* rules = dynamic_cast<const GameplayEventHatKillConfirmData*>(
                EventData::FindGameplayEvent(Data::EventId(event->id)));
            rules && rules->FloatingTextSettings().DisplayFloatingText()) {
            ++found;
            const CurrencyVisualsData* currency = event->CustomCurrencyVisuals();
            EXPECT_TRUE(currency && !currency->CurrencySign().empty()) << event->id;
        }
    // Without a count the loop would also pass if nothing matched. Shipping another such event
    // means changing it.
    EXPECT_EQ(found, 2);
}

TEST(EventRecordsTest, ShippedRecordsAreFoundAndExported) {
    TestWorld world;
    const auto* event = GameplayEventIdExtensions::GetData(Data::GameplayEventId(2));
    ASSERT_TRUE(event);
    EXPECT_EQ(event->MatchModifiers(), MatchModifiers::DanceFloor);
    const Engine::Json events = GameplayEventsDataCollection::Instance().ExportData();
    EXPECT_EQ(events[0].ToText(), R"({"id":1,"type":"new_year2022"})");
    EXPECT_EQ(events[1]["days"][1][0].ToText(),
              R"({"id":3,"event_currency_reward":8,"taunts":[{"id":5,"is_hidden":false},{"id":4,"is_hidden":true}]})");
    // The type comes from the class, as the JSON gives only an id. Exported names need not follow
    // those in the code: the bunnies go out as npc_chase, and RareIntel below as rare_scheme.
    EXPECT_EQ(Read<GameplayEventEasterBunniesData>(R"({"id": 4})").ExportData().ToText(),
              R"({"id":4,"type":"npc_chase"})");

    // An unknown avatar looks like a new player's.
    EXPECT_EQ(AvatarIdExtensions::GetDataOrDefault(Data::AvatarId(999)),
              AvatarIdExtensions::GetData(Data::AvatarId(1)));

    const auto& emotions = HeroEmotionsDataCollection::Instance();
    // Stops here on an empty list, as front() below would be undefined.
    ASSERT_FALSE(emotions.GetQuellicons().empty());
    EXPECT_TRUE(emotions.GetItems(HeroEmotionType::Idle).empty());
    // A taunt type is not an id: type 2 is record 5. Type 0 gives the first of GetQuellicons().
    EXPECT_EQ(emotions.GetTauntByType(2), emotions.GetItem(Data::HeroEmotionId(5)));
    EXPECT_EQ(emotions.GetTauntByType(0), emotions.GetQuellicons().front());
    EXPECT_TRUE(emotions.IsTeamOnlyEmotion(Data::HeroEmotionId(3)));
    EXPECT_FALSE(emotions.IsTeamOnlyEmotion(Data::HeroEmotionId(999)));
    EXPECT_EQ(Read<HeroEmotionData>(R"({"id": 9, "_rarity": "Epic", "_basePrice": {"type": "RareIntel", "_value": 5}})")
                  .ExportData()
                  .ToText(),
              R"({"id":9,"is_auxiliary":false,"enabled":true,"base_price":{"type":"rare_scheme","value":5},)"
              R"("sale_price":{"type":"none"},"rarity":"epic","name":""})");
    // The content tool runs the same checks.
    const auto check = [](const auto& records) {
        // Comparing with an empty list, instead of asking empty(), prints the problems when it
        // fails.
        for (const auto* record : records)
            EXPECT_EQ(Data::ContentCheck::Run(*record), std::vector<std::string>()) << record->id;
    };
    check(emotions.GetItems());
    check(AvatarsDataCollection::Instance().GetItems());
    check(GameplayEventsDataCollection::Instance().GetItems());
    // Has to stay last, as it covers all that was done above: the unknown ids 999 must not log an
    // error either.
    EXPECT_TRUE(world.Errors().empty()) << testing::PrintToString(world.Errors());
}

} // namespace
