#pragma once

#include "engine/graphics/Picture.h"

#include <memory>
#include <string>

namespace Engine {

// Where pictures are drawn: a window on the screen, or a hidden surface that needs no display.
class Window {
public:
    // Where it opens, on one of the system's screens. Without a size it has one that suits the screen.
    struct Place {
        int width = 0, height = 0;
        int screen = 0;
    };

    // Null when there is no way to draw here; the reason is logged.
    static std::unique_ptr<Window> Open(const std::string& title, const Place& place);
    static std::unique_ptr<Window> OpenHidden(int width, int height);
    ~Window();

    int Width() const;
    int Height() const;
    int Screen() const;

    // True when there was something new to show, for which the screen may have let it wait.
    bool Draw(const Picture& picture);
    Image Read() const;

    // Takes in what the system tells the window. False once the player closed it.
    bool HandleSystemEvents();
    // The player put it away for a while. The world was told to pause; nobody should step it until he comes back.
    bool IsPutAway() const;

private:
    struct Surface;

    explicit Window(std::unique_ptr<Surface> surface);

    std::unique_ptr<Surface> _surface;
};

} // namespace Engine
