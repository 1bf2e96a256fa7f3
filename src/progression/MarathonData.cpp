/*
 * Registers the marathons' data and tells whether one is running by asking the schedule for the
 * current one and comparing addresses, so a copy with equal fields wouldn't count.
 */
#include "progression/MarathonData.h"

#include "config/ids/IdSource.h"
#include "engine/reflect/Needed.h"
#include "guide/PopupViewData.h"
#include "progression/schedule/ScheduleConfig.h"

DATA_ID_SOURCE(MarathonId, MarathonDataCollection)

namespace Game {

REFLECT(MarathonData, Data::AbstractData, FIELD(_rewards, Engine::Needed), FIELD(_rewardClaimTimeout),
        FIELD(_popupMessage, Engine::Needed), FIELD(_eventId))
REFLECT(MarathonDataCollection, Data::AbstractDataCollection)

bool MarathonData::IsActive() const {
    return ScheduleConfig::Instance().GetCurrentInstance<MarathonData>() == this;
}

} // namespace Game
