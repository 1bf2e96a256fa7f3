/*
 * Works out what a match pays: training cash from the reward table of the level's mode, and extra
 * cash for kills with premium weapons, read from the lives in a match's JSON document. The
 * training path goes from the level to its mission type to that mode's rewards, and ends at 0
 * where a link is missing. Kills are bounded in both, by a fixed cap or by a budget over all
 * lives.
 */
#include "progression/GameResultConfig.h"

#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/json/Json.h"
#include "engine/reflect/Needed.h"
#include "meta/MatchDoneExtensions.h"

#include <algorithm>

namespace Game {

REFLECT(GameResultConfig::GameResultReward, Engine::NoBase, FIELD(perWin), FIELD(perLose), FIELD(perKill),
        FIELD(perSecInGame), FIELD(perSecAlive), FIELD(winner1), FIELD(winner2), FIELD(winner3), FIELD(winner4),
        FIELD(winner5), FIELD(loser1), FIELD(loser2), FIELD(loser3), FIELD(loser4), FIELD(loser5))
REFLECT(GameResultConfig::ModeRewards, Engine::NoBase, FIELD(missionType), FIELD(softCurrency), FIELD(experience))
REFLECT(GameResultConfig::LeaderMetric, Engine::NoBase, FIELD(leaderMetricType), FIELD(name), FIELD(averageValue),
        FIELD(mvpWeight))
REFLECT(GameResultConfig, Engine::ConfigAsset, FIELD(modeRewards), FIELD(firstMatchesExperienceRewards),
        FIELD(leaderMetrics), FIELD(rouletteId, Engine::Needed), FIELD(battleRoyaleRouletteId, Engine::Needed),
        FIELD(trainingShare, Engine::NoPatch), FIELD(paidTrainingsPerDay, Engine::NoPatch))

GameResultConfig::MatchDoneRewardContainer::MatchDoneRewardContainer(const Meta::MatchDoneEvent& event)
    : patchRewards(MatchDoneExtensions::GetPatchRewards(event)),
      levelupRewards(MatchDoneExtensions::GetLevelUpRewards(event)),
      matchRewards(MatchDoneExtensions::GetMatchRewards(event)),
      rouletteResults(MatchDoneExtensions::GetRouletteResults(event)) {}

std::string GameResultConfig::GetLeaderMetricDescriprion(Meta::LeaderMetric type) const {
    for (const LeaderMetric& metric : leaderMetrics)
        if (metric.leaderMetricType == type)
            return TextsManager::GetText(metric.name);
    return {};
}

const GameResultConfig::ModeRewards* GameResultConfig::GetModeRewards(Data::LevelId level) const {
    const LevelData* data = LevelIdExtensions::GetData(level);
    // Without level data the predicate fails for each entry, so an unknown level gives null just
    // as an unlisted mode does. The result points into modeRewards and holds only while that
    // vector stays unchanged.
    const auto mode = std::ranges::find_if(
        modeRewards, [&](const ModeRewards& other) { return data && other.missionType == data->missionType; });
    return mode == modeRewards.end() ? nullptr : &*mode;
}

int GameResultConfig::GetTrainingCash(Data::LevelId level, bool hasWon, int kills) const {
    const ModeRewards* mode = GetModeRewards(level);
    if (!mode)
        return 0;
    const GameResultReward& cash = mode->softCurrency;
    // With perWin 100, perKill 3 and a share of 0.25, a win with 70 kills counts 60 of them: (100
    // + 180) * 0.25 = 70. A fraction is cut off, not rounded.
    kills = std::clamp(kills, 0, mostTrainingKills);
    return static_cast<int>(static_cast<float>((hasWon ? cash.perWin : cash.perLose) + kills * cash.perKill) *
                            trainingShare);
}

bool GameResultConfig::HasDoneAnything(const Engine::Json& player) {
    const auto isWorthIt = [](const Engine::Json& life) {
        return life["total_kills"].AsInt() + life["assists"].AsInt() + life["control_point_captures_count"].AsInt() > 0;
    };
    return player["score"].AsInt() > 0 || std::ranges::any_of(player["lifes"].Items(), isWorthIt);
}

// A beam's kills are among none of the kinds that a life counts: they are what is left.
static std::int64_t KillsBy(const Engine::Json& life, const std::string& slot) {
    const std::int64_t counted = life[slot + "_kills"].AsInt();
    if (slot != "primary_weapon")
        return counted;
    // Of 10 kills in total, 3 with the secondary weapon and 1 in melee leave 6 for the primary
    // one, even if its own count says 4.
    std::int64_t left = life["total_kills"].AsInt();
    for (const char* other : {"secondary_weapon_kills", "melee_kills", "explosive_kills", "physics_kills",
                              "vehicle_kills", "machine_gun_kills"})
        left -= life[other].AsInt();
    return std::max(counted, left);
}

int GameResultConfig::GetWeaponsCash(const Engine::Json& lifes, std::int64_t paidKills) {
    std::int64_t cash = 0;
    for (const Engine::Json& life : lifes.Items())
        for (const std::string slot : {"primary_weapon", "secondary_weapon"}) {
            const Data::WeaponId id(static_cast<int>(life["preset"][slot]["id"].AsInt()));
            // One budget serves all lives and both slots: with 10 left, 7 primary and 5 secondary
            // kills pay for 7 and 3, and later ones for nothing. It must not start negative, as
            // std::clamp needs its bounds in order. Kills with a weapon that has no data use it up
            // too.
            const std::int64_t kills = std::clamp<std::int64_t>(KillsBy(life, slot), 0, paidKills);
            paidKills -= kills;
            if (const WeaponData* weapon = WeaponIdExtensions::GetData(id))
                cash += kills * weapon->killReward;
        }
    return static_cast<int>(cash);
}

} // namespace Game
