/*
 * Turns the input records of one frame into network data and into readable text, and answers what
 * a record contains. One Fields method serves for both writing and reading, so the order of its
 * calls is the format itself and must be the same on both sides. PlayerActionInput nests the aim
 * records in its own, and IsFireInput rests on IsEmpty.
 */
#include "characters/input/PlayerActionInput.h"

#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

#include <cmath>

namespace Game {

REFLECT(PlayerInput, Engine::NoBase, FIELD(speed), FIELD(strafe), FIELD(direction))
REFLECT(AbilityParamsInputModifier, Engine::NoBase, FIELD(isActive), FIELD(direction), FIELD(power))
REFLECT(PlayerActionInput, Engine::NoBase, FIELD(firstAbilityButton), FIELD(firstAbilityParamsInputModifier),
        FIELD(secondAbilityButton), FIELD(secondAbilityParamsInputModifier), FIELD(contextButton), FIELD(crouchButton),
        FIELD(dashButton), FIELD(dashParamsInputModifier), FIELD(switchWeapon), FIELD(reloadWeapon), FIELD(fireButton),
        FIELD(fireButtonRelease))

void PlayerInput::Fields(Vexnet::Wire& wire) {
    wire.Float(speed, 6, -1, 1);
    wire.Float(strafe, 6, -1, 1);
    wire.Float(direction, 6, 0, 360);
    // Only the reader goes on, so the sender's own record is not altered by being sent.
    if (wire.IsWriting())
        return;
    // Standing still does not survive the rounding.
    if (std::abs(speed) < 0.01f)
        speed = 0;
    if (std::abs(strafe) < 0.01f)
        strafe = 0;
}

std::string PlayerInput::ToString() const {
    return Engine::Format("speed: {0}, strafe: {1}, direction: {2}", speed, strafe, direction);
}

void AbilityParamsInputModifier::Fields(Vexnet::Wire& wire) {
    wire.Bool(isActive);
    // Without aim a single flag is sent, and the reader returns to the defaults, power 1 among
    // them, so nothing remains of an earlier aim.
    if (!isActive) {
        if (wire.IsReading())
            *this = {};
        return;
    }
    wire.Float(direction.x, 6, -1, 1);
    wire.Float(direction.y, 6, -1, 1);
    wire.Float(power, 6, 0, 1);
}

void PlayerActionInput::Fields(Vexnet::Wire& wire) {
    wire.Bool(firstAbilityButton);
    wire.Bool(secondAbilityButton);
    wire.Bool(contextButton);
    wire.Bool(crouchButton);
    wire.Bool(dashButton);
    wire.Bool(switchWeapon);
    wire.Bool(reloadWeapon);
    wire.Bool(fireButton);
    firstAbilityParamsInputModifier.Fields(wire);
    secondAbilityParamsInputModifier.Fields(wire);
    dashParamsInputModifier.Fields(wire);
}

// The aims do not count: a record with an active aim but no button is empty. A release of the fire
// button does count.
bool PlayerActionInput::IsEmpty() const {
    return !firstAbilityButton && !secondAbilityButton && !contextButton && !crouchButton && !dashButton &&
           !switchWeapon && !reloadWeapon && !fireButton && !fireButtonRelease;
}

// Fire together with a release in the same frame is not fire alone, since the release is still set
// in the copy.
bool PlayerActionInput::IsFireInput() const {
    PlayerActionInput others = *this;
    others.fireButton = false;
    return fireButton && others.IsEmpty();
}

std::string PlayerActionInput::ToString() const {
    std::string text;
    const auto add = [&](bool isPressed, std::string_view name) {
        if (isPressed)
            (text += name) += ' ';
    };
    add(firstAbilityButton, "firstAbilityButton");
    add(secondAbilityButton, "secondAbilityButton");
    add(contextButton, "contextButton");
    add(crouchButton, "crouchButton");
    add(dashButton, "dashButton");
    add(switchWeapon, "switchWeapon");
    add(reloadWeapon, "reloadWeapon");
    add(fireButton, "fireButton");
    add(fireButtonRelease, "fireButtonRelease");
    return text;
}

} // namespace Game
