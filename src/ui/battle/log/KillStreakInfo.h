#pragma once

#include "engine/math/AnimationCurve.h"
#include "ui/battle/log/GameScreenLogPanel.h"

#include <string>

namespace Engine {
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Vexnet {
class AbstractTriggerMessage;
}

namespace Game::UI {
class CustomCanvasGroup;
}

namespace Game::UI::GameScreenComponents {

// Celebrates the player's kills and assists with a banner that slides in, stays and leaves. What happens meanwhile
// takes its place.
class KillStreakInfo : public GameScreenLogPanel::GameScreenLogPanelComponent {
    REFLECTED(KillStreakInfo)

public:
    enum class InfoState : std::int32_t { Idle = 0, Appearance = 1, Stay = 2, Disappearance = 3, Update = 4 };

    struct KillStreakElement {
        REFLECTED_RECORD(KillStreakElement)
        Engine::Sprite* image = nullptr;
        Engine::Sprite* backImage = nullptr;
        std::string text;                        // key
        Utils::AudioClipPlayer* sound = nullptr; // in place of the banner's
    };

    bool IsActive() const override { return false; } // the column leaves it where it is
    void Init() override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGameOver() override;

private:
    void Refresh(bool immediately);
    void OnAssist(Vexnet::AbstractTriggerMessage&);
    void OnKill(Vexnet::AbstractTriggerMessage& message);
    void TryToShowKillStreakElement(const KillStreakElement& element);
    void SetKillStreakElement(const KillStreakElement& element);
    void Place(float share);
    void Scale(float share);

    // The banner's states: each leads to the next.
    Engine::Routine Appearance(const KillStreakElement* element);
    Engine::Routine UpdateInfo(const KillStreakElement* element);
    Engine::Routine StayAndLeave();

    CustomCanvasGroup* _customCanvasGroup = nullptr;
    CustomCanvasGroup* _heroChoice = nullptr; // the fallen see it there; the banner stands above it
    Engine::Vector2 _offsetAboveChoice;
    Engine::Vector2 _moveOffset;  // from where it starts to where it stays
    Engine::Vector3 _scaleOffset; // by which it swells for new content
    Engine::UIImage* _image = nullptr;
    Engine::UIImage* _imageBack = nullptr;
    Engine::UIText* _textLabel = nullptr;
    // Seconds.
    float _showTime = 2;
    float _timeIn = 0.3f;
    Engine::AnimationCurve _curveIn;
    float _timeOut = 0.5f;
    float _timeScaleIn = 0.2f, _timeScaleOut = 0.2f;
    std::vector<KillStreakElement> _killsElements; // by the kills in a row; the last one also for more
    KillStreakElement _assistElement;
    Utils::AudioClipPlayer* _audioPlayer = nullptr;
    float _textOffset = 30;       // around the text
    float _leftImageOffset = 245; // for the picture

    Engine::Vector2 _startPosition;
    float _way = 0; // share of the way to where it stays
    Engine::Vector3 _startScale;
    bool _isGameOver = false;
    InfoState _infoState = InfoState::Idle;
    Utils::AudioClipPlayer* _sound = nullptr; // of this frame: when several fall at once, the last one is heard
};

} // namespace Game::UI::GameScreenComponents
