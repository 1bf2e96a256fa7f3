// What abilities bring in whole matches, as a Markdown table: five good players who have one fight five with the free
// one in its place. Each match is played twice, with the sides changed, so that it doesn't matter who has the better
// heroes and weapons: the free one against itself gives 1.
//
//   bench_Abilities Commando Drone         only what has these words in its name
//   MATCHES=24 JOBS=2 bench_Abilities      so many matches with each, and so many at once
//   BOTS=1 bench_Abilities                 bots play, as they do in the place of who isn't there

#include "../tests/battle/TestMatch.h"
#include "Equipment.h"
#include "Person.h"
#include "Request.h"
#include "config/ids/IdExtensions.h"

#include <cstdio>
#include <list>
#include <utility>

namespace {

using namespace Game;

constexpr int FragGrenade = 1, FieldKit = 3;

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

void Play(const AbilityData& ability, int number, Skill skill, Outcome& outcome) {
    const int seed = (number + 1) / 2;
    TestMatch match(static_cast<std::uint64_t>(seed) * 7919, skill == Skill::None, "Yard");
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
            const int id = ability.AbilityId().Value();
            Equip(*avatar->firstAbility, *avatar, hasIt && IsForAttack(ability) ? id : FragGrenade, nextId);
            Equip(*avatar->secondAbility, *avatar, hasIt && !IsForAttack(ability) ? id : FieldKit, nextId);
            if (hasIt)
                uses.emplace_back(avatar,
                                  *(IsForAttack(ability) ? avatar->firstAbility : avatar->secondAbility)->Ability());
        }
    }
    const DamageType ownDamage = ability.asset->DamageType();
    const DamageType damage = ownDamage == DamageType::None ? DamageType::Physics : ownDamage; // what it throws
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
    std::vector<const AbilityData*> abilities;
    const TestMatch names(1);
    for (const AbilityData* ability : Equipment(count, words).abilities)
        if (ability->equipmentType == AbilityData::EquipmentType::IsEquippable)
            abilities.push_back(ability);
    std::puts("| Ability | Price | Beside | Kills | Of the others | Share | Uses a minute | Kills with it |\n"
              "|---|---|---|---|---|---|---|---|");
    DoAtOnce(abilities, [](const AbilityData* ability) {
        const int matches = Setting("MATCHES", 12);
        const Skill skill = Setting("BOTS", 0) ? Skill::None : Skill::Good;
        Outcome all;
        for (int number = 1; number <= matches; ++number)
            Play(*ability, number, skill, all);
        const auto* free =
            AbilityIdExtensions::GetData(Data::AbilityId(IsForAttack(*ability) ? FragGrenade : FieldKit));
        std::printf("| %s | %d | %s | %.1f | %.1f | %.2f | %.1f | %.1f |\n", NameOf(*ability).c_str(),
                    ability->price.Value(), NameOf(*free).c_str(), static_cast<double>(all.own) / matches,
                    static_cast<double>(all.others) / matches, static_cast<double>(all.own) / std::max(1, all.others),
                    all.uses / all.minutes, static_cast<double>(all.byIt) / matches);
    });
}
