/*
 * Resets a texture's kept picture, either for a new size or to let a camera draw into it afresh.
 */
#include "engine/graphics/RenderTexture.h"

#include "engine/reflect/Reflect.h"

namespace Engine {

REFLECT(RenderTexture, Texture)

void RenderTexture::SetSize(int width, int height) {
    _hasPicture = false;
    SetPixels({width, height, {}});
}

Picture& RenderTexture::Begin() {
    _hasPicture = true;
    MarkChanged();
    _picture.Clear();
    _picture.hasShadows = false;
    return _picture;
}

} // namespace Engine
