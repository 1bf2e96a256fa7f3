#pragma once

namespace Game {

// What developers can ask of a running match.
enum class CheatCommand : int {
    EndZombieWave = 0,
    RandomWeapon = 1,
    RandomAbility = 2,
    MakeMeStronk = 3,
    MakeMeImba = 4,
    ReviveMe = 5,
    Win = 6,
    Loose = 7,
    KillSelf = 8,
    TestRequest = 9,
    Count = 10
};

} // namespace Game
