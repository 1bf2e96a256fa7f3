#include "engine/text/Shaping.h"

#include "engine/text/HarfBuzz.h"

#include <iterator>
#include <memory>

namespace Engine {

namespace {

struct ReleaseShape {
    void operator()(hb_font_t* font) const { hb_font_destroy(font); }
    void operator()(hb_buffer_t* buffer) const { hb_buffer_destroy(buffer); }
};

constexpr int unit = 1000;

// Null without the file. Nobody changes it once it is made, so all worlds share it.
hb_font_t* OpenFont(std::size_t index) {
    static const auto open = [](std::size_t at) {
        hb_blob_t* file = hb_blob_create_from_file_or_fail(fallbackFonts[at]);
        if (!file)
            return std::unique_ptr<hb_font_t, ReleaseShape>();
        hb_face_t* face = hb_face_create(file, 0);
        std::unique_ptr<hb_font_t, ReleaseShape> font(hb_font_create(face));
        hb_font_set_scale(font.get(), unit, unit);
        hb_font_make_immutable(font.get());
        hb_face_destroy(face);
        hb_blob_destroy(file);
        return font;
    };
    static const std::unique_ptr<hb_font_t, ReleaseShape> plain = open(1), devanagari = open(3), thai = open(4);
    return (index == 1 ? plain : index == 3 ? devanagari : thai).get();
}

} // namespace

std::vector<ShapedGlyph> GlyphsOf(std::u32string_view letters) {
    const std::size_t index = ShapingFont(letters.front());
    hb_font_t* font = OpenFont(index);
    if (!font)
        return {};
    const std::unique_ptr<hb_buffer_t, ReleaseShape> buffer(hb_buffer_create());
    hb_buffer_add_utf32(buffer.get(), reinterpret_cast<const std::uint32_t*>(letters.data()),
                        static_cast<int>(letters.size()), 0, static_cast<int>(letters.size()));
    hb_buffer_guess_segment_properties(buffer.get());
    hb_shape(font, buffer.get(), nullptr, 0);
    if (HB_DIRECTION_IS_BACKWARD(hb_buffer_get_direction(buffer.get())))
        hb_buffer_reverse(buffer.get());
    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer.get(), &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer.get(), &count);
    std::vector<ShapedGlyph> shaped(count);
    const auto share = [](int value) {
        return static_cast<float>(value) / unit;
    };
    for (unsigned i = 0; i < count; ++i)
        shaped[i] = {GlyphCode(index, glyphs[i].codepoint), glyphs[i].cluster, share(places[i].x_advance),
                     share(places[i].x_offset), share(places[i].y_offset)};
    return shaped;
}

} // namespace Engine
