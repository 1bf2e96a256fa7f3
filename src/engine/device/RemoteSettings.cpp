#include "engine/device/RemoteSettings.h"

#include "engine/base/Log.h"
#include "engine/net/HttpRequest.h"
#include "engine/world/World.h"

#include <optional>
#include <utility>

namespace Engine {

namespace {

struct State {
    Json values = Json::Object();
    Action<> fetch;
    Event<> updated;
    std::optional<HttpRequest> request;
};

const WorldLocal<State> state;

// What can't be read leaves the settings as they were.
void TakeAnswer() {
    if (!state->request || !state->request->IsDone())
        return;
    const Json values = state->request->HasSucceeded() ? Json::Parse(state->request->Body()) : Json();
    state->request.reset();
    if (values.IsObject())
        RemoteSettings::Deliver(values);
    else
        Log::Warning("The remote settings can't be read");
}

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

void RemoteSettings::FetchFrom(std::string address) {
    static constexpr std::size_t longest = 1 << 20;
    SetSource([address = std::move(address)] {
        if (!state->request)
            state->request.emplace(address, longest);
    });
    World::Current().AddCall(Phase::Input, TakeAnswer);
    ForceUpdate();
}

void RemoteSettings::SetSource(Action<> fetch) {
    state->fetch = std::move(fetch);
}

void RemoteSettings::Deliver(Json values) {
    state->values = std::move(values);
    state->updated.Raise();
}

} // namespace Engine
