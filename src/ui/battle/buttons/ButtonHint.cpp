#include "ui/battle/buttons/ButtonHint.h"

#include "characters/input/MappedInputManager.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"

namespace Game::UI {

REFLECT(ButtonHint, Engine::Component, FIELD(_hintAction), FIELD(_keyboardText), FIELD(_uiText), FIELD(_gamepadIcon),
        FIELD(_canvasGroup))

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

void ButtonHint::Awake() {
    MappedInputManager& keys = *MappedInputManager::Instance();
    if (!keys.IsMouseConnected()) {
        Engine::Destroy(&GetSceneObject());
        return;
    }
    keys.controlMappingChange.Add(this, &ButtonHint::UpdateView);
    keys.currentControllerChange.Add(this, [this](Engine::ControllerType, const std::string&) { UpdateView(); });
    TextsManager::onLanguageUpdate().Add(this, &ButtonHint::UpdateView);
    LocalSettings::OnChanged().Add(this, &ButtonHint::UpdateOpacity);
    UpdateView();
    UpdateOpacity();
}

void ButtonHint::UpdateOpacity() {
    _canvasGroup->alpha = LocalSettings::Instance().ButtonHintsOpacity();
}

Engine::Sprite* ButtonHint::GamepadPicture() const {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const int action = HintActionExt::ToActionId(_hintAction);
    if (keys.ControllerType != Engine::ControllerType::Gamepad || action < 0)
        return nullptr;
    const GamepadSpriteCollection* glyphs = GamepadSpriteCollection::Of(keys.ControllerName);
    return glyphs ? glyphs->TryGetGlyph(keys.GetGamepadElementIdentifierId(action)) : nullptr;
}

void ButtonHint::UpdateView() {
    Engine::Sprite* picture = GamepadPicture();
    _gamepadIcon->SetSprite(picture);
    _gamepadIcon->GetSceneObject().SetActive(picture != nullptr);
    _keyboardText->SetActive(!picture);
    _uiText->SetText(GetTipText());
}

void ButtonHint::ChangeHintAction(HintAction action) {
    _hintAction = action;
    UpdateView();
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
        return keys.GetGamepadButtonIdentifier(action);
    std::string key = keys.GetButtonIdentifier(action);
    if (key == "Left Control")
        return "Ctrl";
    if (key == "Left Shift")
        return "Shift";
    return key == "Left Mouse Button" ? TextsManager::GetText("input_left_mouse_button") : key;
}

} // namespace Game::UI
