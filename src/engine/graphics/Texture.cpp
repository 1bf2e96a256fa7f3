#include "engine/graphics/Texture.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <png.h>

namespace Engine {

REFLECT(Texture, Object)

std::unique_ptr<Object> Texture::FromPng(std::string_view path, std::string_view bytes) {
    // A few bytes can claim an image of any size.
    constexpr png_uint_32 longestSide = 16384;
    png_image header = {};
    header.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&header, bytes.data(), bytes.size())) {
        Log::Error("{0}: {1}", path, static_cast<const char*>(header.message));
        return nullptr;
    }
    Image image;
    if (header.width <= longestSide && header.height <= longestSide) {
        header.format = PNG_FORMAT_RGBA;
        image.width = static_cast<int>(header.width);
        image.height = static_cast<int>(header.height);
        image.pixels.resize(PNG_IMAGE_SIZE(header));
        if (png_image_finish_read(&header, nullptr, image.pixels.data(), 0, nullptr)) {
            auto texture = std::make_unique<Texture>(std::move(image));
            texture->name = path.substr(path.rfind('/') + 1);
            return texture;
        }
        Log::Error("{0}: {1}", path, static_cast<const char*>(header.message));
    } else {
        Log::Error("{0}: {1} x {2} pixels are too many", path, header.width, header.height);
    }
    png_image_free(&header);
    return nullptr;
}

} // namespace Engine
