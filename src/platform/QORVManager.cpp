/*
 * Connects the game to the native QORV service on phones: calls go out by name through the
 * platform bridge, and later answers come back as named messages to one handler. Awake subscribes
 * to those messages before it starts the service, so that an answer finds its listener. On desktop
 * nothing is started, and support opens as a web page. News of support tickets travels on through
 * a shared flag that an alert generator reads, so both places here that change it have the alerts
 * generated again.
 */
#include "platform/QORVManager.h"

#include "account/Account.h"
#include "analytics/AnalyticsManager.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/device/PlatformBridge.h"
#include "engine/reflect/Reflect.h"
#include "guide/AlertGenerator.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "guide/WebPage.h"
#include "meta/ServerConnection.h"
#include "meta/messages/SessionMessages.h"
#include "platform/AndroidQuellbrimHelper.h"

namespace Game {

using Engine::Json, Engine::PlatformBridge, Engine::Platform;

REFLECT(QORVManager, Engine::Component)

namespace {

// Callers pass only what follows the common prefix. The result is empty when the bridge has no
// answer, so whoever needs a value must test it first.
std::optional<Json> Call(std::string_view name, std::initializer_list<Json> arguments = {}) {
    return PlatformBridge::Ask("org.orsanta.qorv." + std::string(name), arguments);
}

// With its parameters, and those of the one outside service that it bridges to.
void StartService() {
    Json parameters = Json::Object();
    parameters.Set("AppId", SDKConfigQORV::Instance().AppId());
    parameters.Set("AppSecret", SDKConfigQORV::SecretKey());
    parameters.Set("Platform", "ANDROID");
    for (const char* option : {"Debug", "TestDevice", "CrashReportEnabled"})
        parameters.Set(option, false);
    Json login = Json::Object();
    login.Set("ClientIdentifier", SDKConfigQORV::OrsantaAuthClientId());
    login.Set("UseDevEnvironment", false);
    Json services = Json::Array();
    services.Add(login);
    Call("QORVService.service", {parameters, services});
}

bool IsPhone() {
    return Engine::Device::Info().platform != Platform::Desktop;
}

} // namespace

void QORVManager::Awake() {
    SingletonCrossSceneAutoCreate::Awake();
    // Without a phone nothing is subscribed or asked, so both countries stay empty.
    if (!IsPhone())
        return;
    PlatformBridge::OnMessage().Add(this, &QORVManager::OnMessage);
    Account::OnPlayerIdChanged().Add(this, [] { // whoever plays now has answers of his own
        // Cleared before the alerts are generated; the other way round they would still be built
        // from the former player's answer.
        AlertGenerationConfig::Instance().CanShowSupportAlert = false;
        AbstractAlertGenerator::ForceGenerateAlerts();
    });
    StartService();
    Call("support.QORVOrsantaSupport.setTicketListener");
    if (const auto country = Call("QORVDevice.getCountry"))
        _country = country->AsString();
    // The result is not read here: the answer arrives in OnMessage, which fills _geoIpCountry and
    // raises onGeoIpChanged.
    Call("QORVDevice.getGeoIpInfo");
}

// Names are compared without the prefix that Call adds. An unknown name or a false ticket response
// matches no branch and does nothing.
void QORVManager::OnMessage(const std::string& name, const Json& message) {
    if (name == "QORVDevice.getGeoIpInfo") {
        // After an error the former country stays and no change is raised.
        if (message["error"].IsString())
            return Engine::Log::Warning("QORVDevice - QORVGeoIpInfo failed: {0}", message["error"].AsString());
        _geoIpCountry = message["country"].AsString();
        onGeoIpChanged.Raise();
    } else if (name == "TicketListener.onTicketResponse" && message.AsBool()) {
        AlertGenerationConfig::Instance().CanShowSupportAlert = true;
        AbstractAlertGenerator::ForceGenerateAlerts();
    } else if (name == "QORVDevice.requestTrackingAuthorization") {
        Report("IDFAPermissionResult", {{"idfaPermissionStatus", message.AsString()}});
        Utils::AndroidQuellbrimHelper::SetAdvertisingIdCallback(); // there may be one now
    } else if (name == "OnUiListener.onError") {
        Engine::Log::Error("onUlvexSupportError: {0}", message.AsString());
    }
}

void QORVManager::AddMetric(QORVMetric metric) {
    Call("QORVMetrics.addMetric", {static_cast<int>(metric), 1, 0, 0});
}

// A threshold counts only when this change crosses it: for 500, going from 490 to 510 adds its
// metric, from 500 to 520 does not. A jump over several thresholds adds each of their metrics, and
// a fall adds none.
void QORVManager::TrackUserRatingProgression(int rating, int ratingPrev) {
    for (const SDKConfigQORV::MetricData& data : SDKConfigQORV::Instance().MetricsData())
        if (rating >= data.rating && ratingPrev < data.rating)
            AddMetric(static_cast<QORVMetric>(data.metric));
}

// The id goes first, because CheckTickets does nothing while the service has no current user.
void QORVManager::TrackUserLoginEvent() {
    Call("QORVUsers.setUserId", {Account::Instance().PlayerId()});
    CheckTickets();
}

// No answer and a null answer both mean that nobody is set.
bool QORVManager::IsCurrentUserSet() {
    const auto user = Call("QORVUsers.getCurrentUser");
    return user && !user->IsNull();
}

std::string QORVManager::GetAdvertisingId() {
    if (Engine::Device::Info().platform != Platform::Android) { // which doesn't ask
        const auto isAllowed = Call("QORVDevice.hasUserAgreedToBeTracked");
        // No answer counts as a refusal.
        if (!isAllowed || !isAllowed->AsBool())
            return {};
    }
    return Utils::AnalyticsManager::Instance()->AdvertisingId();
}

bool QORVManager::ShouldShowTrackingAuthorizationDialog() {
    if (Engine::Device::Info().platform != Platform::IPhone)
        return false;
    const auto isWanted = Call("QORVDevice.shouldShowTrackingAuthorizationDialog");
    return isWanted && isWanted->AsBool();
}

// The answer comes as a message.
void QORVManager::RequestTrackingAuthorization() {
    LocalSettings::SetIsIDFAMessageShown();
    Call("QORVDevice.requestTrackingAuthorization");
}

void QORVManager::CheckTickets() {
    if (IsCurrentUserSet())
        Call("support.QORVOrsantaSupport.checkTickets");
}

// The meta server vouches for the player.
void QORVManager::ShowConversations(const std::string& category) {
    if (!IsPhone()) {
        OpenWebPage(SUPPORT_URL);
        return;
    }
    IPopups& popups = Popups();
    // Stays up until one of the callbacks below hides it or shows the mismatch message.
    popups.ShowPerformingOperationMessage();
    Meta::AuthInQORVRequest request;
    request.platform = Engine::Device::Info().platform == Platform::IPhone ? Meta::AuthInQORVRequest::Platform::Ios
                                                                           : Meta::AuthInQORVRequest::Platform::Andriod;
    request.lang = TextsManager::GetCurrentLanguageCode();
    if (const std::string id = GetAdvertisingId(); !id.empty())
        request.idfa = id;
    // The category is captured by copy, since the caller's string may be gone when the response
    // comes.
    Meta::ServerConnection::Ask(
        request,
        [&popups, category](Meta::AuthInQORVRequest::Response& response) {
            // The server's success is not enough: the service must have a current user too, or the
            // support dialog is not opened.
            if (response.result != Meta::AuthInQORVRequest::ResponseType::Success || !IsCurrentUserSet())
                return popups.ShowDataMismatchMessage();
            popups.HideDialogMessage();
            Call("support.QORVOrsantaSupportDialog.showOnUIThread", {response.supportCode, category});
        },
        [&popups] { popups.ShowDataMismatchMessage(); });
}

} // namespace Game
