#pragma once

#include "battle/events/EventCollectibles.h"
#include "battle/events/HatKillConfirmModule.h"

namespace Game {

// What the Easter event does in one kind of match. By itself it does nothing.
class Easter2021BattleLogic : public Engine::Component {
    REFLECTED(Easter2021BattleLogic)

public:
    using Player = BattleManager::Player;
    using Players = BattleManager::Players;
    using Parameters = IBattleManagerModule::Parameters;
    using HatConfig = GameplayEventHatKillConfirmData::HatConfig;
    using BestHats = std::map<std::string, const HatConfig*, std::less<>>; // by player

    // The best hats of the event that the players own.
    void Activate(const BestHats& hats) { _playersBestEventAccountHatConfigs = &hats; }
    const GameplayEventHatKillConfirmData* EventConfig() const;

    virtual void SpawnBattleObjects(const Players&, const MatchInfo&) {}
    virtual void ClientSpawnBattleObjects(const MatchInfo&) {}
    virtual void ProcessMatchLoadingFinished(const MatchInfo&) {}
    virtual void ModifyAIContext(AI::AIContext&) {}
    virtual void FinishBattle(TeamId) {}
    virtual BattleItemCollectInfo GetPickupScoreAndMultiplier(Data::BattleCollectibleItemId, const Character&,
                                                              const Character&) const {
        return {};
    }
    virtual void AddMatchStatsAnalyticsParams(const Player&, Parameters&) {}
    virtual void AddMatchFinishedAnalyticsParams(Parameters&) {}

protected:
    // Null without one that is worth more than none.
    const HatConfig* BestAccountHat(std::string_view playerId) const;
    // What the hat adds to so many points.
    static int BonusOf(const HatConfig* hat, int points);

private:
    const BestHats* _playersBestEventAccountHatConfigs = nullptr;
};

// Where two teams fight, the fallen leave eggs. What a team picks up, each of its players gets as badges.
class Easter2021GeneralLogic : public Easter2021BattleLogic {
    REFLECTED(Easter2021GeneralLogic)

public:
    struct MatchParticipationBonusConfig {
        REFLECTED_RECORD(MatchParticipationBonusConfig)

        // Badges, counted once for each point.
        Data::PatchId _patchIdParticipation;
        Data::PatchId _patchIdHatPremiumBonus;
        int _defeatPatchesAmountPercents = 0; // what losers get of it
        bool _applyPremiumHatBonusOnDefeat = false;
    };

    void SpawnBattleObjects(const Players& players, const MatchInfo& matchInfo) override;
    void ClientSpawnBattleObjects(const MatchInfo& matchInfo) override;
    void ModifyAIContext(AI::AIContext& context) override;
    void FinishBattle(TeamId winnerTeam) override;
    BattleItemCollectInfo GetPickupScoreAndMultiplier(Data::BattleCollectibleItemId id, const Character& owner,
                                                      const Character& collector) const override;
    void AddMatchStatsAnalyticsParams(const Player& player, Parameters& parameters) override;
    void AddMatchFinishedAnalyticsParams(Parameters& parameters) override { _eggs.AddTeamPickups(parameters); }

private:
    using Patches = std::map<Data::PatchId, int>;

    void SpawnEggs();
    Patches CalculatePlayerPatches(const Player& player, TeamId winner) const;

    BattleCollectibleItem* _battleCollectibleItemTemplate = nullptr;
    int _maxBattleCollectibleItemsAmount = 12;
    MatchParticipationBonusConfig _matchParticipationConfig;

    EventCollectibles _eggs;
};

// The Easter event in matches: it finds out which of its hats everybody owns and wears, and leaves the rest to the
// logic for the level's mode.
class Easter2021BattleManagerModule : public HatKillConfirmModule {
    REFLECTED(Easter2021BattleManagerModule)

public:
    // What such a thing earns the collector.
    int GetPickupScore(Data::BattleCollectibleItemId id, const Character& owner, const Character& collector) const {
        return _currentLogic->GetPickupScoreAndMultiplier(id, owner, collector).finalScore;
    }

    bool IsFor(MissionType mission) const override { return LogicFor(mission) != nullptr; }
    void ModifyPlayerWithoutMeta(MatchInfo& matchInfo, PlayerData& player) override;
    void ProcessMapLoaded(const MatchInfo& matchInfo) override;
    void ProcessMatchLoadingFinished(const MatchInfo& matchInfo) override;
    void SpawnBattleObjects(const Players& players, const MatchInfo& matchInfo) override;
    void ClientSpawnBattleObjects(const MatchInfo& matchInfo) override;
    void ModifyAIContext(AI::AIContext& context) override;
    void FinishBattle(TeamId winnerTeam) override;

protected:
    void AddAnalyticsParamsInternal(AnalyticsEventName eventName, Parameters& parameters,
                                    const std::vector<std::any>& additionalData) override;

private:
    Easter2021BattleLogic* LogicFor(MissionType mission) const;
    void ChooseLogic(const MatchInfo& matchInfo);

    Easter2021BattleLogic* _generalLogic = nullptr;
    Easter2021BattleLogic* _battleRoyaleLogic = nullptr;
    Easter2021BattleLogic* _currentLogic = nullptr;
    Easter2021BattleLogic::BestHats _playersBestEventAccountHatConfigs;
};

} // namespace Game
