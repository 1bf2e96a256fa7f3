#include "shop/RewardDoublerSettings.h"

#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(RewardDoublerSettings, Engine::NoBase, FIELD(_allowedOnActiveClubPassSubscription), FIELD(_rewardType),
        FIELD(_localizationKey), FIELD(_alternativeRewardLocalizationKey), FIELD(_analyticsKey),
        FIELD(_allowedToDoubleRewardTypes), FIELD(_softCurrencyValue))

std::string RewardDoublerSettings::Localization() const {
    return _rewardType == RewardType::DoubleRewards
               ? TextsManager::GetText(_localizationKey)
               : TextsManager::GetTextFormat(_alternativeRewardLocalizationKey,
                                             UIConfig::FormatSoftCurrency(_softCurrencyValue));
}

bool RewardDoublerSettings::ContainsAnyKitRewardType(const std::vector<Meta::KitRewardType>& rewards) const {
    return std::find_first_of(rewards.begin(), rewards.end(), _allowedToDoubleRewardTypes.begin(),
                              _allowedToDoubleRewardTypes.end()) != rewards.end();
}

} // namespace Game
