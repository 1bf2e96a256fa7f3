/*
 * Makes textures from PNG data with libpng's simplified interface, either at once from bytes or in
 * two steps from a file. For a file only the header is read at first, which gives the size;
 * Pixels() later calls ReadFile for the rest.
 */
#include "engine/graphics/Texture.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <png.h>

#include <utility>

namespace Engine {

REFLECT(Texture, Object)

namespace {

// One reader serves one image: open it, then MakeTexture, then ReadPixels, as all three share the
// header.
class PngReader {
public:
    PngReader() { _header.version = PNG_IMAGE_VERSION; }
    // Needed when reading stops after the header, as libpng then still holds its state.
    ~PngReader() { png_image_free(&_header); }
    PngReader(const PngReader&) = delete;

    // Either tells no more than the image's size.
    void OpenBytes(std::string_view bytes) { png_image_begin_read_from_memory(&_header, bytes.data(), bytes.size()); }
    void OpenFile(const std::string& file) { png_image_begin_read_from_file(&_header, file.c_str()); }

    // Null, with an error logged, when there is no image.
    std::unique_ptr<Texture> MakeTexture(std::string_view path) {
        // A few bytes can claim an image of any size.
        constexpr png_uint_32 longestSide = 4096;
        if (PNG_IMAGE_FAILED(_header)) {
            Log::Error("{0}: {1}", path, static_cast<const char*>(_header.message));
            return nullptr;
        }
        if (_header.width > longestSide || _header.height > longestSide) {
            Log::Error("{0}: {1} x {2} pixels are too many", path, _header.width, _header.height);
            return nullptr;
        }
        auto texture =
            std::make_unique<Texture>(Image{static_cast<int>(_header.width), static_cast<int>(_header.height), {}});
        // Without a slash, rfind gives npos, and adding 1 wraps to 0: the whole path is the name.
        texture->name = path.substr(path.rfind('/') + 1);
        return texture;
    }

    // False, with an error logged, when they are damaged.
    bool ReadPixels(std::string_view name, Image& image) {
        // Must come before PNG_IMAGE_SIZE, which counts bytes by this format: 10 x 20 pixels take
        // 800.
        _header.format = PNG_FORMAT_RGBA;
        image.pixels.assign(static_cast<std::size_t>(image.width) * static_cast<std::size_t>(image.height) * 4, 0);
        // The file may have changed since its size was taken; unequal sizes would let libpng write
        // past the buffer.
        if (!PNG_IMAGE_FAILED(_header) && PNG_IMAGE_SIZE(_header) == image.pixels.size() &&
            png_image_finish_read(&_header, nullptr, image.pixels.data(), 0, nullptr))
            return true;
        Log::Error("{0}: {1}", name, static_cast<const char*>(_header.message));
        return false;
    }

private:
    png_image _header = {};
};

} // namespace

std::unique_ptr<Object> Texture::FromPng(std::string_view path, std::string_view bytes) {
    PngReader png;
    png.OpenBytes(bytes);
    auto texture = png.MakeTexture(path);
    return texture && png.ReadPixels(path, texture->_image) ? std::move(texture) : nullptr;
}

std::unique_ptr<Object> Texture::FromPngFile(std::string_view path, const std::string& file) {
    PngReader png;
    png.OpenFile(file);
    auto texture = png.MakeTexture(path);
    if (texture)
        texture->_file = file;
    return texture;
}

void Texture::ReadFile() const {
    PngReader png;
    // Emptying the path first means that a damaged file is tried, and logged, only once.
    png.OpenFile(std::exchange(_file, {}));
    png.ReadPixels(name, _image);
}

} // namespace Engine
