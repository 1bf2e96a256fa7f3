#pragma once

#include "core/frame/Singletons.h"
#include "engine/base/Event.h"
#include "engine/json/Json.h"
#include "platform/SDKConfigs.h"

#include <string>

namespace Game {

// The way to the services of those who publish the game on phones: who the player is there, what they count, and their
// support. Where they are missing, support is a page on the web.
class QORVManager : public Utils::SingletonCrossSceneAutoCreate<QORVManager> {
    REFLECTED(QORVManager)

public:
    static constexpr const char* SUPPORT_URL = "https://support.quellbrim.example/";

    const std::string& Country() const { return _country; }           // of the device; empty when unknown
    const std::string& GeoIpCountry() const { return _geoIpCountry; } // of its address, known a little later

    static void AddMetric(QORVMetric metric);
    // After the player's rating rose.
    static void TrackUserRatingProgression(int rating, int ratingPrev);
    static void TrackUserLoginEvent();

    // Which advertisers know him by; empty unless he allowed it.
    static std::string GetAdvertisingId();
    // Only iPhones ask him.
    static bool ShouldShowTrackingAuthorizationDialog();
    static void RequestTrackingAuthorization();

    // What the player asked the support, and its answers.
    void ShowConversations(const std::string& category = {});
    // Whether there is an answer, which then shows as news.
    static void CheckTickets();

    void Awake() override;

    Engine::Event<> onGeoIpChanged;

private:
    void OnMessage(const std::string& name, const Engine::Json& message);
    static bool IsCurrentUserSet();

    std::string _country, _geoIpCountry;
};

} // namespace Game
