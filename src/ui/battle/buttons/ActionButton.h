#pragma once

#include "engine/base/Event.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"
#include "weapons/HapticsConfig.h"

namespace Engine {
class Canvas;
class RectTransform;
class UIImage;
struct PointerEventData;
} // namespace Engine

namespace Game {
class Character;
}

namespace Game::UI {

class CustomCanvasGroup;
class ScalableButton;
class TapButton;

// A button for an action of the battle. Touches and the mapped key or gamepad button come to the same: a press and a
// release that whoever makes the player's input polls, and for some actions a direction that is aimed by dragging.
class ActionButton : public Engine::Component {
    REFLECTED(ActionButton)

public:
    // The action happens on the press, or on the release after it was aimed.
    enum class InputType : std::int32_t { OnButtonPress = 0, OnPointerDrag = 1 };

    struct DragData {
        static constexpr Engine::Vector2 DIRECTION_FORWARD{0, 1};

        void Reset() { *this = {}; }

        bool isActive = false;
        Engine::Vector2 direction = DIRECTION_FORWARD; // in the button's plane; y points up
        float power = 1;                               // 0 to 1
    };

    // Polling a press uses it up, unless the button keeps it.
    bool IsPressed();
    bool IsReleased();
    void SetActive(bool enabled, bool immediately);
    // From another source than touches.
    void ExternalDrag(const DragData& dragData);

    bool Enabled() const;
    bool CurrentPressedState() const { return _isPressed; }
    bool IsDraggableAction() const { return _canvas && _dragBase && _dragStick && _dragStickImage; }
    const DragData& LastDragData() const { return _lastDragData; }
    Engine::RectTransform& RectTransform() const { return *_rectTransform; }

    virtual void Init();
    virtual void OnScreenEnable();
    virtual void OnScreenDisable();
    // Once per frame while the buttons are shown.
    void HandleState(Character& target);
    virtual void UpdateColor(bool disable, bool hasCooldown, float iconAlphaMult);

    bool IsActionRestricted = false; // the character can't do it now
    Engine::Event<> onPress, onRelease, onDragEnd;
    Engine::Event<const DragData&> onDragUpdate;

protected:
    ActionButton() = default;

    virtual void UpdateState(Character& target) {}
    virtual InputType ActionInputMode() const { return InputType::OnButtonPress; }
    virtual bool BlockRotationDuringDrag() const { return true; }
    // Shows the button or not, and gives it its colours.
    void Show(bool isShown, bool disable, bool hasCooldown, float iconAlphaMult = 1);
    // Without the action.
    void StopDragging();

    virtual void OnPointerDown(Engine::PointerEventData& pointer);
    virtual void OnPointerUp(Engine::PointerEventData& pointer);
    virtual void OnDrag(Engine::PointerEventData& pointer);
    virtual void OnEndDrag(Engine::PointerEventData& pointer);

    TapButton* _button = nullptr;           // the one below it when not set
    Engine::UIImage* _background = nullptr; // its filling shows progress
    Engine::UIImage* _icon = nullptr;
    float _disabledAlpha = 0.4f;

    bool _isPressed = false;
    bool forcedIconEnabledState = true; // false while it is dragged

private:
    void ReadKeys();
    // Another finger than the one that aims counts for nothing.
    bool IsIdle(const Engine::PointerEventData& pointer) const;
    void ProcessDrag(const Engine::PointerEventData& pointer);
    void ShowDragStick(bool isShown);
    void ClearRotationFreeze();
    void ClearState();

    Engine::Canvas* _canvas = nullptr;
    Engine::RectTransform* _rectTransform = nullptr; // its own object's when not set
    CustomCanvasGroup* _customCanvasGroup = nullptr; // its own object's when not set
    ScalableButton* _scalableButton = nullptr;       // in place of the tap button
    int _actionId = -1;                              // of MappedConstants::Action
    HapticsConfig::ActionButtons _buttonType = HapticsConfig::ActionButtons::None;
    bool _autoUnpress = true;
    Engine::RectTransform* _dragBase = nullptr;
    Engine::RectTransform* _dragStick = nullptr;
    Engine::UIImage* _dragStickImage = nullptr;
    // In units of the canvas.
    float _dragRadius = 100;
    float _dragStartDeadRadius = 10;
    float _dragCancelRadius = 25; // whoever goes back to the middle doesn't want it any more

    bool _isReleased = false;
    bool _isDragging = false;
    int _aimingPointer = 0; // while it is dragged
    bool _isFirstDrag = false;
    bool _isOutsideStartDeadZone = false;
    bool _isGivenUp = false;
    Engine::Vector2 _dragStartPosition;
    Engine::Ref<Character> _localCharacter;
    DragData _lastDragData;
    bool _isRotationFreezeUsed = false;
};

} // namespace Game::UI
