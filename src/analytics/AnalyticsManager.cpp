#include "analytics/AnalyticsManager.h"

#include "account/Account.h"
#include "analytics/AnalyticsEvent.h"
#include "analytics/BattleAnalytics.h"
#include "battle_net/NetworkEnviroment.h"
#include "config/settings/ABTestConfig.h"
#include "core/util/PrefsUtils.h"
#include "core/util/UserUtils.h"
#include "engine/device/Device.h"
#include "engine/world/Time.h"
#include "progression/PlayerProgressionConfig.h"
#include "session/ClientManager.h"
#include "ui/framework/UIManager.h"

namespace Utils {

REFLECT(AnalyticsManager, Engine::Component)

namespace {

constexpr const char* PREF_APP_ACTIVE_TIME = "pref_app_active_time";

// "StarterKitB"; only the first active test counts.
std::string GetTestGroup() {
    const std::optional<Meta::ABTest>& test = Game::ABTestConfig::Instance()->ActiveTests();
    if (!test || test->group == Meta::ABTestGroup::None)
        return "None";
    return std::string(Engine::EnumName(test->id)) + std::string(Engine::EnumName(test->group));
}

} // namespace

void AnalyticsManager::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    _activeTime = PrefsUtils::GetInt(PREF_APP_ACTIVE_TIME);
    _startTime = Engine::Time::UtcNow();
    AnalyticsEvent::Create("Launch").Send();
    StartRoutine(NewPlayerExperience());
}

void AnalyticsManager::OnApplicationPause(bool paused) {
    if (paused)
        StopActiveTime();
    else
        _startTime = Engine::Time::UtcNow();
}

void AnalyticsManager::OnApplicationQuit() {
    AnalyticsEvent::Create("Quit").Send();
    StopActiveTime();
    SingletonCrossSceneAutoCreate::OnApplicationQuit();
}

int AnalyticsManager::ActiveTime() const {
    return static_cast<int>(_activeTime + (_startTime ? Engine::Time::UtcNow() - *_startTime : 0));
}

void AnalyticsManager::StopActiveTime() {
    _activeTime = ActiveTime();
    _startTime.reset();
    PrefsUtils::SetInt(PREF_APP_ACTIVE_TIME, ActiveTime());
}

Engine::Routine AnalyticsManager::NewPlayerExperience() {
    using Analitycs::BattleAnalytics;
    using Game::ClientManager;
    constexpr int lastObservedLevel = 3;
    while (!Game::Account::IsInstanceCreated() || !Game::UIManager::HasInstance())
        co_await Engine::Seconds(1);
    while (Game::PlayerProgressionConfig::Instance()->GetLevel(Game::Account::Instance().Experience()) <=
           lastObservedLevel) {
        const std::string screen =
            Game::UIManager::HasInstance() ? Game::UIManager::Instance()->CurrentScreenName() : std::string();
        if (screen.empty()) {
            co_await Engine::NextFrame();
            continue;
        }
        AnalyticsEvent event = AnalyticsEvent::Create("NewPlayerExperience");
        event.AddHeroParams(false).AddParams({{"screen", screen}});
        if (ClientManager::HasInstance() && ClientManager::Instance()->State() == ClientManager::ClientState::Playing) {
            const int kills = BattleAnalytics::KillsCount();
            const int ends = kills + BattleAnalytics::DeathsCount();
            event.AddParams({{"killRate", ends == 0 ? -1 : static_cast<double>(kills) / ends},
                             {"matchTime", Vexnet::NetworkEnviroment::Now() / 1000},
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
}

} // namespace Utils
