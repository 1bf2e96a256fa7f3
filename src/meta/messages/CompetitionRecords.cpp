/*
 * Lists the reflected fields of the competition records, none of which has a base or a condition.
 */
#include "meta/messages/CompetitionRecords.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// Claimed and completed milestones are separate lists, so both are needed to tell which rewards
// are still open.
REFLECT(CompetitionState, Engine::NoBase, FIELD(competitionId), FIELD(position), FIELD(points),
        FIELD(claimedMilestoneIds), FIELD(completedMilestoneIds))
REFLECT(CompetitionFinished, Engine::NoBase, FIELD(competitionId), FIELD(scheduleVersion), FIELD(position),
        FIELD(points))
REFLECT(PlayerParticipant, Engine::NoBase, FIELD(rank), FIELD(points), FIELD(accountInfo))
REFLECT(ClanParticipant, Engine::NoBase, FIELD(rank), FIELD(points), FIELD(clanPreviewInfo))
REFLECT(ExtendedAccountInfo, Engine::NoBase, FIELD(accountInfo), FIELD(eventCurrency))

} // namespace Meta
