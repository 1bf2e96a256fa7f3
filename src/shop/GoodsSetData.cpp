/*
 * Describes each of the goods by the first item of its first reward, and enables the set only
 * while the event shop that it names is the current one. Description and value both rest on
 * GetItem: where it finds nothing, they are an empty text and 0.
 */
#include "shop/GoodsSetData.h"

#include "config/ids/IdExtensions.h"
#include "shop/EventShopData.h"
#include "shop/ItemsListExtensions.h"

namespace Game {

REFLECT(GoodsSetData::Goods, Engine::NoBase, FIELD(id), FIELD(availableForFree), FIELD(rewards), FIELD(nameKey),
        FIELD(price))
REFLECT(GoodsSetData, ProductPlacement, FIELD(_goods), FIELD(_toSend), FIELD(_eventShopId), FIELD(_backImage),
        FIELD(_popupImage), FIELD(_maxPlayers))

const Item* GoodsSetData::Goods::GetItem() const {
    // The check for empty comes first, as front needs an element. Further rewards are ignored.
    const ItemsList* list =
        rewards.empty() ? nullptr : KitItemsListIdExtensions::GetData(rewards.front()->RewardListId());
    return list && !list->items.empty() ? &list->items.front() : nullptr;
}

std::string GoodsSetData::Goods::RewardDescription() const {
    const Item* item = GetItem();
    return item ? ItemsListExtensions::GetDescription(*item) : std::string();
}

int GoodsSetData::Goods::RewardValue() const {
    const Item* item = GetItem();
    return item ? item->minValue : 0;
}

bool GoodsSetData::Enabled() const {
    const EventShopData& current = EventShopData::CurrentInstance();
    return ProductPlacement::Enabled() && current.IsValid() && current.EventShopId() == _eventShopId;
}

} // namespace Game
