#pragma once

#include "engine/graphics/Texture.h"

namespace Engine {

// A texture into which a camera draws. It keeps the picture that was taken, and a back end draws that when it shows the
// texture; without a display the texture is a size and nothing more. What is free stays transparent.
class RenderTexture : public Texture {
    REFLECTED(RenderTexture)

public:
    RenderTexture() = default;
    RenderTexture(int width, int height) { SetSize(width, height); }

    // Empties it.
    void SetSize(int width, int height);
    // An empty picture to draw into.
    Picture& Begin();

    const Picture* Drawn() const override { return _hasPicture ? &_picture : nullptr; }

    int samples = 4; // for each pixel: one, or four for smooth edges

private:
    Picture _picture;
    bool _hasPicture = false;
};

} // namespace Engine
