#pragma once

#include "engine/math/Vector.h"
#include "engine/ui/EventSystem.h"
#include "ui/battle/GameScreenComponent.h"

#include <climits>
#include <set>

namespace Engine {
class RectTransform;
class Sprite;
class UIImage;
} // namespace Engine

namespace Game {
struct StickState;
}

namespace Game::UI {
class FadeGroup;
}

namespace Game::UI::GameScreenComponents {

// A stick on the screen. It follows one finger; others read every frame how far it is pushed, and where to. Lengths are
// units of the canvas.
class ScreenJoystick : public GameScreenComponent,
                       public Engine::IPointerDownHandler,
                       public Engine::IDragHandler,
                       public Engine::IPointerUpHandler,
                       public Engine::IPointerEnterHandler {
    REFLECTED(ScreenJoystick)

public:
    bool Enabled() const { return _enabled; }
    void SetIsEnabled(bool value);
    bool IsPressed() const { return _isPressed && Distance > _deadRadius; }
    float DistanceNormalized() const;
    StickState State() const;
    // While the player drives, the knob moves up and down only.
    bool IsDriver() const { return _isDriver; }
    void SetIsDriver(bool value);

    void ResetJoystick();
    void Show();
    void Hide();

    void Init() override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

    // Others may pass the touches that they take on to the stick.
    void OnPointerDown(Engine::PointerEventData& pointer) override;
    void OnDrag(Engine::PointerEventData& pointer) override;
    void OnPointerUp(Engine::PointerEventData& pointer) override;
    // Whoever had his thumb there before the battle was seen needn't lift it.
    void OnPointerEnter(Engine::PointerEventData& pointer) override;

    bool IsFixed = false;  // the base stays where it is; otherwise it comes to the finger
    float Distance = 0;    // of the knob from the base
    float Direction = 0;   // degrees, counter-clockwise from the right; stays after the release
    Engine::Vector2 Delta; // of the finger from the base

private:
    Engine::Vector2 ScreenToCanvas(Engine::Vector2 point) const;
    Engine::Vector2 AreaSize() const;
    void ReachBase() const;
    void Follow(Engine::Vector2 finger); // on the canvas
    void Release();
    void ShowImages(bool isDriving, bool isShown);

    float _radius = 100;
    float _deadRadius = 5;
    Engine::SceneObject* _draggableArea = nullptr;
    FadeGroup* _fadeGroup = nullptr;
    Engine::RectTransform* _base = nullptr;
    Engine::RectTransform* _stick = nullptr;
    Engine::UIImage* _baseImage = nullptr;  // none if the stick can't be seen
    Engine::UIImage* _stickImage = nullptr; // none if the stick can't be seen
    Engine::Sprite* _defaultBaseIcon = nullptr;
    Engine::Sprite* _defaultStickIcon = nullptr;
    Engine::Sprite* _carBaseIcon = nullptr;
    Engine::Sprite* _carStickIcon = nullptr;

    static constexpr int NoPointer = INT_MIN; // the buttons of a mouse are below 0, too
    bool _enabled = false;
    bool _isPressed = false;
    int _pointerId = NoPointer;
    std::set<int> _ignored; // fingers put down while it followed another one, until they are lifted
    Engine::Vector2 _templatePosition, _templateReach;
    Engine::Vector2 _initalPosition;
    // Where the base of a stick that isn't fixed lies for the finger, also after a car's door has put it back.
    Engine::Vector2 _pushedFrom;
    Engine::Vector2 _finger;   // on the canvas, as it was last seen
    Engine::Vector2 _placedOn; // the area's size then
    bool _isDriver = false;
};

} // namespace Game::UI::GameScreenComponents
