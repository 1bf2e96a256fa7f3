#pragma once

#include "battle/MatchResultHelper.h"
#include "engine/graphics/Picture.h"

#include <optional>

namespace Game {

// Shows a match: as lines of text when the score changes, with the table of its result, and as a picture.
class MatchView {
public:
    MatchView();

    // Once per frame.
    void Update();
    const Engine::Picture& Draw(int width, int height) const;
    bool IsOver() const { return _isOver; }

private:
    void PrintResult(const MatchResultsData& result);

    int _gangScore = -1;
    int _swatScore = -1;
    bool _isOver = false;
    mutable Engine::Picture _picture;
};

} // namespace Game
