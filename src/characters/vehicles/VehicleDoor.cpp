/*
 * Swings a car's door on its hinge. Open only sets flags; the fixed steps then drive the door
 * open, hold it there for the given time and drive it back until it is shut, where equal limits
 * lock it. A hard blow widens the limits, so that it swings until it falls shut. On clients the
 * joint is destroyed, and each late update asks the sync component to hold the door's place
 * instead.
 */
#include "characters/vehicles/VehicleDoor.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Collision.h"
#include "engine/physics/Joint.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <cmath>

namespace Game {

REFLECT(VehicleDoor, Utils::FastBehaviour, FIELD(_joint), FIELD(_isPivotInMinLimit), FIELD(_angleEpsilon),
        FIELD(_breakForce), FIELD(_permanentBreak))

void VehicleDoor::Awake() {
    if (Vexnet::NetworkEnviroment::IsClientBehaviour(GetComponent<Vexnet::NetworkIdentity>())) {
        Engine::Destroy(_joint);
        _followed = GetComponent<Vexnet::SyncTransformComponent>();
        if (_followed)
            AddEvent(EventType::OnLateUpdate);
        return;
    }
    _hinge = _joint;
    _initalMinLimit = _joint->MinLimit();
    _initalMaxLimit = _joint->MaxLimit();
    AddEvent(EventType::OnCollisionEnter);
    AddEvent(EventType::OnFixedUpdate);
}

// It hangs on the car there, even when it is torn off.
void VehicleDoor::OnLateUpdateEvent() {
    _followed->HoldPlace();
}

void VehicleDoor::Open(float openedTime) {
    _shouldStop = false;
    _isOpening = true;
    _isClosing = false;
    _openedTime = openedTime;
}

bool VehicleDoor::IsInAngleRange(float angle) const {
    return std::abs(Engine::Mathf::DeltaAngle(_hinge->Angle(), angle)) <= _angleEpsilon;
}

void VehicleDoor::SetMotorDirection(int direction) {
    _hinge->Drive(_hinge->MotorSpeed() * static_cast<float>(direction));
}

void VehicleDoor::OnFixedUpdateEvent() {
    if (!_hinge || !_hinge->ConnectedBody())
        return;
    _hinge->Release();
    if (_isOpening || _isClosing) {
        Move();
        return;
    }
    _shouldStop = false;
    // A blow leaves a shut door unlocked until it has swung out by more than _angleEpsilon; after
    // that it locks as soon as it comes back. With _permanentBreak it stays loose until a run of
    // Move ends.
    const bool isShut = IsInAngleRange(ClosedAngle());
    if (isShut && !_isBroken)
        _hinge->SetLimits(ClosedAngle(), ClosedAngle());
    else if (!isShut && !_permanentBreak)
        _isBroken = false;
}

void VehicleDoor::Move() {
    _hinge->Wake(); // held still at a car that isn't at rest yet, it would be torn off
    _hinge->SetLimits(_initalMinLimit, _initalMaxLimit);
    if (_isOpening && IsInAngleRange(OpenAngle())) {
        _isOpening = false;
        _isClosing = true;
    }
    if (_isClosing) {
        // Counts only once the open angle was reached. Until it runs out the motor keeps pushing
        // outwards: 1 second at steps of 0.02 holds the door for about 50.
        _openedTime -= fixedDeltaTime;
        if (_openedTime <= 0 && IsInAngleRange(ClosedAngle())) {
            _isClosing = _isBroken = false;
            _hinge->SetLimits(ClosedAngle(), ClosedAngle());
            return;
        }
    }
    if (_shouldStop) {
        _isOpening = _isClosing = _isBroken = false;
        return;
    }
    const int towardsOpen = _isPivotInMinLimit ? 1 : -1;
    SetMotorDirection(_isOpening || _openedTime > 0 ? towardsOpen : -towardsOpen);
}

void VehicleDoor::OnCollisionEnterEvent(const Engine::Collision& collision) {
    // The impulse over the length of a step is the mean force: at 0.02 s, 1000 gives 50000 and
    // does nothing by default, 3000 gives 150000 and frees the door.
    if (!_hinge || collision.impulse.Magnitude() / Engine::Time::FixedDeltaTime() <= _breakForce)
        return;
    _isBroken = true;
    _hinge->SetLimits(_initalMinLimit, _initalMaxLimit);
}

} // namespace Game
