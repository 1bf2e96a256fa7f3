#pragma once

#include "battle/Room.h"
#include "characters/controllable/Controllable.h"

namespace Game {

class RigidbodyMaterial;
class Vehicle;
class VehicleDoor;
class VehicleEngineSound;

// What the places in a car share: who is inside rides along, and whoever gets out keeps the car's speed for a moment.
class VehicleSeat : public Controllable {
    REFLECTED(VehicleSeat)

public:
    Game::Vehicle& Vehicle() const { return *_vehicle; }
    bool CanEnter(const Game::Character* character) const override;
    bool ShouldExitFast() const override { return _shouldExitFast; }
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;
    void OnExitStarted() override;
    void OnExitFinished() override;
    void OnCharacterInjured() override;

protected:
    // Who wants to get out needs room for that: beside his door, on the other side, or else around the car.
    bool AsksToLeave(const PlayerActionInput& input) const;
    // Only where the match is decided; elsewhere doors follow.
    void OpenDoor(VehicleDoor* door) const;

    Game::Vehicle* _vehicle = nullptr;
    float _speedEnterThreshold = 1; // km/h
    float _speedExitThreshold = 1;
    float _doorOpenedTime = 1;               // seconds
    Engine::Transform* _exitPlace = nullptr; // beside the car
    bool _shouldExit = false;
    bool _shouldExitFast = false; // rolls out at speed

private:
    std::optional<Engine::Vector3> FindPlaceOutside() const;
    // For what lies between the two only the level counts.
    Room RoomOutside(const Game::Character& person) const;
};

class DriverSeat : public VehicleSeat {
    REFLECTED(DriverSeat)

public:
    void ApplyInput(const PlayerInput& input) override;
    void ApplyActionInput(const PlayerActionInput& input) override;
    bool CanEnter(const Game::Character* character) const override;
    bool ShouldExit() const override;
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;
    void OnExitStarted() override;
    void OnCharacterDeath() override;
    void OnFixedUpdateEvent() override;

private:
    // What the car hits is the driver's doing, as long as he sits there.
    void AnswerForImpacts(bool isDriving) const;

    float _speedRolloutThreshold = 20;
    float _braking = 0; // seconds for which he has wanted to get out
    VehicleDoor* _driverSeatDoor = nullptr;
    VehicleDoor* _passengerSeatDoor = nullptr;
    ControllableEntrance* _driverSeatEntrance = nullptr;
    VehicleEngineSound* _vehicleEngineSound = nullptr;
};

class PassengerSeat : public VehicleSeat {
    REFLECTED(PassengerSeat)

public:
    const ControllableEntrance& Entrance() const { return *_passengerEntrance; }
    bool IsDriven() const { return !_driverSeat || _driverSeat->HasSomeoneInside(); }

    void ApplyActionInput(const PlayerActionInput& input) override;
    bool CanEnter(const Game::Character* character) const override;
    bool ShouldExit() const override;
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;
    void OnExitStarted() override;
    void OnCharacterDeath() override;
    void OnFixedUpdateEvent() override;

private:
    VehicleDoor* _door = nullptr;
    ControllableEntrance* _passengerEntrance = nullptr;
    Controllable* _driverSeat = nullptr;
    ControllableEntrance* _driverEntrance = nullptr; // to the driver's seat, through this door
};

} // namespace Game
