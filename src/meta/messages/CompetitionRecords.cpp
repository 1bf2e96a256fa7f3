#include "meta/messages/CompetitionRecords.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

REFLECT(CompetitionState, Engine::NoBase, FIELD(competitionId), FIELD(position), FIELD(points),
        FIELD(claimedMilestoneIds), FIELD(completedMilestoneIds))
REFLECT(CompetitionFinished, Engine::NoBase, FIELD(competitionId), FIELD(scheduleVersion), FIELD(position),
        FIELD(points))

} // namespace Meta
