#pragma once

#include "battle/MatchResultHelper.h"
#include "engine/graphics/Picture.h"

#include <string>

namespace Meta {
struct MatchDoneEvent;
}

namespace Game {

// Shows the game. A match also ends in lines of text, and where nobody looks, so does each change of its score. Where
// there are no menus, it opens the battle's screen.
class MatchView {
public:
    // The screen's template; none when nobody looks.
    explicit MatchView(std::string screenTemplate);

    // Once per frame.
    void Update();
    const Engine::Picture& Draw(int width, int height);
    bool IsOver() const { return _isOver; }

    bool endsWithMatch = false; // also where there are menus

private:
    void OpenScreen();
    // Of a match that this device has decided, or of any other.
    void PrintOwnResult(const MatchResultsData& result);
    void PrintResult(const Meta::MatchDoneEvent& result);

    std::string _screenTemplate;
    int _gangScore = -1;
    int _swatScore = -1;
    bool _isOver = false;
    Engine::Picture _picture;
};

} // namespace Game
