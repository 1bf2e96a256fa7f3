#pragma once

#include "content/battle/MissionType.h"
#include "core/frame/ConfigSingleton.h"
#include "meta/messages/MatchResults.h"

#include <string>
#include <vector>

namespace Engine {
class Json;
}

namespace Game {

// What matches bring. The meta server does the sums; the client shows what came of them.
class GameResultConfig : public Utils::ConfigSingleton<GameResultConfig> {
    REFLECTED(GameResultConfig)

public:
    // Of one currency.
    struct GameResultReward {
        REFLECTED_RECORD(GameResultReward)
        int perWin = 0;
        int perLose = 0;
        int perKill = 0;
        float perSecInGame = 0;
        float perSecAlive = 0;
        // By the place in the team.
        int winner1 = 0, winner2 = 0, winner3 = 0, winner4 = 0, winner5 = 0;
        int loser1 = 0, loser2 = 0, loser3 = 0, loser4 = 0, loser5 = 0;
    };
    struct ModeRewards {
        REFLECTED_RECORD(ModeRewards)
        MissionType missionType = MissionType::Undefined;
        GameResultReward softCurrency;
        GameResultReward experience;
    };
    struct LeaderMetric {
        REFLECTED_RECORD(LeaderMetric)
        Meta::LeaderMetric leaderMetricType{};
        std::string name; // a text's key
        float averageValue = 1;
        float mvpWeight = 1;
    };
    // What the result screens present one by one.
    struct MatchDoneRewardContainer {
        MatchDoneRewardContainer() = default;
        explicit MatchDoneRewardContainer(const Meta::MatchDoneEvent& event);

        std::vector<Meta::PatchReward> patchRewards;
        std::vector<Meta::RatingMatchRewards::LevelupReward> levelupRewards;
        std::vector<Meta::RatingMatchRewards::Reward> matchRewards;
        std::vector<Meta::RouletteResult> rouletteResults;
    };

    // Empty for a metric that isn't listed.
    std::string GetLeaderMetricDescriprion(Meta::LeaderMetric type) const;
    // What a match against bots on this device brings, where it does. As only the device knows what was in it, no more
    // kills are paid than the best make.
    static constexpr int mostTrainingKills = 60;
    int GetTrainingCash(Data::LevelId level, bool hasWon, int kills) const;
    // Whether one of the players in a match's document did anything in it: some modes count no points of his own.
    static bool HasDoneAnything(const Engine::Json& player);
    // What premium weapons bring besides, by the lives of a player in a match's document.
    static int GetWeaponsCash(const Engine::Json& lifes, std::int64_t paidKills = 255);
    // None for a mode that isn't listed.
    const ModeRewards* GetModeRewards(Data::LevelId level) const;

    std::vector<ModeRewards> modeRewards;
    std::vector<int> firstMatchesExperienceRewards;
    std::vector<LeaderMetric> leaderMetrics;
    Data::RouletteId rouletteId;
    Data::RouletteId battleRoyaleRouletteId;
    float trainingShare = 0;                                   // of the cash for the same match online
    int paidTrainingsPerDay = 0;                               // by the meta server
    MatchDoneRewardContainer offlineMatchDoneRewardsContainer; // of the last match
};

} // namespace Game
