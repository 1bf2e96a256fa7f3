/*
 * Implements three poses that work as controllables: an emotion that input interrupts, lying
 * injured, and helping someone who lies injured. Input calls mostly just store a wish or a
 * direction, which later updates act on. The injured and the helping controllable refer to each
 * other: one finds its healer through the link, the other its patient.
 */
#include "characters/controllable/PoseControllables.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/MovementLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "core/frame/RoutinesHelper.h"
#include "core/util/AngleUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

namespace Game {

using Engine::Quaternion;
using Vexnet::NetworkEnviroment;

REFLECT(EmotionControllable, Controllable)
REFLECT(InjuredCharacterControllable, Controllable, FIELD(_healingConrollable), FIELD(TURN_SPEED_MUL))
REFLECT(HelpingCharacterContollable, Controllable, FIELD(_injuredConrollable))

bool EmotionControllable::IsInputBlocked() const {
    // For a moment after the start input is ignored, so a button or stick still held from before
    // doesn't end the emotion at once.
    return NetworkEnviroment::Now() - _enterStartedTime < GameTime::Seconds(INPUT_BLOCK_TIME);
}

bool EmotionControllable::IsListening() const {
    return NetworkEnviroment::IsHost() && _isInside && !IsInputBlocked();
}

void EmotionControllable::ApplyActionInput(const PlayerActionInput& input) {
    const bool isPressed = input.contextButton || input.crouchButton || input.dashButton || input.reloadWeapon ||
                           input.switchWeapon || input.firstAbilityButton || input.secondAbilityButton;
    // The |= keeps a short press until it is acted on, even if the next input arrives without it.
    _shouldInterrupt |= isPressed && IsListening();
}

void EmotionControllable::ApplyInput(const PlayerInput& input) {
    if (IsListening())
        _shouldInterrupt |= input.speed != 0 || input.strafe != 0;
}

void EmotionControllable::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    Controllable::OnEnterStarted(character, entrance);
    if (!NetworkEnviroment::IsHost())
        return;
    _isInside = true;
    _shouldInterrupt = false;
    _enterStartedTime = NetworkEnviroment::Now();
}

void EmotionControllable::OnExitStarted() {
    if (!NetworkEnviroment::IsHost())
        return;
    _isInside = _shouldInterrupt = false;
    // Together with _isInside this returns the emotion to its unused state for the next start.
    _enterStartedTime = {};
}

Character* InjuredCharacterControllable::Healer() const {
    return _healingConrollable ? _healingConrollable->Character() : nullptr;
}

float InjuredCharacterControllable::ReviveMul() const {
    const Game::Character* healer = Healer();
    // Three cases: the healer's own multiplier, 1 for a healer without modificators, and 0 without
    // a healer, which stops the revival from advancing.
    return healer && healer->modificators ? healer->modificators->reviveSpeedMul : healer ? 1.0f : 0.0f;
}

void InjuredCharacterControllable::ApplyInput(const PlayerInput& input) {
    // Only stored here; the body turns towards it in OnFixedUpdateEvent().
    if (NetworkEnviroment::IsHost())
        _direction = Utils::AngleUtils::Normalize360(input.direction);
}

bool InjuredCharacterControllable::ShouldExit() const {
    return HasSomeoneInside() && !Character()->Health()->IsInjured;
}

void InjuredCharacterControllable::OnFixedUpdateEvent() {
    Controllable::OnFixedUpdateEvent();
    if (!HasSomeoneInside()) {
        Engine::Log::Error("InjuredCharacterControllable.OnFixedUpdateEvent _character==null");
        return;
    }
    // While being healed he neither turns nor moves the controllable along.
    if (IsHealing())
        return;
    Engine::Transform& body = Character()->GetTransform();
    // The controllable follows the body, not the other way round.
    GetTransform().SetPosition(body.Position());
    // A share of the remaining angle, so the turn slows down near its end: with 0.2 and 90 degrees
    // to go, the first step turns 18 and the next 14.4.
    const float share = Engine::Time::FixedDeltaTime() * TURN_SPEED_MUL * Character()->movement->sync.turnSpeed;
    body.SetRotation(Quaternion::Slerp(body.Rotation(), Quaternion::Euler(0, _direction, 0), share));
}

bool HelpingCharacterContollable::HostInjured() const {
    const Game::Character* host = _injuredConrollable ? _injuredConrollable->Character() : nullptr;
    return host && host->Health() && host->Health()->IsInjured;
}

// Needs a character on both sides, so HostInjured() and an occupied controllable have to be
// checked first. At exactly 2.5 he is already out of reach.
bool HelpingCharacterContollable::IsInReach() const {
    constexpr float reach = 2.5f;
    return Engine::Vector3::Distance(Character()->WorldPosition(), _injuredConrollable->Character()->WorldPosition()) <
           reach;
}

bool HelpingCharacterContollable::CanEnter(const Game::Character* character) const {
    // The order matters: HostInjured() makes sure that there is a patient before his team is read.
    return Controllable::CanEnter(character) && HostInjured() &&
           _injuredConrollable->Character()->Team() == character->Team();
}

void HelpingCharacterContollable::ApplyActionInput(const PlayerActionInput& input) {
    _shouldExit |= input.contextButton;
}

void HelpingCharacterContollable::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    Controllable::OnEnterStarted(character, entrance);
    // Without this a press left from the last time would count against the new helper.
    _shouldExit = false;
}

} // namespace Game
