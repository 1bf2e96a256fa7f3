#pragma once

#include "config/ids/Ids.h"
#include "core/frame/ConfigSingleton.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Game {

// What a new account has, and what stands in for missing records.
class EmptyAccountConfig : public Utils::ConfigSingleton<EmptyAccountConfig> {
    REFLECTED(EmptyAccountConfig)

public:
    static constexpr int MIN_PLAYER_LEVEL = 1;

    const std::vector<Data::HeroEmotionId>& DefaultEmotionIds() const { return _defaultEmotionIds; }

    std::string defaultName;
    Data::AvatarId defaultAvatar;
    Data::ClanIconId defaultClanIcon;
    Data::ClanFlagId defaultClanFlag;
    Data::WeaponId defaultWeaponId;
    Data::AbilityId defaultAbilityId;
    Data::HeroId defaultOperatorId;
    Data::HeroSkinId defaultOperatorSkinId;
    Data::KitId tutoriakKitId;
    std::int64_t softCurrency = 0;
    std::int64_t hardCurrency = 0;
    std::int32_t experience = 0;
    std::int16_t rating = 0;
    std::int16_t maxClaimedRatingReward = 0;

private:
    std::vector<Data::HeroEmotionId> _defaultEmotionIds;
};

class AccountLimitationsConfig : public Utils::ConfigSingleton<AccountLimitationsConfig> {
    REFLECTED(AccountLimitationsConfig)

public:
    // By how often the player's name was refused before.
    const std::vector<int>& NameChangePrices() const { return _nameChangePrices; }

    int minimumNameLength = 3;
    int maximumNameLength = 13;
    int maximumRatingValue = 9999;
    int maximumItemUpgradesCount = 32; // the highest level of a weapon or hero

private:
    std::vector<int> _nameChangePrices;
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
