#include "progression/ProgressionConfigs.h"

#include "config/patch/PatchTables.h"

#include <cmath>

namespace Game {

REFLECT(EmptyAccountConfig, Engine::ConfigAsset, FIELD(defaultName), FIELD(defaultAvatar), FIELD(defaultClanIcon),
        FIELD(defaultClanFlag), FIELD(defaultWeaponId), FIELD(defaultAbilityId), FIELD(defaultOperatorId),
        FIELD(defaultOperatorSkinId), FIELD(tutoriakKitId), FIELD(softCurrency), FIELD(hardCurrency), FIELD(experience),
        FIELD(rating), FIELD(maxClaimedRatingReward), FIELD(_defaultEmotionIds))
REFLECT(AccountLimitationsConfig, Engine::ConfigAsset, FIELD(_nameChangePrices), FIELD(minimumNameLength),
        FIELD(maximumNameLength), FIELD(maximumRatingValue), FIELD(maximumItemUpgradesCount))
REFLECT(PlayerProgressionConfig, Engine::ConfigAsset, FIELD(experienceX), FIELD(experienceY))

namespace {

// Patches carry the rewards of levels and divisions, too.
const PatchTables::Unfinished playerProgression(PlayerProgressionConfig::StaticType);

} // namespace

int PlayerProgressionConfig::GetLevel(int experience) const {
    return static_cast<int>(std::pow(static_cast<float>(experience) / experienceX, experienceY)) + 1;
}

} // namespace Game
