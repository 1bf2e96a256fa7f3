#include "progression/passes/RewardPassData.h"

#include "account/Account.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/look/RewardPassUISettings.h"
#include "engine/reflect/Needed.h"
#include "engine/world/World.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "progression/passes/PassInfo.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/products/GachaKitData.h"

#include <algorithm>

DATA_ID_SOURCE(RewardPassDataId, RewardPassDataCollection)

namespace Game {

REFLECT(RewardPassData::Level, Engine::NoBase, FIELD(id), FIELD(requiredProgressDelta), FIELD(hide),
        FIELD(dependentLevelIds))
REFLECT(RewardPassData::LevelReward, Engine::NoBase, FIELD(levelId), FIELD(_reward))
REFLECT(RewardPassData::Row, Engine::NoBase, FIELD(id), FIELD(free), FIELD(_levelRewards), FIELD(_extraLevelRewards))
REFLECT(RewardPassData::RowBuyOffer, Engine::NoBase, FIELD(unlockedRowIds), FIELD(kits))
REFLECT(RewardPassData::RowOrder, Engine::NoBase, FIELD(order), FIELD(rowId))
REFLECT(RewardPassData, Data::AbstractData, FIELD(type), FIELD(levels, Engine::Needed), FIELD(extraLevels),
        FIELD(rows, Engine::Needed), FIELD(rowBuyOffers), FIELD(maxExtraLevelCycles), FIELD(levelsForPreview),
        FIELD(_upgradeMessageTemplate), FIELD(UISettings, Engine::Needed), FIELD(dependentAvatarFrameId),
        FIELD(rowOrders), FIELD(_extraLevelRewardClaimStrategy))
REFLECT(RewardPassDataCollection, Data::AbstractDataCollection)

namespace {

constinit const Engine::WorldLocal<UI::RewardPassUISettings> plainPassLook;

} // namespace

const UI::RewardPassUISettings& RewardPassData::Look() const {
    return UISettings ? *UISettings : *plainPassLook;
}

const RewardPassData::LevelReward* RewardPassData::Row::GetReward(int levelId) const {
    const auto found = std::ranges::find(_levelRewards, levelId, &LevelReward::levelId);
    return found == _levelRewards.end() ? nullptr : &*found;
}

bool RewardPassData::Row::GivesOnlyFor(const std::vector<Level>& levels) const {
    return std::ranges::all_of(_levelRewards, [&levels](const LevelReward& reward) {
        return std::ranges::count(levels, reward.levelId, &Level::id) > 0;
    });
}

const RewardPassData::Level* RewardPassData::GetLevel(int levelId) const {
    for (const std::vector<Level>* list : {&levels, &extraLevels})
        if (const auto found = std::ranges::find(*list, levelId, &Level::id); found != list->end())
            return &*found;
    Engine::Log::Error("RewardPassData: can't find level with levelId: {0}", levelId);
    return nullptr;
}

int RewardPassData::GetRequiredLevelProgress(int levelId) const {
    int sum = 0;
    for (const Level& level : levels) {
        sum += level.requiredProgressDelta;
        if (level.id == levelId)
            break;
    }
    return sum;
}

std::vector<const RewardPassData::LevelReward*> RewardPassData::GetLevelRewards(int levelId) const {
    std::vector<const LevelReward*> rewards;
    if (std::ranges::find(levels, levelId, &Level::id) != levels.end())
        for (const Row& row : rows)
            rewards.push_back(row.GetReward(levelId));
    return rewards;
}

void RewardPassData::TryToShowUpgradeMessage(PurchaseContext context) const {
    const RewardPassInfo* info = Account::Instance().GetRewardPassInfo(RewardPassDataId());
    const RowBuyOffer* best = nullptr; // the one for who has the most rows
    for (const RowBuyOffer& offer : rowBuyOffers)
        if (info && std::ranges::all_of(offer.unlockedRowIds, [&](int row) { return info->IsRowAvailable(row); }) &&
            (!best || offer.unlockedRowIds.size() > best->unlockedRowIds.size()))
            best = &offer;
    if (!best || !_upgradeMessageTemplate || IScreens::Current()->TryToShowConnectionWarning())
        return;
    const auto data = std::make_shared<UI::RewardPassUpgradeMessageData>();
    data->kits = best->kits;
    data->context = context;
    data->timestamp = ScheduleConfig::Instance().GetInstanceEndTimestamp(this).second; // the next one's rows are empty
    Popups().ShowPopupMessage(*_upgradeMessageTemplate, data);
}

bool RewardPassData::ValidateLevels(std::string& message) const {
    std::vector<int> ids;
    for (const Level& level : levels)
        ids.push_back(level.id);
    std::ranges::sort(ids);
    message = "a level's id is used twice";
    return std::ranges::adjacent_find(ids) == ids.end();
}

bool RewardPassData::ValidateRows(std::string& message) const {
    const auto isRow = [this](int id) {
        return std::ranges::count(rows, id, &Row::id) == 1;
    };
    for (const Row& row : rows) {
        message = Engine::Format("row {0} has rewards for levels that the pass lacks", row.id);
        if (!row.GivesOnlyFor(levels))
            return false;
        message = Engine::Format("row {0} is there twice", row.id);
        if (!isRow(row.id))
            return false;
    }
    message = "rowBuyOffers name a row that the pass lacks";
    return std::ranges::all_of(
        rowBuyOffers, [&](const RowBuyOffer& offer) { return std::ranges::all_of(offer.unlockedRowIds, isRow); });
}

namespace {

const Data::ContentCheck levelsCheck(+[](const RewardPassData& pass, std::string& message) {
    return pass.ValidateLevels(message) && pass.ValidateRows(message);
});

} // namespace

} // namespace Game
