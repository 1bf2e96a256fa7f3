/*
 * Finds lines, neighbouring positions and the visible part of a text from its finished layout.
 * TextLines only reads that layout, and its moves and lookups build on where each line starts.
 * DrawRange keeps start and end between calls and shifts them to hold the caret, letter by letter
 * for a single line and line by line otherwise. Y falls from line to line, so a bottom is a top
 * minus a height.
 */
#include "ui/widgets/input/TextLines.h"

#include "engine/base/Log.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace Game::UI {

using Engine::TextGenerator;

namespace {

// Texts that change while they are laid out must not lead astray.
template <class T, class Details>
const T& At(const std::vector<T>& list, std::string_view listName, int index, int place, std::string_view name,
            Details details) {
    // The details are a callable, so their text is built only when the index is out of range;
    // place tells in the log which lookup failed.
    if (index >= 0 && index < static_cast<int>(list.size()))
        return list[index];
    throw std::out_of_range(Engine::Format("{0} execution failure ({1}): {2}({3}) is out of {4}({5} bounds)\n",
                                           "SetDrawRangeToContainCaretPosition", place, name, index, listName,
                                           list.size()) +
                            details());
}

// Whether one gets to the letter after the place when the line is read.
bool IsBeyond(const TextGenerator::Character& letter, float x) {
    return letter.isFromRight ? letter.Begin() <= x : letter.Begin() >= x;
}

} // namespace

int TextLines::DetermineCharacterLine(int position) const {
    for (int line = 0; line + 1 < _layout.LineCount(); ++line)
        if (position < GetLineStartPosition(line + 1))
            return line;
    return _layout.LineCount() - 1;
}

int TextLines::GetLineStartPosition(int line) const {
    // There must be at least one line, or the clamp would have an upper bound of -1.
    return _layout.Lines()[static_cast<std::size_t>(std::clamp(line, 0, _layout.LineCount() - 1))].startCharIndex;
}

int TextLines::GetLineEndPosition(int line) const {
    line = std::max(line, 0);
    return line + 1 < _layout.LineCount() ? GetLineStartPosition(line + 1) - 1 : _layout.CharacterCountVisible();
}

bool TextLines::IsReadFromTheRight(int position) const {
    const auto& letters = _layout.Characters();
    const int line = DetermineCharacterLine(position);
    const int first = GetLineStartPosition(line);
    // On an empty line the end minus one would lie before the first letter, so max keeps the index
    // on the line.
    return letters[first].Begin() > letters[std::max(first, GetLineEndPosition(line) - 1)].cursor.x;
}

int TextLines::LineUpCharacterPosition(int position, bool goToFirstCharacter) const {
    if (position >= _layout.CharacterCount())
        return 0;
    const auto& letters = _layout.Characters();
    const float x = letters[position].Begin();
    const int line = DetermineCharacterLine(position);
    if (line == 0)
        return goToFirstCharacter ? 0 : position;
    const int end = GetLineStartPosition(line) - 1;
    // Takes the first letter above that begins at or past x in reading direction; if that line is
    // too short for this, the caret goes to its end.
    for (int i = GetLineStartPosition(line - 1); i < end; ++i)
        if (IsBeyond(letters[i], x))
            return i;
    return end;
}

int TextLines::LineDownCharacterPosition(int position, bool goToLastCharacter) const {
    const int length = _layout.CharacterCountVisible();
    if (position >= length)
        return length;
    const auto& letters = _layout.Characters();
    const float x = letters[position].Begin();
    const int line = DetermineCharacterLine(position);
    if (line + 1 >= _layout.LineCount())
        return goToLastCharacter ? length : position;
    const int end = GetLineEndPosition(line + 1);
    for (int i = GetLineStartPosition(line + 1); i < end; ++i)
        if (IsBeyond(letters[i], x))
            return i;
    return end;
}

// -1 above the text, the number of lines below it.
int TextLines::LineAt(float y) const {
    float bottom = 0;
    for (int i = 0; i < _layout.LineCount(); ++i) {
        const TextGenerator::Line& line = _layout.Lines()[i];
        // A point in the gap between two lines goes to the nearer one: with one line ending at -20
        // and the next starting at -24, -21 belongs to the upper and -23 to the lower.
        if (y > line.topY)
            return y > bottom - (bottom - line.topY) / 2 ? i - 1 : i;
        bottom = line.topY - line.height;
        if (y > bottom)
            return i;
    }
    return _layout.LineCount();
}

int TextLines::GetCharacterIndexFromPosition(Engine::Vector2 point, bool multiLine) const {
    if (_layout.LineCount() == 0)
        return 0;
    const int line = multiLine ? LineAt(point.y) : 0;
    if (line < 0)
        return 0;
    if (line >= _layout.LineCount())
        return _layout.CharacterCountVisible();
    const int end = GetLineEndPosition(line);
    const auto distance = [&](int position) {
        return std::abs(_layout.Characters()[position].Begin() - point.x);
    };
    int nearest = GetLineStartPosition(line);
    // The line's end is included, so a point beyond the last letter puts the caret behind it. On a
    // tie the later position wins: with positions 0 to 2 beginning at 0, 10 and 20, x 15 gives 2.
    for (int i = nearest + 1; i <= end; ++i)
        if (distance(i) <= distance(nearest))
            nearest = i;
    return nearest;
}

void DrawRange::SetDrawRangeToContainCaretPosition(int caretPosition, const TextGenerator& layout, bool multiLine) {
    if (layout.LineCount() == 0)
        return;
    const auto fit = [&] {
        multiLine ? FitLines(caretPosition, layout) : FitLine(caretPosition, layout);
    };
    try {
        fit();
        // The first pass may fill the room from the old start and stop short of the caret. With
        // letters 10 wide, room 50, a range of 0 to 10 and the caret at 8, it gives 0 to 5; the
        // second pass then measures back from the caret and gives 3 to 8.
        if (caretPosition > end) // there is less room than before, or a wider letter
            fit();
    } catch (const std::out_of_range& error) {
        Engine::Log::Error("{0}", error.what());
    }
}

void DrawRange::FitLine(int caretPosition, const TextGenerator& layout) {
    const float room = layout.RectExtents().width;
    const auto widthAt = [&](int index, std::string_view name) {
        const auto details = [&] {
            return Engine::Format("{0}: {1}, {2}: {3}, {4}: {5}", "caretPos", caretPosition, "m_DrawStart", start,
                                  "m_DrawEnd", end);
        };
        return At(layout.Characters(), "characters", index, 5, name, details).width;
    };
    end = std::min({end, layout.CharacterCountVisible(), layout.CharacterCount()});
    float width = 0;
    // Measuring back also when the caret stands at the end refills the room freed by deleting
    // there: with room for five equal letters, 5 to 10 becomes 4 to 9 and not 5 to 9.
    if (caretPosition > end || (caretPosition == end && start > 0)) {
        end = caretPosition;
        for (start = caretPosition; start > 0; --start) {
            const float more = widthAt(start - 1, "m_DrawStart");
            if (width + more > room)
                break;
            width += more;
        }
    } else {
        start = std::min(start, caretPosition);
        end = start;
    }
    for (; end < layout.CharacterCountVisible(); ++end) {
        width += widthAt(end, "m_DrawEnd");
        if (width > room)
            break;
    }
}

void DrawRange::FitLines(int caretPosition, const TextGenerator& layout) {
    const TextLines lines(layout);
    const float room = layout.RectExtents().height;
    const int last = layout.LineCount() - 1;
    const auto lineAt = [&](int index, int place, std::string_view name, std::string_view other, int otherValue) {
        return At(layout.Lines(), "lines", index, place, name,
                  [&] { return Engine::Format("{0}: {1}, {2}: {3}", "caretPos", caretPosition, other, otherValue); });
    };
    const auto bottomOf = [](const TextGenerator::Line& line) {
        return line.topY - line.height;
    };
    const int caretLine = lines.DetermineCharacterLine(caretPosition);
    if (caretPosition > end) {
        end = lines.GetLineEndPosition(caretLine);
        const float bottom = bottomOf(At(layout.Lines(), "lines", caretLine, 1, "caretLine",
                                         [&] { return Engine::Format("{0}: {1}", "caretPos", caretPosition); }));
        int first = caretLine;
        while (first > 0 && lineAt(first - 1, 2, "startLine - 1", "caretLine", caretLine).topY - bottom <= room)
            --first;
        start = lines.GetLineStartPosition(first);
        return;
    }
    if (caretPosition < start)
        start = lines.GetLineStartPosition(caretLine);
    int first = lines.DetermineCharacterLine(start), until = first;
    const TextGenerator::Line& top = lineAt(first, 3, "startLine", "m_DrawStart", start);
    float bottom = bottomOf(top);
    while (until < last) {
        bottom = bottomOf(lineAt(until + 1, 4, "endLine + 1", "m_DrawStart", start));
        if (top.topY - bottom > room)
            break;
        ++until;
    }
    end = lines.GetLineEndPosition(until);
    // This gains lines only when the last line was reached above. If a line below did not fit,
    // bottom is already that line's, so the height exceeds the room and the loop ends at once.
    while (first > 0 && lineAt(first - 1, 4, "startLine - 1", "endLine", until).topY - bottom <= room)
        --first;
    start = lines.GetLineStartPosition(first);
}

} // namespace Game::UI
