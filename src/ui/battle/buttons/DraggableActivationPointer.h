#pragma once

#include "characters/AbstractLogic.h"
#include "characters/Health.h"
#include "ui/battle/buttons/ActionButton.h"

namespace Game {

class AbstractAbility;
class DraggableActivationPointer;

// Between a drag of a button, in whose plane up is (0, 1), and the ground as the camera looks at it.
struct DraggableButtonUtils {
    static Engine::Vector3 ConvertButtonToWorldDirection(Engine::Vector2 direction);
    static Engine::Vector2 ConvertWorldToButtonDirection(const Engine::Vector3& direction);
};

// At a desk the mouse aims while the ability's key is held: straight ahead until it is moved.
class DraggableActivationPointerStandaloneInputController : public Engine::Component {
    REFLECTED(DraggableActivationPointerStandaloneInputController)

public:
    void Initialize(Character& owner, UI::ActionButton& button, AbstractAbility& ability,
                    DraggableActivationPointer& pointer);

    void Update() override;
    void OnDestroy() override;

private:
    void ProcessButtonPress();
    void ProcessButtonRelease();
    void ProcessOwnerIncapable(const Health::DeathInfo&) { ProcessButtonRelease(); }

    float _activationTime = 0.35f;   // seconds; who lets go earlier doesn't aim
    float _viewportScaleFactor = 15; // metres that the height or width of the screen stands for

    Engine::Ref<Character> _owner;
    Engine::Ref<UI::ActionButton> _associatedButton;
    AbstractAbility* _associatedAbility = nullptr;
    DraggableActivationPointer* _associatedPointer = nullptr;
    bool _isDraggableActivationActive = false;
    int _pointerActivationTime = 0;      // game time in ms
    Engine::Vector2 _startMousePosition; // share of the screen
};

// Shows on the ground where an ability is aimed while its button is dragged.
class DraggableActivationPointer : public Engine::Component {
    REFLECTED(DraggableActivationPointer)

public:
    void Initialize(Character& owner, UI::ActionButton& button, AbstractAbility& ability);
    float PointerLength() const { return _pointerLength; }

    void Awake() override;
    void OnDestroy() override;

private:
    using DragData = UI::ActionButton::DragData;

    void ProcessButtonDrag(const DragData& drag);
    void Hide();

    DraggableActivationPointerStandaloneInputController* _standaloneInputController = nullptr; // may be missing
    Engine::Transform* _pointerRoot = nullptr; // one metre stands for full power
    float _pointerLength = 0;                  // metres at full power
    bool _scaleAffectX = true, _scaleAffectY = true, _scaleAffectZ = true;

    Engine::Ref<UI::ActionButton> _associatedButton;
    AbstractAbility* _associatedAbility = nullptr;
};

namespace CharacterLogic {

// Gives the player's own character a pointer for each ability that can be aimed by dragging its button.
class AbilityDirectionDisplayLogic : public AbstractLogic {
    REFLECTED(AbilityDirectionDisplayLogic)

public:
    void Start() override;

private:
    static Engine::Routine WaitForAbilities(Engine::Ref<AbilityDirectionDisplayLogic> self);
    void CreateAbilityPointers(Character& owner);
    void CreateAbilityPointer(Character& owner, UI::ActionButton* button, AbstractAbility* ability);

    Engine::Transform* _pointersRoot = nullptr;
    DraggableActivationPointer* _defaultDraggableActivationPointerTemplate = nullptr;
};

} // namespace CharacterLogic
} // namespace Game
