#pragma once

#include <string>
#include <vector>

namespace Engine {

class Application {
public:
    // Asks whoever steps the world to end the application.
    static void Quit();
    static bool IsAskedToQuit();

    // The command line without the program's name, once main has told it.
    static const std::vector<std::string>& Arguments();
    static void SetArguments(std::vector<std::string> arguments);
};

} // namespace Engine
