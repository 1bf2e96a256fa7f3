/*
 * Puts together the tutorial's tips from localized texts and the names of the controls now in use.
 * Create settles once between touch and the rest; the collection for keys and gamepad then asks
 * for the controller type anew with each tip, so a change between those two shows in the next
 * text. Names come through ButtonOf, which takes the gamepad's button or goes on to KeyOf, and
 * Join strings several of them together. The MappedInputManager instance has to exist before any
 * of this is asked.
 */
#include "battle/tutorial/TutorialTips.h"

#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "core/text/TextsManager.h"

#include <utility>

namespace Game {

namespace {

namespace Action = MappedConstants::Action;

// Puts a comma only once something is there: {"W", "A"} gives "W, A", and empty names at the front
// leave no comma behind.
std::string Join(std::initializer_list<std::string> names) {
    std::string joined;
    for (const std::string& name : names)
        joined += (joined.empty() ? "" : ", ") + name;
    return joined;
}

class MobileTutorialTipTextCollection : public ITutorialTipTextCollection {
public:
    std::string GetMoveTipText() const override { return TextsManager::GetText("tutorial_controltip1"); }
    std::string GetDirectionTipText() const override { return TextsManager::GetText("tutorial_controltip1_1"); }
    std::string GetRunToAttackText() const override { return TextsManager::GetText("tutorial_controltip2"); }
    // The button by itself says enough.
    std::string GetEnterCarText() const override { return {}; }
    std::string GetDriveCarText() const override { return {}; }
    std::string GetExitCarText() const override { return TextsManager::GetText("tutorial_controltip5"); }
    std::string GetThrowGrenadeText() const override { return TextsManager::GetText("tutorial_controltip6"); }
    std::string GetEnterMachineGunText() const override { return {}; }
    std::string GetFireMachineGunText() const override { return TextsManager::GetText("tutorial_controltip8"); }
};

// Names the keys or gamepad buttons that the player has to press.
class StandaloneTutorialTipTextCollection : public ITutorialTipTextCollection {
public:
    explicit StandaloneTutorialTipTextCollection(const MappedInputManager& input) : _input(input) {}

    // Where walking forward isn't on the stick, the four bindings are listed instead, on a gamepad
    // too.
    std::string GetMoveTipText() const override {
        return TextsManager::GetTextFormat("tutorial_controltip1_standalone",
                                           WalksWithStick() ? TextsManager::GetText("input_gamepad_left_stick")
                                                            : ButtonsToMove());
    }
    // Asks for the gamepad alone, not WalksWithStick: binding forward to another button changes
    // nothing in how the player turns.
    std::string GetDirectionTipText() const override {
        return TextsManager::GetTextFormat(
            "tutorial_controltip1_1_standalone",
            TextsManager::GetText(IsOnGamepad() ? "input_gamepad_right_stick" : "input_mouse"));
    }
    // The order counts: the text gets crouch, switch weapon, reload and dash as its first to
    // fourth value.
    std::string GetRunToAttackText() const override {
        return TextsManager::GetTextFormat("tutorial_controltip2_standalone", ButtonOf(Action::Crouch),
                                           ButtonOf(Action::SwitchWeapon), ButtonOf(Action::ReloadWeapon),
                                           ButtonOf(Action::Dash));
    }
    // Getting in, getting out and manning the machine gun share ContextAction, so those three tips
    // name the same button.
    std::string GetEnterCarText() const override {
        return WithButton("tutorial_tip_car_enter_standalone", Action::ContextAction);
    }
    std::string GetDriveCarText() const override {
        // What drives and what steers, each by itself: in one list they read as if each did both.
        return TextsManager::GetTextFormat(
            "tutorial_tip_car_drive_standalone",
            WalksWithStick() ? TextsManager::GetText("input_gamepad_left_stick")
                             : Join({ButtonOf(Action::MoveForward), ButtonOf(Action::MoveBackward)}),
            TextsManager::GetText(IsOnGamepad() ? "input_gamepad_right_stick" : "input_mouse"));
    }
    std::string GetExitCarText() const override {
        return WithButton("tutorial_controltip5_standalone", Action::ContextAction);
    }
    std::string GetThrowGrenadeText() const override {
        return TextsManager::GetTextFormat("tutorial_controltip6_standalone", ButtonOf(Action::FirstAbility),
                                           ButtonOf(Action::SecondAbility));
    }
    std::string GetEnterMachineGunText() const override {
        return WithButton("tutorial_tip_coyota_weapon_standalone", Action::ContextAction);
    }
    std::string GetFireMachineGunText() const override {
        return WithButton("tutorial_controltip8_standalone", Action::ControllableAbility);
    }

private:
    bool IsOnGamepad() const { return _input.ControllerType == Engine::ControllerType::Gamepad; }

    std::string WithButton(const char* format, int action) const {
        return TextsManager::GetTextFormat(format, ButtonOf(action));
    }

    // Not owned: the manager must outlive this collection.
    const MappedInputManager& _input;
};

} // namespace

std::unique_ptr<ITutorialTipTextCollection> ITutorialTipTextCollection::Create() {
    const MappedInputManager& input = *MappedInputManager::Instance();
    // Touch is asked first, so the controller type has no say in the choice while touch is in use.
    if (input.IsTouchUsed())
        return std::make_unique<MobileTutorialTipTextCollection>();
    return std::make_unique<StandaloneTutorialTipTextCollection>(input);
}

std::string KeyOf(int actionId) {
    // The raw identifier is compared, before NameOf turns it into a name to show; only the left
    // mouse button has a text of its own here.
    const std::string key = MappedInputManager::Instance()->GetButtonIdentifier(actionId);
    // In a sentence it isn't just "Click".
    return key == "Left Mouse Button" ? TextsManager::GetText("mouse_left_button") : MappedInputManager::NameOf(key);
}

bool WalksWithStick() {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    // Forward stands for all four directions: with it on "Left Stick Y" this is true wherever
    // strafing is bound.
    return keys.ControllerType == Engine::ControllerType::Gamepad &&
           keys.GetGamepadButtonIdentifier(Action::MoveForward) == "Left Stick Y";
}

std::string ButtonOf(int actionId) {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    return keys.ControllerType == Engine::ControllerType::Gamepad ? keys.NameOfButtonFor(actionId) : KeyOf(actionId);
}

std::string ButtonsToMove() {
    // On a keyboard with the usual bindings this gives "W, A, S, D"; each name is looked up by
    // itself, so a rebound key shows up in its place.
    return Join({ButtonOf(Action::MoveForward), ButtonOf(Action::StrafeLeft), ButtonOf(Action::MoveBackward),
                 ButtonOf(Action::StrafeRight)});
}

} // namespace Game
