#include "engine/graphics/Texture.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <png.h>

#include <utility>

namespace Engine {

REFLECT(Texture, Object)

std::unique_ptr<Object> Texture::FromPng(std::string_view path, std::string_view bytes) {
    auto texture = FromPngLater(path, bytes);
    return texture && static_cast<Texture&>(*texture).ReadPng() ? std::move(texture) : nullptr;
}

std::unique_ptr<Object> Texture::FromPngLater(std::string_view path, std::string_view bytes) {
    // A few bytes can claim an image of any size.
    constexpr png_uint_32 longestSide = 4096;
    png_image header = {};
    header.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&header, bytes.data(), bytes.size())) {
        Log::Error("{0}: {1}", path, static_cast<const char*>(header.message));
        return nullptr;
    }
    png_image_free(&header);
    if (header.width > longestSide || header.height > longestSide) {
        Log::Error("{0}: {1} x {2} pixels are too many", path, header.width, header.height);
        return nullptr;
    }
    auto texture =
        std::make_unique<Texture>(Image{static_cast<int>(header.width), static_cast<int>(header.height), {}});
    texture->name = path.substr(path.rfind('/') + 1);
    texture->_png = bytes;
    return texture;
}

bool Texture::ReadPng() const {
    const std::string bytes = std::exchange(_png, {});
    png_image header = {};
    header.version = PNG_IMAGE_VERSION;
    png_image_begin_read_from_memory(&header, bytes.data(), bytes.size());
    header.format = PNG_FORMAT_RGBA;
    _image.pixels.assign(PNG_IMAGE_SIZE(header), 0);
    if (png_image_finish_read(&header, nullptr, _image.pixels.data(), 0, nullptr))
        return true;
    Log::Error("{0}: {1}", name, static_cast<const char*>(header.message));
    png_image_free(&header);
    return false;
}

} // namespace Engine
