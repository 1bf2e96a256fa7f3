/*
 * Registers the settings for new accounts and for account limits with reflection, and looks up the
 * price of a name change.
 */
#include "progression/ProgressionConfigs.h"

#include <algorithm>

namespace Game {

REFLECT(EmptyAccountConfig, Engine::ConfigAsset, FIELD(defaultName), FIELD(defaultAvatar), FIELD(defaultClanIcon),
        FIELD(defaultClanFlag), FIELD(defaultWeaponId), FIELD(defaultAbilityId), FIELD(defaultOperatorId),
        FIELD(defaultOperatorSkinId), FIELD(tutoriakKitId), FIELD(softCurrency), FIELD(hardCurrency), FIELD(experience),
        FIELD(rating), FIELD(maxClaimedRatingReward), FIELD(_defaultEmotionIds))
REFLECT(AccountLimitationsConfig, Engine::ConfigAsset, FIELD(_nameChangePrices), FIELD(minimumNameLength),
        FIELD(maximumNameLength), FIELD(maximumRatingValue), FIELD(maximumItemUpgradesCount))

int AccountLimitationsConfig::GetChangeNamePrice(int bansCount) const {
    if (_nameChangePrices.empty())
        return 0;
    // The empty list had to leave earlier, since last would be -1 and clamp needs ordered bounds.
    // With prices 0, 50 and 100, a count of 5 becomes index 2 and costs 100.
    const auto last = static_cast<int>(_nameChangePrices.size()) - 1;
    return _nameChangePrices[std::clamp(bansCount, 0, last)];
}

} // namespace Game
