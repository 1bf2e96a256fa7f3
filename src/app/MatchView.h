#pragma once

#include "battle/MatchResultHelper.h"
#include "engine/graphics/Picture.h"

#include <optional>

namespace Engine {
class UIText;
}

namespace Game {

class GameCamera;

// Shows a match: as lines of text when the score changes, with the table of its result, and as a picture. The picture
// shows the whole level, or follows the player.
class MatchView {
public:
    explicit MatchView(bool isFollowing);

    // Once per frame.
    void Update();
    const Engine::Picture& Draw(int width, int height);
    bool IsOver() const { return _isOver; }

private:
    // What is written into the picture: the score above, and below what the player has.
    struct Board {
        Board();
        void Show(int gang, int swat, int remaining);
        void ShowState(const BattleManager& battle);

        Engine::UIText *gangText, *clock, *swatText, *state;
    };

    void Follow(const BattleManager& battle);
    void PrintResult(const MatchResultsData& result);

    int _gangScore = -1;
    int _swatScore = -1;
    bool _isOver = false;
    bool _isFollowing;
    Engine::Ref<GameCamera> _camera;
    std::optional<Board> _board;
    Engine::Picture _picture;
};

} // namespace Game
