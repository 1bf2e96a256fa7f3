#pragma once

#include "account/AccountRecords.h"
#include "account/AccountView.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace Game {

class BattlePass;
class ClanPass;
class RewardPassData;

// Where the player stands in the pass that runs now, and what he can claim.
class BasePassInfo : public AccountCapture {
public:
    // The level that he works on.
    struct ObjectiveInfo {
        // How far he is in it, up to 1; also 1 where nothing is left to reach.
        float Share() const {
            return requiredProgress > 0 ? static_cast<float>(currentProgress) / static_cast<float>(requiredProgress)
                                        : 1;
        }

        int levelId = 0;
        int currentProgress = 0; // inside the level
        int requiredProgress = 0;
    };

    virtual ~BasePassInfo() = default;
    virtual bool HasReadyToClaimRewards() const {
        return !readyToClaimBasicRewards.empty() || !readyToClaimEliteRewards.empty(); // ids of levels
    }
    // Seconds until the pass ends.
    int EndTimeout() const;
    int EndTimestamp() const { return _endTimestamp; }
    std::string GetRemainigTimeString(bool colorRedIfExpires) const;
    // Of any pass; near its end in red, if wanted.
    static std::string FormatTimeLeft(int seconds, bool colorRedIfExpires);

    int passId = 0;
    bool hasElite = false;
    bool passed = false; // all levels but the extra ones; clan passes never are
    ObjectiveInfo currentObjectiveInfo;
    int extraLevelCyclesCount = 0;
    std::vector<int> readyToClaimBasicRewards; // ids of levels, here and below
    std::vector<int> readyToClaimEliteRewards;
    bool allBasicRewardsClaimed = false;
    bool allEliteRewardsClaimed = false;

protected:
    int _endTimestamp = 0; // another one of the same pass, when it comes again
};

class BattlePassInfo : public BasePassInfo {
public:
    // The view itself, brought up to date; null when the player's pass isn't the one that runs.
    const BattlePassInfo* Actualize(const std::optional<AccountRecords::BattlePass>& accountPass);
    bool HasReadyToClaimRewards() const override {
        return BasePassInfo::HasReadyToClaimRewards() || !readyToClaimExtraRewards.empty();
    }
    // The first level without one.
    int GetMinNonClaimedLevelId() const;

    const BattlePass* passData = nullptr;
    int buyableLevels = 0; // that the points on sale would bring him; 0 once he has them all
    std::vector<int> reachedExtraLevels;
    std::vector<int> readyToClaimExtraRewards;
};

class ClanPassInfo : public BasePassInfo {
public:
    const ClanPassInfo* Actualize(const std::optional<AccountRecords::ClanPass>& accountPass);
    bool HasReadyToClaimRewards() const override {
        return BasePassInfo::HasReadyToClaimRewards() || !readyToClaimBasicExtraRewards.empty() ||
               !readyToClaimEliteExtraRewards.empty();
    }

    const ClanPass* passData = nullptr;
    std::vector<int> readyToClaimBasicExtraRewards;
    std::vector<int> readyToClaimEliteExtraRewards;
    bool canBuyPoints = false;
    AccountRecords::ClanPass own; // in another clan he reaches levels again whose rewards he has
};

// The same for a pass with rows of rewards.
class RewardPassInfo : public AccountCapture {
public:
    struct ObjectiveInfo : BasePassInfo::ObjectiveInfo {
        int uiLevel = 0; // as players count, extra levels included
    };
    using LevelsByRow = std::unordered_map<int, std::vector<int>>;

    const RewardPassInfo* Actualize(const AccountRecords::RewardPass& accountPass);

    bool HasReadyToClaimRewards() const { return !readyToClaimRewards.empty(); }
    bool IsRowAvailable(int rowId) const;
    bool IsClaimedReward(int rowId, int levelId) const { return Contains(claimedRewards, rowId, levelId); }
    bool IsReadyToClaimReward(int rowId, int levelId) const { return Contains(readyToClaimRewards, rowId, levelId); }
    bool IsRewardAvailable(int rowId, int levelId) const {
        return IsRowAvailable(rowId) && currentObjectiveInfo.levelId >= levelId;
    }
    // -1 when nothing waits.
    int GetMinNonClaimedLevelId() const;
    int GetMaxAvailableRowId() const;

    const RewardPassData* passData = nullptr;
    std::vector<int> availableRowIds;
    bool passed = false; // all levels but the extra ones
    ObjectiveInfo currentObjectiveInfo;
    int overallProgress = 0;
    LevelsByRow readyToClaimRewards;
    LevelsByRow claimedRewards;

private:
    static bool Contains(const LevelsByRow& rewards, int rowId, int levelId);
};

} // namespace Game
