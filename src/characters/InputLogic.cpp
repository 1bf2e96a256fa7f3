/*
 * Turns sticks, steering and recorded input into where a character faces and moves, and says which
 * actions it may take now. ModifyInput shapes the input, ApplyInput puts it to use on the
 * character or its seat, and AnimatorMoveEvent turns the body after it. They share _direction, the
 * wanted yaw in degrees, which may run ahead of the body's own yaw. Presses go another way,
 * through ApplyActionInput into a queue made in OnStart, so OnStart has to run before any press or
 * revival. A recorded sequence may either replace the live input or be written from it.
 */
#include "characters/InputLogic.h"

#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/CharacterInputSequence.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/input/PressQueue.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/BattleSettings.h"
#include "core/util/AngleUtils.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Game::CharacterLogic {

using Utils::AngleUtils;
using Vexnet::NetworkEnviroment;

REFLECT(InputLogic, AbstractLogic, FIELD(_directionSpeed), FIELD(_turnIntensity), FIELD(_turnDamp))

InputLogic::InputLogic() = default;
// Destroying the owned PressQueue needs its full type, which is included here.
InputLogic::~InputLogic() = default;

void InputLogic::OnStart(int&) {
    _presses = std::make_unique<PressQueue>(*_c);
    ResetDirection();
}

// Nothing from before the death may carry over: neither the old direction, nor a freeze whose
// owner may not release it, nor waiting presses.
void InputLogic::OnRevive() {
    ResetDirection();
    _rotationFreezes = 0;
    _presses->Clear();
}

void InputLogic::ResetDirection() {
    if (_c)
        _direction = _c->GetTransform().Rotation().Yaw();
}

// A count and not a flag, so that several freezes may overlap: with 2, releasing one leaves the
// rotation frozen. A negative count is reported and becomes 0, or a later freeze would merely
// bring it back to 0.
void InputLogic::SetRotationFreezes(int value) {
    if (value < 0)
        Engine::Log::Error("Trying to set {0} to wrong value: {1}", "_rotationFreezes", value);
    _rotationFreezes = std::max(0, value);
}

bool InputLogic::IsReplaying() const {
    return _c->NetworkIdentity()->recordStatus == Vexnet::RecordStatus::Play;
}

void InputLogic::ModifyInput(PlayerInput& modified, const StickState* cameraStick, const StickState* movementStick,
                             float turnDirection, std::optional<int> steering) {
    if (IsReplaying())
        return;
    const Controllable* seat = _c->CurrentControllable();
    // In a seat the stick works by degrees: pushed halfway, it gives half the speed and strafe.
    if (seat && movementStick && movementStick->isPressed) {
        modified.speed *= movementStick->distanceNormalized;
        modified.strafe *= movementStick->distanceNormalized;
    }
    const CharacterSpawnData& spawnData = _c->battleLogic->spawnData;
    // With overrideInputSequence set, the sequence is being recorded instead, and the live input
    // counts.
    const bool hasSequence = spawnData.inputSequence && !spawnData.overrideInputSequence;
    if (hasSequence)
        modified = spawnData.inputSequence->GetInput(GameTime::Milliseconds(spawnData.inputDelayMs));

    const bool isStickPressed = cameraStick && cameraStick->isPressed;
    // An empty slot or an idle ability doesn't hold the camera; an active one has to permit
    // turning.
    const auto letsCameraTurn = [](const AbilityLogic* slot) {
        const AbstractAbility* ability = slot ? slot->Ability() : nullptr;
        return !ability || !ability->IsActive() || ability->CanTurnCameraWhileActive();
    };
    const bool canTurn = letsCameraTurn(_c->firstAbility) && letsCameraTurn(_c->secondAbility);
    float turn = 0;
    if (canTurn && Engine::Time::TimeScale() >= 0.95f) {
        if (isStickPressed) {
            // The turn comes from how far the stick moved since the last call, so a stick held
            // still doesn't turn further.
            const Engine::Vector2 delta = cameraStick->offset - _prevCameraStickDelta;
            // Vertical movement adds to the turn, but counts for no more than the horizontal. A
            // drag of (4, 3) gives 5, (3, 4) gives about 4.24, and a purely vertical one gives 0.
            // The sign is that of the horizontal part.
            const float x2 = delta.x * delta.x, y2 = delta.y * delta.y;
            turn = _directionSpeed * std::copysign(std::sqrt(x2 + std::min(x2, y2)), delta.x) *
                   BattleSettings::Instance().CameraStickSensetivity();
        }
        turn += turnDirection;
    }
    // Kept up to date even while turning is barred, or the whole drag from that time would come as
    // one jump afterwards. A release resets it, so the next press is measured from the centre.
    _prevCameraStickDelta = isStickPressed ? cameraStick->offset : Engine::Vector2();

    // A recording brings its own direction. Otherwise the first case that fits wins: the weapon of
    // a seat, a held direction, steering, and last the free turn. Steering is reversed while the
    // seat rolls backwards, as with a car's wheels.
    if (!hasSequence) {
        if (seat && seat->CanUseWeapon() && _c->InsideControllable()) {
            // The angle is relative to the seat, so the aim turns along with it: a seat at 350 and
            // an angle of 30 give 20. A turn that would leave the weapon's range is dropped whole
            // and the last angle stays.
            const float wanted = AngleUtils::Normalize360(turn + DirectionInControllable);
            if (wanted >= seat->WeaponAimRangeStart() && wanted <= seat->WeaponAimRangeFinish())
                DirectionInControllable = wanted;
            modified.direction =
                AngleUtils::Normalize360(seat->GetTransform().Rotation().Yaw() + DirectionInControllable);
        } else if (_rotationFreezes > 0 || !canTurn)
            modified.direction = _direction;
        else if (steering)
            modified.direction = Steer(modified.speed == 0 ? 0 : IsDrivenBack(modified.speed) ? -*steering : *steering);
        else
            modified.direction = AngleUtils::Normalize360(turn + _direction);
    }
    // A client takes the direction at once, so that the next call adds its turn to this one.
    // Elsewhere it changes when the input is applied.
    if (NetworkEnviroment::IsClient())
        _direction = modified.direction;
}

bool InputLogic::IsDrivenBack(float speed) {
    constexpr float pause = 0.1f; // seconds; not every frame brings a step
    const Engine::Transform& seat = _c->GetTransform();
    // The step since the last call, measured along the seat's forward axis: negative is backwards,
    // and sliding sideways counts as nothing.
    const float rolled = Engine::Vector3::Dot(seat.Position() - _drivenFrom, seat.Forward());
    // Real movement goes before the stick: a seat still rolling back while the player pushes
    // forward is steered as driven back. The stick decides once no step has been seen for the
    // pause.
    if (std::abs(rolled) > 0.001f) {
        _isDrivenBack = rolled < 0;
        _rolledAt = NetworkEnviroment::Now();
    } else if (HasPassed(_rolledAt, pause)) {
        _isDrivenBack = speed < 0;
    }
    _drivenFrom = seat.Position();
    return _isDrivenBack;
}

// Moves the wanted direction ahead of the seat's yaw and smooths the way there. _directionVelocity
// carries the smoothing from call to call.
float InputLogic::Steer(int steering) {
    namespace Mathf = Engine::Mathf;
    const BattleSettings& config = BattleSettings::Instance();
    const float passed = Engine::Time::DeltaTime(), yaw = _c->GetTransform().Rotation().Yaw();
    const float turned =
        Mathf::DeltaAngle(yaw, _direction + static_cast<float>(steering) * passed * config.controllableTurnSpeed);
    // Limits the lead over the seat, so that it can't be steered far past what it has followed.
    // With a yaw of 90, a wanted 102 and a limit of 10, the aim is 100.
    const float most = config.controllableDirectionMaxDelta;
    return AngleUtils::Normalize360(Mathf::SmoothDampAngle(_direction, yaw + std::clamp(turned, -most, most),
                                                           _directionVelocity, config.controllableDirectionSmoothTime,
                                                           config.controllableDirectionMaxSpeed, passed));
}

void InputLogic::ApplyInput(const PlayerInput& applied) {
    // The previous input stays in place here, and nothing is recorded.
    if (IsReplaying() || _c->Health()->IsDead || (_c->fallLogic && _c->fallLogic->BlockInput()))
        return;
    // Whoever can't move can't turn either: the input is emptied, but the direction has to be put
    // back, or he would face the default one.
    if (HasRestriction(BuffData::Restrictions::Move)) {
        input = {};
        input.direction = _direction;
    } else {
        input = applied;
        _direction = applied.direction;
    }
    if (Controllable* seat = _c->InsideControllable())
        seat->ApplyInput(input);
    if (const Controllable* seat = _c->CurrentControllable(); seat && seat->CanUseWeapon()) {
        // Just the yaw is replaced; the pitch and roll of the view stay as they were.
        Engine::Vector3 angles = seat->PointOfView()->Rotation().EulerAngles();
        angles.y = _direction;
        seat->PointOfView()->SetRotation(Engine::Quaternion::Euler(angles.x, angles.y, angles.z));
    }
    const CharacterSpawnData& spawnData = _c->battleLogic->spawnData;
    // What was asked for is recorded, not what a restriction made of it.
    if (spawnData.inputSequence && spawnData.overrideInputSequence)
        spawnData.inputSequence->Add(applied);
}

void InputLogic::ApplyActionInput(const PlayerActionInput& actionInput) {
    const CharacterSpawnData& spawnData = _c->battleLogic->spawnData;
    if (spawnData.inputSequence && !spawnData.overrideInputSequence) {
        // Everything that the recording has for the time since the last call.
        PlayerActionInput recorded;
        // One call may cover several recorded presses. The loop ends when no more are due or the
        // queue doesn't take one.
        while (spawnData.inputSequence->GetActionInput(_lastActionInputSequenceTiming, recorded,
                                                       GameTime::Milliseconds(spawnData.inputDelayMs)) &&
               _presses->Replay(recorded)) {
        }
        return;
    }
    // A sequence that gets here is being recorded. The press is then handled like any other.
    if (spawnData.inputSequence)
        spawnData.inputSequence->Add(actionInput);
    _presses->Hear(actionInput);
}

bool InputLogic::HasRestriction(int restriction) const {
    return _c->buffLogic && _c->buffLogic->HasRestriciton(restriction);
}

// True means that the ability may not be used now, either by its own rule or because the weapon
// has to be used first.
bool InputLogic::CheckBaseAbilityRestrictions(const AbstractAbility& ability) const {
    return !ability.CanUse(*_c) || _c->weapon->MustUseWeapon();
}

// In the result true means forbidden. Each flag gathers its reasons from buffs, abilities, weapon
// and seat; death or a blocking fall forbids everything at once.
InputLogic::ActionRestrictions InputLogic::CollectActionRestrictions() const {
    if (_c->Health()->IsDead || (_c->fallLogic && _c->fallLogic->BlockActionInput()))
        return ActionRestrictions::TotalRestrictions();
    const AbstractAbility* first = _c->firstAbility ? _c->firstAbility->Ability() : nullptr;
    const AbstractAbility* second = _c->secondAbility ? _c->secondAbility->Ability() : nullptr;
    const AbstractAbility* dash = _c->dash ? _c->dash->Ability() : nullptr;
    const auto isForbidden = [this](int restriction) {
        return HasRestriction(restriction);
    };
    // Whoever is only hidden, or has drawn his sidearm, has hands and feet free.
    const auto anyBusy = [&](auto&& test) {
        return std::ranges::any_of(std::array{first, second}, [&](const AbstractAbility* ability) {
            return ability && ability->IsActive() && ability->syncData.isActive && test(*ability);
        });
    };
    using Restriction = BuffData::Restrictions;
    using Property = AbstractAbility::Property;

    const bool dashBlocks = dash && dash->IsActive() && dash->BlockOtherAbility();
    const bool areAbilitiesAllowed = !dashBlocks && !isForbidden(Restriction::Abilities);
    const bool canMove = !isForbidden(Restriction::Move);
    const TutorialLogic* tutorial = TutorialLogic::Current();
    const Controllable* seat = _c->CurrentControllable();
    // There the button is that of the seat.
    const bool isSeatsButton = seat && !seat->AllowCharacterAbilitiesUsage();
    // An active ability that can be toggled gets past a ban on abilities, so that it can still be
    // switched off. The other reasons hold for it too.
    const auto isAbilityBlocked = [&](const AbstractAbility* ability, const AbstractAbility* other) {
        return !ability || isSeatsButton || CheckBaseAbilityRestrictions(*ability) ||
               (tutorial && !tutorial->CanUseAbility()) ||
               (!areAbilitiesAllowed && !(ability->IsActive() && ability->IsToggleable())) ||
               (other && other->BlockOtherAbility());
    };

    ActionRestrictions restrictions;
    restrictions.firstAbility = isAbilityBlocked(first, second);
    restrictions.secondAbility = isAbilityBlocked(second, first);
    // The dash is itself a movement, so a ban on moving stops it as well as an ability in use or a
    // weapon change.
    restrictions.dash = !dash || !canMove || CheckBaseAbilityRestrictions(*dash) ||
                        anyBusy([](const AbstractAbility& ability) { return ability.BlockDash(); }) ||
                        _c->weapon->IsChangingWeapon();
    restrictions.crouch =
        !canMove || dashBlocks || isForbidden(Restriction::Crouch) ||
        anyBusy([](const AbstractAbility& ability) { return !ability.HasProperty(Property::CrouchActionAvailable); });
    // An active ability leaves the switch free if it can be toggled and doesn't block switching
    // itself.
    restrictions.weaponSwitch = dashBlocks || !_c->weapon->CanSwitchWeapons() ||
                                isForbidden(Restriction::SwitchWeapons) || anyBusy([](const AbstractAbility& ability) {
                                    return !ability.IsToggleable() || ability.BlockWeaponSwitching();
                                });
    // Unlike the checks through anyBusy, this asks the dash and both abilities without looking at
    // whether they are active.
    restrictions.weaponReload = (dash && dash->BlockReload()) || (first && first->BlockReload()) ||
                                (second && second->BlockReload()) || isForbidden(Restriction::Reload);
    restrictions.contextAction = isForbidden(Restriction::ContextAction) || anyBusy([](const AbstractAbility& ability) {
                                     return !ability.HasProperty(Property::ContextActionAvailable);
                                 });
    // A seat can add bans but not lift any that were found above.
    if (seat) {
        restrictions.dash |= !seat->IsActionAvailable(Controllable::ActionName::Dash);
        restrictions.crouch |= !seat->IsActionAvailable(Controllable::ActionName::Crouch);
    }
    // Entering a seat is a context action too, so this has to follow the line that settles
    // contextAction.
    restrictions.controllableEnter = restrictions.contextAction || !canMove || !_c->CanEnterControlable();
    restrictions.controllableAction =
        !canMove || !areAbilitiesAllowed || !_c->controllable || !_c->controllable->OperatedControllable();
    const AbstractWeapon* active = _c->weapon->ActiveWeapon();
    // A manually fired weapon has to finish its reload first; others aren't held up by it here.
    restrictions.manualFire =
        restrictions.contextAction || (active && active->IsManualShooting() && _c->reload->sync.isReloading);
    return restrictions;
}

void InputLogic::ClientUpdate() {
    const bool isOwn = _c->battleLogic->isLocal || _c->battleLogic->spawnData.inputSequence;
    // A seat is already assigned, but the character isn't in it yet.
    const bool isOnTheWay = _c->CurrentControllable() && !_c->InsideControllable();
    // Until the character is seated or the battle begins, something else turns the body. The
    // wanted direction follows it, so that control starts without a jerk.
    if (isOwn && (isOnTheWay || !BattleManager::Instance()->IsGameStarted))
        ResetDirection();
}

void InputLogic::AnimatorMoveEvent(float dt) {
    if (_c->CurrentControllable())
        return;
    const float yaw = _c->GetTransform().Rotation().Yaw();
    const float most = _directionSpeed * _c->movement->sync.turnSpeed * dt;
    // The shorter way round, with its sign: from 350 to 10 it is 20, not -340. If 5 is the most
    // for this step, the yaw becomes 355.
    const float wanted = Engine::Mathf::DeltaAngle(yaw, _direction);
    const AbstractAbility* dash = _c->dash ? _c->dash->Ability() : nullptr;
    const bool canTurn = !dash || !dash->IsActive() || dash->CanTurnWhileActive();
    const float delta = canTurn ? std::copysign(std::min(most, std::abs(wanted)), wanted) : 0;
    // A physics body gets the whole wanted yaw; the limited step then serves just the animation
    // below.
    if (PhysicsBasedCharacterController* body = _c->PBController())
        body->RotateYaw(_direction);
    else
        _c->GetTransform().SetRotation(Engine::Quaternion::Euler(0, AngleUtils::Normalize360(yaw + delta), 0));

    const int turnParam = _c->animatorLogic->turnParam.Id();
    // Tiny corrections count as standing still, or the turning animation would flicker between the
    // sides.
    const float side = std::abs(delta) > 0.01f ? std::copysign(1.0f, delta) : 0;
    // The old value fades while a turn pushes it to its side, so the animation swells and dies
    // away smoothly. With a damp of 0.9 and no turn, 1 falls to 0.9 and then 0.81.
    const float turn = _c->Animator()->GetFloat(turnParam) * _turnDamp + side * _turnIntensity * dt;
    _c->Animator()->SetFloat(turnParam, std::clamp(turn, -1.0f, 1.0f));
}

} // namespace Game::CharacterLogic
