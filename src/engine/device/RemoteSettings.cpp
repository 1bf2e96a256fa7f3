#include "engine/device/RemoteSettings.h"

#include "engine/base/Log.h"
#include "engine/net/HttpRequest.h"
#include "engine/world/World.h"

#include <optional>
#include <utility>

namespace Engine {

namespace {

struct Settings {
    Json values = Json::Object();
    Action<> fetch;
    Event<> updated;
    std::optional<HttpRequest> request;
};

const WorldLocal<Settings> settings;

// What can't be read leaves the settings as they were.
void TakeAnswer() {
    if (!settings->request || !settings->request->IsDone())
        return;
    const Json values = settings->request->HasSucceeded() ? Json::Parse(settings->request->Body()) : Json();
    settings->request.reset();
    if (values.IsObject())
        RemoteSettings::Deliver(values);
    else
        Log::Warning("The remote settings can't be read");
}

} // namespace

bool RemoteSettings::HasKey(std::string_view key) {
    return settings->values.Find(key) != nullptr;
}

bool RemoteSettings::GetBool(std::string_view key, bool fallback) {
    return settings->values[key].AsBool(fallback);
}

void RemoteSettings::ForceUpdate() {
    settings->fetch();
}

Event<>& RemoteSettings::OnUpdated() {
    return settings->updated;
}

void RemoteSettings::FetchFrom(std::string address) {
    static constexpr std::size_t longest = 1 << 20;
    SetSource([address = std::move(address)] {
        if (!settings->request)
            settings->request.emplace(address, longest);
    });
    World::Current().AddCall(Phase::Input, TakeAnswer);
    ForceUpdate();
}

void RemoteSettings::SetSource(Action<> fetch) {
    settings->fetch = std::move(fetch);
}

void RemoteSettings::Deliver(Json values) {
    settings->values = std::move(values);
    settings->updated.Raise();
}

} // namespace Engine
