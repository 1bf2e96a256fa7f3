#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class UIText;
}

namespace Game::UI {

// How the match ended, in large letters over the battle.
class MatchScore : public Engine::Component {
    REFLECTED(MatchScore)

public:
    struct Title {
        REFLECTED_RECORD(Title)
        Engine::SceneObject* root = nullptr;
        Engine::UIText* label = nullptr;
        Engine::UIText* substring = nullptr; // may be missing
    };
    // Both scores below a title. The own one ends beside the middle, the enemies' begins there.
    struct MatchScoreElement {
        REFLECTED_RECORD(MatchScoreElement)
        Engine::SceneObject* root = nullptr;
        Engine::UIText* allyDigits = nullptr;
        Engine::UIText* enemyDigits = nullptr;
    };

    // What shows the result after the battle goes on from here.
    static Engine::Event<>& OnMatchResultEffectHidden();

    // What has decided a match of points, which no score tells. Empty elsewhere.
    static std::string Decision();

    // The colours of the two scores; otherwise the first one is blue.
    void SetOrangeFirst(bool value);
    void ShowVictory(int allyScore, int enemyScore, bool useScores);
    void ShowDefeat(int allyScore, int enemyScore, bool useScores);
    // To whoever only watches.
    void ShowWinners(std::string names, int score, int othersScore, bool useScores);
    // Where everybody fights alone: the place that the player reached.
    // With what ended it, where nobody did.
    void ShowBattleRoyaleResult(bool isWinner, bool isAlive, int position, const std::string& cause);
    // With what there is to say about it.
    void ShowFreeForAllResult(bool isWinner, std::string text);
    void Hide();

private:
    void Show(const Title& title, std::string text, int fontSize, bool isAboveScore);
    // False where points are held, which no score tells.
    static bool ShowMatchScore(const MatchScoreElement& element, int allyScore, int enemyScore);
    static void SetSubstring(const Title& title, std::string text);

    Title _victoryResult, _defeatResult;
    MatchScoreElement _victoryMatchScore, _defeatMatchScore;
    bool _isOrangeFirst = false;
    int _victoryFontSize = 200;
    int _tutorialEndFontSize = 140;
    int _zombieModeLoseWaveFontSize = 140;
    float _heightWithoutScore = 0; // of a title that stands alone
    float _substringHeight = 0, _substringHeightBelowScore = 0;
};

} // namespace Game::UI
