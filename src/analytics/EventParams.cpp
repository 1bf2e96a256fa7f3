/*
 * Fills an analytics event with parameters from the account, the device, the network world and
 * other sources, and finally hands it to the AnalyticsManager. Most of the methods return the
 * event itself, so that calls can be chained before HandOver, which passes on the parameters
 * gathered by then. Sources that may not exist yet are checked first and replaced by defaults or
 * left out.
 */
#include "core/util/AnalyticsEvent.h"

#include "account/Account.h"
#include "analytics/AnalyticsManager.h"
#include "analytics/AnalyticsTransports.h"
#include "analytics/PercentilesCalculator.h"
#include "analytics/PresetData.h"
#include "battle/BattleManagerModule.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "config/settings/VersionsConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "engine/device/Device.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "meta/MetaConnectionConfig.h"
#include "meta/ServerConnection.h"
#include "platform/QORVManager.h"
#include "progression/PlayerProgressionConfig.h"
#include "social/Friends.h"

namespace Utils {

// Without an account nothing is added, not even the values that don't depend on it. The parameters
// come in two steps: those that are sent in any case, then those that need a signed-in player.
void AnalyticsEvent::AddCommonParams() {
    if (!Game::Account::IsInstanceCreated())
        return;
    const Game::Account& account = Game::Account::Instance();
    const AnalyticsManager* manager = AnalyticsManager::Instance();
    // HasInstance comes before Instance, and a launch without meta counts as not signed in
    // whatever the connection says.
    const bool isAuthed = !Game::LaunchParams::WithoutMeta() && Meta::ServerConnection::HasInstance() &&
                          Meta::ServerConnection::Instance()->IsAuthed();
    // Turns bytes into mebibytes: 268435456 allocated bytes are reported as 256.
    constexpr std::uint64_t mebibyte = 1024 * 1024;
    // Without a manager the active time is 0 and region and advertising id are empty, so the keys
    // are still there. The advertising id goes under gaid on Android and under idfa on every other
    // platform.
    AddParams({{"isAuthed", isAuthed},
               {"playerId", account.PlayerId()},
               {"publicId", account.PublicId()},
               {"appActiveTime", manager ? manager->ActiveTime() : 0},
               {"timeSinceStartup", static_cast<int>(Engine::Time::RealTime())},
               {"appSessions", Game::LocalSettings::Instance().SessionsCount()},
               {"accountLevel", Game::PlayerProgressionConfig::Instance().GetLevel(account.Experience())},
               {"mmr", account.Rating()},
               {"accountAgeDays", account.AccountAgeDays()},
               {"country", Game::QORVManager::HasInstance() ? Game::QORVManager::Instance()->Country() : ""},
               {"region", manager ? manager->Region() : ""},
               {"bundleVersion", Game::VersionsConfig::gameVersion},
               {"currentGraphicsPreset", Engine::EnumName(Game::LocalSettings::Instance().CurrentGraphicsQuality())},
               {Engine::Device::Info().platform == Engine::Platform::Android ? "gaid" : "idfa",
                manager ? manager->AdvertisingId() : ""},
               {"memoryAllocated", Engine::Device::AllocatedMemory() / mebibyte},
               {"metaConnectionType", Engine::EnumName(Game::MetaConnectionConfig::Instance().ConnectionType())}});
    // The event still carries isAuthed as false, which explains why the values below are absent.
    if (!isAuthed)
        return;
    AddParams({{"name", account.Name()},
               {"minRegularMatches", account.MinWeekMatches()},
               {"matchCount", account.MatchesCount()},
               {"matchWin", account.WinsCount()},
               {"mmrMax", account.MaxClaimedRatingReward()}});
    // An unknown number of friends is left out instead of being sent as 0, which would look like a
    // player without friends.
    if (const std::optional<int> friends = Game::Friends::Instance().FriendsCount())
        AddParams({{"friendsCount", *friends}});
}

// Without an AppsFlyerManager a default ConversionData is used, so the three keys are present
// either way.
AnalyticsEvent& AnalyticsEvent::AddConversionParams() {
    const AppsFlyerManager::ConversionData conversion = AppsFlyerManager::HasInstance()
                                                            ? AppsFlyerManager::Instance()->Conversion()
                                                            : AppsFlyerManager::ConversionData();
    return AddParams({{"campaign", conversion.campaign},
                      {"mediaSource", conversion.mediaSource},
                      {"organic", conversion.isOrganic}});
}

// Null is allowed and leaves the event as it is. Otherwise the calculator writes straight into the
// parameters.
AnalyticsEvent& AnalyticsEvent::AddPercentileParams(PercentilesCalculator* calculator) {
    if (calculator)
        calculator->FillParams(_parameters);
    return *this;
}

AnalyticsEvent& AnalyticsEvent::AddHeroParams(bool useBestPreset) {
    // Has to run before Hero() is read, with the same flag that chooses the key; otherwise the
    // hero could belong to an earlier choice.
    Analitycs::PresetData::UpdateFirstOrderPresetData(useBestPreset);
    return AddParams({{useBestPreset ? "MostUsedHero" : "CurrentHero", Analitycs::PresetData::Hero()}});
}

AnalyticsEvent& AnalyticsEvent::AddNetworkWorldParams() {
    Vexnet::NetworkEnviroment::World().FillAnalyticsData(_parameters);
    return *this;
}

// The modules write into the parameters in the order of the list and are told the event's name.
// The pointers aren't checked, so the list must not contain null.
AnalyticsEvent&
AnalyticsEvent::AddParamsFromBattleModules(const std::vector<Game::IBattleManagerModule*>& battleModules) {
    for (Game::IBattleManagerModule* module : battleModules)
        module->AddAnalyticsParams(_eventName, _parameters, {});
    return *this;
}

// Does nothing without a manager; the event isn't kept for later.
void AnalyticsEvent::HandOver() {
    if (AnalyticsManager* manager = AnalyticsManager::Instance())
        manager->CustomEvent(_name, _parameters);
}

} // namespace Utils
