#pragma once

#include "account/Rewards.h"
#include "progression/schedule/Schedule.h"
#include "shop/Kits.h"

namespace Game {

// Draws one of its rewards each time. For a while it may be free.
class GachaKitData : public AbstractKit, public ISchedulable {
    REFLECTED(GachaKitData)

public:
    Data::GachaKitId GachaKitId() const { return Data::GachaKitId(id); }
    bool Enabled() const override { return AbstractKit::Enabled() && IsActive(); }
    // While it is on and the player has a record of it.
    bool IsActive() const;
    // Seconds; -1 when it isn't on.
    int TimeLeft() const;
    PurchaseData GetPurchaseData() const override;

    // Authoring check: no id twice.
    static bool ValidateUniqueness(const std::vector<GachaReward>& rewards, std::string& message);

    std::vector<GachaReward> rewards;
    Price freePrice;
    int limitFreePurchases = 1; // for the server alone
    std::string screenTitleKey;
    bool forFree = false; // the next purchase

private:
    UI::TextParamsPreset* _defaultParamsPreset = nullptr; // for authors
};

// A kit that brings a row of a reward pass.
class RewardPassKit : public AbstractKit {
    REFLECTED(RewardPassKit)

public:
    Data::RewardPassDataId RewardPassDataId() const { return _rewardPassDataId; }

private:
    Data::RewardPassDataId _rewardPassDataId;
};

} // namespace Game
