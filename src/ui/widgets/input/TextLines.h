#pragma once

#include "engine/text/TextGenerator.h"

namespace Game::UI {

// Finds its way in a text that is laid out. Positions are between letters, or name the letter behind them.
class TextLines {
public:
    explicit TextLines(const Engine::TextGenerator& layout) : _layout(layout) {}

    int DetermineCharacterLine(int position) const;
    int GetLineStartPosition(int line) const;
    int GetLineEndPosition(int line) const;
    // The line at this position, as Arabic is.
    bool IsReadFromTheRight(int position) const;
    // Straight up or down. On the outermost line to the text's end if so wished, or else nowhere.
    int LineUpCharacterPosition(int position, bool goToFirstCharacter) const;
    int LineDownCharacterPosition(int position, bool goToLastCharacter) const;
    // The point is in the layout's pixels.
    int GetCharacterIndexFromPosition(Engine::Vector2 point, bool multiLine) const;

private:
    int LineAt(float y) const;

    const Engine::TextGenerator& _layout;
};

// The part of a text that is shown where there is no room for all of it.
struct DrawRange {
    // Moves no further than it must.
    void SetDrawRangeToContainCaretPosition(int caretPosition, const Engine::TextGenerator& layout, bool multiLine);

    int start = 0;
    int end = 0; // exclusive

private:
    void FitLine(int caretPosition, const Engine::TextGenerator& layout);
    void FitLines(int caretPosition, const Engine::TextGenerator& layout);
};

} // namespace Game::UI
