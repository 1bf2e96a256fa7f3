/*
 * Fills two reward grids: the square whose cells are bought, and the pass levels that having the
 * whole square opens. Both read RewardSquareData::CurrentInstance and the account anew on each
 * call, and turn them into RewardCellData for the grid base class. On the square a cell is owned,
 * locked by its dependencies or for sale, and completing it brings up a dialog once that leads to
 * the second screen. There, a picked cell's key is taken apart again to move the level bar.
 */
#include "ui/shop/RewardSquareScreen.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "content/look/RewardPassUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Operation.h"
#include "progression/EventAlerts.h"
#include "progression/passes/PassInfo.h"
#include "progression/passes/RewardPassData.h"
#include "shop/ItemsListExtensions.h"
#include "shop/PurchaseHelper.h"
#include "shop/products/RewardSquareData.h"
#include "ui/framework/Arrival.h"
#include "ui/framework/UIManager.h"
#include "ui/passes/RewardPassView.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/FillBars.h"

#include <algorithm>

namespace Game::UI {

REFLECT(RewardSquareScreen, RewardGridScreen, FIELD(_rowPriceLabels), FIELD(_isRightThreshold),
        FIELD(_isBottomThreshold))
REFLECT(RewardSquareSpecialScreen, RewardGridScreen, FIELD(_levelBar))

namespace {

// The levels behind the square that is on. Null until the player has all of it.
const RewardPassInfo* SpecialPass() {
    // Callers have to expect null, which also comes back when the account has no info on that
    // pass.
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    return square.IsPassed() ? Account::Instance().GetRewardPassInfo(square.RewardPassDataId()) : nullptr;
}
// A cell's key is row * 1000 + level, so row 2 and level 7 give 2007, and 2007 % 1000 gives back
// level 7. This holds as long as level ids stay below 1000.
constexpr int keysOfRow = 1000;
constexpr std::size_t squareWidth = 4; // with the cell that pays for the row

} // namespace

void RewardSquareScreen::Enable(const EnableSate& state) {
    // The row labels are written at once, while the talk of completion waits until the screen has
    // arrived.
    OnDataChanged();
    OnceArrived(*this, &TellOfCompletion);
}

// That of its cells which are still for sale.
static std::string PriceOfRow(const RewardSquareData& square, std::size_t row) {
    // A label beyond the priced rows gets this text instead of a read past the end of the prices.
    if (row >= square.RowPrices().size())
        return "NONE";
    const auto* owned = Account::Instance().GetRewardSquare(square.RewardSquareDataId());
    const std::vector<RewardSquareData::RewardSquareCell>& cells = square.RewardCells();
    // Row 1 covers cells 4 to 7. The min cuts a last row short: of 10 cells, row 2 looks at 8 and
    // 9. Free cells don't count as for sale, and without account data nothing counts as claimed.
    // The first cell that can still be bought settles it.
    for (std::size_t i = row * squareWidth; i < std::min(cells.size(), (row + 1) * squareWidth); ++i)
        if (!cells[i].ActualPrice().IsFree() && !(owned && owned->IsClaimed(cells[i].Id())))
            return TextsManager::GetTextFormat("reward_square_row_price",
                                               UIConfig::GetPriceString(square.RowPrices()[row]));
    // Nothing in the row is left to buy, so its label becomes empty.
    return {};
}

void RewardSquareScreen::OnDataChanged() {
    for (std::size_t i = 0; i < _rowPriceLabels.size(); ++i)
        _rowPriceLabels[i]->SetText(PriceOfRow(RewardSquareData::CurrentInstance(), i));
}

// Once for each square, also when the same one comes round again.
void RewardSquareScreen::TellOfCompletion() {
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    const std::string key = Engine::Format("reward_square_{0}_special_popup_shown", square.id);
    // While the square is unfinished the mark is removed, which lets a later round of the same
    // square tell again.
    if (!square.IsPassed())
        return PlayerPrefs::DeleteKey(key);
    if (PlayerPrefs::HasKey(key))
        return;
    // The mark is set before the dialog opens, so closing the dialog without a choice doesn't
    // bring it back next time. Its value has no meaning, since HasKey is what gets asked.
    PlayerPrefs::SetInt(key, 0);
    const auto lookThere = [] {
        UIManager::Instance()->HideDialog();
        UIManager::Instance()->ActivateRewardSquareSpecialScreen();
    };
    Popups().ShowDialogMessage({.message = TextsManager::GetText("reward_square_passed"),
                                .confirm = {{.label = TextsManager::GetText("shop_card_look"), .onClick = lookThere}},
                                .cancel = {{}}});
}

void RewardSquareScreen::OnRulesClick() {
    Explain("reward_square_rules")();
}

Engine::Vector2 RewardSquareScreen::ScrollPositionFor(Engine::Vector2 middle, Engine::Vector2 grid,
                                                      Engine::Vector2) const {
    // Each axis snaps to 0 or 1. With the default thresholds 0.5 and 0.7, a middle of (300, 900)
    // in a grid of 1000 by 1000 gives (0, 1).
    return {middle.x / grid.x > _isRightThreshold ? 1.0f : 0.0f, middle.y / grid.y > _isBottomThreshold ? 1.0f : 0.0f};
}

std::string RewardSquareScreen::Title() const {
    return TextsManager::GetText(RewardSquareData::CurrentInstance().ScreenTitleLocalizationKey());
}

int RewardSquareScreen::TimeLeft() const {
    return RewardSquareData::CurrentInstance().TimeLeft();
}

std::vector<RewardCellData> RewardSquareScreen::Cells() const {
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    const auto* owned = Account::Instance().GetRewardSquare(square.RewardSquareDataId());
    // Without the account's state, owned and locked can't be told apart, so no cells are shown.
    if (!owned)
        return {};
    // The first one that is still to be opened before this.
    const auto nameOfNext = [&](const RewardSquareData::RewardSquareCell& cell) {
        // The search goes in the order of the square's cells, not of the dependency ids. If no
        // open dependency with a reward is found, the name is empty.
        for (const RewardSquareData::RewardSquareCell& other : square.RewardCells())
            if (std::ranges::count(cell.dependencyIds, other.Id()) > 0 && !owned->IsClaimed(other.Id()))
                if (const RewardSquareReward* reward = square.RewardOf(other))
                    return RewardCellData::NameOf(reward->NameLocalizationKey(), reward->RewardListId());
        return std::string();
    };
    std::vector<RewardCellData> cells;
    for (const RewardSquareData::RewardSquareCell& cell : square.RewardCells()) {
        const RewardSquareReward* reward = square.RewardOf(cell);
        if (!reward)
            continue;
        const std::size_t index = cells.size();
        RewardCellData& shown = cells.emplace_back(RewardCellData::Of(cell.Id(), *reward));
        // Cells fill row by row: index 5 lands in column 1, row 1.
        shown.place = {static_cast<float>(index % squareWidth), static_cast<float>(index / squareWidth)};
        shown.isOwned = owned->IsClaimed(cell.Id());
        // A cell without dependencies is open from the start, as all_of is true for an empty list.
        shown.isLocked = !std::ranges::all_of(cell.dependencyIds, [&](int id) { return owned->IsClaimed(id); });
        // Owned and locked cells get no sale from here, so the label below finds no price set by
        // Sell for them.
        if (!shown.isOwned && !shown.isLocked)
            shown.Sell(square.GetPurchasable(cell, reward->IsAlternativeReward()));
        // A discount follows its price after two spaces, such as a profit of 30 written as -30
        // with the percent sign.
        shown.label = shown.sale.showProfit
                          ? shown.sale.actualPrice + "  " + Percent(Engine::Format("-{0}", shown.sale.profit))
                          : shown.sale.actualPrice;
        shown.isInReach = shown.hasAlert = shown.IsToTake();
        using enum RewardSquareData::CellStatus;
        // A locked bonus cell still shows its price, though it can't be bought yet. This has to
        // follow the general label above, which it replaces.
        if (shown.isLocked && cell.cellStatus != Default &&
            cell.ActualPrice().IsValid()) // nobody shall take the price of its row for its own
            shown.label = UIConfig::GetPriceString(cell.ActualPrice());
        const std::string_view hint = cell.cellStatus == Row      ? "str_bf21_friday_bingo_row_decs"
                                      : cell.cellStatus == Column ? "str_bf21_friday_bingo_col_decs"
                                      : cell.cellStatus == Final  ? "str_bf21_friday_bingo_final_bonus"
                                                                  : "reward_square_locked";
        // The placeholder differs by status: an ordinary cell names what must be opened first, a
        // row, column or final cell names its own reward.
        if (shown.isLocked)
            shown.hint = TextsManager::GetTextFormat(hint, cell.cellStatus == Default ? nameOfNext(cell) : shown.name);
    }
    return cells;
}

void RewardSquareSpecialScreen::Disable() {
    // Leaving the screen counts as having seen it, so its alert goes out.
    AlertManager::DeactivateAlerts<RewardSquareSpecialAlert>();
}

std::string RewardSquareSpecialScreen::Title() const {
    const RewardPassInfo* info = SpecialPass();
    return info ? TextsManager::GetText(info->passData->Look().NameLocalizationKey()) : std::string();
}

int RewardSquareSpecialScreen::TimeLeft() const {
    return SpecialPass() ? RewardSquareData::CurrentInstance().TimeLeft() : 0;
}

std::vector<RewardCellData> RewardSquareSpecialScreen::Cells() const {
    const RewardPassInfo* info = SpecialPass();
    // Until the square is complete the grid stays empty, in line with the empty title and the time
    // of 0.
    if (!info)
        return {};
    const Data::RewardPassDataId id = RewardSquareData::CurrentInstance().RewardPassDataId();
    std::vector<RewardCellData> cells;
    for (const RewardPassData::Row& row : info->passData->rows) {
        for (const RewardPassData::Level& level : info->passData->levels) {
            const RewardPassData::LevelReward* reward = row.GetReward(level.id);
            if (!reward)
                continue;
            RewardCellData& cell =
                cells.emplace_back(RewardCellData::Of(row.id * keysOfRow + level.id, reward->Reward()));
            // Row and level ids count from 1, places from 0: level 3 of row 2 stands at (2, 1).
            cell.place = {static_cast<float>(level.id - 1), static_cast<float>(row.id - 1)};
            cell.isOwned = info->IsClaimedReward(row.id, level.id);
            cell.isLocked = !info->IsReadyToClaimReward(row.id, level.id);
            // An owned cell keeps its picture but gets no label or action.
            if (cell.isOwned)
                continue;
            // Two things can lock a cell. Missing progress is assumed first and its requirement
            // becomes the label. If the row itself isn't available, the hint is replaced and an
            // action offers the upgrade.
            if (cell.isLocked) {
                const int needed = info->passData->GetRequiredLevelProgress(level.id);
                cell.label = UIConfig::FormatVipCurrency(needed);
                cell.hint = TextsManager::GetText("reward_pass_go_on");
                if (!info->IsRowAvailable(row.id)) {
                    cell.hint = TextsManager::GetText("shop_cargo_row_description");
                    cell.action = TextsManager::GetText("reward_pass_open_row");
                    cell.act = [pass = info->passData] {
                        pass->TryToShowUpgradeMessage(PurchaseContext::UserInteraction);
                    };
                }
                continue;
            }
            cell.isInReach = cell.hasAlert = true;
            cell.label = cell.action = TextsManager::GetText("shop_card_claim");
            // The closure takes ids by value and doesn't hold info, so a claim made later goes by
            // the ids.
            cell.act = [id, row = row.id, level = level.id, &reward = reward->Reward()] {
                RewardPassView::Claim(id, {{.levelId = level, .row = row}}, reward);
            };
        }
    }
    return cells;
}

void RewardSquareSpecialScreen::OnPicked(int key) {
    const RewardPassInfo* info = SpecialPass();
    // Without a pass or a requirement, needed is 0 and the bar keeps what it showed.
    const int needed = info ? info->passData->GetRequiredLevelProgress(key % keysOfRow) : 0;
    // Progress is clamped to the goal: 70 towards a level that needs 50 shows 50 of 50.
    if (needed > 0)
        _levelBar->SetValue(static_cast<float>(std::clamp(info->overallProgress, 0, needed)),
                            static_cast<float>(needed));
}

} // namespace Game::UI
