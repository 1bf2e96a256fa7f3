/*
 * Replicates where objects are: the world pose, the local rotation or the local position, with one
 * component for each. Capture copies the transform into a state when it has moved beyond a
 * threshold, Fields passes the state over the wire, and Apply sets a pose between two states.
 * Where jumps are allowed, a flipped teleport bit makes Apply hold the old state and then switch.
 * Fields doesn't send the options that choose axes and bit counts, so both ends must have them
 * alike.
 */
#include "battle_net/sync/components/SyncPoseComponents.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/WirePlace.h"
#include "core/util/AngleUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Vexnet {

REFLECT(SyncTransformComponent, AbstractSyncComponent, FIELD(_syncPosition), FIELD(_syncRotation), FIELD(_canTeleport),
        FIELD(_canAlignToYAxis), FIELD(_positionDifferPrecision), FIELD(_rotationDifferPrecision),
        FIELD(_bitsPerPositionFraction), FIELD(_bitsPerQuaternionFraction), FIELD(_boundariesExpand))
REFLECT(SyncLocalRotationComponent, AbstractSyncComponent, FIELD(_canTeleport), FIELD(_rotationDifferPrecision),
        FIELD(_bitsPerQuaternionFraction))
REFLECT(SyncLocalPositionComponent, AbstractSyncComponent, FIELD(_syncX), FIELD(_syncY), FIELD(_syncZ),
        FIELD(_positionDifferPrecision), FIELD(_bitsPerPositionFraction))

namespace {

constexpr float uprightLimit = 0.01f; // degrees

} // namespace

float AngleBetween(const Engine::Quaternion& a, const Engine::Quaternion& b) {
    const float dot = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    return dot > 0.999999f ? 0 : 2 * std::acos(std::min(std::abs(dot), 1.0f)) * 180 / std::numbers::pi_v<float>;
}

void SyncTransformComponent::Capture(PoseState& state, SyncChanges& changes) {
    const Engine::Transform& transform = GetTransform();
    if (_canTeleport)
        changes.Take(0, state.teleporationBit, ServerTeleporatationBit);
    if (_syncPosition) {
        const Engine::Vector3 position = transform.Position();
        changes.Take(1, state.position.x, position.x, _positionDifferPrecision);
        changes.Take(2, state.position.y, position.y, _positionDifferPrecision);
        changes.Take(3, state.position.z, position.z, _positionDifferPrecision);
    }
    if (!_syncRotation)
        return;
    const Engine::Quaternion rotation = transform.Rotation();
    // The rotation is compared and marked as a whole. A state that isn't updated keeps the last
    // captured rotation, so slow turns add up until they pass the limit.
    if (!changes.IsForced() && AngleBetween(state.rotation, rotation) <= _rotationDifferPrecision)
        return;
    state.rotation = rotation;
    changes.Mark(4);
}

void SyncTransformComponent::Fields(SyncWire& wire, PoseState& state) {
    // The bit goes along without asking whether part 0 is known, while parts 1 to 4 can be left
    // out.
    if (_canTeleport)
        wire.Bool(state.teleporationBit);
    if (_syncPosition) {
        if (!wire.IsKnown(1))
            Coordinate(wire, state.position, Axis::X, _bitsPerPositionFraction, _boundariesExpand);
        if (!wire.IsKnown(2))
            Coordinate(wire, state.position, Axis::Y, _bitsPerPositionFraction, _boundariesExpand);
        if (!wire.IsKnown(3))
            Coordinate(wire, state.position, Axis::Z, _bitsPerPositionFraction, _boundariesExpand);
    }
    if (_syncRotation && !wire.IsKnown(4))
        WriteRotation(wire, state.rotation);
}

void SyncTransformComponent::WriteRotation(SyncWire& wire, Engine::Quaternion& rotation) const {
    const auto bits = static_cast<unsigned>(_bitsPerQuaternionFraction);
    if (_canAlignToYAxis) {
        // Only the writer works out the angles. For a reader they are zeros, and the bit from the
        // wire overwrites isUpright.
        const Engine::Vector3 angles = wire.IsWriting() ? rotation.EulerAngles() : Engine::Vector3();
        bool isUpright = std::abs(angles.x) < uprightLimit && std::abs(angles.z) < uprightLimit;
        wire.Bool(isUpright);
        if (isUpright) {
            float yaw = Utils::AngleUtils::Normalize180(angles.y);
            wire.Float(yaw, bits, -180, 180);
            if (wire.IsReading())
                rotation = Engine::Quaternion::Euler(0, yaw, 0);
            return;
        }
    }
    wire.Rotation(rotation, bits);
}

void SyncTransformComponent::Apply(PoseState& fromState, PoseState& toState, float t) {
    PoseState *from = &fromState, *to = &toState;
    // When the bits differ, both pointers end up on the same state: the old one at t = 0.5, the
    // new one above 0.99. The blends below then stand still without a special case.
    if (_canTeleport)
        JumpOver(from, to, t);
    const float share = std::clamp(t, 0.0f, 1.0f);
    if (_syncPosition)
        GetTransform().SetPosition(from->position + (to->position - from->position) * share);
    if (_syncRotation)
        GetTransform().SetRotation(Engine::Quaternion::Slerp(from->rotation, to->rotation, share));
    _shownPose = {WorldPosition(), GetTransform().Rotation()};
    // Comes after the transform is set, so listeners find the object at its new place. While the
    // old state is held the bit stays the same; the first Apply that shows the new state stores
    // its bit and raises the event once.
    if (std::exchange(ServerTeleporatationBit, from->teleporationBit) != from->teleporationBit)
        onJump.Raise();
}

void SyncTransformComponent::HoldPlace() {
    // Before the first Apply there is no pose to go back to, and nothing moves.
    if (_shownPose)
        GetTransform().SetPositionAndRotation(_shownPose->first, _shownPose->second);
}

void SyncLocalRotationComponent::Capture(LocalRotationState& state, SyncChanges& changes) {
    // Bit and rotation share part 0, so a change of either marks both, and Fields passes them
    // together.
    if (_canTeleport)
        changes.Take(0, state.teleporationBit, ServerTeleporatationBit);
    const Engine::Quaternion& rotation = GetTransform().LocalRotation();
    if (!changes.IsForced() && AngleBetween(state.rotation, rotation) <= _rotationDifferPrecision)
        return;
    state.rotation = rotation;
    changes.Mark(0);
}

void SyncLocalRotationComponent::Fields(SyncWire& wire, LocalRotationState& state) {
    if (_canTeleport)
        wire.Bool(state.teleporationBit);
    wire.Rotation(state.rotation, static_cast<unsigned>(_bitsPerQuaternionFraction));
}

void SyncLocalRotationComponent::Apply(LocalRotationState& fromState, LocalRotationState& toState, float t) {
    LocalRotationState *from = &fromState, *to = &toState;
    if (_canTeleport)
        JumpOver(from, to, t);
    GetTransform().SetLocalRotation(Engine::Quaternion::Slerp(from->rotation, to->rotation, std::clamp(t, 0.0f, 1.0f)));
}

void SyncLocalPositionComponent::Capture(Engine::Vector3& position, SyncChanges& changes) {
    const Engine::Vector3& now = GetTransform().LocalPosition();
    // The axes share part 0, so one that moves sends each axis that is switched on.
    if (_syncX)
        changes.Take(0, position.x, now.x, _positionDifferPrecision);
    if (_syncY)
        changes.Take(0, position.y, now.y, _positionDifferPrecision);
    if (_syncZ)
        changes.Take(0, position.z, now.z, _positionDifferPrecision);
}

void SyncLocalPositionComponent::Fields(SyncWire& wire, Engine::Vector3& position) {
    if (_syncX)
        Coordinate(wire, position, Axis::X, _bitsPerPositionFraction);
    if (_syncY)
        Coordinate(wire, position, Axis::Y, _bitsPerPositionFraction);
    if (_syncZ)
        Coordinate(wire, position, Axis::Z, _bitsPerPositionFraction);
}

void SyncLocalPositionComponent::Apply(Engine::Vector3& from, Engine::Vector3& to, float t) {
    const Engine::Vector3 between = from + (to - from) * std::clamp(t, 0.0f, 1.0f);
    // Starts from the present position so that axes that aren't replicated keep their own value.
    Engine::Vector3 position = GetTransform().LocalPosition();
    if (_syncX)
        position.x = between.x;
    if (_syncY)
        position.y = between.y;
    if (_syncZ)
        position.z = between.z;
    GetTransform().SetLocalPosition(position);
}

} // namespace Vexnet
