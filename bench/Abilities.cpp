// What abilities bring in whole matches, as a Markdown table: five good players who have one fight five with the free
// one in its place, with the sides changed in every second match.
//
//   bench_Abilities Commando Drone         only what has these words in its name
//   MATCHES=12 JOBS=2 bench_Abilities      so many matches with each, and so many at once

#include "../tests/battle/TestMatch.h"
#include "Equipment.h"
#include "Person.h"
#include "Request.h"
#include "config/ids/IdExtensions.h"

#include <cstdio>
#include <list>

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

struct Kills {
    int own = 0, others = 0;
};

Kills Play(const AbilityData& ability, int seed) {
    TestMatch match(static_cast<std::uint64_t>(seed) * 7919, false, "Yard");
    match.Start();
    BattleManager& battle = match.Battle();
    const TeamId team = seed % 2 ? TeamId::GANG : TeamId::SWAT;
    int nextId = 1500;
    std::list<std::pair<BattleManager::Player&, Person>> people;
    for (const auto& player : battle.GetPlayers()) {
        player->aiControlled = player->isBot = false; // nobody is spared
        people.emplace_back(*player, Skill::Good).second.Join(battle, player.get());
        const bool hasIt = player->teamId == team;
        for (Character* avatar : player->avatars) {
            if (!avatar)
                continue;
            const int id = ability.AbilityId().Value();
            Equip(*avatar->firstAbility, *avatar, hasIt && IsForAttack(ability) ? id : FragGrenade, nextId);
            Equip(*avatar->secondAbility, *avatar, hasIt && !IsForAttack(ability) ? id : FieldKit, nextId);
        }
    }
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
            ++step;
            return match.result.has_value();
        },
        tooLong);
    Kills kills;
    if (match.result)
        for (const PlayerResultData& player : match.result->Rounds[0].Players)
            (player.Team == team ? kills.own : kills.others) += player.Kills();
    return kills;
}

} // namespace

int main(int count, char** words) {
    std::vector<const AbilityData*> abilities;
    const TestMatch names(1);
    for (const AbilityData* ability : Equipment(count, words).abilities)
        if (ability->equipmentType == AbilityData::EquipmentType::IsEquippable)
            abilities.push_back(ability);
    std::puts("| Ability | Price | Beside | Kills a match | Of the others | Share |\n|---|---|---|---|---|---|");
    DoAtOnce(abilities, [](const AbilityData* ability) {
        const int matches = Setting("MATCHES", 12);
        Kills all;
        for (int seed = 1; seed <= matches; ++seed) {
            const Kills kills = Play(*ability, seed);
            all.own += kills.own;
            all.others += kills.others;
        }
        const auto* free =
            AbilityIdExtensions::GetData(Data::AbilityId(IsForAttack(*ability) ? FragGrenade : FieldKit));
        std::printf("| %s | %d | %s | %.1f | %.1f | %.2f |\n", NameOf(*ability).c_str(), ability->price.Value(),
                    NameOf(*free).c_str(), static_cast<double>(all.own) / matches,
                    static_cast<double>(all.others) / matches, static_cast<double>(all.own) / std::max(1, all.others));
    });
}
