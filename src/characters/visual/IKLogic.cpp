/*
 * Sets where feet, gaze and hands of an animated character go. Animation states report through
 * IKEnabler to ChangeIKState, which, except on clients, records in sync what each hand holds.
 * GetIKTarget turns that record back into a transform during OnAnimatorIKEvent, which isn't
 * subscribed on a server. That pass handles the feet first, then the look, then the hands, and
 * hands each result to the animator with its weights.
 */
#include "characters/visual/IKLogic.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/HandReach.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/physics/Physics.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/WeaponGeometry.h"

#include <algorithm>
#include <optional>

namespace Game {

using Engine::AvatarIKGoal;
using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(SyncCharacterIKComponent, Vexnet::AbstractSyncComponent)
REFLECT(IKEnabler, Engine::StateMachineBehaviour, FIELD(_ikType), FIELD(_targetName))

void IKEnabler::Change(Engine::Animator& animator, bool enable) {
    // The first states begin before the character knows its logics.
    if (auto* ik = animator.GetComponent<CharacterLogic::IKLogic>())
        ik->ChangeIKState(enable, _ikType, _targetName);
}

namespace CharacterLogic {

REFLECT(IKLogic, AbstractLogic, FIELD(_ikTargets), FIELD(_limbs), FIELD(_footIKCastLength), FIELD(_footOffset),
        FIELD(_footIKCastMask), FIELD(_IKWeight), FIELD(_footIKPositionWeight), FIELD(_footIKRotationWeight),
        FIELD(_leftToe), FIELD(_leftToeForwardMult), FIELD(_rightToe), FIELD(_rightToeForwardMult), FIELD(_pov),
        FIELD(_weaponSeat), FIELD(_xCurve), FIELD(_xScale), FIELD(_zCurve), FIELD(_zScale),
        FIELD(_testAnimationDuration))

bool IKLogic::SyncData::State::IsDifferent(const State& other) const {
    return isEnabled != other.isEnabled || isControllableIK != other.isControllableIK ||
           ikBoneIndex != other.ikBoneIndex;
}

// A free hand takes a single bool; the other two fields are then left untouched.
void IKLogic::SyncData::State::Fields(Vexnet::Wire& wire) {
    wire.Bool(isEnabled);
    if (!isEnabled)
        return;
    wire.Bool(isControllableIK);
    wire.Int(ikBoneIndex, 0, 3);
}

bool IKLogic::SyncData::IsDifferent(const SyncData& other) const {
    return leftHandState.IsDifferent(other.leftHandState) || rightHandState.IsDifferent(other.rightHandState);
}

void IKLogic::SyncData::Fields(Vexnet::Wire& wire) {
    leftHandState.Fields(wire);
    rightHandState.Fields(wire);
}

// The character's own targets are searched first, so a seat's grip of the same name isn't picked.
// A hand that already holds a seat's grip keeps it when a request for an own target comes: that
// changes only the counter and the index to return to.
void IKLogic::ChangeIKState(bool enable, AvatarIKGoal iktype, const std::string& boneName) {
    if (NetworkEnviroment::IsClient() || (iktype != AvatarIKGoal::LeftHand && iktype != AvatarIKGoal::RightHand))
        return;
    SyncData::State& state = iktype == AvatarIKGoal::LeftHand ? sync.leftHandState : sync.rightHandState;
    const auto find = [&](const std::vector<Engine::Transform*>& targets) -> std::optional<int> {
        const auto found = std::ranges::find_if(targets, [&](const Engine::Transform* target) {
            return target && target->GetSceneObject().name == boneName;
        });
        return found == targets.end() ? std::nullopt : std::optional(static_cast<int>(found - targets.begin()));
    };
    const Controllable* controllable = _c ? _c->CurrentControllable() : nullptr;
    if (const auto own = find(_ikTargets)) {
        // Counted, as states may overlap: two enters give 2, the first exit leaves 1 and the hand
        // stays enabled, the second gives 0 and frees it.
        state.enabledCounter += enable ? 1 : -1;
        state.ownBoneIndex = *own;
    } else {
        // The seat may be gone by the time when it is let go.
        const auto lent = enable && controllable ? find(controllable->ikTargets) : std::nullopt;
        state.isControllableIK = lent.has_value();
        state.ikBoneIndex = lent.value_or(0);
    }
    // Once a seat's grip is let go, the hand goes back to its own target, provided that the
    // counter is still above 0.
    if (!state.isControllableIK)
        state.ikBoneIndex = state.ownBoneIndex;
    state.isEnabled = state.isControllableIK || state.enabledCounter > 0;
}

// A dead character gets no controllable here, so a hand on a seat's grip is freed although the
// record still says that it is enabled. Own targets aren't affected by death.
Engine::Transform* IKLogic::GetIKTarget(const SyncData::State& state) const {
    const Controllable* controllable =
        state.isControllableIK && !_c->Health()->IsDead ? _c->CurrentControllable() : nullptr;
    if (!state.isEnabled || (state.isControllableIK && !controllable))
        return nullptr;
    const std::vector<Engine::Transform*>& targets = controllable ? controllable->ikTargets : _ikTargets;
    // The seat's list here may be shorter than the one in which the index was found. A negative
    // index becomes huge in this cast, so the one comparison below rejects both cases.
    const auto index = static_cast<std::size_t>(state.ikBoneIndex);
    return index < targets.size() ? targets[index] : nullptr;
}

void IKLogic::OnAwake(Character& character) {
    AbstractLogic::OnAwake(character);
    // Kept so that HoldOn can tell how far a grip has been moved since. Whatever isn't named
    // LeftGrip counts as the right one.
    for (const Engine::Transform* grip : _ikTargets)
        (grip->GetSceneObject().name == "LeftGrip" ? _leftRest : _rightRest) = grip->LocalPosition();
}

void IKLogic::OnStart(int&) {
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnAnimatorIK);
}

void IKLogic::OnAnimatorIKEvent(int layer) {
    // While he is down, this pass sets neither reaches nor a look.
    if (_c->fallLogic && _c->fallLogic->IsFell())
        return;
    const Engine::Animator& animator = *_c->Animator();
    // Comes before the look and the hands, since LookAhead reads the ease and gaze of the posture
    // and HoldOn the weapon that it holds.
    if (animator.IsPosingForPicture() && _c->weapon) {
        _posture.Update(*_c);
        if (_weaponSeat)
            _posture.Hold(*_c, *_weaponSeat->GetParent(), *_weaponSeat);
    }
    // The toe's side axis serves as the forward direction of the foot; the multiplier can turn it
    // round, as the right one does by default with -1. The animation itself says through the float
    // how firmly the foot stands.
    if (_leftToe)
        ProccesIK(AvatarIKGoal::LeftFoot, _leftToe->Right() * _leftToeForwardMult,
                  animator.GetFloat("IKLeftFootWeight"));
    if (_rightToe)
        ProccesIK(AvatarIKGoal::RightFoot, _rightToe->Right() * _rightToeForwardMult,
                  animator.GetFloat("IKRightFootWeight"));
    LookAhead();
    HoldOn(AvatarIKGoal::LeftHand, sync.leftHandState);
    HoldOn(AvatarIKGoal::RightHand, sync.rightHandState);
}

// Puts a foot on the ground below it.
void IKLogic::ProccesIK(AvatarIKGoal goal, const Vector3& right, float weight) {
    const auto limb = static_cast<std::size_t>(goal);
    if (weight <= 0 || limb >= _limbs.size())
        return;
    const Vector3 foot = _limbs[limb]->Position();
    const Vector3 up = Vector3::Up();
    // Starts above the foot, so that ground into which the animation has sunk it is found too.
    // With a length of 0.2 the ray covers from 0.2 above to 0.2 below; if nothing is there, the
    // reach isn't touched.
    const auto ground =
        Engine::Physics::Raycast(foot + up * _footIKCastLength, -up, 2 * _footIKCastLength,
                                 {static_cast<std::uint32_t>(_footIKCastMask), Engine::TriggerQuery::Ignore});
    if (!ground)
        return;
    Engine::Animator::Reach& reach = _c->Animator()->GetReach(goal);
    reach.position = ground->point + up * _footOffset;
    // Laid into the plane of the ground, the direction follows a slope, and the sole turns with
    // it. The offset above goes straight up, not along the normal.
    reach.rotation = Quaternion::LookRotation(Vector3::ProjectOnPlane(right, ground->normal), ground->normal);
    reach.positionWeight = _IKWeight * _footIKPositionWeight * weight;
    reach.rotationWeight = _IKWeight * _footIKRotationWeight * weight;
}

void IKLogic::LookAhead() {
    constexpr float farAhead = 50;
    if (!_pov)
        return;
    const Vector3 forward = _pov->Forward();
    // Without the height of the view direction, the head looks level while he isn't aiming. As
    // aimProgress goes from 0 to 1, the look moves from there to the aim target.
    const Vector3 ahead = _pov->Position() + Vector3(forward.x, 0, forward.z).Normalized() * farAhead;
    Vector3 target = Vector3::Lerp(ahead, _c->aim->AimTarget(), _c->aim->sync.aimProgress);
    if (_c->Animator()->IsPosingForPicture() && _posture.Ease() > 0) {
        const Vector3 gaze = _pov->Position() + _c->GetTransform().TransformDirection(_posture.Gaze()) * farAhead;
        target = Vector3::Lerp(target, gaze, _posture.Ease());
    }
    _c->Animator()->SetLookAt(target, _IKWeight);
}

void IKLogic::HoldOn(AvatarIKGoal goal, const SyncData::State& state) {
    constexpr float loose = 0.4f; // how far a hand is open that holds nothing
    const Engine::Transform* target = GetIKTarget(state);
    // Done before the check for a target, so that a freed hand loosens as well. It closes fully
    // only around a seat's grip or the posture's weapon; with another own grip it stays at 0.4.
    if (CharacterHeroSkin* skin = _c->visual ? _c->visual->HeroSkin() : nullptr)
        skin->OpenHand(goal, target && (state.isControllableIK || _posture.HeldWeapon()) ? 0 : loose);
    if (!target)
        return;
    Engine::Animator::Reach& reach = _c->Animator()->GetReach(goal) = {target->Position(), target->Rotation(), 1, 1};
    const bool isForPicture = _c->Animator()->IsPosingForPicture();
    // Moves the wrist so that the fist, not the wrist, is at the grip: without rotation it ends
    // 0.06 above it.
    if (state.isControllableIK && isForPicture)
        reach = CloseHand(target->Position(), target->Rotation());
    if (state.isControllableIK || !_c->weapon)
        return;
    if (const AbstractWeapon* held = isForPicture ? _posture.HeldWeapon() : nullptr) {
        // Whatever moves a grip takes the hand away from the weapon.
        reach = held->Geometry()->HandPlace(goal);
        const Vector3& rest = goal == AvatarIKGoal::LeftHand ? _leftRest : _rightRest;
        // The weapon's geometry gives the place, and the grip adds only its shift from rest. A
        // grip resting at z 0.10 and now at 0.15 moves the hand 0.05 along the parent's z axis.
        reach.position += target->GetParent()->TransformDirection(target->LocalPosition() - rest);
        return;
    }
    // His own grips are on what he holds.
    const Engine::Transform& holder = *target->GetParent();
    // The grip's local place and rotation are applied again under the tilted holder, so the hands
    // turn with the weapon about the holder's origin. The holder's scale isn't taken into account.
    const Quaternion held = holder.Rotation() * _c->weapon->HeldTilt();
    reach.position = holder.Position() + held * target->LocalPosition();
    reach.rotation = held * target->LocalRotation();
}

void IKLogic::TestRotation() {
    StartRoutine(Tilt());
}

Engine::Routine IKLogic::Tilt() {
    const auto turn = [this](float x, float z) {
        Engine::Transform& transform = _c->GetTransform();
        // The yaw is read anew each time, so he can still turn while he is tilted.
        transform.SetRotation(Quaternion::Euler(x, transform.Rotation().Yaw(), z));
    };
    for (float time = 0; time < _testAnimationDuration; time += Engine::Time::DeltaTime()) {
        const float share = time / _testAnimationDuration;
        turn(_xCurve.Evaluate(share) * _xScale, _zCurve.Evaluate(share) * _zScale);
        co_await Engine::NextFrame();
    }
    // The last step of the loop ends short of the full share, so he is set upright here. A
    // duration of 0 skips the loop, and with it the division.
    turn(0, 0);
}

} // namespace CharacterLogic
} // namespace Game
