/*
 * Keeps one set of shared battle network state for each world and gives access to it. Init stores
 * the type, settings and limits and then starts the peer that fits the type; offline, neither peer
 * is started. Shutdown stops the peer and must come before the next Init. Type, settings and
 * limits stay as they were after it.
 */
#include "battle_net/NetworkEnviroment.h"

#include "battle_net/NetworkInfo.h"
#include "battle_net/TimeManager.h"
#include "battle_net/peers/ClientEntity.h"
#include "battle_net/peers/ServerEntity.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "engine/base/Log.h"

namespace Vexnet {

namespace {

struct Shared {
    NetworkType type = NetworkType::Offline;
    NetworkConfig defaults;
    // Points to the defaults until Init, then to the caller's config, which has to live as long as
    // it is used here.
    const NetworkConfig* settings = &defaults;
    WireLimits limits;
    bool isActive = false;
    Vexnet::TimeManager timeManager;
    NetworkInfo info;
    ServerEntity server;
    ClientEntity client;
    WorldState world;
};

constinit const Engine::WorldLocal<Shared> shared;

} // namespace

// A second call while active logs an error and changes nothing. Type, settings and limits are set
// before a peer starts, so that its Init can already ask for them.
void NetworkEnviroment::Init(NetworkType type, NetworkConfig& settings) {
    if (shared->isActive) {
        Engine::Log::Error("Call Shutdown() before Init()");
        return;
    }
    shared->isActive = true;
    shared->type = type;
    shared->settings = &settings;
    shared->limits = settings.Limits();
    if (type == NetworkType::Client)
        shared->client.Init();
    else if (type == NetworkType::Server)
        shared->server.Init();
    shared->timeManager.Init(0);
    shared->info.Init();
}

// The peer to stop is chosen by the current type, so that must still be the one given to Init.
void NetworkEnviroment::Shutdown() {
    if (!shared->isActive) {
        Engine::Log::Error("Call Init() before Shutdown()");
        return;
    }
    if (IsClient())
        shared->client.Shutdown();
    else if (IsServer())
        shared->server.Shutdown();
    shared->isActive = false;
}

bool NetworkEnviroment::IsActive() {
    return shared->isActive;
}

NetworkType NetworkEnviroment::Type() {
    return shared->type;
}

void NetworkEnviroment::SetType(NetworkType type) {
    shared->type = type;
}

// Null is allowed and leaves the decision to the process. This and IsServerBehaviour don't exclude
// each other: on a server an object with RecordStatus::Play gets true from both, while offline an
// object neither played nor recorded gets false from both.
bool NetworkEnviroment::IsClientBehaviour(const NetworkIdentity* identity) {
    return IsClient() || (identity && identity->recordStatus == RecordStatus::Play);
}

bool NetworkEnviroment::IsServerBehaviour(const NetworkIdentity* identity) {
    return IsServer() || (identity && identity->recordStatus == RecordStatus::Record);
}

const NetworkConfig& NetworkEnviroment::Settings() {
    return *shared->settings;
}

const WireLimits& NetworkEnviroment::Limits() {
    return shared->limits;
}

ServerEntity& NetworkEnviroment::Server() {
    return shared->server;
}

ClientEntity& NetworkEnviroment::Client() {
    return shared->client;
}

WorldState& NetworkEnviroment::World() {
    return shared->world;
}

// The return type is looked up in the namespace, so the function of the same name doesn't hide the
// class here as it does inside the class.
TimeManager& NetworkEnviroment::TimeManager() {
    return shared->timeManager;
}

NetworkInfo& NetworkEnviroment::Info() {
    return shared->info;
}

GameTime NetworkEnviroment::Now() {
    return GameTime::Milliseconds(shared->timeManager.CurrentTime);
}

} // namespace Vexnet
