#include "content/events/BattleCollectibleItemData.h"

#include "battle/BattleCollectibleItemVisualLogic.h"
#include "config/ids/IdSource.h"
#include "engine/reflect/Reflect.h"

DATA_ID_SOURCE(BattleCollectibleItemId, BattleCollectibleItemsDataCollection)

namespace Game {

REFLECT(BattleCollectibleItemData, Data::AbstractData, FIELD(_deactivationTime), FIELD(_visualLogicTemplate))
REFLECT(BattleCollectibleItemsDataCollection, Data::AbstractDataCollection)

} // namespace Game
