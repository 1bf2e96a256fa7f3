#pragma once

#include "config/model/AbstractDataCollection.h"
#include "progression/QuestPoolDataContainer.h"
#include "progression/schedule/Schedule.h"

namespace Game {

class GameplayEventData;

// A live event: a time with rules and rewards of its own. It holds none of the player's progress.
class EventData : public Data::AbstractData, public ISchedulable {
    REFLECTED(EventData)

public:
    // What it changes in matches; none for an unknown event and for one that changes nothing.
    static GameplayEventData* FindGameplayEvent(Data::EventId id);

    Data::AbstractData* Init() override { return this; }
    Data::GameplayEventId GameplayEventId() const { return _gameplayEventId; }
    // How much of a currency the player has to spend for a bonus; 0 where that currency brings none.
    int HardCurrencyPurchaseBonusThreshold() const { return _hardCurrencyPurchaseBonusThreshold; }
    int SoftCurrencyPurchaseBonusThreshold() const { return _softCurrencyPurchaseBonusThreshold; }
    const std::vector<QuestPoolDataContainer>& QuestPoolContainers() const { return _questPoolContainers; }

private:
    Data::GameplayEventId _gameplayEventId;
    int _hardCurrencyPurchaseBonusThreshold = 0;
    int _softCurrencyPurchaseBonusThreshold = 0;
    std::vector<QuestPoolDataContainer> _questPoolContainers;
};

class EventDataCollection : public Data::DataCollection<EventDataCollection> {
    REFLECTED(EventDataCollection)

public:
    using AbstractDataCollection::GetItems;

    EventData* GetItem(Data::EventId id) const { return AbstractDataCollection::GetItem<EventData>(id.Value()); }
    const std::vector<EventData*>& GetItems() const { return GetItems<EventData>(); }
};

} // namespace Game
