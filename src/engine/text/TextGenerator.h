#pragma once

#include "engine/base/Function.h"
#include "engine/math/Color.h"
#include "engine/text/Font.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class FontStyle : std::uint8_t { Normal = 0, Bold = 1, Italic = 2, BoldAndItalic = 3 };

// How a text is to be laid out. Sizes are in pixels.
struct TextSettings {
    Font* font = nullptr; // null: the default one
    int fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    float lineSpacing = 1;
    bool richText = true;    // <b>, <i>, <size=20>, <color=#RRGGBBAA>
    float pixelsPerUnit = 1; // for the sizes in the text, which are the only ones not in pixels
    Color color = Color::White();
    int alignment = 0;          // a TextAnchor
    bool beginsAtRight = false; // as a text does in an Arabic game; one that is all Arabic does so anyway
    bool wraps = true;
    bool overflows = false; // lines below the rectangle are shown, too
    // The greatest size between the two with which everything fits. What is too long even so ends in "…".
    bool bestFit = false;
    int minSize = 10, maxSize = 40;
    // Letters get this small before a word is broken in two; zero: they don't.
    int minSizeForWords = 0;
    Vector2 extents; // of the rectangle
    Vector2 pivot;   // of the rectangle: positions are seen from there
};

// Lays out a text: where each letter and each line stands. A letter is a Unicode code point.
class TextGenerator {
public:
    struct Character {
        Vector2 cursor; // its left edge, at the top of its line
        float width;
        std::uint32_t offset; // in the text's bytes
        bool isFromRight = false;

        // Where the cursor stands before it.
        float Begin() const { return cursor.x + (isFromRight ? width : 0); }
    };
    struct Line {
        int startCharIndex;
        float topY;
        float height;
        float leading;
    };
    struct Piece {
        Rect place, uv;
        Color color;
    };

    void Populate(std::string_view text, const TextSettings& settings);

    // One for each letter, and one for the text's end.
    const std::vector<Character>& Characters() const { return _characters; }
    const std::vector<Line>& Lines() const { return _lines; }
    // What is to be drawn.
    const std::vector<Piece>& Pieces() const { return _pieces; }
    int CharacterCount() const { return static_cast<int>(_characters.size()); }
    // Without the end, and what does not fit.
    int CharacterCountVisible() const { return _visibleCount; }
    int LineCount() const { return static_cast<int>(_lines.size()); }
    // Of all lines, also of those that are not shown.
    float Height() const { return _lines.front().topY - _lines.back().topY + _lines.back().height; }
    const Rect& RectExtents() const { return _extents; }
    int FontSizeUsedForBestFit() const { return _usedSize; }

    // Without any limit to the width, or to the height.
    static float GetPreferredWidth(std::string_view text, TextSettings settings);
    static float GetPreferredHeight(std::string_view text, TextSettings settings);

private:
    struct Letter;
    struct Workshop;

    static std::vector<Letter>& Parse(std::string_view text, const TextSettings& settings);
    // The size that the text takes. Letters that are only measured need no place in the font's texture.
    Vector2 LayOut(std::vector<Letter>& letters, const TextSettings& settings, int size, bool isDrawn = false);
    // The given size, or a smaller one that breaks no word.
    int SizeForWords(std::vector<Letter>& letters, const TextSettings& settings, int size);
    // Gives up as many letters at the end as it takes, and shows that.
    static void EndInDots(std::vector<Letter>& letters, const Function<bool()>& fits);

    std::vector<Character> _characters;
    std::vector<Line> _lines;
    std::vector<Piece> _pieces;
    std::vector<std::size_t> _pieceEnds; // for each line
    int _visibleCount = 0;
    int _usedSize = 0;
    Rect _extents;
};

} // namespace Engine
