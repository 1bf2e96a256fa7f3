/*
 * Keeps track of which connection component is in use, and holds what all of them share in each
 * world: the instance, the connect flag and the events. Switching the kind disables one component
 * and enables another, and their OnEnable and OnDisable alone move the shared instance. Instance()
 * makes the first switch, to the configured kind.
 */
#include "meta/ServerConnection.h"

#include "core/startup/LaunchParams.h"
#include "engine/base/Random.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"
#include "meta/MetaConnectionConfig.h"
#include "meta/mock/GettersStorage.h"

namespace Meta {

REFLECT(ServerConnection, Engine::Component, FIELD(_address), FIELD(_pingInterval), FIELD(_isBot))

namespace {

// Kept apart from the components, so that handlers stay subscribed when another kind takes over.
struct Shared {
    Engine::Ref<ServerConnection> instance;
    bool shouldConnectOnEnable = false;
    Engine::Event<> connect, authed;
    Engine::Event<std::uint16_t> disconnect;
};
constinit const Engine::WorldLocal<Shared> shared;

} // namespace

// Drawn anew for each component, so a bot's device id doesn't last beyond it.
ServerConnection::ServerConnection() : _botDeviceIdSuffix("_" + Engine::NewGuid()) {}

ServerConnection* ServerConnection::Instance() {
    // The switch sets the instance through OnEnable. If it finds no component, the result is null
    // and the next call searches again.
    if (!shared->instance)
        SwitchConnectionType(Game::MetaConnectionConfig::Instance().ConnectionType());
    return shared->instance.Get();
}

// Differs from Current only without a meta server: a connection already in use is still given, but
// none is switched on.
ServerConnection* ServerConnection::Reachable() {
    return Game::LaunchParams::WithoutMeta() && !HasInstance() ? nullptr : Instance();
}

ServerConnection* ServerConnection::Current() {
    return Game::LaunchParams::WithoutMeta() ? nullptr : Instance();
}

bool ServerConnection::HasInstance() {
    return static_cast<bool>(shared->instance);
}

Meta::ConnectionType ServerConnection::CurrentConnectionType() {
    return HasInstance() ? shared->instance->ConnectionType() : Meta::ConnectionType::None;
}

void ServerConnection::SwitchConnectionType(Meta::ConnectionType targetType) {
    if (targetType == CurrentConnectionType())
        return;
    ServerConnection* target = nullptr;
    if (targetType != Meta::ConnectionType::None) {
        for (ServerConnection* found : Engine::Scenes::FindObjects<ServerConnection>(true))
            if (!target && found->ConnectionType() == targetType)
                target = found;
        if (!target) {
            Engine::Log::Error("ServerConnection type switch failed: no suitable script found for {0} type",
                               Engine::EnumName(targetType));
            // Leaves before anything is disabled, so a failed switch keeps the connection in use.
            return;
        }
    }
    // A null target, for None, only switches the old one off.
    if (HasInstance())
        shared->instance->SetEnabled(false);
    if (target)
        target->SetEnabled(true);
    Engine::Log::Info("Successfully switched ServerConnection type to {0}", Engine::EnumName(targetType));
}

Engine::Event<>& ServerConnection::OnConnect() {
    return shared->connect;
}

Engine::Event<>& ServerConnection::OnAuthed() {
    return shared->authed;
}

Engine::Event<std::uint16_t>& ServerConnection::OnDisconnect() {
    return shared->disconnect;
}

bool ServerConnection::ShouldConnectOnEnable() {
    return shared->shouldConnectOnEnable;
}

void ServerConnection::SetShouldConnectOnEnable(bool value) {
    shared->shouldConnectOnEnable = value;
}

void ServerConnection::InvokeEvent(std::unique_ptr<AbstractEvent> event) {
    Engine::Log::Error("InvokeEvent is not implemented by {0}", GetType().FullName());
}

double ServerConnection::StateTime() const {
    return Engine::Time::UtcNow() - _lastStateChangeTime;
}

void ServerConnection::SetState(ConnectionState state) {
    if (state != _state)
        Engine::Log::Info("{0} state: {1} -> {2}", GetType().FullName(), Engine::EnumName(_state),
                          Engine::EnumName(state));
    // Setting the same state again logs nothing but still restarts StateTime.
    _state = state;
    _lastStateChangeTime = Engine::Time::UtcNow();
}

void ServerConnection::OnEnable() {
    if (HasInstance() && shared->instance.Get() != this)
        shared->instance->SetEnabled(false);
    // Set only now, because the OnDisable of the former one clears the instance it still holds.
    shared->instance = this;
    Engine::Scenes::KeepAcrossLoads(GetSceneObject());
    // The getter looks up the instance at each call and so follows later switches.
    Mock::GettersStorage::SetGetter<Mock::IMetaConnection>(
        [] { return static_cast<Mock::IMetaConnection*>(shared->instance.Get()); });
}

void ServerConnection::OnDisable() {
    // One that is disabled after another has taken over must not clear its successor.
    if (shared->instance.Get() == this)
        shared->instance = nullptr;
}

} // namespace Meta
