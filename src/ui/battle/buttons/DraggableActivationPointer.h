#pragma once

#include "characters/AbstractLogic.h"
#include "ui/battle/buttons/ActionButton.h"

namespace Game {

class AbstractAbility;

// Between a drag of a button, in whose plane up is (0, 1), and the ground as the camera looks at it.
struct DraggableButtonUtils {
    static Engine::Vector3 ConvertButtonToWorldDirection(Engine::Vector2 direction);
    static Engine::Vector2 ConvertWorldToButtonDirection(const Engine::Vector3& direction);
};

// Shows on the ground where an ability is aimed while its button is dragged.
class DraggableActivationPointer : public Engine::Component {
    REFLECTED(DraggableActivationPointer)

public:
    void Initialize(Character& owner, UI::ActionButton& button, AbstractAbility& ability);

    void Awake() override;
    void OnDestroy() override;

private:
    using DragData = UI::ActionButton::DragData;

    void ProcessButtonDrag(const DragData& drag);
    void Hide();

    Engine::Transform* _pointerRoot = nullptr; // one metre stands for full power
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
