#pragma once

#include "battle/royale/BattleRoyaleLoot.h"
#include "battle/rules/AbstractGameLogic.h"
#include "content/battle/BattleRoyaleData.h"

#include <optional>

namespace Game {

struct BattleRoyaleMatchResultsData;

namespace AI {
class NavigationPoint;
}

namespace BattleRoyale {
class SafeZone;
}

// Everybody fights alone, and only once: the last one in the shrinking zone wins, the others get a place.
class BattleRoyaleGameLogic : public AbstractGameLogic {
    REFLECTED(BattleRoyaleGameLogic)

public:
    static constexpr int MAX_PLAYERS_COUNT = 15;

    struct Result {
        enum class ReasonGone : std::uint8_t { None = 0, Killed = 1, SelfMurdered = 2, Zone = 3 };

        ReasonGone reasonGone = ReasonGone::None;
        std::string playerId; // none: not known yet
        int position = 0;     // his place, from 1
        TeamId team = TeamId::NONE;
        Engine::Ref<Character> killer;
    };

    // The way to a match, in this order. Who only follows it doesn't place anything.
    void SetupData(const BattleRoyaleData* data) { _data = data; }
    void CommonInit();
    void InitLootBoxPositions();
    void InitCarsPositions();
    void SetupStartPositions(const Players& players);

    // False for those that an event adds.
    static bool TakesPart(const Player& player);
    const BattleRoyaleData* Data() const { return _data; }
    const BattleRoyaleData::PhaseSettings& CurrentPhaseSettings() const;
    int PlayersLeft() const;
    int CurrentPhaseIndex() const;
    const AI::NavigationPoint* ZoneCenter() const { return _zoneCenter; } // none before the first phase
    BattleRoyale::SafeZone& SafeZone() const { return *_safeZone; }
    const std::vector<BattleRoyale::BattleRoyaleLootBox*>& LootBoxes() const { return _lootBoxes; }
    float LootBoxesLeftRatio() const;
    // False for one who is still in play.
    bool TryGetPlayerResult(std::string_view playerId, Result& result);
    bool AllPlayerResultsAreCollected() const { return !_results[0].playerId.empty(); }

    // For a battle server, as soon as the player has his place.
    BattleRoyaleMatchResultsData GenerateMatchResult(Player& player);

    Objective GetObjective() const override { return Objective::LootBoxes; }
    Ending GetEnding() const override { return Ending::LastOneLeft; }
    bool HasOneLife() const override { return true; }
    bool ChoosesStartPlaces() const override { return true; }
    bool HidesNames() const override { return true; }
    int PropertyMask() const override { return 0; }
    bool HasScores() const override { return true; }
    int GetTeamScore(TeamId) const override { return PlayersLeft(); }
    const Perk* SpecificPerk() const override { return _data ? _data->characterPerk : nullptr; }
    BattleRoyale::BattleRoyaleLootManager* LootManager() const override { return _lootManager.get(); }
    Engine::Transform* GetRespawnPoint(TeamId team) override;
    void LimitReloads(AbstractWeapon& weapon) const override;
    int GetPosition(const Player& player) override;
    void StartBattle() override;
    void UpdateLogic() override;
    void OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) override;
    void FinishBattle(TeamId winnerTeam) override;
    TeamId GetWinner(const Players& players) override;

    Engine::Event<AbstractBox&, bool, Character*> OnLootBoxOpened; // with something in it or not, by whom
    Engine::Event<Player&> OnBattleRoyaleMatchResultGenerationStarted;
    Engine::Event<const BattleRoyaleMatchResultsData&> OnBattleRoyaleMatchResultGenerationFinished;

private:
    void SpawnBoxes(Engine::SceneObject* boxTemplate, int count);
    // Puts so many boxes, from this one on, on places chosen by chance.
    std::size_t PlaceLootBoxes(const Engine::SceneObject& places, std::size_t start, int count) const;
    void OnPhaseChanged();
    // So many were left after him; those who died in the same moment share a position.
    void AddResult(const Player& player, Result::ReasonGone reason, int position, int left,
                   Character* killer = nullptr);
    // For the player himself the match is over.
    static void TellResult(const Player& player, TeamId winnerTeam, int position, Character* killer);
    void TryToFindWinner();
    void FillInCheatResults(const Players& players);
    void OnCheatMessage(CheatCommand command, Character* character) override;

    std::vector<Engine::Transform*> _respawnsPoints;
    float _randomSpawnAngleRange = 45; // degrees to both sides
    BattleRoyale::SafeZone* _safeZone = nullptr;
    // Their children are places for boxes. The first ones are never empty.
    Engine::SceneObject* _lootBoxAlwaysSpawnPointsRoot = nullptr;
    Engine::SceneObject* _lootBoxSpawnPointsRoot = nullptr;
    Engine::SceneObject* _uncommonLootBoxSpawnPointsRoot = nullptr;
    Engine::SceneObject* _rareLootBoxSpawnPointsRoot = nullptr;
    Engine::SceneObject* _carsSpawnPointsRoot = nullptr;
    Engine::SceneObject* _carsRoot = nullptr;

    const BattleRoyaleData* _data = nullptr;
    std::vector<BattleRoyale::BattleRoyaleLootBox*> _lootBoxes; // common, then uncommon, then rare ones
    std::unique_ptr<BattleRoyale::BattleRoyaleLootManager> _lootManager;
    std::array<Result, MAX_PLAYERS_COUNT> _results; // by place
    const AI::NavigationPoint* _zoneCenter = nullptr;
    std::optional<GameTime> _currentPhaseEndTs; // none before the first phase
    // Who dies in the same moment shares a place.
    std::optional<GameTime> _resultTimestamp;
    int _position = 0;

    bool _endgameCheat = false;
    bool _winCheat = false;
    std::string _playerIdUsingCheat;
};

} // namespace Game
