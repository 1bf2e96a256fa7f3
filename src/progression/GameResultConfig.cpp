#include "progression/GameResultConfig.h"

#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(GameResultConfig::GameResultReward, Engine::NoBase, FIELD(perWin), FIELD(perLose), FIELD(perKill),
        FIELD(perSecInGame), FIELD(perSecAlive), FIELD(winner1), FIELD(winner2), FIELD(winner3), FIELD(winner4),
        FIELD(winner5), FIELD(loser1), FIELD(loser2), FIELD(loser3), FIELD(loser4), FIELD(loser5))
REFLECT(GameResultConfig::ModeRewards, Engine::NoBase, FIELD(missionType), FIELD(softCurrency), FIELD(experience))
REFLECT(GameResultConfig::LeaderMetric, Engine::NoBase, FIELD(leaderMetricType), FIELD(name), FIELD(averageValue),
        FIELD(mvpWeight))
REFLECT(GameResultConfig, Engine::ConfigAsset, FIELD(modeRewards), FIELD(firstMatchesExperienceRewards),
        FIELD(leaderMetrics), FIELD(rouletteId), FIELD(battleRoyaleRouletteId))

GameResultConfig::MatchDoneRewardContainer::MatchDoneRewardContainer(const Meta::MatchDoneEvent& event) {
    if (event.matchType == Meta::MatchType::BattleRoyale) {
        patchRewards = event.battleRoyaleRewards.patchRewards;
        rouletteResults = event.battleRoyaleRewards.rouletteResults;
    } else if (event.matchType == Meta::MatchType::Rating) {
        patchRewards = event.ratingMatchRewards.patchRewards;
        rouletteResults = event.ratingMatchRewards.rouletteResults;
        levelupRewards = event.ratingMatchRewards.levelupRewards;
        matchRewards = event.ratingMatchRewards.rewards;
    }
}

std::string GameResultConfig::GetLeaderMetricDescriprion(Meta::LeaderMetric type) const {
    for (const LeaderMetric& metric : leaderMetrics)
        if (metric.leaderMetricType == type)
            return TextsManager::GetText(metric.name);
    return {};
}

} // namespace Game
