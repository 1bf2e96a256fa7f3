/*
 * Turns keyboard, mouse and gamepad input into values and button states of numbered actions,
 * through maps that begin as copies of the configuration's. Each Update refreshes the controller
 * list and the last used one, then writes the per-action state that the Get methods read until the
 * next call. It has to run once per frame, because a second run would copy isDown into wasDown and
 * lose the moment of a press. Elements are stored by name and found by their place in three name
 * tables. Player changes go to Preferences as the maps that differ from the configuration, and
 * come back merged with it.
 */
#include "engine/input/InputMapper.h"

#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/input/Input.h"
#include "engine/input/SavedMaps.h"
#include "engine/json/FieldsJson.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace Engine {

// Every data member of the three types is listed here. A new member needs its own FIELD entry to
// be reflected along with them.
REFLECT(ActionElementMap, NoBase, FIELD(actionId), FIELD(element), FIELD(axisRange), FIELD(isNegative))
REFLECT(ControllerMap, NoBase, FIELD(type), FIELD(category), FIELD(layout), FIELD(isEnabled), FIELD(elements))
REFLECT(InputConfiguration, ConfigAsset, FIELD(maps))

namespace {

// This key is set on the same JSON object as the fields of a ControllerMap, so it must not equal
// one of their names. Maps that players have already saved carry it, and under another key their
// list of actions would no longer be found.
constexpr const char* knownActions = "known"; // that the configuration had when a map was saved
// Used both for turning axes into button states and for picking an axis in FirstPressed, so what
// can be chosen there is also enough to press an action.
constexpr float pressed = 0.5f;               // from here on an axis counts as a button
constexpr double repeatDelay = 0.5;           // seconds until the first repetition
constexpr double repeatInterval = 0.1;        // and between the others
// A move of 20 pixels in one frame gives 1.0, and 10 pixels give 0.5, which already counts as
// pressed.
constexpr float mouseUnit = 0.05f;            // of an axis, for each pixel

// In the order of Key.
constexpr std::array<std::string_view, static_cast<std::size_t>(Key::Count)> keys = {"None",
                                                                                     "A",
                                                                                     "B",
                                                                                     "C",
                                                                                     "D",
                                                                                     "E",
                                                                                     "F",
                                                                                     "G",
                                                                                     "H",
                                                                                     "I",
                                                                                     "J",
                                                                                     "K",
                                                                                     "L",
                                                                                     "M",
                                                                                     "N",
                                                                                     "O",
                                                                                     "P",
                                                                                     "Q",
                                                                                     "R",
                                                                                     "S",
                                                                                     "T",
                                                                                     "U",
                                                                                     "V",
                                                                                     "W",
                                                                                     "X",
                                                                                     "Y",
                                                                                     "Z",
                                                                                     "0",
                                                                                     "1",
                                                                                     "2",
                                                                                     "3",
                                                                                     "4",
                                                                                     "5",
                                                                                     "6",
                                                                                     "7",
                                                                                     "8",
                                                                                     "9",
                                                                                     "Return",
                                                                                     "Esc",
                                                                                     "Backspace",
                                                                                     "Tab",
                                                                                     "Space",
                                                                                     "-",
                                                                                     "=",
                                                                                     "[",
                                                                                     "]",
                                                                                     "\\",
                                                                                     ";",
                                                                                     "'",
                                                                                     "`",
                                                                                     ",",
                                                                                     ".",
                                                                                     "/",
                                                                                     "Caps Lock",
                                                                                     "F1",
                                                                                     "F2",
                                                                                     "F3",
                                                                                     "F4",
                                                                                     "F5",
                                                                                     "F6",
                                                                                     "F7",
                                                                                     "F8",
                                                                                     "F9",
                                                                                     "F10",
                                                                                     "F11",
                                                                                     "F12",
                                                                                     "Insert",
                                                                                     "Home",
                                                                                     "Page Up",
                                                                                     "Delete",
                                                                                     "End",
                                                                                     "Page Down",
                                                                                     "Right",
                                                                                     "Left",
                                                                                     "Down",
                                                                                     "Up",
                                                                                     "Enter",
                                                                                     "Left Ctrl",
                                                                                     "Left Shift",
                                                                                     "Left Alt",
                                                                                     "Left Command",
                                                                                     "Right Ctrl",
                                                                                     "Right Shift",
                                                                                     "Right Alt",
                                                                                     "Right Command",
                                                                                     "Print Screen",
                                                                                     "Scroll Lock",
                                                                                     "Pause",
                                                                                     "Num Lock",
                                                                                     "Keypad /",
                                                                                     "Keypad *",
                                                                                     "Keypad -",
                                                                                     "Keypad +",
                                                                                     "Keypad 1",
                                                                                     "Keypad 2",
                                                                                     "Keypad 3",
                                                                                     "Keypad 4",
                                                                                     "Keypad 5",
                                                                                     "Keypad 6",
                                                                                     "Keypad 7",
                                                                                     "Keypad 8",
                                                                                     "Keypad 9",
                                                                                     "Keypad 0",
                                                                                     "Keypad .",
                                                                                     "<",
                                                                                     "Menu",
                                                                                     "Keypad =",
                                                                                     "F13",
                                                                                     "F14",
                                                                                     "F15",
                                                                                     "F16",
                                                                                     "F17",
                                                                                     "F18",
                                                                                     "F19",
                                                                                     "F20",
                                                                                     "F21",
                                                                                     "F22",
                                                                                     "F23",
                                                                                     "F24",
                                                                                     "Keypad ,",
                                                                                     "Ro",
                                                                                     "Kana",
                                                                                     "Yen",
                                                                                     "Henkan",
                                                                                     "Muhenkan",
                                                                                     "Hangul",
                                                                                     "Hanja"};
// Buttons as Input counts them, then the ways it goes.
constexpr std::array<std::string_view, 9> mouse = {"Left Mouse Button", "Right Mouse Button", "Middle Mouse Button",
                                                   "Mouse Button 4",    "Mouse Button 5",     "Mouse X",
                                                   "Mouse Y",           "Mouse Wheel",        "Mouse Wheel X"};
// The first five names are buttons, and the four after them are the axes that ValueOf picks by
// mouseButtons, mouseButtons + 1 and so on. A name inserted in the table shifts these numbers, so
// table, constant and switch have to change together.
constexpr int mouseButtons = 5;
// Buttons as GamepadButton has them, then the axes as GamepadAxis has them.
constexpr std::array<std::string_view, 21> gamepad = {"A",
                                                      "B",
                                                      "X",
                                                      "Y",
                                                      "Back",
                                                      "Guide",
                                                      "Start",
                                                      "Left Stick Button",
                                                      "Right Stick Button",
                                                      "Left Shoulder",
                                                      "Right Shoulder",
                                                      "D-Pad Up",
                                                      "D-Pad Down",
                                                      "D-Pad Left",
                                                      "D-Pad Right",
                                                      "Left Stick X",
                                                      "Left Stick Y",
                                                      "Right Stick X",
                                                      "Right Stick Y",
                                                      "Left Trigger",
                                                      "Right Trigger"};
// Also the index of the first axis name in the gamepad table: element minus gamepadButtons is the
// GamepadAxis.
constexpr int gamepadButtons = static_cast<int>(GamepadButton::Count);
// Stops the build when the enums gain or lose an entry and the table keeps its 21 names. It
// compares only the counts, so a wrong order would go unnoticed.
static_assert(gamepad.size() == gamepadButtons + static_cast<std::size_t>(GamepadAxis::Count));

// Takes an index as ElementId gives it. Keys and buttons yield 0 or 1, axes whatever Input
// reports, with mouse movement scaled by mouseUnit.
float ValueOf(ControllerType type, int element) {
    switch (type) {
    case ControllerType::Keyboard:
        return Input::GetKey(static_cast<Key>(element)) ? 1 : 0;
    case ControllerType::Mouse:
        // The axes come right after the buttons, so any index that isn't one of the four cases is
        // taken for a mouse button.
        switch (element) {
        case mouseButtons:
            return Input::MouseDelta().x * mouseUnit;
        case mouseButtons + 1:
            return Input::MouseDelta().y * mouseUnit;
        case mouseButtons + 2:
            return Input::MouseScroll().y;
        case mouseButtons + 3:
            return Input::MouseScroll().x;
        default:
            return Input::GetMouseButton(element) ? 1 : 0;
        }
    case ControllerType::Gamepad:
        // With the fifteen button names in the table, "Left Stick Y" has index 16 and so becomes
        // axis 16 - 15 = 1.
        return element < gamepadButtons ? static_cast<float>(Input::GetButton(static_cast<GamepadButton>(element)))
                                        : Input::GetAxis(static_cast<GamepadAxis>(element - gamepadButtons));
    // Custom controllers have no name table here, so their elements stay at zero.
    default:
        return 0;
    }
}

// Tells whether some element of that kind of controller reaches the given strength in either
// direction. For the keyboard the strength plays no part, since a key is either down or not.
bool IsAnyUsed(ControllerType type, float least) {
    if (type == ControllerType::Keyboard)
        return Input::AnyKey();
    // Other kinds get a count of 0, so the loop doesn't run and the answer is false.
    const std::size_t elements = type == ControllerType::Mouse     ? mouse.size()
                                 : type == ControllerType::Gamepad ? gamepad.size()
                                                                   : 0;
    for (std::size_t i = 0; i < elements; ++i)
        if (std::abs(ValueOf(type, static_cast<int>(i))) >= least)
            return true;
    return false;
}

// Applies a map entry to the raw value: first the part of the axis is cut out, then the sign is
// set. For example -0.7 on a Negative range becomes 0.7, and with isNegative it ends as -0.7,
// while 0.7 on the same range gives 0.
float ValueOf(ControllerType type, const ActionElementMap& map) {
    const int element = InputMapper::ElementId(type, map.element);
    // An unknown name counts as an element at rest. This check also keeps -1 from being cast to a
    // key or button.
    if (element < 0)
        return 0;
    float value = ValueOf(type, element);
    if (map.axisRange == ActionElementMap::AxisRange::Positive)
        value = std::max(value, 0.0f);
    else if (map.axisRange == ActionElementMap::AxisRange::Negative)
        value = std::max(-value, 0.0f);
    // This is how two keys can share one axis action: a plain entry gives 1 and one with
    // isNegative gives -1. The negative one never reaches the pressed threshold, so it moves the
    // axis without pressing the action.
    return map.isNegative ? -value : value;
}

// A key or a button that went down before this frame.
bool IsHeldLonger(ControllerType type, const ActionElementMap& map) {
    // The element isn't checked for -1 here. Update calls this only after ValueOf gave a value of
    // at least 0.5, which an unknown name can't do.
    const int element = InputMapper::ElementId(type, map.element);
    if (type == ControllerType::Keyboard)
        return !Input::GetKeyDown(static_cast<Key>(element));
    // Axes answer false for mouse and gamepad alike, as there is no down event to ask for. An axis
    // that is already past the threshold when its map is switched on therefore counts as a new
    // press.
    if (type == ControllerType::Mouse)
        return element < mouseButtons && !Input::GetMouseButtonDown(element);
    return element < gamepadButtons && !Input::GetButtonDown(static_cast<GamepadButton>(element));
}

} // namespace

// Finds the exact name, upper and lower case included, and returns its place in the table. The
// same name can stand for different elements: "A" is 1 on the keyboard and 0 on a gamepad, so the
// type must always go with it.
int InputMapper::ElementId(ControllerType type, std::string_view element) {
    const auto find = [&](const auto& names) {
        const auto found = std::find(names.begin(), names.end(), element);
        return found == names.end() ? -1 : static_cast<int>(found - names.begin());
    };
    // The place in keys doubles as the value of Key, which the callers rely on when they cast it.
    // That holds only while the table follows the order of the enum.
    return type == ControllerType::Keyboard  ? find(keys)
           : type == ControllerType::Mouse   ? find(mouse)
           : type == ControllerType::Gamepad ? find(gamepad)
                                             : -1;
}

std::string InputMapper::PrintedName(const std::string& element) {
    // The name is looked up among the keys only, whatever controller it came from. A gamepad's "A"
    // is therefore treated as the key A, and callers should know which kind they pass.
    const int key = ElementId(ControllerType::Keyboard, element);
    // A name that isn't a key gives -1, which is raised to 0, the entry "None", so that the cast
    // stays within the enum. If that has no label, the name itself is returned.
    const std::string& label = Input::KeyLabel(static_cast<Key>(std::max(key, 0)));
    return label.empty() ? element : label;
}

// Keeps a reference to the configuration, which later calls still read, so it must outlive the
// mapper.
InputMapper::InputMapper(const InputConfiguration& configuration) : _configuration(configuration) {
    // Action ids are used directly as indices, so the highest one sets the size: ids 0, 3 and 7
    // make 8 entries, with the gaps left unused. Without any elements one entry remains.
    int last = 0;
    for (const ControllerMap& map : configuration.maps)
        for (const ActionElementMap& element : map.elements)
            last = std::max(last, element.actionId);
    _actions.resize(static_cast<std::size_t>(last) + 1);
    // Custom maps in the configuration aren't loaded here. They enter through LoadDefaultMaps or
    // LoadMap when somebody asks for them.
    for (const ControllerType type : {ControllerType::Keyboard, ControllerType::Mouse, ControllerType::Gamepad})
        LoadDefaultMaps(type);
}

// A negative id becomes a huge index in the cast, so one comparison covers both ends. Ids out of
// range get an action at rest, and the getters then answer 0 or false.
const InputMapper::Action& InputMapper::Of(int actionId) const {
    static const Action none;
    const auto index = static_cast<std::size_t>(actionId);
    return index < _actions.size() ? _actions[index] : none;
}

void InputMapper::Update() {
    // The list has to be current before the last used controller is searched in it. Connection
    // events are raised in here too, so a handler may still change the maps before they are walked
    // through below.
    FindControllers();
    FindLastActive();
    const double now = World::Current().clock.time;
    // The state of the last frame moves to wasDown before the new one is gathered. downSince and
    // lastRepeat stay, because a held action needs them, and so does a release in
    // GetButtonTimedPressUp.
    for (Action& action : _actions) {
        action.wasDown = action.isDown;
        action.value = 0;
        action.isDown = false;
    }
    // Several maps and elements may feed one action. When a map is switched off while its key is
    // held, the action finds no input and is seen as released in the next Update.
    for (const ControllerMap& map : _maps) {
        // Names are looked up only while there is something to find.
        if (!map.isEnabled || !IsAnyUsed(map.type, std::numeric_limits<float>::min()))
            continue;
        // Ids beyond the configuration's highest one, as a saved map may hold, are skipped rather
        // than making the list grow.
        for (const ActionElementMap& element : map.elements) {
            const auto index = static_cast<std::size_t>(element.actionId);
            const float value = index < _actions.size() ? ValueOf(map.type, element) : 0;
            if (value == 0)
                continue;
            Action& action = _actions[index];
            // Without this, a key already held when its map is switched on would look like a new
            // press. Marking the action as down before keeps GetButtonDown false, and counting
            // from now puts the first repetition a full delay later.
            if (value >= pressed && !action.wasDown && IsHeldLonger(map.type, element)) {
                action.wasDown = true; // for something else, until this map was switched on
                action.downSince = action.lastRepeat = now;
            }
            // One element past the threshold is enough, whichever one provides the value below.
            // Only positive values press: -0.8 moves the axis but doesn't hold the button.
            action.isDown |= value >= pressed;
            // The strongest input wins instead of a sum, so 0.3 and -0.8 give -0.8. On a tie the
            // earlier entry stays, so of two opposite keys held together the one listed first
            // counts.
            if (std::abs(value) <= std::abs(action.value))
                continue;
            action.value = value;
            // Marks the value as a distance already covered in this frame, which GetAxisStep must
            // not multiply by time. It is set together with the value, so it describes the input
            // that won.
            action.isMoved = map.type == ControllerType::Mouse;
        }
    }
    // A separate pass, since whether an action is down is settled only after all maps have been
    // read.
    for (Action& action : _actions) {
        if (action.isDown && !action.wasDown)
            action.downSince = action.lastRepeat = now;
        // A press at 10.0 sets both times to 10.0, so the first repetition comes in the first
        // frame from 10.5 on and the next from 0.1 seconds after that frame. Counting from the
        // actual frame means that a long frame causes one repetition, not several at once.
        action.isRepeated =
            action.isDown && now - action.downSince >= repeatDelay && now - action.lastRepeat >= repeatInterval;
        if (action.isRepeated)
            action.lastRepeat = now;
    }
}

void InputMapper::FindControllers() {
    // The number of entries ahead of the gamepads in _controllers. The comparison below skips
    // them, so the list must keep keyboard and mouse in front.
    const std::ptrdiff_t always = Device::Info().platform == Platform::Desktop ? 2 : 0; // keyboard and mouse
    const std::vector<Gamepad>& pads = Input::Gamepads();
    const auto isKnown = [&](const Controller& known, const Gamepad& pad) {
        return known.id == pad.id && known.name == pad.name;
    };
    // The sizes are compared first because std::equal gets no end for pads and would otherwise
    // read past it. In most frames nothing has changed and the method ends here without building a
    // list or raising an event.
    if (std::ssize(_controllers) == always + std::ssize(pads) &&
        std::equal(_controllers.begin() + always, _controllers.end(), pads.begin(), isKnown))
        return;
    std::vector<Controller> now;
    const Controller keyboard{ControllerType::Keyboard, 0, "Keyboard"};
    if (always > 0)
        now = {keyboard, {ControllerType::Mouse, 0, "Mouse"}};
    for (const Gamepad& pad : pads)
        now.push_back({ControllerType::Gamepad, pad.id, pad.name});
    // now is copied, not moved, since it is still compared with the old list below. Both are
    // local, so the controllers handed to the handlers stay valid even if a handler leads to
    // another change.
    const auto before = std::exchange(_controllers, now);
    // Raises the event for each controller of the first list that the second lacks. Controllers
    // are compared by type, id and name, so the same id under a new name is reported as one gone
    // and one come.
    const auto tell = [](const auto& from, const auto& known, auto& event) {
        for (const Controller& controller : from)
            if (std::find(known.begin(), known.end(), controller) == known.end())
                event.Raise(controller);
    };
    // Whoever's gamepad has gone is left with the keys, or on a phone with his fingers.
    if (LastActiveController() && std::ranges::find(now, _lastActive) == now.end())
        _lastActive = now.empty() ? keyboard : now.front();
    // Disconnections are told before connections, so a handler that swaps one gamepad for another
    // frees the old one first.
    tell(before, now, OnControllerDisconnected);
    tell(now, before, OnControllerConnected);
}

void InputMapper::FindLastActive() {
    // The first match in list order wins, so on a desktop the keyboard goes before the mouse and
    // the mouse before gamepads. A gamepad must be the one Input names as used, because the values
    // read in IsAnyUsed carry no id, and 0.3 keeps a slightly tilted stick from taking over. For
    // the mouse a single pixel, 0.05, is enough.
    const auto used = std::ranges::find_if(_controllers, [](const Controller& controller) {
        return controller.type == ControllerType::Gamepad
                   ? controller.id == Input::UsedGamepad() && IsAnyUsed(controller.type, 0.3f)
                   : IsAnyUsed(controller.type, 0.01f);
    });
    // Cleared in a frame without input, while _lastActive keeps the controller from before.
    _isAnyUsed = used != _controllers.end();
    if (_isAnyUsed)
        _lastActive = *used;
}

float InputMapper::GetAxisStep(int actionId) const {
    // An axis held at 1 gives 1 per frame at 60 frames a second and 2 at 30, so the distance per
    // second stays the same. isMoved may be left from an earlier frame when the action is at rest,
    // but the value is then 0 either way.
    const Action& action = Of(actionId);
    return action.isMoved ? action.value : action.value * 60 * static_cast<float>(World::Current().clock.deltaTime);
}

bool InputMapper::GetButtonRepeating(int actionId) const {
    return GetButtonDown(actionId) || Of(actionId).isRepeated;
}

bool InputMapper::GetButtonTimedPressUp(int actionId, float minPressTime, float expireTime) const {
    // downSince is renewed only by the next press, so in the frame of the release it still tells
    // when this one began.
    const double held = World::Current().clock.time - Of(actionId).downSince;
    // The lower limit is included and the upper one isn't: with 0.5 and 1.0, holding for 0.7
    // seconds counts and holding for 1.0 doesn't. An expireTime of 0 or less means no upper limit.
    return GetButtonUp(actionId) && held >= minPressTime && (expireTime <= 0 || held < expireTime);
}

// Points into _maps, so it holds only until maps are added or removed. Null when that combination
// isn't loaded, even if the configuration has it.
ControllerMap* InputMapper::GetMap(ControllerType type, int category, int layout) {
    const auto found = std::find_if(_maps.begin(), _maps.end(), [&](const ControllerMap& map) {
        return map.type == type && map.category == category && map.layout == layout;
    });
    return found == _maps.end() ? nullptr : &*found;
}

// Looks in the configuration, not in the player's maps, so the result shows the elements before
// any change. Null for a map that exists only on the player's side.
const ControllerMap* InputMapper::Default(ControllerType type, int category, int layout) const {
    for (const ControllerMap& map : _configuration.maps)
        if (map.type == type && map.category == category && map.layout == layout)
            return &map;
    return nullptr;
}

void InputMapper::ClearMaps(ControllerType type) {
    std::erase_if(_maps, [type](const ControllerMap& map) { return map.type == type; });
}

void InputMapper::LoadMap(ControllerType type, int category, int layout, bool isEnabled) {
    // A combination that the configuration lacks leaves the player's maps as they are. The pointer
    // goes into the configuration, so adding to _maps below doesn't disturb it.
    const ControllerMap* map = Default(type, category, layout);
    if (!map)
        return;
    ControllerMap* own = GetMap(type, category, layout);
    // An existing map is overwritten in place, which avoids two maps with the same type, category
    // and layout both feeding actions. A new one may move the whole vector, so pointers from
    // GetMap or FirstElementMap must be fetched again.
    if (!own)
        own = &_maps.emplace_back();
    *own = *map;
    // Set after the copy, which brings the configuration's own value along.
    own->isEnabled = isEnabled;
}

void InputMapper::LoadDefaultMaps(ControllerType type) {
    // Removes every map of this type, including other layouts and the player's changes. Afterwards
    // there is layout 0 of each category, enabled or not as the configuration says.
    ClearMaps(type);
    for (const ControllerMap& map : _configuration.maps)
        if (map.type == type && map.layout == 0)
            _maps.push_back(map);
}

const ActionElementMap* InputMapper::FirstElementMap(ControllerType type, int actionId) const {
    // With several matches the order of _maps and then of the elements decides. The pointer goes
    // into a map's elements, so it is lost when these or the maps change.
    for (const ControllerMap& map : _maps)
        if (map.type == type && map.isEnabled)
            for (const ActionElementMap& element : map.elements)
                if (element.actionId == actionId)
                    return &element;
    return nullptr;
}

// The result names only the element and, for an axis, its direction. actionId stays at -1 until
// the caller assigns it to an action.
std::optional<ActionElementMap> InputMapper::FirstPressed(ControllerType type) {
    const auto find = [](const auto& names, std::size_t count, auto isPressed) -> std::optional<ActionElementMap> {
        for (std::size_t i = 0; i < count; ++i)
            if (isPressed(static_cast<int>(i)))
                return ActionElementMap{.element = std::string(names[i])};
        return {};
    };
    if (type == ControllerType::Keyboard)
        return find(keys, keys.size(), [](int key) { return Input::GetKeyDown(static_cast<Key>(key)); });
    // Searching only the first five names leaves out movement and wheel.
    if (type == ControllerType::Mouse)
        return find(mouse, mouseButtons, [](int button) { return Input::GetMouseButtonDown(button); });
    // Buttons are tried before axes, so a button pressed while a stick is tilted is the one
    // returned.
    if (auto button = find(gamepad, gamepadButtons,
                           [](int button) { return Input::GetButtonDown(static_cast<GamepadButton>(button)); }))
        return button;
    // An axis is judged by its present position, so it is returned for as long as it stays at 0.5
    // or beyond. At -0.8 the result has the Negative range, which ValueOf later turns into a
    // positive 0.8.
    for (int axis = 0; axis < static_cast<int>(GamepadAxis::Count); ++axis)
        if (const float value = Input::GetAxis(static_cast<GamepadAxis>(axis)); std::abs(value) >= pressed)
            return ActionElementMap{.element = std::string(gamepad[static_cast<std::size_t>(gamepadButtons + axis)]),
                                    .axisRange = value > 0 ? ActionElementMap::AxisRange::Positive
                                                           : ActionElementMap::AxisRange::Negative};
    return {};
}

// What isn't saved is as the configuration has it.
void InputMapper::LoadSavedMaps() {
    // Goes back to the configuration first, because SaveMaps writes nothing for an unchanged map,
    // and an earlier change would otherwise survive the loading. Whether a map is enabled isn't
    // touched.
    for (ControllerMap& map : _maps)
        if (const ControllerMap* original = Default(map.type, map.category, map.layout))
            map.elements = original->elements;
    // When the stored text doesn't give an array, the maps stay as just reset.
    const Json saved = Json::Parse(Preferences::GetString(savedMapsKey));
    if (!saved.IsArray())
        return;
    // Each entry is a copy, as the extra key is removed from it before the rest is read as a
    // ControllerMap.
    for (Json entry : saved.Items()) {
        // Actions that came since then have the keys that the configuration gives them, as far as these are free.
        const Json known = entry[knownActions];
        entry.Remove(knownActions);
        ControllerMap map;
        FromJson(entry, map);
        const ControllerMap* original = Default(map.type, map.category, map.layout);
        const auto has = [](const auto& list, const auto& value, auto member) {
            return std::ranges::find(list, value, member) != list.end();
        };
        // If the list holds 0 and 1 and the configuration also binds action 2 to "E", that binding
        // is added unless the saved map already uses "E". An action that is in the list but has no
        // element was unbound by the player, so it isn't brought back.
        if (original && known.IsArray())
            for (const ActionElementMap& element : original->elements)
                if (!has(known.Items(), element.actionId, [](const Json& id) { return id.AsInt(-1); }) &&
                    !has(map.elements, element.element, &ActionElementMap::element))
                    map.elements.push_back(element);
        // For a loaded map only the elements are taken over, so it stays enabled or disabled as it
        // is now. A map that isn't loaded is added whole, with the saved isEnabled.
        if (ControllerMap* own = GetMap(map.type, map.category, map.layout))
            own->elements = std::move(map.elements);
        else
            _maps.push_back(std::move(map));
    }
}

// Only what differs from the configuration, so that a new version can bring new keys.
void InputMapper::SaveMaps() const {
    // Built from _maps alone and stored in place of the earlier text, so a changed map that isn't
    // loaded at this moment is not carried over.
    Json saved = Json::Array();
    for (const ControllerMap& map : _maps) {
        const ControllerMap* original = Default(map.type, map.category, map.layout);
        // Only the elements are compared. A map that was merely switched on or off counts as
        // unchanged and isn't written.
        if (original && original->elements == map.elements)
            continue;
        Json& entry = saved.Add(ToJson(map));
        // Without a counterpart in the configuration there are no new actions to merge later, so
        // the entry goes without the list, and LoadSavedMaps then adds nothing to it.
        if (!original)
            continue;
        // Taken from the configuration rather than from the player's map, so that actions he left
        // without an element are listed as well. An action with two elements appears twice, which
        // doesn't matter for a list that is only searched.
        Json known = Json::Array();
        for (const ActionElementMap& element : original->elements)
            known.Add(element.actionId);
        entry.Set(knownActions, std::move(known));
    }
    Preferences::SetString(savedMapsKey, saved.ToText());
    Preferences::SaveSoon();
}

} // namespace Engine
