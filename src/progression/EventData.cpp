#include "progression/EventData.h"

#include "config/ids/IdExtensions.h"
#include "config/patch/PatchTables.h"
#include "content/events/GameplayEventData.h"

namespace Game {

REFLECT(QuestPoolDataContainer, Engine::NoBase, FIELD(_questsPoolId), FIELD(_availableOnScreenUINode),
        FIELD(_availableOnTabUINode), FIELD(_questPoolAccess), FIELD(_dayOfAccess))
REFLECT(EventData, Data::AbstractData, FIELD(_gameplayEventId), FIELD(_hardCurrencyPurchaseBonusThreshold),
        FIELD(_softCurrencyPurchaseBonusThreshold), FIELD(_questPoolContainers))
REFLECT(EventDataCollection, Data::AbstractDataCollection)

namespace {

const PatchTables::Unfinished events(EventData::StaticType), collection(EventDataCollection::StaticType);

} // namespace

GameplayEventData* EventData::FindGameplayEvent(Data::EventId id) {
    const EventData* event = EventIdExtensions::GetData(id);
    return event ? GameplayEventIdExtensions::GetData(event->_gameplayEventId) : nullptr;
}

} // namespace Game
