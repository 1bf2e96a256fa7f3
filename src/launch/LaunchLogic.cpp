/*
 * Takes the game from its first frame to a running server or to the menu. Awake settles the launch
 * parameters, then one routine obtains consent, loads the extra scene and branches: a server gets
 * its network type, quality and frame rate, a client its managers, the meta connection and the
 * menu scene. The order in CreateManagers and ConnectToMetaServer matters, as later steps rely on
 * the stored configuration, the singletons and the event handlers set up before them. Calls to
 * Instance whose result isn't used are there to create the object.
 */
#include "launch/LaunchLogic.h"

#include "account/LastSeenAccount.h"
#include "account/ServiceActions.h"
#include "analytics/AnalyticsManager.h"
#include "analytics/AnalyticsTransports.h"
#include "analytics/ServerAnalytics.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/input/MappedInputManager.h"
#include "config/patch/DataUpdateManager.h"
#include "content/look/UIConfig.h"
#include "core/assets/GameResources.h"
#include "core/frame/FramerateCounter.h"
#include "core/frame/RoutinesHelper.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/CommandLineArgProcessor.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/MaintenanceManager.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Environment.h"
#include "engine/device/Preferences.h"
#include "engine/device/RemoteSettings.h"
#include "engine/device/SystemServices.h"
#include "engine/graphics/Display.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/world/Application.h"
#include "engine/world/Time.h"
#include "launch/ConfigurationTrial.h"
#include "launch/DeepLinks.h"
#include "launch/MemoryWarden.h"
#include "meta/ServerConnectionMain.h"
#include "platform/AndroidQuellbrimHelper.h"
#include "platform/QORVManager.h"
#include "progression/competitions/Competitions.h"
#include "progression/teasers/TeasersConfig.h"
#include "session/ClientManager.h"
#include "session/GameServerConfig.h"
#include "session/RegionPrioritiesCalculator.h"
#include "session/RegionPrioritiesConfig.h"
#include "social/Friends.h"
#include "social/Group.h"
#include "social/clan/Clan.h"
#include "ui/battle/SpectatorManager.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/TrackingPermission.h"
#include "ui/popups/DialogMessage.h"
#ifndef RELEASE_VERSION
#include "devtools/testing/TestsLauncher.h"
#endif

#include <algorithm>

namespace Game {

REFLECT(LaunchLogic, Engine::Component, FIELD(_launchConfig), FIELD(_launchDataSceneName), FIELD(_dialogMessage),
        FIELD(_minimumWaitTime))

using Engine::NextFrame, Engine::Preferences, Engine::Scenes, Engine::Seconds, Engine::Until;

namespace {

// Its presence alone means consent; the stored value isn't read here.
constexpr std::string_view PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED = "PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED";

constexpr std::string_view ANDROID_WRITE_PERMISSION = "android.permission.WRITE_EXTERNAL_STORAGE";

// They take the longest; what is shown after them moves evenly.
Engine::Routine FirstFrames() {
    for (int i = 0; i < 5; ++i)
        co_await NextFrame();
}

const Engine::WorldLocal<ABTestIdfaRequestIos> idfaRequestTest;

// A squad that plays zombies takes its members along; who is in a match comes from its result.
bool FollowGroup(const Meta::GroupInfo& group) {
    const ClientManager& session = *ClientManager::Instance();
    // False leaves everything as it is: for another kind of squad, when the mode is active
    // already, or while the session isn't idle.
    if (group.groupType != Meta::GroupType::Zombie || session.IsZombieModeActive() || !session.IsIdle())
        return false;
    // Without an interface yet, a flag is left for it to act on once it awakes.
    if (UIManager::HasInstance())
        UIManager::Instance()->ActivateZombieModeScreenAndHideEverything();
    else
        UIManager::activateZombieModeScreenOnAwake() = true;
    return true;
}

} // namespace

void LaunchLogic::Awake() {
    // First, because the routine started below asks LaunchParams whether this is a server.
    InitLaunchParams(*_launchConfig);
    GraphicsQualityManager::Instance().UpdateQuality(); // for what is shown before the managers are there
    // LoadScene counts its minimum wait from here.
    _awakeTime = Engine::Time::Now();
    StartRoutine(StartRoutine());
}

void LaunchLogic::InitLaunchParams(const LaunchConfig& config) {
    // Once set, the parameters stay; parsing again would also append the arguments to argsString a
    // second time.
    if (LaunchParams::IsInited())
        return;
    // The arguments are written into the configured data before Init takes it, so they can
    // override what the configuration says.
    ProcessCommandLineArgs(config.LaunchParamsData()->Data());
    LaunchParams::Init(*config.LaunchParamsData());
}

void LaunchLogic::ProcessCommandLineArgs(LaunchParams::Data& data) {
    const std::vector<std::string>& arguments = Engine::Application::Arguments();
    std::string& line = CommandLineArgProcessor::argsString();
    for (const std::string& argument : arguments)
        line += (line.empty() ? "" : " ") + argument;
    // PreprocessAll gets the data before any single argument is processed. Each Process call then
    // receives the whole list and an index, not the text alone.
    CommandLineArgProcessor::PreprocessAll(data);
    for (std::size_t i = 0; i < arguments.size(); ++i)
        CommandLineArgProcessor::Process(arguments, static_cast<int>(i), data);
}

Engine::Routine LaunchLogic::StartRoutine() {
    co_await FirstFrames();
    // A server or a test run has nobody to press the button, and the routine below would wait for
    // it without end.
    if (!LaunchParams::Server() && !LaunchParams::IsTestLaunched() &&
        !Preferences::HasKey(PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED))
        co_await ShowTermsOfUseAndPrivacyPolicyRoutine();
    if (!_launchDataSceneName.empty()) {
        const auto load = Scenes::LoadAdditive(_launchDataSceneName);
        // A failed load ends the wait too; otherwise the launch would hang here.
        co_await Until([load] { return load->IsDone() || load->HasFailed(); });
    }
    co_await NextFrame();
    Utils::FramerateCounter::Instance();
    Utils::AnalyticsManager::Instance();
    if (LaunchParams::Server())
        StartServer();
    else
        StartClient();
}

Engine::Routine LaunchLogic::ShowTermsOfUseAndPrivacyPolicyRoutine() {
    co_await FirstFrames();
    UI::DialogMessage::Content content;
    content.message = TextsManager::GetTextFormat("By clicking the OK button, I acknowledge that I have read and "
                                                  "understand the <color={0}>Privacy Policy</color>.",
                                                  UIConfig::Instance().GoldColorHex());
    content.ok = UI::DialogMessage::Button{.onClick = [this] {
        // Saved at once, so that the consent isn't lost if the game is killed right after. The
        // same key releases the wait below.
        Preferences::SetInt(PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED, 1);
        Preferences::Save();
        _dialogMessage->Hide(false);
    }};
    ShowDialogAboutTerms(std::move(content));
    // Waits for the key and not for the dialog, so closing the dialog alone doesn't let the launch
    // go on.
    co_await Until([] { return Preferences::HasKey(PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED); });
    co_await Seconds(0.2f);
}

// Its text leads to them. Where there is no browser the dialog tells their address.
void LaunchLogic::ShowDialogAboutTerms(UI::DialogContent content) {
    content.useOnShowAudio = false;
    content.canBeHided = false;
    // The copy is taken before onTextClick is set, so once the address is shown a click on the
    // text does nothing more and can't append the address twice. The copy keeps the button and the
    // two flags above.
    content.onTextClick = [this, content] {
        const std::string address = TextsManager::GetLegalTermsLink();
        if (Engine::SystemServices::Current().OpenLink(address))
            return;
        UI::DialogContent told = content;
        told.message += "\n\n" + address;
        _dialogMessage->SetContent(std::move(told));
    };
    _dialogMessage->SetContent(std::move(content));
    _dialogMessage->Show(false);
}

Engine::Routine LaunchLogic::RequestPermissionsRoutine() {
    co_await FirstFrames();
    // Asks again whenever the dialog has gone without a grant, and notices within about 0.3
    // seconds a permission given elsewhere, such as in the system's settings.
    while (!Engine::SystemServices::Current().HasPermission(ANDROID_WRITE_PERMISSION)) {
        if (!_dialogMessage->IsVisible())
            RequestPermissions();
        co_await Seconds(0.3f);
    }
}

// Who has refused for good can change that only in the system's settings.
void LaunchLogic::RequestPermissions() {
    UI::DialogMessage::Content content;
    content.message =
        _isPermissionRefused
            ? TextsManager::GetText("dialog_message_android_permissions_settings")
            : TextsManager::GetTextFormat(
                  "dialog_message_android_permissions",
                  TextsManager::GetTextFormat("dialog_message_terms_and_privacy", UIConfig::Instance().GoldColorHex()));
    content.ok = UI::DialogMessage::Button{.onClick = [this] {
        _dialogMessage->Hide(false);
        if (_isPermissionRefused)
            return Utils::AndroidQuellbrimHelper::OpenAppSettings();
        Engine::SystemServices::Current().RequestPermission(
            ANDROID_WRITE_PERMISSION, [this](Engine::PermissionAnswer answer) {
                // Set anew by each answer; only a refusal for good switches the next dialog to the
                // text and button that lead to the settings.
                _isPermissionRefused = answer == Engine::PermissionAnswer::DeniedForGood;
            });
    }};
    ShowDialogAboutTerms(std::move(content));
}

void LaunchLogic::StartServer() {
    Vexnet::NetworkEnviroment::SetType(Vexnet::NetworkType::Server);
    Utils::Analitycs::ServerAnalytics::Init();
    LocalSettings& settings = LocalSettings::Instance();
    using Quality = GraphicsQualityManager;
    const bool isSlow = LaunchParams::Use30fps();
    // On a 60 Hz display every second blank gives 30 frames, the same as the target below.
    settings.SetVSyncMode(isSlow ? Quality::VSyncMode::EverySecondVBlank : Quality::VSyncMode::EveryVBlank);
    settings.SetUserDefinedGraphicsQuality(Quality::Preset::Server);
    Quality::Instance().ApplyQualitySettings();
    // A reference, so the assignment changes the display's own setting. It comes after
    // ApplyQualitySettings, so this rate has the last word.
    int& frameRate = Engine::Display::Current().targetFrameRate;
    frameRate = isSlow ? 30 : 60;
    Engine::Log::Info("{0}", Engine::EnumName(settings.VSyncMode()));
    Engine::Log::Warning("targetFrameRate {0}", frameRate);
}

void LaunchLogic::CreateManagers() {
    if (LaunchParams::ReleaseVersion)
        Engine::Log::SetMinimumLevel(Engine::LogLevel::Warning);
    // Without the meta server no stored configuration is applied, neither the server's nor a
    // developer's.
    if (!LaunchParams::WithoutMeta()) {
        ConfigurationTrial::Instance()->ApplySaved(); // the login names it to the server, so it must be in force
        if (!LaunchParams::ReleaseVersion)
            DataUpdateManager::dataPatch().TryApplySave("TestDataPatch"); // a developer's own, if there is one
    }
    Account::Instance(); // there before a login fills it
    Utils::AndroidQuellbrimHelper::ReadDeviceInfo();
    GraphicsQualityManager::Instance().UpdateQuality();
    ClientManager::Instance();
    if (std::string address = Engine::Environment("QUELLBRIM_REMOTE_SETTINGS"); !address.empty())
        Engine::RemoteSettings::FetchFrom(std::move(address));
    MaintenanceManager::Instance();
    GameResources::Instance();
    Utils::RoutinesHelper::Instance();
    MemoryWarden::Instance();
    ABTestConfig::Instance().AddListener(*idfaRequestTest);

    QORVManager::Instance();                // before anybody logs in
    AppsFlyerManager::InitializeInstance(); // each hears of an event after the one before it has added to it
    AmplitudeManager::InitializeInstance();
    FacebookManager::InitializeInstance();
    LocalSettings& settings = LocalSettings::Instance();
    settings.SetSessionsCount(settings.SessionsCount() + 1);
    // Sent after the analytics managers above are initialized, so that they can take part in it.
    Report("inGame", {{"SystemMemorySize", Engine::Device::Info().systemMemory},
                      {"GamepadName", MappedInputManager::Instance()->GetFirstJoystickName()}});

    // Comes before the connection is opened, so that the remembered clan can't overwrite what the
    // server says later.
    LastSeenAccount::RestoreClan();
    if (!LaunchParams::WithoutMeta())
        ConnectToMetaServer();
    else if (LaunchParams::Port() != 0)
        GameServerConfig::Instance().overrideGameServerPortWithoutMeta = LaunchParams::Port();
}

void LaunchLogic::ConnectToMetaServer() {
    // Handlers are registered before Connect in the last line, so that no early event goes
    // unheard.
    Clan::Instance().RegisterMetaServerEventHandlers();
    Group::Instance().RegisterMetaServerEventHandlers();
    Friends::Instance().RegisterMetaServerEventHandlers();
    Competition::CompetitionsHelper::Instance().RegisterMetaServerEventHandlers();
    SpectatorManager::RegisterMetaServerEventHandlers();
    TeasersConfig::FollowUse();
    Meta::ServerConnectionMain::FollowGroup() = &FollowGroup;
    // Who the player is and how far he has come decides what is on.
    const auto update = [] {
        // The schedule's caches depend on the account, so a new player or version makes them
        // stale.
        ScheduleConfig::Instance().ClearCaches();
    };
    Account::OnPlayerIdChanged().Add(update);
    Account::OnVersionChanged().Add(update);
    // The account, the configuration and the analytics agree: without a connection nobody takes them.
    RegionPrioritiesCalculator::RegionPrioritiesUpdated().Add([](const RegionPrioritiesCalculator::Ranks& ranks) {
        if (Meta::ServerConnection::Instance()->IsUseless())
            return;
        ServiceActions::Instance().UpdateRegionPriorities({ranks.begin(), ranks.end()}, false);
        RegionPrioritiesConfig::Instance().UpdateRegionPriorities(ranks);
        Utils::AnalyticsManager::Instance()->RegionPrioritiesUpdated(ranks);
    });
    RegionPrioritiesCalculator::InitializeInstance();
    Meta::ServerConnection::OnConnect().Add([] { GraphicsQualityManager::Instance().OnMetaServerConnect(); });
    // The server tells of standings only when they change.
    Meta::ServerConnection::OnAuthed().Add(
        [] { Competition::CompetitionsHelper::Instance().CheckCompetitionStatus(); });
    Meta::ServerConnection::Instance()->Connect(0, LaunchParams::MetaServerAddress());
}

Engine::Routine LaunchLogic::EnterMatch(Meta::MatchType matchType) {
    // HasInstance is tested first, as IsBusy needs the interface to exist. All conditions are
    // looked at anew in each frame, since the interface and the login become ready independently.
    while (!UIManager::HasInstance() || UIManager::Instance()->IsBusy() ||
           !Meta::ServerConnection::Instance()->IsAuthed())
        co_await NextFrame();
    UIManager::Instance()->PlayButtonClick(matchType, {});
}

#ifndef RELEASE_VERSION
namespace {

Engine::Routine LoadTest(const Testing::MatchTestsCollection* tests) {
    const auto load = Scenes::Load(UIConfig::Instance().menuSceneName);
    co_await Until([load] { return load->IsDone() || load->HasFailed(); });
    if (tests) {
        Testing::TestsLauncher::Instance()->LaunchMultipleTests(*tests);
    } else {
        // Null also when the configured collection is of another type. The program then quits, as
        // there are no tests to run.
        Engine::Log::Error("The launch parameters name no tests");
        Engine::Application::Quit();
    }
}

} // namespace
#endif

void LaunchLogic::StartClient() {
    CreateManagers();
#ifndef RELEASE_VERSION
    if (LaunchParams::IsTestLaunched()) {
        // Runs on the helper and not on this component, as it goes on after another scene has
        // loaded. The cast gives null for a missing or different collection, which LoadTest
        // handles.
        Utils::RoutinesHelper::Instance()->StartRoutine(LoadTest(dynamic_cast<Testing::MatchTestsCollection*>(
            _launchConfig->LaunchParamsData()->Data().matchTestsCollection)));
        return;
    }
#endif
    StartRoutine(LoadScene(UIConfig::Instance().menuSceneName));
    DeepLinks::FollowLinks();
    // For tests of many clients at once: they go into a battle royale by themselves.
    if (LaunchParams::NeedDelayedBRStart() && !LaunchParams::WithoutMeta())
        Utils::RoutinesHelper::Instance()->StartRoutine(EnterMatch(Meta::MatchType::BattleRoyale));
}

Engine::Routine LaunchLogic::LoadScene(std::string sceneName) {
    Engine::Log::Info("LoadScene({0})", sceneName);
    const auto load = Scenes::Load(sceneName);
    // Loading goes on in the background, but the scene can't take over until the wait and the
    // quality settings are done.
    load->allowActivation = false;
    // With a minimum of 3 seconds and 1.2 passed since Awake it waits 1.8; after 5 it waits 0.
    // Time spent reading the terms counts too.
    co_await Seconds(std::max(0.0f, _minimumWaitTime - static_cast<float>(Engine::Time::Now() - _awakeTime)));
    GraphicsQualityManager& quality = GraphicsQualityManager::Instance();
    // New settings are applied before the switch, so that the scene comes up with them in force; a
    // false skips the wait.
    if (quality.TryApplyNewQualitySettings())
        co_await Until([&] { return !quality.IsBusy(); });
    load->allowActivation = true;
}

} // namespace Game
