#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/TextPatch.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "engine/TestWorld.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/SeasonConfig.h"
#include "servers/LocalServers.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/trial/Life.h"
#include "shop/products/PassProducts.h"
#include "shop/products/StarterKit.h"

#include <gmock/gmock.h>

#include <csignal>
#include <functional>
#include <optional>

namespace {

using testing::HasSubstr, testing::IsEmpty;

TEST(CopyTest, TellsHowItEnded) {
    const TestWorld world;
    const Copy::Limits limits{.work = std::chrono::seconds(1), .memory = std::size_t{256} << 20};
    // A sanitizer itself ends whoever asks for that much.
    const char* const tooMuch = __has_feature(address_sanitizer) ? "the servers crash" : "too much memory";
    const std::tuple<std::function<void()>, const char*> ends[] = {
        {[] { std::raise(SIGSEGV); }, "the servers crash, at work"},
        {[] { Copy::At(std::string(std::size_t{1} << 30, 'x')); }, tooMuch},
        {[] { throw std::runtime_error("no way"); }, "no way"},
        {[] { Engine::Log::Error("a mistake"); }, "a mistake"},
        {[] {
             for (volatile unsigned i = 0;; i = i + 1) {
             }
         },
         "the servers hang"}};
    for (const auto& [act, end] : ends)
        EXPECT_THAT(Copy(
                        [&act] {
                            Copy::At("work");
                            act();
                        },
                        limits)
                        .Wait(),
                    HasSubstr(end));
    int here = 1;
    EXPECT_THAT(Copy([&here] { here = 2; }).Wait(), IsEmpty());
    EXPECT_EQ(here, 1);
}

// The servers as they run, with a configuration that is offered while they go on.
struct TrialTest : testing::Test {
    // Until it is decided.
    std::string Offer(const std::vector<std::uint8_t>& patch, const AccountServer::Texts& texts = {}) {
        std::optional<std::string> heard;
        servers.Offer({.sha1 = "newest", .data = patch}, texts, [&](const std::string& problem) { heard = problem; });
        while (!heard) {
            servers.Step();
            ++steps;
        }
        return *heard;
    }

    TestWorld world;
    WebSocketServer sockets;
    LocalServers servers{sockets, LocalServers::Accounts::Forgotten};
    int steps = 0; // while something was tried
};

TEST_F(TrialTest, WhatCantBeIsRefusedAndTheFormerConfigurationGoesOn) {
    auto& weapon = *Game::WeaponIdExtensions::GetData(Data::WeaponId(1));
    const int grade = std::exchange(weapon.grade, 9);
    auto& shop = Game::ProductPlacementCollection::Instance().elements;
    const auto all = shop;
    std::erase_if(shop, [](const auto* placement) { return placement->id == 70; });
    const std::vector<std::uint8_t> broken = Game::DataUpdateManager::dataPatch().Create();
    shop = all;
    const std::vector<std::uint8_t> sound = Game::DataUpdateManager::dataPatch().Create();
    const std::string name = std::exchange(weapon.firstName, "weapon_oar_name");
    const std::vector<std::uint8_t> nameless = Game::DataUpdateManager::dataPatch().Create();
    weapon.firstName = name;
    weapon.grade = grade;

    auto& english = Game::DataUpdateManager::localizationPatches(Meta::Language::English);
    const AccountServer::Texts texts{{Meta::Language::English, {.sha1 = "newest", .data = english.Create()}}};
    EXPECT_THAT(Offer(broken, texts), HasSubstr("there is no KitId 70"));
    EXPECT_EQ(weapon.grade, grade);
    EXPECT_THAT(servers.meta.texts, IsEmpty());
    EXPECT_THAT(Offer({}, {{Meta::Language::English, {.sha1 = "newest", .data = {1, 2, 3}}}}), HasSubstr("damaged"));
    EXPECT_THAT(Offer({1, 2, 3}), HasSubstr("damaged"));
    steps = 0;
    EXPECT_THAT(Offer(sound, texts), IsEmpty());
    EXPECT_EQ(servers.meta.texts.size(), 1u);
    EXPECT_GT(steps, 5) << "players are answered meanwhile";
    EXPECT_EQ(weapon.grade, 9);
    EXPECT_THAT(Offer(nameless), HasSubstr("players would read \"weapon_oar_name\""));
    EXPECT_THAT(Offer({}, {{Meta::Language::English, TextPatch({{"weapon_oar_name", "Oar"}})}}), IsEmpty());
    EXPECT_THAT(Offer(nameless), IsEmpty()) << "they have its text already";
}

// Whoever is there then has to log in anew.
TEST(LifeTest, GoesOnOverTheEndOfASeason) {
    TestWorld world;
    AccountServer server;
    AddInhabitants(server);
    const Game::SeasonConfig& season = Game::SeasonConfig::Instance();
    constexpr double day = 86'400;
    server.Advance(season.seasonEndDate - day - server.Now());
    Life life(server);
    life.PassDays(2);
    EXPECT_EQ(season.currentSeasonNumber, 2);
}

// What a trial asks for is there, or it would find nothing.
TEST(LifeTest, BuysAndClaimsAllThereIs) {
    TestWorld world;
    AccountServer server;
    AddInhabitants(server);
    Life life(server);
    life.PassDays(1);
    const ServedPlayer& collector = server.Players().back();
    const Meta::Account& account = collector.account;
    for (const Game::HeroData* hero : Game::HeroesDataCollection::Instance().GetPlayableOperators())
        EXPECT_EQ(std::ranges::find(account.heroes, hero->HeroId(), &Meta::Account::Hero::id)->level,
                  hero->upgrades.size())
            << hero->name;
    EXPECT_GT(
        std::ranges::count_if(account.productPlacements, [](const auto& bought) { return bought.purchasesCount > 0; }),
        20);
    EXPECT_GT(account.battlePass.claimedEliteLevelIds.size(), 10u);
    EXPECT_GT(account.maxClaimedRatingReward, 0);
    for (const auto* kit : Game::ProductPlacementCollection::Instance().GetItems<Game::StarterKit>())
        EXPECT_EQ(std::ranges::count_if(account.productPlacements,
                                        [&](const auto& bought) {
                                            return bought.id == kit->ProductPlacementId() && bought.purchasesCount > 0;
                                        }),
                  kit->EnabledForMeta())
            << kit->name;
    const Meta::Clan& clan = collector.clan->clan;
    EXPECT_GT(clan.itemIds.size(), 3u);
    EXPECT_GT(clan.shopCapacityLevel, 0);
    EXPECT_GT(clan.missions.front().progress + clan.missions.front().completionTimeout, 0u);
    EXPECT_EQ(account.matchesCount + server.Players().front().account.matchesCount > 0, true);
    EXPECT_THAT(world.Errors(), IsEmpty());
}

} // namespace
