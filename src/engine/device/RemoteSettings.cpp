#include "engine/device/RemoteSettings.h"

#include "engine/world/World.h"

namespace Engine {

namespace {

struct State {
    Json values = Json::Object();
    Action<> fetch;
    Event<> updated;
};

const WorldLocal<State> state;

} // namespace

bool RemoteSettings::HasKey(std::string_view key) {
    return state->values.Find(key) != nullptr;
}

bool RemoteSettings::GetBool(std::string_view key, bool fallback) {
    return state->values[key].AsBool(fallback);
}

void RemoteSettings::ForceUpdate() {
    if (state->fetch)
        state->fetch();
}

Event<>& RemoteSettings::OnUpdated() {
    return state->updated;
}

void RemoteSettings::SetSource(Action<> fetch) {
    state->fetch = std::move(fetch);
}

void RemoteSettings::Deliver(Json values) {
    state->values = std::move(values);
    state->updated.Raise();
}

} // namespace Engine
