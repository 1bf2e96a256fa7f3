#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/object/Ref.h"
#include "ui/battle/SignRoom.h"

#include <string>

namespace Engine {
class Animator;
class CanvasGroup;
class Material;
class Renderer;
class UIImage;
} // namespace Engine

namespace Utils {
class AudioClipPlayer;
}

namespace Vexnet {
class AbstractTriggerMessage;
}

namespace Game {
struct KillEvent;
}

namespace Game::UI {

class CustomCanvasGroup;
class CustomMeshUIElement;
class LocalizationText;

// Shows the group on the animator's object while the state lasts.
class ShownInState : public Engine::StateMachineBehaviour {
    REFLECTED(ShownInState)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;

private:
    void SetShown(const Engine::Animator& animator, bool isShown) const;

    std::string _part; // the path of another object below the animated one
};

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// Reddens the edges of the screen while the player is about to fall.
class LowHealthEffect : public GameScreenComponent {
    REFLECTED(LowHealthEffect)

public:
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    Engine::Animator* _animator = nullptr;
    std::string _param; // switches the effect
    CustomMeshUIElement* _customMeshUIElement = nullptr;
    Engine::Material* _defaultMaterial = nullptr;
    Engine::Material* _censoredMaterial = nullptr; // where no blood may be shown
    Engine::CanvasGroup* _strength = nullptr;
    Engine::AnimationCurve _strengthByHealth; // of the share that is left
    Utils::AudioClipPlayer* _heartbeat = nullptr;
    float _heartbeatPause = 0.9f; // seconds
    double _nextHeartbeat = 0;
};

// Warns of a connection that makes the battle jump.
class BadConnectionUiElement : public GameScreenComponent {
    REFLECTED(BadConnectionUiElement)

public:
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    CustomCanvasGroup* _badConnectionCanvasGroup = nullptr;
    double _shownUntil = 0; // seconds of the run
};

// How much charge is left in what the player steers from afar.
class RemoteBattery : public GameScreenComponent {
    REFLECTED(RemoteBattery)

public:
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    Engine::UIImage* _bodyImage = nullptr;
    Engine::UIImage* _fillImage = nullptr;
    CustomCanvasGroup* _customCanvasCroup = nullptr;
};

// The player's hero cheers when he takes out an enemy: with a voice of his own, or with the common one.
class PlayerVoice : public GameScreenComponent {
    REFLECTED(PlayerVoice)

public:
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGameOver() override { _isGameOver = true; }
    void OnScreenDisable() override;

private:
    void OnKill(Vexnet::AbstractTriggerMessage& message);
    bool CanPlay(const KillEvent& kill) const;

    Utils::AudioClipPlayer* _audioPlayer = nullptr;

    Engine::Ref<Character> _lastTarget;
    bool _isGameOver = false;
};

// Tells a player who does nothing when he will have to leave the match.
class AfkNotificationUI : public GameScreenComponent {
    REFLECTED(AfkNotificationUI)

public:
    void Init() override;
    void OnScreenEnable(Character* target) override { Hide(true); }
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGameOver() override { Hide(true); }
    void OnScreenDisable() override { Hide(true); }

private:
    void OnWarning(bool isWarned);
    void Hide(bool immediately) const;

    int _countdownTimerSize = 65;
    Engine::Color _countdownTimerColor = Engine::Color::White();
    LocalizationText* _txtMessage = nullptr;
    CustomCanvasGroup* _fader = nullptr;
};

// Tells who takes the wheel how to steer, for a moment. In the tutorial it shows where a finger turns the player.
class CameraStickHints : public GameScreenComponent {
    REFLECTED(CameraStickHints)

public:
    void ShowForTutorial(bool isShown) const;

    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnScreenDisable() override;

private:
    CustomCanvasGroup* _hintsFadeGroup = nullptr;
    CustomCanvasGroup* _tutorialFadeGroup = nullptr;
    float _timeToShow = 5; // seconds
    bool _isDriving = false;
    double _endShowTime = 0;
};

// Tells who sits and heals himself which button lets him walk again.
class HealingHint : public GameScreenComponent {
    REFLECTED(HealingHint)

public:
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    CustomCanvasGroup* _fadeGroup = nullptr;
    Engine::SceneObject* _firstAbilityKey = nullptr;
    Engine::SceneObject* _secondAbilityKey = nullptr;

    SignRoom::Sign _sign;
};

} // namespace Game::UI::GameScreenComponents

namespace Game {

// An arrow on the ground that goes ahead of the player's character.
class MovementDirectionArrow : public UI::GameScreenComponents::GameScreenComponent {
    REFLECTED(MovementDirectionArrow)

public:
    void Init() override;
    void LateUpdateComponent(Character* target, bool immediately) override { UpdateArrow(target); }
    void OnScreenDisable() override { SetAlpha(0); }

private:
    void UpdateArrow(const Character* owner);
    void SetAlpha(float alpha);

    Engine::SceneObject* _arrowTemplate = nullptr;
    float _zOffset = 1; // metres before the character
    float _yOffset = 0.25f;
    float _alphaChangeSpeed = 1; // per second
    float _smooth = 0.2f;        // share of the way that it turns in a frame
    float _maxAlpha = 0.5f;

    Engine::SceneObject* _arrow = nullptr;
    std::vector<Engine::Renderer*> _renderers;
    Engine::Vector3 _point; // beside the character, where it is
    float _alpha = 0;
};

} // namespace Game
