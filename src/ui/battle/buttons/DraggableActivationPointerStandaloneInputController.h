#pragma once

#include "characters/Health.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

namespace Game {

class AbstractAbility;
class Character;
class DraggableActivationPointer;

namespace UI {
class ActionButton;
}

// At a desk the mouse aims an ability while its key is held: the pointer appears in the middle of the screen and stands
// for the finger on the button. Who only taps the key uses the ability without aiming.
class DraggableActivationPointerStandaloneInputController : public Engine::Component {
    REFLECTED(DraggableActivationPointerStandaloneInputController)

public:
    void Initialize(Character& owner, UI::ActionButton& button, const AbstractAbility& ability,
                    const DraggableActivationPointer& pointer);

    void Update() override;
    void OnDestroy() override { StopDragging(); }

private:
    void ProcessButtonPress();
    void ProcessOwnerIncapable(const Health::DeathInfo&) { StopDragging(); }
    void StopDragging();
    void AimByStick();

    float _activationTime = 0.35f; // from the press on, in seconds
    float _viewportScaleFactor = 15;

    Engine::Ref<Character> _owner;
    Engine::Ref<UI::ActionButton> _associatedButton;
    Engine::Ref<const AbstractAbility> _associatedAbility;
    float _pointerLength = 0;
    bool _isDraggableActivationActive = false;
    bool _isAimedByStick = false;
    double _pointerActivationTime = 0; // unscaled: a lesson stops the game until he has thrown
    Engine::Vector2 _startMousePosition; // as shares of the screen
};

} // namespace Game
