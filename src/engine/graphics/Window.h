#pragma once

#include "engine/graphics/Picture.h"

#include <memory>
#include <string>

namespace Engine {

// Where pictures are drawn: a window on the screen, or a hidden surface that needs no display.
class Window {
public:
    // Null when there is no way to draw here; the reason is logged.
    static std::unique_ptr<Window> Open(const std::string& title, int width, int height);
    static std::unique_ptr<Window> OpenHidden(int width, int height);
    ~Window();

    int Width() const;
    int Height() const;

    void Draw(const Picture& picture);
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
