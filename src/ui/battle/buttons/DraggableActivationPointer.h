#pragma once

#include "characters/AbstractLogic.h"
#include "ui/battle/buttons/ActionButton.h"

namespace Game::UI::GameScreenComponents {
class ActionButtonsComponent;
}

namespace Game {

class AbstractAbility;
class DraggableActivationPointerStandaloneInputController;
class HeavyLifterAbility;

// Between a drag of a button, in whose plane up is (0, 1), and the ground as the camera looks at it.
struct DraggableButtonUtils {
    static Engine::Vector3 ConvertButtonToWorldDirection(Engine::Vector2 direction);
    static Engine::Vector2 ConvertWorldToButtonDirection(const Engine::Vector3& direction);
};

// Shows on the ground where an ability is aimed while its button is dragged.
class DraggableActivationPointer : public Engine::Component {
    REFLECTED(DraggableActivationPointer)

public:
    virtual void Initialize(Character& owner, UI::ActionButton& button, AbstractAbility& ability);
    float PointerLength() const { return _pointerLength; }

    void Awake() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    using DragData = UI::ActionButton::DragData;

    void ProcessButtonDrag(const DragData& drag);
    void ScaleTexture() const;
    void Turn();
    void Hide();

    DraggableActivationPointerStandaloneInputController* _standaloneInputControllerTemplate = nullptr;
    Engine::Transform* _pointerRoot = nullptr; // a scale of one stands for full power
    float _pointerLength = 0;                  // then, in metres
    bool _scaleAffectX = true, _scaleAffectY = true, _scaleAffectZ = true;
    bool _flat = false; // always a hundredth of its height

    Engine::Ref<UI::ActionButton> _associatedButton;
    AbstractAbility* _associatedAbility = nullptr;
    Engine::Vector2 _direction; // of the drag
};

// Starts at what the heavy lifter holds, and not at the character.
class HeavyLifterDraggableActivationPointer : public DraggableActivationPointer {
    REFLECTED(HeavyLifterDraggableActivationPointer)

public:
    void Initialize(Character& owner, UI::ActionButton& button, AbstractAbility& ability) override;

    void LateUpdate() override;

private:
    Engine::Ref<Character> _owner;
    Engine::Ref<HeavyLifterAbility> _heavyLifterAbility;
};

namespace CharacterLogic {

// Gives the player's own character a pointer for each ability that can be aimed by dragging its button, also for those
// that he finds during the match.
class AbilityDirectionDisplayLogic : public AbstractLogic {
    REFLECTED(AbilityDirectionDisplayLogic)

public:
    void Start() override;

private:
    struct Aimed {
        const UI::ActionButton* button = nullptr;
        Engine::Ref<AbstractAbility> ability;
        Engine::Ref<DraggableActivationPointer> pointer;
    };

    static Engine::Routine FollowAbilities(Engine::Ref<AbilityDirectionDisplayLogic> self);
    void UpdatePointers(Character& owner, const UI::GameScreenComponents::ActionButtonsComponent& buttons);
    void UpdatePointer(Aimed& aimed, Character& owner, UI::ActionButton& button, AbstractAbility* ability) const;

    Engine::Transform* _pointersRoot = nullptr;
    DraggableActivationPointer* _defaultDraggableActivationPointerTemplate = nullptr;

    Aimed _dash, _first, _second;
};

} // namespace CharacterLogic
} // namespace Game
