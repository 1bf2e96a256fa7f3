#include "battle/rules/TeamScoresGameLogic.h"

#include "battle_net/sync/components/SyncVarComponents.h"

namespace Game {

REFLECT(TeamScoresGameLogic, AbstractPvPGameLogic)

namespace {

bool KeepsScore(TeamId team) {
    return team == TeamId::GANG || team == TeamId::SWAT;
}

} // namespace

int TeamScoresGameLogic::GetTeamScore(TeamId team) const {
    return KeepsScore(team) ? IntSync().GetValue(static_cast<int>(team)) : 0;
}

void TeamScoresGameLogic::SetTeamScore(TeamId team, int score) {
    if (KeepsScore(team))
        IntSync().SetValue(static_cast<int>(team), score);
}

TeamId TeamScoresGameLogic::TeamAhead() const {
    return GangScore() > SwatScore() ? TeamId::GANG : SwatScore() > GangScore() ? TeamId::SWAT : TeamId::NONE;
}

} // namespace Game
