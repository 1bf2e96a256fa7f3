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
    // The last one for whoever was refused more often.
    int GetChangeNamePrice(int bansCount) const;

    int minimumNameLength = 3;
    int maximumNameLength = 13;
    int maximumRatingValue = 9999;
    int maximumItemUpgradesCount = 32; // the highest level of a weapon or hero

private:
    std::vector<int> _nameChangePrices;
};

} // namespace Game
