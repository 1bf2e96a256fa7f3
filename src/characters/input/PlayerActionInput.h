#pragma once

#include "characters/input/PlayerInput.h"

namespace Game {

// The buttons pressed in one frame.
struct PlayerActionInput : Vexnet::WireRecord<PlayerActionInput> {
    REFLECTED_RECORD(PlayerActionInput)

    void Fields(Vexnet::Wire& wire);
    std::string ToString() const;

    bool IsEmpty() const;
    // The fire button alone is held.
    bool IsFireInput() const;

    bool firstAbilityButton = false;
    AbilityParamsInputModifier firstAbilityParamsInputModifier;
    bool secondAbilityButton = false;
    AbilityParamsInputModifier secondAbilityParamsInputModifier;
    bool contextButton = false;
    bool crouchButton = false;
    bool dashButton = false;
    AbilityParamsInputModifier dashParamsInputModifier;
    bool switchWeapon = false;
    bool reloadWeapon = false;
    bool fireButton = false;
    bool fireButtonRelease = false; // stays on the device
};

} // namespace Game
