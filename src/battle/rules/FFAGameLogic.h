#pragma once

#include "battle/rules/AbstractGameLogic.h"

namespace Game {

// Everybody for himself: each player is a team of his own, and who has killed most when the time is up wins.
class FFAGameLogic : public AbstractGameLogic {
    REFLECTED(FFAGameLogic)

public:
    int PropertyMask() const override { return 0; }
    bool HasScores() const override { return true; }
    Ending GetEnding() const override { return Ending::Places; }
    int GetTeamScore(TeamId team) const override;
    // The first one of equal ones.
    TeamId GetMaxScoreTeam() const;
    // From 1 on. Equal ones share it.
    int GetPlace(TeamId team) const;

    void OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) override;
    Engine::Transform* GetRespawnPoint(TeamId team) override;
    float RespawnDelay() const override;
    TeamId GetWinner(const Players& players) override;

private:
    void AddKill(TeamId team);

    std::vector<Engine::Transform*> _respawnsPoints;
    std::vector<Vexnet::SyncIntVarComponent*> _scoreMap; // kills by team from A on, four in each
};

} // namespace Game
