/*
 * Gathers a name and JSON parameters into an event that is handed over once. Construction adds the
 * common parameters first, so later calls can replace them by key. The add methods return the
 * event itself for chaining up to Send, whose flag the destructor checks.
 */
#include "core/util/AnalyticsEvent.h"

#include "core/settings/LocalSettings.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

#include <set>

namespace Utils {

namespace {

constinit const Engine::WorldLocal<std::set<std::string>> toldInThisRun;

} // namespace

std::optional<AnalyticsEvent> AnalyticsEvent::CreatePerSessionEvent(const std::string& name) {
    // The name is used up when the event is created, not when it is sent.
    return toldInThisRun->insert(name).second ? std::optional(Create(name)) : std::nullopt;
}

AnalyticsEvent::AnalyticsEvent(std::string name) : _name(std::move(name)) {
    AddCommonParams();
}

// The common parameters are added by the delegated constructor, while _eventName is still None.
AnalyticsEvent::AnalyticsEvent(Game::AnalyticsEventName name) : AnalyticsEvent(std::string(Engine::EnumName(name))) {
    _eventName = name;
}

AnalyticsEvent::~AnalyticsEvent() {
    if (!_hasBeenSent)
        Engine::Log::Error("Analytics event = {0} hasn't been sent", _name);
}

AnalyticsEvent& AnalyticsEvent::AddParams(Params parameters) {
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

AnalyticsEvent& AnalyticsEvent::Send() {
    if (_hasBeenSent) {
        Engine::Log::Error("Analytics event = {0} has been sent already", _name);
        return *this;
    }
    HandOver();
    // Set only after the hand-over returns, so an exception from it leaves the event unsent.
    _hasBeenSent = true;
    return *this;
}

void Report(std::string_view name, AnalyticsEvent::Params parameters) {
    // The temporary lives until the end of the statement, so its destructor runs after Send.
    AnalyticsEvent::Create(std::string(name)).AddParams(parameters).Send();
}

} // namespace Utils
