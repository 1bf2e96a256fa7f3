// What weapons and abilities do in running matches, as Markdown tables for whoever changes their numbers.
// `bench_Weapons Doorman Rocket` measures only what has these words in its name. A dash: not within the time.

#include "Equipment.h"
#include "abilities/AbilityRange.h"
#include "abilities/concrete/HeavyLifterAbility.h"
#include "abilities/concrete/MineAbility.h"
#include "abilities/concrete/MinedropAbility.h"
#include "characters/FallLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/RemoteControllable.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scene.h"
#include "weapons/special/GravityGunWeapon.h"

#include <cmath>
#include <cstdio>
#include <functional>

namespace {

using namespace Game;
using Engine::Vector3;

// Stages short fights between the player and one passive enemy and prints how they end. Each
// measurement builds a fresh Duel, arms it, and runs its match with a condition that is also the
// hand of the player: it aims, presses buttons and moves the enemy while it is asked whether to
// stop. Shoot and OpeningDistance serve the weapons, Use the abilities; MeasureWeapon and
// MeasureAbility turn their results into table rows. As nothing is carried from one Duel to the
// next, rows can be added or reordered freely, but the columns must stay in the order of the
// headings in main.
enum class Pose { Stands, Runs, Crouches, BehindLowCover, InCar };

// The player faces one enemy, who does nothing. A friend stands beside that one.
struct Duel : AbilityRange {
    explicit Duel(float distance, Pose pose = Pose::Stands, int heroLevel = 1) : _distance(distance) {
        own->weapon->SetCanUseWeapon(true); // not yet
        const int health = HeroIdExtensions::GetData(Data::HeroId(1))->DisplayedHealth(heroLevel);
        // Health that grew back would lengthen slow kills and blur the damage.
        enemy.healthRegeneration->_disableRegeneration = true;
        enemy.Health()->SetMaxValue(health);
        enemy.Health()->ForceSetValue(health, {});
        Place();
        Put(friendly, distance, 1.5f);
        PlayerActionInput crouch;
        crouch.crouchButton = pose == Pose::Crouches;
        enemy.input->ApplyActionInput(crouch);
        if (pose == Pose::BehindLowCover) {
            auto& wall = Engine::SceneObject::Create("Wall");
            // The wall is 1 m high, so its centre is half a metre up. For an enemy at 10 m it
            // stands at 9.2 m, between him and the player.
            wall.GetTransform().SetPosition(Lane(distance - 0.8f) + Vector3{0, 0.5f, 0});
            wall.AddComponent<Engine::BoxCollider>().SetSize({0.4f, 1, 3});
        }
        if (pose == Pose::InCar) {
            // The friend leaves his place beside the enemy, where the car would appear. The enemy
            // waits 3 m behind the car's place, gets in, and three seconds pass before anything is
            // measured.
            Put(friendly, 0, -9);
            Put(enemy, distance + 3);
            const auto& car = Add("templates/vehicles/Car", Lane(distance) + Vector3{0, 0.8f, 0});
            enemy.controllable->EnterControllable(*car.GetComponentInChildren<ControllableEntrance>(), true);
            Run(3);
        }
    }
    void TestBody() override {}
    // Hands the buttons over once and clears them, so a press lasts for one query and has to be
    // set again to be held.
    PlayerActionInput GetPlayerActionInput() override { return std::exchange(buttons, {}); }

    void Place() { Put(enemy, _distance); }
    // The first one fires by itself, as in every match.
    void Arm(const WeaponData* weapon, int level) {
        // Both slots are emptied first, so that the given weapon is the only one. Null leaves both
        // empty, as Use needs it: then the damage comes from the ability alone.
        auto& order = own->battleLogic->spawnData;
        order.primaryWeapon = order.secondaryWeapon = {.id = WeaponsDataCollection::Instance().emptyWeaponId};
        if (weapon)
            (weapon->IsPrimary() ? order.primaryWeapon : order.secondaryWeapon) = {
                .id = weapon->WeaponId(), .level = CharacterSpawnData::LevelInBattle(level)};
        own->weapon->OnStart(nextId);
        own->weapon->OnRevive();
    }
    // Something to lift or throw.
    void AddBarrel() { Add("templates/props/Barrel", Lane(3, 0.5f)); }

    Character& enemy = *enemies[0];
    Character& friendly = *friends[0];
    PlayerActionInput buttons;

private:
    float _distance;
};

// Negative seconds mean that the enemy outlived the time limit, which MeanTime turns into
// infinity.
struct Kill {
    double seconds = -1;
    int firstHit = 0; // all bullets of the shot
};

// To and fro across the line of fire.
void Dodge(Character& enemy, double time) {
    PlayerInput run;
    // Changes direction every 0.8 seconds: at 2.0 the remainder is 0.4 and he runs towards 0, at
    // 2.5 it is 0.9 and he runs back.
    run.direction = std::fmod(time, 1.6) < 0.8 ? 0 : 180;
    run.speed = 1;
    enemy.input->ApplyInput(run);
}

// A shot that is drawn like a bow flies as far as the charge tells, from 0 to 1.
Kill Shoot(std::uint64_t seed, const WeaponData& weapon, int level, float distance, Pose pose, int heroLevel,
           float charge = 1) {
    Duel duel(distance, pose, heroLevel);
    // Seeded only once the duel is set up, so that random numbers drawn during the set-up don't
    // shift the fight.
    Engine::Random::Rules().Seed(seed);
    duel.Arm(&weapon, level);
    AbstractWeapon& gun = *duel.own->weapon->ActiveWeapon();
    // At short distances a blow would otherwise mix with the shots.
    gun.MeleeWeapon = nullptr;
    const bool lifts = dynamic_cast<GravityGunWeapon*>(&gun);
    if (lifts)
        duel.AddBarrel();
    duel.own->weapon->SetCanUseWeapon(true);
    duel.Run(1.2);
    duel.own->weapon->SetCanUseWeapon(false);
    Kill kill;
    double hitAt = -1;
    duel.enemy.Health()->onValueChanged.Add([&](const Health::ChangeInfo& change) {
        // Time stands still within a step, so the exact comparison gathers what lands together:
        // eight pellets of 12 in one step make 96, while a bullet of the next step no longer
        // counts.
        if (hitAt < 0 || hitAt == duel.Now())
            kill.firstHit += change.delta;
        hitAt = hitAt < 0 ? duel.Now() : hitAt;
    });
    const double start = duel.Now();
    double chargedAt = start;
    // Asked again and again by RunUntil, and so also the place where the enemy runs and the player
    // aims and fires. Weapons without manual shooting need no button.
    const auto isDead = [&] {
        if (pose == Pose::Runs)
            Dodge(duel.enemy, duel.Now() - start);
        if (gun.IsManualShooting()) {
            const Vector3 way = duel.enemy.WorldPosition() - duel.own->WorldPosition();
            duel.input.direction = Engine::Quaternion::LookRotation({way.x, 0, way.z}).Yaw();
            // Follows the clock while the force is too low and stops when the charge is reached.
            // From then on the short wait runs, after which the button is released; when the force
            // drops after the shot, it all begins anew.
            if (gun.syncData.manualFireForce < charge)
                chargedAt = duel.Now();
            const bool isReady = duel.Now() > chargedAt + (lifts ? 0.5 : 0.02); // a lifted thing is at hand
            (isReady ? duel.buttons.fireButtonRelease : duel.buttons.fireButton) = true;
        }
        return duel.enemy.Health()->IsDead;
    };
    // After 12 seconds without a kill the seconds stay at -1.
    if (duel.match.RunUntil(isDead, 12))
        kill.seconds = duel.Now() - start;
    return kill;
}

// From how far away it opens fire on who comes nearer.
int OpeningDistance(const WeaponData& weapon) {
    const int reach = static_cast<int>(weapon.numericalProperties.front().valueMin);
    Duel duel(static_cast<float>(reach));
    duel.Arm(&weapon, 1);
    const AbstractWeapon& gun = *duel.own->weapon->ActiveWeapon();
    // Out of the lane, in which the enemy is about to come nearer.
    duel.Put(duel.friendly, 0, -3);
    duel.Run(1);
    const int full = gun.syncData.ammoAmount;
    // The enemy comes a metre nearer every 0.6 seconds. With a reach of 15 and the first shot at
    // 12, the result is 12. It can't exceed the reach on the card, as the search starts there, and
    // 0 means that no shot fell down to 2 m.
    for (int distance = reach; distance > 1; --distance) {
        duel.Put(duel.enemy, static_cast<float>(distance));
        // Lost health counts too, for weapons whose use doesn't show in the ammunition.
        if (duel.match.RunUntil([&] { return gun.syncData.ammoAmount < full || duel.Lost(duel.enemy) > 0; }, 0.6))
            return distance;
    }
    return 0;
}

struct Effect {
    // The own side is the friend and the player together.
    int damage = 0, ownSide = 0;
    // The farthest he got from his place, not the length of his way.
    float moved = 0; // metres
    double down = 0; // seconds that the enemy lay on the ground
};

// Turns towards the enemy whatever the player controls at the moment: the driven object of a
// remote control, or else himself. On foot he only turns and stays where he is. It sets the
// ability button to true or false, so Use has to call it before its own press.
void Steer(Duel& duel) {
    auto* remote = dynamic_cast<RemoteControllable*>(duel.own->CurrentControllable());
    const Engine::Transform& steered = remote ? remote->DrivenObject()->GetTransform() : duel.own->GetTransform();
    const Vector3 way = duel.enemy.GetTransform().Position() - steered.Position();
    // At a height of 5 m the drone aims 6.4 m ahead. With the enemy 7 m away, 0.6 m are left,
    // which is near enough to fire. Past the point the value is negative and the drone flies back.
    const float left = std::hypot(way.x, way.z) - (remote ? 1.28f * steered.Position().y : 0); // a drone fires ahead
    duel.input.direction = Engine::Quaternion::LookRotation({way.x, 0, way.z}).Yaw();
    duel.input.speed = duel.own->CurrentControllable() ? std::clamp(left, -1.0f, 1.0f) : 0;
    duel.buttons.firstAbilityButton = remote && std::abs(left) < 0.7f;
}

// The ability is used whenever it can be. The enemy suffers, but doesn't die, and is put back every five seconds.
Effect Use(const AbilityData& data, float distance, double seconds, Pose pose = Pose::Stands) {
    Duel duel(distance, pose);
    duel.Arm(nullptr, 0);
    auto& ability = duel.Equip<AbstractAbility>(data.AbilityId());
    ability.Enable();
    const bool isLifter = dynamic_cast<HeavyLifterAbility*>(&ability);
    if (isLifter)
        duel.AddBarrel();
    duel.Run(1.5);
    // Given once, so the first use is ready at the start and later ones have to be earned within
    // the time.
    ability.syncData.ultimateProgress = 1;
    Effect effect;
    const auto count = [](Character& character, int& sum) {
        character.Health()->onValueChanged.Add([&](const Health::ChangeInfo& change) {
            sum += std::max(0, change.delta);
            // Only losses heal him. Should the healing itself be reported as a change, its delta
            // isn't above zero, so it neither counts nor heals again.
            if (change.delta > 0)
                character.Health()->ForceSetValue(character.Health()->GetMaxValue(), {});
        });
    };
    count(duel.enemy, effect.damage);
    count(duel.friendly, effect.ownSide);
    count(*duel.own, effect.ownSide);
    // A trap needs somebody who walks into it, so the enemy goes along the lane at half speed. His
    // own steps would pass for a push, which is why a trap's moved stays 0.
    const bool isTrap = dynamic_cast<MineAbility*>(&ability) || dynamic_cast<MinedropAbility*>(&ability);
    PlayerInput walk;
    walk.direction = 270;
    walk.speed = isTrap ? 0.5f : 0;
    duel.enemy.input->ApplyInput(walk);
    double placed = duel.Now(), pressed = 0;
    // The condition never holds, so the match runs for the full time and the lambda merely acts
    // along with it.
    duel.match.RunUntil(
        [&] {
            if (duel.Now() > placed + 5) {
                placed = duel.Now();
                duel.Place();
            }
            Steer(duel);
            // The lifter is pressed even while active, since a thing that was lifted must also be
            // thrown, but at most once a second. Other abilities wait until they have ended.
            if (ability.CanUse(*duel.own) && (isLifter ? duel.Now() > pressed + 1 : !ability.IsActive())) {
                duel.buttons.firstAbilityButton = true;
                pressed = duel.Now();
            }
            const Vector3 way = duel.enemy.GetTransform().Position() - Duel::Lane(distance);
            effect.moved = std::max(effect.moved, isTrap ? 0 : std::hypot(way.x, way.z));
            // Sums the steps in which he lies: with steps of 0.02 seconds, 50 of them make one
            // second.
            effect.down += duel.enemy.fallLogic->IsFell() ? Engine::World::FixedDeltaTime : 0;
            return false;
        },
        seconds);
    return effect;
}

// The mean of three fights, or nothing.
double MeanTime(const WeaponData& weapon, int level, float distance, Pose pose, int heroLevel, float charge) {
    double sum = 0;
    // Fixed seeds make two runs of the bench comparable. One fight without a kill spoils the mean,
    // so the rest is skipped.
    for (const std::uint64_t seed : {1, 2, 3}) {
        const double seconds = Shoot(seed, weapon, level, distance, pose, heroLevel, charge).seconds;
        if (seconds < 0)
            return INFINITY;
        sum += seconds;
    }
    return sum / 3;
}

// By somebody who knows how far to draw it.
void PrintTime(const WeaponData& weapon, int level, float distance, Pose pose = Pose::Stands, int heroLevel = 1) {
    double best = MeanTime(weapon, level, distance, pose, heroLevel, 1);
    // The fastest kill of five charges counts. Infinity loses against any real time, so a dash
    // appears only if no charge killed in all three fights.
    if (weapon.asset->IsManualShooting() && !dynamic_cast<const GravityGunWeapon*>(weapon.asset))
        for (const float charge : {0.2f, 0.4f, 0.6f, 0.8f})
            best = std::min(best, MeanTime(weapon, level, distance, pose, heroLevel, charge));
    // The dash's format takes no number, and printf ignores the one left over.
    std::printf(std::isinf(best) ? " - |" : " %.2f |", best);
}

void MeasureWeapon(const WeaponData& weapon) {
    // Levels count from 1 and the first upgrade is level 1, so the size is also the last level.
    const int last = static_cast<int>(weapon.upgrades.size());
    const auto* reach = &weapon.numericalProperties.front();
    // Weapons that fire by themselves are tried well within their reach, at 12 m for a reach of
    // 20; the manual ones at the full reach.
    const float near = reach->valueMin * (weapon.asset->IsManualShooting() ? 1.0f : 0.6f);
    std::printf("| %s | %d | %d / %d | %.0f / %d |", NameOf(weapon).c_str(), weapon.upgrades[0].softPrice,
                weapon.upgrades[0].powerModifier, Shoot(1, weapon, 1, near, Pose::Stands, 1).firstHit, reach->valueMin,
                OpeningDistance(weapon));
    for (const float distance : {4, 10, 18, 28, 45})
        PrintTime(weapon, 1, distance);
    std::printf(" %.0f |", near);
    PrintTime(weapon, 1, near);
    PrintTime(weapon, 1, near, Pose::Runs);
    PrintTime(weapon, 1, near, Pose::Crouches);
    PrintTime(weapon, 1, near, Pose::BehindLowCover);
    PrintTime(weapon, 1, near, Pose::InCar);
    PrintTime(weapon, last, near);
    PrintTime(weapon, last, near, Pose::Stands, 5);
    std::printf("\n");
    std::fflush(stdout);
}

void MeasureAbility(const AbilityData& ability) {
    constexpr double once = 12, twoMinutes = 120;
    Effect best;
    float place = 5;
    std::string damages;
    for (const float distance : {1.5f, 5.0f, 10.0f, 16.0f}) {
        const Effect effect = Use(ability, distance, once);
        damages += Engine::Format(" {0} |", effect.damage);
        // Damage decides, and the movement only where damage is equal: 0 damage with 3 m beats 0
        // with 1 m. On a full tie the nearer place stays, and if nothing has any effect it is 5 m.
        if (std::tie(effect.damage, effect.moved) > std::tie(best.damage, best.moved)) {
            best = effect;
            place = distance;
        }
    }
    // Judged by the best place alone, and before the four further runs, one of which takes two
    // minutes of the match.
    if (best.damage + best.ownSide == 0 && best.moved < 0.5f)
        return;
    std::printf("| %s | %d |%s", NameOf(ability).c_str(), ability.price.Value(), damages.c_str());
    // The long run covers two minutes and is halved: 3000 damage prints as 1500.
    std::printf(" %d | %d | %d | %.0f | %.1f | %.1f | %d |\n", Use(ability, place, once, Pose::Crouches).damage,
                Use(ability, place, once, Pose::BehindLowCover).damage, Use(ability, place, once, Pose::InCar).damage,
                Use(ability, place, twoMinutes).damage / 2.0, best.moved, best.down, best.ownSide);
    std::fflush(stdout);
}

} // namespace

int main(int count, char** words) {
    // Takes its own flags out of the words, so it must come before Equipment reads the rest as
    // names.
    testing::InitGoogleMock(&count, words);
    const TestMatch names(1);
    const Equipment equipment(count, words);
    std::puts(
        R"(Seconds to kill, from the moment the enemy is in sight. At the place in column "at" also who runs to and fro,
crouches, stands behind a low wall or sits in a car, then with the weapon's last level, and that against a hero of the last level.

| Weapon | Price | Damage: card / hit | Reach: card / opens fire | 4 m | 10 m | 18 m | 28 m | 45 m | at | standing | running | crouched | low cover | in a car | best weapon | both best |
|---|---|---|---|---|---|---|---|---|---|---|---|---|---|---|---|---|)");
    for (const WeaponData* weapon : equipment.weapons)
        MeasureWeapon(*weapon);
    std::puts(R"(
Damage in the first 12 seconds, and at the best of these places in a minute; how far it moves the enemy in metres, how
long he lies on the ground, and what the own side suffers. Abilities that do nothing to an enemy are left out.

| Ability | Price | 1.5 m | 5 m | 10 m | 16 m | crouched | low cover | in a car | a minute | moves | down | own side |
|---|---|---|---|---|---|---|---|---|---|---|---|---|)");
    // Each call prints and flushes its own row, so finished ones can be read while the next is
    // measured.
    for (const AbilityData* ability : equipment.abilities)
        MeasureAbility(*ability);
}
