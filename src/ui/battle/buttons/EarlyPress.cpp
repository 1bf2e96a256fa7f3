#include "ui/battle/buttons/EarlyPress.h"

#include "abilities/concrete/JumpAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game {

using Engine::Time, Vexnet::NetworkEnviroment;

void EarlyPress::Delay(PlayerActionInput& input, const Character& hero) {
    using Input = PlayerActionInput;
    const double now = Time::Now();
    const bool isInside = hero.InsideControllable();
    const bool isGettingOut = hero.CurrentControllable() && !isInside && _wasInside;
    _wasInside = isInside || isGettingOut;
    if (hero.CurrentControllable() && !isGettingOut) { // which listens itself
        _waitingButton = nullptr;
        constexpr double twice = 0.6; // seconds between two presses that mean one: to get in, not out again
        input.contextButton &= _lastButton != &Input::contextButton || now - _lastTime >= twice;
        return;
    }
    struct Press {
        Button button;
        AbilityParamsInputModifier Input::* aim;
        bool isTooEarly;
    };
    const auto restrictions = hero.input->CollectActionRestrictions();
    const bool isBusy = now < _busyUntil;
    const bool isChangingWeapon = hero.weapon->IsChangingWeapon() || now < _changingUntil;
    const bool areHandsFull = isBusy || isChangingWeapon || isGettingOut;
    const auto* leap = hero.dash ? dynamic_cast<const JumpAbility*>(hero.dash->Ability()) : nullptr;
    // For longer than abilities wait at a server.
    const bool isUnderway = isGettingOut || (leap && (leap->IsActive() || isBusy));
    const bool canEnter = hero.controllable && hero.controllable->sync.canEnter && !areHandsFull;
    const Press presses[] = {{&Input::dashButton, &Input::dashParamsInputModifier, restrictions.dash || areHandsFull},
                             {&Input::switchWeapon, nullptr, restrictions.weaponSwitch || areHandsFull},
                             {&Input::reloadWeapon, nullptr, restrictions.weaponReload || areHandsFull},
                             {&Input::crouchButton, nullptr, restrictions.crouch || isBusy || isGettingOut},
                             {&Input::contextButton, nullptr, restrictions.controllableEnter || !canEnter},
                             {&Input::firstAbilityButton, &Input::firstAbilityParamsInputModifier, isUnderway},
                             {&Input::secondAbilityButton, &Input::secondAbilityParamsInputModifier, isUnderway}};

    const double latency = NetworkEnviroment::IsClient() ? NetworkEnviroment::Info().Latency().Median() / 1e3 : 0;
    const double delay = NetworkEnviroment::IsClient() ? 0.15 + latency : 0;
    if (!isUnderway) // he knows that it comes when he stands again
        _patience -= Time::DeltaTime();
    if (_patience <= 0)
        _waitingButton = nullptr;
    if (now < _enteringUntil)
        input.contextButton = false; // or he would get out again
    for (const auto& [button, aim, isTooEarly] : presses) {
        if (input.*button) {
            if (isTooEarly && IsMeant(button, isChangingWeapon, latency)) {
                _waiting = input;
                _waitingButton = button;
                _patience = 0.5 + delay;
            }
            _lastButton = button;
            _lastTime = now;
            input.*button = !isTooEarly;
        } else if (_waitingButton == button && !isTooEarly) {
            input.*button = true;
            if (aim)
                input.*aim = _waiting.*aim;
            _waitingButton = nullptr;
        }
    }
    if (input.dashButton || (input.firstAbilityButton && !restrictions.firstAbility) ||
        (input.secondAbilityButton && !restrictions.secondAbility))
        _busyUntil = now + delay;
    if (input.switchWeapon)
        _changingUntil = now + delay;
    if (input.contextButton)
        _enteringUntil = now + delay;
}

// Whoever presses twice in a hurry means it once; the buttons of abilities see to that themselves. A weapon without
// shots is changed by itself: whoever wanted that, too, doesn't want it back.
bool EarlyPress::IsMeant(Button button, bool isChangingWeapon, double latency) const {
    constexpr double change = 1;                          // seconds
    const double hurry = std::min(0.3 + latency, change); // he hasn't seen yet what the first press did
    const double passed = _lastButton == button ? Time::Now() - _lastTime : change;
    if (button == &PlayerActionInput::switchWeapon && isChangingWeapon && passed >= change)
        return false;
    return passed >= hurry ||
           (button != &PlayerActionInput::switchWeapon && button != &PlayerActionInput::crouchButton);
}

} // namespace Game
