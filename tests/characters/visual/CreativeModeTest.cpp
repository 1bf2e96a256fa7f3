/*
 * Flies the film camera with the keyboard, once in a battle played on this device and once as a
 * spectator of an online match. Keys go in through the simulated input, the match runs on so that
 * they take effect, and the camera's place and the enabled camera are then compared with what was
 * there before. The keys switch modes, so their order matters: a press means something else once
 * an earlier one is left out.
 */
#include "characters/visual/CreativeMode.h"
#include "battle/PlayedByHand.h"
#include "characters/visual/GameCamera.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/SceneObject.h"
#include "session/OnlineMatch.h"

#include <gmock/gmock.h>

using namespace Game;
using Engine::Key;
using Engine::Vector3;

// With -DCREATIVE_VERSION=ON the camera is flown by hand; every other build refuses.
TEST(CreativeModeTest, FilmsOnlyInTheVersionForIt) {
    PlayedByHand player("Yard");
    if (!LaunchParams::CreativeVersion) {
        // An ordinary build has no controller in the level, so one is made from the template. Its
        // start must leave exactly two complaints and the game camera switched on.
        EXPECT_FALSE(CreativeModeController::HasInstance());
        Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/CreativeCamera"));
        CreativeModeController::Instance()->Init();
        player.Run(0.2);
        EXPECT_EQ(player.match.complaints.size(), 2u);
        EXPECT_TRUE(GameCamera::Current()->Camera()->IsEnabled());
        return;
    }
    CreativeModeController& controller = *CreativeModeController::Instance();
    const auto& film = *Engine::Scenes::FindObject<CreativeModeCamera>();
    const auto eye = [&] {
        return film.WorldPosition();
    };
    // Both places are noted before the flight, as W must move the camera by more than 5 while the
    // player moves by less than 0.3.
    const Vector3 own = player.Place();
    player.Press(Key::RightControl);
    EXPECT_EQ(Engine::Camera::FindEnabled(), film.RenderCamera()) << "not the level's own";
    const Vector3 start = eye();
    player.Hold(Key::W, true);
    player.Run(0.5);
    player.Hold(Key::W, false);
    EXPECT_GT(Vector3::Distance(eye(), start), 5);
    EXPECT_LT(Vector3::Distance(player.Place(), own), 0.3f) << "he stands meanwhile";
    player.Press(Key::RightShift);
    player.Press(Key::RightArrow);
    player.Hold(Key::S, true);
    player.Run(1);
    EXPECT_GT(Vector3::Distance(eye(), player.Place()), 1);
    player.Hold(Key::S, false);
    player.Press(Key::RightShift);
    EXPECT_EQ(controller.flyType, CreativeModeCamera::FlyType::FollowGameCamera);
    EXPECT_EQ(Engine::Camera::FindEnabled(), GameCamera::Current()->Camera());
    // The film camera is on again when the battle ends, so the checks below show that the end
    // itself hands back both the picture and the player's input.
    player.Press(Key::RightControl);
    player.match.Battle().FinishBattle(TeamId::SWAT);
    player.Run(0.1);
    EXPECT_TRUE(GameCamera::Current()->Camera()->IsEnabled()) << "the end is seen, and so is the next match";
    EXPECT_FALSE(film.RenderCamera()->IsEnabled());
    EXPECT_FALSE(controller.ShouldPlayerNotSendInput());
    EXPECT_THAT(player.match.complaints, testing::IsEmpty());
}

// No device that follows a battle server keeps its players.
TEST(CreativeModeTest, FilmsOnlineMatches) {
    if (!LaunchParams::CreativeVersion)
        GTEST_SKIP();
    OnlineMatch match(Data::LevelId(1));
    match.Join("Kim");
    OnlineMatch::Client& ada = match.Join("Ada", OnlineMatch::Client::Role::Spectator);
    // Set before the match starts, for the spectator is the one whose camera is looked for.
    ada.hasScreen = true;
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    // Key down and key up are told within this client's own world, with 0.1 seconds of match after
    // either, so that both states are met by an update. Returns where the camera is afterwards.
    const auto press = [&](Key key) {
        for (const bool isDown : {true, false}) {
            ada.On([&](BattleManager&) { Engine::Input::TellKey(key, isDown); });
            match.Run(0.1);
        }
        return ada.On([](BattleManager&) { return Engine::Scenes::FindObject<CreativeModeCamera>()->WorldPosition(); });
    };
    const Vector3 first = press(Key::RightShift);
    EXPECT_GT(Vector3::Distance(press(Key::RightArrow), first), 1) << "he circles around another one";
}
