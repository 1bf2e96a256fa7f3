#include "shop/RewardDoublerSettings.h"

#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(RewardDoublerSettings, Engine::NoBase, FIELD(_allowedOnActiveClubPassSubscription), FIELD(_rewardType),
        FIELD(_localizationKey), FIELD(_alternativeRewardLocalizationKey), FIELD(_analyticsKey),
        FIELD(_allowedToDoubleRewardTypes), FIELD(_softCurrencyValue))

bool RewardDoublerSettings::ContainsAnyKitRewardType(const std::vector<Meta::KitRewardType>& rewards) const {
    return std::find_first_of(rewards.begin(), rewards.end(), _allowedToDoubleRewardTypes.begin(),
                              _allowedToDoubleRewardTypes.end()) != rewards.end();
}

} // namespace Game
