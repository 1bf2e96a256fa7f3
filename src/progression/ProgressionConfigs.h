#pragma once

#include "config/ids/Ids.h"
#include "core/frame/ConfigSingleton.h"

#include <vector>

namespace Game {

// What a new account has, and what stands in for missing records.
class EmptyAccountConfig : public Utils::ConfigSingleton<EmptyAccountConfig> {
    REFLECTED(EmptyAccountConfig)

public:
    Data::WeaponId defaultWeaponId;
    Data::HeroId defaultOperatorId;
    Data::HeroSkinId defaultOperatorSkinId;
    Data::AbilityId defaultAbilityId;
    Data::AvatarId defaultAvatar;
    std::string defaultName;
};

class AccountLimitationsConfig : public Utils::ConfigSingleton<AccountLimitationsConfig> {
    REFLECTED(AccountLimitationsConfig)

public:
    int maximumItemUpgradesCount = 63; // the highest level of a weapon or hero
    int maximumNameLength = 16;
};

// The rating at which things become available.
class RatingProgressionConfig : public Utils::ConfigSingleton<RatingProgressionConfig> {
    REFLECTED(RatingProgressionConfig)

public:
    struct WeaponGradeEntry {
        REFLECTED_RECORD(WeaponGradeEntry)
        int grade = 0;
        int rating = 0;
    };
    struct AbilityEntry {
        REFLECTED_RECORD(AbilityEntry)
        Data::AbilityId abilityId;
        int rating = 0;
    };
    struct LevelEntry {
        REFLECTED_RECORD(LevelEntry)
        Data::LevelId levelId;
        int rating = 0;
    };

    // 0 for what is not listed.
    int GetRequiredRatingForWeaponGrade(int grade) const;
    int GetRequiredRatingForAbility(Data::AbilityId abilityId) const;
    int GetRequiredRatingForLevel(Data::LevelId levelId) const;

    std::vector<WeaponGradeEntry> weaponGrades;
    std::vector<AbilityEntry> abilities;
    std::vector<LevelEntry> levels;
};

} // namespace Game
