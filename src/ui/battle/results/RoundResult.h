#pragma once

#include "content/battle/TeamId.h"
#include "ui/battle/GameScreenComponent.h"

#include <optional>

namespace Engine {
class AudioMixerGroup;
}

namespace Utils {
class AudioClipPlayer;
}

namespace Game {
class GameResultMessage;
}

namespace Game::UI {
class MatchScore;
}

namespace Game::UI::GameScreenComponents {

class GameCameraPostEffectControl;

// Tells how the match ended as soon as it has.
class RoundResult : public GameScreenComponent {
    REFLECTED(RoundResult)

public:
    struct GameResult {
        TeamId winnerTeam = TeamId::NONE;
        int position = 0; // the player's, where everybody fights alone
    };

    void Init() override;
    void InitFromMatchInfo(const MatchInfo& match) override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnScreenDisable() override;

    void HideResult() const;
    // Who did it is told beside how it ended, so nothing else covers that.
    bool IsToldByKiller() const { return _isToldByKiller; }

private:
    void ListenToResults();
    void OnGameResultRecieved(const GameResultMessage& message);
    void ShowEnding(const Character& target);
    void ShowSimpleEnding();
    void ShowBattleRoyaleEnding(const Character& target);
    void ShowPvpEnding(TeamId playerTeam);
    // Everybody fought for himself: the place, and who has won.
    void ShowFreeForAllEnding(const Character& target);

    Engine::Transform* _root = nullptr;
    MatchScore* _matchScoreTemplate = nullptr;
    float _gameResultDelay = 0.5f; // seconds after the end
    GameCameraPostEffectControl* _postEffectControl = nullptr;
    float _posteffectDelay = 0.5f; // seconds after the end
    float _desaturateValue = 0.5f;
    float _blurForceValue = 0.7f;
    Utils::AudioClipPlayer* _victoryAudioPlayer = nullptr;
    Utils::AudioClipPlayer* _defeatAudioPlayer = nullptr;
    Utils::AudioClipPlayer* _tutorialAudioPlayer = nullptr;
    Engine::AudioMixerGroup* _music = nullptr; // ends for those

    MatchScore* _matchScore = nullptr;
    float _timer = 0; // seconds since the end
    bool _wasShown = false;
    bool _wasDesaturated = false;
    std::optional<GameResult> _gameResult; // what the battle server says
    bool _isToldByKiller = false;
    bool _wasDefeatHeard = false; // when he alone was out
};

} // namespace Game::UI::GameScreenComponents
