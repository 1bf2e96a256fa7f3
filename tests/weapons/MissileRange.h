/*
 * Arms the player with throwing weapons and records what leaves them. Arm subscribes to a new
 * weapon, Throw attacks with it and returns the newest recorded missile, and LifeOf runs the match
 * until that missile is switched off.
 */
#pragma once

#include "weapons/ShootingRange.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/MissileWeapon.h"

// The player has weapons that throw something; his own one is silent.
struct MissileRange : ShootingRange {
    // These are the ids that Spawn takes. Those without a number count on from 31, so
    // ClusterGrenades is 32 and CommandoRockets 44.
    enum Weapon {
        Launcher = 11,
        Mortar = 12,
        Grenades = 31,
        ClusterGrenades,
        Mines,
        Rockets,
        GasGrenades,
        HomingRockets,
        GasEmitter,
        Barriers,
        Jumppads,
        AntigravityEmitters,
        AirStrikes,
        Charges,
        Detonators,
        CommandoRockets,
        Defenses = 51,
        FlashGrenades = 56
    };

    MissileRange() { own->weapon->SetCanUseWeapon(true); }
    Game::MissileWeapon& Arm(Weapon id) {
        Game::MissileWeapon& weapon = Spawn<Game::MissileWeapon>(id, own);
        weapon.OnThrow.Add([this](Game::Character*, Game::AbstractMissile* missile) { thrown.push_back(missile); });
        weapon.OnThrowFail.Add([this](Game::Character*) { ++failed; });
        return weapon;
    }
    Game::AbstractMissile& Throw(Game::MissileWeapon& weapon) {
        // The missile has to leave during this call. A test with a delayed throw calls Attack
        // itself and looks at thrown later.
        weapon.Attack(own, Vexnet::NetworkEnviroment::Now());
        return *thrown.back();
    }
    static bool IsInUse(const Game::AbstractMissile& missile) { return missile.IsActiveSelf(); }
    // Seconds until it is gone.
    double LifeOf(const Game::AbstractMissile& missile) {
        const double start = Now();
        match.RunUntil([&] { return !IsInUse(missile); }, 10);
        return Now() - start;
    }

    std::vector<Game::AbstractMissile*> thrown;
    int failed = 0;
    // The base constructor has filled the lists by now. The reference stays with this avatar even
    // if its player gets another.
    Game::Character& enemy = *enemies[0];
    Game::Character& ally = *friends[0];
};
