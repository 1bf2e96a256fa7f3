#pragma once

#include "analytics/AnalyticsManager.h"

#include <string>

// What the services of others on phones learn of the analytics. On other devices nobody listens to them.

// How the game is used: a few events, and apart from them what is known of the player.
class AmplitudeManager : public Utils::SingletonCrossSceneAutoCreate<AmplitudeManager>,
                         public Utils::IAnalyticsTransport {
    REFLECTED(AmplitudeManager)

public:
    void TrackEvent(std::string_view event, const Engine::Json& parameters) override;
    void PreprocessParameters(Engine::Json& parameters) override {
        Utils::AnalyticsManager::AddInstallParams(parameters);
    }

    void Awake() override;
};

// Which advertisement brought the player.
class AppsFlyerManager : public Utils::SingletonCrossSceneAutoCreate<AppsFlyerManager>,
                         public Utils::IAnalyticsTransport {
    REFLECTED(AppsFlyerManager)

public:
    struct ConversionData {
        std::string campaign, mediaSource;
        bool isOrganic = false; // no advertisement did
    };

    // Empty until the service knows.
    const ConversionData& Conversion() const { return _conversion; }
    void TrackEvent(std::string_view event, const Engine::Json& parameters) override;

    void Awake() override;

private:
    void TakeConversion(const Engine::Json& data);

    ConversionData _conversion;
};

// All events, each cut to what the service takes.
class FacebookManager : public Utils::SingletonCrossSceneAutoCreate<FacebookManager>,
                        public Utils::IAnalyticsTransport {
    REFLECTED(FacebookManager)

public:
    static constexpr std::size_t MAX_PARAMETERS = 25;

    void TrackEvent(std::string_view event, const Engine::Json& parameters) override;

    void Awake() override;
};
