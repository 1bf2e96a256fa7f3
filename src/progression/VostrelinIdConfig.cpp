/*
 * Gives the amount of soft currency in the registration reward, read from the items list that the
 * configuration names.
 */
#include "progression/VostrelinIdConfig.h"

#include "config/ids/IdExtensions.h"
#include "engine/reflect/Reflect.h"
#include "shop/ItemsList.h"

namespace Game {

REFLECT(VostrelinIdConfig, Engine::ConfigAsset, FIELD(_registrationRewardKitItemListId), FIELD(_kitOpeningData))

int VostrelinIdConfig::SoftCurrencyReward() const {
    const ItemsList* reward = KitItemsListIdExtensions::GetData(_registrationRewardKitItemListId);
    // The first item alone counts; no list or an empty one gives 0.
    return reward && !reward->items.empty() ? reward->items.front().minValue : 0;
}

} // namespace Game
