#include "engine/text/TextGenerator.h"

#include "engine/base/Bytes.h"
#include "engine/text/Shaping.h"
#include "engine/text/WritingRules.h"
#include "engine/world/World.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>
#include <limits>
#include <optional>
#include <span>

namespace Engine {

struct TextGenerator::Letter {
    char32_t code;
    std::uint32_t offset;
    int size;
    Color color;
    bool isBold, isItalic;
    bool isTag;              // takes no place
    bool beginsLine = false; // it may, where the line gets too long
    std::uint8_t level = 0;  // odd where it is read from the right: see FindLevels
    // What is drawn for it in a script whose letters join. Measures are shares of the size.
    std::optional<ShapedGlyph> shape = {};
};

namespace {

std::optional<Color> ParseColor(std::string_view value) {
    static constexpr std::pair<std::string_view, std::uint32_t> names[] = {
        {"white", 0xFFFFFFFF}, {"black", 0x000000FF}, {"red", 0xFF0000FF},    {"green", 0x008000FF},
        {"blue", 0x0000FFFF},  {"grey", 0x808080FF},  {"yellow", 0xFFFF00FF}, {"orange", 0xFFA500FF},
        {"lime", 0x00FF00FF},  {"cyan", 0x00FFFFFF}};
    std::uint32_t bits = 0;
    if (value.starts_with('#')) {
        const auto [end, error] = std::from_chars(value.data() + 1, value.data() + value.size(), bits, 16);
        if (error != std::errc() || end != value.data() + value.size() || (value.size() != 7 && value.size() != 9))
            return std::nullopt;
        if (value.size() == 7)
            bits = bits << 8 | 0xFF;
    } else {
        const auto* found =
            std::find_if(std::begin(names), std::end(names), [&](const auto& n) { return n.first == value; });
        if (found == std::end(names))
            return std::nullopt;
        bits = found->second;
    }
    const auto part = [bits](int shift) {
        return static_cast<float>(bits >> shift & 0xFF) / 255;
    };
    return Color{part(24), part(16), part(8), part(0)};
}

// The look that open tags give.
struct TagLook {
    char tag; // b, i, s or c
    int size;
    Color color;
    bool isBold, isItalic;
};

// Opens or closes a tag. False when it is none.
bool ApplyTag(std::string_view tag, float pixelsPerUnit, std::vector<TagLook>& looks) {
    TagLook look = looks.back();
    if (tag.starts_with('/')) {
        const std::string_view name = tag.substr(1);
        const char kind = name == "b" || name == "i" || name == "size" || name == "color" ? name[0] : '\0';
        if (kind == '\0' || looks.size() < 2 || look.tag != kind)
            return false;
        looks.pop_back();
        return true;
    }
    if (tag == "b") {
        look.isBold = true;
    } else if (tag == "i") {
        look.isItalic = true;
    } else if (tag.starts_with("size=")) {
        if (std::from_chars(tag.data() + 5, tag.data() + tag.size(), look.size).ec != std::errc())
            return false;
        look.size = static_cast<int>(static_cast<float>(look.size) * pixelsPerUnit);
    } else if (tag.starts_with("color=")) {
        std::string_view value = tag.substr(6);
        if (value.size() > 1 && value.front() == '"' && value.back() == '"')
            value = value.substr(1, value.size() - 2);
        const auto color = ParseColor(value);
        if (!color)
            return false;
        look.color = *color;
        look.color.a *= looks.front().color.a;
    } else {
        return false;
    }
    look.tag = tag[0];
    looks.push_back(look);
    return true;
}

} // namespace

// What is at hand while a text is laid out. All texts share it, so that new ones need no memory.
struct TextGenerator::Workshop {
    std::vector<TagLook> looks;
    std::vector<Letter> letters;
    std::vector<float> widths;  // of the lines
    bool hasLineStarts = false; // sought once a line is too long, as few are

    static const WorldLocal<Workshop> shared;

    struct Typesetter;

    // Most texts have none that join.
    static void ShapeLetters(std::vector<Letter>& letters);
    static void ShapeRun(const Letter* begin, const Letter* end, std::vector<Letter>& shaped);
    void FindLineStarts();
    static void FindDirections(std::vector<Letter>& letters, bool beginsAtRight);
    // Without tags, and with one letter for each, however many signs are drawn for it.
    struct Written {
        explicit Written(const std::vector<Letter>& letters);

        std::u32string text;
        std::vector<std::size_t> places; // among the letters
    };
};

constinit const WorldLocal<TextGenerator::Workshop> TextGenerator::Workshop::shared;

// Sets letters in rows, from the upper left corner on.
struct TextGenerator::Workshop::Typesetter {
    struct Row {
        std::size_t end = 0; // at a line break, or before the word that doesn't fit
        float width = 0;
        bool breaksWord = false; // which is wider than the whole row
    };

    int SizeOf(const Letter& letter) const;
    Font::Glyph GlyphOf(const Letter& letter) const;
    Row FindRow(std::size_t start) const;
    // Whether the paragraph's last two words, from there on, look right below a row of that width.
    bool IsLastRow(std::size_t start, std::size_t lastWord, float widthAbove) const;
    void SetRow(TextGenerator& text, std::size_t start, std::size_t end, float top) const;
    // The letters of a row from the left to the right; nothing when they were written so.
    std::vector<std::int32_t> OrderOf(std::size_t start, std::size_t end) const;
    // Moves all rows to where the alignment wants them.
    void Align(TextGenerator& text, const std::vector<float>& widths, float height) const;

    const std::vector<Letter>& letters;
    const TextSettings& settings;
    float scale;
    Font& font;
    bool isDrawn;
};

void TextGenerator::Workshop::ShapeLetters(std::vector<Letter>& letters) {
    const auto joins = [](const Letter& letter) {
        return !letter.isTag && ShapingFont(letter.code) != 0;
    };
    if (std::none_of(letters.begin(), letters.end(), joins))
        return;
    std::vector<Letter> shaped;
    for (const Letter *letter = letters.data(), *end = letter + letters.size(); letter != end;) {
        const Letter* runEnd = letter;
        while (runEnd != end && joins(*runEnd) && ShapingFont(runEnd->code) == ShapingFont(letter->code))
            ++runEnd;
        if (runEnd == letter)
            shaped.push_back(*letter++);
        else
            ShapeRun(std::exchange(letter, runEnd), runEnd, shaped);
    }
    letters = std::move(shaped);
}

// Letters that became one sign stay as places for the cursor. One with several signs comes more than once.
void TextGenerator::Workshop::ShapeRun(const Letter* begin, const Letter* end, std::vector<Letter>& shaped) {
    std::u32string run;
    for (const Letter* letter = begin; letter != end; ++letter)
        run += letter->code;
    const std::vector<ShapedGlyph> glyphs = GlyphsOf(run);
    if (glyphs.empty())
        return (void)shaped.insert(shaped.end(), begin, end);
    const Letter* next = begin;
    for (std::size_t i = 0; i < glyphs.size(); ++i) {
        std::size_t nextGroup = i;
        while (nextGroup < glyphs.size() && glyphs[nextGroup].letter == glyphs[i].letter)
            ++nextGroup;
        const Letter* groupEnd = nextGroup < glyphs.size() ? begin + glyphs[nextGroup].letter : end;
        shaped.push_back(next < groupEnd ? *next++ : next[-1]);
        shaped.back().shape = glyphs[i];
        // The last sign of a group takes the rest of its letters along.
        for (; i + 1 == nextGroup && next < groupEnd; ++next) {
            shaped.push_back(*next);
            shaped.back().shape.emplace();
        }
    }
}

TextGenerator::Workshop::Written::Written(const std::vector<Letter>& letters) {
    for (std::size_t i = 0; i < letters.size(); ++i)
        if (!letters[i].isTag && (places.empty() || letters[places.back()].offset != letters[i].offset)) {
            text += letters[i].code;
            places.push_back(i);
        }
}

void TextGenerator::Workshop::FindLineStarts() {
    hasLineStarts = true;
    const Written written(letters);
    const std::vector<bool> starts = Engine::FindLineStarts(written.text);
    for (std::size_t i = 0; i < starts.size(); ++i)
        letters[written.places[i]].beginsLine = starts[i];
}

void TextGenerator::Workshop::FindDirections(std::vector<Letter>& letters, bool beginsAtRight) {
    if (std::ranges::none_of(letters, IsFromTheRight, &Letter::code))
        return;
    const Written written(letters);
    const std::vector<std::uint8_t> levels = FindLevels(written.text, beginsAtRight);
    // A tag belongs to the letter before it.
    for (std::size_t i = 0, next = 0; i < letters.size(); ++i) {
        if (next < levels.size() && written.places[next] == i)
            ++next;
        letters[i].level = levels[std::max<std::size_t>(next, 1) - 1];
    }
}

std::vector<TextGenerator::Letter>& TextGenerator::Parse(std::string_view text, const TextSettings& settings) {
    const int style = static_cast<int>(settings.fontStyle);
    std::vector<TagLook>& looks = Workshop::shared->looks;
    std::vector<Letter>& letters = Workshop::shared->letters;
    looks.assign(1, {'\0', settings.fontSize, settings.color, (style & 1) != 0, (style & 2) != 0});
    letters.clear();
    for (std::size_t at = 0; at < text.size();) {
        std::size_t tagEnd = at;
        if (settings.richText && text[at] == '<') {
            const std::size_t close = text.find('>', at);
            if (close != std::string_view::npos &&
                ApplyTag(text.substr(at + 1, close - at - 1), settings.pixelsPerUnit, looks))
                tagEnd = close + 1;
        }
        const TagLook& look = looks.back();
        do {
            const auto offset = static_cast<std::uint32_t>(at);
            const char32_t code = NextLetter(text, at);
            letters.push_back({code, offset, look.size, look.color, look.isBold, look.isItalic, at <= tagEnd});
        } while (at < tagEnd);
    }
    Workshop::shared->hasLineStarts = false;
    Workshop::ShapeLetters(letters);
    Workshop::FindDirections(letters, settings.beginsAtRight);
    return letters;
}

int TextGenerator::Workshop::Typesetter::SizeOf(const Letter& letter) const {
    return std::max(1, static_cast<int>(std::lround(static_cast<float>(letter.size) * scale)));
}

Font::Glyph TextGenerator::Workshop::Typesetter::GlyphOf(const Letter& letter) const {
    const Font::Style style{SizeOf(letter), letter.isBold, letter.isItalic};
    const auto find = [&](char32_t code) {
        return isDrawn ? font.GetDrawnGlyph(code, style) : font.GetGlyph(code, style);
    };
    // What only says where a line may end.
    if (letter.code == 0x200B || letter.code == 0x2060)
        return {};
    if (!letter.shape)
        return find(letter.level % 2 == 0 ? letter.code : Mirrored(letter.code));
    Font::Glyph glyph = letter.shape->code != 0 ? find(letter.shape->code) : Font::Glyph();
    glyph.advance = letter.shape->advance * static_cast<float>(style.size);
    glyph.place.x += letter.shape->x * static_cast<float>(style.size);
    glyph.place.y += letter.shape->y * static_cast<float>(style.size);
    return glyph;
}

TextGenerator::Workshop::Typesetter::Row TextGenerator::Workshop::Typesetter::FindRow(std::size_t start) const {
    const float widest = settings.wraps ? settings.extents.x : std::numeric_limits<float>::infinity();
    Row row{.end = start};
    std::size_t lastBreak = start, breakBefore = start; // none yet
    float words = 0, widthAtBreak = 0, widthBefore = 0; // without the blanks behind them
    for (; row.end < letters.size() && letters[row.end].code != '\n'; ++row.end) {
        const Letter& letter = letters[row.end];
        if (letter.isTag)
            continue;
        if (letter.beginsLine && row.end > start) {
            breakBefore = std::exchange(lastBreak, row.end);
            widthBefore = std::exchange(widthAtBreak, words);
        }
        const float advance = GlyphOf(letter).advance;
        if (row.width + advance > widest + 0.01f && row.end > start && letter.code != ' ') {
            if (!Workshop::shared->hasLineStarts) {
                Workshop::shared->FindLineStarts();
                return FindRow(start);
            }
            row.breaksWord = lastBreak == start;
            if (!row.breaksWord) {
                // No paragraph ends with one word in a line of its own. What is typed stays where it is.
                const bool isShorter = settings.minSizeForWords > 0 && breakBefore > start &&
                                       IsLastRow(breakBefore, lastBreak, widthBefore);
                row.end = isShorter ? breakBefore : lastBreak;
                row.width = isShorter ? widthBefore : widthAtBreak;
            }
            break;
        }
        row.width += advance;
        if (letter.code != ' ')
            words = row.width;
    }
    return row;
}

bool TextGenerator::Workshop::Typesetter::IsLastRow(std::size_t start, std::size_t lastWord, float widthAbove) const {
    constexpr float longest = 1.5f; // of the row above, or that would look lost
    const float widest = std::min(widthAbove * longest, settings.extents.x);
    float width = 0;
    for (std::size_t i = start; i < letters.size() && letters[i].code != '\n'; ++i) {
        if (letters[i].isTag)
            continue;
        if (letters[i].beginsLine && i > lastWord)
            return false;
        width += GlyphOf(letters[i]).advance;
        if (width > widest)
            return false;
    }
    return true;
}

void TextGenerator::Workshop::Typesetter::SetRow(TextGenerator& text, std::size_t start, std::size_t end,
                                                 float top) const {
    int size = std::max(1, static_cast<int>(std::lround(static_cast<float>(settings.fontSize) * scale)));
    for (std::size_t i = start; i < end; ++i)
        if (!letters[i].isTag && letters[i].code != '\n')
            size = std::max(size, SizeOf(letters[i]));
    const float height = font.LineHeight(size);
    text._lines.push_back({static_cast<int>(start), top, height, height * (settings.lineSpacing - 1)});
    const float base = top - font.Ascent(size);
    const std::vector<std::int32_t> order = OrderOf(start, end);
    text._characters.resize(end);
    float pen = 0;
    for (std::size_t place = start; place < end; ++place) {
        const std::size_t i = order.empty() ? place : start + static_cast<std::size_t>(order[place - start]);
        const Letter& letter = letters[i];
        const bool isShown = !letter.isTag && letter.code != '\n';
        const Font::Glyph glyph = isShown ? GlyphOf(letter) : Font::Glyph();
        text._characters[i] = {{pen, top}, glyph.advance, letter.offset, letter.level % 2 != 0};
        if (glyph.place.width > 0)
            text._pieces.push_back({{pen + glyph.place.x, base + glyph.place.y, glyph.place.width, glyph.place.height},
                                    glyph.uv,
                                    letter.color});
        pen += glyph.advance;
    }
    text._pieceEnds.push_back(text._pieces.size());
}

std::vector<std::int32_t> TextGenerator::Workshop::Typesetter::OrderOf(std::size_t start, std::size_t end) const {
    const std::span<const Letter> row(letters.data() + start, end - start);
    if (std::ranges::all_of(row, [](const Letter& letter) { return letter.level == 0; }))
        return {};
    std::vector<std::uint8_t> levels;
    for (const Letter& letter : row)
        levels.push_back(letter.level);
    // The blanks at which a line was broken stick out, and take no room.
    if (end < letters.size() && row.back().code != '\n')
        for (std::size_t i = row.size(); i-- > 0 && (row[i].isTag || row[i].code == ' ');)
            levels[i] = 0;
    return FromLeftToRight(levels);
}

void TextGenerator::Workshop::Typesetter::Align(TextGenerator& text, const std::vector<float>& widths,
                                                float height) const {
    const Vector2 corner{-settings.extents.x * settings.pivot.x, settings.extents.y * (1 - settings.pivot.y)};
    const float across = static_cast<float>(settings.alignment % 3) / 2,
                down = static_cast<float>(settings.alignment / 3) / 2;
    const float y = std::round(corner.y - (settings.extents.y - height) * down);
    // Lines that are read from the right begin below each other, also in a text that stands at the left.
    const bool isFromTheRight = !letters.empty() && std::ranges::min_element(letters, {}, &Letter::level)->level > 0;
    const float widest = *std::ranges::max_element(widths);
    std::size_t piece = 0;
    for (std::size_t line = 0; line < text._lines.size(); ++line) {
        const float indent = isFromTheRight && across == 0 ? widest - widths[line] : 0;
        const float x = std::round(corner.x + indent + (settings.extents.x - widths[line]) * across);
        const std::size_t end = line + 1 < text._lines.size()
                                    ? static_cast<std::size_t>(text._lines[line + 1].startCharIndex)
                                    : text._characters.size();
        for (auto i = static_cast<std::size_t>(text._lines[line].startCharIndex); i < end; ++i)
            text._characters[i].cursor += {x, y};
        for (; piece < text._pieceEnds[line]; ++piece) {
            text._pieces[piece].place.x += x;
            text._pieces[piece].place.y += y;
        }
        text._lines[line].topY += y;
    }
}

Vector2 TextGenerator::LayOut(std::vector<Letter>& letters, const TextSettings& settings, int size, bool isDrawn) {
    const float scale = settings.fontSize > 0 ? static_cast<float>(size) / static_cast<float>(settings.fontSize) : 1;
    const Workshop::Typesetter typesetter{letters, settings, scale, settings.font ? *settings.font : Font::Default(),
                                          isDrawn};
    std::vector<float>& widths = Workshop::shared->widths;
    widths.clear();
    _characters.clear();
    _lines.clear();
    _pieces.clear();
    _pieceEnds.clear();
    float textWidth = 0, top = 0;
    for (std::size_t start = 0;;) {
        const Workshop::Typesetter::Row row = typesetter.FindRow(start);
        const bool isBroken = row.end < letters.size() && letters[row.end].code == '\n';
        const std::size_t next = isBroken ? row.end + 1 : row.end;
        typesetter.SetRow(*this, start, next, top);
        widths.push_back(row.width);
        // A word that didn't fit into a line is wider than any.
        textWidth = std::max(textWidth, row.breaksWord ? std::numeric_limits<float>::infinity() : row.width);
        const float lineTop = std::exchange(top, top - (_lines.back().height + _lines.back().leading));
        if (next == letters.size() && !isBroken) {
            // Beside the last letter, wherever that stands among words of the other direction.
            float end = row.width;
            if (next > start)
                end = _characters.back().isFromRight ? _characters.back().cursor.x
                                                     : _characters.back().cursor.x + _characters.back().width;
            _characters.push_back({{end, lineTop}, 0, 0});
            break;
        }
        start = next;
    }
    const Vector2 taken{textWidth, -top - _lines.back().leading};
    typesetter.Align(*this, widths, taken.y);
    return taken;
}

int TextGenerator::SizeForWords(std::vector<Letter>& letters, const TextSettings& settings, int size) {
    if (settings.minSizeForWords <= 0 || settings.extents.x <= 0)
        return size;
    for (int smaller = size - 1; smaller >= settings.minSizeForWords; --smaller)
        if (!std::isinf(LayOut(letters, settings, smaller).x))
            return smaller;
    return size;
}

void TextGenerator::EndInDots(std::vector<Letter>& letters, const Function<bool()>& fits) {
    if (letters.empty() || fits())
        return;
    const std::vector<Letter> whole = letters;
    std::size_t low = 0, high = whole.size() - 1;
    const auto cutAt = [&](std::size_t count) {
        letters.assign(whole.begin(), whole.begin() + static_cast<std::ptrdiff_t>(count));
        while (!letters.empty() && letters.back().code == ' ')
            letters.pop_back();
        letters.push_back(whole[count]);
        letters.back().code = U'…';
        letters.back().shape.reset();
        letters.back().isTag = false;
    };
    while (low < high) {
        const std::size_t middle = (low + high + 1) / 2;
        cutAt(middle);
        if (fits())
            low = middle;
        else
            high = middle - 1;
    }
    cutAt(low);
}

void TextGenerator::Populate(std::string_view text, const TextSettings& settings) {
    std::vector<Letter>& letters = Parse(text, settings);
    _usedSize = settings.fontSize;
    _extents = {-settings.extents.x * settings.pivot.x, -settings.extents.y * settings.pivot.y, settings.extents.x,
                settings.extents.y};
    if (settings.bestFit && settings.fontSize > 0) {
        const auto fits = [&](int size) {
            const Vector2 taken = LayOut(letters, settings, size);
            return taken.x <= settings.extents.x + 0.5f && taken.y <= settings.extents.y + 0.5f;
        };
        int low = settings.minSize, high = std::max(settings.minSize, settings.maxSize);
        while (low < high) {
            const int middle = (low + high + 1) / 2;
            if (fits(middle))
                low = middle;
            else
                high = middle - 1;
        }
        _usedSize = low == settings.minSize && std::isinf(LayOut(letters, settings, low).x)
                        ? SizeForWords(letters, settings, low)
                        : low;
        if (low == settings.minSize && settings.extents.x > 0)
            EndInDots(letters, [&] {
                const Vector2 taken = LayOut(letters, settings, _usedSize);
                return (taken.x <= settings.extents.x + 0.5f || std::isinf(taken.x)) &&
                       (_lines.size() == 1 || taken.y <= settings.extents.y + 0.5f);
            });
    }
    if (std::isinf(LayOut(letters, settings, _usedSize, true).x) && !settings.bestFit) {
        _usedSize = SizeForWords(letters, settings, _usedSize);
        LayOut(letters, settings, _usedSize, true);
    }
    if (!_characters.empty())
        _characters.back().offset = static_cast<std::uint32_t>(text.size());

    _visibleCount = static_cast<int>(letters.size());
    if (settings.overflows)
        return;
    // Lines that reach below the rectangle are not shown; the first one always is. What just fits may lie half a pixel
    // lower, as lines keep to whole ones.
    const float bottom = _extents.y - 1.01f;
    for (std::size_t line = 1; line < _lines.size(); ++line)
        if (_lines[line].topY - _lines[line].height < bottom) {
            _visibleCount = _lines[line].startCharIndex;
            _pieces.resize(_pieceEnds[line - 1]);
            break;
        }
}

float TextGenerator::GetPreferredWidth(std::string_view text, TextSettings settings) {
    settings.wraps = false;
    TextGenerator generator;
    std::vector<Letter>& letters = Parse(text, settings);
    return generator.LayOut(letters, settings, settings.fontSize).x;
}

float TextGenerator::GetPreferredHeight(std::string_view text, TextSettings settings) {
    TextGenerator generator;
    std::vector<Letter>& letters = Parse(text, settings);
    const Vector2 taken = generator.LayOut(letters, settings, settings.fontSize);
    if (!std::isinf(taken.x))
        return taken.y;
    return generator.LayOut(letters, settings, generator.SizeForWords(letters, settings, settings.fontSize)).y;
}

} // namespace Engine
