#pragma once

#include "battle/rules/TeamScoresGameLogic.h"

namespace Game {

// Two teams score by killing each other. Each hunts one player of the other, who is worth more.
class TeamDeathmatchGameLogic : public TeamScoresGameLogic {
    REFLECTED(TeamDeathmatchGameLogic)

public:
    // Whom one team hunts.
    class PriorityTarget {
    public:
        explicit PriorityTarget(TeamId enemyTeam) : _enemyTeamId(enemyTeam) {}

        Player* CurrentTarget() const { return _currentTarget; }
        bool ActivateNextTargetOnRevive() const { return NextTarget && _nextTargetActivationTime == GameTime::Never(); }
        int GetKillMultiplier(const Player& victim) const;

        void Update();
        void OnPlayerDeath(const Player& victim);
        void OnPlayeRevive(Player& player);
        void CleanUp();

        Engine::Event<Character*> OnCurrentTargetChanged;
        Player* NextTarget = nullptr;

    private:
        void SetCurrentTarget(Player* target);
        void SelectNextTarget(float delay);
        void UpdateTargetByKills();
        // Of equal ones, chance decides.
        Player* FindBest(int Player::* value) const;

        TeamId _enemyTeamId;
        bool _isFirstTarget = true;
        GameTime _nextTargetActivationTime = GameTime::Never();
        Player* _currentTarget = nullptr;
    };

    Character* SwatPriorityTargetCharacter() const { return TargetCharacter(SwatTarget); }
    Character* GangPriorityTargetCharacter() const { return TargetCharacter(GangTarget); }

    Objective GetObjective() const override { return Objective::PriorityTarget; }
    Character* GetPriorityTarget(TeamId hunters) const override {
        return hunters == TeamId::SWAT   ? SwatPriorityTargetCharacter()
               : hunters == TeamId::GANG ? GangPriorityTargetCharacter()
                                         : nullptr;
    }
    void StartBattle() override;
    void FinishBattle(TeamId winnerTeam) override;
    void UpdateLogic() override;
    void OnPlayerReviveEvent(Player& player) override;
    void OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) override;
    TeamId GetWinner(const Players& players) override;
    int WinScore() const override;
    float RespawnDelay() const override;

    Engine::Event<TeamId, Character*> OnPriorityTargetChanged;

private:
    // Synced values beside the scores.
    enum Variable { SwatTarget = 2, GangTarget = 3 };

    Character* TargetCharacter(Variable variable) const;
    void ShowTarget(Variable variable, TeamId team, Character* character);

    PriorityTarget _swatPriorityTarget{TeamId::GANG};
    PriorityTarget _gangPriorityTarget{TeamId::SWAT};
};

} // namespace Game
