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
    // Of equal ones that which was first to have so many, on all devices. GANG, in which nobody plays, while nobody has
    // any.
    TeamId GetMaxScoreTeam() const;
    bool IsEvenWithOthers(TeamId team) const;
    // From 1 on. Equal ones share it, but the first belongs to him who would win now.
    int GetPlace(TeamId team) const;

    void OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) override;
    Engine::Transform* GetRespawnPoint(TeamId team) override;
    float RespawnDelay() const override;
    TeamId GetWinner(const Players& players) override;

private:
    void OnCheatMessage(CheatCommand command, Character* character) override;
    void AddKill(TeamId team);
    // The places that no enemy sees, the farthest from all first; those that one sees come last.
    std::vector<Engine::Transform*> QuietestPlaces(TeamId team) const;

    std::vector<Engine::Transform*> _respawnsPoints;
    int _quietPlaces = 0;                                // one comes back at one of so many, the quietest; 0: at any
    std::vector<Vexnet::SyncIntVarComponent*> _scoreMap; // kills by team from A on, four in each
    bool _endgameCheat = false;
};

} // namespace Game
