/*
 * Makes a lift seem to go down by moving its walls up: from _floorYValue to _resetYValue, then
 * back in one jump, with one floor less to go. SetupElevatorAndGetEstimatedArrivalTime hands over
 * the trip; the first sets off by itself, later ones through LeaveFloor. The host moves the walls
 * in fixed updates until it raises onFloorReached. Speed and door states pass through synced
 * values, from which gears and doors are animated, and the sound follows the lift's state.
 */
#include "battle/zombies/ZombieElevator.h"

#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/visual/GameCamera.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Game::ZombieMode {

using Vexnet::NetworkEnviroment;

REFLECT(ZombieElevator, Utils::FastBehaviour, FIELD(_walls), FIELD(_floorYValue), FIELD(_resetYValue),
        FIELD(_acceleration), FIELD(_maxSpeed), FIELD(_gears), FIELD(_maxGearSpeed), FIELD(_spawnPointDoorAnimators),
        FIELD(_syncTransform), FIELD(_syncFloat), FIELD(_animatorsSyncBool))
REFLECT(ZombieElevatorSound, AbsractArenaObjectSound, FIELD(_elevator), FIELD(_startShake), FIELD(_loopShake),
        FIELD(_stopShake), FIELD(_stopShakeTimeMul), FIELD(_shakeStopCurve), FIELD(_shakeStopPeriodCurve))

void ZombieElevator::Awake() {
    // Must come before ResetPlatform, which works out the distance with it.
    _floorSize = _resetYValue - _floorYValue;
    ResetPlatform();
    AddEvent(EventType::OnFixedUpdate);
    if (_animatorsSyncBool->Length() != static_cast<int>(_spawnPointDoorAnimators.size()))
        Engine::Log::Error(
            "_syncBool.Length != _spawnPointDoorAnimators.Length => IndexOutOfRange exception is incoming!");
}

float ZombieElevator::SetupElevatorAndGetEstimatedArrivalTime(const Trip& trip, bool isFirst) {
    _floorsToGo = trip.floorsToGo;
    _maxSpeed = trip.maxSpeed;
    _acceleration = trip.acceleration;
    _distanceToGo = _floorSize * static_cast<float>(_floorsToGo);
    if (isFirst)
        ResetPlatform();
    // The first trip sets off without LeaveFloor, so that wait is taken off again.
    return GetEstimatedArrivalTime() - (isFirst ? LEAVE_FLOOR_TIME : 0);
}

float ZombieElevator::GetEstimatedArrivalTime() const {
    // Speeding up and braking each cost half of this against full speed. With 3 floors of 8, speed
    // 4 and acceleration 2 the ride takes 2 + 24 / 4 = 8 seconds, plus the wait; it holds for
    // trips long enough to reach full speed.
    const float speedUp = _acceleration > 0 ? _maxSpeed / _acceleration : 0;
    return speedUp + _floorSize * static_cast<float>(_floorsToGo) / _maxSpeed + LEAVE_FLOOR_TIME;
}

float ZombieElevator::GearSpeed() const {
    return _syncFloat->GetValue(0);
}

void ZombieElevator::SetWallsHeight(float height) {
    _walls->SetLocalPosition({0, height, 0});
}

// Leaves _curSpeed alone, so the lift keeps its pace from floor to floor. The bit is flipped, not
// set, so that a second jump in a row changes it as well.
void ZombieElevator::ResetPlatform() {
    SetWallsHeight(_floorYValue);
    _syncTransform->ServerTeleporatationBit = !_syncTransform->ServerTeleporatationBit;
    _state = State::Down;
    _distanceToGo = _floorSize * static_cast<float>(_floorsToGo);
}

void ZombieElevator::OpenSpawnerDoor(int index) {
    if (index >= 0 && index < static_cast<int>(_spawnPointDoorAnimators.size()))
        _animatorsSyncBool->SetValue(index, true);
}

// The next trip has to be set up before the wait is over: with no floors left, the lift would take
// one step and report its arrival again.
Engine::Routine ZombieElevator::LeaveFloor() {
    _state = State::Waiting;
    for (int i = 0; i < _animatorsSyncBool->Length(); ++i)
        _animatorsSyncBool->SetValue(i, false);
    co_await Engine::Seconds(LEAVE_FLOOR_TIME);
    _state = State::Down;
}

void ZombieElevator::OnFixedUpdateEvent() {
    const int doors = std::min(_animatorsSyncBool->Length(), static_cast<int>(_spawnPointDoorAnimators.size()));
    for (int i = 0; i < doors; ++i)
        _spawnPointDoorAnimators[i]->SetBool("Open", _animatorsSyncBool->GetValue(i));
    if (NetworkEnviroment::IsHost())
        ServerUpdate();
    if (!NetworkEnviroment::IsServer())
        RotateGears();
}

void ZombieElevator::ServerUpdate() {
    if (!BattleManager::Instance()->IsGameStarted)
        return;
    if (_state == State::Standing || _state == State::Waiting) {
        _syncFloat->SetValue(0, 0);
        return;
    }
    UpdateElevatorSpeed();
    _syncFloat->SetValue(0, _curSpeed / _maxSpeed);
    const float step = _curSpeed * fixedDeltaTime;
    _distanceToGo -= step;
    const float height = _walls->LocalPosition().y + step;
    if (height > _resetYValue) {
        // After the last floor the count is 0 and the walls are back at _floorYValue, so the next
        // step up ends the trip.
        --_floorsToGo;
        ResetPlatform();
    } else if (_floorsToGo <= 0 && height > _floorYValue) {
        SetWallsHeight(_floorYValue);
        _state = State::Standing;
        _curSpeed = 0;
        // Comes last, so listeners find the lift standing, and a trip they set up isn't
        // overwritten here.
        onFloorReached.Raise();
    } else {
        SetWallsHeight(height);
    }
}

void ZombieElevator::UpdateElevatorSpeed() {
    if (_acceleration == 0) {
        _curSpeed = _maxSpeed;
        return;
    }
    // The distance needed to brake: at speed 4 and acceleration 2 it is 16 / 4 = 4, so slowing
    // down starts when less than 4 is left.
    if (_distanceToGo < _curSpeed * _curSpeed / (2 * _acceleration))
        _state = State::ArrivingToTheFloor;
    // MIN_SPEED keeps the walls moving; braked to zero short of the floor, they would never
    // arrive.
    if (_state == State::ArrivingToTheFloor)
        _curSpeed = std::max(MIN_SPEED, _curSpeed - _acceleration * fixedDeltaTime);
    else
        _curSpeed = std::min(_maxSpeed, _curSpeed + _acceleration * fixedDeltaTime);
}

void ZombieElevator::RotateGears() {
    const float speed = GearSpeed();
    if (speed == 0)
        return;
    const auto turn = Engine::Quaternion::Euler(-speed * _maxGearSpeed * fixedDeltaTime, 0, 0);
    for (Engine::Transform* gear : _gears)
        gear->SetLocalRotation(gear->LocalRotation() * turn);
}

void ZombieElevatorSound::ServerUpdate() {
    using State = ZombieElevator::State;
    const State state = _elevator->CurrentState();
    // Both states count, since ResetPlatform puts Down in place of ArrivingToTheFloor at a passed
    // floor, and the sound would break off there.
    _syncSound->SetValue(0, state == State::Down || state == State::ArrivingToTheFloor);
}

namespace {

void Shake(float power, float timeMul, const Engine::AnimationCurve* amplitude, const Engine::AnimationCurve* period) {
    // A power of 0 turns a shake off, and without a current camera nothing happens either.
    GameCamera* camera = power == 0 ? nullptr : GameCamera::Current();
    if (camera)
        camera->Shake(camera->FollowedPoint(), power, timeMul, amplitude, period);
}

} // namespace

void ZombieElevatorSound::OnStart() {
    AbsractArenaObjectSound::OnStart();
    Shake(_startShake, 1, nullptr, nullptr);
}

void ZombieElevatorSound::OnLoop() {
    Shake(_loopShake, 1, nullptr, nullptr);
}

void ZombieElevatorSound::OnStop() {
    AbsractArenaObjectSound::OnStop();
    Shake(_stopShake, _stopShakeTimeMul, &_shakeStopCurve, &_shakeStopPeriodCurve);
}

} // namespace Game::ZombieMode
