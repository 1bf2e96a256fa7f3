#include "battle/TestMatch.h"
#include "battle/events/DanceFloor.h"
#include "battle/events/NewYearDeathmatch.h"
#include "characters/EmotionsLogic.h"
#include "characters/InputLogic.h"
#include "characters/visual/ScreenEffects.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"
#include "content/events/GameplayEventData.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Display.h"
#include "engine/json/FieldsJson.h"
#include "progression/EventData.h"
#include "session/OnlineMatch.h"

#include <gmock/gmock.h>

using namespace Game;
using State = CharacterLogic::DancerLogic::ComboTracker::State;

namespace {

void ChooseEvent(int event) {
    Engine::FromJson(Engine::Json::Parse(Engine::Format(R"({{"_offlineMatchEventId": {0}}})", event)),
                     *GameplayConfig::Instance());
}

struct EventMatch : TestMatch {
    EventMatch(int event, std::string_view level) : TestMatch(3, true, level) { ChooseEvent(event); }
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
    auto& screen = Engine::SceneObject::Create("Camera").AddComponent<ScreenEffects>();
    screen.UpdateState(&dancer);
    EXPECT_GT(Engine::Display::Current().effects.lights, 0);
    match.Run(4);
    screen.UpdateState(&dancer);
    EXPECT_EQ(Engine::Display::Current().effects.lights, 0);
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

// The bunny sits still until somebody hits it, runs away, and comes back some time after its death.
TEST(EasterBunnies, AreHuntedByTheTeams) {
    EventMatch match(3101, "Yard");
    Engine::FromJson(Engine::Json::Parse(R"({"_initialSpawnDelay": 1, "_repawnDelay": 2})"),
                     dynamic_cast<GameplayEventEasterBunniesData&>(*EventData::FindGameplayEvent(Data::EventId(3101))));
    ASSERT_TRUE(match.Start());
    Character* bunny = nullptr;
    for (const auto& player : match.Battle().GetPlayers()) {
        player->aiControlled = player->teamId == TeamId::ZOMBIE;
        player->ActiveAvatar()->input->ApplyInput({});
        player->ActiveAvatar()->weapon->SetCanUseWeapon(true);
        if (player->teamId == TeamId::ZOMBIE)
            bunny = player->ActiveAvatar();
    }
    ASSERT_NE(bunny, nullptr);
    EXPECT_FALSE(bunny->GetSceneObject().IsActiveInHierarchy());
    match.Run(2);
    const Engine::Vector3 place = bunny->GetTransform().Position();
    EXPECT_LT(place.x, 50);
    bunny->Health()->SetValue(bunny->Health()->GetValue() - 1, {match.Battle().LocalCharacter(), DamageType::Pistol});
    EXPECT_TRUE(bunny->Animator()->GetBool("IsTrembling"));
    match.Run(4);
    EXPECT_GT(Engine::Vector3::Distance(bunny->GetTransform().Position(), place), 4);
    bunny->Health()->SetValue(0, {match.Battle().LocalCharacter(), DamageType::Pistol});
    match.Run(1);
    EXPECT_TRUE(bunny->Health()->IsDead);
    match.Run(3);
    EXPECT_FALSE(bunny->Health()->IsDead);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST(EventModesOnline, AreFollowedWithoutAComplaint) {
    for (const auto& [event, level] : {std::pair(1, 6), std::pair(2, 1), std::pair(3101, 1), std::pair(3710, 1)}) {
        OnlineMatch match(Data::LevelId(level), {"Kim"}, [event = event] { ChooseEvent(event); });
        match.Join("Kim").hasScreen = true;
        ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
        match.Run(25);
        EXPECT_THAT(match.complaints, testing::IsEmpty()) << event;
    }
}
