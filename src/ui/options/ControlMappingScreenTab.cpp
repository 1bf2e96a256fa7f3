/*
 * Lists the battle's actions in rows, each with a key and a gamepad button, and lets the player
 * rebind them. A click on a row starts KeyboardMouseInputMapper, which UpdateTab then polls until
 * a press is taken or canceled. Rebinding changes the live maps at once; Store writes them and
 * Discard loads the saved ones over them. Rows hold no bindings themselves, so UpdateScreenStatus
 * has to follow whatever changes the maps or ends the polling. The static functions at the end
 * describe the same bindings as text for other pages.
 */
#include "ui/options/ControlMappingScreenTab.h"

#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "core/text/Named.h"
#include "core/text/TextsManager.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "session/ClientManager.h"
#include "ui/framework/OwnKeys.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/input/CustomInputField.h"

#include <algorithm>
#include <string_view>

namespace Game::UI {

using Engine::ActionElementMap, Engine::ControllerMap, Engine::ControllerType;
namespace Action = MappedConstants::Action;

REFLECT(ControlMappingBindElement, Engine::Component, FIELD(_button), FIELD(_actionButtonIdentifier),
        FIELD(_defaultLayout), FIELD(_notAssignedLayout), FIELD(_pressButtonLayout), FIELD(_wayBackLabel))
REFLECT(ControlMappingActionRow, Engine::Component, FIELD(_background), FIELD(_text), FIELD(_keyboardBindElement),
        FIELD(_gamepadBindElement))
REFLECT(ControlMappingScreenTab, OptionsEditorTab, FIELD(_scrollRect), FIELD(_standaloneActionRowTemplate),
        FIELD(_discardButton), FIELD(_restoreDefaultButton), FIELD(_confirmButton), FIELD(_blockInputPanel))

namespace {

// The order counts: FindBinding looks through the devices in turn, so a key is shown before a
// mouse button.
constexpr ControllerType keyboardAndMouse[] = {ControllerType::Keyboard, ControllerType::Mouse};
constexpr ControllerType gamepad[] = {ControllerType::Gamepad};

// Actions that share a key: what they do depends on where the player is. The first one is shown.
struct RebindableAction {
    // Names and ids aren't pairs: steering left has one name for two ids, while the turret has two
    // names for two ids.
    std::vector<const char*> nameKeys;
    std::vector<int> ids;
};

// The index in this list is also the index in _rows, so its order is the order on the screen.
const std::vector<RebindableAction>& ActionsToRebind() {
    static const std::vector<RebindableAction> actions = {
        {{"control_mapping_action_forward"}, {Action::MoveForward}},
        {{"control_mapping_action_backward"}, {Action::MoveBackward}},
        {{"control_mapping_action_left"}, {Action::StrafeLeft, Action::ControllableSteerLeft}},
        {{"control_mapping_action_right"}, {Action::StrafeRight, Action::ControllableSteerRight}},
        {{"control_mapping_action_weaponswitch"}, {Action::SwitchWeapon}},
        {{"control_mapping_action_dash"}, {Action::Dash}},
        {{"control_mapping_action_firstability"}, {Action::FirstAbility, Action::SingleAbility}},
        {{"control_mapping_action_secondability"}, {Action::SecondAbility}},
        {{"control_mapping_action_turret", "control_mapping_action_fireweapon"},
         {Action::ControllableAbility, Action::FireWeapon}},
        {{"control_mapping_action_reloadweapon"}, {Action::ReloadWeapon}},
        {{"control_mapping_action_Crouch"}, {Action::Crouch}},
        {{"control_mapping_action_contextaction"}, {Action::ContextAction, Action::ControllableExit}},
        {{"control_mapping_action_quellicons"}, {Action::SendEmoji}},
        {{"control_mapping_action_message"}, {Action::EnterExitVoice}}};
    return actions;
}

// Several names are joined by a slash, so two names A and B give "A/B".
std::string CaptionOf(const RebindableAction& action) {
    std::string caption;
    for (const char* key : action.nameKeys)
        caption += (caption.empty() ? "" : "/") + TextsManager::GetText(key);
    return caption;
}

// The result points into the map's vector and is invalid once elements are added or erased. With
// several bindings for one action the first counts, which is why Rebind inserts at the front.
ActionElementMap* FindAction(ControllerMap* map, int actionId) {
    if (!map)
        return nullptr;
    const auto found = std::ranges::find(map->elements, actionId, &ActionElementMap::actionId);
    return found == map->elements.end() ? nullptr : &*found;
}

// The first binding on one of the devices, and the map that has it.
std::pair<ControllerMap*, ActionElementMap*> FindBinding(std::span<const ControllerType> devices, int actionId) {
    for (const ControllerType device : devices) {
        ControllerMap* map = KeyboardMouseInputMapper::MapOf(device);
        if (ActionElementMap* binding = FindAction(map, actionId))
            return {map, binding};
    }
    return {};
}

std::string ShownKey(int actionId) {
    const ActionElementMap* binding = FindBinding(keyboardAndMouse, actionId).second;
    if (!binding)
        return {};
    using Range = ActionElementMap::AxisRange;
    if (binding->element == "Left Mouse Button")
        return TextsManager::GetText("mouse_left_button"); // where there is less room it is "Click"
    // Half of an axis gets a sign, so the positive half of an axis named X reads "X +"; a full
    // range gets none.
    return MappedInputManager::NameOf(binding->element) + (binding->axisRange == Range::Full       ? ""
                                                           : binding->axisRange == Range::Positive ? " +"
                                                                                                   : " -");
}

std::string ShownButton(int actionId) {
    const ActionElementMap* binding = FindBinding(gamepad, actionId).second;
    return binding ? MappedInputManager::NameOfButton(binding->element, binding->axisRange) : std::string();
}

bool IsRebindable(int actionId) {
    return std::ranges::any_of(ActionsToRebind(), [actionId](const RebindableAction& action) {
        return std::ranges::count(action.ids, actionId) > 0;
    });
}

// With its other half he would still turn.
bool IsForTurning(ControllerType device, const ActionElementMap& pressed) {
    const ActionElementMap* turning = MappedInputManager::Instance()->GetGamepadButton(Action::Direction);
    return device == ControllerType::Gamepad && turning && turning->element == pressed.element;
}

// A full range overlaps both halves of its element, so it equals either; the positive and the
// negative half of one axis are different buttons.
bool IsSameButton(const ActionElementMap& a, const ActionElementMap& b) {
    using Range = ActionElementMap::AxisRange;
    return a.element == b.element &&
           (a.axisRange == b.axisRange || a.axisRange == Range::Full || b.axisRange == Range::Full);
}

} // namespace

void ControlMappingBindElement::Awake() {
    // Clicks that come before _clickableFrom are swallowed here, as the button itself stays
    // interactable.
    _button->onClick.Add(this, [this] {
        if (Engine::Time::Now() >= _clickableFrom)
            OnClick.Raise(this);
    });
}

void ControlMappingBindElement::Show(const std::string& buttonIdentifier) {
    // Has to be asked before the layout is switched off below. If the wait for a key ends at 10.0
    // s, clicks count again from 10.5 s; a plain refresh sets no such pause.
    if (_pressButtonLayout->IsActiveSelf())
        _clickableFrom = Engine::Time::Now() + 0.5;
    _actionButtonIdentifier->SetText(buttonIdentifier);
    _defaultLayout->SetActive(!buttonIdentifier.empty());
    _notAssignedLayout->SetActive(buttonIdentifier.empty());
    _pressButtonLayout->SetActive(false);
}

void ControlMappingBindElement::PressButtonLayout(const std::string& wayBack) {
    _wayBackLabel->SetText(Named(wayBack, TextsManager::GetText("game_cancel")));
    _defaultLayout->SetActive(false);
    _notAssignedLayout->SetActive(false);
    _pressButtonLayout->SetActive(true);
}

void ControlMappingBindElement::SetInteractable(bool value) {
    _button->SetInteractable(value);
}

void ControlMappingBindElement::Select() {
    _button->Select();
}

void ControlMappingActionRow::UpdateView(const std::string& caption, const std::string& key, const std::string& button,
                                         bool hasBackground, bool isGamepadReadonly) {
    _background->SetActive(hasBackground);
    _text->SetText(caption);
    _keyboardBindElement->Show(key);
    _gamepadBindElement->Show(button);
    _gamepadBindElement->SetInteractable(!isGamepadReadonly);
}

ControllerMap* KeyboardMouseInputMapper::MapOf(ControllerType type) {
    Engine::InputMapper* player = MappedInputManager::Instance()->Player();
    // Only the mouse has a layout of its own; keyboard and gamepad both use the default one.
    const int layout = type == ControllerType::Mouse ? MappedConstants::Layout::Mouse::Standalone
                                                     : MappedConstants::Layout::Mouse::Default;
    return player ? player->GetMap(type, MappedConstants::Category::Game, layout) : nullptr;
}

// Replaces whatever was awaited before. The devices are only a span, so the array behind them must
// outlive the polling; the constant arrays above do.
void KeyboardMouseInputMapper::StartPolling(Devices devices, std::vector<int> actionIds) {
    _devices = devices;
    _actionIds = std::move(actionIds);
    _isWaiting = true;
}

KeyboardMouseInputMapper::Result KeyboardMouseInputMapper::Poll() {
    if (IsIdle())
        return Result::None;
    // A pressed element with only half a range is taken for a stick that is pushed to one side.
    const bool isStickHeld = std::ranges::any_of(_devices, [](ControllerType device) {
        const auto pressed = Engine::InputMapper::FirstPressed(device);
        return pressed && pressed->axisRange != ActionElementMap::AxisRange::Full;
    });
    // The exchange yields the old value, so the first poll after StartPolling never takes a press,
    // and neither does the one in which the stick is let go. With a stick held in polls 1 and 2
    // and free in poll 3, all three return None, and poll 4 is the first to read a press.
    if (std::exchange(_isWaiting, _isWaiting && isStickHeld))
        return Result::None;
    // While a gamepad button is awaited, East has to remain a possible choice, so it cancels only
    // when a key is awaited.
    const bool awaitsButton = std::ranges::count(_devices, ControllerType::Gamepad) > 0;
    // Phones have no keys, and a finger is all that is left there.
    const bool isCanceled = !Engine::Input::Touches().empty() || Engine::Input::GetKeyDown(Engine::Key::Escape) ||
                            MappedInputManager::Instance()->GetButtonDown(Action::Menu) ||
                            (!awaitsButton && Engine::Input::GetButtonDown(Engine::GamepadButton::East));
    // Canceling wins over a press in the same frame, so Escape can't be bound. Otherwise the first
    // device with a usable press decides.
    for (const ControllerType device : _devices)
        if (const auto pressed = Engine::InputMapper::FirstPressed(device);
            pressed && !isCanceled && !IsForTurning(device, *pressed)) {
            Rebind(device, *pressed);
            return Result::Rebound;
        }
    return isCanceled ? Result::Canceled : Result::None;
}

// Swaps bindings: the row's old ones are removed, other actions on the pressed button get the old
// one, and the row's actions get the new one. If Dash is on Shift and Reload on R, pressing R for
// Dash puts Dash on R and Reload on Shift. The steps depend on their order, since each searches
// the maps that the one before has changed.
void KeyboardMouseInputMapper::Rebind(ControllerType device, const ActionElementMap& pressed) const {
    ControllerMap* target = MapOf(device);
    if (!target)
        return;
    const auto [shownMap, shown] = FindBinding(_devices, _actionIds.front());
    ControllerMap* const oldMap = shownMap;
    // Has to be a copy, taken before the loop below erases the element that the pointer refers to.
    const std::optional<ActionElementMap> old = shown ? std::optional(*shown) : std::nullopt;
    // Takes away just the first binding of each action. The pointer found lies in the map's own
    // vector, so subtracting its start gives the index to erase.
    for (const int id : _actionIds)
        if (const auto [map, binding] = FindBinding(_devices, id); map)
            map->elements.erase(map->elements.begin() + (binding - map->elements.data()));
    // The row shows a key before a button of the mouse.
    if (device == ControllerType::Mouse)
        for (const ControllerType other : _devices)
            if (ControllerMap* map = other == device ? nullptr : MapOf(other))
                std::erase_if(map->elements, [&](const ActionElementMap& binding) {
                    return std::ranges::count(_actionIds, binding.actionId) > 0;
                });
    // A second key for the same action stays, unless it is this one.
    std::erase_if(target->elements, [&](const ActionElementMap& other) {
        return IsSameButton(other, pressed) && std::ranges::count(_actionIds, other.actionId);
    });
    // Collected first and inserted later, because inserting into the vector would break the loop
    // that goes through it.
    std::vector<ActionElementMap> displaced;
    // If the row showed nothing, there is nothing to give in exchange, so other actions keep the
    // pressed button and share it with this one.
    if (old) {
        // What no row shows could not be brought back, such as turning with the stick.
        const auto isTaken = [&](const ActionElementMap& other) {
            // On a gamepad, actions without a row keep their binding next to the new one. On
            // keyboard and mouse they are moved like the others.
            return IsSameButton(other, pressed) && (device != ControllerType::Gamepad || IsRebindable(other.actionId));
        };
        // A row that shows another key keeps that one.
        for (const ActionElementMap& other : target->elements)
            if (isTaken(other) &&
                (!IsRebindable(other.actionId) || IsSameButton(*FindBinding(_devices, other.actionId).second, pressed)))
                displaced.push_back({other.actionId, old->element, old->axisRange, other.isNegative});
        // Comes after the loop, which still has to find these bindings, and before the new ones
        // are inserted, which would match as well. A rebindable action whose row shows another key
        // loses this binding without a replacement.
        std::erase_if(target->elements, isTaken);
    }
    // The old binding may belong to another device than the new one: if a mouse button replaces a
    // key, the displaced actions go to the keyboard's map. At the front, the binding becomes the
    // one that FindAction finds.
    for (const ActionElementMap& moved : displaced)
        oldMap->elements.insert(oldMap->elements.begin(), moved);
    // All actions of the row get the same button, so they can't drift apart.
    for (const int id : _actionIds)
        target->elements.insert(target->elements.begin(), {id, pressed.element, pressed.axisRange, false});
}

void ControlMappingScreenTab::MandatoryInit() {
    _discardButton->onClick.Add(this, &ControlMappingScreenTab::Discard);
    _restoreDefaultButton->onClick.Add(this, &ControlMappingScreenTab::OnRestoreDefaultButtonClick);
    _confirmButton->onClick.Add(this, &ControlMappingScreenTab::SaveAndClose);
    MappedInputManager::Instance()->connectedGamepadCountChange.Add(this, [this](int) {
        _inputMapper.StopPoling(); // for a button of one that may be gone
        UpdateScreenStatus();
    });
    MappedInputManager::Instance()->controlMappingChange.Add(this, [this] {
        // A refresh while a key is awaited would hide the prompt, though the mapper would still be
        // polling. While the tab is disabled it isn't needed, as Enable refreshes the rows.
        if (Enabled() && _inputMapper.IsIdle())
            UpdateScreenStatus();
    });
    for (std::size_t i = 0; i < ActionsToRebind().size(); ++i) {
        ControlMappingActionRow& row =
            Engine::Instantiate(*_standaloneActionRowTemplate, &_scrollRect->content->GetTransform());
        // The index is captured by value, since the handler runs long after the loop has ended.
        row.KeyboardBindElement()->OnClick.Add(this, [this, i](auto*) { OnRowBindClick(i, false); });
        row.GamepadBindElement()->OnClick.Add(this, [this, i](auto*) { OnRowBindClick(i, true); });
        _rows.push_back(&row);
    }
}

void ControlMappingScreenTab::Enable(const EnableSate& state) {
    UpdateScreenStatus();
    // A gamepad has no pointer, so something must be selected to start from.
    if (CustomInputField::IsGamepadUsed())
        _rows.front()->GamepadBindElement()->Select();
}

void ControlMappingScreenTab::Disable() {
    _inputMapper.StopPoling();
    // A mapping with an action left unassigned isn't carried on; the saved maps come back.
    if (!IsAllActionAssignment())
        Discard();
    OptionsEditorTab::Disable();
}

bool ControlMappingScreenTab::IsPressMeantForOthers() const {
    if (!UseOwnKeys())
        return true;
    // Just a mouse press has a place on the screen; keys and buttons go to the mapper.
    if (!Engine::InputMapper::FirstPressed(ControllerType::Mouse))
        return false;
    const std::vector<Engine::Graphic*> hits = Engine::EventSystem::RaycastAll(Engine::Input::MousePosition());
    // While a key is awaited the blocking panel is active, so a different first hit means that
    // something lies above it. A press that hits nothing counts as meant for the mapper.
    return !hits.empty() && !hits.front()->GetTransform().IsChildOf(_blockInputPanel->GetTransform());
}

// What he pressed the row with isn't yet what he chooses for it.
bool ControlMappingScreenTab::IsPressedTwice() const {
    using Engine::Input;
    // For a short time after the click, the inputs that may have made it are ignored, so a double
    // click on a row doesn't bind the left mouse button. Unscaled time keeps this working while
    // the game is paused.
    return !_inputMapper.IsIdle() && Engine::Time::UnscaledTime() < _rowPressTime + Engine::EventSystem::twiceTime &&
           (Input::GetButtonDown(Engine::GamepadButton::South) || Input::GetKeyDown(Engine::Key::Return) ||
            Input::GetKeyDown(Engine::Key::KeypadEnter) || Input::GetMouseButtonDown(0));
}

void ControlMappingScreenTab::UpdateTab() {
    // Has to come before the poll, or a click on a popup above would be bound to the action.
    if (!_inputMapper.IsIdle() && IsPressMeantForOthers()) {
        _inputMapper.StopPoling();
        UpdateScreenStatus();
    }
    const KeyboardMouseInputMapper::Result result =
        IsPressedTwice() ? KeyboardMouseInputMapper::Result::None : _inputMapper.Poll();
    // Stays set until the next update. The mapper is idle again a few lines below, but IsBusy
    // still has to be true for the rest of this frame.
    _hasJustPolled = result != KeyboardMouseInputMapper::Result::None;
    if (!_hasJustPolled)
        return;
    _inputMapper.StopPoling();
    // Adds to the flag, so a canceled attempt doesn't hide an earlier change.
    _isChanged |= result == KeyboardMouseInputMapper::Result::Rebound;
    UpdateScreenStatus();
}

// Without a gamepad its buttons are shown, but can't be changed.
void ControlMappingScreenTab::UpdateScreenStatus() {
    // Ends the prompt too: the panel goes here, and Show switches each row's waiting layout off.
    _blockInputPanel->SetActive(false);
    const bool isGamepadReadonly = !MappedInputManager::Instance()->IsGamepadConnected();
    for (std::size_t i = 0; i < _rows.size(); ++i) {
        const RebindableAction& action = ActionsToRebind()[i];
        // Only the first action stands for the row; Rebind keeps the others on the same button.
        const int id = action.ids.front();
        _rows[i]->UpdateView(CaptionOf(action), ShownKey(id), ShownButton(id), i % 2 == 0, isGamepadReadonly);
    }
}

void ControlMappingScreenTab::OnRowBindClick(std::size_t row, bool isGamepad) {
    // All rows share one mapper, so a second click must not redirect a wait that is under way.
    if (!_inputMapper.IsIdle())
        return;
    _rowPressTime = Engine::Time::UnscaledTime();
    const ControlMappingActionRow& clicked = *_rows[row];
    if (isGamepad) // whose other buttons can all be chosen
        clicked.GamepadBindElement()->PressButtonLayout(MappedInputManager::NameOfButton("Start"));
    else
        clicked.KeyboardBindElement()->PressButtonLayout(
            CustomInputField::IsGamepadUsed() ? MappedInputManager::NameOfButton("B") : "Esc");
    _blockInputPanel->SetActive(true);
    _inputMapper.StartPolling(isGamepad ? KeyboardMouseInputMapper::Devices(gamepad) : keyboardAndMouse,
                              ActionsToRebind()[row].ids);
}

void ControlMappingScreenTab::Discard() {
    MappedInputManager::Instance()->LoadSavedMaps();
    _isChanged = false;
    UpdateScreenStatus();
}

void ControlMappingScreenTab::OnRestoreDefaultButtonClick() {
    // Compares what the rows show rather than the maps themselves, so restoring defaults that were
    // already shown doesn't count as a change. A difference in a second, unshown binding isn't
    // noticed.
    const auto shown = [] {
        std::string all;
        for (const RebindableAction& action : ActionsToRebind())
            all += ShownKey(action.ids.front()) + "\n" + ShownButton(action.ids.front()) + "\n";
        return all;
    };
    // Must be read before the maps are replaced.
    const std::string before = shown();
    MappedInputManager::Instance()->RestoreDefaultMapping();
    _isChanged |= shown() != before;
    UpdateScreenStatus();
}

static std::vector<RebindableAction> ActionsOf(bool areOfGamepad) {
    // A copy, so the extra entry for turning doesn't get into the shared list and shift the rows.
    std::vector<RebindableAction> actions = ActionsToRebind();
    if (areOfGamepad) // a mouse always turns him
        actions.insert(actions.begin(), {{"control_mapping_action_turn"}, {Action::Direction}});
    return actions;
}

std::string ControlMappingScreenTab::NameActionsOf(std::string_view group) {
    constexpr std::pair<std::string_view, const char*> arrows[] = {
        {"D-Pad Up", "\u25B2 "}, {"D-Pad Down", "\u25BC "}, {"D-Pad Left", "\u25C0 "}, {"D-Pad Right", "\u25B6 "}};
    std::string words;
    for (const RebindableAction& action : ActionsOf(true)) {
        const ActionElementMap* binding = FindBinding(gamepad, action.ids.front()).second;
        // The space after the group keeps out names that merely begin alike: "D-Pad" takes "D-Pad
        // Up", and "A" doesn't take every name that starts with that letter.
        if (!binding || (binding->element != group && !binding->element.starts_with(std::string(group) + ' ')))
            continue;
        const auto arrow =
            std::ranges::find(arrows, binding->element, &std::pair<std::string_view, const char*>::first);
        const bool hasArrow = arrow != std::end(arrows);
        // Directions of the D-pad get a line each, led by their arrow; other actions are joined by
        // commas.
        words += (words.empty() ? ""
                  : hasArrow    ? "\n"
                                : ", ") +
                 (hasArrow ? arrow->second + CaptionOf(action) : CaptionOf(action));
    }
    return words;
}

std::pair<std::string, std::string> ControlMappingScreenTab::ListButtons(bool areOfGamepad) {
    std::vector<RebindableAction> actions = ActionsOf(areOfGamepad);
    // Removed before the split, so that the columns stay even.
    if (ClientManager::Instance()->IsPlayingOnlineMatch()) // invitations wait for its end
        std::erase_if(actions, [](const auto& action) { return action.ids.front() == Action::EnterExitVoice; });
    std::pair<std::string, std::string> columns;
    // With an odd number the first column is the longer one: of 15 actions, 0 to 7 go to the first
    // and 8 to 14 to the second.
    for (std::size_t i = 0; i < actions.size(); ++i) {
        const int id = actions[i].ids.front();
        (2 * i < actions.size() ? columns.first : columns.second) +=
            Named(CaptionOf(actions[i]), areOfGamepad ? ShownButton(id) : ShownKey(id)) + "\n";
    }
    return columns;
}

bool ControlMappingScreenTab::IsAllActionAssignment() {
    return std::ranges::all_of(ActionsToRebind(), [](const RebindableAction& action) {
        const int id = action.ids.front();
        // A key or mouse button is required in any case, a gamepad button only while a gamepad is
        // connected, as it couldn't be assigned otherwise.
        return FindBinding(keyboardAndMouse, id).second &&
               (FindBinding(gamepad, id).second || !MappedInputManager::Instance()->IsGamepadConnected());
    });
}

void ControlMappingScreenTab::Store() {
    MappedInputManager::Instance()->SavePlayerMaps();
    _isChanged = false;
}

void ControlMappingScreenTab::Save(const Engine::Action<>& then) {
    if (IsAllActionAssignment())
        return OptionsEditorTab::Save(then);
    // Returns at once; the answer comes later, so the handler holds its own copy of the action to
    // go on with. If the player cancels, nothing is stored and that action isn't run from here.
    Popups().ShowDialogMessage({.message = TextsManager::GetText("control_mapping_unassigned"),
                                .confirm = {{.label = TextsManager::GetText("game_confirm"),
                                             .onClick =
                                                 [=, this] {
                                                     Popups().HideDialogMessage();
                                                     OptionsEditorTab::Save(then);
                                                 }}},
                                .cancel = {{.label = TextsManager::GetText("game_cancel")}}});
}

} // namespace Game::UI
