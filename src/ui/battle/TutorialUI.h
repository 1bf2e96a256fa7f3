#pragma once

#include "battle/tutorial/ITutorialUI.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"
#include "ui/battle/GameScreenComponent.h"

namespace Engine {
enum class ControllerType : std::int32_t;
class RectTransform;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class ActionButton;
class AsynchronousImage;
class FadeGroup;

// Points at a button: a glow that pulses, and an arrow that goes to and fro with it.
class TutorialButtonIndicator : public Engine::Component {
    REFLECTED(TutorialButtonIndicator)

public:
    bool Enabled() const { return _enabled; }
    void SetActive(bool value, bool immediately);
    void ResetIndicator();

    void Awake() override;

private:
    Engine::Routine Pulse();
    void Show(float strength) const;

    bool _startAtAwake = false;
    Engine::UIImage* _glow = nullptr;
    FadeGroup* _fadeGroup = nullptr;
    Engine::RectTransform* _arrowRectTransform = nullptr;
    Engine::Vector2 _arrowOffset;
    float _pulseTime = 0.4f; // seconds there, and as many back
    Engine::AnimationCurve _arrowSpeedCurve = Engine::AnimationCurve::Linear(0, 0, 1, 1);
    bool _enabled = false;
    Engine::Vector2 _arrowStartPosition;
};

// Pictures of the keys, or of the gamepad's sticks, that the player needs now.
class TutorialUI_Standalone : public Engine::Component {
    REFLECTED(TutorialUI_Standalone)

public:
    void ShowMovement(bool isEnabled);
    void ShowDirection(bool isEnabled);
    void ShowCarDriver(bool isEnabled);
    void ShowControllableAction(bool isEnabled);
    void PlaceControllableAction(const Engine::Vector3& button) const;

    void Start() override;
    void OnDestroy() override;

private:
    void OnControllerChange(Engine::ControllerType type, const std::string& name);
    void NameKeys();

    FadeGroup* _movement = nullptr;
    FadeGroup* _carDriver = nullptr;
    FadeGroup* _direction = nullptr;
    FadeGroup* _controllableAction = nullptr;
    std::vector<Engine::UIText*> _movementKeys; // forward, left, backward, right
    std::vector<Engine::UIText*> _driverKeys;   // forward, backward
    std::vector<Engine::SceneObject*> _keyboardMouseImages;
    std::vector<Engine::SceneObject*> _gamepadImages;
};

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

class ActionButtonsComponent;
class CameraStickHints;

// The tutorial's tips, and what points at the button that the player has to press. A tip can stop the game while it is
// read.
class TutorialUI : public GameScreenComponent, public ITutorialUI {
    REFLECTED(TutorialUI)

public:
    void ShowTip(Text text, Engine::Action<> onShow, Engine::Action<> onHide, float delay, bool changeTime) override;
    void HideTip(bool changeTime) override;
    void HideTipImmediately() override;
    bool IsTipEnabled() const override { return _isTipEnabled; }
    bool IsTipShown() const override { return _isTipShown; }
    void SetStartTextActive(bool isActive) override;
    void HideHands() override;
    void EnableCameraStick() override;
    void MovementHelp(bool isShown) override { _uiStandalone->ShowMovement(isShown); }
    void DirectionHelp(bool isShown) override { _uiStandalone->ShowDirection(isShown); }
    void CarDriverHelp(bool isShown) override { _uiStandalone->ShowCarDriver(isShown); }
    void ControllableActionHelp(bool isShown) override { _uiStandalone->ShowControllableAction(isShown); }
    void ShowActionButtonTap() override { Tap(HandPosition::ActionButton); }
    void ShowContextButtonTap() override { Tap(HandPosition::ContextButton); }
    void ShowControllalbeActionButtonTap() override { Tap(HandPosition::ControllableActionButton); }

    void Init() override { HideHands(); }
    void OnScreenEnable(Character* target) override;
    void OnScreenDisable() override;
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    enum class HandType : std::uint8_t { Left, Right };
    enum class HandPosition : std::uint8_t { ActionButton, ContextButton, ControllableActionButton, Count };

    const ActionButton& ButtonAt(HandPosition position) const;
    void ShowHand(HandType type, HandPosition position);
    void Tap(HandPosition position);
    Engine::Routine ShowTipRoutine(Engine::Action<> onShow, Engine::Action<> onHide, float delay, bool changeTime);
    Engine::Routine HideTipRoutine(bool changeTime);

    std::vector<AsynchronousImage*> _asyncImages; // of the tips, for as long as it lasts
    FadeGroup* _tipGroup = nullptr;
    Engine::UIText* _tipLabel = nullptr;
    float _tipShowTime = 0.5f; // seconds of real time
    float _tipHideTime = 0.3f;
    FadeGroup* _tutorialStartedFadeGroup = nullptr;
    ActionButtonsComponent* _actionButtons = nullptr;
    CameraStickHints* _cameraStickHints = nullptr;
    std::vector<Engine::SceneObject*> _hands;            // by HandType; they show fingers where to tap
    std::vector<TutorialButtonIndicator*> _indicators;   // by HandPosition
    std::vector<Engine::SceneObject*> _buttonTapEffects; // the same
    TutorialUI_Standalone* _uiStandalone = nullptr;

    Text _tipText;
    bool _isTipEnabled = false;
    bool _isTipShown = false;
    Engine::Action<> _onTipHide;
};

} // namespace Game::UI::GameScreenComponents
