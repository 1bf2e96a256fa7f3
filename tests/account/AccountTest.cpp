#include "account/Account.h"

#include "analytics/AnalyticsManager.h"
#include "battle/TestLoadouts.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/util/PrefsUtils.h"
#include "core/util/UserUtils.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/world/Time.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/mock/GettersStorage.h"
#include "progression/EventData.h"
#include "progression/PresetsConfig.h"
#include "progression/RatingProgressionConfig.h"

#include <gmock/gmock.h>

using namespace Game;
using Meta::ItemRarity;
using testing::ElementsAre;
using Snapshot = Meta::Account;

namespace {

struct AccountTest : testing::Test {
    // The next snapshot of that player.
    Snapshot Next(const char* playerId = "mara") {
        Snapshot snapshot;
        snapshot.playerId = playerId;
        snapshot.version = ++version;
        return snapshot;
    }
    Account& Take(const Snapshot& snapshot) {
        account.Init(snapshot, true);
        return account;
    }

    static Account& Open() {
        UseTestLoadouts();
        return Account::Instance();
    }

    TestWorld world;
    Account& account = Open();
    std::uint64_t version = 0;
};

WeaponData& Weapon(int id) {
    return *WeaponIdExtensions::GetData(Data::WeaponId(id));
}

TEST_F(AccountTest, NewPlayerHasTheLoadoutsAndWhatIsFree) {
    EXPECT_EQ(account.PlayerId(), Utils::UserUtils::DeviceId());
    EXPECT_EQ(account.Name(), "Recruit");
    EXPECT_EQ(account.Version(), std::pair(std::int64_t{-1}, std::int64_t{-1}));
    EXPECT_FALSE(account.IsDataInited());
    ASSERT_EQ(account.Presets().size(), 6u);
    EXPECT_EQ(account.GetWeaponLevel(account.GetPresetPrimaryWeapon(1)), 2);
    EXPECT_EQ(account.GetSelectedHeroSkin(account.GetPresetHero(1)), Data::HeroSkinId(3));
    EXPECT_TRUE(account.IsHatUnlocked(Data::HatId(1)));
    EXPECT_FALSE(account.IsHatUnlocked(Data::HatId(2)));
    EXPECT_TRUE(account.IsHeroSkinUnlocked(Data::HeroSkinId(2)));
    EXPECT_FALSE(account.IsHeroSkinUnlocked(Data::HeroSkinId(7)));
}

TEST(AccountStartTest, OnlyTheChosenLoadoutIsRemembered) {
    for (const auto& [stored, expected] : {std::pair(1, 1), std::pair(600, 0), std::pair(-1, 0)}) {
        TestWorld world;
        Utils::PrefsUtils::SetInt("OfflineAccount0.995_activePeset", stored);
        EXPECT_EQ(Account::Instance().ActivePreset(), expected);
        EXPECT_EQ(Utils::PrefsUtils::GetInt("OfflineAccount0.995_activePeset"), expected);
        Account::Instance().SetActivePreset(2);
        EXPECT_EQ(Utils::PrefsUtils::GetInt("OfflineAccount0.995_activePeset"), 2);
    }
}

TEST(AccountStartTest, EachPlayerOfADeviceHasHisOwnHero) {
    TestWorld world;
    LaunchParamsData& online = *Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData();
    online.Data().withoutMeta = false;
    LaunchParams::Init(online);
    const std::string key = "Account0.995_activePeset";
    Utils::PrefsUtils::SetInt(key, 1);
    Utils::PrefsUtils::SetInt(key + ".anna", 3); // from when everybody had keys of his own
    Account& account = Account::Instance();
    std::uint64_t version = 0;
    const auto logIn = [&](const char* playerId) {
        Snapshot snapshot;
        snapshot.playerId = playerId;
        snapshot.version = ++version;
        account.Init(snapshot, true);
        return account.ActivePreset();
    };
    EXPECT_EQ(logIn("anna"), 3);
    account.SetActivePreset(5);
    EXPECT_EQ(logIn("ben"), 0);
    account.SetActivePreset(2);
    EXPECT_EQ(logIn("anna"), 5);
    EXPECT_EQ(logIn("ben"), 2);
    EXPECT_EQ(Utils::PrefsUtils::GetInt(key), 5) << "hers, as she was the first";
    EXPECT_FALSE(Utils::PrefsUtils::HasKey(key + ".anna"));
    EXPECT_EQ(Utils::PrefsUtils::GetInt(key + ".ben"), 2);
}

TEST_F(AccountTest, OlderSnapshotsOfTheSamePlayerAreLeftOut) {
    std::vector<std::string> events;
    Account::OnChanged().Add([&] { events.push_back("changed"); });
    Account::OnVersionChanged().Add([&] { events.push_back("version"); });
    Account::OnPlayerIdChanged().Add([&] { events.push_back("player"); });
    const struct {
        const char* playerId;
        std::uint64_t version;
        std::vector<std::string> events;
        const char* expected; // who the account belongs to afterwards, by the name in the snapshot
    } cases[] = {
        {"", 9, {}, "Recruit"},
        {"a", 500, {"player", "changed"}, "a500"},
        {"a", 499, {}, "a500"},
        {"a", 500, {"changed"}, "a500"},
        {"b", 20, {"player", "changed"}, "b20"},
        {"b", 21, {"version", "changed"}, "b21"},
    };
    for (const auto& [playerId, number, expectedEvents, expected] : cases) {
        events.clear();
        Account::AccountData capture;
        capture.Init(account);
        Snapshot snapshot;
        snapshot.playerId = playerId;
        snapshot.version = number;
        snapshot.name = playerId + std::to_string(number);
        Take(snapshot);
        EXPECT_EQ(events, expectedEvents) << snapshot.name;
        EXPECT_EQ(account.Name(), expected);
        EXPECT_EQ(account.IsAccountDataOutdated(capture), !expectedEvents.empty()) << snapshot.name;
        if (*playerId) {
            EXPECT_EQ(Meta::Mock::GettersStorage::GetInstance<Meta::Mock::IAccount>()->GetData().name, snapshot.name);
        }
    }
}

TEST_F(AccountTest, WhatComesNewIsMarkedOnceForTheSamePlayer) {
    Take(Next());
    Snapshot snapshot = Next();
    snapshot.primaryWeapons = {{.id = Data::WeaponId(6), .level = 1}};
    snapshot.abilities = {{.id = Data::AbilityId(3), .isUnlocked = true}};
    snapshot.hats = {{.id = Data::HatId(2), .timeoutFound = true, .secondsUntilExpiredHat = 60}};
    snapshot.heroSkins = {{.id = 7, .shards = 39}, {.id = 8, .isUnlocked = true}};
    Take(snapshot);
    EXPECT_TRUE(account.IsNewWeapon(Data::WeaponId(6)));
    EXPECT_TRUE(account.IsNewAbility(Data::AbilityId(3)));
    EXPECT_TRUE(account.HasNewHats());
    EXPECT_NEAR(account.GetHatExpirationTimeout(Data::HatId(2)), 60, 1);
    EXPECT_FALSE(account.IsNewHeroSkin(Data::HeroSkinId(7))) << "a shard is missing";
    EXPECT_TRUE(account.IsNewHeroSkin(Data::HeroSkinId(8)));

    // Seen marks stay away; the last shard brings another one.
    EXPECT_TRUE(account.SetWeaponIsNotNew(Data::WeaponId(6), false));
    EXPECT_FALSE(account.SetWeaponIsNotNew(Data::WeaponId(6), false));
    account.ResetAllHatAlerts();
    account.GetHero(Data::HeroId(2)).firstUnlocked = true;
    snapshot.version = ++version;
    snapshot.heroSkins[0].shards = 40;
    snapshot.heroes = {{.id = Data::HeroId(2), .level = 1}};
    Take(snapshot);
    EXPECT_FALSE(account.IsNewWeapon(Data::WeaponId(6)));
    EXPECT_FALSE(account.HasNewHats());
    EXPECT_TRUE(account.IsNewAbility(Data::AbilityId(3)));
    EXPECT_TRUE(account.IsNewHeroSkin(Data::HeroSkinId(7)));
    EXPECT_TRUE(account.IsHeroSkinUseless(Data::HeroSkinId(7)));
    EXPECT_TRUE(account.IsFirstUnlockedHero(Data::HeroId(2)));
    EXPECT_EQ(account.GetSelectedHeroSkin(Data::HeroId(2)), Data::HeroSkinId(2)) << "the first that fits";

    snapshot.playerId = "other";
    Take(snapshot);
    EXPECT_FALSE(account.IsNewAbility(Data::AbilityId(3)));
    EXPECT_FALSE(account.IsNewHeroSkin(Data::HeroSkinId(7)));
}

TEST_F(AccountTest, TheBestWeaponsAndHeroesAreCounted) {
    Weapon(1).grade = Weapon(2).grade = Weapon(3).grade = 4;
    Snapshot snapshot = Next();
    snapshot.primaryWeapons = {{.id = Data::WeaponId(4), .level = 9},
                               {.id = Data::WeaponId(1), .level = 3},
                               {.id = Data::WeaponId(2), .level = 3}};
    snapshot.secondaryWeapons = {{.id = Data::WeaponId(7), .level = 20}};
    for (const int id : {1, 2, 3})
        HeroIdExtensions::GetData(Data::HeroId(id))->rarity = ItemRarity::Legendary;
    snapshot.heroes = {{.id = Data::HeroId(1), .level = 3},
                       {.id = Data::HeroId(2), .level = 5},
                       {.id = Data::HeroId(3), .level = 5},
                       {.id = Data::HeroId(4), .level = 9}};
    Take(snapshot);
    EXPECT_EQ(account.MaxPrimaryWeaponGradeCount(), 2);
    EXPECT_EQ(account.MaxPrimaryWeaponName(), Weapon(1).Object::name);
    EXPECT_EQ(account.MaxHeroRarityCount(), 3);
    EXPECT_EQ(account.MaxHeroLevel(), 5);
    EXPECT_EQ(account.MaxHeroName(), HeroIdExtensions::GetData(Data::HeroId(2))->Object::name);

    snapshot.primaryWeapons.push_back({.id = Data::WeaponId(3), .level = 4});
    Take(snapshot);
    EXPECT_EQ(account.MaxPrimaryWeaponGradeCount(), 1);
    EXPECT_EQ(account.MaxPrimaryWeaponLevel(), 4);
}

TEST_F(AccountTest, ItemsThatTheGameDoesNotKnowAreDropped) {
    Snapshot snapshot = Next();
    snapshot.primaryWeapons = {{.id = Data::WeaponId(5), .level = 7}, {.id = Data::WeaponId(999), .level = 7}};
    snapshot.avatars = {{.id = 999, .isUnlocked = true}};
    snapshot.productPlacements = {{.id = Data::PPID(3), .count = 2, .purchasesCount = 1}};
    Take(snapshot);
    EXPECT_EQ(account.GetWeaponLevel(Data::WeaponId(999)), 0);
    EXPECT_FALSE(account.IsAvatarUnlocked(Data::AvatarId(999)));
    EXPECT_EQ(account.GetKitsCount(Data::PPID(3)), 2);
    EXPECT_EQ(account.GetWeaponLevel(Data::WeaponId(5)), 7);
    // Whatever the server says, the loadouts can be used.
    EXPECT_EQ(account.GetWeaponLevel(account.GetPresetPrimaryWeapon(0)), 2);
    EXPECT_TRUE(account.IsWeaponUseless(Data::WeaponId(5)));
    EXPECT_FALSE(account.IsWeaponUseless(Data::WeaponId(6)));
}

// Or the pages would show nothing as worn.
TEST_F(AccountTest, InPlaceOfWhatTheGameDoesNotKnowTheUsualIsWorn) {
    const Data::WeaponId weapon(5);
    const Data::HeroId hero(4);
    Snapshot snapshot = Next();
    snapshot.avatarId = Data::AvatarId(999);
    snapshot.primaryWeapons = {
        {.id = weapon, .level = 7, .skinId = Data::WeaponSkinId(999), .collectibleId = Data::CollectibleWeaponId(999)}};
    snapshot.heroes = {{.id = hero, .level = 1, .skinId = Data::HeroSkinId(999), .hatId = Data::HatId(999)}};
    Take(snapshot);
    EXPECT_EQ(account.GetSelectedWeaponSkin(weapon), Data::WeaponSkinId());
    EXPECT_EQ(account.GetCollectibleWeaponId(weapon), Data::CollectibleWeaponId());
    EXPECT_EQ(account.GetSelectedHeroSkin(hero), HeroIdExtensions::GetData(hero)->skins.front());
    EXPECT_EQ(account.GetSelectedHeroHat(hero), Data::HatId());
    EXPECT_TRUE(AvatarIdExtensions::GetData(account.AvatarCurrent()));
}

TEST_F(AccountTest, HeroesRiseAsFarAsTheirShardsGo) {
    HeroData& data = *HeroIdExtensions::GetData(Data::HeroId(4));
    data.upgrades.assign(4, {});
    data.upgrades[2].requiredShards = 10;
    data.upgrades[3].requiredShards = 20;
    Account::Hero& hero = account.GetHero(data.HeroId());
    hero.level = 2;
    for (const auto& [shards, level] : {std::pair(30, 4), std::pair(29, 3), std::pair(9, 2)}) {
        hero.shards = shards;
        EXPECT_EQ(account.GetHeroPotentialLevel(data.HeroId()), level);
        EXPECT_EQ(account.IsHeroUseless(data.HeroId()), level == 4);
    }
}

TEST_F(AccountTest, SkinsAreUselessOnceEveryWeaponClassHasThem) {
    const Data::WeaponSkinId skin(2);
    for (const int weaponClass : {1, 2, 3, 4, 5, 6, 7, 8}) {
        EXPECT_FALSE(account.IsWeaponSkinUseless(skin));
        account.GetWeaponSkin(skin, Data::WeaponClass(weaponClass)).shards = 40;
        EXPECT_FALSE(account.IsWeaponSkinLockedForAllClasses(skin));
    }
    EXPECT_TRUE(account.IsWeaponSkinUseless(skin));
    EXPECT_FALSE(account.AreAllWeaponSkinsUseless(WeaponSkinIdExtensions::GetData(skin)->rarity)) << "until news come";
    EXPECT_TRUE(account.AreAllWeaponSkinsUseless(ItemRarity::Clan)) << "there are none";
    EXPECT_FALSE(account.AreAllHeroesUseless(ItemRarity::Clan));
}

TEST_F(AccountTest, ModulesTakeTheirPlacesOnTheWeapon) {
    Weapon(1).slotUnlockDependencies = {{1, WeaponModuleSlotId::OpticalSight}, {2, WeaponModuleSlotId::Muzzle}};
    Snapshot snapshot = Next();
    for (const int id : {1, 2, 3, 4, 5, 6})
        snapshot.modules.push_back({.id = Data::ModuleId(id), .weaponId = Data::WeaponId(id == 6 ? 2 : 1)});
    Take(snapshot);
    const auto& mounted = account.GetWeaponMountedModules(Data::WeaponId(1));
    ASSERT_EQ(mounted.size(), 3u);
    EXPECT_TRUE(mounted[1].IsValidValue());
    EXPECT_FALSE(mounted[2].IsValidValue());
    EXPECT_EQ(account.GetWeaponMountedModule(Data::WeaponId(1), 3), Data::ModuleId());
    account.GetWeaponModule(mounted[1]).mountedWeaponId = {};
    EXPECT_EQ(account.GetWeaponMountedModule(Data::WeaponId(1), 1), Data::ModuleId()) << "taken off";
}

// The loadouts have the weapons 1, 3, 4, 2, 9 and 5, and 7, 8 and 10, the classes 3, 5, 4, 2 and 6, and 1.
TEST_F(AccountTest, EveryOwnedClassHasItsBestWeapon) {
    Take(Next());
    std::vector<int> classes, best;
    for (const Data::WeaponClass weaponClass : account.GetAvailableClasses())
        classes.push_back(weaponClass.Value());
    for (const WeaponData* weapon : account.GetBestWeaponData())
        best.push_back(weapon->id);
    EXPECT_THAT(classes, ElementsAre(3, 2, 5, 4, 6, 1));
    EXPECT_THAT(best, ElementsAre(1, 3, 4, 2, 9, 5, 10));
    EXPECT_FALSE(account.HasGreaterWeaponInClass(Weapon(5)));
    account.GetWeapon(Data::WeaponId(49)).level = 1;
    EXPECT_TRUE(account.HasGreaterWeaponInClass(Weapon(5)));
    EXPECT_FALSE(account.HasGreaterWeaponInClass(Weapon(49)));
}

TEST_F(AccountTest, HatsAreShownOnWhoCanWearThem) {
    HatData& hat = *HatIdExtensions::GetData(Data::HatId(3));
    const auto wearer = [&](std::vector<int> excluded) {
        hat.excludedHeroes.clear();
        for (const int id : excluded)
            hat.excludedHeroes.emplace_back(id);
        return account.GetProperHeroForHat(hat.HatId()).Value();
    };
    account.SetActivePreset(1); // the heroes 1, 3, 6, 2, 4 and 5
    EXPECT_EQ(wearer({}), 3);
    EXPECT_EQ(wearer({3}), 1);
    EXPECT_EQ(wearer({1, 3, 6}), 2);
    std::vector<int> all;
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        all.push_back(hero->id);
    EXPECT_EQ(wearer(all), 0);
}

TEST_F(AccountTest, WhomTheServerDoesNotListComesAsHisLoadoutSays) {
    Take(Next());
    for (const auto& preset : PresetsConfig::Instance().DefaultPresets()) {
        EXPECT_EQ(account.GetHero(preset.hero).hatId, preset.heroHat);
        EXPECT_EQ(account.GetHero(preset.hero).skinId, preset.heroSkin);
    }
    Snapshot snapshot = Next();
    const Data::HeroId hero = account.GetPresetHero(0);
    snapshot.heroes = {{.id = hero, .level = 2}};
    EXPECT_EQ(Take(snapshot).GetHero(hero).hatId, Data::HatId()) << "he took it off";
}

TEST_F(AccountTest, NewTiersOfTheRatingAreReportedOnce) {
    struct Transport : Utils::IAnalyticsTransport {
        void TrackEvent(std::string_view event, const Engine::Json& parameters) override {
            if (event != "RatingProgressionTierUnlocked")
                return;
            tiers.push_back(parameters["ratingProgressMMR"].ToText());
            rating = Account::Instance().Rating();
        }
        std::vector<std::string> tiers;
        int rating = 0; // that the account had then
    } transport;
    Utils::AnalyticsManager::Instance()->RegisterExternalAnalytic(transport);
    RatingProgressionConfig::Instance().rewardsLine = {
        {.requiredRating = 0}, {.requiredRating = 100}, {.requiredRating = 300}, {.requiredRating = 900}};
    const struct {
        std::uint32_t rating;
        std::uint16_t claimed;
        std::vector<int> expected;
    } cases[] = {{50, 0, {}},      {120, 0, {1}},      {90, 0, {1}},          {120, 0, {1}},
                 {350, 0, {1, 2}}, {340, 300, {1, 2}}, {1000, 300, {1, 2, 3}}};
    for (const auto& [rating, claimed, expected] : cases) {
        Snapshot snapshot = Next();
        snapshot.rating = rating;
        snapshot.maxClaimedRatingReward = claimed;
        EXPECT_EQ(Take(snapshot).NewRatingRewardIndexes(), expected) << rating;
    }
    EXPECT_THAT(transport.tiers, ElementsAre("100", "300", "900"));
    EXPECT_EQ(transport.rating, 1000);
    account.SetRatingRewardNotNew(2);
    EXPECT_THAT(account.NewRatingRewardIndexes(), ElementsAre(1, 3));

    Take(Next("beginner"));
    Snapshot veteran = Next("veteran");
    veteran.rating = 1000;
    veteran.maxClaimedRatingReward = 900;
    EXPECT_THAT(Take(veteran).NewRatingRewardIndexes(), testing::IsEmpty());
}

TEST_F(AccountTest, ProgressIsTakenOverWithWhatThePlayerHasSeen) {
    Snapshot snapshot = Next();
    snapshot.quests = {{.id = 4, .progress = 0xFFFFFFFF, .ready = true}};
    snapshot.completedQuestIds = {4, 5};
    snapshot.vipShops = {{.id = Data::VipShopId(2), .vipCurrency = 70, .purchasedNodes = {3}}};
    snapshot.registrationTime = 1614834367;
    snapshot.events = {{.id = Data::EventId(1), .bonusCurrencyProgress = 70}};
    Take(snapshot);
    EXPECT_EQ(account.GetQuestProgress(4), std::numeric_limits<int>::max());
    EXPECT_TRUE(account.IsQuestClaimed(5));
    EXPECT_FALSE(account.HasQuest(5));
    EXPECT_EQ(account.InstallTime(), "2021-03-04T05:06:07.0000000Z");
    EXPECT_EQ(account.GetEvent(Data::EventId(1)).day, 1);
    EXPECT_EQ(account.ZombieModePassesCount(), 1) << "the free one is due";

    account.MarkAvailableToPurchaseVipShopNodeAsSeen(Data::VipShopId(2), 8);
    account.SavePreviousQuests();
    snapshot.version = ++version;
    snapshot.quests.clear();
    snapshot.zombieMode.secondsUntilFreePass = 30;
    Take(snapshot);
    EXPECT_TRUE(account.GetVipShop(Data::VipShopId(2)).IsAvailableNodeSeen(8));
    EXPECT_TRUE(account.GetVipShop(Data::VipShopId(2)).IsNodePurchased(3));
    ASSERT_EQ(account.PreviousQuests().size(), 1u);
    EXPECT_TRUE(account.PreviousQuests()[0].ready);
    EXPECT_EQ(account.ZombieModePassesCount(), 0);
    world.Step(31);
    EXPECT_EQ(account.ZombieModePassesCount(), 1);
    snapshot.playerId = "another";
    EXPECT_FALSE(Take(snapshot).GetVipShop(Data::VipShopId(2)).IsAvailableNodeSeen(8));
}

} // namespace
