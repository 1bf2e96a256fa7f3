#include "battle/TestMatch.h"
#include "battle/events/DanceFloor.h"
#include "battle/events/NewYearDeathmatch.h"
#include "characters/EmotionsLogic.h"
#include "characters/InputLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"
#include "engine/json/FieldsJson.h"

#include <gmock/gmock.h>

using namespace Game;
using State = CharacterLogic::DancerLogic::ComboTracker::State;

namespace {

struct EventMatch : TestMatch {
    EventMatch(int event, std::string_view level) : TestMatch(3, true, level) {
        Engine::FromJson(Engine::Json::Parse(Engine::Format(R"({{"_offlineMatchEventId": {0}}})", event)),
                         *GameplayConfig::Instance());
    }
    void Run(double seconds) {
        RunUntil([] { return false; }, seconds);
    }
};

} // namespace

TEST(NewYear, ATeamScoresOnceItHasHeldTheCase) {
    EventMatch match(1, "HarborCase");
    ASSERT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 400));
    EXPECT_GT(std::max(match.result->GangScore, match.result->SwatScore), 15);
    EXPECT_NE(match.result->Winners, TeamId::NONE);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

// Two taunts in the right order, each danced long enough, complete a combo; leaving too early fails it.
TEST(DanceFloorTest, TauntsInTheRightOrderMakeACombo) {
    EventMatch match(2, "Yard");
    ASSERT_TRUE(match.Start());
    for (const auto& player : match.Battle().GetPlayers()) {
        player->aiControlled = false;
        player->ActiveAvatar()->input->ApplyInput({});
        player->ActiveAvatar()->weapon->SetCanUseWeapon(true);
    }
    match.Run(0.5);
    Character& dancer = *match.Battle().LocalCharacter();
    dancer.GetTransform().SetPosition({0, 0.05f, 14});
    match.Run(0.5);
    const auto& tracker = dancer.GetSceneObject().GetComponent<CharacterLogic::DancerLogic>()->CurrentComboTracker();
    const auto dance = [&](int taunt, double seconds) {
        CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId(taunt), &dancer);
        match.Run(seconds);
    };
    dance(4, 5);
    EXPECT_EQ(tracker.ComboState(), State::New);
    dance(5, 1);
    EXPECT_EQ(tracker.ComboState(), State::InProggress);
    match.Run(4);
    EXPECT_EQ(tracker.ComboState(), State::Completed);
    const auto result = match.Battle().GetModule<DanceFloorBattleManagerModule>()->GetMatchResult(*dancer.Player);
    ASSERT_EQ(result->ComboResults.size(), 1u);
    EXPECT_EQ(result->ComboResults[0].TauntIndex, 1);

    dance(6, 1);
    EXPECT_EQ(tracker.ComboState(), State::New);
    dancer.GetTransform().SetPosition({0, 0.05f, 19});
    match.Run(0.5);
    EXPECT_EQ(tracker.ComboState(), State::Failed);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}
