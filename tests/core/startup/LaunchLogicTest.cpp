/*
 * Plays a first launch from the scene "First" to the menu and then launches again. A dialog holds
 * UIManager back until Ok is clicked; the acceptance is kept in Preferences, so the second start
 * gets there without a click.
 */
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "engine/TestWorld.h"
#include "engine/device/Preferences.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/DialogMessage.h"

#include <gtest/gtest.h>

using namespace Game;

TEST(LaunchLogicTest, TheFirstStartAsksOnceAndLeadsToTheMenu) {
    TestWorld world;
    // Only the difference is compared below, so the count may start anywhere.
    const int sessions = LocalSettings::Instance().SessionsCount();
    const auto start = [&] {
        Engine::Scenes::Load("First");
        world.Run(1);
    };
    start();
    auto* dialog = Engine::Scenes::FindObject<UI::DialogMessage>();
    ASSERT_TRUE(dialog && dialog->IsVisible()) << testing::PrintToString(world.Errors());
    EXPECT_FALSE(UIManager::HasInstance());
    EXPECT_TRUE(LaunchParams::IsInited());

    const Engine::Vector3 ok = dialog->GetTransform().Find("Body/Buttons/Ok")->Position();
    Engine::Input::TellMouse({ok.x, ok.y});
    // Press and release get a step each, so that the button sees both halves of the click.
    for (const bool isDown : {true, false}) {
        Engine::Input::TellMouseButton(0, isDown);
        world.Step();
    }
    world.Run(1);
    ASSERT_TRUE(UIManager::HasInstance());
    EXPECT_TRUE(Engine::Preferences::HasKey("PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED"));
    EXPECT_EQ(LocalSettings::Instance().SessionsCount(), sessions + 1);

    start();
    EXPECT_TRUE(UIManager::HasInstance());
}
