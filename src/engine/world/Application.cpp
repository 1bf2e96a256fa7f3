/*
 * Keeps what the application and its world tell each other in WorldLocal values, so each world has
 * its own and one must be current for every call. Quit only records the wish and its code; nothing
 * ends here. World::Step reads IsTimeHeld in each frame.
 */
#include "engine/world/Application.h"

#include "engine/world/World.h"

namespace Engine {

namespace {

const WorldLocal<bool> isAskedToQuit;
const WorldLocal<int> exitCodeAsked;
const WorldLocal<bool> isTimeHeld;
const WorldLocal<Event<bool>> focusChanged;
const WorldLocal<std::vector<std::string>> commandLine;

} // namespace

void Application::Quit(int exitCode) {
    *isAskedToQuit = true;
    *exitCodeAsked = exitCode;
}

int Application::ExitCode() {
    return *exitCodeAsked;
}

bool Application::IsAskedToQuit() {
    return *isAskedToQuit;
}

void Application::HoldTime(bool isHeld) {
    *isTimeHeld = isHeld;
}

bool Application::IsTimeHeld() {
    return *isTimeHeld;
}

Event<bool>& Application::OnFocusChanged() {
    return *focusChanged;
}

const std::vector<std::string>& Application::Arguments() {
    return *commandLine;
}

void Application::SetArguments(std::vector<std::string> arguments) {
    *commandLine = std::move(arguments);
}

} // namespace Engine
