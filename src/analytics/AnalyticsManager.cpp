#include "analytics/AnalyticsManager.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "analytics/BattleAnalytics.h"
#include "analytics/LogAggregator.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "config/ids/IdExtensions.h"
#include "config/settings/ABTestConfig.h"
#include "config/settings/VersionsConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/PrefsUtils.h"
#include "core/util/UserUtils.h"
#include "engine/device/Device.h"
#include "engine/device/PlatformBridge.h"
#include "engine/world/Time.h"
#include "guide/IScreens.h"
#include "meta/MetaConnectionConfig.h"
#include "platform/AndroidQuellbrimHelper.h"
#include "progression/PlayerProgressionConfig.h"
#include "session/ClientManager.h"
#include "session/MatchInfo.h"

#include <algorithm>

namespace Utils {

REFLECT(AnalyticsManager, Engine::Component)

namespace {

constexpr const char* PREF_APP_ACTIVE_TIME = "pref_app_active_time";

// "StarterKitB"; only the first active test counts.
std::string GetTestGroup() {
    const std::optional<Meta::ABTest>& test = Game::ABTestConfig::Instance().ActiveTests();
    if (!test || test->group == Meta::ABTestGroup::None)
        return "None";
    return std::string(Engine::EnumName(test->id)) + std::string(Engine::EnumName(test->group));
}

} // namespace

AnalyticsManager::AnalyticsManager() = default;
AnalyticsManager::~AnalyticsManager() = default;

void AnalyticsManager::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    TryStartAwsLogger();
    AndroidQuellbrimHelper::SetAdvertisingIdCallback();
    Engine::PlatformBridge::OnMessage().Add(this, [this](const std::string& name, const Engine::Json& message) {
        if (name == "OnGetAdvertisingId")
            _advertisingId = message.AsString();
    });
    _activeTime = PrefsUtils::GetInt(PREF_APP_ACTIVE_TIME);
    _startTime = Engine::Time::UtcNow();
    Report("Launch");
    StartRoutine(NewPlayerExperience());
}

void AnalyticsManager::TryStartAwsLogger() {
    const Log::AwsConfig config = Log::AwsConfig::FromEnvironment();
    if (!config.address.empty())
        _logAggregator =
            std::make_unique<Log::LogAggregator>(config, UserUtils::DeviceId(), Log::LogAggregator::Mode::Analytics);
}

void AnalyticsManager::AddInstallParams(Engine::Json& parameters) {
    if (Game::LaunchParams::Server() || !Game::Account::IsInstanceCreated())
        return;
    if (const std::string time = Game::Account::Instance().InstallTime(); !time.empty())
        parameters.Set("install", time);
}

namespace {

// What the player does now, and in which match.
void AddClientState(Engine::Json& fields, const Game::ClientManager& session) {
    const bool isPlaying = session.State() == Game::ClientManager::ClientState::Playing;
    if (isPlaying && session.CurrentMatchInfo() && !session.IsOfflineMatch())
        fields.Set("matchId", session.CurrentMatchInfo()->MatchId);
    fields.Set("clientState",
               isPlaying && session.IsOfflineMatch() ? "PlayingOffline" : Engine::EnumName(session.State()));
}

} // namespace

// Lines of the log are written on any thread, so what they are to say of the game is told beforehand.
void AnalyticsManager::Update() {
    if (!_logAggregator || Engine::Time::RealTime() < _nextFieldsTime)
        return;
    _nextFieldsTime = Engine::Time::RealTime() + 1;
    TellCommonFields();
}

void AnalyticsManager::TellCommonFields() {
    _logAggregator->SetCommonFields(CommonFields());
}

Engine::Json AnalyticsManager::CommonFields() {
    const bool isClient = !Game::LaunchParams::Server();
    Engine::Json fields = Engine::Json::Object();
    fields.Set("ver", Game::VersionsConfig::gameVersion);
    fields.Set("timestamp", ""); // each record's own stands here
    fields.Set("platform", Engine::EnumName(Engine::Device::Info().platform));
    fields.Set("os", Engine::Device::Info().operatingSystem);
    if (isClient && Game::ClientManager::HasInstance())
        AddClientState(fields, *Game::ClientManager::Instance());
    AddInstallParams(fields);
    if (isClient && Game::Account::IsInstanceCreated()) {
        fields.Set("playerId", Game::Account::Instance().PlayerId());
        fields.Set("metaConnectionType", Engine::EnumName(Game::MetaConnectionConfig::Instance().ConnectionType()));
    }
    fields.Set("commitHash", Game::VersionsConfig::Instance().commitHash);
    return fields;
}

void AnalyticsManager::RegionPrioritiesUpdated(const std::map<std::string, int>& ranks) {
    const auto isNearest = [](const auto& region) {
        return region.second == 1;
    };
    const auto current = _region ? ranks.find(*_region) : ranks.end();
    if (current != ranks.end() && isNearest(*current))
        return;
    const auto nearest = std::ranges::find_if(ranks, isNearest);
    _region = nearest == ranks.end() ? std::nullopt : std::optional(nearest->first);
}

void AnalyticsManager::OnApplicationPause(bool paused) {
    if (paused)
        StopActiveTime();
    else
        _startTime = Engine::Time::UtcNow();
}

void AnalyticsManager::OnApplicationQuit() {
    _logAggregator.reset();
    Report("Quit");
    StopActiveTime();
    SingletonCrossSceneAutoCreate::OnApplicationQuit();
}

int AnalyticsManager::ActiveTime() const {
    return static_cast<int>(_activeTime + (_startTime ? Engine::Time::UtcNow() - *_startTime : 0));
}

void AnalyticsManager::OnClearPlayerPrefs() {
    _activeTime = 0;
    _startTime = Engine::Time::UtcNow();
    _clearPrefs = true;
}

void AnalyticsManager::StopActiveTime() {
    _activeTime = ActiveTime();
    _startTime.reset();
    if (!_clearPrefs)
        PrefsUtils::SetInt(PREF_APP_ACTIVE_TIME, ActiveTime());
}

void AnalyticsManager::ProcessClaimedRewards(const std::vector<Game::KitReward>& rewards) {
    for (const Game::KitReward& reward : rewards)
        if (const auto* weapon = Game::CollectibleWeaponIdExtensions::GetData(reward.collectibleWeaponId);
            weapon && reward.type == Meta::KitRewardType::CollectibleWeapon)
            Report(
                "GetCollectionWeapon",
                {{"collectionWeapon", StringUtils::ToUpper(Game::TextsManager::GetText(weapon->nameLocalizationKey))}});
}

Engine::Routine AnalyticsManager::NewPlayerExperience() {
    using Analitycs::BattleAnalytics;
    using Game::ClientManager;
    constexpr int lastObservedLevel = 3;
    // A match without menus has no screens: looking for them would mean to walk the whole scene.
    while (!Game::Account::IsInstanceCreated() || !ClientManager::HasInstance() ||
           !ClientManager::Instance()->HasScreens() || !Game::IScreens::Current())
        co_await Engine::Seconds(1);
    while (Game::PlayerProgressionConfig::Instance().GetLevel(Game::Account::Instance().Experience()) <=
           lastObservedLevel) {
        const std::string screen =
            Game::IScreens::Current() ? Game::IScreens::Current()->CurrentScreenName() : std::string();
        if (screen.empty()) {
            co_await Engine::NextFrame();
            continue;
        }
        AnalyticsEvent event = AnalyticsEvent::Create("NewPlayerExperience");
        const Game::TutorialLogic* tutorial = Game::TutorialLogic::Current();
        const Game::TutorialState lesson = tutorial ? tutorial->State() : Game::TutorialState::None;
        event.AddHeroParams(false).AddParams({{"screen", screen}, {"tutorialState", Engine::EnumName(lesson)}});
        if (ClientManager::HasInstance() && ClientManager::Instance()->State() == ClientManager::ClientState::Playing) {
            const int kills = BattleAnalytics::KillsCount();
            const int ends = kills + BattleAnalytics::DeathsCount();
            event.AddParams({{"killRate", ends == 0 ? -1 : static_cast<double>(kills) / ends},
                             {"matchTime", Vexnet::NetworkEnviroment::Now().InWholeSeconds()},
                             {"isOnline", Vexnet::NetworkEnviroment::IsClient()}});
        }
        event.Send();
        co_await Engine::Seconds(5);
    }
}

void AnalyticsManager::CustomEvent(std::string_view eventName, Engine::Json& eventData) {
    eventData.Set("sourceId", UserUtils::DeviceId());
    eventData.Set("model", Engine::Device::Info().model);
    eventData.Set("testGroup", GetTestGroup());
    for (IAnalyticsTransport* transport : _externalAnalytics) {
        transport->PreprocessParameters(eventData);
        transport->TrackEvent(eventName, eventData);
    }
    if (_logAggregator) {
        TellCommonFields(); // an event may be about their change
        _logAggregator->HandleAnalyticEvent(eventName, eventData);
    }
}

} // namespace Utils
