/*
 * Registers the seasonal event types and their fields with reflection, ties GameplayEventId to the
 * collection, and exports the events as JSON under gameplay_events for the server's copy. A
 * derived event can override ExportData to add keys to the base's object.
 */
#include "content/events/GameplayEventData.h"

#include "battle/BattleManagerModule.h"
#include "bots/AbstractBehaviour.h"
#include "config/ids/IdSource.h"
#include "config/model/Export.h"
#include "core/text/StringUtils.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/SceneObject.h"

DATA_ID_SOURCE(GameplayEventId, GameplayEventsDataCollection)

namespace Game {

REFLECT(GameplayEventData, Data::AbstractData, FIELD(_battleModules))
REFLECT(GameplayEventEasterBunniesData::Range, Engine::NoBase, FIELD(min), FIELD(max))
REFLECT(GameplayEventEasterBunniesData, GameplayEventData, FIELD(_characterTemplate, Engine::Needed),
        FIELD(_aiTemplate, Engine::Needed), FIELD(_spawnData), FIELD(_retreatDelay), FIELD(_retreatRadiusLimits),
        FIELD(_initialSpawnDelay), FIELD(_repawnDelay))
REFLECT(GameplayEventNewYear2022Data, GameplayEventData)
REFLECT(GameplayEventsDataCollection, Data::AbstractDataCollection)

Engine::Json GameplayEventData::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    // ExportType is virtual, so a derived event sets its tag there; changing that string changes
    // the exported value.
    json.Set("type", Utils::StringUtils::ToUnderscoreCase(ExportType()));
    return json;
}

Engine::Json GameplayEventsDataCollection::ExportData() const {
    // The member pointer names a virtual method, so calling through it runs the override of a
    // derived event.
    return Data::ExportAll(GetItems(), &GameplayEventData::ExportData);
}

namespace {

const Data::ServerCopy eventsCopy("gameplay_events", Data::Export<GameplayEventsDataCollection>);

} // namespace

} // namespace Game
