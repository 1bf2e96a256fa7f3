#include "engine/text/Font.h"

#include "engine/base/Log.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"
#include "engine/text/FontRoom.h"
#include "engine/text/FreeType.h"
#include "engine/text/Shaping.h"
#include "engine/world/Time.h"

#include <iterator>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Engine {

REFLECT(Font, ConfigAsset, FIELD(file))

namespace {

constexpr int atlasSize = 2048;
constexpr const char* plainFont = fallbackFonts[1];

struct Fonts {
    std::vector<Font*> all;
    std::unique_ptr<Font> plain;
    bool isFull = false;
    int roomsMade = 0;
    double nextRoom = 0; // when there may be another one
};

constinit const WorldLocal<Fonts> fonts;

// White letters, none of which is there yet.
Image EmptyAtlas() {
    Image atlas{atlasSize, atlasSize, {}};
    atlas.pixels.assign(std::size_t{atlasSize} * atlasSize * 4, 255);
    for (std::size_t i = 3; i < atlas.pixels.size(); i += 4)
        atlas.pixels[i] = 0;
    return atlas;
}

} // namespace

struct Font::Face {
    ~Face() {
        if (face)
            FT_Done_Face(face);
        for (const FT_Face open : standIn)
            if (open)
                FT_Done_Face(open);
        FT_Done_FreeType(library);
    }

    // The first that has the letter; null when none does. Most texts never open the others.
    FT_Face With(char32_t letter) {
        if (face && FT_Get_Char_Index(face, letter) != 0)
            return face;
        for (std::size_t i = 0; i < std::size(fallbackFonts); ++i)
            if (const FT_Face other = StandIn(i); other && FT_Get_Char_Index(other, letter) != 0)
                return other;
        return nullptr;
    }

    FT_Face StandIn(std::size_t i) {
        if (!std::exchange(isAsked[i], true) && FT_New_Face(library, fallbackFonts[i], 0, &standIn[i]) != 0)
            standIn[i] = nullptr;
        return standIn[i];
    }

    struct Pending {
        char32_t letter;
        Style style;
        int x, y;
    };

    // Null when it can't be shown at all.
    FT_GlyphSlot Load(char32_t letter, const Style& style) {
        const bool isGlyph = IsGlyphCode(letter);
        const FT_Face found = isGlyph ? StandIn(letter >> 24 & 0x7F) : With(letter);
        const FT_Face source = found ? found : face;
        if (!source)
            return nullptr;
        FT_Set_Pixel_Sizes(source, 0, static_cast<unsigned>(std::max(1, style.size)));
        const FT_UInt glyph = isGlyph ? letter & 0xFFFFFF : FT_Get_Char_Index(source, letter);
        if (FT_Load_Glyph(source, glyph, FT_LOAD_DEFAULT) != 0)
            return nullptr;
        if (style.isBold)
            FT_GlyphSlot_Embolden(source->glyph);
        else if (source != face && source != standIn[0])
            MatchWeight(source->glyph->outline, style.size);
        if (style.isItalic)
            FT_GlyphSlot_Oblique(source->glyph);
        return source->glyph;
    }

    // The fonts of other scripts are plain: beside bold letters theirs are drawn thicker, and take no more room.
    void MatchWeight(FT_Outline& outline, int size) const {
        if (!face || (face->style_flags & FT_STYLE_FLAG_BOLD) == 0)
            return;
        const FT_Pos stronger = FT_Pos{size} * 64 / 26;
        FT_Outline_Embolden(&outline, stronger);
        FT_Outline_Translate(&outline, -stronger / 2, -stronger / 2);
    }

    void Draw(const Pending& pending, Image& atlas) {
        const FT_GlyphSlot slot = Load(pending.letter, pending.style);
        if (!slot || FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0)
            return;
        const FT_Bitmap& bitmap = slot->bitmap;
        for (unsigned row = 0; row < bitmap.rows; ++row)
            for (unsigned column = 0; column < bitmap.width; ++column) {
                const std::size_t atX = static_cast<std::size_t>(pending.x) + column;
                const std::size_t atY = static_cast<std::size_t>(pending.y) + row;
                if (atX < atlasSize && atY < atlasSize)
                    atlas.pixels[(atY * atlasSize + atX) * 4 + 3] =
                        bitmap.buffer[static_cast<int>(row) * bitmap.pitch + static_cast<int>(column)];
            }
    }

    FT_Library library = nullptr;
    FT_Face face = nullptr;
    FT_Face standIn[std::size(fallbackFonts)] = {};
    bool isAsked[std::size(fallbackFonts)] = {};
    std::unordered_map<std::uint64_t, Glyph> glyphs;
    std::vector<Pending> pending;
    int x = 1, y = 1, rowHeight = 0;
    int room = 0; // the number of the one where its letters have their places
    bool isCleared = false;

    void EnterRoom(int newest) {
        if (std::exchange(room, newest) == newest)
            return;
        for (auto& [key, glyph] : glyphs)
            glyph.uv = {};
        pending.clear();
        x = y = 1;
        rowHeight = 0;
        isCleared = true;
    }
};

Font::Font() : _texture(std::make_unique<Texture>()) {}

Font::~Font() = default;

Font::Face& Font::Open() {
    if (_face)
        return *_face;
    _face = std::make_unique<Face>();
    fonts->all.push_back(this);
    FT_Init_FreeType(&_face->library);
    if (!file.empty() && FT_New_Face(_face->library, ("content/" + file).c_str(), 0, &_face->face) == 0)
        return *_face;
    if (!file.empty())
        Log::Warning("The font {0} can't be read", file);
    if (FT_New_Face(_face->library, plainFont, 0, &_face->face) == 0)
        return *_face;
    _face->face = nullptr;
    Log::Warning("No font was found: texts are not drawn");
    return *_face;
}

Font::Glyph& Font::Find(char32_t letter, const Style& style) {
    Face& face = Open();
    const std::uint64_t key = static_cast<std::uint64_t>(letter) << 32 | static_cast<std::uint64_t>(style.size) << 2 |
                              static_cast<std::uint64_t>(style.isBold) << 1 |
                              static_cast<std::uint64_t>(style.isItalic);
    const auto [entry, isNew] = face.glyphs.try_emplace(key);
    Glyph& glyph = entry->second;
    const FT_GlyphSlot slot = isNew ? face.Load(letter, style) : nullptr;
    if (!slot)
        return glyph;
    glyph.advance = static_cast<float>(slot->advance.x) / 64;
    FT_BBox box;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE || slot->outline.n_points == 0)
        return glyph;
    FT_Outline_Get_CBox(&slot->outline, &box);
    const int left = static_cast<int>(box.xMin >> 6), bottom = static_cast<int>(box.yMin >> 6);
    const int width = static_cast<int>((box.xMax + 63) >> 6) - left;
    const int height = static_cast<int>((box.yMax + 63) >> 6) - bottom;
    glyph.place = {static_cast<float>(left), static_cast<float>(bottom), static_cast<float>(width),
                   static_cast<float>(height)};
    return glyph;
}

const Font::Glyph& Font::GetGlyph(char32_t letter, const Style& style) {
    return Find(letter, style);
}

const Font::Glyph& Font::GetDrawnGlyph(char32_t letter, const Style& style) {
    Glyph& glyph = Find(letter, style);
    _face->EnterRoom(fonts->roomsMade);
    if (glyph.place.width <= 0 || glyph.uv.width > 0)
        return glyph;
    Face& face = *_face;
    const int width = static_cast<int>(glyph.place.width), height = static_cast<int>(glyph.place.height);
    if (face.x + width + 1 > atlasSize) {
        face.x = 1;
        face.y += face.rowHeight + 1;
        face.rowHeight = 0;
    }
    if (face.y + height + 1 > atlasSize) {
        fonts->isFull = true;
        return glyph;
    }
    face.rowHeight = std::max(face.rowHeight, height);
    constexpr auto full = static_cast<float>(atlasSize);
    glyph.uv = {static_cast<float>(face.x) / full, 1 - static_cast<float>(face.y + height) / full,
                static_cast<float>(width) / full, static_cast<float>(height) / full};
    face.pending.push_back({letter, style, face.x, face.y});
    face.x += width + 1;
    return glyph;
}

bool Font::HasLetter(char32_t letter) {
    return Open().With(letter) != nullptr;
}

float Font::LineHeight(int size) {
    const FT_Face face = Open().face;
    return face ? static_cast<float>(size) * static_cast<float>(face->height) / static_cast<float>(face->units_per_EM)
                : static_cast<float>(size);
}

float Font::Ascent(int size) {
    const FT_Face face = Open().face;
    return face ? static_cast<float>(size) * static_cast<float>(face->ascender) / static_cast<float>(face->units_per_EM)
                : static_cast<float>(size);
}

bool MakeRoomInFonts() {
    constexpr double pause = 1; // seconds; what is shown at once may need more than there is
    if (!fonts->isFull || Time::RealTime() < fonts->nextRoom)
        return false;
    fonts->isFull = false;
    fonts->nextRoom = Time::RealTime() + pause;
    ++fonts->roomsMade;
    return true;
}

bool WasRoomMadeInFonts() {
    return fonts->roomsMade > 0;
}

Font& Font::Default() {
    if (!fonts->plain)
        fonts->plain = std::make_unique<Font>();
    return *fonts->plain;
}

void Font::DrawPending() {
    for (Font* font : fonts->all) {
        Face& face = *font->_face;
        if (face.pending.empty())
            continue;
        if (std::exchange(face.isCleared, false) || font->_texture->Width() == 0)
            font->_texture->SetPixels(EmptyAtlas());
        const int top = face.pending.front().y;
        font->_texture->ChangeRows({top, face.y + face.rowHeight - top}, [&face](Image& atlas) {
            for (const Face::Pending& pending : face.pending)
                face.Draw(pending, atlas);
        });
        face.pending.clear();
    }
}

} // namespace Engine
