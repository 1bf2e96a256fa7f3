#pragma once

#include "engine/json/Json.h"
#include "meta/messages/Rewards.h"

#include <string>
#include <vector>

namespace Game {

class KitReward;

// What an advertisement adds to rewards that were just opened.
class RewardDoublerSettings {
public:
    REFLECTED_RECORD(RewardDoublerSettings)

    enum class RewardType : std::int32_t { DoubleRewards = 0, GiveAlternativeReward = 1 };

    bool AllowedOnActiveClubPass() const { return _allowedOnActiveClubPassSubscription; }
    // What the button says.
    std::string Localization() const;
    const std::string& AnalyticsKey() const { return _analyticsKey; } // also the name of the advertisement's place
    // It is offered only for some kinds of rewards.
    bool ContainsAnyKitRewardType(const std::vector<Meta::KitRewardType>& rewards) const;
    // What it adds to them.
    std::vector<Meta::KitReward> BonusFor(const std::vector<Meta::KitReward>& rewards) const;
    Engine::Json ExportData() const;
    // Authoring check: each kind once, and no lists.
    bool ValidateAllowedToDoubleRewardTypes(std::string& message) const;

private:
    bool _allowedOnActiveClubPassSubscription = true;
    RewardType _rewardType = RewardType::DoubleRewards;
    std::string _localizationKey;
    std::string _alternativeRewardLocalizationKey; // a format for the amount
    std::string _analyticsKey;
    std::vector<Meta::KitRewardType> _allowedToDoubleRewardTypes;
    int _softCurrencyValue = 0; // of the alternative reward
};

} // namespace Game
