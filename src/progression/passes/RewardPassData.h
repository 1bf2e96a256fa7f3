#pragma once

#include "account/Rewards.h"
#include "config/model/AbstractDataCollection.h"
#include "guide/PopupViewData.h"
#include "progression/schedule/Schedule.h"

namespace Game {

class RewardPassKit;
enum class PurchaseContext : std::int32_t;

namespace UI {
class AbstractPopupMessage;
class RewardPassUISettings;

// What the message about rows that can still be bought gets.
struct RewardPassUpgradeMessageData : ParalaxPopupViewData {
    std::vector<RewardPassKit*> kits;
    PurchaseContext context{};
};
} // namespace UI

// A scheduled track with several rows of rewards. Some rows are free, others are bought.
class RewardPassData : public Data::AbstractData, public ISchedulable {
    REFLECTED(RewardPassData)

public:
    enum class RewardPassType : std::int32_t {
        Event = 0, // begins with the event
        Vip = 1    // for who has a whole reward square, from then on
    };
    enum class ExtraLevelRewardClaimStrategy : std::int32_t { Sequential = 0, Total = 1 };

    struct Level {
        REFLECTED_RECORD(Level)

        int id = 0;
        int requiredProgressDelta = 0; // from the level before
        bool hide = false;
        std::vector<int> dependentLevelIds;
    };
    class LevelReward {
    public:
        REFLECTED_RECORD(LevelReward)

        const PassReward& Reward() const { return _reward; }

        int levelId = 0;

    private:
        PassReward _reward;
    };
    class Row {
    public:
        REFLECTED_RECORD(Row)

        // Null where the row has none.
        const LevelReward* GetReward(int levelId) const;
        // Authoring check: nobody reaches what is given for others.
        bool GivesOnlyFor(const std::vector<Level>& levels) const;

        int id = 0;
        bool free = false;

    private:
        std::vector<LevelReward> _levelRewards;
        std::vector<LevelReward> _extraLevelRewards;
    };

    // What is sold to players who have these rows.
    struct RowBuyOffer {
        REFLECTED_RECORD(RowBuyOffer)

        std::vector<int> unlockedRowIds;
        std::vector<RewardPassKit*> kits;
    };
    struct RowOrder {
        REFLECTED_RECORD(RowOrder)

        int order = 0;
        int rowId = 0;
    };

    Data::RewardPassDataId RewardPassDataId() const { return Data::RewardPassDataId(id); }
    // Also of the extra ones; null for an unknown level.
    const Level* GetLevel(int levelId) const;
    // From the start of the pass to the end of the level.
    int GetRequiredLevelProgress(int levelId) const;
    // One for each row, null where it has none; nothing for levels that aren't main ones.
    std::vector<const LevelReward*> GetLevelRewards(int levelId) const;
    // Offers the player what opens more rows, if there is something.
    void TryToShowUpgradeMessage(PurchaseContext context) const;
    // A plain one where the record came without its own.
    const UI::RewardPassUISettings& Look() const;
    // Authoring check: no id twice.
    bool ValidateLevels(std::string& message) const;
    // Authoring check: whatever names a level or a row names one of the pass.
    bool ValidateRows(std::string& message) const;

    RewardPassType type = RewardPassType::Event;
    std::vector<Level> levels;
    std::vector<Level> extraLevels; // repeat after the last level
    std::vector<Row> rows;
    std::vector<RowBuyOffer> rowBuyOffers;
    int maxExtraLevelCycles = 0;
    std::vector<int> levelsForPreview;
    UI::RewardPassUISettings* UISettings = nullptr;
    Data::AvatarFrameDataId dependentAvatarFrameId;
    std::vector<RowOrder> rowOrders;

private:
    UI::AbstractPopupMessage* _upgradeMessageTemplate = nullptr;
    ExtraLevelRewardClaimStrategy _extraLevelRewardClaimStrategy = ExtraLevelRewardClaimStrategy::Sequential;
};

class RewardPassDataCollection : public Data::DataCollection<RewardPassDataCollection> {
    REFLECTED(RewardPassDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<RewardPassData*>& GetItems() const { return GetItems<RewardPassData>(); }
};

} // namespace Game
