#include "progression/EventData.h"

#include "config/ids/IdExtensions.h"
#include "content/events/GameplayEventData.h"

namespace Game {

REFLECT(EventData, Data::AbstractData, FIELD(_gameplayEventId))
REFLECT(EventDataCollection, Data::AbstractDataCollection)

GameplayEventData* EventData::FindGameplayEvent(Data::EventId id) {
    const EventData* event = EventIdExtensions::GetData(id);
    return event ? GameplayEventIdExtensions::GetData(event->_gameplayEventId) : nullptr;
}

} // namespace Game
