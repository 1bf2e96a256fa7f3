/*
 * Checks which shop offers a player gets, and when. The first tests read rules and triggers from
 * JSON and ask them directly against one made-up account. Most of the others change what the
 * server holds, let the client hear of it with Tell or Settle, and then ask which offers could be
 * shown or try to show one. Showing one starts cooldowns, so the order of the checks matters.
 */
#include "account/AccountActions.h"
#include "content/ReadRecord.h"
#include "engine/TestWorld.h"
#include "engine/json/FieldsJson.h"
#include "guide/Announcements.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "session/ClientManager.h"
#include "shop/PurchaseHelper.h"
#include "shop/offers/BackupOffersConfig.h"
#include "shop/products/Kits.h"
#include "social/GroupRequests.h"
#include "ui/ServedMenus.h"

using namespace Game;
using Context = OfferContext;
using Trigger = BackupOffersConfig::BackupOffer::Trigger;

namespace {

// What a player has who is asked for: hero 2 on level 2 with 4 shards and not hero 5, 500 gold earned, one purchase.
struct OfferRulesTest : testing::Test {
    OfferRulesTest() {
        Meta::Account snapshot;
        snapshot.playerId = "mara";
        snapshot.version = 1;
        snapshot.totalHardCurrency = 500;
        snapshot.realPurchasesCount = 1;
        snapshot.heroes = {{.id = Data::HeroId(2), .shards = 4, .level = 2}, {.id = Data::HeroId(5), .level = 0}};
        Account::Instance().Init(snapshot, true);
        // The player's team is also the winning one, so this match counts as a victory; a rule
        // that leaves victory out is expected to fail on it.
        won.ratingMatchResults.team = won.ratingMatchResults.winners = Meta::TeamId{1};
    }

    TestWorld world;
    Meta::MatchDoneEvent won;
};

TEST_F(OfferRulesTest, EachRuleLooksAtItsOwn) {
    const Context none{}, match{.matchDoneEvent = &won};
    const Context clicks{.weaponId = Data::WeaponId(2), .abilityId = Data::AbilityId(1), .heroId = Data::HeroId(3)};
    // A weapon click needs more than an id: weapon 2 passes the rule and 205 doesn't.
    const Context emptyWeapon{.weaponId = Data::WeaponId(205)};
    // With no comparisonType the value has to be exceeded: one purchase passes 0 and fails 1. Less
    // is strict too, so 500 isn't less than 500, while Between takes in both ends: 500 passes 500
    // to 600, and 14 shards pass 14 to 14. A HeroLevel rule that names no hero fails, although
    // hero 2 on level 2 is below 9.
    const struct {
        const char* rule;
        const Context& context;
        bool isPassed;
    } cases[] = {
        {R"({"type": "PurchasesCount", "comparisonValue": 0})", none, true},
        {R"({"type": "PurchasesCount", "comparisonValue": 1})", none, false},
        {R"({"type": "HardCurrencyEarned", "comparisonType": "Between", "minComparisonValue": 500, "maxComparisonValue": 600})",
         none, true},
        {R"({"type": "HardCurrencyEarned", "comparisonType": "Less", "comparisonValue": 500})", none, false},
        {R"({"type": "HasHero", "heroId": 2})", none, true},
        {R"({"type": "HasHero", "heroId": 5, "invert": true})", none, false},
        {R"({"type": "HeroLevel", "heroId": 2, "comparisonValue": 1})", none, true},
        {R"({"type": "HeroLevel", "comparisonType": "Less", "comparisonValue": 9})", none, false},
        // 10 for the second level, and those that he holds.
        {R"({"type": "HeroShards", "heroId": 2, "comparisonType": "Between", "minComparisonValue": 14, "maxComparisonValue": 14})",
         none, true},
        {R"({"type": "LastMatchResult", "victory": true})", match, true},
        {R"({"type": "LastMatchResult"})", match, false},
        {R"({"type": "LastMatchResult", "victory": true})", none, false},
        {R"({"type": "WeaponClick"})", clicks, true},
        {R"({"type": "WeaponClick"})", emptyWeapon, false},
        {R"({"type": "AbilityClick"})", clicks, true},
        {R"({"type": "AbilityClick", "abilityId": 2})", clicks, false},
        {R"({"type": "HeroClick", "heroId": 3})", clicks, true},
        {R"({"type": "HeroClick"})", none, false},
        {R"({"type": "HasKit", "invert": true})", none, true},
        {R"({"type": "HeroDeath", "heroId": 3})", match, false},
    };
    for (const auto& [text, context, isPassed] : cases) {
        // A new rule for each row, because what the JSON leaves out must not keep a value from the
        // row before.
        Trigger::Rule rule;
        Engine::FromJson(Engine::Json::Parse(text), rule);
        EXPECT_EQ(rule.IsPassed(context), isPassed) << text;
    }
}

TEST_F(OfferRulesTest, ATriggerNeedsItsContextAndAllOrAnyOfItsRules) {
    // The account has hero 2 and no kit, so one of the two rules passes and one fails: too little
    // for the default operator, enough for Any. With no rules at all the default passes and Any
    // fails, since there is none that could pass.
    const struct {
        const char* trigger;
        Context::Type type;
        bool isTriggered;
    } cases[] = {
        {R"({"type": "ShopScreen"})", Context::Type::ShopScreen, true},
        {R"({"type": "ShopScreen"})", Context::Type::WeaponScreen, false},
        {R"({"type": "ShopScreen", "rulesOperator": "Any"})", Context::Type::ShopScreen, false},
        {R"({"type": "ShopScreen", "rules": [{"type": "HasHero", "heroId": 2}, {"type": "HasKit"}]})",
         Context::Type::ShopScreen, false},
        {R"({"type": "ShopScreen", "rulesOperator": "Any", "rules": [{"type": "HasHero", "heroId": 2}, {"type": "HasKit"}]})",
         Context::Type::ShopScreen, true},
    };
    for (const auto& [text, type, isTriggered] : cases) {
        Trigger trigger;
        Engine::FromJson(Engine::Json::Parse(text), trigger);
        EXPECT_EQ(trigger.IsTriggered({.type = type}), isTriggered) << text;
    }
}

struct OffersTest : ServedMenus {
    // Which offers a context would bring now, by their names.
    static std::vector<std::string> Showable(Context::Type type) {
        std::vector<std::string> names;
        // This only asks and shows nothing. 120 is the time that an offer must still have to run.
        for (const auto& offer : MetaOffersConfig::Instance().ActiveOffers())
            if (offer.CanShow({.type = type}, 120))
                names.push_back(offer.offer->name);
        return names;
    }
};

TEST_F(OffersTest, AnOfferComesWhereItBelongsAndOnlyWhileItIsGoodForLongEnough) {
    using testing::Contains, testing::Not;
    EXPECT_THAT(Showable(Context::Type::ShopScreen), testing::ElementsAre("WelcomeReminder"));
    Served().offers = {{.offerId = Data::OfferId(2), .timeout = 200}};
    Tell();
    EXPECT_THAT(Showable(Context::Type::ShopScreen), Contains("DockersForLess"));
    EXPECT_THAT(Showable(Context::Type::TalentsScreen), Not(Contains("DockersForLess")));
    // 200 less 81 leaves 119, just under the 120 that Showable asks for.
    Advance(81);
    EXPECT_THAT(Showable(Context::Type::ShopScreen), Not(Contains("DockersForLess")));
}

TEST_F(OffersTest, WhatHasBeenOfferedRestsWhicheverOfferBringsIt) {
    constexpr std::uint8_t shardsForBolt = 1;
    Served().offers = {{.offerId = Data::OfferId(1), .modifierBindingIndex = shardsForBolt, .timeout = 80'000},
                       {.offerId = Data::OfferId(3), .timeout = 80'000}};
    Served().experience = 100'000;
    Tell();
    EXPECT_THAT(Showable(Context::Type::StartScreen), testing::Contains("Welcome"));
    EXPECT_FALSE(MetaOffersConfig::Instance().TryShowOffer({.type = Context::Type::OperatorsScreen}))
        << "none comes by itself";
    // The same context was refused a moment ago; this flag is all that changes between the two
    // calls.
    MetaOffersConfig::Instance().showsUnasked = true;
    EXPECT_TRUE(MetaOffersConfig::Instance().TryShowOffer({.type = Context::Type::OperatorsScreen}));
    // What was shown on the OperatorsScreen keeps Welcome from the StartScreen as well, so the
    // rest isn't tied to one screen.
    EXPECT_THAT(Showable(Context::Type::StartScreen), testing::Not(testing::Contains("Welcome")));
    // Nothing was shown for the ShopScreen, yet one of the cooldowns that count there must be
    // running.
    const auto rests = GetCooldowns(MetaOffersConfig::Instance().cooldowns, Context::Type::ShopScreen);
    EXPECT_TRUE(std::ranges::any_of(rests, [](const auto* rest) {
        return StoredCooldown::IsRunning(rest->PrefsKey());
    })) << "wherever he goes, nothing else is offered at once";
}

// He would have to close it, or lose it, as soon as he is ready.
TEST_F(OffersTest, NothingIsOfferedToWhoseSquadIsOnItsWayToAMatch) {
    MetaOffersConfig::Instance().showsUnasked = true;
    Served().offers = {{.offerId = Data::OfferId(3), .timeout = 80'000}};
    Tell();
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    // This is a switch: the first call makes the guest ready and the second takes it back. He
    // settles in his own world first and the player's side after him, so that the change has
    // arrived before the next check.
    const auto getReadyOrNot = [&] {
        guest.On([&] {
            GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
            guest.Settle();
        });
        Settle();
    };
    getReadyOrNot();
    EXPECT_FALSE(MetaOffersConfig::Instance().TryShowOffer({.type = Context::Type::OperatorsScreen}));
    // A copy is changed and handed to this client's group. A member who is offline no longer
    // counts as ready, so the squad stops holding offers back.
    Meta::GroupInfo squad = *Group::Instance().Info();
    squad.members.front().accountInfo.playerStatus = Meta::AccountInfo::PlayerStatus::Offline;
    Group::Instance().ChangeGroup(squad, false, true);
    EXPECT_TRUE(Announcements::Is(Moment::AtLeisure)) << "he was ready before his line broke";
    getReadyOrNot();

    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Zombie; // there is nothing to see afterwards
    // The account goes along as it is, so that only the waiting result can hold the offer back.
    match.account = Served();
    server.Push(*player, match);
    Settle();
    EXPECT_FALSE(MetaOffersConfig::Instance().TryShowOffer({.type = Context::Type::OperatorsScreen}))
        << "he sees the result first";
    ClientManager::Instance()->ShowMissedResult();
    EXPECT_TRUE(MetaOffersConfig::Instance().TryShowOffer({.type = Context::Type::OperatorsScreen}));
}

TEST_F(OffersTest, TheServerMakesPersonalOffersEachForOnePurchase) {
    const auto isOffered = [&](int id) {
        return std::ranges::count(Account::Instance().Offers(), Data::OfferId(id), &AccountRecords::Offer::id) > 0;
    };
    // Starts with no offers, so those found below must have come with UpdateQuests.
    player->progress.offers.clear();
    AccountActions::Instance().UpdateQuests();
    Settle();
    ASSERT_TRUE(isOffered(2));
    EXPECT_TRUE(isOffered(4)) << "who has never paid";
    auto& crate = *ProductPlacementCollection::Instance().GetItem<Kit>(11);
    EXPECT_EQ(crate.SalePrice().Value(), 120);
    PurchaseHelper::TryToBuy(crate);
    Settle();
    Click("Body/Confirm");
    // 1000 less the price of 120.
    EXPECT_EQ(Served().hardCurrency, 880) << Dialog();
    EXPECT_FALSE(isOffered(2));
    AccountActions::Instance().UpdateQuests();
    Settle();
    // Seven days after the purchase the offer still stays away, and 15 more, 22 in all, bring it
    // back, so the wait ends somewhere between the two.
    server.Advance(7 * 86'400);
    AccountActions::Instance().UpdateQuests();
    Settle();
    EXPECT_FALSE(isOffered(2)) << "not so soon again";
    server.Advance(15 * 86'400);
    AccountActions::Instance().UpdateQuests();
    Settle();
    EXPECT_TRUE(isOffered(2));
}

TEST_F(OffersTest, AnOfferWithoutAPopupLeavesRoomForTheScreensOwn) {
    auto& config = BackupOffersConfig::Instance();
    config.offers.clear();
    for (
        const char* text :
        {R"({"id": 7, "showFullscreen": false, "triggers": [{"type": "Everywhere"}], "useProductPlacementID": true, "ProducPlacementId": 51})",
         R"({"id": 8, "triggers": [{"type": "WeaponScreen"}], "useProductPlacementID": true, "ProducPlacementId": 51})"})
        Engine::FromJson(Engine::Json::Parse(text), config.offers.emplace_back());
    // Both offers fit this screen. The first has no popup, so the search goes on to the second
    // instead of ending there, and both cooldowns have to run afterwards.
    EXPECT_TRUE(config.TryShowOffer({.type = Context::Type::WeaponScreen}));
    for (const auto& offer : config.offers)
        EXPECT_TRUE(StoredCooldown::IsRunning(offer.PrefsKey())) << offer.id;
}

} // namespace
