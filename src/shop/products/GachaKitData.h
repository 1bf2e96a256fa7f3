#pragma once

#include "account/GivenRewards.h"
#include "account/Rewards.h"
#include "progression/schedule/ScheduledTimeLeft.h"
#include "shop/products/Kits.h"

namespace Game {

class AbstractFeatureTeaserData;

// Draws one of its rewards each time. For a while it may be free.
class GachaKitData : public AbstractKit, public ISchedulable {
    REFLECTED(GachaKitData)

public:
    Data::GachaKitId GachaKitId() const { return Data::GachaKitId(id); }
    bool Enabled() const override { return AbstractKit::Enabled() && IsActive(); }
    // A draw is free.
    bool HasAlert() const override;
    // While it is on and the player has a record of it.
    bool IsActive() const;
    // Seconds; 0 once it is over or switched off, -1 when it wasn't on.
    int TimeLeft() const { return AbstractKit::Enabled() ? _timeLeft.Get(*this) : 0; }
    GivenRewards::Place GivenPlace(int rewardId) const {
        return {.track = GivenRewards::Track::Gacha, .id = id, .level = rewardId};
    }
    // The purchase takes up what is free.
    KitPurchase GetPurchaseData() const override;
    void Buy(const PurchaseOrder& order) const override;
    Engine::Json ExportData() const;

    // Authoring check: no id twice.
    static bool ValidateUniqueness(const std::vector<GachaReward>& rewards, std::string& message);

    std::vector<GachaReward> rewards;
    Price freePrice;
    int limitFreePurchases = 1; // for the server alone
    std::string screenTitleKey;
    AbstractFeatureTeaserData* teaserData = nullptr; // what there is to see; may be none
    mutable bool forFree = false;                    // the next purchase, and only that

private:
    UI::TextParamsPreset* _defaultParamsPreset = nullptr; // for authors
    ScheduledTimeLeft _timeLeft;
};

// A kit that brings a row of a reward pass.
class RewardPassKit : public AbstractKit {
    REFLECTED(RewardPassKit)

public:
    bool Enabled() const override; // only while its pass runs
    bool IsForSale() const override;
    void Buy(const PurchaseOrder& order) const override;
    KitPurchase GetPurchaseData() const override;
    int EndTimestamp() const; // of the pass that runs now
    Data::RewardPassDataId RewardPassDataId() const { return _rewardPassDataId; }
    Engine::Json ExportData() const;

private:
    Data::RewardPassDataId _rewardPassDataId;
};

} // namespace Game
