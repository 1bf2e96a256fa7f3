#include "engine/world/Application.h"

#include "engine/world/World.h"

namespace Engine {

namespace {

const WorldLocal<bool> isAskedToQuit;

} // namespace

void Application::Quit() {
    *isAskedToQuit = true;
}

bool Application::IsAskedToQuit() {
    return *isAskedToQuit;
}

} // namespace Engine
