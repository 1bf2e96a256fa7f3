#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/input/InputMapper.h"

#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

namespace Engine {
class Sprite;
class UIImage;
} // namespace Engine

namespace Game::UI {

// How the buttons of one model of gamepads look.
class GamepadSpriteCollection : public Engine::ConfigAsset {
    REFLECTED(GamepadSpriteCollection)

public:
    using AxisRange = Engine::ActionElementMap::AxisRange;
    struct GamepadGlyph {
        REFLECTED_RECORD(GamepadGlyph)

        int elementIdentifier = -1; // as MappedInputManager::GetGamepadElementIdentifierId tells it
        AxisRange axisRange = AxisRange::Full;
        Engine::Sprite* spriteReference = nullptr;
    };

    // The one for a gamepad of that name. Models without an own one share the last.
    static const GamepadSpriteCollection* Of(const std::string& controllerName);
    // What the gamepad in use has for the mapped action (MappedConstants::Action). Null for what has no picture.
    static Engine::Sprite* SignOf(int action);
    // Has each image show the sign of its action, once for every gamepad. The caller keeps the name of the last one.
    static void ShowSigns(std::string& lastController, std::initializer_list<std::pair<Engine::UIImage*, int>> signs);

    const std::string& ControllerId() const { return _gamepadGuid; }
    // Null for what has no picture.
    Engine::Sprite* TryGetGlyph(int elementIdentifierId, AxisRange range = AxisRange::Full) const;
    Engine::Sprite* GlyphFor(int action) const;

private:
    std::string _gamepadGuid;
    std::vector<GamepadGlyph> _glyphs;
};

} // namespace Game::UI
