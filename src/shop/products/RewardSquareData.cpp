/*
 * Backs a square of reward cells that are bought one at a time. The configuration gives each cell
 * a list of possible rewards, and the account's record of the square may name which of them
 * applies; RewardOf joins the two, and both the building of a purchase and the later ownership
 * test rest on it. The current square and its end time come from the schedule. The two kit classes
 * stand for the square in the shop: they tell when it is active or needs an alert, and refuse to
 * be bought themselves. Content checks and the export work on the configured cells alone, without
 * the account.
 */
#include "shop/products/RewardSquareData.h"

#include "account/Account.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "guide/AlertManager.h"
#include "progression/EventAlerts.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/ItemsListExtensions.h"

#include <algorithm>
#include <set>

DATA_ID_SOURCE(RewardSquareDataId, RewardSquareDataCollection)

namespace Game {

REFLECT(RewardSquareData::RewardSquareCell, Engine::NoBase, FIELD(_id), FIELD(cellStatus), FIELD(basePrice),
        FIELD(salePrice), FIELD(_rewards), FIELD(dependencyIds), FIELD(_analyticsKit))
REFLECT(RewardSquareData, Data::AbstractData, FIELD(_rewardCells, Engine::Needed), FIELD(_rowPrices),
        FIELD(_screenTitleLocalizationKey), FIELD(_rewardPassDataId, Engine::Needed))
REFLECT(RewardSquareDataCollection, Data::AbstractDataCollection)
REFLECT(RewardSquareKitData, AbstractKit)
REFLECT(RewardSquareSpecialKitData, AbstractKit)

namespace {

const Data::ContentCheck cellsCheck(+[](const RewardSquareData& square, std::string& message) {
    std::set<int> ids;
    for (const RewardSquareData::RewardSquareCell& cell : square.RewardCells()) {
        // This call empties the message when the rewards are good, so the text about ids and kits
        // can only be set after it.
        if (!cell.ValidateRewards(message))
            return false;
        message = Engine::Format("cell {0} needs an id of its own, and a kit if it has a price", cell.Id());
        // The insert fails for an id already seen: with cells 1, 2, 2 the third one stops the
        // check. Cell ids must be unique because claims, overrides and purchases find a cell by
        // its id.
        if (!ids.insert(cell.Id()).second || !cell.ValidateKit())
            return false;
    }
    return true;
});

} // namespace

void RewardSquarePurchaseData::Buy(const PurchaseOrder& order) const {
    order.account.BuyRewardSquareCell(*this, order.success, order.failure);
}

// Only the cells are sold.
void RewardSquareKitData::Buy(const PurchaseOrder& order) const {
    // Answers through the failure callback instead of returning silently, so that the caller still
    // learns the outcome.
    order.failure(std::nullopt);
}

void RewardSquareSpecialKitData::Buy(const PurchaseOrder& order) const {
    order.failure(std::nullopt);
}

std::string RewardSquarePurchaseData::PurchaseableDebugName() const {
    return Engine::Format("RewardSquare: {0}, cell: {1}", squareId, cellId);
}

// True also when the purchase has gone stale: if it was built for list 7 and the account's
// override now gives the cell list 9, it counts as owned although the cell is unclaimed. Without
// an account record the answer is false.
bool RewardSquarePurchaseData::IsOwned() const {
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    const auto* owned = Account::Instance().GetRewardSquare(Data::RewardSquareDataId(squareId));
    const auto cell = std::ranges::find(square.RewardCells(), cellId, &RewardSquareData::RewardSquareCell::Id);
    // A cell that is not in the current square yields no reward, and then only the claim decides.
    const RewardSquareReward* reward = cell == square.RewardCells().end() ? nullptr : square.RewardOf(*cell);
    return owned && (owned->IsClaimed(cellId) || (reward && reward->RewardListId() != thing.list));
}

const RewardSquareReward* RewardSquareData::RewardSquareCell::GetReward(int rewardId) const {
    const auto found = std::ranges::find(_rewards, rewardId, &RewardSquareReward::Id);
    // An unknown id falls back to the first reward, so the order in the configuration matters:
    // with ids 1, 2, 3, asking for 2 gives the second and asking for 9 gives the first. Null comes
    // back only for a cell without rewards.
    return found != _rewards.end() ? &*found : _rewards.empty() ? nullptr : &_rewards.front();
}

bool RewardSquareData::RewardSquareCell::ValidateRewards(std::string& message) const {
    std::set<int> ids, lists;
    for (const RewardSquareReward& reward : _rewards) {
        const Data::KitItemsListId list = reward.TmpExportBaseRewardListId();
        // The order of the tests matters, as the inserts happen inside them: the id is noted only
        // if the list is valid, and the list only if the id is new. An empty text means that this
        // reward passed.
        message = !list.IsValidValue()                 ? "Rewards must contain valid ItemsListId."
                  : !ids.insert(reward.Id()).second    ? "Reward ids must be unique."
                  : !lists.insert(list.Value()).second ? "Rewards must not contain items list duplicates."
                                                       : "";
        if (!message.empty())
            return false;
    }
    return !_rewards.empty();
}

RewardSquarePurchaseData RewardSquareData::PurchasableSquareData::GetPurchaseData() const {
    RewardSquarePurchaseData data;
    data.basePrice = cell->basePrice;
    data.salePrice = cell->salePrice;
    data.endTimestamp = CurrentEndTimestamp();
    data.productPlacement = cell->AnalyticsKit();
    // The reward is the one that applies to the account at this moment; IsOwned later compares its
    // list with the one stored here. Prices belong to the cell and do not change with the reward.
    // The opening visual is passed as a pointer into the reward, which must outlive the purchase
    // data.
    if (const RewardSquareReward* reward = squareData->RewardOf(*cell)) {
        data.kitOpeningScreenData = &reward->KitOpeningVisual();
        data.name = ItemsListExtensions::GetName(reward->NameLocalizationKey(),
                                                 KitItemsListIdExtensions::GetData(reward->RewardListId()));
        data.thing = {.list = reward->RewardListId(), .look = reward->TemplateId()};
    }
    data.squareId = squareData->id;
    data.cellId = cell->Id();
    data.isAlternative = isAlternative;
    return data;
}

RewardSquareData& RewardSquareData::CurrentInstance() {
    return *ScheduleConfig::Instance().GetCurrentInstance<RewardSquareData>();
}

int RewardSquareData::CurrentEndTimestamp() {
    return ScheduleConfig::Instance().GetCurrentTimeBounds<RewardSquareData>().endTimestamp;
}

bool RewardSquareData::IsPassed() const {
    const auto* square = Account::Instance().GetRewardSquare(RewardSquareDataId());
    // Without an account record nothing counts as passed. With one, every cell has to be claimed,
    // so a single open cell is enough for false.
    return square && std::ranges::all_of(
                         _rewardCells, [square](const RewardSquareCell& cell) { return square->IsClaimed(cell.Id()); });
}

const RewardSquareReward* RewardSquareData::RewardOf(const RewardSquareCell& cell) const {
    const auto* square = Account::Instance().GetRewardSquare(RewardSquareDataId());
    // With no record, -1 is passed as the id; unless a reward bears that id, GetReward falls back
    // to the cell's first one.
    return cell.GetReward(square ? square->GetOverrideRewardId(cell.Id()) : -1);
}

bool RewardSquareKitData::HasAlert() const {
    return RewardSquareAlertGenerator::HasAlert();
}

bool RewardSquareKitData::IsActive() const {
    const RewardSquareData& current = RewardSquareData::CurrentInstance();
    // A valid square in the schedule is not enough: the account must also have a record of it.
    return current.IsValid() && Account::Instance().GetRewardSquare(current.RewardSquareDataId());
}

bool RewardSquareSpecialKitData::HasAlert() const {
    return UI::AlertManager::HasAlertsOfType(UI::RewardSquareSpecialAlert::StaticType);
}

bool RewardSquareSpecialKitData::IsActive() const {
    const RewardSquareData& current = RewardSquareData::CurrentInstance();
    // Needs no test for the account record, since IsPassed is false without one.
    return current.IsValid() && current.IsPassed();
}

Engine::Json RewardSquareData::RewardSquareCell::ExportData() const {
    // All possible rewards of the cell are written, not just the one that applies to a player. A
    // cell without a kit gets 0 as its placement id.
    return Data::ExportRecord({{"id", _id},
                               {"base_price", basePrice},
                               {"sale_price", salePrice},
                               {"rewards", _rewards},
                               {"dependency_ids", dependencyIds},
                               {"product_placement_id", _analyticsKit ? _analyticsKit->id : 0}});
}

Engine::Json RewardSquareData::ExportData() const {
    // The row prices and the screen title are not part of this record.
    return Data::ExportRecord({{"id", id}, {"cells", _rewardCells}, {"reward_pass_id", _rewardPassDataId}});
}

namespace {

const Data::ServerCopy squaresCopy("reward_squares", Data::ExportRecords<RewardSquareDataCollection, RewardSquareData>);

} // namespace

} // namespace Game
