/*
 * Keeps button presses that come a moment too early and plays them back when the hero is able to
 * act. Delay rewrites one frame's input in place: it works out what occupies the hero, takes out
 * presses that can't be carried out yet, and stores them with their aim and a limited patience. If
 * nothing else happens in that frame, it puts one stored press back. Short timers stand in for
 * what a client has started but can't see confirmed yet. It expects one call per frame, since
 * patience shrinks by the frame's time.
 */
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
    // The controllable is still set though he is no longer inside. Because _wasInside stays true
    // meanwhile, this differs from getting in, where he hasn't been inside yet.
    const bool isGettingOut = hero.CurrentControllable() && !isInside && _wasInside;
    _wasInside = isInside || isGettingOut;
    if (hero.CurrentControllable() && !isGettingOut) { // which listens itself
        _waiting.clear();
        constexpr double twice = 0.6; // seconds between two presses that mean one: to get in, not out again
        // Only a repeat of the last button pressed on foot is swallowed: pressed at 10.0, it is
        // ignored at 10.4 and works at 10.7.
        for (const Button button : {&Input::contextButton, &Input::firstAbilityButton, &Input::secondAbilityButton})
            input.*button &= _lastButton != button || now - _lastTime >= twice;
        return;
    }
    struct Press {
        Button button;
        AbilityParamsInputModifier Input::* aim;
        bool isTooEarly;
    };
    const auto restrictions = hero.input->CollectActionRestrictions();
    const double latency = NetworkEnviroment::IsClient() ? NetworkEnviroment::Info().Latency().Median() / 1e3 : 0;
    // With a latency of 80 ms this is 0.33 s. Anywhere but on a client it is zero, and the timers
    // set below have run out as soon as they are set.
    const double delay = NetworkEnviroment::IsClient() ? 0.25 + latency : 0;
    const auto isReady = [&hero](Button button) { // but for his hands
        const auto* place = button == &Input::firstAbilityButton ? hero.firstAbility : hero.secondAbility;
        const AbstractAbility* ability = place ? place->Ability() : nullptr;
        // Only a count of exactly zero rules an ability out; a negative one passes.
        return ability && !ability->IsActive() && !ability->syncData.useCooldown.hasCooldown &&
               ability->syncData.currentCount != 0 && ability->HasEnoughUltimateProgress();
    };
    const double patience = 0.7 + delay; // which outlasts any throw
    // Those after it see that they have their turn.
    const auto renewPatience = [&] {
        for (Waiting& press : _waiting)
            press.patience = patience;
    };
    // An ability that was pressed before has its turn first.
    if (_comingAbility && !isReady(_comingAbility)) {
        // No longer being ready shows that the ability has begun. It now occupies the hands for a
        // while, and the presses behind it get their full patience back.
        _comingAbility = nullptr;
        _busyUntil = now + delay;
        renewPatience();
    } else if (now >= _comingUntil) {
        // It never began in the time allowed, so it stops holding up the others.
        _comingAbility = nullptr;
    }
    const bool isComing = _comingAbility;
    const bool isBusy = now < _busyUntil;
    const bool isChangingWeapon = hero.weapon->IsChangingWeapon() || now < _changingUntil;
    const bool areHandsFull = isBusy || isChangingWeapon || isGettingOut || isComing;
    const auto* leap = hero.dash ? dynamic_cast<const JumpAbility*>(hero.dash->Ability()) : nullptr;
    // For longer than abilities wait at a server.
    const bool isUnderway = isGettingOut || (leap && (leap->IsActive() || isBusy));
    const bool canEnter = hero.controllable && hero.controllable->sync.canEnter && !areHandsFull;
    // Each row pairs a button with its aim, if it has one, and the reasons to hold it back.
    // Crouching doesn't wait for a change of weapon, and an ability waits only for a way out, a
    // leap or the other ability.
    const Press presses[] = {{&Input::dashButton, &Input::dashParamsInputModifier, restrictions.dash || areHandsFull},
                             {&Input::switchWeapon, nullptr, restrictions.weaponSwitch || areHandsFull},
                             {&Input::reloadWeapon, nullptr, restrictions.weaponReload || areHandsFull},
                             {&Input::crouchButton, nullptr, restrictions.crouch || isBusy || isGettingOut},
                             {&Input::contextButton, nullptr, restrictions.controllableEnter || !canEnter},
                             {&Input::firstAbilityButton, &Input::firstAbilityParamsInputModifier,
                              isUnderway || _comingAbility == &Input::secondAbilityButton},
                             {&Input::secondAbilityButton, &Input::secondAbilityParamsInputModifier,
                              isUnderway || _comingAbility == &Input::firstAbilityButton}};

    if (!isUnderway && !isComing) // he knows that it comes when he stands again
        for (Waiting& press : _waiting)
            press.patience -= Time::DeltaTime();
    std::erase_if(_waiting, [](const Waiting& press) { return press.patience <= 0; });
    if (now < _enteringUntil)
        input.contextButton = false; // or he would get out again
    bool isDoingSomething = false;
    for (const auto& [button, aim, isTooEarly] : presses) {
        if (!(input.*button))
            continue;
        // IsMeant compares with the previous press, so it must be asked before _lastButton and
        // _lastTime are overwritten below.
        const bool isMeant = !isTooEarly || IsMeant(button, isChangingWeapon, latency);
        // A newer press replaces the waiting one, so a button waits at most once and with its
        // latest aim.
        if (isMeant)
            std::erase_if(_waiting, [&](const Waiting& press) { return press.button == button; });
        if (isMeant && isTooEarly)
            _waiting.push_back({button, aim ? input.*aim : AbilityParamsInputModifier(), patience});
        _lastButton = button;
        _lastTime = now;
        input.*button = !isTooEarly;
        isDoingSomething |= !isTooEarly;
    }
    // The oldest press that is possible now, which may overtake an older one that is still
    // blocked. The inner search can't fail, as only buttons from the table are ever stored.
    const auto next = std::ranges::find_if(_waiting, [&](const Waiting& waiting) {
        return !std::ranges::find(presses, waiting.button, &Press::button)->isTooEarly;
    });
    // One press per frame, and none beside a fresh one, so that two actions don't start together.
    if (!isDoingSomething && !isComing && next != _waiting.end()) {
        input.*next->button = true;
        if (const auto aim = std::ranges::find(presses, next->button, &Press::button)->aim)
            input.*aim = next->aim;
        _waiting.erase(next);
        renewPatience();
    }
    for (const Button button : {&Input::firstAbilityButton, &Input::secondAbilityButton})
        if (input.*button && isReady(button) && (restrictions.weaponSwitch || areHandsFull)) {
            // The ability was let through while the hands are full, so it counts as coming and the
            // presses after it wait. Played back presses are included, as this runs after them.
            _comingAbility = button;
            _comingUntil = now + patience;
        }
    // Too early presses are cleared by now, so a dash that is still set does go out. An ability
    // under a restriction doesn't make him busy.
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
    // At 80 ms this is 0.38 s. The upper limit makes sure that a press of a different button,
    // which counts as a full second, is never called hurried.
    const double hurry = std::min(0.3 + latency, change); // he hasn't seen yet what the first press did
    const double passed = _lastButton == button ? Time::Now() - _lastTime : change;
    // At that latency, a second switch during a change counts after 0.5 s, but not after 0.2 s,
    // which is hurried, nor after 1.5 s.
    if (button == &PlayerActionInput::switchWeapon && isChangingWeapon && passed >= change)
        return false;
    return passed >= hurry ||
           (button != &PlayerActionInput::switchWeapon && button != &PlayerActionInput::crouchButton);
}

} // namespace Game
