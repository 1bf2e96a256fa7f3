/*
 * Finds the picture that the gamepad in use has for a mapped action. The controller's name picks
 * one of the loaded collections, the action is turned into an element and an axis range, and these
 * two are looked up among the glyphs. Collections are only read here.
 */
#include "ui/battle/buttons/GamepadSpriteCollection.h"

#include "characters/input/MappedInputManager.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"

#include <algorithm>

namespace Game::UI {

REFLECT(GamepadSpriteCollection::GamepadGlyph, Engine::NoBase, FIELD(elementIdentifier), FIELD(axisRange),
        FIELD(spriteReference))
REFLECT(GamepadSpriteCollection, Engine::ConfigAsset, FIELD(_gamepadGuid), FIELD(_glyphs))

const GamepadSpriteCollection* GamepadSpriteCollection::Of(const std::string& controllerName) {
    const auto all = Engine::Resources::LoadAll<GamepadSpriteCollection>("Standalone");
    const auto found = std::ranges::find(all, controllerName, &GamepadSpriteCollection::ControllerId);
    // The fallback is the last one loaded; null comes back only when none was loaded.
    return found != all.end() ? *found : all.empty() ? nullptr : all.back();
}

Engine::Sprite* GamepadSpriteCollection::SignOf(int action) {
    const GamepadSpriteCollection* signs = Of(MappedInputManager::Instance()->ControllerName);
    return signs ? signs->GlyphFor(action) : nullptr;
}

void GamepadSpriteCollection::ShowSigns(std::string& lastController,
                                        std::initializer_list<std::pair<Engine::UIImage*, int>> signs) {
    const std::string& controller = MappedInputManager::Instance()->ControllerName;
    // The new name is stored even as the old one is compared. While it stays the same, the images
    // keep their sprites.
    if (std::exchange(lastController, controller) == controller)
        return;
    for (const auto& [image, action] : signs)
        image->SetSprite(SignOf(action));
}

Engine::Sprite* GamepadSpriteCollection::GlyphFor(int action) const {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const Engine::ActionElementMap* button = keys.GetGamepadButton(action);
    const int element = keys.GetGamepadElementIdentifierId(action);
    // A binding to one half of an axis tries the picture of that half first, then the one of the
    // whole element. With no button bound, only the second lookup runs.
    Engine::Sprite* half = button ? TryGetGlyph(element, button->axisRange) : nullptr;
    return half ? half : TryGetGlyph(element);
}

Engine::Sprite* GamepadSpriteCollection::TryGetGlyph(int elementIdentifierId, AxisRange range) const {
    // Both values have to match, and the first match wins over later duplicates.
    const auto found = std::ranges::find_if(_glyphs, [&](const GamepadGlyph& glyph) {
        return glyph.elementIdentifier == elementIdentifierId && glyph.axisRange == range;
    });
    return found == _glyphs.end() ? nullptr : found->spriteReference;
}

} // namespace Game::UI
