/*
 * Tells the player which key or gamepad button triggers an action in battle. A hint that finds a
 * mouse on waking hands itself to the shared controller, which from then on drives it along two
 * separate paths: what it displays, a text or a picture, and whether it is visible at all. Changes
 * of key mapping, controller or language refresh the first; changes of settings, client state,
 * mode or controller refresh the second. Both paths read the current state afresh on each call, so
 * a refresh can be repeated without harm.
 */
#include "ui/battle/buttons/ButtonHint.h"

#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/World.h"
#include "session/ClientManager.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Game::UI {

REFLECT(ButtonHint, Engine::Component, FIELD(_hintAction), FIELD(_mode), FIELD(_keyboardText), FIELD(_uiText),
        FIELD(_gamepadIcon), FIELD(_canvasGroup))

int HintActionExt::ToActionId(HintAction action) {
    namespace Action = MappedConstants::Action;
    // The answer for TakeLoot follows the controller in use at the moment of the call, so ask
    // again after a controller change and don't keep the number.
    switch (action) {
    case HintAction::MoveForward:
        return Action::MoveForward;
    case HintAction::MoveBackward:
        return Action::MoveBackward;
    case HintAction::StrafeLeft:
        return Action::StrafeLeft;
    case HintAction::StrafeRight:
        return Action::StrafeRight;
    case HintAction::FirstAbility:
        return Action::FirstAbility;
    case HintAction::SecondAbility:
        return Action::SecondAbility;
    case HintAction::SingleAbility:
        return Action::SingleAbility;
    case HintAction::ContextAction:
        return Action::ContextAction;
    case HintAction::Crouch:
        return Action::Crouch;
    case HintAction::Dash:
        return Action::Dash;
    case HintAction::ReloadWeapon:
        return Action::ReloadWeapon;
    case HintAction::SwitchWeapon:
        return Action::SwitchWeapon;
    case HintAction::ControllableAbility:
        return Action::ControllableAbility;
    case HintAction::EmotionWheel:
        return Action::SendEmoji;
    case HintAction::FireButton:
        return Action::FireWeapon;
    case HintAction::MuteMicrophone:
        return Action::Mute;
    case HintAction::ShowTeamVoice:
        return Action::EnterExitVoice;
    case HintAction::Close:
        return Action::Close;
    case HintAction::Left:
        return Action::Left;
    case HintAction::Right:
        return Action::Right;
    case HintAction::TakeLoot: // on a gamepad the player may have put the use of things on what closes a box
        return MappedInputManager::Instance()->ControllerType == Engine::ControllerType::Gamepad
                   ? Action::Select
                   : Action::ContextAction;
    // None, Home and the ActionWheel values end here, as they have no mapped action. GetTipText
    // deals with them before it asks, so there a -1 counts as an error.
    default:
        return -1;
    }
}

namespace {

// There is little room beside the next button's hint.
std::string ShortNameOf(std::string key) {
    constexpr std::array mouse{"Right Mouse Button", "Middle Mouse Button", "Mouse Button 4", "Mouse Button 5"};
    // The list begins at button two, hence the offset: "Right Mouse Button" has index 0 and
    // becomes 2, "Mouse Button 5" has index 3 and becomes 5.
    if (const auto button = std::ranges::find(mouse, key); button != mouse.end())
        return TextsManager::GetTextFormat("mouse_button_number", button - mouse.begin() + 2);
    // Five characters are "Left" and the space, so "Left Shift" becomes "Shift". Keys on the right
    // keep their side and can still be told apart.
    if (key == "Left Shift" || key == "Left Ctrl" || key == "Left Alt")
        key.erase(0, 5);
    return MappedInputManager::NameOf(key);
}

} // namespace

void ButtonHint::Awake() {
    // Without a mouse the whole scene object goes, and the controller never learns of this hint.
    if (MappedInputManager::Instance()->IsMouseConnected())
        ButtonHintController::Instance().Add(*this);
    else
        Engine::Destroy(&GetSceneObject());
}

// None without a key for it, as by gamepad for what only a mouse needs.
void ButtonHint::ShowText() {
    // This may be the name of a gamepad's button as well, since GetTipText looks at the
    // controller. ShowSprite relies on that when it has no picture.
    const std::string key = GetTipText();
    _gamepadIcon->SetObjectActive(false);
    _keyboardText->SetActive(!key.empty());
    _uiText->SetText(key);
}

void ButtonHint::ShowSprite(const GamepadSpriteCollection* collection) {
    const int action = HintActionExt::ToActionId(_hintAction);
    // A missing collection, an action without an id and a missing glyph all end in null and so in
    // the text: Home reads "Esc" on a gamepad too.
    Engine::Sprite* picture = collection && action >= 0 ? collection->GlyphFor(action) : nullptr;
    if (!picture)
        return ShowText();
    _gamepadIcon->SetSprite(picture);
    _gamepadIcon->SetObjectActive(true);
    _keyboardText->SetActive(false);
}

void ButtonHint::Show(TipElementMode mode, float opacity) {
    // A hint marked Both passes in any mode, the others need an exact match. The controller starts
    // with Default, so a Tutorial hint stays away until ChangeMode brings that mode.
    SetObjectActive(_mode == TipElementMode::Both || _mode == mode);
    _canvasGroup->alpha = opacity;
}

void ButtonHint::Hide() {
    SetObjectActive(false);
}

void ButtonHint::ChangeHintAction(HintAction action) {
    _hintAction = action;
    ShowText();
}

std::string ButtonHint::GetTipText() const {
    if (_hintAction == HintAction::None)
        return {};
    if (_hintAction == HintAction::Home)
        return "Esc";
    // The wheel's values run without gaps from 100, so ActionWheel3 gives 102 - 100 + 1 and reads
    // "F3". A new action numbered above 100 would be caught here too.
    if (_hintAction >= HintAction::ActionWheel1)
        return Engine::Format("F{0}", static_cast<int>(_hintAction) - static_cast<int>(HintAction::ActionWheel1) + 1);
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const int action = HintActionExt::ToActionId(_hintAction);
    if (action < 0) {
        Engine::Log::Error("Found empty action for ActionAbility tip");
        return {};
    }
    if (keys.ControllerType == Engine::ControllerType::Gamepad)
        return keys.NameOfButtonFor(action);
    // With a mouse in the other hand "Left" would be its button. The keys that walk do the same.
    namespace Action = MappedConstants::Action;
    return ShortNameOf(keys.GetButtonIdentifier(action == Action::Left    ? Action::StrafeLeft
                                                : action == Action::Right ? Action::StrafeRight
                                                                          : action));
}

ButtonHintController& ButtonHintController::Instance() {
    static constinit const Engine::WorldLocal<ButtonHintController> instance;
    return *instance;
}

void ButtonHintController::Init() {
    // The old value comes back from the exchange, so only the first call gets past this line.
    // Without it each added hint would subscribe the handlers once more.
    if (std::exchange(_isInitialized, true))
        return;
    MappedInputManager& keys = *MappedInputManager::Instance();
    keys.controlMappingChange.Add([this] { UpdateHints(); });
    // Another controller concerns both paths: it has other names or pictures, and a change to or
    // from touch decides whether hints are there.
    keys.currentControllerChange.Add([this](Engine::ControllerType, const std::string&) {
        UpdateHints();
        UpdateShownStatus();
    });
    TextsManager::onLanguageUpdate().Add([this] { UpdateHints(); });
    LocalSettings::OnChanged().Add([this] { UpdateShownStatus(); });
    ClientManager::Instance()->OnStateChanged.Add([this] { UpdateShownStatus(); });
}

void ButtonHintController::Add(ButtonHint& hint) {
    Init();
    // A Ref to a hint that was destroyed tests as empty. The update loops skip such entries, and
    // here they are swept out so that the list doesn't grow with every hint that ever lived.
    std::erase_if(_hints, [](const Engine::Ref<ButtonHint>& known) { return !known; });
    _hints.emplace_back(&hint);
    // The newcomer has missed all earlier events, so it is brought up to date by hand.
    UpdateControllerTypeStatus(hint);
    UpdateShownStatus(hint);
}

void ButtonHintController::ChangeMode(ButtonHint::TipElementMode mode) {
    _currentMode = mode;
    UpdateShownStatus();
}

void ButtonHintController::UpdateShownStatus() {
    for (const Engine::Ref<ButtonHint>& hint : _hints)
        if (hint)
            UpdateShownStatus(*hint);
}

void ButtonHintController::UpdateHints() {
    for (const Engine::Ref<ButtonHint>& hint : _hints)
        if (hint)
            UpdateControllerTypeStatus(*hint);
}

void ButtonHintController::UpdateShownStatus(ButtonHint& hint) const {
    const LocalSettings& settings = LocalSettings::Instance();
    // All three must hold: a match is being played, the player takes part in it, and he doesn't
    // use touch. The opacity is read here as well, which is why a change of settings comes this
    // way.
    if (ClientManager::Instance()->State() == ClientManager::ClientState::Playing && !settings.IsSpectator &&
        !MappedInputManager::Instance()->IsTouchUsed())
        hint.Show(_currentMode, settings.ButtonHintsOpacity());
    else
        hint.Hide();
}

void ButtonHintController::UpdateControllerTypeStatus(ButtonHint& hint) {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    if (keys.ControllerType == Engine::ControllerType::Gamepad)
        hint.ShowSprite(GamepadSpriteCollection::Of(keys.ControllerName));
    else
        hint.ShowText();
}

} // namespace Game::UI
