#pragma once

#include "engine/json/Json.h"

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Game {

class IBattleManagerModule;

// Events to which the modules of a battle add what they know.
enum class AnalyticsEventName : std::int32_t {
    None,
    MatchStats,
    MatchStarted,
    MatchFinished,
    PresetConfiguration,
    BattleLoadingTime,
    MemoryAlert
};

} // namespace Game

namespace Utils {

class PercentilesCalculator;

// Something worth counting, with its parameters. Report() below tells of one that needs nothing but these. Once there
// is an account, every event begins with who plays, on what, and since when.
class AnalyticsEvent {
public:
    using Params = std::initializer_list<std::pair<std::string_view, Engine::Json>>;

    static AnalyticsEvent Create(std::string name) { return AnalyticsEvent(std::move(name)); }
    static AnalyticsEvent Create(Game::AnalyticsEventName name) { return AnalyticsEvent(name); }
    // The first time in a run of the game only.
    static std::optional<AnalyticsEvent> CreatePerSessionEvent(const std::string& name);
    AnalyticsEvent(AnalyticsEvent&& other) noexcept
        : _eventName(other._eventName), _name(std::move(other._name)), _parameters(std::move(other._parameters)),
          _hasBeenSent(std::exchange(other._hasBeenSent, true)) {}
    // Whoever makes an event sends it; one that is forgotten is an error in the log.
    ~AnalyticsEvent();

    // A later value of the same key replaces the earlier one.
    AnalyticsEvent& AddParams(Params parameters);

    // "connectType": how the device reaches the network.
    AnalyticsEvent& AddConnectTypeParams();
    // "isMusicOn" and "isSoundOn".
    AnalyticsEvent& AddSoundParams();

    // What is gathered from all over the game, in analytics/EventParams.cpp:

    // Which advertisement brought the player, as far as that is known.
    AnalyticsEvent& AddConversionParams();

    // What a row of measurements comes to; nothing when there is none.
    AnalyticsEvent& AddPercentileParams(PercentilesCalculator* calculator);
    // "MostUsedHero" in this match, or "CurrentHero".
    AnalyticsEvent& AddHeroParams(bool useBestPreset);
    // How much there is of everything in the world of the battle.
    AnalyticsEvent& AddNetworkWorldParams();
    AnalyticsEvent& AddParamsFromBattleModules(const std::vector<Game::IBattleManagerModule*>& battleModules);

    // Hands the event to the analytics manager, once.
    AnalyticsEvent& Send();

    Game::AnalyticsEventName EventName() const { return _eventName; }
    const Engine::Json& Parameters() const { return _parameters; }

private:
    explicit AnalyticsEvent(std::string name);
    explicit AnalyticsEvent(Game::AnalyticsEventName name);
    // Both in analytics/EventParams.cpp.
    void AddCommonParams();
    void HandOver();

    Game::AnalyticsEventName _eventName = Game::AnalyticsEventName::None;
    std::string _name;
    Engine::Json _parameters = Engine::Json::Object();
    bool _hasBeenSent = false;
};

// Report("UseEmotion", {{"emotionId", name}});
void Report(std::string_view name, AnalyticsEvent::Params parameters = {});

} // namespace Utils

namespace Game {
using Utils::Report;
} // namespace Game
