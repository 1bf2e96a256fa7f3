#include "analytics/AnalyticsTransports.h"

#include "core/util/UserUtils.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Environment.h"
#include "engine/device/PlatformBridge.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

using Engine::Json;

REFLECT(AmplitudeManager, Engine::Component)
REFLECT(AppsFlyerManager, Engine::Component)
REFLECT(FacebookManager, Engine::Component)

namespace {

template <class Names>
bool Has(const Names& names, std::string_view name) {
    return std::ranges::find(names, name) != std::end(names);
}

constexpr std::string_view usageEvents[] = {"SendFriendInvite", "RespondToFriendInvite", "MatchStarted",
                                            "MatchFinished",    "FirstTimeLogin",        "inGame"};
constexpr std::string_view userProperties[] = {"isAuthed",
                                               "region",
                                               "gaid",
                                               "currentGraphicsPreset",
                                               "metaConnectionType",
                                               "matchWin",
                                               "friendsCount",
                                               "ver",
                                               "install",
                                               "matchCount",
                                               "name",
                                               "playerId",
                                               "SystemMemorySize",
                                               "appActiveTime",
                                               "accountAgeDays",
                                               "accountLevel",
                                               "appSessions",
                                               "sourceId",
                                               "idfa",
                                               "mmr",
                                               "minRegularMatches"};
constexpr std::string_view leftOut[] = {"mediaSource", "platform",  "os",       "firstTime", "country",
                                        "model",       "timestamp", "campaign", "organic"};
constexpr std::string_view attributionEvents[] = {"TutorialFinish", "Login1"};

std::string PlainText(const Json& value) {
    return value.IsNull()     ? ""
           : value.IsBool()   ? (value.AsBool() ? "True" : "False")
           : value.IsString() ? value.AsString()
                              : value.ToText();
}

} // namespace

void AmplitudeManager::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    constexpr int timeBetweenSessionsMs = 900'000;
    if (Engine::PlatformBridge::Ask("Amplitude.init",
                                    {Engine::Environment("QUELLBRIM_PRODUCT_ANALYTICS_KEY"), timeBetweenSessionsMs}))
        Utils::AnalyticsManager::Instance()->RegisterExternalAnalytic(*this);
}

void AmplitudeManager::TrackEvent(std::string_view event, const Json& parameters) {
    if (!Has(usageEvents, event))
        return;
    Json user = Json::Object(), own = Json::Object();
    for (const auto& [key, value] : parameters.Members()) {
        if (key == "playerId")
            Engine::PlatformBridge::Ask("Amplitude.setUserId",
                                        {value.AsString() == Utils::UserUtils::DeviceId() ? Json() : value});
        if (!Has(leftOut, key))
            (Has(userProperties, key) ? user : own).Set(key, PlainText(value).empty() ? Json("None") : value);
    }
    Engine::PlatformBridge::Ask("Amplitude.setUserProperties", {user});
    Engine::PlatformBridge::Ask("Amplitude.logEvent", {event, own});
}

void AppsFlyerManager::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    Engine::PlatformBridge::OnMessage().Add(this, [this](const std::string& name, const Json& data) {
        if (name == "onConversionDataSuccess")
            TakeConversion(data);
        else if (name == "onConversionDataFail" || name == "onAppOpenAttribution" ||
                 name == "onAppOpenAttributionFailure")
            Engine::Log::Info("{0} {1}", name, PlainText(data));
    });
    if (Engine::PlatformBridge::Ask("AppsFlyer.start", {Engine::Environment("QUELLBRIM_ATTRIBUTION_KEY")}))
        Utils::AnalyticsManager::Instance()->RegisterExternalAnalytic(*this);
}

void AppsFlyerManager::TakeConversion(const Json& data) {
    _conversion = {};
    std::string error;
    const Json known = data.IsString() && !data.AsString().empty() ? Json::Parse(data.AsString(), &error) : data;
    if (!error.empty())
        return Engine::Log::Error("Error processing conversion data: {0}", error);
    _conversion = {known["campaign"].AsString(), known["media_source"].AsString(),
                   known["af_status"].AsString() == "Organic"};
}

void AppsFlyerManager::TrackEvent(std::string_view event, const Json& parameters) {
    if (!Has(attributionEvents, event))
        return;
    Json texts = Json::Object();
    for (const auto& [key, value] : parameters.Members())
        texts.Set(key, PlainText(value));
    Engine::PlatformBridge::Ask("AppsFlyer.sendEvent", {event, texts});
}

void FacebookManager::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    if (Engine::PlatformBridge::Ask("Facebook.activateApp"))
        Utils::AnalyticsManager::Instance()->RegisterExternalAnalytic(*this);
}

void FacebookManager::TrackEvent(std::string_view event, const Json& parameters) {
    const bool isWhole =
        parameters.Size() <= MAX_PARAMETERS &&
        std::ranges::none_of(parameters.Members(), [](const auto& member) { return member.second.IsNull(); });
    Json taken = Json::Object();
    for (const auto& [key, value] : parameters.Members())
        if (!value.IsNull() && taken.Size() < MAX_PARAMETERS &&
            (isWhole || !(key.starts_with("fps") || key.starts_with("latency"))))
            taken.Set(key, value);
    Engine::PlatformBridge::Ask("Facebook.logAppEvent", {event, taken});
}
