#pragma once

#include "config/model/AbstractDataCollection.h"

namespace Game {

class GameplayEventData;

// A live event: a time with rules and rewards of its own. It holds none of the player's progress.
class EventData : public Data::AbstractData {
    REFLECTED(EventData)

public:
    // What it changes in matches; none for an unknown event and for one that changes nothing.
    static GameplayEventData* FindGameplayEvent(Data::EventId id);

    Data::GameplayEventId GameplayEventId() const { return _gameplayEventId; }

private:
    Data::GameplayEventId _gameplayEventId;
};

class EventDataCollection : public Data::DataCollection<EventDataCollection> {
    REFLECTED(EventDataCollection)

public:
    using AbstractDataCollection::GetItems;

    EventData* GetItem(Data::EventId id) const { return AbstractDataCollection::GetItem<EventData>(id.Value()); }
    const std::vector<EventData*>& GetItems() const { return GetItems<EventData>(); }
};

} // namespace Game
