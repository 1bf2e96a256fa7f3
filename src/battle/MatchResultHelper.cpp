/*
 * Condenses what a match left in the BattleManager into plain result records. GenerateMatchResult
 * fills in the match itself, then for each player MakePlayerResult gathers his card, fairness and
 * lives, and MakePatches his badges. The methods of PlayerResultData add up the lives on each
 * call, so there is no total per player to keep in step. Two events frame the work, and the second
 * hands the complete result to its listeners.
 */
#include "battle/MatchResultHelper.h"

#include "battle/FairPlay.h"
#include "battle/events/DanceFloor.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Game {

using Player = BattleManager::Player;
using Life = PlayerResultData::Life;

namespace {

// The index into kills is the number of the DamageType, so the predicate is asked about each index
// cast back to the enum.
template <class Belongs>
int SumKills(const Player::Stats& stats, Belongs belongs) {
    int sum = 0;
    for (std::size_t i = 0; i < stats.kills.size(); ++i)
        if (belongs(static_cast<DamageType>(i)))
            sum += stats.kills[i];
    return sum;
}

int KillsBy(const Player::Stats& stats, DamageType type) {
    return stats.kills[static_cast<std::size_t>(type)];
}

Life MakeLife(const Player::Stats& stats) {
    Life life;
    // A life without a meta preset keeps the default one.
    if (stats.metaPreset)
        life.Preset = *stats.metaPreset;
    life.TotalKills = stats.TotalKills();
    life.PrimaryWeaponKills = SumKills(stats, DamageTypeExtensions::IsPrimaryWeapon);
    life.SecondaryWeaponKills = SumKills(stats, DamageTypeExtensions::IsSecondaryWeapon);
    life.MeleeKills = KillsBy(stats, DamageType::WeaponButt) + KillsBy(stats, DamageType::Knife);
    life.ExplosiveKills = SumKills(stats, DamageTypeExtensions::IsExplosive);
    life.PhysicsKills = KillsBy(stats, DamageType::Physics);
    life.VehicleKills = KillsBy(stats, DamageType::Vehicle);
    life.MachineGunKills = KillsBy(stats, DamageType::StationaryMachineGun);
    life.SniperKills = stats.SniperKills;
    life.Assists = stats.Assists;
    life.IsDead = stats.IsDead;
    life.LootCount = stats.LootCount;
    life.Injures = stats.Injures;
    life.Cures = stats.Cures;
    life.MoneyCaseScore = stats.MoneyCaseScore;
    life.KillsDuringControlPointDefense = stats.KillsDuringControlPointDefense;
    life.ControlPointCapturesCount = stats.ControlPointCapturesCount;
    // The cast drops the fraction, so 12.9 becomes 12.
    life.ControlPointCaptureTime = static_cast<int>(stats.ControlPointCaptureTime);
    life.DamageIncome = stats.IncomeDamage;
    life.ManDamageOutcome = stats.OutcomeManDamage;
    life.VehicleDamageOutcome = stats.OutcomeVehicleDamage;
    life.DistanceTravelledWalking = stats.DistanceTravelledWalking;
    life.DistanceTravelledDriving = stats.DistanceTravelledDriving;
    life.ZombieKills = stats.ZombieKillsStat;
    return life;
}

// Takes the player as not const because the fairness check needs him so. The BattleManager and its
// game logic must still exist, as the position is asked of them.
PlayerResultData MakePlayerResult(Player& player) {
    PlayerResultData result;
    result.PlayerIsFair = MatchResultHelper::CheckPlayerIsFair(player);
    result.PlayerId = player.id;
    result.GroupIndex = player.groupIndex;
    result.IsBot = player.isBot;
    result.Team = player.teamId;
    result.Tag = player.tag;
    result.TagColor = player.tagColor;
    result.Name = player.name;
    result.CountryCode = player.countryCode;
    result.AvatarId = player.avatarId.Value();
    result.AvatarFrameLevel = player.avatarFrameLevel;
    result.AvatarFrameGrade = player.avatarFrameGrade;
    result.Rating = player.rating;
    result.Experience = player.experience;
    result.ActivePreset = player.activePreset;
    for (const Player::Stats& stats : player.stats)
        result.Lifes.push_back(MakeLife(stats));
    result.Score = player.Score;
    result.Position = BattleManager::Instance()->GameLogic()->GetPosition(player);
    // The module may be absent, and then the list of event results stays empty.
    if (const auto* dances = BattleManager::Instance()->GetModule<DanceFloorBattleManagerModule>())
        result.GamePlayEventMatchResults.push_back(dances->GetMatchResult(player));
    result.InGameDuration = static_cast<int>(player.InGameDuration);
    result.InGameAliveDuration = static_cast<int>(player.InGameAliveDuration);
    return result;
}

// The state lists a badge once for each time it was received, and here equal ones are counted
// together in the order of their first appearance. Badges 7, 9, 7 become 7 with amount 2 and 9
// with amount 1.
PlayerPatches MakePatches(const Player& player) {
    PlayerPatches result;
    result.PlayerId = player.id;
    for (const Data::PatchId patch : player.patchState.Patches()) {
        const auto known = std::find_if(result.Patches.begin(), result.Patches.end(),
                                        [&](const auto& entry) { return entry.Id == patch.Value(); });
        if (known == result.Patches.end())
            result.Patches.push_back({patch.Value(), 1});
        else
            ++known->Amount;
    }
    // The index is the counter's id. Counters at 0 or below and those that are not persistent are
    // left out, so a missing id means there is nothing to carry on from.
    for (int id = 0; id < PlayerPatchState::CountersCount; ++id) {
        const int value = player.patchState.GetCounter(static_cast<PatchCounterId>(id));
        if (value >= 1 && PatchCounterExtentions::IsPersistent(static_cast<PatchCounterId>(id)))
            result.PatchesCounters.push_back({id, value});
    }
    return result;
}

// Takes a pointer to a member of Life. The cast lets a bool count as 0 or 1, which is how Deaths
// counts the lives that ended.
template <class Value>
int SumLifes(const PlayerResultData& player, Value value) {
    int sum = 0;
    for (const Life& life : player.Lifes)
        sum += static_cast<int>(life.*value);
    return sum;
}

} // namespace

int PlayerResultData::Kills() const {
    return SumLifes(*this, &Life::TotalKills);
}

// Adds up over lives and damage types, so only the kind of zombie is left as key. A kind that was
// not killed has no entry.
std::map<int, int> PlayerResultData::ZombieKills() const {
    std::map<int, int> kills;
    for (const Life& life : Lifes)
        for (const auto& [kind, byDamage] : life.ZombieKills)
            for (const auto& [damage, count] : byDamage)
                kills[kind] += count;
    return kills;
}

// Kills() is of people alone, so the zombies are added on top.
int PlayerResultData::AllKills() const {
    int kills = Kills();
    for (const auto& [kind, count] : ZombieKills())
        kills += count;
    return kills;
}

// Three lives of which the last goes on give 2.
int PlayerResultData::Deaths() const {
    return SumLifes(*this, &Life::IsDead);
}

int PlayerResultData::Assists() const {
    return SumLifes(*this, &Life::Assists);
}

bool MatchResultHelper::CheckPlayerIsFair(Player& player) {
    return FairPlayAnalizer::CheckReportsForFairPlay(BotDetectionReport(player), AFKDetectionReport(player));
}

// The first event is raised before anything is read, so what its listeners still change in the
// battle gets into the result. There must be a BattleManager with game logic by then.
MatchResultsData MatchResultHelper::GenerateMatchResult() {
    OnMatchResultGenerationStarted.Raise();
    const BattleManager& battle = *BattleManager::Instance();
    MatchResultsData result;
    result.MatchId = _matchInfo->MatchId;
    result.MatchType = _matchInfo->matchType;
    result.MatchEventId = _matchInfo->matchEventId.Value();
    result.LevelId = _matchInfo->LevelId;
    result.Secret = _matchInfo->Secret;
    result.Region = _matchInfo->Region;
    result.Winners = battle.WinnerTeam;
    // Without scores both stay 0.
    if (battle.GameLogic()->HasScores()) {
        result.GangScore = battle.GameLogic()->GetTeamScore(TeamId::GANG);
        result.SwatScore = battle.GameLogic()->GetTeamScore(TeamId::SWAT);
    }
    // The rules of the mode can add to or replace what is set so far. Time, cheats and the round
    // are set afterwards and so are not theirs to decide.
    battle.GameLogic()->AddToResult(result);
    result.MatchTime = Vexnet::NetworkEnviroment::Now().InWholeSeconds();
    result.UsedCheats = battle.UsedCheats;
    // The whole match is reported as one round with the same winners.
    RoundResultsData& round = result.Rounds.emplace_back();
    round.Winners = battle.WinnerTeam;
    for (const auto& player : _players) {
        round.Players.push_back(MakePlayerResult(*player));
        result.PlayerPatches.push_back(MakePatches(*player));
    }
    // A missing history is logged, and the result still goes out with an empty one.
    if (const Game::BattleHistory* history = battle.History())
        result.BattleHistory = history->log;
    else
        Engine::Log::Error("BattleManager.Instance.History == null");
    OnMatchResultGenerationFinished.Raise(result);
    return result;
}

} // namespace Game
