#include "content/events/BattleCollectibleItemData.h"

#include "battle/BattleCollectibleItemVisualLogic.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(BattleCollectibleItemData, Data::AbstractData, FIELD(_deactivationTime), FIELD(_visualLogicTemplate))
REFLECT(BattleCollectibleItemsDataCollection, Data::AbstractDataCollection)

} // namespace Game
