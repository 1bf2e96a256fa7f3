/*
 * Checks two watchers that run beside the game: MaintenanceManager, which follows a remote
 * setting, and MemoryWarden, which reports when a memory limit is reached. Simulated time is moved
 * on with Step and Run. The warden's tests change its configuration and raise the patch event,
 * then look for the outcome in the world's error log and in a recording analytics transport.
 */
#include "analytics/AnalyticsManager.h"
#include "config/patch/DataUpdateManager.h"
#include "core/startup/MaintenanceManager.h"
#include "engine/TestWorld.h"
#include "engine/device/Device.h"
#include "engine/device/RemoteSettings.h"
#include "engine/json/FieldsJson.h"
#include "engine/net/HttpServer.h"
#include "launch/MemoryWarden.h"
#include "launch/MemoryWardenConfig.h"
#include "ui/framework/UIManager.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

using namespace Game;
using Engine::Json;
using Engine::RemoteSettings;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

TEST(MaintenanceManagerTest, TheRemoteSettingIsReadEveryFewMinutes) {
    TestWorld world;
    std::string setting = "{}";
    // The text is captured by reference, so a later change of it is what the next fetch delivers.
    RemoteSettings::SetSource([&] { RemoteSettings::Deliver(Json::Parse(setting)); });
    const MaintenanceManager& manager = *MaintenanceManager::Instance();
    world.Step();
    EXPECT_FALSE(manager.HasMaintenance());

    setting = R"({"maintenance": true})";
    // The new text isn't seen after this one long step; the loop then adds 1000 × 0.3 = 300 in
    // small ones, by the end of which it has been read.
    world.Step(299);
    EXPECT_FALSE(manager.HasMaintenance());
    for (int i = 0; i < 1000; ++i)
        world.Step(0.3);
    EXPECT_TRUE(manager.HasMaintenance());
    // A delivery counts at once, without a step, and a missing key means no maintenance.
    RemoteSettings::Deliver(Json::Object());
    EXPECT_FALSE(manager.HasMaintenance());
}

// Settings that can't be read change nothing.
TEST(MaintenanceManagerTest, TheRemoteSettingsComeFromTheWeb) {
    TestWorld world;
    const HttpServer server({{"/on", {.body = R"({"maintenance": true})"}}, {"/broken", {.body = "<html>"}}});
    const MaintenanceManager& manager = *MaintenanceManager::Instance();
    world.Step();
    for (const char* path : {"/on", "/broken", "/missing"}) {
        RemoteSettings::FetchFrom(server.Address() + path);
        // The wait for "/on" ends as soon as maintenance shows, at the latest after 5000 rounds of
        // 2 ms, about 10 seconds. The other two should change nothing, so they get all 200 rounds,
        // at least 0.4 seconds, for their answer to arrive.
        const bool isAwaited = path == std::string_view("/on");
        for (int i = 0; i < (isAwaited ? 5000 : 200) && !(isAwaited && manager.HasMaintenance()); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            world.Step(0.015);
        }
        EXPECT_TRUE(manager.HasMaintenance()) << path;
    }
}

// Records each event with its limit as one string, such as "MemoryAlert 0.01;", so that a repeated
// alert shows up as a longer text.
struct Transport : Utils::IAnalyticsTransport {
    void TrackEvent(std::string_view event, const Json& parameters) override {
        events += std::string(event) + " " + parameters["currentMemoryLimit"].ToText() + ";";
    }
    std::string events;
};

struct MemoryWardenTest : testing::Test {
    TestWorld world;
    Transport analytics;

    void SetUp() override {
        // Platform and model must match the iOS settings and the "_deviceId" that Configure
        // writes, or no limit would apply.
        Engine::Device::Info().platform = Engine::Platform::IPhone;
        Engine::Device::Info().model = "Phone";
        Utils::AnalyticsManager::Instance()->RegisterExternalAnalytic(analytics);
        DataUpdateManager::OnPatchApplied();
        world.ForgetLog();
    }

    // As a data patch would change them.
    static void Configure(bool isEnabled, double limit) {
        Json phone = Json::Object(), other = Json::Object(), settings = Json::Object(), config = Json::Object();
        phone.Set("_deviceId", "Phone");
        phone.Set("_memoryLimit", limit);
        // A second entry for the same device, without a limit. The alerts name 0.01, so the first
        // entry is the one that counts.
        other.Set("_deviceId", "Phone");
        settings.Set("_isEnabled", isEnabled);
        settings.Set("_checkInterval", 10);
        settings.Set("_limitExceededBehaviour", Json::Parse(R"({"_sendAnalytics": true, "_logError": true})"));
        Json& limits = settings.Set("_devicesMemoryLimits", Json::Array());
        limits.Add(phone);
        limits.Add(other);
        config.Set("_platfomSettingsIOS", settings);
        // The values are written before the event is raised, so that listeners find the new ones.
        Engine::FromJson(config, MemoryWardenConfig::Instance());
        DataUpdateManager::OnPatchApplied().Raise();
    }
};

// Limits that the process stays below, or is above from the start.
constexpr double never = 1e6, always = 0.01;

TEST_F(MemoryWardenTest, ReportsOnceThatTheLimitIsReached) {
    Configure(true, never);
    const MemoryWarden& warden = *MemoryWarden::Instance();
    world.Run(1);
    Configure(true, always);
    // The interval is 10: 1 + 8 = 9 is too early, and the next 2 bring it to 11.
    world.Run(8);
    EXPECT_THAT(world.Errors(), IsEmpty()) << "the interval has not passed";
    world.Run(2);
    EXPECT_THAT(world.Errors(), ElementsAre(HasSubstr("Application memory limit exceeded! Allocated: ")));
    EXPECT_EQ(analytics.events, "MemoryAlert 0.01;");
    EXPECT_FALSE(warden.IsEnabled());
    // Having reported, the warden has switched itself off, and a new patch doesn't wake it.
    Configure(true, always);
    world.Run(11);
    EXPECT_EQ(world.Errors().size(), 1u);
}

TEST_F(MemoryWardenTest, LooksAfterEachChangeOfScreen) {
    Configure(true, never);
    MemoryWarden::InitializeInstance();
    world.Run(0.1);
    auto& screens = Engine::SceneObject::Create("Screens").AddComponent<UIManager>();
    world.Run(0.1);
    analytics.events.clear();
    Configure(true, always);
    // Only about 0.2 of the interval of 10 has passed, so this alert comes from the change of
    // screen and not from the timer.
    screens.OnScreenChangeEnd.Raise();
    EXPECT_EQ(analytics.events, "MemoryAlert 0.01;");
    screens.OnScreenChangeEnd.Raise();
    EXPECT_EQ(analytics.events, "MemoryAlert 0.01;") << "it has been told";
}

TEST_F(MemoryWardenTest, SleepsWhileTheConfigurationSwitchesItOff) {
    Configure(false, always);
    const MemoryWarden& warden = *MemoryWarden::Instance();
    world.Run(0.1);
    EXPECT_FALSE(warden.IsEnabled());
    // A warden that was off by configuration and has told nothing yet wakes with the patch, and
    // checks within 0.1 instead of waiting for a whole interval.
    Configure(true, always);
    EXPECT_TRUE(warden.IsEnabled());
    world.Run(0.1);
    EXPECT_EQ(analytics.events, "MemoryAlert 0.01;");
}

} // namespace
