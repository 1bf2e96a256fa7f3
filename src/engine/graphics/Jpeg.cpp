/*
 * Decodes JPEG bytes into a texture with libjpeg, whose errors come back by a long jump instead of
 * a return. ReadJpeg owns all that needs cleaning up and lends it to Decode, so that a jump out of
 * the library skips no destructor.
 */
#include "engine/graphics/Jpeg.h"

#include "engine/base/Log.h"
#include "engine/graphics/Texture.h"

#include <csetjmp>
#include <cstdio> // the library's header needs it

#include <jpeglib.h>

#include <jerror.h>

namespace Engine {

namespace {

// Deriving from the library's struct lets JumpBack get from the decoder's err pointer to the place
// to jump to.
struct JpegErrors : jpeg_error_mgr {
    std::jmp_buf back;
    char text[JMSG_LENGTH_MAX] = {};
};

// The library expects error_exit not to return. The message is formatted before the jump, while
// the decoder still holds its details.
[[noreturn]] void JumpBack(j_common_ptr decoder) {
    auto& errors = static_cast<JpegErrors&>(*decoder->err);
    errors.format_message(decoder, errors.text);
    std::longjmp(errors.back, 1);
}

// The library jumps out of here when something is wrong, so nothing in it may need a destructor.
bool Decode(jpeg_decompress_struct& decoder, JpegErrors& errors, std::string_view bytes, Image& image) {
    constexpr JDIMENSION longestSide = 4096; // a few bytes can claim an image of any size
    // Gives 0 at first and 1 after a jump. It must stand before the first call that can fail.
    if (setjmp(errors.back))
        return false;
    jpeg_create_decompress(&decoder);
    jpeg_mem_src(&decoder, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&decoder, TRUE);
    // The header already tells the size, so this refuses before the pixels get memory. A side of
    // 4096 still passes; the error takes the same way back as the library's own.
    if (decoder.image_width > longestSide || decoder.image_height > longestSide)
        ERREXIT1(&decoder, JERR_IMAGE_TOO_BIG, longestSide);
    decoder.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&decoder);
    image.width = static_cast<int>(decoder.output_width);
    image.height = static_cast<int>(decoder.output_height);
    const std::size_t row = std::size_t{decoder.output_width} * 4;
    image.pixels.resize(row * decoder.output_height);
    // The library advances output_scanline with the rows it delivers, which also moves the target
    // row.
    while (decoder.output_scanline < decoder.output_height) {
        JSAMPROW line = image.pixels.data() + row * decoder.output_scanline;
        jpeg_read_scanlines(&decoder, &line, 1);
    }
    return true;
}

} // namespace

bool IsJpeg(std::string_view bytes) {
    return bytes.starts_with("\xFF\xD8\xFF");
}

std::unique_ptr<Object> ReadJpeg(std::string_view path, std::string_view bytes) {
    JpegErrors errors;
    jpeg_std_error(&errors);
    errors.error_exit = &JumpBack;
    // Replaces the default, which prints warnings to stderr.
    errors.output_message = [](j_common_ptr) {
    };
    jpeg_decompress_struct decoder = {};
    decoder.err = &errors;
    Image image;
    const bool isSound = Decode(decoder, errors, bytes, image);
    // Needed after success and failure alike, since a jump leaves the decoder's memory allocated.
    jpeg_destroy_decompress(&decoder);
    if (!isSound) {
        Log::Error("{0}: {1}", path, static_cast<const char*>(errors.text));
        return nullptr;
    }
    auto texture = std::make_unique<Texture>(std::move(image));
    // Without a slash rfind gives npos, and npos + 1 is 0: the whole path becomes the name.
    texture->name = path.substr(path.rfind('/') + 1);
    return texture;
}

} // namespace Engine
