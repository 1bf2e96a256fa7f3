// Uses every ability and every weapon while something else happens to their owner, and prints what is still there once
// all should be over: things in the level, sounds, buffs, a pose, a weapon in the wrong place. Nothing should be.
//
//   bench_Leftovers Shield Ball    only what has these words in its name
//   JOBS=2 bench_Leftovers         so many matches at once

#include "Equipment.h"
#include "Request.h"
#include "abilities/AbilityRange.h"
#include "characters/FallLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/PickableLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "config/ids/IdExtensions.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"

#include <cstdio>
#include <functional>
#include <map>

namespace {

using namespace Game;

// The hero with his neighbours, and also the one who presses his buttons: events and tests set
// buttons and isFiring, and the match reads them as his input. Each use of an ability or a weapon
// gets a new one, so nothing is passed on to the next.
struct Trial : AbilityRange {
    Trial() {
        for (Character* other : {enemies[0], friends[0]})
            Harden(*other);
        // The car, the case and the enemy's hook are there from the start, even for events that
        // don't need them. So they are part of the first look and don't count as left behind.
        car = &Add("templates/vehicles/Car", Lane(0, -12) + Engine::Vector3{0, 0.8f, 0});
        money = Add("templates/levels/MoneyCase", Lane(0, -9)).GetComponent<PickableItem>();
        hook = &Spawn<AbstractWeapon>(47, enemies[0]);
    }
    // The range is a test fixture, and those can't be created without a body. Here main drives it
    // instead of the test runner.
    void TestBody() override {}
    // A press lasts for one reading, since the exchange clears it, while the trigger is held as
    // long as isFiring says so. The release is told once: when isFiring turns from true to false,
    // the next reading sees that he was firing, and the one after it doesn't.
    PlayerActionInput GetPlayerActionInput() override {
        PlayerActionInput told = std::exchange(buttons, {});
        told.fireButton = isFiring;
        told.fireButtonRelease = std::exchange(wasFiring, isFiring) && !isFiring;
        return told;
    }
    // Writes the weapon into the hero's spawn data and then lets the weapon logic start and revive
    // again, so that it equips him from there. A secondary weapon also has to be taken into the
    // hand.
    void Arm(const WeaponData& weapon) {
        auto& order = own->battleLogic->spawnData;
        (weapon.IsPrimary() ? order.primaryWeapon : order.secondaryWeapon) = {.id = weapon.WeaponId()};
        own->weapon->OnStart(nextId);
        own->weapon->OnRevive();
        if (!weapon.IsPrimary())
            own->weapon->SwitchToSecondary(false);
    }

    // All that can be seen, heard and felt, with its number.
    std::map<std::string, int> Look() const {
        // Equal names add up, and flags count as 0 or 1, so that Report can subtract two looks
        // from each other entry by entry.
        std::map<std::string, int> all;
        for (const auto* thing : Engine::Scenes::FindObjects<Engine::Transform>())
            if (const std::string& name = thing->GetSceneObject().name; name != "Scorch" && name != "Flat")
                ++all["thing " + name];
        // A sound that doesn't loop ends by itself, so only loops can be left over.
        for (const auto* source : Engine::Scenes::FindObjects<Engine::AudioSource>())
            if (source->IsPlaying() && source->loop)
                ++all["sound " + source->clip->name];
        // Covers everyone, not only the hero, as his ability may have touched others. Two people
        // with the same buff make 2.
        for (const Character* character : AllCharacters())
            for (std::size_t family = 0; family < BuffsLogic::FamiliesCount; ++family)
                if (const auto* buff = character->buffLogic->GetBuff(static_cast<BuffData::Family>(family)))
                    ++all[Engine::Format("buff {0}", buff->id.Value())];
        // From here on only the hero is looked at.
        const CharacterLogic::AnimatorLogic& params = *own->animatorLogic;
        for (const auto* param :
             {&params.canUseWeaponParam, &params.canChangeWeaponParam, &params.isMountedParam,
              &params.isChangingWeaponParam, &params.takeWeaponPreparationParam, &params.isWeaponTaken,
              &params.holdDynamicObject, &params.isReloadingParam, &params.isShockedParam, &params.isCrouchingParam})
            all["pose " + param->Name()] = own->Animator()->GetBool(param->Id());
        // These are numbers, not flags, so a difference tells how far the state is from the
        // earlier one, not how many there are.
        for (const auto* param : {&params.controllableTypeParam, &params.shieldState, &params.standUp})
            all["pose " + param->Name()] = own->Animator()->GetInteger(param->Id());
        const CharacterLogic::WeaponLogic& weapon = *own->weapon;
        all["second weapon in hand"] = weapon.sync.isSecondaryWeaponSelected;
        all["first weapon on the back"] = weapon.sync.isMainWeaponSpined;
        all["forced weapon"] = weapon.MustUseWeapon() != nullptr;
        all["aims by hand"] = weapon.IsInManualAimMode();
        // Either slot can be empty. For a weapon that exists, it matters whether its model can be
        // seen.
        for (const auto slot :
             {CharacterLogic::WeaponLogic::Slot::Primary, CharacterLogic::WeaponLogic::Slot::Secondary})
            if (const AbstractWeapon* model = weapon.GetWeapon(slot))
                all["weapon " + model->GetSceneObject().name] = model->IsActiveInHierarchy();
        all["in a seat"] = own->CurrentControllable() != nullptr;
        all["can't fall"] = own->fallLogic->IsFallingBlocked();
        all["can't turn"] = own->PBController()->IsRotationDisabled();
        all["body off"] = !own->PBController()->IsEnabled();
        all["bulletproof"] = !own->GetComponent<ColliderMaterial>()->ReceiveBulletDamage();
        all["hidden"] = !own->BattleEntity()->IsEnabled();
        return all;
    }
    std::vector<Character*> AllCharacters() const {
        std::vector<Character*> all = {own};
        all.insert(all.end(), friends.begin(), friends.end());
        all.insert(all.end(), enemies.begin(), enemies.end());
        return all;
    }

    // Called only after the first look. Look doesn't record positions, so moving the two doesn't
    // count as a difference.
    void Meet() {
        Put(*enemies[0], 7);
        Put(*friends[0], 4, 2);
    }
    // As a player does who wants his hands free.
    void CalmDown() {
        // Lets go of the trigger first, as he would otherwise keep shooting through all that
        // follows.
        isFiring = false;
        Put(*enemies[0], 50);
        // If he was killed, his buttons would do nothing until he is back.
        match.RunUntil([&] { return !own->Health()->IsDead; }, 15);
        // Asks before each press whether it is still needed, since most of these buttons switch
        // something back and forth: a second press would undo the first. After eight presses, 9.6
        // seconds, it gives up, and what is still on shows in the report.
        const auto press = [&](bool PlayerActionInput::* button, const auto& isNeeded) {
            for (int i = 0; i < 8 && isNeeded(); ++i) {
                buttons.*button = true;
                Run(1.2);
            }
        };
        const AbstractAbility* ability = first.Ability();
        press(&PlayerActionInput::contextButton, [&] { return own->CurrentControllable() != nullptr; });
        // Only for an ability that is switched off by the same button. Pressing it for another
        // kind would use it once more.
        press(&PlayerActionInput::firstAbilityButton,
              [&] { return ability && ability->IsToggleable() && ability->syncData.isActive; });
        press(&PlayerActionInput::crouchButton, [&] { return own->movement->sync.isCrouching; });
        // Goes back to the weapon he held at the start, because Look records which one is in his
        // hand.
        press(&PlayerActionInput::switchWeapon,
              [&] { return own->weapon->sync.isSecondaryWeaponSelected != hadSecondary; });
        if (money->Carrier())
            own->picker->Drop(*money);
        money->GetTransform().SetPosition(Lane(0, -9));
        own->GetTransform().SetPosition(Lane(0));
    }

    PlayerActionInput buttons;
    bool isFiring = false, wasFiring = false;
    // Set by Try before anything happens, and needed by CalmDown.
    bool hadSecondary = false;
    Engine::SceneObject* car = nullptr;
    PickableItem* money = nullptr;
    AbstractWeapon* hook = nullptr;
};

struct Event {
    const char* name;
    void (*happen)(Trial&) = [](Trial&) {
    };
    // False: the event comes during the use, after the moment that is tried. True: it comes first,
    // and the use begins in that state.
    bool isBefore = false; // the ability or the weapon is used
    // 0 means none. Only TryAbility heeds it: he shoots with this weapon for a while before he
    // uses the ability.
    int weapon = 0;        // that he draws meanwhile, like a bow
};

// Being unable to enter at this moment is fine. It is a complaint only if he may enter and the
// attempt fails nonetheless, and Report prints that even when nothing is left over.
void GetIn(Trial& trial) {
    if (trial.own->CanEnterControlable() && !trial.own->controllable->TryToEnterInControllable(
                                                *trial.car->GetComponentInChildren<ControllableEntrance>(), true))
        trial.match.complaints.push_back("can't get into the car");
}

constexpr int hailstorm = 12;
// Matches that run at once share these entries, so they mustn't hold anything that changes. An
// event is a plain function pointer: its lambda can't capture and gets all it needs from the
// trial.
const Event events[] = {
    {"nothing else"},
    {"reloads",
     [](Trial& trial) {
         // With a full magazine there would be nothing to reload. The short run lets the button be
         // read, so the reload is under way when the use begins.
         --trial.own->weapon->ActiveWeapon()->syncData.ammoAmount;
         trial.buttons.reloadWeapon = true;
         trial.Run(0.1);
     },
     true},
    {.name = "holds the button", .weapon = hailstorm},
    {"lets go of the button", [](Trial& trial) { trial.isFiring = false; }, false, hailstorm},
    {"sits in a car",
     [](Trial& trial) {
         // Two seconds to take his seat, so that the use begins inside the car. The next event
         // enters only during the use.
         GetIn(trial);
         trial.Run(2);
     },
     true},
    {"gets into a car", GetIn},
    {"is hooked",
     [](Trial& trial) {
         trial.enemies[0]->GetTransform().SetRotation(Engine::Quaternion::Euler(0, 270, 0));
         trial.hook->Attack(trial.enemies[0], Vexnet::NetworkEnviroment::Now());
     }},
    {"is knocked down",
     [](Trial& trial) {
         trial.own->fallLogic->Fall({}, 1);
     }},
    {"is stunned",
     [](Trial& trial) {
         trial.Give(Data::BuffId(2), {}, trial.enemies[0]);
     }},
    {"carries the case",
     [](Trial& trial) {
         trial.own->picker->Pick(*trial.money, true);
         trial.Run(0.2);
     },
     true},
    {"dies",
     [](Trial& trial) {
         trial.own->Health()->SetValue(0, {trial.enemies[0], DamageType::Pistol});
     }},
    {"changes weapons",
     [](Trial& trial) {
         trial.buttons.switchWeapon = true;
     }},
    {"presses again",
     [](Trial& trial) {
         trial.buttons.firstAbilityButton = true;
     }},
    {"dashes",
     [](Trial& trial) {
         trial.buttons.dashButton = true;
     }},
    {"crouches",
     [](Trial& trial) {
         trial.buttons.crouchButton = true;
     }},
    {"sees the match end",
     [](Trial& trial) {
         // After this Try neither waits nor calms down, and Report minds only the sounds.
         trial.match.Battle().FinishBattle(TeamId::GANG);
     }},
};

// What is missing among the things rests until it is needed again.
void Report(const std::string& what, const Event& event, double moment, Trial& trial,
            const std::map<std::string, int>& before) {
    // The wait ends as soon as nothing is left, so only a real leftover takes this long.
    constexpr double longest = 125; // a charge waits so long
    std::map<std::string, int> left;
    // The result of the last look stays in left, outside the lambda, so what is printed is the
    // state at the end of the wait.
    trial.match.RunUntil(
        [&, next = 0.0]() mutable {
            // A look goes through all things in the world, so it is taken twice a second and not
            // in every step.
            if (trial.Now() < next)
                return false;
            next = trial.Now() + 0.5;
            left = trial.Look();
            // Before a:2 and now a:3 b:1 leave a:+1 b:+1. What has vanished since gets a negative
            // number, as reading a missing name gives 0.
            for (const auto& [name, count] : before)
                left[name] -= count;
            // Drops what is unchanged, things of which there are fewer, and all but the sounds
            // once the match is over. A lost pose, buff or sound still counts, as -1.
            std::erase_if(left, [&](const auto& entry) {
                const bool isThing = entry.first.starts_with("thing"), isSound = entry.first.starts_with("sound");
                return entry.second == 0 || (isThing && entry.second < 0) ||
                       (trial.match.Battle().IsGameFinished && !isSound);
            });
            return left.empty();
        },
        longest);
    if (left.empty() && trial.match.complaints.empty())
        return;
    std::printf("%s, %s after %.1f s:", what.c_str(), event.name, moment);
    for (const auto& [name, more] : left)
        std::printf(" %s %+d;", name.c_str(), more);
    for (const std::string& complaint : trial.match.complaints)
        std::printf(" \"%s\"", complaint.c_str());
    std::puts("");
    // Should a later match crash, what was found until then has already been written.
    std::fflush(stdout);
}

void Try(Trial& trial, const std::string& what, const Event& event, double moment, const auto& begin) {
    trial.Run(2);
    trial.hadSecondary = trial.own->weapon->sync.isSecondaryWeaponSelected;
    const auto before = trial.Look();
    trial.Meet();
    if (event.isBefore)
        event.happen(trial);
    begin();
    trial.Run(moment);
    if (!event.isBefore)
        event.happen(trial);
    if (!trial.match.Battle().IsGameFinished) {
        trial.Run(4);
        trial.CalmDown();
    }
    Report(what, event, moment, trial, before);
}

// Equips and arms before Try takes its first look, so that the gear itself doesn't count as left
// behind.
void TryAbility(const AbilityData& data, const Event& event, double moment) {
    Trial trial;
    auto& ability = trial.Equip<AbstractAbility>(data.AbilityId());
    ability.Enable();
    if (event.weapon)
        trial.Arm(*WeaponIdExtensions::GetData(Data::WeaponId(event.weapon)));
    Try(trial, NameOf(data), event, moment, [&] {
        // He has to be shooting already when the ability interrupts him.
        if (event.weapon) {
            trial.isFiring = true;
            trial.Run(0.6);
        }
        // Fully charged and at half health, so that neither a missing charge nor full health keeps
        // an ability from having an effect.
        ability.syncData.ultimateProgress = 1;
        trial.own->Health()->ForceSetValue(trial.own->Health()->GetMaxValue() / 2, {});
        trial.buttons.firstAbilityButton = true;
    });
}

// The trigger stays pressed until the event or CalmDown releases it.
void TryWeapon(const WeaponData& data, const Event& event, double moment) {
    Trial trial;
    trial.Arm(data);
    Try(trial, NameOf(data), event, moment, [&] { trial.isFiring = true; });
}

} // namespace

int main(int count, char** words) {
    // Takes its own options out of the words and lowers the count, so that only names are left for
    // Equipment. If there are none, everything is tried.
    testing::InitGoogleMock(&count, words);
    // Provides the world from which the equipment's names and data are read, so it is made first
    // and lives until the end.
    const TestMatch names(1);
    const Equipment equipment(count, words);
    // Each part is one event at one moment, tried with all the equipment: three moments and 16
    // events make 48 parts.
    std::vector<std::pair<const Event*, double>> parts;
    for (const double moment : {0.1, 0.7, 1.5})
        for (const Event& event : events)
            parts.emplace_back(&event, moment);
    DoAtOnce(parts, [&](const auto& part) {
        const auto& [event, moment] = part;
        for (const AbilityData* ability : equipment.abilities)
            TryAbility(*ability, *event, moment);
        for (const WeaponData* weapon : equipment.weapons)
            TryWeapon(*weapon, *event, moment);
    });
}
