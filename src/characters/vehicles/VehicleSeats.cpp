/*
 * Decides who may get into a car, how its seats are left and who answers for what it hits. A key
 * press sets _shouldExit and, at speed, _shouldExitFast; ShouldExit reads them, and the exit steps
 * then bring the character to a free place and hand him the car's velocity. A driver's slow exit
 * brakes the car first, while a fast one lets it roll and keeps him to blame until it is slow.
 * Entering clears both flags, so whatever depends on the old ones has to come before that.
 */
#include "characters/vehicles/VehicleSeats.h"

#include "battle/BattleManager.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/CharacterConstraint.h"
#include "characters/ControllerLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/Vehicle.h"
#include "characters/vehicles/VehicleController.h"
#include "characters/vehicles/VehicleDoor.h"
#include "characters/vehicles/VehicleSounds.h"
#include "core/util/AngleUtils.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(VehicleSeat, Controllable, FIELD(_vehicle), FIELD(_speedEnterThreshold), FIELD(_speedExitThreshold),
        FIELD(_doorOpenedTime), FIELD(_exitPlace))
REFLECT(DriverSeat, VehicleSeat, FIELD(_speedRolloutThreshold), FIELD(_driverSeatDoor), FIELD(_passengerSeatDoor),
        FIELD(_driverSeatEntrance), FIELD(_vehicleEngineSound))
REFLECT(PassengerSeat, VehicleSeat, FIELD(_door), FIELD(_passengerEntrance), FIELD(_driverSeat), FIELD(_driverEntrance))

bool VehicleSeat::CanEnter(const Game::Character* character) const {
    const bool isOnItsRoof = _vehicle->GetTransform().Up().y < 0;
    return Controllable::CanEnter(character) && _vehicle->CanDrive() && !isOnItsRoof &&
           RoomOutside(*character).IsWayFree(character->WorldPosition(), WorldPosition());
}

Room VehicleSeat::RoomOutside(const Game::Character& person) const {
    Room room = Room::OfPerson(&person.GetSceneObject());
    room.left = &_vehicle->GetSceneObject();
    return room;
}

// Wishes for the place at this seat's own door first, then for those of the other seats. Without a
// character inside, or when no seat has an exit place, the result is empty and AsksToLeave ignores
// the key.
std::optional<Engine::Vector3> VehicleSeat::FindPlaceOutside() const {
    std::vector<Engine::Vector3> wishes;
    if (_exitPlace)
        wishes.push_back(_exitPlace->Position());
    for (const Controllable* other : _vehicle->Seats())
        if (const auto* seat = dynamic_cast<const VehicleSeat*>(other); seat && seat != this && seat->_exitPlace)
            wishes.push_back(seat->_exitPlace->Position());
    return wishes.empty() || !Character() ? std::nullopt : RoomOutside(*Character()).Find(WorldPosition(), wishes);
}

bool VehicleSeat::AsksToLeave(const PlayerActionInput& input) const {
    return input.contextButton && FindPlaceOutside();
}

// A wish to leave that is left over from the last character would put the new one out again.
void VehicleSeat::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    Controllable::OnEnterStarted(character, entrance);
    _shouldExit = _shouldExitFast = false;
}

void VehicleSeat::OnExitStarted() {
    constexpr float time = 0.4f;
    const auto place = FindPlaceOutside();
    if (place && Character()->Constraint())
        Character()->Constraint()->SetParent(_exitPlace, *place - _exitPlace->Position(), true, time);
}

// Place and velocity are given before the base class ends the exit, as they need the character who
// is leaving.
void VehicleSeat::OnExitFinished() {
    if (Game::Character* leaving = Character()) {
        // The car has gone on meanwhile, past walls.
        if (const auto place = RoomOutside(*leaving).Find(WorldPosition(), leaving->WorldPosition()))
            leaving->GetTransform().SetPosition(*place);
        leaving->controllerLogic->AddVelocity(_vehicle->Controller().Rigidbody().velocity);
    }
    Controllable::OnExitFinished();
}

// Nobody could help him inside.
void VehicleSeat::OnCharacterInjured() {
    if (const auto place = FindPlaceOutside())
        Character()->GetTransform().SetPosition(*place);
    Controllable::OnCharacterInjured();
}

// An Up().y above 0.7 means a tilt of less than about 45 degrees.
void VehicleSeat::OpenDoor(VehicleDoor* door) const {
    // Of a car that lies on its side it would push against the ground.
    const bool isUpright = _vehicle->GetTransform().Up().y > 0.7f;
    if (door && isUpright && NetworkEnviroment::IsHost())
        door->Open(_doorOpenedTime);
}

// Once he wants to leave, his input no longer counts: either OnFixedUpdateEvent brakes or the car
// rolls out.
void DriverSeat::ApplyInput(const PlayerInput& input) {
    if (!_shouldExit && _vehicle->CanDrive())
        _vehicle->Controller().Drive(input.speed, input.direction);
}

void DriverSeat::ApplyActionInput(const PlayerActionInput& input) {
    if (!AsksToLeave(input))
        return;
    TutorialLogic* tutorial = TutorialLogic::Current();
    if (tutorial) {
        if (tutorial->State() < TutorialState::ExitCar)
            return;
        if (Character() && Character()->battleLogic->isLocal)
            tutorial->IsExitPressed = true;
    }
    _shouldExit = true;
    // With the default threshold he jumps out at 30 km/h and the engine runs on; at 15 it is
    // switched off and the car brakes until ShouldExit lets him go. In the tutorial he waits for
    // that at any speed.
    _shouldExitFast = !tutorial && _vehicle->Speed() > _speedRolloutThreshold;
    if (!_shouldExitFast && _vehicleEngineSound)
        _vehicleEngineSound->syncData.isEngineStarted = false;
}

bool DriverSeat::CanEnter(const Game::Character* character) const {
    const TutorialLogic* tutorial = TutorialLogic::Current();
    return !(tutorial && tutorial->State() != TutorialState::EnterCar) && VehicleSeat::CanEnter(character) &&
           _vehicle->Speed() <= _speedEnterThreshold;
}

// A car that can't be driven puts him out too, but without _shouldExitFast he first waits until
// the speed is down to _speedExitThreshold.
bool DriverSeat::ShouldExit() const {
    return (_shouldExit || !_vehicle->CanDrive()) && (_shouldExitFast || _vehicle->Speed() <= _speedExitThreshold);
}

void DriverSeat::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    // Has to run before the base call, which clears _shouldExitFast. If that is still set, the car
    // is rolling out and the last driver still answers for it.
    if (_shouldExitFast)
        AnswerForImpacts(false); // whoever jumped out of it just now
    VehicleSeat::OnEnterStarted(character, entrance);
    _braking = 0;
    if (!NetworkEnviroment::IsHost())
        return;
    OpenDoor(&entrance == _driverSeatEntrance ? _driverSeatDoor : _passengerSeatDoor);
    if (_vehicleEngineSound)
        _vehicleEngineSound->syncData.isEngineStarted = true;
    AnswerForImpacts(true);
}

// Goes by LastCharacter, because after a jump nobody sits inside while the car still rolls on his
// account. OnFixedUpdateEvent lets go of it later, once the car is slow.
void DriverSeat::AnswerForImpacts(bool isDriving) const {
    const DamageType damage = RigidbodyExtensions::GetDamageType(&_vehicle->Controller().Rigidbody());
    for (RigidbodyMaterial* material : _vehicle->GetSceneObject().GetComponentsInChildren<RigidbodyMaterial>(true))
        if (isDriving)
            material->Hold({LastCharacter(), damage});
        else
            material->LetGo(LastCharacter());
}

void DriverSeat::OnExitStarted() {
    VehicleSeat::OnExitStarted();
    if (!NetworkEnviroment::IsHost())
        return;
    OpenDoor(_driverSeatDoor);
    if (!_shouldExitFast)
        AnswerForImpacts(false);
}

void DriverSeat::OnCharacterDeath() {
    VehicleSeat::OnCharacterDeath();
    if (!NetworkEnviroment::IsHost())
        return;
    if (_driverSeatDoor)
        _driverSeatDoor->OnCharacterDeath();
    AnswerForImpacts(false);
}

void DriverSeat::OnFixedUpdateEvent() {
    VehicleSeat::OnFixedUpdateEvent();
    constexpr float longestBraking = 2;
    // The order of the conditions matters: _braking grows only while he waits inside to get out.
    // After more than 2 seconds he leaves the fast way, whatever the speed.
    if (_shouldExit && HasSomeoneInside() && (_braking += fixedDeltaTime) > longestBraking && !TutorialLogic::Current())
        _shouldExitFast = true; // something pushes the car on
    // Without its driver it goes on, by his doing, until it has rolled out.
    const bool isNeeded = HasSomeoneInside() || _vehicle->Speed() > _speedExitThreshold;
    // The exchange makes this happen once. As the flag is gone before isRollingOut is worked out,
    // the car begins to brake in the same step.
    if (!isNeeded && std::exchange(_shouldExitFast, false))
        AnswerForImpacts(false);
    const bool isRollingOut = _shouldExit && _shouldExitFast;
    if ((_shouldExit && !_shouldExitFast) || !_vehicle->CanDrive() || (!HasSomeoneInside() && !isRollingOut))
        _vehicle->Controller().ApplyInput(0, 0, true);
    if (!_vehicleEngineSound)
        return;
    VehicleEngineSound::SyncData& engine = _vehicleEngineSound->syncData;
    // This can switch the engine off but never on; OnEnterStarted does that.
    engine.isEngineStarted = engine.isEngineStarted && isNeeded && _vehicle->CanDrive();
    // 20 km/h of the default 40 give a load of 0.5.
    engine.time = _vehicle->Speed() / _vehicle->Controller().MaxSpeed();
}

void PassengerSeat::ApplyActionInput(const PlayerActionInput& input) {
    if (!AsksToLeave(input))
        return;
    _shouldExit = true;
    _shouldExitFast = _vehicle->Speed() > _speedExitThreshold;
}

bool PassengerSeat::CanEnter(const Game::Character* character) const {
    return !TutorialLogic::Current() && VehicleSeat::CanEnter(character) && _vehicle->Speed() <= _speedEnterThreshold &&
           IsDriven();
}

// Unlike the driver he waits for no speed limit, so he can leave a moving car, and a dead one puts
// him out.
bool PassengerSeat::ShouldExit() const {
    return _shouldExit || _vehicle->IsDead;
}

void PassengerSeat::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    VehicleSeat::OnEnterStarted(character, entrance);
    OpenDoor(_door);
}

void PassengerSeat::OnExitStarted() {
    VehicleSeat::OnExitStarted();
    OpenDoor(_door);
}

void PassengerSeat::OnCharacterDeath() {
    VehicleSeat::OnCharacterDeath();
    if (_door)
        _door->OnCharacterDeath();
}

// The way across to the driver's seat is open only while both seats are empty; otherwise someone
// could climb in past the passenger.
void PassengerSeat::OnFixedUpdateEvent() {
    VehicleSeat::OnFixedUpdateEvent();
    if (_driverSeat && _driverEntrance)
        _driverEntrance->SetEnabled(!_driverSeat->HasSomeoneInside() && !HasSomeoneInside());
}

} // namespace Game
