#pragma once

#include "battle/MatchResultHelper.h"
#include "engine/graphics/Picture.h"

#include <optional>

namespace Engine {
class UIText;
}

namespace Game {

// Shows a match: as lines of text when the score changes, with the table of its result, and as a picture.
class MatchView {
public:
    MatchView();

    // Once per frame.
    void Update();
    const Engine::Picture& Draw(int width, int height);
    bool IsOver() const { return _isOver; }

private:
    // The score at the top of the picture.
    struct Score {
        Score();
        void Show(int gang, int swat, int remaining);

        Engine::UIText *gangText, *clock, *swatText;
    };

    void PrintResult(const MatchResultsData& result);

    int _gangScore = -1;
    int _swatScore = -1;
    bool _isOver = false;
    std::optional<Score> _score;
    Engine::Picture _picture;
};

} // namespace Game
