#pragma once

namespace Game {

// The steps of the tutorial, in their order.
enum class TutorialState {
    None = 0,
    Start = 1,
    RunToObjectives = 2,
    RunAndKill = 3,
    RunToCar = 4,
    EnterCar = 5,
    DriveForward = 6,
    ExitCar = 7,
    RunToThrowGrenade = 8,
    ThrowGrenade = 9,
    KillAllByGrenade = 10,
    RunToMachineGun = 11,
    EnterMachineGun = 12,
    FireMachineGun = 13,
    KillAllFromMachineGun = 14,
    Finish = 15
};

} // namespace Game
