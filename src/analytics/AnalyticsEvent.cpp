#include "analytics/AnalyticsEvent.h"

#include "analytics/AnalyticsManager.h"
#include "analytics/PercentilesCalculator.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/Reflect.h"
#include "platform/LocalSettings.h"

namespace Utils {

AnalyticsEvent AnalyticsEvent::Create(Game::AnalyticsEventName name) {
    AnalyticsEvent event{std::string(Engine::EnumName(name))};
    event._eventName = name;
    return event;
}

AnalyticsEvent& AnalyticsEvent::AddParams(std::initializer_list<std::pair<std::string_view, Engine::Json>> parameters) {
    for (const auto& [key, value] : parameters)
        _parameters.Set(key, value);
    return *this;
}

AnalyticsEvent& AnalyticsEvent::AddConnectTypeParams() {
    return AddParams({{"connectType", static_cast<int>(Engine::Device::InternetReachability())}});
}

AnalyticsEvent& AnalyticsEvent::AddSoundParams() {
    const Game::LocalSettings& settings = Game::LocalSettings::Instance();
    return AddParams(
        {{"isMusicOn", settings.IsMusicEnabled() ? 1 : 0}, {"isSoundOn", settings.IsSoundEnabled() ? 1 : 0}});
}

AnalyticsEvent& AnalyticsEvent::AddPercentileParams(PercentilesCalculator* calculator) {
    if (calculator)
        calculator->FillParams(*this);
    return *this;
}

AnalyticsEvent& AnalyticsEvent::Send() {
    if (_hasBeenSent) {
        Engine::Log::Error("Analytics event = {0} has been sent already", _name);
        return *this;
    }
    if (AnalyticsManager* manager = AnalyticsManager::Instance())
        manager->CustomEvent(_name, _parameters);
    _hasBeenSent = true;
    return *this;
}

} // namespace Utils
