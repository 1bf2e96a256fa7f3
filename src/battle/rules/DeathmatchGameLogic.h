#pragma once

#include "battle/rules/TeamScoresGameLogic.h"

#include <memory>
#include <unordered_map>

namespace Game {

class PickableItem;

// Two teams fight over a money case. Kills bring points, but not the last one: that takes carrying the case for a
// while.
class DeathmatchGameLogic : public TeamScoresGameLogic {
    REFLECTED(DeathmatchGameLogic)

public:
    enum class MoneyCaseState {
        None = 0,      // nobody has had it yet
        Spined = 1,    // somebody carries it
        Grounded = 2,  // it lies about
        Respawning = 3 // it is gone for a while
    };

    // What analytics tell of a match. The owners of the case are those who carried it long enough to score, until it
    // has lain about for a while.
    class DeathmatchStats {
    public:
        void Init();
        void SetMoneyCaseOwnerTeam(TeamId team);
        void LeaderChanged();
        void AddPlayerPenalty(const Player& player, float penalty);
        float GetPlayerPenaltySum(const Player& player) const;
        // Whole seconds.
        int TimeSinceMoneyCaseOwnerChange() const { return SecondsSince(_moneyCaseOwnerChangeTime); }
        int TimeSinceMoneyCaseTeamOwnerChange() const { return SecondsSince(_moneyCaseTeamOwnerChangeTime); }
        int TimeSinceLeaderChange() const { return SecondsSince(_leaderChangeTime); }

        int moneyCaseTeamOwnershipChangeCount = -1; // the first owners don't count
        int moneyCaseOwnershipChangeCount = 0;
        int moneyCaseLostCount = 0;
        int moneyCaseRespawnsCount = 0;
        TeamId moneyCaseFirstPickupTeam = TeamId::NONE;
        TeamId moneyCaseFirstTickTeam = TeamId::NONE;
        TeamId MoneyCaseOwnerTeamId = TeamId::NONE;
        TeamId LastMoneyCaseOwnerTeamId = TeamId::NONE;

    private:
        static int SecondsSince(GameTime time);

        std::unordered_map<const Player*, float> _playersPenaltySum; // seconds
        GameTime _moneyCaseOwnerChangeTime;
        GameTime _moneyCaseTeamOwnerChangeTime;
        GameTime _leaderChangeTime;
    };

    DeathmatchGameLogic() : Stats(std::make_shared<DeathmatchStats>()) {}

    // On all devices, also where the match is only followed.
    static Character* MoneyCaseHolder();
    float MoneyCaseGroundedTime() const { return _moneyCaseGroundedTime; }
    float MoneyCaseSpinedTime() const { return _moneyCaseSpinedTime; }
    int MoneyCaseSpinedTicksAmount() const { return _moneyCaseSpinedTicksAmount; }
    MoneyCaseState CurrentMoneyCaseState() const { return _moneyCaseState; }
    TeamId CurrentLeader() const { return _currentLeader; }
    TeamId LastMoneyCaseHolderTeamId() const { return _lastMoneyCaseHolderTeamId; }
    int MoneyCaseRespawnsAmountDuringOvertime() const { return _moneyCaseRespawnsAmountDuringOvertime; }
    int GangMoneyCaseTicks() const { return _gangMoneyCaseTicks; }
    int SwatMoneyCaseTicks() const { return _swatMoneyCaseTicks; }
    // Null in a level without one.
    PickableItem* MoneyCase() const;
    // Once the battle is over: the winners held it then.
    bool IsWonWithMoneyCase() const { return _isWonWithMoneyCase; }
    // The team has all the points that eliminations bring: only the case brings it more.
    bool NeedsMoneyCase(TeamId team) const { return GetTeamScore(team) >= KillScoreMaxValue(); }
    // What the case changes of the player's wait, in seconds.
    float GetPlayerPenalty(const Player& player) const;

    Objective GetObjective() const override { return Objective::MoneyCase; }
    int GameDuration() const override;
    int OvertimeLimit() const override;
    void StartBattle() override;
    void UpdateLogic() override { UpdateDeathmatchLogic(); }
    void FinishBattle(TeamId winnerTeam) override;
    void OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) override;
    void OnPlayerDeathRoutineEnd(Player& player) override;
    TeamId GetWinner(const Players& players) override;
    int WinScore() const override;
    float RespawnDelay() const override;
    float GetRespawnDelay(const Player& player) const override { return RespawnDelay() + GetPlayerPenalty(player); }
    void ModifySelectPresetMessageForPlayer(SelectPresetMessage& message, Player& player) override;
    void HandleGameLogicEventMessage(const GameLogicEventMessage& message) override;
    void CopyTo(AbstractGameLogic& other) const override;

    virtual void UpdateDeathmatchLogic();
    virtual void ProcessPlayerDeath(Player& player, const Health::DeathInfo& info);
    // For the other team, which gets no more than the maximum by eliminations.
    void ScoreDeath(const Player& player, const Health::DeathInfo& info, int points);

    std::shared_ptr<DeathmatchStats> Stats;
    Engine::Event<TeamId> OnObjectiveTickScore;
    Engine::Event<TeamId> OnObjectiveLost;

protected:
    virtual int KillScoreMaxValue() const;
    Character* FindMoneyCaseCarrier() const;
    // From where it lay at the beginning: who lifts it doesn't have it.
    bool WasMoneyCaseMoved() const;
    void CarryMoneyCase(Character& carrier);
    void ScoreMoneyCaseTick(int points);
    void ResetMoneyCaseTicks();
    void RespawnMoneyCase();
    void RecoverMoneyCase() const;
    void UpdateLeader();

    Engine::Ref<Character> _moneyCaseHolder;
    float _moneyCaseGroundedTime = 0; // seconds
    MoneyCaseState _moneyCaseState = MoneyCaseState::None;
    TeamId _lastMoneyCaseHolderTeamId = TeamId::NONE;
    int _moneyCaseRespawnsAmountDuringOvertime = 0; // since somebody last took it

private:
    void ProcessObjectiveTickScore(TeamId team);
    void ProcessObjectiveLost(TeamId team);
    void SetMoneyCaseTicks(TeamId team, int value);
    void UpdateMoneyCaseSpined();
    void UpdateMoneyCaseGrounded();

    float _moneyCaseSpinedTime = 0;      // seconds that have not become ticks yet
    int _moneyCaseSpinedTicksAmount = 0; // of the present carrier
    TeamId _currentLeader = TeamId::GANG;
    bool _isWonWithMoneyCase = false;
    int _gangMoneyCaseTicks = 0;
    int _swatMoneyCaseTicks = 0;
    mutable Engine::Ref<PickableItem> _moneyCase;
    Engine::Vector3 _firstMoneyCasePlace;
};

} // namespace Game
