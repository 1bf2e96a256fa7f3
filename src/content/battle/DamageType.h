#pragma once

#include <cstdint>

namespace Game {

// What hurt somebody. Values between the marks of a band belong to it even without a name.
enum class DamageType : std::uint8_t {
    None = 0,
    Physics = 1,
    Train = 2,
    Tank = 3,
    Vehicle = 4,
    StationaryMachineGun = 5,
    WeaponButt = 6,
    ZombieMelee = 7,
    Helicopter = 8,
    WeaponStart = 10,
    SecondaryWeaponStart = 10,
    Pistol = 11,
    Knife = 12,
    SecondaryWeaponFinish = 15,
    PrimaryWeaponStart = 15,
    SMG = 16,
    AssaultRifle = 17,
    SniperRifle = 18,
    Shotgun = 19,
    HandMachineGun = 20,
    ProtoBolt = 21,
    PrimaryWeaponFinish = 31,
    MachineGun = 32,
    WeaponFinish = 40,
    ExplosiveStart = 40,
    FragGrenade = 41,
    Mine = 42,
    RPG = 43,
    ExplosivePacket = 44,
    GasGrenade = 45,
    Claymore = 46,
    AirStrike = 47,
    ImpactGrenade = 48,
    CommandoRPG = 49,
    PureExplosion = 50,
    MGLGrenade = 51,
    ExplosiveFinish = 60,
    GasEmitter = 61,
    Radiation = 62,
    PlatformsRocket = 63,
    Electric = 64,
    AntiZombie = 65,
    ZombieBoss = 66,
    SecondBreath = 67,
    Bleeding = 68,
    Heal = 69,
    Count = 70
};

class DamageTypeExtensions {
public:
    static constexpr bool IsWeapon(DamageType type) {
        return type > DamageType::WeaponStart && type < DamageType::WeaponFinish;
    }
    static constexpr bool IsPrimaryWeapon(DamageType type) {
        return type > DamageType::PrimaryWeaponStart && type < DamageType::PrimaryWeaponFinish;
    }
    static constexpr bool IsSecondaryWeapon(DamageType type) {
        return type > DamageType::SecondaryWeaponStart && type < DamageType::SecondaryWeaponFinish;
    }
    static constexpr bool IsExplosive(DamageType type) {
        return type > DamageType::ExplosiveStart && type < DamageType::ExplosiveFinish &&
               type != DamageType::GasGrenade;
    }

    // Whether what is pushed by such an impact goes on to hurt others in its name. Set in the gameplay configuration
    // and read once.
    static bool IsTransmitted(DamageType type);
    static void InitTransmittedDamageTypes();
};

} // namespace Game
