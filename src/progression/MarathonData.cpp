#include "progression/MarathonData.h"

#include "config/patch/PatchTables.h"
#include "progression/schedule/ScheduleConfig.h"

namespace Game {

REFLECT(MarathonData, Data::AbstractData, FIELD(_rewards), FIELD(_rewardClaimTimeout), FIELD(_eventId))
REFLECT(MarathonDataCollection, Data::AbstractDataCollection)

namespace {

// Patches also carry the popup that shows the marathon.
const PatchTables::Unfinished marathons(MarathonData::StaticType), collection(MarathonDataCollection::StaticType);

} // namespace

bool MarathonData::IsActive() const {
    return ScheduleConfig::Instance()->GetCurrentInstance<MarathonData>() == this;
}

} // namespace Game
