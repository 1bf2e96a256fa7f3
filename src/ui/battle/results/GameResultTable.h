#pragma once

#include "content/battle/MissionType.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"
#include "meta/messages/MatchResults.h"

#include <string>
#include <vector>

namespace Engine {
class Button;
class Graphic;
class RectTransform;
class UIText;
} // namespace Engine

namespace Game::UI {

class GameResultTableElement;

// What everybody did in a match of two teams, a half of the table for each.
class GameResultTable : public Engine::Component {
    REFLECTED(GameResultTable)

public:
    struct Table {
        REFLECTED_RECORD(Table)
        void SetData(const std::string& heading, const std::string& score) const;

        Engine::RectTransform* rectTransform = nullptr;
        Engine::UIText* title = nullptr;
        Engine::UIText* scoreLabel = nullptr;      // the team's
        std::vector<Engine::Graphic*> sideColored; // as many on both sides
    };

    // The given team has the left half. Of many teams the best players stand there.
    void SetData(const Meta::MatchDoneEvent& match, Meta::TeamId firstTeam);
    const std::vector<GameResultTableElement*>& LeftElements() const { return _leftElements; }
    const std::vector<GameResultTableElement*>& RightElements() const { return _rightElements; }
    void ApplyBackColoring();
    // Where nothing else tells how the match ended.
    void ShowTitle() const;
    // Where everybody fought for himself; 0 otherwise.
    int PlaceOfPlayer() const { return _place; }
    void Continue();

    void Awake() override;

private:
    void ShowColumns(MissionType mission) const;
    // In the sides' colours, as long as there are sides.
    void ColorHalves(bool areTwoTeams, bool isOwnFirst) const;

    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _decisionLabel = nullptr; // why it ended so, where the scores don't tell
    Engine::UIText* _colonLabel = nullptr;    // between the teams' scores
    Engine::UIText* _scoresHint = nullptr;    // what the column of scores counts
    Table _winners, _loosers;
    std::vector<Engine::Color> _neutralColors; // of what is coloured by side, where everybody fought for himself
    // Column headers, one for each half.
    std::vector<Engine::UIText*> _scoresLabels, _killsLabels, _deathsLabels, _assistsLabels;
    Engine::Button* _continueButton = nullptr;
    std::vector<GameResultTableElement*> _leftElements, _rightElements;

    std::vector<Engine::Color> _ownColors, _otherColors;
    Meta::MatchDoneEvent _match;
    int _place = 0; // of the player
};

} // namespace Game::UI
