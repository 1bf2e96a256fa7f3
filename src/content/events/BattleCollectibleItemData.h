#pragma once

#include "config/model/AbstractDataCollection.h"

namespace Game {

class BattleCollectibleItemVisualLogic;

// Something that lies on the map for a while to be picked up.
class BattleCollectibleItemData : public Data::AbstractData {
    REFLECTED(BattleCollectibleItemData)

public:
    Data::BattleCollectibleItemId BattleCollectibleItemId() const { return Data::BattleCollectibleItemId(id); }
    float DeactivationTime() const { return _deactivationTime; } // seconds after it appeared
    BattleCollectibleItemVisualLogic* VisualLogicTemplate() const { return _visualLogicTemplate; }

private:
    float _deactivationTime = 0;
    BattleCollectibleItemVisualLogic* _visualLogicTemplate = nullptr;
};

class BattleCollectibleItemsDataCollection : public Data::DataCollection<BattleCollectibleItemsDataCollection> {
    REFLECTED(BattleCollectibleItemsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    BattleCollectibleItemData* GetItem(Data::BattleCollectibleItemId id) const {
        return AbstractDataCollection::GetItem<BattleCollectibleItemData>(id.Value());
    }
    const std::vector<BattleCollectibleItemData*>& GetItems() const { return GetItems<BattleCollectibleItemData>(); }
};

} // namespace Game
