/*
 * Checks when an idle player is warned and taken out of an online match. WatchedClient is a client
 * that also plays the part of the session's screens, so it records both the warnings and what the
 * player is shown afterwards. The tests let time pass with Run, feed input in between and compare
 * the recorded lists. Together the steps fix the two limits: the warning after 60 idle seconds,
 * the kick 5 seconds later.
 */
#include "battle/BattleAfkWarden.h"

#include "battle/BattleUIHelper.h"
#include "battle/OnlineSide.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/LocalSwitch.h"
#include "core/startup/LaunchConfig.h"
#include "engine/input/Input.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace {

// Changes the loaded configuration itself, so a test that turns it on has to turn it off again.
void LeaveToABot(bool isLeft) {
    Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData()->Data().forcedAI = isLeft;
}

struct WatchedClient : OnlineSide, ISessionScreens {
    WatchedClient() : OnlineSide(Vexnet::NetworkType::Client, MakeDocument()) {
        ClientManager::Instance()->SetScreens(this);
        BattleAfkWarden::OnWarning().Add([this](bool isShown) {
            // Keeps changes only, and a first false isn't one: false, true, true, false is
            // recorded as true, false.
            if (warnings.empty() ? isShown : isShown != warnings.back())
                warnings.push_back(isShown);
        });
    }
    void Run(double seconds) {
        // The condition is never met, so the whole time passes.
        RunUntil([] { return false; }, seconds);
    }

    void ActivateMainScreen() override { told.emplace_back("main"); }
    void ActivateStartScreen() override { told.emplace_back("start"); }
    void ShowDialog(const SessionDialog& dialog) override { told.push_back(dialog.text); }

    std::vector<bool> warnings;
    std::vector<std::string> told;
};

} // namespace

TEST(AfkWarden, WhoDoesNothingIsWarnedAndLeavesTheMatch) {
    WatchedClient client;
    BattleAfkWarden* warden = BattleAfkWarden::SpawnedInstance();
    ASSERT_NE(warden, nullptr);
    client.Run(59);
    EXPECT_THAT(client.warnings, ElementsAre());
    client.Run(2);
    EXPECT_THAT(client.warnings, ElementsAre(true));
    // 61 seconds have passed and the kick comes at 65.
    EXPECT_NEAR(warden->GetKickTimeLeft(), 4, 0.2f);

    // Any key is enough, also one that does nothing.
    Engine::Input::TellKey(Engine::Key::F11, true);
    client.Run(0.1);
    Engine::Input::TellKey(Engine::Key::F11, false);
    EXPECT_THAT(client.warnings, ElementsAre(true, false));
    client.Run(30);
    Engine::Input::TellMouse({640, 360}, {5, 0});
    // 88 seconds after the key he would be gone, had the mouse not counted.
    client.Run(58);
    EXPECT_FALSE(warden->IsKickTimerActive()) << "he turned";
    Engine::Input::TellGamepad(1, "Gamepad");
    Engine::Input::TellAxis(Engine::GamepadAxis::RightX, -0.4f);
    // The stick is held and sends nothing new, yet its position counts for the whole time, also
    // when it is negative.
    client.Run(62);
    EXPECT_FALSE(warden->IsKickTimerActive()) << "he turns slowly to the left";
    Engine::Input::TellAxis(Engine::GamepadAxis::RightX, 0);
    BattleUIHelper& choice = client.Battle().BattleUIHelper();
    choice.OnSelectPreset.Raise({});
    // The idle time starts when the stick is let go, so the timer is 2 seconds in.
    client.Run(62);
    EXPECT_TRUE(warden->IsKickTimerActive()) << "also while he chooses his equipment";
    EXPECT_THAT(client.warnings, ElementsAre(true, false)) << "which hides the warning";
    choice.OnSelectPresetFinished.Raise();
    EXPECT_THAT(client.warnings, ElementsAre(true, false, true));
    choice.OnSelectPreset.Raise({});
    EXPECT_THAT(client.warnings, ElementsAre(true, false, true, false));
    client.Run(1);
    choice.OnSelectPresetFinished.Raise();
    EXPECT_THAT(client.warnings, ElementsAre(true, false, true, false, true));
    EXPECT_TRUE(Vexnet::NetworkEnviroment::IsActive());
    // The timer stood at 3 of its 5 seconds, as it also ran while the warning was hidden. These 4
    // take it past the end.
    client.Run(4);
    EXPECT_FALSE(Vexnet::NetworkEnviroment::IsActive()) << "the match is left";
    EXPECT_EQ(BattleAfkWarden::SpawnedInstance(), nullptr);
    EXPECT_FALSE(client.warnings.back());
    EXPECT_THAT(client.told, ElementsAre("main", testing::HasSubstr("last 30 seconds gets no rewards")))
        << "so that he comes back";
}

TEST(AfkWarden, OnlyPlayersOfOnlineMatchesAreWatched) {
    WatchedClient client;
    BattleAfkWarden* warden = BattleAfkWarden::SpawnedInstance();
    // The client has a warden already, so a second call returns that one and complains.
    EXPECT_EQ(BattleAfkWarden::Spawn(nullptr), warden);
    EXPECT_THAT(client.complaints, testing::Contains("AFK warden spawn failed: there's already some warden spawned"));
    LocalSettings::Instance().IsSpectator = true;
    EXPECT_EQ(BattleAfkWarden::Spawn(nullptr), nullptr);
    // A refused spawn also removes the warden that was there.
    EXPECT_EQ(BattleAfkWarden::SpawnedInstance(), nullptr);
    // Put back, so that the next refusal has its own reason.
    LocalSettings::Instance().IsSpectator = false;
    LeaveToABot(true);
    EXPECT_EQ(BattleAfkWarden::Spawn(nullptr), nullptr);
    LeaveToABot(false);
    LocalSwitch::Find("_isAfkWardenEnabled")->Set(false);
    EXPECT_EQ(BattleAfkWarden::Spawn(nullptr), nullptr);
    TestMatch offline(1);
    ASSERT_TRUE(offline.Start());
    EXPECT_EQ(BattleAfkWarden::SpawnedInstance(), nullptr);
}
