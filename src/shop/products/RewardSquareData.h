#pragma once

#include "account/Rewards.h"
#include "progression/schedule/ScheduledTimeLeft.h"
#include "shop/products/Kits.h"

namespace Game {

class RewardSquareKitData;

// One cell of a square, as it is bought.
struct RewardSquarePurchaseData : PurchaseData {
    void Buy(const PurchaseOrder& order) const override;
    std::string PurchaseableDebugName() const override;
    std::string PurchasableName() const override { return name; }
    bool IsProductPlacementPurchase() const override { return false; }
    bool IsOwned() const override;

    std::string name; // of the reward
    int squareId = 0;
    int cellId = 0;
    bool isAlternative = false;
};

// A grid of rewards, each sold or given once. Full rows, columns and the whole square open more of them.
class RewardSquareData : public Data::AbstractData, public ISchedulable {
    REFLECTED(RewardSquareData)

public:
    using PurchaseData = RewardSquarePurchaseData;

    // What a cell completes.
    enum class CellStatus : std::int32_t { Default = 0, Row = 1, Column = 2, Final = 3 };

    class RewardSquareCell {
    public:
        REFLECTED_RECORD(RewardSquareCell)

        int Id() const { return _id; }
        const RewardSquareKitData* AnalyticsKit() const { return _analyticsKit; }
        const Price& ActualPrice() const { return Price::GetActualPrice(basePrice, salePrice); }
        // The first one for an id that no reward has, such as -1; null for a cell without any.
        const RewardSquareReward* GetReward(int rewardId) const;
        const std::vector<RewardSquareReward>& Rewards() const { return _rewards; }
        Engine::Json ExportData() const;

        // Authoring checks.
        bool ValidateRewards(std::string& message) const;
        bool ValidateKit() const { return ActualPrice().IsFree() || _analyticsKit; }

        CellStatus cellStatus = CellStatus::Default;
        Price basePrice;
        Price salePrice;
        std::vector<int> dependencyIds; // the cells that must be claimed before

    private:
        int _id = 0;
        std::vector<RewardSquareReward> _rewards;
        RewardSquareKitData* _analyticsKit = nullptr; // stands for the cell in the shop's purchases
    };

    class PurchasableSquareData {
    public:
        RewardSquarePurchaseData GetPurchaseData() const;

        const RewardSquareData* squareData = nullptr;
        const RewardSquareCell* cell = nullptr;
        bool isAlternative = false;
    };

    // The one that is on; an invalid one when there is none.
    static RewardSquareData& CurrentInstance();
    static int CurrentEndTimestamp();

    Data::AbstractData* Init() override { return this; }
    Data::RewardSquareDataId RewardSquareDataId() const { return Data::RewardSquareDataId(id); }
    bool IsValid() const { return id != 0; }
    // The player has all of its cells.
    bool IsPassed() const;
    // That the player gets from the cell. Null for a cell without any.
    const RewardSquareReward* RewardOf(const RewardSquareCell& cell) const;
    // Seconds; 0 once it is over, -1 when it wasn't on.
    int TimeLeft() const { return _timeLeft.Get(*this); }

    const std::vector<RewardSquareCell>& RewardCells() const { return _rewardCells; }
    const std::vector<Price>& RowPrices() const { return _rowPrices; }
    const std::string& ScreenTitleLocalizationKey() const { return _screenTitleLocalizationKey; }
    Data::RewardPassDataId RewardPassDataId() const { return _rewardPassDataId; }
    Engine::Json ExportData() const;
    // The alternative reward is for who has the first one.
    PurchasableSquareData GetPurchasable(const RewardSquareCell& cell, bool isAlternative) const {
        return {this, &cell, isAlternative};
    }

private:
    std::vector<RewardSquareCell> _rewardCells;
    std::vector<Price> _rowPrices;
    std::string _screenTitleLocalizationKey;
    Data::RewardPassDataId _rewardPassDataId;
    ScheduledTimeLeft _timeLeft;
};

class RewardSquareDataCollection : public Data::DataCollection<RewardSquareDataCollection> {
    REFLECTED(RewardSquareDataCollection)
};

// Stands for the square in the shop, and for its cells in purchases.
class RewardSquareKitData : public AbstractKit {
    REFLECTED(RewardSquareKitData)

public:
    void Buy(const PurchaseOrder& order) const override;
    bool Enabled() const override { return AbstractKit::Enabled() && IsActive(); }
    // A cell is free.
    bool HasAlert() const override;
    // The player has begun the square that is on.
    bool IsActive() const;
    int TimeLeft() const { return RewardSquareData::CurrentInstance().TimeLeft(); }
};

// For who has the whole square.
class RewardSquareSpecialKitData : public AbstractKit {
    REFLECTED(RewardSquareSpecialKitData)

public:
    void Buy(const PurchaseOrder& order) const override;
    bool Enabled() const override { return AbstractKit::Enabled() && IsActive(); }
    // It is new, or one of its rewards is ready.
    bool HasAlert() const override;
    bool IsActive() const;
};

} // namespace Game
