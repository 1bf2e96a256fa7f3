// What abilities and weapons bring in whole matches, as a Markdown table: five good players who have one fight five
// with the free ability or the first weapon in its place. Each match is played twice, with the sides changed, so that
// it doesn't matter who has the better heroes and weapons: the free one against itself gives 1.
//
//   bench_Abilities Commando Drone         only what has these words in its name
//   WEAPONS=1 bench_Abilities Doorman      weapons instead, which are then all that both sides fire
//   MATCHES=24 JOBS=2 bench_Abilities      so many matches with each, and so many at once
//   FIRST=101 LEVEL=Depot bench_Abilities  other matches than those on which numbers were tuned
//   BOTS=1 bench_Abilities                 bots play, as they do in the place of who isn't there

#include "../tests/battle/TestMatch.h"
#include "Equipment.h"
#include "Person.h"
#include "Request.h"
#include "characters/input/PlayerActionInput.h"
#include "config/ids/IdExtensions.h"
#include "weapons/AbstractWeapon.h"

#include <cstdio>
#include <list>
#include <utility>

namespace {

using namespace Game;

constexpr int FragGrenade = 1, FieldKit = 3;   // abilities
constexpr int StandardRifle = 1, Sidekick = 7; // weapons

// What is measured: an ability or a weapon.
struct Item {
    std::string name, inPlaceOf;
    int price;
    DamageType damage;
    const AbilityData* ability = nullptr;
    const WeaponData* weapon = nullptr;
};

// What throws and fires takes the place of the grenade, whatever helps that of the kit.
bool IsForAttack(const AbilityData& ability) {
    constexpr int attack = 1;
    return ability.classType.Value() == attack;
}

void Equip(CharacterLogic::AbilityLogic& slot, Character& owner, int ability, int& nextId) {
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(ability);
    slot.ReplaceAbility(AbstractAbility::Spawn(owner, order, nextId));
    slot.Ability()->Enable();
}

const AbilityData& PlainAbility(const AbilityData& ability) {
    return *AbilityIdExtensions::GetData(Data::AbilityId(IsForAttack(ability) ? FragGrenade : FieldKit));
}

const WeaponData& PlainWeapon(const WeaponData& weapon) {
    return *WeaponIdExtensions::GetData(Data::WeaponId(weapon.IsPrimary() ? StandardRifle : Sidekick));
}

// The only one that he has.
void Arm(Character& owner, const WeaponData& weapon, int& nextId) {
    auto& order = owner.battleLogic->spawnData;
    order.primaryWeapon = order.secondaryWeapon = {.id = WeaponsDataCollection::Instance().emptyWeaponId};
    (weapon.IsPrimary() ? order.primaryWeapon : order.secondaryWeapon) = {.id = weapon.WeaponId()};
    owner.weapon->OnStart(nextId);
    owner.weapon->OnRevive();
}

struct Outcome {
    int own = 0, others = 0; // kills
    int uses = 0, byIt = 0;  // kills that the ability itself made
    double minutes = 0;      // of all who have it, while they were up
};

// Counts how often he uses something.
class Uses {
public:
    explicit Uses(const AbstractAbility& ability) : _ability(&ability) {}
    bool Look() {
        const std::optional<GameTime> last = _ability->LastUseTime();
        return std::exchange(_last, last) != last && last;
    }

private:
    const AbstractAbility* _ability;
    std::optional<GameTime> _last;
};

std::string Level() {
    const char* level = std::getenv("LEVEL");
    return level ? level : "Yard";
}

void Play(const Item& item, int number, Skill skill, Outcome& outcome) {
    const int seed = (number + 1) / 2;
    TestMatch match(static_cast<std::uint64_t>(seed) * 7919, skill == Skill::None, Level());
    match.Start();
    BattleManager& battle = match.Battle();
    const TeamId team = number % 2 ? TeamId::GANG : TeamId::SWAT;
    int nextId = 1500;
    std::list<std::pair<BattleManager::Player&, Person>> people;
    std::vector<std::pair<const Character*, Uses>> uses;
    for (const auto& player : battle.GetPlayers()) {
        player->isBot = false; // nobody is spared
        if (skill != Skill::None) {
            player->aiControlled = false;
            people.emplace_back(*player, skill).second.Join(battle, player.get());
        }
        const bool hasIt = player->teamId == team;
        for (Character* avatar : player->avatars) {
            if (!avatar)
                continue;
            if (item.weapon)
                Arm(*avatar, hasIt ? *item.weapon : PlainWeapon(*item.weapon), nextId);
            const bool isGrenade = item.ability && IsForAttack(*item.ability);
            const int id = item.ability && hasIt ? item.ability->AbilityId().Value() : 0;
            Equip(*avatar->firstAbility, *avatar, id && isGrenade ? id : FragGrenade, nextId);
            Equip(*avatar->secondAbility, *avatar, id && !isGrenade ? id : FieldKit, nextId);
            if (id)
                uses.emplace_back(avatar, *(isGrenade ? avatar->firstAbility : avatar->secondAbility)->Ability());
        }
    }
    const DamageType damage = item.damage == DamageType::None ? DamageType::Physics : item.damage; // what it throws
    for (Character* character : battle.Characters())
        if (character->Team() != team)
            character->Health()->onBecameIncapable.Add([&outcome, damage](const Health::DeathInfo& info) {
                outcome.byIt += info.damageDealer.damageType == damage;
            });
    constexpr double tooLong = 600;
    constexpr int pause = 4; // steps between two looks
    int step = 0;
    match.RunUntil(
        [&] {
            for (auto& [player, person] : people) {
                Character* own = player.ActiveAvatar();
                if (!own || battle.IsGameFinished)
                    continue;
                if (step % pause == 0)
                    own->input->ApplyInput(person.GetPlayerInput());
                own->input->ApplyActionInput(person.GetPlayerActionInput());
            }
            for (auto& [owner, use] : uses) {
                outcome.uses += use.Look();
                outcome.minutes += owner->Health()->IsCapable() * Engine::World::FixedDeltaTime / 60;
            }
            ++step;
            return match.result.has_value();
        },
        tooLong);
    if (match.result)
        for (const PlayerResultData& player : match.result->Rounds[0].Players)
            (player.Team == team ? outcome.own : outcome.others) += player.Kills();
}

} // namespace

int main(int count, char** words) {
    std::vector<Item> items;
    const TestMatch names(1);
    const Equipment equipment(count, words);
    if (Setting("WEAPONS", 0))
        for (const WeaponData* weapon : equipment.weapons)
            items.push_back({.name = NameOf(*weapon),
                             .inPlaceOf = NameOf(PlainWeapon(*weapon)),
                             .price = static_cast<int>(weapon->upgrades[0].softPrice),
                             .damage = weapon->asset->DamageType(),
                             .weapon = weapon});
    else
        for (const AbilityData* ability : equipment.abilities)
            if (ability->equipmentType == AbilityData::EquipmentType::IsEquippable)
                items.push_back({.name = NameOf(*ability),
                                 .inPlaceOf = NameOf(PlainAbility(*ability)),
                                 .price = ability->price.Value(),
                                 .damage = ability->asset->DamageType(),
                                 .ability = ability});
    std::puts("| Name | Price | Beside | Kills | Of the others | Share | Uses a minute | Kills with it |\n"
              "|---|---|---|---|---|---|---|---|");
    DoAtOnce(items, [](const Item& item) {
        const int matches = Setting("MATCHES", 12), first = Setting("FIRST", 1);
        const Skill skill = Setting("BOTS", 0) ? Skill::None : Skill::Good;
        Outcome all;
        for (int number = first; number < first + matches; ++number)
            Play(item, number, skill, all);
        std::printf("| %s | %d | %s | %.1f | %.1f | %.2f | %.1f | %.1f |\n", item.name.c_str(), item.price,
                    item.inPlaceOf.c_str(), static_cast<double>(all.own) / matches,
                    static_cast<double>(all.others) / matches, static_cast<double>(all.own) / std::max(1, all.others),
                    all.uses / std::max(1.0, all.minutes), static_cast<double>(all.byIt) / matches);
    });
}
