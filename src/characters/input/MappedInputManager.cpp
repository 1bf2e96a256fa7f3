/*
 * Connects the input mapper to the game: it follows which device the player uses, manages the key
 * maps and turns action ids into button names for the screen. Awake loads the configuration and
 * Init creates the mapper, after which Advance runs in the input phase of a frame. Changes of
 * device, key labels and maps go out as events, so listeners needn't poll. Until Init has run
 * there is no mapper, and the public lookups then give empty results.
 */
#include "characters/input/MappedInputManager.h"

#include "characters/input/MappedConstants.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <utility>

namespace Game {

using Engine::ControllerType;

REFLECT(MappedInputManager, Engine::Component)

void MappedInputManager::Awake() {
    // Without the configuration asset Init isn't called, and no per-frame call is registered.
    SingletonCrossSceneAutoCreate::Awake();
    if (const auto* configuration = Engine::Resources::Load<Engine::InputConfiguration>("MappedInputManager"))
        Init(*configuration);
}

void MappedInputManager::Init(const Engine::InputConfiguration& configuration) {
    _player.emplace(configuration);
    // The handlers are attached before Advance can run its first update.
    _player->OnControllerConnected.Add({this, &MappedInputManager::OnConnected});
    _player->OnControllerDisconnected.Add({this, &MappedInputManager::OnDisconnected});
    // The result is dropped; the call matters for its place ahead of AddCall below.
    Engine::Input::Gamepads(); // what the devices tell comes first in each frame
    // The call is held by the world and may outlive this component, so it captures a Ref and tests
    // it instead of using a bare this. While the display isn't watched, input isn't advanced.
    Engine::World::Current().AddCall(Engine::Phase::Input, [manager = Engine::Ref<MappedInputManager>(this)] {
        if (manager && Engine::Display::Current().isWatched)
            manager->Advance();
    });
    // Loading must come first, as saving first would store the configuration's maps over the
    // player's. Both raise controlMappingChange, so listeners hear it twice during Init.
    LoadSavedMaps();
    SavePlayerMaps();
}

void MappedInputManager::Advance() {
    // Has to come first, because the checks below read the controllers' state of this frame.
    _player->Update();
    const int keyLabelChanges = Engine::Input::KeyLabelChanges();
    // The exchange stores the new count while comparing the old one, so a change is reported once.
    if (std::exchange(_keyLabelChanges, keyLabelChanges) != keyLabelChanges)
        controlMappingChange.Raise(); // the same keys have other signs
    const bool wasTouchUsed = IsTouchUsed();
    const bool isAlone = _player->Controllers().empty(); // a phone's gamepad may have gone
    // Touch wins when a finger and a controller are used in the same frame. In a frame with
    // neither, the earlier answer stands, so the display doesn't flicker between the two while the
    // player rests. With no controllers at all touch is assumed.
    if (const bool isTouched = isAlone || !Engine::Input::Touches().empty();
        isTouched || _player->IsAnyControllerUsed())
        _isTouchUsed = isTouched;
    // The mouse doesn't count as a change here: moving it after using a gamepad leaves
    // ControllerType at Gamepad until a key is pressed. Between two gamepads a different name is
    // enough.
    const Controller* active = _player->LastActiveController();
    // Gamepads have signs of their own kind.
    const bool isOther = active && active->type != Engine::ControllerType::Mouse &&
                         (active->type != ControllerType ||
                          (active->type == Engine::ControllerType::Gamepad && active->name != ControllerName));
    if (isOther) {
        ControllerType = active->type;
        ControllerName = active->name;
    }
    // A switch to or from touch is reported as well, with type and name possibly the same as
    // before.
    if (isOther || wasTouchUsed != IsTouchUsed())
        currentControllerChange.Raise(ControllerType, ControllerName);
}

void MappedInputManager::OnConnected(const Controller& controller) {
    // Names are kept once, so two gamepads of the same name add one to the reported count. A
    // device with the scanner's name is left out of the list, but the event below is still raised
    // for it.
    if (controller.type == Engine::ControllerType::Gamepad && controller.name != FINGERPRINT_SCANNER_ID &&
        std::find(_joysticks.begin(), _joysticks.end(), controller.name) == _joysticks.end()) {
        _joysticks.push_back(controller.name);
        connectedGamepadCountChange.Raise(static_cast<int>(_joysticks.size()));
    }
    onControllerConnected.Raise(controller.type, controller.id);
}

void MappedInputManager::OnDisconnected(const Controller& controller) {
    if (controller.type != Engine::ControllerType::Gamepad)
        return;
    const auto isItsTwin = [&](const Controller& other) {
        return other.type == controller.type && other.name == controller.name;
    };
    // The name goes only when no other gamepad shares it. This relies on the mapper having removed
    // the lost controller from its list already; otherwise it would find itself and the name would
    // stay.
    if (std::ranges::none_of(_player->Controllers(), isItsTwin))
        std::erase(_joysticks, controller.name);
    connectedGamepadCountChange.Raise(static_cast<int>(_joysticks.size()));
}

std::string MappedInputManager::GetFirstJoystickName() const {
    // Skips the same scanner name as OnConnected, so that device can't decide which button signs
    // are shown.
    if (_player)
        for (const Controller& controller : _player->Controllers())
            if (controller.type == Engine::ControllerType::Gamepad && controller.name != FINGERPRINT_SCANNER_ID)
                return controller.name;
    return {};
}

bool MappedInputManager::IsMouseConnected() const {
    return _player && std::any_of(_player->Controllers().begin(), _player->Controllers().end(),
                                  [](const Controller& c) { return c.type == Engine::ControllerType::Mouse; });
}

std::string MappedInputManager::GetButtonIdentifierImpl(int actionId, Engine::ControllerType type) const {
    // Takes the first mapping when an action has several; an action without one gives an empty
    // string, which callers use as the sign for none.
    const Engine::ActionElementMap* map = _player ? _player->FirstElementMap(type, actionId) : nullptr;
    return map ? map->element : std::string();
}

std::string MappedInputManager::GetButtonIdentifier(int actionId) const {
    const std::string key = GetButtonIdentifierImpl(actionId, Engine::ControllerType::Keyboard);
    // The keyboard has precedence: an action on both a key and a mouse button is shown with its
    // key.
    return key.empty() ? GetButtonIdentifierImpl(actionId, Engine::ControllerType::Mouse) : key;
}

std::string MappedInputManager::GetGamepadButtonIdentifier(int actionId) const {
    return GetButtonIdentifierImpl(actionId, Engine::ControllerType::Gamepad);
}

int MappedInputManager::GetGamepadElementIdentifierId(int actionId) const {
    return Engine::InputMapper::ElementId(Engine::ControllerType::Gamepad, GetGamepadButtonIdentifier(actionId));
}

const Engine::ActionElementMap* MappedInputManager::GetGamepadButton(int actionId) const {
    return _player ? _player->FirstElementMap(Engine::ControllerType::Gamepad, actionId) : nullptr;
}

std::string MappedInputManager::NameOfButtonFor(int actionId) const {
    const Engine::ActionElementMap* button = GetGamepadButton(actionId);
    // The axis range goes along because an action may sit on one half of a stick, and its name
    // then needs the direction.
    return button ? NameOfButton(button->element, button->axisRange) : std::string();
}

std::string MappedInputManager::NameOf(const std::string& element) {
    // "Return" is the main key and "Enter" the one on the keypad, so the second gets the keypad
    // wording to tell them apart.
    if (element == "Return" || element == "Enter") // both have the same word on them
        return element == "Return" ? "Enter" : TextsManager::GetTextFormat("key_keypad", element);
    using Texts = std::pair<std::string_view, const char*>;
    static constexpr Texts names[] = {{"Left Mouse Button", "input_left_mouse_button"},
                                      {"Right Mouse Button", "mouse_right_button"},
                                      {"Middle Mouse Button", "mouse_middle_button"},
                                      {"Mouse Button 4", "mouse_thumb_button_1"},
                                      {"Mouse Button 5", "mouse_thumb_button_2"},
                                      {"Space", "key_space"},
                                      {"Up", "key_up"},
                                      {"Down", "key_down"},
                                      {"Left", "key_left"},
                                      {"Right", "key_right"}};
    // Whole names must be tried before the prefixes below, or "Left Mouse Button" would be taken
    // for a key "Mouse Button" on the left.
    for (const auto& [name, key] : names)
        if (element == name)
            return TextsManager::GetText(key);
    static constexpr Texts places[] = {
        {"Left ", "key_on_left"}, {"Right ", "key_on_right"}, {"Keypad ", "key_keypad"}}; // "Left Shift"
    // The prefixes end in a space, so "Left Shift" leaves "Shift" to be put into the text.
    for (const auto& [place, key] : places)
        if (element.starts_with(place))
            return TextsManager::GetTextFormat(key, element.substr(place.size()));
    return Engine::InputMapper::PrintedName(element);
}

std::string MappedInputManager::NameOfButton(const std::string& element, Engine::ActionElementMap::AxisRange range) {
    struct Texts { // "Left Stick Up" is one half of the axis "Left Stick Y"
        std::string_view element;
        const char* name;
        const char* way = nullptr;
        const char* less = nullptr;
        const char* more = nullptr;
    };
    // For sticks, the last two texts name the negative and positive half, and a full axis has no
    // direction. For the D-pad, the direction is in the third column, which is used with a full
    // range.
    static constexpr Texts names[] = {
        {"Left Stick X", "gamepad_left_stick", nullptr, "gamepad_left", "gamepad_right"},
        {"Left Stick Y", "gamepad_left_stick", nullptr, "gamepad_down", "gamepad_up"},
        {"Right Stick X", "gamepad_right_stick", nullptr, "gamepad_left", "gamepad_right"},
        {"Right Stick Y", "gamepad_right_stick", nullptr, "gamepad_down", "gamepad_up"},
        {"Left Stick Button", "gamepad_left_stick_button"},
        {"Right Stick Button", "gamepad_right_stick_button"},
        {"Left Shoulder", "gamepad_left_shoulder"},
        {"Right Shoulder", "gamepad_right_shoulder"},
        {"Left Trigger", "gamepad_left_trigger"},
        {"Right Trigger", "gamepad_right_trigger"},
        {"D-Pad Up", "gamepad_dpad", "gamepad_up"},
        {"D-Pad Down", "gamepad_dpad", "gamepad_down"},
        {"D-Pad Left", "gamepad_dpad", "gamepad_left"},
        {"D-Pad Right", "gamepad_dpad", "gamepad_right"},
    };
    // Some gamepads have signs (fonts/Signs) and words of their own.
    using Signs = std::pair<std::string_view, const char*>;
    // These names are returned as they stand, without a lookup in the translated texts.
    static constexpr Signs others[] = {{"A", "\uE00C"},        {"B", "\uE00D"},         {"X", "\uE00E"},
                                       {"Y", "\uE00F"},        {"Left Shoulder", "L1"}, {"Right Shoulder", "R1"},
                                       {"Left Trigger", "L2"}, {"Right Trigger", "R2"}, {"Start", "Options"}};
    static constexpr Signs onSwitch[] = {{"Left Shoulder", "L"},  {"Right Shoulder", "R"}, {"Left Trigger", "ZL"},
                                         {"Right Trigger", "ZR"}, {"Start", "+"},          {"Back", "-"}};
    const MappedInputManager& keys = *Instance();
    // ControllerName keeps its value after a gamepad is unplugged, so it is trusted only while the
    // name is still in the list. Otherwise the first connected gamepad decides the signs.
    const bool isInUse = keys.ControllerType == Engine::ControllerType::Gamepad &&
                         std::ranges::count(keys._joysticks, keys.ControllerName) > 0; // it may have been unplugged
    const std::string pad = isInUse ? keys.ControllerName : keys.GetFirstJoystickName();
    // For a name starting with "PS3", "Start" skips the table and comes back unchanged from the
    // end of the search; for "PS4" it becomes "Options".
    const bool hasStart = pad.starts_with("PS3") && element == "Start"; // later ones call it otherwise
    if (pad.starts_with("PS") && !hasStart)
        for (const auto& [other, name] : others)
            if (element == other)
                return name;
    if (pad.starts_with("Switch"))
        for (const auto& [other, name] : onSwitch)
            if (element == other)
                return name;
    // An element without an entry, such as "A", is shown under its own name.
    const auto named = std::ranges::find(names, element, &Texts::element);
    if (named == std::end(names))
        return element;
    using enum Engine::ActionElementMap::AxisRange;
    const std::string name = TextsManager::GetText(named->name);
    // "Left Stick Y" with a positive range takes gamepad_up and puts the stick's name into it;
    // with a full range it gives the stick's name alone.
    const char* way = range == Full ? named->way : range == Positive ? named->more : named->less;
    return way ? TextsManager::GetTextFormat(way, name) : name;
}

Engine::ControllerMap* MappedInputManager::GetControllerMap(Engine::ControllerType type, int category, int layout) {
    // A map is handed out only while a controller of its type is connected, so callers must expect
    // null. Gamepads with "uinput" in their name don't count as connected.
    const bool isThere =
        _player &&
        std::any_of(_player->Controllers().begin(), _player->Controllers().end(), [type](const Controller& c) {
            return c.type == type &&
                   (type != Engine::ControllerType::Gamepad || c.name.find("uinput") == std::string::npos);
        });
    return isThere && type != Engine::ControllerType::Custom ? _player->GetMap(type, category, layout) : nullptr;
}

void MappedInputManager::LoadSavedMaps() {
    if (!_player)
        return;
    _player->LoadSavedMaps();
    controlMappingChange.Raise();
}

void MappedInputManager::SavePlayerMaps() {
    if (!_player)
        return;
    _player->SaveMaps();
    // Saving also raises the change event, so code that edits a map obtained from GetControllerMap
    // can announce its edits by saving.
    controlMappingChange.Raise();
}

void MappedInputManager::RestoreDefaultMapping() {
    if (!_player)
        return;
    constexpr int Standalone = MappedConstants::Layout::Mouse::Standalone;
    // Must be asked before the defaults are loaded, since loading them may replace the layout that
    // this looks for.
    const bool playsWithMouse =
        _player->GetMap(Engine::ControllerType::Mouse, MappedConstants::Category::Game, Standalone);
    for (const auto type :
         {Engine::ControllerType::Keyboard, Engine::ControllerType::Gamepad, Engine::ControllerType::Mouse})
        _player->LoadDefaultMaps(type);
    if (playsWithMouse) {
        // This clears the mouse maps, so the emotion wheel's map has to be loaded after it or it
        // would be lost.
        LoadStandaloneInputLayout(*_player, Engine::ControllerType::Mouse, MappedConstants::Category::Game, Standalone);
        _player->LoadMap(Engine::ControllerType::Mouse, MappedConstants::Category::EmotionWheel, Standalone, false);
    }
    controlMappingRestored.Raise();
    controlMappingChange.Raise();
}

void MappedInputManager::LoadStandaloneInputLayout(Engine::InputMapper& player, Engine::ControllerType type,
                                                   int categoryId, int layoutId) {
    // Clears the maps of this device type in every category, not just the given one; the caller
    // must load again what it needs besides.
    player.ClearMaps(type);
    player.LoadMap(type, categoryId, layoutId, true);
}

} // namespace Game
