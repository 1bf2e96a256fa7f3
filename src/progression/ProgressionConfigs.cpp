#include "progression/ProgressionConfigs.h"

#include "config/patch/PatchTables.h"

#include <algorithm>

namespace Game {

REFLECT(EmptyAccountConfig, Engine::ConfigAsset, FIELD(defaultName), FIELD(defaultAvatar), FIELD(defaultClanIcon),
        FIELD(defaultClanFlag), FIELD(defaultWeaponId), FIELD(defaultAbilityId), FIELD(defaultOperatorId),
        FIELD(defaultOperatorSkinId), FIELD(tutoriakKitId), FIELD(softCurrency), FIELD(hardCurrency), FIELD(experience),
        FIELD(rating), FIELD(maxClaimedRatingReward), FIELD(_defaultEmotionIds))
REFLECT(AccountLimitationsConfig, Engine::ConfigAsset, FIELD(_nameChangePrices), FIELD(minimumNameLength),
        FIELD(maximumNameLength), FIELD(maximumRatingValue), FIELD(maximumItemUpgradesCount))
REFLECT(RatingProgressionConfig::WeaponGradeEntry, Engine::NoBase, FIELD(grade), FIELD(rating))
REFLECT(RatingProgressionConfig::AbilityEntry, Engine::NoBase, FIELD(abilityId), FIELD(rating))
REFLECT(RatingProgressionConfig::LevelEntry, Engine::NoBase, FIELD(levelId), FIELD(rating))
REFLECT(RatingProgressionConfig, Engine::ConfigAsset, FIELD(weaponGrades), FIELD(abilities), FIELD(levels))

namespace {

// Patches carry the line of rewards that these ratings come from.
const PatchTables::Unfinished ratingProgression(RatingProgressionConfig::StaticType);

template <class Entry, class Key>
int RatingOf(const std::vector<Entry>& entries, Key Entry::* key, Key wanted) {
    const auto found =
        std::find_if(entries.begin(), entries.end(), [&](const Entry& entry) { return entry.*key == wanted; });
    return found == entries.end() ? 0 : found->rating;
}

} // namespace

int RatingProgressionConfig::GetRequiredRatingForWeaponGrade(int grade) const {
    return RatingOf(weaponGrades, &WeaponGradeEntry::grade, grade);
}

int RatingProgressionConfig::GetRequiredRatingForAbility(Data::AbilityId abilityId) const {
    return RatingOf(abilities, &AbilityEntry::abilityId, abilityId);
}

int RatingProgressionConfig::GetRequiredRatingForLevel(Data::LevelId levelId) const {
    return RatingOf(levels, &LevelEntry::levelId, levelId);
}

} // namespace Game
