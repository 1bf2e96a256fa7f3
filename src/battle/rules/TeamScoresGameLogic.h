#pragma once

#include "battle/rules/AbstractPvPGameLogic.h"

namespace Game {

// The base of the modes in which the two teams gather points. Everybody sees them: they are the first two synced
// values.
class TeamScoresGameLogic : public AbstractPvPGameLogic {
    REFLECTED(TeamScoresGameLogic)

public:
    int GangScore() const { return GetTeamScore(TeamId::GANG); }
    int SwatScore() const { return GetTeamScore(TeamId::SWAT); }
    // With which a team has won.
    virtual int WinScore() const = 0;

    bool HasScores() const override { return true; }
    int GetTeamScore(TeamId team) const override;

protected:
    // Nothing for other teams.
    void SetTeamScore(TeamId team, int score);
    void AddTeamScore(TeamId team, int points) { SetTeamScore(team, GetTeamScore(team) + points); }
    // NONE when they are equal.
    TeamId TeamAhead() const;
};

} // namespace Game
