#pragma once

#include "battle/BattleHistory.h"
#include "battle/BattlePlayer.h"
#include "battle/GamePlayEventMatchResult.h"
#include "engine/json/Json.h"

namespace Game {

// The result of a match. In its document the keys are the fields' names in lower underscore case, but for a few.
struct PlayerPatches {
    REFLECTED_RECORD(PlayerPatches)
    struct Patch {
        REFLECTED_RECORD(Patch)
        int Id = 0;
        int Amount = 0;
    };
    struct PatchCounter {
        REFLECTED_RECORD(PatchCounter)
        int Id = 0;
        int Value = 0;
    };
    std::string PlayerId;
    std::vector<Patch> Patches;
    std::vector<PatchCounter> PatchesCounters;
};

struct PlayerResultData : PlayerCard {
    REFLECTED_RECORD(PlayerResultData)
    struct Life {
        REFLECTED_RECORD(Life)
        PlayerData::Preset Preset;
        int TotalKills = 0;
        int PrimaryWeaponKills = 0;
        int SecondaryWeaponKills = 0;
        int MeleeKills = 0;
        int ExplosiveKills = 0;
        int PhysicsKills = 0;
        int VehicleKills = 0;
        int MachineGunKills = 0;
        int SniperKills = 0;
        int Assists = 0;
        bool IsDead = false;
        int LootCount = 0;
        int Injures = 0;
        int Cures = 0;
        int MoneyCaseScore = 0;
        int KillsDuringControlPointDefense = 0;
        int ControlPointCapturesCount = 0;
        int ControlPointCaptureTime = 0;
        float DamageIncome = 0;
        float ManDamageOutcome = 0;
        int VehicleDamageOutcome = 0;
        float DistanceTravelledWalking = 0;
        float DistanceTravelledDriving = 0;
        std::map<int, std::map<int, int>> ZombieKills; // by zombie and damage type
    };
    std::uint8_t GroupIndex = 0;
    TeamId Team = TeamId::NONE;
    int ActivePreset = 0;
    std::vector<Life> Lifes;
    int Score = 0;
    int Position = 0; // where everybody fights alone, from 1; no part of the document
    int InGameDuration = 0;
    int InGameAliveDuration = 0;
    bool PlayerIsFair = true;
    std::vector<std::shared_ptr<const GamePlayEventMatchResult>> GamePlayEventMatchResults;

    int Kills() const;                      // of people
    std::map<int, int> ZombieKills() const; // by kind
    int AllKills() const;
    int Deaths() const;
    int Assists() const;
};

struct RoundResultsData {
    REFLECTED_RECORD(RoundResultsData)
    TeamId Winners = TeamId::NONE;
    std::vector<PlayerResultData> Players;
};

struct MatchResultsData {
    REFLECTED_RECORD(MatchResultsData)
    // As the meta server reads it.
    Engine::Json ToDocument() const;

    std::string MatchId;
    Meta::MatchType MatchType = Meta::MatchType::Training;
    int MatchEventId = 0;
    int LevelId = 0;
    std::string Secret;
    std::string Region;
    TeamId Winners = TeamId::NONE;
    int GangScore = 0;
    int SwatScore = 0;
    // Of a fight against waves of zombies.
    int CompletedWaves = 0;
    int CompletedWaveTime = 0; // seconds
    int LastWavePercent = 0;   // that is left of it
    int MatchTime = 0;         // seconds
    std::vector<RoundResultsData> Rounds;
    bool UsedCheats = false;
    std::vector<Game::PlayerPatches> PlayerPatches;
    std::vector<BattleHistory::Entry> BattleHistory;
};

// Makes the result of a match that was decided on this device.
class MatchResultHelper {
public:
    MatchResultHelper(std::shared_ptr<const MatchInfo> matchInfo, const BattleManager::Players& players)
        : _matchInfo(std::move(matchInfo)), _players(players) {}

    MatchResultsData GenerateMatchResult();
    static bool CheckPlayerIsFair(BattleManager::Player& player);

    Engine::Event<> OnMatchResultGenerationStarted;
    Engine::Event<const MatchResultsData&> OnMatchResultGenerationFinished;

private:
    std::shared_ptr<const MatchInfo> _matchInfo;
    const BattleManager::Players& _players;
};

} // namespace Game
