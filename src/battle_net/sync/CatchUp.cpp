/*
 * Holds a flag for each world that a CatchUp object sets and its destructor puts back, so scopes
 * can nest.
 */
#include "battle_net/sync/CatchUp.h"

#include "engine/world/World.h"

#include <utility>

namespace Vexnet {

namespace {

const Engine::WorldLocal<bool> isRunning;

} // namespace

CatchUp::CatchUp(bool isFirstState) : _before(std::exchange(*isRunning, isFirstState)) {}

CatchUp::~CatchUp() {
    *isRunning = _before;
}

bool CatchUp::IsRunning() {
    return *isRunning;
}

} // namespace Vexnet
