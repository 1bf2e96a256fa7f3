#include "progression/VostrelinIdConfig.h"

#include "config/ids/IdExtensions.h"
#include "engine/reflect/Reflect.h"
#include "shop/ItemsList.h"

namespace Game {

REFLECT(VostrelinIdConfig, Engine::ConfigAsset, FIELD(_registrationRewardKitItemListId), FIELD(_kitOpeningData))

int VostrelinIdConfig::SoftCurrencyReward() const {
    return KitItemsListIdExtensions::GetData(_registrationRewardKitItemListId)->items.front().minValue;
}

} // namespace Game
