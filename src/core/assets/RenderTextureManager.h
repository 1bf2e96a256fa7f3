#pragma once

#include "engine/math/Vector.h"

#include <vector>

namespace Engine {
class RenderTexture;
}

namespace Game::UI {

// Lends the textures into which previews are drawn. They are used again and again, so keep none beyond its release.
class RenderTextureManager {
public:
    // Never larger than that, and smaller on small screens.
    static Engine::RenderTexture& GetTexture(int width, int height, bool ignoreScaleFactor = false);
    // For so much room in the interface's layout: on a large screen it is as sharp as the screen.
    static Engine::RenderTexture& GetTextureForView(int width, int height);
    // For one that is drawn anew: the window may have another size by now.
    static void FitToScreen(Engine::RenderTexture& texture);
    // Takes effect with the next FitToScreen.
    static void ChangeRoom(Engine::RenderTexture& texture, int width, int height);
    static void ReleaseTexture(Engine::RenderTexture& texture);

    // In use now.
    static const std::vector<Engine::RenderTexture*>& allocatedTextures();
    // Of the interface; none before there is one.
    static Engine::Vector2& referenceResolution();
    // Samples for each pixel of the textures that are lent from now on.
    static int& antiAliasingLevel();
};

} // namespace Game::UI
