/*
 * Manages the battle buttons as one set and turns presses into a PlayerActionInput. Init has to
 * run first: it fills the list that the other methods walk through and records the template's
 * layout before anything is moved. Enabling the screen places the buttons, and each late update
 * places them again if the size has changed, hands out restrictions and abilities, and then lets
 * each button refresh itself. Polling is separate and reads the buttons as the last update left
 * them, falling back on keys.
 */
#include "ui/battle/buttons/ActionButtonsComponent.h"

#include "abilities/AbstractAbility.h"
#include "battle/tutorial/TutorialLogic.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/RemoteControllable.h"
#include "core/settings/LocalSettings.h"
#include "engine/ui/RectTransform.h"
#include "ui/battle/ScreenInput.h"
#include "ui/battle/buttons/AbilityButton.h"
#include "ui/battle/buttons/ActionButtonKinds.h"
#include "ui/battle/buttons/DraggableActivationPointer.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/ScalableButton.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(ActionButtonsComponent, GameScreenComponent, FIELD(_singleAbilityButton), FIELD(_firstAbilityButton),
        FIELD(_secondAbilityButton), FIELD(_contextButton), FIELD(_crouchButton), FIELD(_crouchKey), FIELD(_dashButton),
        FIELD(_switchButton), FIELD(_reloadButton), FIELD(_controllableAbilityButton),
        FIELD(_controllableSteerButtonLeft), FIELD(_controllableSteerButtonRight), FIELD(_controllableExitButton),
        FIELD(_fireButton))

void ActionButtonsComponent::Init() {
    _buttons = {_singleAbilityButton,
                _firstAbilityButton,
                _secondAbilityButton,
                _contextButton,
                _crouchButton,
                _dashButton,
                _switchButton,
                _reloadButton,
                _controllableAbilityButton,
                _controllableSteerButtonLeft,
                _controllableSteerButtonRight,
                _controllableExitButton,
                _fireButton};
    for (ActionButton* button : _buttons)
        button->Init();
    // Reads the positions while they are still those of the template; after PlaceButtons they
    // could be the player's. Two entries share contextButton, so the later one, the exit button,
    // is what stays recorded.
    for (const Placed& placed : PlacedButtons())
        _templateLayout.*placed.place = UILayoutDataV2::UILayoutElement(placed.button->RectTransform());
    // Has to follow the loop, since it is given the finished template.
    LocalSettings::Instance().TakeOverOldUiLayout(_templateLayout);
}

// Pairs each button with its member of the layout, so that recording and placing use the same
// table. The two steering buttons are missing because they share one position of their own. A new
// button that players can move needs an entry here.
std::vector<ActionButtonsComponent::Placed> ActionButtonsComponent::PlacedButtons() const {
    using Layout = UILayoutDataV2;
    return {{_singleAbilityButton, &Layout::singleAbilityButton},
            {_firstAbilityButton, &Layout::firstAbilityButton},
            {_secondAbilityButton, &Layout::secondeAbilityButton},
            {_contextButton, &Layout::contextButton},
            {_controllableExitButton, &Layout::contextButton}, // in its place
            {_crouchButton, &Layout::crounchButton},
            {_dashButton, &Layout::dashButton},
            {_switchButton, &Layout::switchWeaponButton},
            {_reloadButton, &Layout::reloadButton},
            {_fireButton, &Layout::fireButton},
            {_controllableAbilityButton, &Layout::controllableAbilityButton}};
}

// All or nothing: a custom layout replaces the template for every button, not one by one.
const UILayoutDataV2& ActionButtonsComponent::Layout() const {
    const UILayoutDataV2& chosen = LocalSettings::Instance().UiLayoutDataV2();
    return chosen.isCustom ? chosen : _templateLayout;
}

void ActionButtonsComponent::PlaceButtons() {
    // Remembered so that LateUpdateComponent can tell when the size has changed.
    _placedOn = GetComponent<Engine::RectTransform>()->Size();
    for (const Placed& placed : PlacedButtons()) {
        const UILayoutDataV2::UILayoutElement& place = Layout().*placed.place;
        Engine::RectTransform& button = placed.button->RectTransform();
        button.GetTransform().SetLocalScale(place.Scale());
        button.SetAnchoredPosition(Layout().PositionOf(button, place.position));
    }
    if (LocalSettings::Instance().IsSpectator) { // below them stand the cards of those whom he can follow
        // Added to the position that the loop above has just set, so repeated calls don't push the
        // buttons higher and higher.
        constexpr Engine::Vector2 height = {0, 50};
        for (Engine::RectTransform* button : {&_fireButton->RectTransform(), &_switchButton->RectTransform()})
            button->SetAnchoredPosition(button->AnchoredPosition() + height);
    }
    // Those for steering are moved together.
    const LocalSettings& settings = LocalSettings::Instance();
    // Only a negative x counts as a chosen position. Otherwise the pair stays where it is.
    if (settings.AlternativeCarControlsPosition().x >= 0) // nobody has put them anywhere
        return;
    Engine::RectTransform& left = _controllableSteerButtonLeft->RectTransform();
    Engine::RectTransform& right = _controllableSteerButtonRight->RectTransform();
    // Half the way from left to right, which keeps their distance when the pair moves. With left
    // at 100 and right at 300 it is 100; around a middle of -400 they land at -500 and -300. The
    // distance is still 200, so placing them again changes nothing.
    const Engine::Vector2 apart = (right.AnchoredPosition() - left.AnchoredPosition()) / 2;
    const Engine::Vector2 middle =
        settings.UiLayoutDataV2().PositionOf(left, settings.AlternativeCarControlsPosition(), apart);
    left.SetAnchoredPosition(middle - apart);
    right.SetAnchoredPosition(middle + apart);
}

// What is steered from afar fires from where the ability was that sent it out.
void ActionButtonsComponent::PlaceControllableAbility(const Controllable* controllable) {
    // Runs on each late update with a controllable, because PlaceButtons knows only the button's
    // ordinary place and the kind of controllable can change. Only the position moves; the scale
    // stays as PlaceButtons set it.
    const UILayoutDataV2& layout = Layout();
    const bool isRemote = dynamic_cast<const RemoteControllable*>(controllable);
    Engine::RectTransform& button = _controllableAbilityButton->RectTransform();
    button.SetAnchoredPosition(
        layout.PositionOf(button, (isRemote ? layout.singleAbilityButton : layout.controllableAbilityButton).position));
}

// Placing comes first and reads the settings anew, so a layout changed while the screen was off
// takes effect.
void ActionButtonsComponent::OnScreenEnable(Character*) {
    PlaceButtons();
    for (ActionButton* button : _buttons)
        button->OnScreenEnable();
}

void ActionButtonsComponent::OnScreenDisable() {
    for (ActionButton* button : _buttons)
        button->OnScreenDisable();
}

std::optional<int> ActionButtonsComponent::Steering() const {
    // The left button speaks for both, since they are shown by the same rule. An empty result
    // means that there are no steering buttons, while 0 means that they are there but don't turn.
    if (!_controllableSteerButtonLeft->Enabled())
        return {};
    using State = Engine::Selectable::SelectionState;
    const auto stateOf = [](const ActionButton& button) {
        return button.GetSceneObject().GetComponentInChildren<ScalableButton>()->CurrentState();
    };
    // Also by the thumb that has slid over from the other one.
    const auto isHeld = [&](ActionButton& button, ActionButton& other) {
        // A thumb that went down on the left and slid to the right leaves the left one Pressed and
        // the right one Highlighted. The right one then counts as held, provided that the left no
        // longer reports a press itself.
        return button.IsPressed() ||
               (!other.IsPressed() && stateOf(other) == State::Pressed && stateOf(button) == State::Highlighted);
    };
    // The truth values are subtracted as numbers: right alone gives 1, left alone -1, and both or
    // neither 0.
    return isHeld(*_controllableSteerButtonRight, *_controllableSteerButtonLeft) -
           isHeld(*_controllableSteerButtonLeft, *_controllableSteerButtonRight);
}

namespace {

// A key counts also while its button isn't there: what becomes of the press is decided where the match is (PressQueue).
// Only whoever is taught does nothing but what he sees, and what has no buttons then.
bool IsKeyPressed(int action) {
    namespace Action = MappedConstants::Action;
    // The only keys that work during the tutorial without their button. Outside it the list has no
    // effect.
    constexpr int always[] = {Action::Crouch, Action::SwitchWeapon, Action::ReloadWeapon, Action::Dash};
    return ScreenInput::IsPressed(action) && (!TutorialLogic::Current() || std::ranges::count(always, action) > 0);
}

} // namespace

PlayerActionInput ActionButtonsComponent::PollActionInput() const {
    // Passed instead of an action when its key must not trigger anything.
    constexpr int none = -1;
    // Each of them is asked, since a press is told only once.
    const auto isPressed = [](int action, auto*... buttons) {
        // The single | on numbers asks every button. With || the first press would end the search,
        // and one on a later button would stay behind for the next poll.
        const bool isTold = (static_cast<int>(buttons->IsPressed()) | ...) != 0;
        // The key is looked up only if none of the given buttons is enabled.
        return isTold || (action != none && !(buttons->Enabled() || ...) && IsKeyPressed(action));
    };
    // Which needs its button, since it is used when that is let go.
    const auto isAimed = [](const AbilityButton* button) {
        return button->Ability && button->Ability->HasDraggableActivation();
    };
    // Where it was aimed, if its button was dragged.
    const auto aimOf = [](const AbilityButton& button) {
        const ActionButton::DragData& drag = button.LastDragData();
        // The drag on the screen becomes a direction in the world, of which only x and z are kept.
        // Without an active drag the modifier keeps its defaults.
        const Engine::Vector3 way = DraggableButtonUtils::ConvertButtonToWorldDirection(drag.direction);
        return drag.isActive ? AbilityParamsInputModifier{true, {way.x, way.z}, drag.power}
                             : AbilityParamsInputModifier();
    };
    namespace Action = MappedConstants::Action;
    PlayerActionInput input;
    // Three buttons lead to the same input, as a controllable's action is sent as the first
    // ability. If either ability button needs aiming, the key is ruled out for all three.
    input.firstAbilityButton =
        isPressed(isAimed(_singleAbilityButton) || isAimed(_firstAbilityButton) ? none : Action::FirstAbility,
                  _singleAbilityButton, _firstAbilityButton, _controllableAbilityButton);
    input.secondAbilityButton =
        isPressed(isAimed(_secondAbilityButton) ? none : Action::SecondAbility, _secondAbilityButton);
    input.contextButton = isPressed(Action::ContextAction, _contextButton, _controllableExitButton);
    input.crouchButton = isPressed(Action::Crouch, _crouchButton);
    input.dashButton = isPressed(isAimed(_dashButton) ? none : Action::Dash, _dashButton);
    input.switchWeapon = isPressed(Action::SwitchWeapon, _switchButton);
    input.reloadWeapon = isPressed(Action::ReloadWeapon, _reloadButton);
    // No key is consulted for firing here, only the button's own press and release.
    input.fireButton = _fireButton->IsPressed();
    input.fireButtonRelease = _fireButton->IsReleased();
    // BindAbilities fills either the single button or the numbered ones, so the single one's
    // pointer tells whose drag to read. The aim is read only when there was a press.
    if (input.firstAbilityButton)
        input.firstAbilityParamsInputModifier =
            aimOf(_singleAbilityButton->Ability ? *_singleAbilityButton : *_firstAbilityButton);
    if (input.secondAbilityButton)
        input.secondAbilityParamsInputModifier = aimOf(*_secondAbilityButton);
    if (input.dashButton)
        input.dashParamsInputModifier = aimOf(*_dashButton);
    return input;
}

bool ActionButtonsComponent::HasButtons(const Character* target) {
    const BattleManager& battle = *BattleManager::Instance();
    // The test for a missing target has to come before those that use it. Apart from the local
    // character, only a spectator's target gets buttons.
    if (!battle.IsGameStarted || !target || target->Health()->IsDead ||
        (target != battle.LocalCharacter() && !LocalSettings::Instance().IsSpectator))
        return false;
    const Controllable* controllable = target->CurrentControllable();
    // In a controllable the buttons stay if it allows the character's abilities. If it doesn't,
    // they stay only for someone who is inside it and only without the HideActionButtonsHud
    // property.
    return !controllable || controllable->AllowCharacterAbilitiesUsage() ||
           (target->InsideControllable() && !controllable->HasProperty(Controllable::Property::HideActionButtonsHud));
}

void ActionButtonsComponent::LateUpdateComponent(Character* target, bool immediately) {
    if (GetComponent<Engine::RectTransform>()->Size() != _placedOn) // the window has another size
        PlaceButtons();
    // Covers a missing target too, so everything after this block may use it unchecked.
    if (!HasButtons(target)) {
        for (ActionButton* button : _buttons)
            button->SetActive(false, true);
        // The key isn't one of _buttons, so the loop above doesn't reach it.
        _crouchKey->Hide(Fade::None);
        return;
    }
    // Restrictions are handed out before HandleState below, because the buttons read
    // IsActionRestricted when they work out their look.
    const auto restrictions = target->input->CollectActionRestrictions();
    // The casts give the braced list a single element type; two different pointer types wouldn't
    // compile.
    for (ActionButton* button :
         {static_cast<ActionButton*>(_controllableAbilityButton), static_cast<ActionButton*>(_contextButton)})
        button->IsActionRestricted = restrictions.contextAction;
    _fireButton->IsActionRestricted = restrictions.manualFire;
    _dashButton->IsActionRestricted = restrictions.dash;
    _switchButton->IsActionRestricted = restrictions.weaponSwitch;
    _reloadButton->IsActionRestricted = restrictions.weaponReload;
    _crouchButton->IsActionRestricted = restrictions.crouch;
    BindAbilities(*target);
    const Controllable* controllable = target->CurrentControllable();
    if (controllable)
        PlaceControllableAbility(controllable);
    // On foot the key is always there outside the tutorial. In a controllable it appears only if
    // crouching is possible there.
    _crouchKey->SetShown(!TutorialLogic::Current() &&
                         (!controllable || controllable->IsActionAvailable(Controllable::ActionName::Crouch)));
    // Comes last, when restrictions, abilities and places are those of this update.
    for (ActionButton* button : _buttons)
        button->HandleState(*target);
}

void ActionButtonsComponent::BindAbilities(const Character& target) {
    const auto abilityOf = [](const CharacterLogic::AbilityLogic* slot) {
        // A character may lack a slot, which then counts as having no ability.
        return slot ? slot->Ability() : nullptr;
    };
    AbstractAbility* first = abilityOf(target.firstAbility);
    AbstractAbility* second = abilityOf(target.secondAbility);
    // Each ! turns a pointer into a truth value, so this holds if exactly one of them is set. Two
    // abilities go to the numbered buttons; with none, all three are left empty.
    const bool isSingle = !first != !second;
    // With only a second ability, first is null, so the single button takes the second and both
    // numbered buttons are cleared. Clearing matters because an old pointer would outlive a change
    // of character.
    _singleAbilityButton->Ability = isSingle ? (first ? first : second) : nullptr;
    _firstAbilityButton->Ability = isSingle ? nullptr : first;
    _secondAbilityButton->Ability = isSingle ? nullptr : second;
    // During the tutorial the dash button has no ability even if the character can dash.
    _dashButton->Ability = target.dash && !TutorialLogic::Current() ? target.dash->Ability() : nullptr;
}

} // namespace Game::UI::GameScreenComponents
