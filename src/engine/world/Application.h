#pragma once

namespace Engine {

class Application {
public:
    // Asks whoever steps the world to end the application.
    static void Quit();
    static bool IsAskedToQuit();
};

} // namespace Engine
