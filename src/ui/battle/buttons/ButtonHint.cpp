#include "ui/battle/buttons/ButtonHint.h"

#include "characters/input/MappedInputManager.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ButtonHint, Engine::Component, FIELD(_hintAction), FIELD(_uiText))

int HintActionExt::ToActionId(HintAction action) {
    namespace Action = MappedConstants::Action;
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
    default:
        return -1;
    }
}

namespace {

// As it is written on the gamepad.
std::string ShortNameOf(const std::string& element) {
    static constexpr std::pair<std::string_view, std::string_view> names[] = {
        {"Left Shoulder", "LB"}, {"Right Shoulder", "RB"}, {"Left Trigger", "LT"},   {"Right Trigger", "RT"},
        {"D-Pad Up", "\u2191"},  {"D-Pad Down", "\u2193"}, {"D-Pad Left", "\u2190"}, {"D-Pad Right", "\u2192"}};
    const auto found = std::ranges::find(names, element, &std::pair<std::string_view, std::string_view>::first);
    return found == std::end(names) ? element : std::string(found->second);
}

} // namespace

void ButtonHint::Awake() {
    MappedInputManager& keys = *MappedInputManager::Instance();
    if (!keys.IsMouseConnected()) {
        Engine::Destroy(&GetSceneObject());
        return;
    }
    keys.controlMappingChange.Add(this, &ButtonHint::ShowText);
    keys.currentControllerChange.Add(this, &ButtonHint::OnCurrentControllerChange);
    TextsManager::onLanguageUpdate().Add(this, &ButtonHint::ShowText);
    ShowText();
}

void ButtonHint::ShowText() {
    _uiText->SetText(GetTipText());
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
    if (_hintAction >= HintAction::ActionWheel1)
        return Engine::Format("F{0}", static_cast<int>(_hintAction) - static_cast<int>(HintAction::ActionWheel1) + 1);
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const int action = HintActionExt::ToActionId(_hintAction);
    if (keys.ControllerType == Engine::ControllerType::Gamepad)
        return ShortNameOf(keys.GetGamepadButtonIdentifier(action));
    std::string key = keys.GetButtonIdentifier(action);
    if (key == "Left Control")
        return "Ctrl";
    if (key == "Left Shift")
        return "Shift";
    return key == "Left Mouse Button" ? TextsManager::GetText("input_left_mouse_button") : key;
}

} // namespace Game::UI
