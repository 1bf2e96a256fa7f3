/*
 * Loads the developer scenes by name, lets them run for some seconds and checks that they show
 * what they should and leave nothing bad in the log. Where a scene offers a choice, PressOffered
 * raises the click on the button. The clan sale is loaded beside menus that have a test server,
 * the other scenes into a bare TestWorld. One test loads no scene: it writes match result data as
 * JSON and follows the numbers into the finished event.
 */
#include "battle/BattleManager.h"
#include "characters/Character.h"
#include "characters/geometry/Box.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "devtools/Written.h"
#include "devtools/gizmos/Gizmos.h"
#include "devtools/scenes/TestMatchDone.h"
#include "engine/graphics/Picture.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Selectable.h"
#include "meta/messages/AccountSnapshot.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"
#include "ui/battle/results/Roulette.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomToggle.h"

#include <gmock/gmock.h>

namespace {

// One of those that the scene offers at the top.
void PressOffered(std::string_view name) {
    // A screen may have a button of the same name, so the parent must be called "Row" as well. The
    // first match ends the search, as the click may change the very objects that are looped over.
    // Without a match the test fails but goes on.
    for (auto* button : Engine::Scenes::FindObjects<Engine::Button>())
        if (button->GetSceneObject().name == name && button->GetTransform().GetParent()->GetSceneObject().name == "Row")
            return button->onClick.Raise();
    ADD_FAILURE() << name;
}

} // namespace

TEST(DeveloperScenesTest, EachOpensItsScreenByItself) {
    const std::pair<const char*, std::string_view> scenes[] = {
        {"MatchResult", "GameResultScreen"}, {"MatchInfo", "GameInfoScreen"}, {"Avatars", "ProfileScreen"},
        {"Dialogs", "StartScreen"},          {"Products", "StartScreen"},
    };
    for (const auto& [scene, screen] : scenes) {
        // Each scene gets a world of its own, so that the UIManager found below was brought by
        // this scene and not by the one before.
        TestWorld world;
        Engine::Scenes::Load(std::string("devtools/") + scene);
        world.Run(4);
        EXPECT_THAT(world.Errors(), testing::IsEmpty()) << scene;
        ASSERT_TRUE(Game::UIManager::HasInstance()) << scene;
        EXPECT_EQ(Game::UIManager::Instance()->CurrentScreenName(), screen);
    }
    for (const char* scene : {"Ability", "Taunts"}) {
        TestWorld world;
        Engine::Scenes::Load(std::string("devtools/") + scene);
        world.Run(6);
        EXPECT_THAT(world.Errors(), testing::IsEmpty()) << scene;
        const Game::BattleManager& battle = *Game::BattleManager::Instance();
        EXPECT_EQ(battle.Characters().size(), 4u) << scene;
        const Engine::Transform& own = battle.LocalCharacter()->GetTransform();
        // The position is turned into the space of the own character, where a z above 0 lies in
        // front of him.
        for (const Game::Character* other : battle.Characters())
            if (other != battle.LocalCharacter())
                EXPECT_GT(own.InverseTransformPoint(other->WorldPosition()).z, 0) << scene << ": he is seen";
    }
}

TEST(DeveloperScenesTest, OneResultAfterTheOtherIsLookedAt) {
    TestWorld world;
    Engine::Scenes::Load("devtools/MatchResult");
    world.Run(4);
    // Zombie comes twice, so that a result is also opened again after another one has been shown.
    for (const char* mode : {"Zombie", "BattleRoyale", "Zombie"}) {
        PressOffered(mode);
        world.Run(4);
        EXPECT_THAT(Game::UIManager::Instance()->CurrentScreenName(), testing::StartsWith(mode));
    }
    PressOffered("Rating");
    world.Run(4);
    for (auto* toggle : Engine::Scenes::FindObjects<Game::UI::CustomToggle>())
        if (toggle->GetSceneObject().name == "Leaders")
            toggle->SetIsOn(true);
    // Switching the tab on only starts it. The errors are read after it has had time to put up its
    // figures.
    world.Run(3);
    EXPECT_THAT(world.Errors(), testing::IsEmpty()) << "the three best stand there";
}

TEST(DeveloperScenesTest, AProductIsAlsoSeenAsItIsOffered) {
    TestWorld world;
    Engine::Scenes::Load("devtools/Products");
    world.Run(4);
    PressOffered("Offer");
    // Asked right after the press with no step between, so the popup has to open within the click
    // itself.
    EXPECT_TRUE(Game::UI::PopupMessages().VisiblePopup());
}

TEST(DeveloperScenesTest, AWalkingHeroLacksNothing) {
    TestWorld world;
    Engine::Scenes::Load("devtools/Movement");
    world.Run(3);
    // This test goes by the warnings, where the other scenes are asked about errors.
    EXPECT_THAT(world.Warnings(), testing::IsEmpty());
}

TEST(DeveloperScenesTest, TheWheelsTurnAgainAndAgain) {
    TestWorld world;
    Engine::Scenes::Load("devtools/Roulette");
    world.Run(1);
    auto& wheels = *Engine::Scenes::FindObjects<Game::UI::Roulette>().at(0);
    int done = 0;
    wheels.onRouletteDone.Add([&] { ++done; });
    world.Run(60);
    // One finished turn could come from the start of the scene. A second one within the 60 seconds
    // shows that the wheels are set going again.
    EXPECT_GT(done, 1);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

struct ClanSaleScene : ServedMenus {};

TEST_F(ClanSaleScene, ShowsASaleThatTheServerDoesNotHave) {
    server.AddClan(*player, "Lanterns", "LAMP");
    // The clan was added on the server only, so the client has to fetch it before the scene can
    // build on it.
    Game::Clan::Instance().GetMyClan(true);
    Settle();
    // Loaded additively, so the menus and their connection stay beside it.
    Engine::Scenes::LoadAdditive("devtools/ClanSale");
    Settle();
    EXPECT_EQ(Screen(), "ClanShopScreen");
    EXPECT_TRUE(Game::ActiveClanSaleState::Instance().IsActive());
}

TEST(DeveloperScenesTest, ResultOfAMatchThatNobodyPlayed) {
    TestWorld world;
    const auto& data = Written<Utils::TestMatchResultData>(R"({
        "class": "Utils::TestMatchResultData",
        "matchType": "Rating",
        "accountSoftCurrency": 100, "accountRating": 10, "ratingDelta": -25,
        "rewardsNumber": 3, "experienceMultiplier": 5, "currencyMultiplier": 100,
        "patches": [{ "patchId": 1, "amount": 258 }, { "patchId": 999, "amount": 1 }],
        "levelUpRewardsNumber": 2,
        "elements": [{ "chance": 0.25, "softCurrencyReward": 7 }],
        "leaders": [{ "name": "Ann" }, { "name": "Ben" }, { "name": "Cat" }]
    })");
    const Meta::MatchDoneEvent match = Utils::TestMatchDoneEventCreator::GetTestMatchDoneEvent(data);
    const auto& rewards = match.ratingMatchRewards;
    // 10 - 25 would fall below nothing, so the rating ends at 0 and the change is cut to the 10
    // that there were to lose.
    EXPECT_EQ(match.account->rating, 0u);
    EXPECT_EQ(rewards.ratingDelta, -10);
    ASSERT_EQ(rewards.rewards.size(), 3u);
    // The multipliers grow with the place in the list: the third reward brings 3 * 100 currency
    // and 3 * 5 experience.
    EXPECT_EQ(rewards.rewards[2].softCurrency, 300u);
    EXPECT_EQ(rewards.rewards[2].experience, 15u);
    ASSERT_EQ(rewards.patchRewards.size(), 1u) << "there is no badge 999";
    // 258 comes out as 2, which is what eight bits keep of it: 258 - 256.
    EXPECT_EQ(rewards.patchRewards[0].amount, 2);
    // This list is not filtered, so the unknown badge 999 is still in it.
    EXPECT_EQ(match.battleRoyaleRewards.patchRewards.size(), 2u);
    EXPECT_EQ(rewards.levelupRewards.at(1).level, 20);
    const int badge = Game::PatchIdExtensions::GetData(Data::PatchId(1))->softCurrencyReward;
    // The 100 from the start, two badges at their price, and 1000 and 2000, which fit the two
    // level-up rewards. Neither the match rewards of 100, 200 and 300 nor the 7 of the roulette
    // are added.
    EXPECT_EQ(match.account->softCurrency, 100 + 2 * badge + 1000 + 2000);
    // The chance is carried in ten-thousandths: 0.25 * 10000 = 2500.
    EXPECT_EQ(rewards.rouletteResults.at(0).chance, 2500u);
    const auto& players = match.ratingMatchResults.players;
    // Three leaders are written, yet the list is filled up to ten. The first leader stands at its
    // end with the score 1, and the teams change between the indexes 4 and 5, in the middle.
    ASSERT_EQ(players.size(), 10u);
    EXPECT_EQ(players[9].name, "Ann");
    EXPECT_EQ(players[9].score, 1);
    EXPECT_EQ(players[4].team, Meta::TeamId::Gang);
    EXPECT_EQ(players[5].team, Meta::TeamId::Swat);
}

TEST(DeveloperScenesTest, HelperShapesAreSeen) {
    TestWorld world;
    Engine::Scenes::Load("devtools/Gizmos");
    world.Run(1);
    ASSERT_THAT(world.Errors(), testing::IsEmpty());
    Engine::SceneObject::Create("Boxes").AddComponent<Utils::BoxGizmos>();
    Engine::SceneObject::Create("Box").AddComponent<Utils::Box>();
    // Each gizmo draws into an empty picture of its own, so the lines of the others are not
    // counted.
    const auto lines = [](const Engine::Renderer& gizmo) {
        Engine::Picture picture;
        gizmo.Draw(picture);
        return picture.lines;
    };
    std::vector<Engine::Color> probes;
    for (const auto* probe : Engine::Scenes::FindObjects<Utils::EllipticConeTest>())
        probes.push_back(lines(*probe).front().color);
    EXPECT_EQ(probes, (std::vector<Engine::Color>{{0, 1, 0, 1}, {1, 0, 0, 1}})) << "the first lies in the cone";
    EXPECT_EQ(lines(*Engine::Scenes::FindObjects<Utils::GizmosLineDrawer>().at(0)).size(), 2u);
    // The box keeps its default size, so it shows as twelve edges of length 1.
    const auto edges = lines(*Engine::Scenes::FindObjects<Utils::BoxGizmos>().at(0));
    ASSERT_EQ(edges.size(), 12u);
    for (const auto& edge : edges)
        EXPECT_FLOAT_EQ(Engine::Vector3::Distance(edge.from, edge.to), 1);
}
