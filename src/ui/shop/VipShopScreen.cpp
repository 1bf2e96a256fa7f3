/*
 * Turns the tree of a VIP shop into a grid of reward cells that can be bought in order. Cells
 * walks the nodes, has CellOf fill in look, price and state for each, and then places them in
 * columns by what they depend on. Picking a cell with an alert starts a routine that marks it as
 * seen after a delay and builds the cells again. All of it reads _data, which is the current shop
 * unless SetData names another.
 */
#include "ui/shop/VipShopScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "meta/ServerTime.h"
#include "shop/ItemsListExtensions.h"
#include "shop/PurchaseHelper.h"
#include "shop/VipShopData.h"
#include "shop/products/KitSet.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/KitItemsListParser.h"

#include <algorithm>
#include <map>

namespace Game::UI {

REFLECT(VipShopScreen, RewardGridScreen, FIELD(_alertHideDelay), FIELD(_currencyLabels), FIELD(_priceLabels))

namespace {

// Gives the first alert of that node, or null if it has none.
const AbstractAlert* FindAlert(Data::VipShopId shop, int key) {
    for (const VipShopAlert* alert : AlertManager::GetAlerts<VipShopAlert>(shop))
        if (alert->treeNodeId == key)
            return alert;
    return nullptr;
}

} // namespace

void VipShopScreen::Init() {
    _data = &VipShopData::CurrentInstance();
}

void VipShopScreen::BeforeEnable(EnableSate& state) {
    // TimeLeft is 0 without a shop as well, so this also covers an unset _data.
    if (TimeLeft() < 1) // the player came without naming one, and another one is on by now
        _data = &VipShopData::CurrentInstance();
}

void VipShopScreen::Enable(const EnableSate& state) {
    UpdatePrices();
}

void VipShopScreen::OnDataChanged() {
    UpdatePrices();
}

void VipShopScreen::UpdatePrices() const {
    const VipShopVisualData* look = _data->VisualData();
    // A shop without a look leaves the labels alone. The loop ends with the shorter list, so 4
    // labels and 3 prices write three. _currencyLabels is read with the same index and needs an
    // entry for each price label.
    for (std::size_t i = 0; look && i < std::min(_priceLabels.size(), look->priceValues.size()); ++i) {
        _currencyLabels[i]->SetText(TextsManager::GetText(look->currencyLocalizationKey));
        _priceLabels[i]->SetText(Engine::Format("{0} {1}", look->currencySign, look->priceValues[i]));
    }
}

void VipShopScreen::OnRulesClick() {
    UIManager::Instance()->ActivateVipShopInfoScreen(*_data);
}

std::string VipShopScreen::Title() const {
    return TextsManager::GetText(_data->NameLocalizationKey());
}

int VipShopScreen::TimeLeft() const {
    return _data ? Meta::ServerTime::GetRemainingSeconds(_data->GetCurrentEndTimestamp()) : 0;
}

// The reward that takes another one's place may go without that one's text.
static std::string TitleOf(const VipShopTreeNode& node) {
    return node.hasDescription && (!node.IsAlternativeReward() || node.applyDescriptionToAlternativeReward)
               ? TextsManager::GetText(node.descriptionLocalizationKey)
               : std::string();
}

RewardCellData VipShopScreen::CellOf(const VipShopTreeNode& node) const {
    const VipShopTree& tree = _data->VipShopTree();
    // Null for a tree that is not based on kits; the fields below then come from the node itself.
    const Kit* kit = tree.IsKitBased() ? KitIdExtensions::GetData(node.KitId()) : nullptr;
    RewardCellData cell;
    cell.key = node.Key();
    cell.list = kit ? kit->KitItemsListId() : node.KitItemsListId();
    cell.look = kit ? kit->KitBundleViewTemplateId() : node.KitTemplateId();
    cell.preview = {cell.list, kit ? kit->KitOpeningData() : KitOpeningOf({cell.look}, tree.KitOpeningData())};
    cell.name = RewardCellData::NameOf(kit ? kit->nameLocalizationKey : node.NameLocalizationKey(), cell.list);
    cell.title = TitleOf(node);
    cell.description = kit ? &kit->cardDescriptionParams : &node.CardDescriptionParams();
    cell.isOwned = Account::Instance().IsVipShopTreeNodePurchased(_data->VipShopId(), cell.key);
    cell.isLocked = !tree.IsAllDependenciesPurchased(&node);
    // Only a cell that is neither owned nor locked gets a price and something to do. The action
    // keeps the kit's address, so the kit must outlive the cell.
    if (!cell.isOwned && !cell.isLocked) {
        if (kit) {
            cell.SetPrice(kit->BasePrice(), kit->SalePrice());
            cell.act = [kit] {
                PurchaseHelper::TryToBuy(*kit);
            };
        } else {
            cell.Sell(node);
        }
    }
    cell.hint = TextsManager::GetText(node.hasCustomUnlockCondition ? node.customUnlockConditionLocalizationKey
                                                                    : "str_bf2020_tree_info_blocked");
    // Takes the player's balance in this shop's currency into account. An unlocked cell that is
    // not in reach is marked as too dear.
    cell.isInReach = tree.IsAvailableToPurchase(&node, Account::Instance().GetVipShop(_data->VipShopId()).currency);
    cell.isTooDear = !cell.isLocked && !cell.isInReach;
    cell.hasAlert = FindAlert(_data->VipShopId(), cell.key);
    return cell;
}

std::vector<RewardCellData> VipShopScreen::Cells() const {
    if (!_data)
        return {};
    const VipShopTree& tree = _data->VipShopTree();
    std::vector<RewardCellData> cells;
    std::map<int, int> columns, heights; // of each node, and how many nodes a column has
    // Nodes must come after those they depend on, as a key not yet placed reads as column 0 from
    // the map.
    for (const VipShopTreeNode& node : tree.Nodes()) {
        RewardCellData& cell = cells.emplace_back(CellOf(node));
        std::vector<int> before = tree.Dependencies(node);
        int column = 0;
        // A node goes one column past the furthest of its dependencies. If B needs A, and C needs
        // both, they land in columns 0, 1 and 2.
        for (const int key : before)
            column = std::max(column, columns[key] + 1);
        columns[cell.key] = column;
        // The count before the increment is the row, so the first node of a column gets 0.
        cell.place = {static_cast<float>(column), static_cast<float>(heights[column]++)};
        if (node.showArrows)
            cell.after = std::move(before);
    }
    int highest = 0;
    for (const auto& [column, height] : heights)
        highest = std::max(highest, height);
    // Half the missing rows go above: if the highest column has 3 cells, a column of 1 moves down
    // by 1 and a column of 2 by 0.5. This has to wait until all nodes are counted.
    for (RewardCellData& cell : cells) // each column is in the middle
        cell.place.y += static_cast<float>(highest - heights[static_cast<int>(cell.place.x)]) / 2;
    return cells;
}

void VipShopScreen::OnPicked(int key) {
    if (FindAlert(_data->VipShopId(), key))
        StartRoutine(SeeAlert(key));
}

Engine::Routine VipShopScreen::SeeAlert(int key) {
    co_await Engine::Seconds(_alertHideDelay);
    // Looked up again after the wait, as the alert may have gone meanwhile, for instance through a
    // second pick of the same cell.
    const AbstractAlert* alert = FindAlert(_data->VipShopId(), key);
    if (!alert)
        co_return;
    Account::Instance().MarkAvailableToPurchaseVipShopNodeAsSeen(_data->VipShopId(), key);
    AlertManager::DeactivateAlerts({alert});
    // The new cells read hasAlert afresh. If the screen was left during the wait, the alert is
    // still marked as seen but nothing is rebuilt.
    if (IsEnabled())
        UpdateCells();
}

} // namespace Game::UI
