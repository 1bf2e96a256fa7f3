#pragma once

#include "core/settings/UILayoutData.h"
#include "engine/object/Ref.h"
#include "ui/battle/GameScreenComponent.h"

#include <optional>

namespace Game {
class AbstractAbility;
class Controllable;
struct PlayerActionInput;
} // namespace Game

namespace Game::UI {
class AbilityButton;
class ActionButton;
class ContextButton;
class ControllableAbilityButton;
class ControllableSteerButton;
class CrouchButton;
class CustomCanvasGroup;
class FireButton;
class ReloadButton;
class SwitchWeaponButton;
} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// Holds the buttons of the battle. It decides whether they are there at all, and which ability each has.
class ActionButtonsComponent : public GameScreenComponent {
    REFLECTED(ActionButtonsComponent)

public:
    AbilityButton& SingleAbilityButton() const { return *_singleAbilityButton; }
    AbilityButton& FirstAbilityButton() const { return *_firstAbilityButton; }
    AbilityButton& SecondAbilityButton() const { return *_secondAbilityButton; }
    UI::ContextButton& ContextButton() const { return *_contextButton; }
    UI::CrouchButton& CrouchButton() const { return *_crouchButton; }
    AbilityButton& DashButton() const { return *_dashButton; }
    UI::SwitchWeaponButton& SwitchWeaponButton() const { return *_switchButton; }
    UI::ReloadButton& ReloadButton() const { return *_reloadButton; }
    UI::ControllableAbilityButton& ControllableAbilityButton() const { return *_controllableAbilityButton; }
    ControllableSteerButton& ControllableSteerButtonLeft() const { return *_controllableSteerButtonLeft; }
    ControllableSteerButton& ControllableSteerButtonRight() const { return *_controllableSteerButtonRight; }
    UI::ContextButton& ControllableExitButton() const { return *_controllableExitButton; }
    UI::FireButton& FireButton() const { return *_fireButton; }
    const std::vector<ActionButton*>& Buttons() const { return _buttons; }

    // By two buttons, -1 to 1; none while the camera's stick steers.
    std::optional<int> Steering() const;
    // What the player pressed since the last time.
    PlayerActionInput PollActionInput() const;

    void Init() override;
    void OnScreenEnable(Character* target) override;
    void OnScreenDisable() override;
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    struct Placed {
        ActionButton* button;
        UILayoutDataV2::UILayoutElement UILayoutDataV2::* place;
    };

    static bool HasButtons(const Character* target);
    std::vector<Placed> PlacedButtons() const;
    // Where the player wants them, or as the template has them.
    void PlaceButtons();
    void PlaceControllableAbility(const Controllable* controllable);
    const UILayoutDataV2& Layout() const;
    void BindAbilities(const Character& target);

    AbilityButton* _singleAbilityButton = nullptr; // for who has one ability only
    AbilityButton* _firstAbilityButton = nullptr;
    AbilityButton* _secondAbilityButton = nullptr;
    UI::ContextButton* _contextButton = nullptr;
    UI::CrouchButton* _crouchButton = nullptr;
    CustomCanvasGroup* _crouchKey = nullptr; // is seen in its place
    AbilityButton* _dashButton = nullptr;
    UI::SwitchWeaponButton* _switchButton = nullptr;
    UI::ReloadButton* _reloadButton = nullptr;
    UI::ControllableAbilityButton* _controllableAbilityButton = nullptr;
    ControllableSteerButton* _controllableSteerButtonLeft = nullptr;
    ControllableSteerButton* _controllableSteerButtonRight = nullptr;
    UI::ContextButton* _controllableExitButton = nullptr;
    UI::FireButton* _fireButton = nullptr;

    std::vector<ActionButton*> _buttons; // in the order above
    UILayoutDataV2 _templateLayout;
    Engine::Vector2 _placedOn; // a screen of this size
};

} // namespace Game::UI::GameScreenComponents
