#pragma once

#include "engine/scene/Component.h"

namespace Game {

class Easter2021BattleRoyaleLogic;

namespace UI {

// What the player has just earned for the event, above the characters' icons, if the event wants that shown.
void ShowEventScore(int score);

// Shows what the boxes of a battle royale earn the player.
class EasterBoxScores : public Engine::Component {
    REFLECTED(EasterBoxScores)

public:
    void Awake() override;

private:
    Easter2021BattleRoyaleLogic* _logic = nullptr;
};

} // namespace UI
} // namespace Game
