/*
 * Stores where the touch controls stand and fits them to the present screen. From turns a layout
 * of the first format into the second, with the template filling what the old one lacks.
 * PositionOf then moves a stored place from the area it was made on to the present one.
 */
#include "core/settings/UILayoutData.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>

namespace Game {

using Element = UILayoutDataV2::UILayoutElement;

REFLECT(UILayoutData, Engine::NoBase, FIELD(isCustom), FIELD(abilitiesButton), FIELD(contextButtonPosition),
        FIELD(crounchButtonPosition), FIELD(dashButtonPosition), FIELD(switchWeaponButtonPosition),
        FIELD(reloadButtonPosition), FIELD(joystickPosition), FIELD(controllableAbilityButtonPosition),
        FIELD(uiLayoutRect))
REFLECT(Element, Engine::NoBase, FIELD(position), FIELD(_scale))
REFLECT(UILayoutDataV2, Engine::NoBase, FIELD(isCustom), FIELD(singleAbilityButton), FIELD(firstAbilityButton),
        FIELD(secondeAbilityButton), FIELD(contextButton), FIELD(crounchButton), FIELD(dashButton),
        FIELD(switchWeaponButton), FIELD(reloadButton), FIELD(fireButton), FIELD(joystickPosition),
        FIELD(controllableAbilityButton), FIELD(uiLayoutRect))

Element::UILayoutElement(const Engine::RectTransform& element)
    : position(element.AnchoredPosition()), _scale(element.GetSceneObject().GetTransform().LocalScale().x) {}

UILayoutDataV2 UILayoutDataV2::From(const UILayoutData& old, const UILayoutDataV2& templateLayout) {
    const Engine::Vector2 single = templateLayout.singleAbilityButton.position;
    // Starting from the template gives fireButton, which the first format lacks, its place and
    // size.
    UILayoutDataV2 layout = templateLayout;
    layout.isCustom = true;
    layout.uiLayoutRect = old.uiLayoutRect;
    layout.singleAbilityButton = {old.abilitiesButton, 1};
    // The old format had one place for abilities, so both buttons keep their template offset from
    // the single one. With the template's single at x -100 and first at -180, an old x of -300
    // gives -380.
    layout.firstAbilityButton = {old.abilitiesButton + templateLayout.firstAbilityButton.position - single, 1};
    layout.secondeAbilityButton = {old.abilitiesButton + templateLayout.secondeAbilityButton.position - single, 1};
    layout.contextButton = {old.contextButtonPosition, 1};
    layout.crounchButton = {old.crounchButtonPosition, 1};
    layout.dashButton = {old.dashButtonPosition, 1};
    layout.switchWeaponButton = {old.switchWeaponButtonPosition, 1};
    layout.reloadButton = {old.reloadButtonPosition, 1};
    layout.joystickPosition = {old.joystickPosition, 1};
    layout.controllableAbilityButton = {old.controllableAbilityButtonPosition, 1};
    return layout;
}

Engine::Vector2 UILayoutDataV2::PositionOf(const Engine::RectTransform& element, Engine::Vector2 placed,
                                           Engine::Vector2 margin) const {
    // The element needs a parent with a RectTransform, whose size is the present area.
    const auto& area = *element.GetTransform().GetParent()->GetComponent<Engine::RectTransform>();
    // Works on one axis, from the area's lower edge. Going from 1000 to 1200 with a share of 0.4,
    // the edge zones are 400 wide: a middle at 900 moves to 1100 and stays 100 from the far edge,
    // one at 300 stays, and one at 500 goes to 400 + 100 * 400 / 200 = 600.
    const auto fit = [](float before, float now, float anchor, float position, float half, float below, float share) {
        float middle = anchor * before + position;
        // Taken from the smaller area, with a share below a half, so the two zones never overlap
        // and the divisor below stays positive.
        const float edge = share * std::min(before, now); // what is further away draws together, in its order
        if (middle > before - edge)
            middle += now - before;
        else if (middle > edge && now != before)
            middle = edge + (middle - edge) * (now - 2 * edge) / (before - 2 * edge);
        // The lower bound is applied last and wins when the area is too small for both.
        // Subtracting the anchor turns the place back into an anchored position.
        return std::max(std::min(middle, now - half), half + below) - anchor * now;
    };
    const Engine::Vector2 now = area.Size(), anchor = element.AnchorMin();
    // Without a known area of origin both sizes are equal, so nothing is shifted and only the
    // clamping to the screen is left.
    const Engine::Vector2 before = isCustom && uiLayoutRect.width > 0 ? uiLayoutRect.Size() : now;
    constexpr float keyBelow = 8; // so much of the key's name hangs below each button
    // Read from the element as it is now, so its scale has to be set before this call. A size of
    // 120 at scale 1.5 with a margin of 10 gives a half of 100.
    const float scale = element.GetTransform().LocalScale().x;
    const Engine::Vector2 half = element.Size() * (scale / 2) + margin;
    return {fit(before.x, now.x, anchor.x, placed.x, half.x, 0, 0.4f),
            fit(before.y, now.y, anchor.y, placed.y, half.y, keyBelow * scale, 0.33f)};
}

Engine::Vector2 UILayoutData::GetNormalizedTransformPosition(const Engine::RectTransform& element) const {
    // An element on the right edge has a negative x, and adding 1 counts it from the left: -100 in
    // a width of 1000 becomes 0.9. uiLayoutRect must have a size, as both sides divide by it.
    const bool isAtRightEdge = element.AnchorMin().x == 1;
    return {element.AnchoredPosition().x / uiLayoutRect.width + (isAtRightEdge ? 1.0f : 0.0f),
            element.AnchoredPosition().y / uiLayoutRect.height};
}

UILayoutData UILayoutData::CloneNormalized(const UILayoutButtons& buttons) const {
    const auto place = [this](const UILayoutButtons::Button& button) {
        // A button that isn't there gets the default place.
        return button ? GetNormalizedTransformPosition(*button) : Engine::Vector2();
    };
    // isCustom and uiLayoutRect aren't carried over and keep their defaults. The names must follow
    // the order in which the struct declares them.
    return {.abilitiesButton = place(buttons.abilitiesButton),
            .contextButtonPosition = place(buttons.contextButton),
            .crounchButtonPosition = place(buttons.crounchButton),
            .dashButtonPosition = place(buttons.dashButton),
            .switchWeaponButtonPosition = place(buttons.switchWeaponButton),
            .reloadButtonPosition = place(buttons.reloadButton),
            .joystickPosition = place(buttons.joystick),
            .controllableAbilityButtonPosition = place(buttons.controllableAbilityButton)};
}

} // namespace Game
