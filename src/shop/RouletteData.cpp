#include "shop/RouletteData.h"

#include "config/ids/IdSource.h"
#include "engine/scene/SceneObject.h"

DATA_ID_SOURCE(RouletteId, RouletteDataCollection)

namespace Game {

REFLECT(RouletteData::PeriodicTimer, Engine::NoBase, FIELD(recoveryPeriod))
REFLECT(RouletteData::RechargableTimer, Engine::NoBase, FIELD(recoveryPeriod), FIELD(rechargePeriod))
REFLECT(RouletteData::Roulette, Engine::NoBase, FIELD(rarity), FIELD(itemsListId), FIELD(kitOpeningVisual),
        FIELD(firstSuccessesCount), FIELD(defaultChance), FIELD(energyDecrement), FIELD(maxEnergy),
        FIELD(matchResultCoefficients), FIELD(periodicTimers), FIELD(rechargableTimers))
REFLECT(RouletteData::EventBonusItem, Engine::NoBase, FIELD(_itemType), FIELD(_multiplier), FIELD(_heroSkinId),
        FIELD(_hatId), FIELD(_collectibleWeaponId), FIELD(_weaponSkinId))
REFLECT(RouletteData, Data::AbstractData, FIELD(roulettes), FIELD(premiumRoulettes), FIELD(_eventBonusItems))
REFLECT(RouletteDataCollection, Data::AbstractDataCollection)

} // namespace Game
