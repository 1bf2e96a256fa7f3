#pragma once

#include "engine/base/Event.h"

#include <string>
#include <vector>

namespace Engine {

class Application {
public:
    // Asks whoever steps the world to end the application. The code tells whoever started it how it went; 0 is well.
    static void Quit(int exitCode = 0);
    static int ExitCode();
    static bool IsAskedToQuit();

    // Scaled time stands still, whatever its scale. What counts unscaled time goes on.
    static void HoldTime(bool isHeld);
    static bool IsTimeHeld();

    // Whether the player looks at it: another window may lie in front while it goes on.
    static Event<bool>& OnFocusChanged();

    // The command line without the program's name, once main has told it.
    static const std::vector<std::string>& Arguments();
    static void SetArguments(std::vector<std::string> arguments);
};

} // namespace Engine
