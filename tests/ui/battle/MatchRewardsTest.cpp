/*
 * Opens the result screen of the menu scene with a prepared match and checks its texts, its total
 * and when the player may go on. The fixture changes the patches' data, fills one MatchDoneEvent
 * and shows it; several tests alter that event and show the screen again, mostly by way of the
 * start screen. Time runs on with world.Run(), so the length of a run decides whether the count is
 * still under way or finished.
 */
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "content/look/UIConfig.h"
#include "engine/TestWorld.h"
#include "engine/scene/Scene.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "shop/RouletteData.h"
#include "ui/battle/results/RewardScrollViews.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

// The rewards of a match, as the shipped menus present them.
struct MatchRewardsTest : testing::Test {
    MatchRewardsTest() {
        Engine::Scenes::Load("Menu");
        world.Run(0.5);
        // The data is changed in place and before the screen opens, because the amounts and the
        // stacking shown depend on it.
        PatchData& stacked = *PatchIdExtensions::GetData(Data::PatchId(1));
        stacked.softCurrencyReward = 10;
        stacked.isStackable = true;
        PatchData& rare = *PatchIdExtensions::GetData(Data::PatchId(2));
        rare.softCurrencyReward = 100;
        rare.isStackable = false;
        rare.visualType = PatchData::VisualType::Extended;

        match.matchType = Meta::MatchType::Rating;
        Meta::RatingMatchRewards& rewards = match.ratingMatchRewards;
        // Three of the stackable patch make one entry of 3 * 10 = 30, two of the other make two
        // entries of 100. With 1000 for the match and 5000 for the new level the total is 30 + 200
        // + 1000 + 5000 = 6230; the competition's 15 stay out of it.
        rewards.patchRewards = {{Data::PatchId(1), 3}, {Data::PatchId(2), 2}};
        rewards.competitionRewards.emplace_back().competitionId = Data::CompetitionDataId(1);
        rewards.competitionRewards.back().matchReward.amount = 15;
        rewards.rewards.emplace_back().softCurrency = 1000;
        Meta::KitReward currency;
        currency.type = Meta::KitRewardType::SoftCurrency;
        currency.amount = 5000;
        rewards.levelupRewards.emplace_back().rewards = {currency};
        UIManager::Instance()->ActivateFakeGameResultScreen(match);
        world.Run(0.6);
    }
    // Searches the screen that is current at this moment, so it is asked anew after a screen
    // change. The path must exist there.
    Engine::SceneObject& At(std::string_view path) {
        return UIManager::Instance()->CurrentScreen()->GetTransform().Find(path)->GetSceneObject();
    }
    std::string Total() { return At("Rewards/Total").GetComponent<Engine::UIText>()->GetText(); }
    bool CanContinue() { return At("Continue").GetComponent<UI::CustomCanvasGroup>()->Enabled(); }
    static std::string TotalOf(int amount) { return "Total: " + UIConfig::FormatSoftCurrency(amount); }

    TestWorld world;
    Meta::MatchDoneEvent match;
};

TEST_F(MatchRewardsTest, CountUpWhileBadgesComeIn) {
    EXPECT_FALSE(CanContinue());
    world.Run(2.5);
    EXPECT_EQ(Total(), TotalOf(6230)) << "with what the new level brought";
    EXPECT_THAT(At("Rewards/Sources").GetComponent<Engine::UIText>()->GetText(),
                testing::AllOf(testing::HasSubstr(UIConfig::FormatSoftCurrency(1000)),
                               testing::HasSubstr(UIConfig::FormatSoftCurrency(5000))));
    std::vector<std::string> shown;
    // Gathers what a player can read: from views whose canvas is enabled, the amounts and the
    // counted names such as "3 × First blood".
    for (const auto* view : At("Rewards/List").GetComponentsInChildren<UI::GameResultRewardScrollView>())
        for (const auto* label : view->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            if (view->CanvasEnabled() &&
                (label->GetSceneObject().name == "Reward" || label->GetText().find(" × ") != std::string::npos))
                shown.push_back(label->GetText());
    EXPECT_THAT(shown,
                testing::UnorderedElementsAre("3 × First blood", "15", UIConfig::FormatSoftCurrency(30),
                                              UIConfig::FormatSoftCurrency(100), UIConfig::FormatSoftCurrency(100)));
    EXPECT_TRUE(CanContinue());
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(MatchRewardsTest, AreToldWithoutBadges) {
    UIManager::Instance()->ActivateStartScreen();
    world.Run(0.6);
    // Without patches and competitions 1000 + 5000 = 6000 remain, and Skip is hidden, as no badges
    // come in that could be skipped.
    match.ratingMatchRewards.patchRewards.clear();
    match.ratingMatchRewards.competitionRewards.clear();
    UIManager::Instance()->ActivateFakeGameResultScreen(match);
    world.Run(1.5);
    EXPECT_EQ(Total(), TotalOf(6000));
    EXPECT_FALSE(At("Rewards/Skip").IsActiveSelf());

    UIManager::Instance()->ActivateStartScreen();
    world.Run(0.6);
    match.matchType = Meta::MatchType::BattleRoyale; // it isn't the week's end any longer
    UIManager::Instance()->ActivateFakeGameResultScreen(match);
    world.Run(1.5);
    EXPECT_EQ(At("Rewards/Sources").GetComponent<Engine::UIText>()->GetText(), "This has just ended.");
}

TEST_F(MatchRewardsTest, CanBeSkipped) {
    // The count is still under way here. The total is read without running the world, so the skip
    // must take effect within the click.
    At("Rewards/Skip").GetComponent<Engine::Button>()->onClick.Raise();
    EXPECT_EQ(Total(), TotalOf(6230));
    EXPECT_FALSE(At("Rewards/List").GetComponentInChildren<UI::InfiniteScrollContent>()->IsShowing())
        << "all are there";
    EXPECT_TRUE(CanContinue());
    At("Continue/Button").GetComponent<Engine::Button>()->onClick.Raise();
    world.Run(0.6);
    EXPECT_EQ(UIManager::Instance()->CurrentScreenName(), "GameResultScreen");
}

TEST_F(MatchRewardsTest, SayWhetherAWheelTurns) {
    using enum Meta::RouletteResult::State;
    match.ratingMatchRewards.rouletteId = Data::RouletteId(1);
    for (const auto& [state, chance, text] :
         {std::tuple(Fail, 600'000u, "Every match turns the first wheel"),
          std::tuple(Success, 1'000'000u, "The first time, every wheel is sure to win"),
          std::tuple(Ignore, 600'000u, "The wheels don’t turn: you had no matches with crates left")}) {
        match.ratingMatchRewards.rouletteResults = {{.state = state, .chance = chance}};
        // By way of the start screen, the result screen is opened anew with the changed event.
        UIManager::Instance()->ActivateStartScreen();
        world.Run(0.6);
        UIManager::Instance()->ActivateFakeGameResultScreen(match);
        world.Run(0.6);
        EXPECT_THAT(At("Energy/Use").GetComponent<Engine::UIText>()->GetText(), testing::StartsWith(text));
    }
}

TEST_F(MatchRewardsTest, LeadOnWhereAWheelTurnedThatIsntThere) {
    // The results name a wheel whose data has no entries, so there is nothing to turn. The player
    // must be able to go on all the same, within 200 * 0.1 = 20 seconds.
    RouletteIdExtensions::GetData(Data::RouletteId(1))->roulettes.clear();
    match.ratingMatchRewards.rouletteId = Data::RouletteId(1);
    match.ratingMatchRewards.rouletteResults = {{.state = Meta::RouletteResult::State::Fail}};
    UIManager::Instance()->ActivateFakeGameResultScreen(match);
    for (int i = 0; i < 200 && !CanContinue(); ++i)
        world.Run(0.1);
    EXPECT_TRUE(CanContinue());
}

// Of the wheel that failed.
TEST_F(MatchRewardsTest, LeaveRoomForWhatTheClubPassAdds) {
    using enum Meta::Account::PremiumStatus;
    match.ratingMatchRewards.rouletteId = Data::RouletteId(1);
    // Chances count in millionths: 700'000 + 25'000 = 725'000 is the 72.50% expected below. The
    // first wheel alone has turned.
    match.ratingMatchRewards.rouletteResults = {
        {.state = Meta::RouletteResult::State::Fail, .chance = 700'000, .premiumChanceDelta = 25'000},
        {.state = Meta::RouletteResult::State::Ignore},
        {.state = Meta::RouletteResult::State::Ignore}};
    // The order matters: the page of the first round is still open when the second makes the
    // status Active. The chance on that page must change at once, before the screen is opened
    // again.
    for (const auto status : {None, Active}) {
        SCOPED_TRACE(status == Active);
        Account::Instance().Init({.playerId = "1", .premiumStatus = status}, true);
        if (status == Active) // he has bought it on that page
            EXPECT_EQ(At("Roulette/Common/Chance").GetComponent<Engine::UIText>()->GetText(), "72.50%");
        UIManager::Instance()->ActivateStartScreen();
        world.Run(0.6);
        UIManager::Instance()->ActivateFakeGameResultScreen(match);
        world.Run(0.6);
        // The card is measured once the player may go on, when the steps before that are over.
        for (int i = 0; i < 200 && !CanContinue(); ++i)
            world.Run(0.1);
        const Engine::SceneObject& card = At("Roulette/ClubPass");
        EXPECT_TRUE(card.GetComponent<UI::CustomCanvasGroup>()->Enabled());
        EXPECT_LT(card.GetComponent<Engine::RectTransform>()->WorldCorners()[2].x, 1280);
    }
}

} // namespace
