#include "battle_net/NetworkEnviroment.h"

#include "engine/world/World.h"

namespace Vexnet {

namespace {

const Engine::WorldLocal<NetworkType> type;

} // namespace

NetworkType& NetworkEnviroment::Type() {
    return *type;
}

} // namespace Vexnet
