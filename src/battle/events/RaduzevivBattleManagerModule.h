#pragma once

#include "battle/events/EventCollectibles.h"
#include "battle/events/HatKillConfirmModule.h"

namespace Game {

// In this event the hats of the fallen leave pumpkins. They earn event points for the whole team, and more for whoever
// wears a hat of the event.
class RaduzevivBattleManagerModule : public HatKillConfirmModule {
    REFLECTED(RaduzevivBattleManagerModule)

public:
    struct MatchParticipationBonusConfig {
        REFLECTED_RECORD(MatchParticipationBonusConfig)

        // Badges, counted once for each point.
        Data::PatchId _patchIdParticipationZero;
        Data::PatchId _patchIdParticipation;
        Data::PatchId _patchIdHatPremiumBonus;
        int _defeatPatchesAmountPercents = 0; // what losers get of it
        bool _applyPremiumHatBonusOnDefeat = false;
    };

    // What it earns the collector.
    int GetPickupScore(Data::BattleCollectibleItemId id, const Character& owner, const Character& collector) const {
        return GetPickupScoreAndMultiplier(id, owner, collector).finalScore;
    }
    BattleItemCollectInfo GetPickupScoreAndMultiplier(Data::BattleCollectibleItemId id, const Character& owner,
                                                      const Character& collector) const;

    void ModifyPlayerWithoutMeta(MatchInfo& matchInfo, PlayerData& player) override;
    void SpawnBattleObjects(const Players& players, const MatchInfo& matchInfo) override;
    void ClientSpawnBattleObjects(const MatchInfo& matchInfo) override;
    void ModifyAIContext(AI::AIContext& context) override;
    void FinishBattle(TeamId winnerTeam) override;

protected:
    void AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                    const std::vector<std::any>& additionalData) override;

private:
    using Patches = std::map<Data::PatchId, int>;

    void SpawnPumpkins();
    // None for one who isn't in a team.
    Patches CalculatePlayerPatches(const Player& player, TeamId winner) const;

    BattleCollectibleItem* _battleCollectibleItemTemplate = nullptr;
    int _maxBattleCollectibleItemsAmount = 12;
    MatchParticipationBonusConfig _matchParticipationConfig;

    EventCollectibles _pumpkins;
};

} // namespace Game
