#include "engine/input/Input.h"

#include "engine/base/Bytes.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Engine {

namespace {

// Switches of one kind, as they are now and as they were a frame before. A press and a release within one frame both
// count: the release waits for the next, unless it is pressed again.
template <std::size_t Count>
struct Switches {
    void Tell(std::size_t index, bool isDown) {
        std::erase(late, index);
        if (!isDown && changed[index] && next[index])
            late.push_back(index);
        else
            next[index] = isDown;
        changed[index] = true;
    }
    void Advance() {
        before = now;
        now = next;
        changed.reset();
        for (const std::size_t index : late)
            next[index] = false;
        late.clear();
    }
    bool IsDown(std::size_t i) const { return now[i]; }
    bool WentDown(std::size_t i) const { return now[i] && !before[i]; }
    bool WentUp(std::size_t i) const { return !now[i] && before[i]; }

    std::bitset<Count> before, now, next, changed;
    std::vector<std::size_t> late;
};

constexpr auto keyCount = static_cast<std::size_t>(Key::Count);
constexpr auto buttonCount = static_cast<std::size_t>(GamepadButton::Count);

// Several may be connected, and one that lies on the shelf says nothing about the others.
class Pads {
public:
    struct Pad {
        int id;
        std::bitset<buttonCount> buttons;
        std::array<float, static_cast<std::size_t>(GamepadAxis::Count)> axes{};
    };

    Pad& Of(int id) {
        const auto known = std::ranges::find(_pads, id, &Pad::id);
        return known == _pads.end() ? _pads.emplace_back(Pad{.id = id}) : *known;
    }
    // What was held on it.
    std::bitset<buttonCount> Remove(int id) {
        const std::bitset<buttonCount> held = Of(id).buttons;
        std::erase_if(_pads, [id](const Pad& pad) { return pad.id == id; });
        return held;
    }
    bool IsHeld(std::size_t button) const {
        return std::ranges::any_of(_pads, [button](const Pad& pad) { return pad.buttons[button]; });
    }
    float Strongest(std::size_t axis) const {
        float strongest = 0;
        for (const Pad& pad : _pads)
            if (std::abs(pad.axes[axis]) > std::abs(strongest))
                strongest = pad.axes[axis];
        return strongest;
    }

private:
    std::vector<Pad> _pads;
};

struct State {
    State() {
        World::Current().AddCall(Phase::Input, [this] { Advance(); });
    }

    void Advance() {
        keys.Advance();
        mouseButtons.Advance();
        buttons.Advance();
        std::swap(keyEvents, nextKeyEvents);
        nextKeyEvents.clear();
        wasTyping = isTyping;
        mouse = nextMouse;
        mouseDelta = nextMouseDelta;
        nextMouseDelta = {};
        scroll = nextScroll;
        nextScroll = {};
        AdvanceTouches();
    }

    // The shortcuts of a text go by what is printed on the key, not by its place.
    Key PrintedOn(Key key) const {
        const std::string& label = keyLabels[static_cast<std::size_t>(key)];
        const bool isLetter = label.size() == 1 && label[0] >= 'A' && label[0] <= 'Z';
        return isLetter ? static_cast<Key>(static_cast<int>(Key::A) + label[0] - 'A') : key;
    }

    void AddKeyEvent(Key key, char32_t letter) {
        if (key != Key::None && !composition.empty())
            return; // the input method takes it, though not every system keeps it to itself
        const auto isHeld = [this](Key left, Key right) {
            return keys.next[static_cast<std::size_t>(left)] || keys.next[static_cast<std::size_t>(right)];
        };
        const bool control = isHeld(Key::LeftControl, Key::RightControl), alt = isHeld(Key::LeftAlt, Key::RightAlt);
        if (key == Key::None && control && !alt)
            return; // a shortcut, though some layouts have a letter for it
        nextKeyEvents.push_back({PrintedOn(key), letter, isHeld(Key::LeftShift, Key::RightShift), control, alt,
                                 isHeld(Key::LeftCommand, Key::RightCommand)});
    }

    // Where a single finger counts, a thumb that only lies there gives way to the one that taps.
    bool IsHandResting() {
        constexpr double longEnough = 0.5; // seconds
        return !isMultiTouch && touches.size() == 1 &&
               (touches.front().phase == TouchPhase::Stationary || touches.front().phase == TouchPhase::Moved) &&
               Time::UnscaledTime() - restsSince >= longEnough;
    }
    void NoticeRest() {
        constexpr float tremble = 10; // pixels
        if (touches.empty() || touches.front().phase == TouchPhase::Began ||
            (touches.front().position - restPlace).Magnitude() > tremble) {
            restPlace = touches.empty() ? Vector2() : touches.front().position;
            restsSince = Time::UnscaledTime();
        }
    }

    void AdvanceTouches() {
        const auto isOver = [](const Touch& touch) {
            return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled;
        };
        std::erase_if(touches, isOver);
        for (Touch& touch : touches) {
            touch.phase = TouchPhase::Stationary;
            touch.deltaPosition = {};
        }
        std::vector<Touch> later;
        for (const Touch& told : nextTouches) {
            const auto found = std::find_if(touches.begin(), touches.end(),
                                            [&](const Touch& touch) { return touch.fingerId == told.fingerId; });
            // Each beginning and end is seen for a frame, and what follows waits.
            const bool waits = found == touches.end() ? !isMultiTouch && !later.empty()
                                                      : found->phase == TouchPhase::Began || isOver(*found);
            if (!waits && found == touches.end() && told.phase == TouchPhase::Began && IsHandResting()) {
                touches.front().phase = TouchPhase::Canceled;
                later.push_back(told);
            } else if (waits) {
                later.push_back(told);
            } else if (found == touches.end()) {
                // One that already lay there while a single finger counted has pressed nothing, but is there.
                const bool isLate = isMultiTouch && told.phase == TouchPhase::Moved;
                const bool isNew = told.phase == TouchPhase::Began;
                if (isLate || (isNew && (isMultiTouch || std::ranges::all_of(touches, isOver))))
                    touches.push_back(told);
            } else {
                found->deltaPosition += told.position - found->position;
                found->position = told.position;
                found->phase = told.phase;
            }
        }
        nextTouches = std::move(later);
        NoticeRest();
    }

    Switches<keyCount> keys;
    Switches<5> mouseButtons;
    Switches<buttonCount> buttons;
    std::vector<KeyEvent> keyEvents, nextKeyEvents;
    std::array<std::string, keyCount> keyLabels;
    int keyLabelChanges = 0;
    std::string composition;
    bool isTyping = false, wasTyping = false; // now, and when the frame began
    Vector2 textCursor;
    Vector2 mouse, nextMouse, mouseDelta, nextMouseDelta, scroll, nextScroll;
    std::vector<Touch> touches, nextTouches;
    bool isMultiTouch = true;
    Vector2 restPlace;
    double restsSince = 0;
    Pads pads;
    int usedPad = Input::anyGamepad;
    std::vector<Gamepad> gamepads;
    std::vector<int> unknownPads;
    std::optional<Vibration> vibration;
};

constinit const WorldLocal<State> state;

template <class E>
std::size_t IndexOf(E value) {
    return static_cast<std::size_t>(value);
}

} // namespace

bool Input::GetKey(Key key) {
    return state->keys.IsDown(IndexOf(key));
}
bool Input::GetKeyDown(Key key) {
    return state->keys.WentDown(IndexOf(key));
}
bool Input::GetKeyUp(Key key) {
    return state->keys.WentUp(IndexOf(key));
}
bool Input::AnyKey() {
    return state->keys.now.any();
}
const std::vector<KeyEvent>& Input::KeyEvents() {
    return state->keyEvents;
}
const std::string& Input::KeyLabel(Key key) {
    return state->keyLabels[IndexOf(key)];
}
int Input::KeyLabelChanges() {
    return state->keyLabelChanges;
}
bool Input::IsTyping() {
    return state->isTyping || state->wasTyping;
}
void Input::SetIsTyping(bool isTyping) {
    state->isTyping = isTyping;
    if (!isTyping) // the system tells no more of it
        state->composition.clear();
}
Vector2 Input::TextCursor() {
    return state->textCursor;
}
void Input::SetTextCursor(Vector2 position) {
    state->textCursor = position;
}
const std::string& Input::CompositionText() {
    return state->composition;
}

Vector2 Input::MousePosition() {
    return state->mouse;
}
Vector2 Input::MouseDelta() {
    return state->mouseDelta;
}
Vector2 Input::MouseScroll() {
    return state->scroll;
}
bool Input::GetMouseButton(int button) {
    return state->mouseButtons.IsDown(IndexOf(button));
}
bool Input::GetMouseButtonDown(int button) {
    return state->mouseButtons.WentDown(IndexOf(button));
}
bool Input::GetMouseButtonUp(int button) {
    return state->mouseButtons.WentUp(IndexOf(button));
}
const std::vector<Touch>& Input::Touches() {
    return state->touches;
}
void Input::SetMultiTouchEnabled(bool value) {
    // A thumb that still lies there from before would keep all others from being the one that counts.
    if (std::exchange(state->isMultiTouch, value) && !value)
        for (const Touch& touch : state->touches)
            TellTouch(touch.fingerId, touch.position, TouchPhase::Canceled);
}

const std::vector<Gamepad>& Input::Gamepads() {
    return state->gamepads;
}
bool Input::HasUnknownGamepad() {
    return !state->unknownPads.empty();
}
int Input::UsedGamepad() {
    const std::vector<Gamepad>& all = state->gamepads;
    const bool isThere = std::ranges::count(all, state->usedPad, &Gamepad::id) > 0;
    return isThere || all.empty() ? state->usedPad : all.front().id;
}
bool Input::GetButton(GamepadButton button) {
    return state->buttons.IsDown(IndexOf(button));
}
bool Input::GetButtonDown(GamepadButton button) {
    return state->buttons.WentDown(IndexOf(button));
}
bool Input::GetButtonUp(GamepadButton button) {
    return state->buttons.WentUp(IndexOf(button));
}
float Input::GetAxis(GamepadAxis axis) {
    return state->pads.Strongest(IndexOf(axis));
}

void Input::Vibrate(int motor, float level, float seconds) {
    state->vibration = {motor, level, seconds};
}
std::optional<Vibration> Input::TakeVibration() {
    return std::exchange(state->vibration, std::nullopt);
}

void Input::TellKey(Key key, bool isDown) {
    if (key == Key::None)
        return;
    state->keys.Tell(IndexOf(key), isDown);
    if (isDown)
        state->AddKeyEvent(key, 0);
}
void Input::TellKeyAgain(Key key) {
    if (key != Key::None)
        state->AddKeyEvent(key, 0);
}
void Input::TellKeyLabel(Key key, std::string_view label) {
    if (std::exchange(state->keyLabels[IndexOf(key)], label) != label)
        ++state->keyLabelChanges;
}
void Input::TellText(std::string_view text) {
    for (std::size_t at = 0; at < text.size();)
        state->AddKeyEvent(Key::None, NextLetter(text, at));
}
void Input::TellComposition(std::string_view text) {
    state->composition = text;
}
void Input::TellMouse(Vector2 position, Vector2 delta) {
    state->nextMouse = position;
    state->nextMouseDelta += delta;
}
void Input::TellScroll(Vector2 delta) {
    state->nextScroll += delta;
}
void Input::TellMouseButton(int button, bool isDown) {
    state->mouseButtons.Tell(IndexOf(button), isDown);
}
void Input::TellTouch(int fingerId, Vector2 position, TouchPhase phase) {
    state->nextTouches.push_back({fingerId, position, {}, phase});
}
void Input::TellGamepad(int id, std::string_view name) {
    state->gamepads.push_back({id, std::string(name)});
}
void Input::TellUnknownGamepad(int id) {
    state->unknownPads.push_back(id);
}
void Input::TellGamepadGone(int id) {
    if (std::erase(state->unknownPads, id) > 0)
        return;
    std::erase_if(state->gamepads, [id](const Gamepad& gamepad) { return gamepad.id == id; });
    // It can't tell any more that its buttons were let go.
    std::bitset<buttonCount> held = state->pads.Remove(id);
    if (state->gamepads.empty())
        held |= state->pads.Remove(anyGamepad);
    for (std::size_t i = 0; i < buttonCount; ++i)
        if (held[i] && !state->pads.IsHeld(i))
            state->buttons.Tell(i, false);
}
void Input::TellButton(GamepadButton button, bool isDown, int gamepad) {
    state->pads.Of(gamepad).buttons[IndexOf(button)] = isDown;
    if (isDown)
        state->usedPad = gamepad;
    if (isDown || !state->pads.IsHeld(IndexOf(button)))
        state->buttons.Tell(IndexOf(button), isDown);
}
void Input::TellAxis(GamepadAxis axis, float value, int gamepad) {
    constexpr float used = 0.3f;
    state->pads.Of(gamepad).axes[IndexOf(axis)] = value;
    if (std::abs(value) >= used)
        state->usedPad = gamepad;
}

} // namespace Engine
