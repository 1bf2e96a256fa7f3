#pragma once

#include "core/frame/Singletons.h"
#include "engine/json/Json.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Log {
class LogAggregator;
}

namespace Game {
class KitReward;
}

namespace Utils {

// A channel through which analytics leave the client.
class IAnalyticsTransport {
public:
    virtual ~IAnalyticsTransport() = default;

    virtual void TrackEvent(std::string_view event, const Engine::Json& parameters) = 0;
    // What a transport changes is seen by itself and by those after it.
    virtual void PreprocessParameters(Engine::Json& parameters) {}
};

// Completes every analytics event and hands it to all transports.
class AnalyticsManager : public SingletonCrossSceneAutoCreate<AnalyticsManager> {
    REFLECTED(AnalyticsManager)

public:
    AnalyticsManager();
    ~AnalyticsManager() override;

    void CustomEvent(std::string_view eventName, Engine::Json& eventData);

    // In the order in which they get the events. The transport must outlive the manager.
    void RegisterExternalAnalytic(IAnalyticsTransport& transport) { _externalAnalytics.push_back(&transport); }

    // The nearest region; it stays as long as it is among the nearest ones. Null once none is, empty before.
    Engine::Json Region() const { return _region ? Engine::Json(*_region) : Engine::Json(); }
    void RegionPrioritiesUpdated(const std::map<std::string, int>& ranks);
    const std::string& AdvertisingId() const { return _advertisingId; }

    // "install": when the player registered, once that is known.
    static void AddInstallParams(Engine::Json& parameters);

    // What every record in the cloud says of the program and what it does now.
    static Engine::Json CommonFields();
    // Seconds for which the application was in use, in all runs.
    int ActiveTime() const;

    // The player wants to be unknown here: the time begins anew and isn't stored any more.
    void OnClearPlayerPrefs();
    // Rare weapons among what the player is given.
    static void ProcessClaimedRewards(const std::vector<Game::KitReward>& rewards);

    void Awake() override;
    void Update() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

private:
    // Tells every few seconds how far new players have come.
    Engine::Routine NewPlayerExperience();
    void StopActiveTime();
    void TryStartAwsLogger();
    void TellCommonFields();

    double _activeTime = 0;           // before the current stretch
    std::optional<double> _startTime; // of the current stretch; none while the application is in the background
    std::vector<IAnalyticsTransport*> _externalAnalytics;
    std::optional<std::string> _region = "";
    std::string _advertisingId;
    bool _clearPrefs = false;
    std::unique_ptr<::Log::LogAggregator> _logAggregator; // null while nothing may leave the device
    double _nextFieldsTime = 0;
};

} // namespace Utils
