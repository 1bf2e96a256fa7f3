#pragma once

#include "engine/math/Rect.h"
#include "engine/object/Ref.h"

namespace Engine {
class RectTransform;
}

namespace Game {

// Where the player put the touch controls of a battle. The settings store these records.

// The elements as they stand in a running battle.
struct UILayoutButtons {
    using Button = Engine::Ref<Engine::RectTransform>;

    Button abilitiesButton;
    Button contextButton;
    Button crounchButton;
    Button dashButton;
    Button switchWeaponButton;
    Button reloadButton;
    Button joystick;
    Button controllableAbilityButton;
};

// The first format, without sizes. It is read only to be taken over into the second.
struct UILayoutData {
    REFLECTED_RECORD(UILayoutData)

    // As shares of the layout's area, whichever side the element hangs on.
    Engine::Vector2 GetNormalizedTransformPosition(const Engine::RectTransform& element) const;
    // The places of the elements in those shares.
    UILayoutData CloneNormalized(const UILayoutButtons& buttons) const;

    bool isCustom = false;
    Engine::Vector2 abilitiesButton;
    Engine::Vector2 contextButtonPosition;
    Engine::Vector2 crounchButtonPosition;
    Engine::Vector2 dashButtonPosition;
    Engine::Vector2 switchWeaponButtonPosition;
    Engine::Vector2 reloadButtonPosition;
    Engine::Vector2 joystickPosition;
    Engine::Vector2 controllableAbilityButtonPosition;
    Engine::Rect uiLayoutRect;
};

struct UILayoutDataV2 {
    REFLECTED_RECORD(UILayoutDataV2)

    struct UILayoutElement {
        REFLECTED_RECORD(UILayoutElement)

        UILayoutElement() = default;
        UILayoutElement(Engine::Vector2 position, float scale) : position(position), _scale(scale) {}
        explicit UILayoutElement(const Engine::RectTransform& element);

        Engine::Vector3 Scale() const { return {_scale, _scale, 1}; }

        Engine::Vector2 position; // from the element's anchors, in units of the canvas
        float _scale = 0;         // 1 is the size in the template
    };

    // The first format knew neither sizes nor a place for each of two abilities: these are as in the template.
    static UILayoutDataV2 From(const UILayoutData& old, const UILayoutDataV2& templateLayout);

    // The anchored position on the present screen, which may have another shape: the element keeps its distance from
    // the edge it was near to, and nothing of it leaves the screen. More may hang on it than its own rectangle. The
    // template's layout fits every screen.
    Engine::Vector2 PositionOf(const Engine::RectTransform& element, Engine::Vector2 placed,
                               Engine::Vector2 margin = {}) const;

    bool isCustom = false;
    UILayoutElement singleAbilityButton;
    UILayoutElement firstAbilityButton;
    UILayoutElement secondeAbilityButton;
    UILayoutElement contextButton;
    UILayoutElement crounchButton;
    UILayoutElement dashButton;
    UILayoutElement switchWeaponButton;
    UILayoutElement reloadButton;
    UILayoutElement fireButton;
    UILayoutElement joystickPosition;
    UILayoutElement controllableAbilityButton;
    Engine::Rect uiLayoutRect; // of the screen that it was made on; 0 where that isn't known
};

} // namespace Game
