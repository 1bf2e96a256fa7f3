/*
 * Declares the battle module of the event, with its tuning values and the state it gathers during
 * one match. The overrides are entry points for the battle's stages: spawning fills _eventConfig
 * and the item pool, pickups and revivals fill the two maps by player, and the end of the battle
 * condenses them into _matchFinishedData. That order matters, since the later stages only read
 * what the earlier ones have stored.
 */
#pragma once

#include "battle/BattleManagerModule.h"
#include "battle/events/BattleCollectibleItem.h"
#include "content/events/GameplayEventHatKillConfirmData.h"

#include <map>
#include <set>

namespace Game {

// In this event the hats of the fallen leave pumpkins. They earn event points for the whole team, and more for whoever
// wears a hat of the event.
class RaduzevivBattleManagerModule : public BattleManagerModuleBehaviour {
    REFLECTED(RaduzevivBattleManagerModule)

public:
    struct MatchParticipationBonusConfig {
        REFLECTED_RECORD(MatchParticipationBonusConfig)

        // Badges, counted once for each point.
        Data::PatchId _patchIdParticipationZero;
        // For those who wore an event hat and whose count is at least 1; the others get one of the
        // kind above.
        Data::PatchId _patchIdParticipation;
        // Given on top of the participation patches, for a premium hat whose multiplier is high
        // enough to yield at least one.
        Data::PatchId _patchIdHatPremiumBonus;
        // In whole percent, so 50 means half, and the default of 0 leaves the losers with the zero
        // patch.
        int _defeatPatchesAmountPercents = 0; // what losers get of it
        bool _applyPremiumHatBonusOnDefeat = false;
    };

    struct BattleItemCollectInfo {
        // Before the hat's multiplier; the team totals add up this value.
        int score = 0;
        float scoreMultiplier = 1;
        // Score times multiplier, with the fraction cut off.
        int finalScore = 0;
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
    using Player = BattleManager::Player;
    using HatConfig = GameplayEventHatKillConfirmData::HatConfig;
    struct PlayerEndgameStats {
        int pumpkinsPickupsAmount = 0;
        int pumpkinsPickupFlatScores = 0;
        const HatConfig* bestHatConfig = nullptr; // that he wore
        std::map<Data::PatchId, int> patchesReceived;
    };
    // Worked out once, on the first request, and not changed afterwards.
    struct MatchFinishedData {
        std::map<TeamId, int> teamPickupsAmount;
        std::map<TeamId, int> teamPickupScores;
        std::map<const Player*, PlayerEndgameStats> playersEndgameStats;
    };

    static const GameplayEventHatKillConfirmData* FindEvent(const MatchInfo& matchInfo);
    BattleCollectibleItem& SpawnItem() const;
    void RecordEventHat(const Character& character);
    void ProcessPickup(const BattleCollectibleItem& item, Character& collector);
    const MatchFinishedData& FinishedData(TeamId winner);
    const HatConfig* BestHat(const Player& player) const;
    std::map<Data::PatchId, int> CalculatePlayerPatches(const Player& player, const HatConfig* hat, TeamId winner,
                                                        int teamScore) const;

    BattleCollectibleItem* _battleCollectibleItemTemplate = nullptr;
    // Both the server and the client spawn loops run up to this number, so it has to be the same
    // on both sides for their items to match in count.
    int _maxBattleCollectibleItemsAmount = 12;
    MatchParticipationBonusConfig _matchParticipationConfig;

    // Not owned; null until the spawn methods find data of the right type.
    const GameplayEventHatKillConfirmData* _eventConfig = nullptr;
    CollectibleItemsPool _collectibleItemsPool;
    bool _wasFirstBattleCollectibleItemCollected = false;
    // One entry for each credited pickup, keyed by the player's address, so the players must
    // outlive the module's use of it.
    std::map<const Player*, std::vector<BattleItemCollectInfo>> _collectInfo;
    std::map<const Player*, std::set<Data::HatId>> _playerEventHatSpawns; // hats of the event that they wore
    // Empty until FinishedData is first called. An engaged value may still hold no players, as on
    // a client.
    std::optional<MatchFinishedData> _matchFinishedData;
};

} // namespace Game
