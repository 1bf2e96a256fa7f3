/*
 * Checks how LocalSettings passes between memory and the JSON text in the preferences: defaults on
 * a first run, text that is partial, broken or impossible, and two clients sharing one folder.
 * Tests that plant a text do so before they first ask for the instance, so that it is there to be
 * read. They then change settings through the setters and look at the getters, at the stored JSON,
 * or at how often OnChanged was raised.
 */
#include "core/settings/LocalSettings.h"
#include "core/audio/AudioConfig.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/util/PrefsUtils.h"
#include "engine/TestWorld.h"
#include "engine/device/Preferences.h"
#include "engine/json/Json.h"

#include <gmock/gmock.h>

using namespace Game;
using Engine::Json;
using Utils::PrefsUtils;
using AuthenticationType = LocalSettings::AuthenticationType;
using NotificationType = LocalSettings::NotificationType;

namespace {

struct LocalSettingsTest : testing::Test {
    // The key is spelled out here while other tests write through PREF_KEY, so both have to name
    // the same entry. The text is parsed anew at every call and shows what is stored at that
    // moment.
    static Json Stored() { return Json::Parse(PrefsUtils::GetString("LocalSettings0.994")); }

    TestWorld world;
};

TEST_F(LocalSettingsTest, FirstRunStoresTheDefaultsAndEveryChangeFollows) {
    LocalSettings& settings = LocalSettings::Instance();
    // Asking for the instance is enough to have the defaults written: no setter has run before
    // this read.
    const Json first = Stored();
    EXPECT_EQ(first["_sensitivity"].AsDouble(), 2);
    EXPECT_EQ(first["_masterVolume"].AsInt(), 100);
    EXPECT_EQ(first["_graphicsQuality"].AsInt(), -1);
    EXPECT_EQ(first["_vsyncMode"].AsInt(), 2);
    EXPECT_TRUE(first["_showBullets"].AsBool());
    // The fallback of -1 tells a missing entry from a stored 0.
    EXPECT_EQ(first["_uiLayoutDataV2"]["fireButton"]["position"]["x"].AsDouble(-1), 0);

    int changes = 0;
    LocalSettings::OnChanged().Add([&] { ++changes; });
    // 9 lies above the range and is cut to 4, as the stored value shows below.
    settings.SetSensititvity(9);
    settings.SetAlternativeCarControlsPosition({3, 4});
    // A plain field, so assigning it raises no OnChanged: three changes are made here and two are
    // counted.
    settings.ActivePreset = 2;
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(Stored()["_sensitivity"].AsDouble(), 4);
    EXPECT_EQ(Stored()["_alternativeCarControlsPosition"]["y"].AsDouble(), 4);
}

TEST_F(LocalSettingsTest, StoredTextIsReadAsFarAsItGoes) {
    PrefsUtils::SetString(LocalSettings::PREF_KEY, R"({"_sessionsCount": 7, "_gone": 1, "_graphicsQuality": 2,
        "_lastBattlePrefs": {"_playerSessionId": "a", "_mutedPlayerIds": ["x"]}, "_notification": null})");
    LocalSettings& settings = LocalSettings::Instance();
    EXPECT_EQ(settings.SessionsCount(), 7);
    EXPECT_EQ(settings.Sensititvity(), 2);
    EXPECT_EQ(settings.CurrentGraphicsQuality(), GraphicsQualityManager::Preset::High);
    EXPECT_TRUE(settings.LastBattlePrefs().IsPlayerMuted("x"));
    // Mutes belong to one player session. Going from "a" to "b" drops "x", which is why "y" later
    // stands at index 0.
    settings.LastBattlePrefs().SetPlayerSessionId("b");
    EXPECT_FALSE(settings.LastBattlePrefs().IsPlayerMuted("x"));
    settings.LastBattlePrefs().SavePlayerMuteState("y", true);
    EXPECT_EQ(Stored()["_lastBattlePrefs"]["_mutedPlayerIds"][0].AsString(), "y");
}

// Two clients with the same folder, and one after them.
TEST_F(LocalSettingsTest, WhatAnotherClientChangedStays) {
    LocalSettings::Instance().SetMasterVolume(80);
    Engine::Preferences::Save();
    // The folder is captured while the first world is still current. Inside, it has to be set
    // before the instance is asked for, or the client would read a folder of its own.
    const auto run = [folder = Engine::Storage::Folder()](Engine::World& client, auto call) {
        Engine::World::Scope scope(client);
        Engine::Storage::SetFolder(folder);
        call(LocalSettings::Instance());
        Engine::Preferences::Save(); // as soon happens by itself
    };
    // On its second visit the other client still remembers volume 80, while 30 has been stored
    // meanwhile. It changes the sensitivity alone, so writing back its whole memory would undo the
    // 30 that the next client expects.
    Engine::World other, next;
    run(other, [](LocalSettings& settings) { EXPECT_EQ(settings.MasterVolume(), 80); });
    LocalSettings::Instance().SetMasterVolume(30);
    Engine::Preferences::Save();
    run(other, [](LocalSettings& settings) { settings.SetSensititvity(3); });
    run(next, [](LocalSettings& settings) {
        EXPECT_EQ(settings.MasterVolume(), 30);
        EXPECT_EQ(settings.Sensititvity(), 3);
    });
}

TEST_F(LocalSettingsTest, UnreadableTextIsReplacedByDefaults) {
    // The text breaks off after the comma. Even the 7 that could be made out is dropped, and a
    // whole object is stored again.
    PrefsUtils::SetString(LocalSettings::PREF_KEY, R"({"_sessionsCount": 7,)");
    EXPECT_EQ(LocalSettings::Instance().SessionsCount(), 0);
    EXPECT_TRUE(Stored().IsObject());
}

TEST_F(LocalSettingsTest, ImpossibleValuesArePassedOver) {
    // Values are judged one by one: the valid 50 survives among its broken neighbours, -3.0 gives
    // way to the default 2, and 1e30 ends at 1.
    PrefsUtils::SetString(LocalSettings::PREF_KEY, R"({"_graphicsQuality": 77, "_vsyncMode": 99, "_sensitivity": -3.0,
        "_masterVolume": 50, "_musicVolume": 1e30})");
    const LocalSettings& settings = LocalSettings::Instance();
    EXPECT_EQ(settings.UserDefinedGraphicsQuality(), GraphicsQualityManager::Preset::None);
    EXPECT_EQ(settings.VSyncMode(), GraphicsQualityManager::VSyncMode::EverySecondVBlank);
    EXPECT_EQ(settings.Sensititvity(), 2);
    EXPECT_EQ(settings.MasterVolume(), 50);
    EXPECT_EQ(settings.MusicVolume(), 1);
}

TEST_F(LocalSettingsTest, SignInWithThePlatformLastsForTheRun) {
    const struct {
        // Social is stored as 2, yet a new LocalSettings reads 2 as None, while 3 is kept across
        // runs.
        int stored;
        AuthenticationType read;
    } cases[] = {{0, AuthenticationType::None}, {2, AuthenticationType::None}, {3, AuthenticationType::VostrelinId}};
    for (const auto& [stored, read] : cases) {
        PrefsUtils::SetInt("pref_auth_type", stored);
        EXPECT_EQ(LocalSettings().AuthType(), read);
    }
    int changes = 0;
    LocalSettings::OnChanged().Add([&] { ++changes; });
    LocalSettings settings;
    settings.SetAuthType(AuthenticationType::Social);
    settings.SetAuthType(AuthenticationType::Social);
    EXPECT_EQ(settings.AuthType(), AuthenticationType::Social);
    EXPECT_EQ(PrefsUtils::GetInt("pref_auth_type"), 2);
    EXPECT_EQ(changes, 1);
}

TEST_F(LocalSettingsTest, VolumesAndSwitchesFollowEachOther) {
    LocalSettings& settings = LocalSettings::Instance();
    // A volume at this value counts as off. It is taken from the configuration, so tuning it
    // doesn't break the test.
    const float least = AudioConfig::Instance().audioVolumeMin;
    settings.SetMusicVolume(least);
    EXPECT_FALSE(settings.IsMusicEnabled());
    settings.SetMasterVolume(150);
    EXPECT_EQ(settings.MasterVolume(), 100);
    EXPECT_EQ(settings.MusicVolume(), least);
    settings.SetMasterVolume(50);
    settings.SetIsMusicEnabled(true);
    EXPECT_EQ(settings.MusicVolume(), settings.MaxVolume());
    EXPECT_NEAR(settings.MaxVolume(), 0.5f, 0.001f);

    settings.SetSoundVolume(0.3f);
    settings.SetIsSoundEnabled(false);
    settings.SetMusicVolume(0.4f); // the page with both sliders tells of both, and what is off stands at the least
    // Sound is off at this point, so the least must not replace the remembered 0.3, or switching
    // it on would bring back silence.
    settings.SetSoundVolume(least);
    settings.SetIsSoundEnabled(true);
    EXPECT_EQ(settings.SoundVolume(), 0.3f);

    EXPECT_EQ(settings.MasterVolume(), 50) << "it has a slider of its own";
    settings.SetMasterVolume(30);
    EXPECT_EQ(settings.MusicVolume(), settings.SoundVolume());
    settings.SetMasterVolume(0);
    settings.SetIsSoundEnabled(false);
    settings.SetIsSoundEnabled(true);
    EXPECT_EQ(settings.SoundVolume(), 1) << "what is on is heard";

    // A slider on its way down passes volumes that can hardly be heard. The 0.01 just before the
    // end must not be what the switch brings back, so 1 is expected.
    for (const float pulled : {0.5f, 0.01f, least}) { // down, with both sliders
        settings.SetMusicVolume(pulled);
        settings.SetSoundVolume(pulled);
    }
    settings.SetIsSoundEnabled(true);
    EXPECT_EQ(settings.SoundVolume(), 1);
}

TEST_F(LocalSettingsTest, NotificationsAreTurnedOverByKind) {
    LocalSettings::NotificationPrefs& wanted = LocalSettings::Instance().Notification();
    EXPECT_TRUE(wanted.IsEnable(NotificationType::All));
    // Returns whether the kind is wanted after the change: false now, true when it is turned over
    // again.
    EXPECT_FALSE(wanted.ChangeAvailability(NotificationType::Events));
    EXPECT_EQ(Stored()["_notification"]["_notificationsStatus"].AsInt(), 27);
    EXPECT_TRUE(wanted.ChangeAvailability(NotificationType::Events));
}

TEST_F(LocalSettingsTest, TestModeNeedsARunWithoutMetaServer) {
    LocalSettings::Instance().SetTestMode(true);
    EXPECT_TRUE(LocalSettings::Instance().TestMode());
    LaunchParams::Init(Engine::ConfigAsset::Create<LaunchParamsData>());
    // No setter has run since TestMode() was true: the answer depends on the launch parameters as
    // well as on the setting.
    EXPECT_FALSE(LocalSettings::Instance().TestMode());
}

} // namespace
