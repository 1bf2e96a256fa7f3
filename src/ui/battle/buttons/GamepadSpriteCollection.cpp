#include "ui/battle/buttons/GamepadSpriteCollection.h"

#include "characters/input/MappedInputManager.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"

#include <algorithm>

namespace Game::UI {

REFLECT(GamepadSpriteCollection::GamepadGlyph, Engine::NoBase, FIELD(elementIdentifier), FIELD(spriteReference))
REFLECT(GamepadSpriteCollection, Engine::ConfigAsset, FIELD(_gamepadGuid), FIELD(_glyphs))

const GamepadSpriteCollection* GamepadSpriteCollection::Of(const std::string& controllerName) {
    const auto all = Engine::Resources::LoadAll<GamepadSpriteCollection>("Standalone");
    const auto found = std::ranges::find(all, controllerName, &GamepadSpriteCollection::ControllerId);
    return found != all.end() ? *found : all.empty() ? nullptr : all.back();
}

Engine::Sprite* GamepadSpriteCollection::SignOf(int action) {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const GamepadSpriteCollection* signs = Of(keys.ControllerName);
    return signs ? signs->TryGetGlyph(keys.GetGamepadElementIdentifierId(action)) : nullptr;
}

void GamepadSpriteCollection::ShowSigns(std::string& lastController,
                                        std::initializer_list<std::pair<Engine::UIImage*, int>> signs) {
    const std::string& controller = MappedInputManager::Instance()->ControllerName;
    if (std::exchange(lastController, controller) == controller)
        return;
    for (const auto& [image, action] : signs)
        image->SetSprite(SignOf(action));
}

Engine::Sprite* GamepadSpriteCollection::TryGetGlyph(int elementIdentifierId) const {
    const auto found = std::ranges::find(_glyphs, elementIdentifierId, &GamepadGlyph::elementIdentifier);
    return found == _glyphs.end() ? nullptr : found->spriteReference;
}

} // namespace Game::UI
