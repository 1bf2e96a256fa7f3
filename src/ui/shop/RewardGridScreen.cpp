#include "ui/shop/RewardGridScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/look/RewardPassUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/device/Preferences.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "meta/ServerTime.h"
#include "progression/EventAlerts.h"
#include "progression/passes/PassInfo.h"
#include "progression/passes/RewardPassData.h"
#include "shop/ItemsListExtensions.h"
#include "shop/PurchaseHelper.h"
#include "shop/VipShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/RewardSquareData.h"
#include "ui/framework/UIManager.h"
#include "ui/passes/RewardPassView.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/CurrencyBonus.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>

namespace Game::UI {

REFLECT(RewardCellView, Engine::Component, FIELD(_contentView), FIELD(_button), FIELD(_label), FIELD(_ownedGroup),
        FIELD(_lockedGroup), FIELD(_focusGroup), FIELD(_inReachGroup), FIELD(_alertGroup))
REFLECT(RewardWayView, Engine::Component, FIELD(_pieces), FIELD(_head), FIELD(_openColor), FIELD(_closedColor),
        FIELD(_thickness))
REFLECT(RewardGridScreen, AbstractScreen, FIELD(_titleLabel), FIELD(_timerLabel), FIELD(_grid), FIELD(_cellTemplate),
        FIELD(_cellDistance), FIELD(_wayTemplate, Engine::MayBeMissing), FIELD(_scroll), FIELD(_previewView),
        FIELD(_nameLabel), FIELD(_descriptionLabel), FIELD(_infoButton), FIELD(_actionButton), FIELD(_price),
        FIELD(_saleIndicator), FIELD(_bonuses, Engine::MayBeMissing), FIELD(_ownedGroup, Engine::MayBeMissing),
        FIELD(_rulesButton, Engine::MayBeMissing), FIELD(_finishedGroup, Engine::MayBeMissing))
REFLECT(GachaScreen, RewardGridScreen)
REFLECT(VipShopScreen, RewardGridScreen, FIELD(_alertHideDelay), FIELD(_currencyLabels), FIELD(_priceLabels))
REFLECT(RewardSquareScreen, RewardGridScreen, FIELD(_rowPriceLabels))
REFLECT(RewardSquareSpecialScreen, RewardGridScreen, FIELD(_levelBar))

namespace {

std::string NameOf(const std::string& key, Data::KitItemsListId id) {
    if (!key.empty())
        return TextsManager::GetText(key);
    return ItemsListExtensions::GetDescription(KitItemsListIdExtensions::GetData(id));
}

const AbstractAlert* FindAlert(Data::VipShopId shop, int key) {
    for (const VipShopAlert* alert : AlertManager::GetAlerts<VipShopAlert>(shop))
        if (alert->treeNodeId == key)
            return alert;
    return nullptr;
}

void Sell(RewardCellData& cell, const Price& base, const Price& sale) {
    cell.price = Price::GetActualPrice(base, sale);
    cell.sale = Price::GetSaleInfo(base, sale);
    cell.action = cell.sale.actualPrice;
}

template <IPurchasable T>
void Sell(RewardCellData& cell, const T& thing) {
    const auto purchase = thing.GetPurchaseData();
    Sell(cell, purchase.basePrice, purchase.salePrice);
    cell.act = [thing] {
        PurchaseHelper::TryToBuy(thing);
    };
}

// The levels behind the square that is on. Null when the player has none.
const RewardPassInfo* SpecialPass() {
    return Account::Instance().GetRewardPassInfo(RewardSquareData::CurrentInstance().RewardPassDataId());
}
constexpr int keysOfRow = 1000;

} // namespace

RewardCellData RewardCellData::Of(int key, const RewardWithDescription& reward) {
    RewardCellData cell;
    cell.key = key;
    cell.preview = RewardPreview::Of(reward);
    cell.list = reward.RewardListId();
    cell.look = reward.TemplateId();
    cell.name = NameOf(reward.NameLocalizationKey(), cell.list);
    cell.description = &reward.CardDescriptionParams();
    return cell;
}

void RewardCellView::Awake() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void RewardCellView::SetData(const RewardCellData& data, bool isPicked) {
    GetSceneObject().name = Engine::Format("Cell{0}", data.key);
    GetSceneObject().SetActive(true);
    _contentView->ShowList(data.list, data.look, data.title);
    _label->SetText(data.label);
    _ownedGroup->SetActive(data.isOwned);
    _lockedGroup->SetActive(data.isLocked && !data.isOwned);
    _focusGroup->SetActive(isPicked);
    _inReachGroup->SetActive(data.isInReach);
    _alertGroup->SetActive(data.hasAlert);
}

void RewardCellView::Hide() {
    _contentView->SetShown(false);
    GetSceneObject().SetActive(false);
}

void RewardWayView::Show(Engine::Vector2 from, Engine::Vector2 to, bool isOpen) {
    GetSceneObject().SetActive(true);
    const float turn = (from.x + to.x) / 2;
    const std::array<Engine::Vector2, 4> corners{from, {turn, from.y}, {turn, to.y}, to};
    for (std::size_t i = 0; i < _pieces.size(); ++i) {
        const Engine::Vector2 way = corners[i + 1] - corners[i];
        Engine::RectTransform& piece = _pieces[i]->GetRectTransform();
        piece.SetAnchoredPosition((corners[i] + corners[i + 1]) / 2);
        piece.SetSizeDelta({std::abs(way.x) + _thickness, std::abs(way.y) + _thickness});
        _pieces[i]->SetColor(isOpen ? _openColor : _closedColor);
    }
    _head->GetRectTransform().SetAnchoredPosition(to);
    _head->SetColor(isOpen ? _openColor : _closedColor);
}

void RewardGridScreen::Init() {
    AbstractScreen::Init();
    _actionButton->onClick.Add(this, &RewardGridScreen::OnActionClick);
    _infoButton->onClick.Add(this, [this] { OnInfoClick(); });
    if (_rulesButton)
        _rulesButton->onClick.Add(this, [this] {
            if (!UIManager::Instance()->IsBusy())
                OnRulesClick();
        });
}

void RewardGridScreen::Enable(const EnableSate& state) {
    if (!state.isReturn)
        _pickedKey = state.dataId;
    AbstractScreen::Enable(state);
    _titleLabel->SetText(Utils::StringUtils::ToUpper(Title()));
    UpdateCells();
    if (!state.isReturn)
        ScrollToPicked();
}

void RewardGridScreen::Disable() {
    AbstractScreen::Disable();
    for (RewardCellView* view : _views)
        view->Hide();
    _previewView->SetShown(false);
}

void RewardGridScreen::OnDataChanged() {
    AbstractScreen::OnDataChanged();
    if (IsEnabled())
        UpdateCells();
}

void RewardGridScreen::UpdateScreen() {
    AbstractScreen::UpdateScreen();
    const int left = TimeLeft();
    _timerLabel->SetText(Utils::TimeFormatter::Format(left));
    if (left < 1 && !UIManager::Instance()->IsBusy())
        UIManager::Instance()->ActivateStartScreen();
}

void RewardGridScreen::UpdateCells() {
    _cells = Cells();
    Engine::Vector2 end;
    for (std::size_t i = 0; i < _cells.size(); ++i) {
        if (i == _views.size()) {
            _views.push_back(&Engine::Instantiate(*_cellTemplate, &_grid->GetTransform()));
            _views[i]->onClick.Add(this, [this, i] { Pick(_cells[i].key); });
        }
        const Engine::Vector2 corner{_cells[i].place.x * _cellDistance.x, _cells[i].place.y * _cellDistance.y};
        auto& rectangle = *_views[i]->GetSceneObject().GetComponent<Engine::RectTransform>();
        rectangle.SetAnchoredPosition({corner.x + _cellDistance.x / 2, -corner.y - _cellDistance.y / 2});
        end = {std::max(end.x, corner.x + _cellDistance.x), std::max(end.y, corner.y + _cellDistance.y)};
    }
    for (std::size_t i = _cells.size(); i < _views.size(); ++i)
        _views[i]->Hide();
    _grid->SetSizeDelta(end);
    if (_finishedGroup)
        _finishedGroup->SetActive(IsFinished());
    UpdateWays();
    Pick(_pickedKey);
}

void RewardGridScreen::UpdateWays() {
    std::size_t count = 0;
    const float halfCard =
        _views.empty() ? 0 : _views.front()->GetSceneObject().GetComponent<Engine::RectTransform>()->SizeDelta().x / 2;
    const auto middleOf = [this](const RewardCellData& cell) {
        return Engine::Vector2((cell.place.x + 0.5f) * _cellDistance.x, -(cell.place.y + 0.5f) * _cellDistance.y);
    };
    for (const RewardCellData& cell : _cells) {
        for (const int key : cell.after) {
            const auto before = std::ranges::find(_cells, key, &RewardCellData::key);
            if (before == _cells.end())
                continue;
            if (count == _ways.size()) {
                _ways.push_back(&Engine::Instantiate(*_wayTemplate, &_grid->GetTransform()));
                _ways.back()->GetTransform().SetSiblingIndex(_views.front()->GetTransform().GetSiblingIndex());
            }
            _ways[count++]->Show(middleOf(*before) + Engine::Vector2(halfCard, 0),
                                 middleOf(cell) - Engine::Vector2(halfCard, 0), before->isOwned);
        }
    }
    for (; count < _ways.size(); ++count)
        _ways[count]->GetSceneObject().SetActive(false);
}

void RewardGridScreen::ScrollToPicked() const {
    const auto picked = std::ranges::find(_cells, _pickedKey, &RewardCellData::key);
    if (picked == _cells.end())
        return;
    // 0 where the middle of the cell is that of the view at the content's beginning, 1 at its end.
    const auto shareOf = [](float middle, float content, float view) {
        return content > view ? std::clamp((middle - view / 2) / (content - view), 0.0f, 1.0f) : 0;
    };
    const Engine::Vector2 content = _grid->Size(), view = _scroll->Viewport().Size();
    if (_scroll->horizontal)
        _scroll->SetNormalizedPosition(shareOf((picked->place.x + 0.5f) * _cellDistance.x, content.x, view.x),
                                       Engine::Axis::Horizontal);
    if (_scroll->vertical)
        _scroll->SetNormalizedPosition(1 - shareOf((picked->place.y + 0.5f) * _cellDistance.y, content.y, view.y),
                                       Engine::Axis::Vertical);
}

void RewardGridScreen::Pick(int key) {
    if (_cells.empty())
        return;
    auto found = std::ranges::find(_cells, key, &RewardCellData::key);
    if (found == _cells.end())
        found = std::ranges::find_if(_cells, &RewardCellData::IsToTake);
    const RewardCellData& picked = found == _cells.end() ? _cells.front() : *found;
    _pickedKey = picked.key;
    for (std::size_t i = 0; i < _cells.size(); ++i)
        _views[i]->SetData(_cells[i], &_cells[i] == &picked);
    ShowPicked(picked);
    OnPicked(_pickedKey);
}

void RewardGridScreen::ShowPicked(const RewardCellData& cell) {
    _previewView->ShowList(cell.list, cell.look);
    _nameLabel->SetText(cell.name);
    (cell.description ? *cell.description : TextParams::Empty()).Apply(*_descriptionLabel);
    if (cell.isLocked && !cell.isOwned && !cell.hint.empty())
        _descriptionLabel->SetText(cell.hint);
    _actionButton->GetSceneObject().SetActive(!cell.action.empty());
    _price->SetData(cell.action, cell.sale);
    _saleIndicator->SetData(cell.sale);
    if (_bonuses)
        _bonuses->SetData(cell.price);
    if (_ownedGroup)
        _ownedGroup->SetActive(cell.isOwned);
}

void RewardGridScreen::OnActionClick() {
    const auto picked = std::ranges::find(_cells, _pickedKey, &RewardCellData::key);
    if (picked != _cells.end() && picked->act && !UIManager::Instance()->IsBusy())
        picked->act();
}

void RewardGridScreen::OnInfoClick() const {
    const auto picked = std::ranges::find(_cells, _pickedKey, &RewardCellData::key);
    if (picked != _cells.end() && !UIManager::Instance()->IsBusy())
        picked->preview.Open();
}

std::string GachaScreen::Title() const {
    return _data ? TextsManager::GetText(_data->screenTitleKey) : std::string();
}

int GachaScreen::TimeLeft() const {
    return _data ? _data->TimeLeft() : 0;
}

std::vector<RewardCellData> GachaScreen::Cells() const {
    const auto* kit = _data ? Account::Instance().GetGachaKit(_data->GachaKitId()) : nullptr;
    if (!kit)
        return {};
    float total = 0;
    for (const GachaReward& reward : _data->rewards)
        total += kit->IsPurchased(reward) ? 0 : reward.weight;
    std::vector<RewardCellData> cells;
    for (const bool isOwned : {false, true}) {
        for (const GachaReward& reward : _data->rewards) {
            if (kit->IsPurchased(reward) != isOwned)
                continue;
            RewardCellData& cell = cells.emplace_back(RewardCellData::Of(reward.id, reward));
            cell.title = cell.name;
            cell.isOwned = isOwned;
            cell.isInReach = &reward == &_data->rewards.front();
            if (!isOwned)
                cell.label = TextsManager::GetTextFormat("gacha_screen_chance_label",
                                                         TextsManager::Format("{0:0.00}", reward.weight * 100 / total));
            const int index = static_cast<int>(cells.size()) - 1;
            cell.place = {static_cast<float>(index / 2), static_cast<float>(index % 2)};
            if (kit->AllPurchased())
                continue;
            const bool isFree = kit->freeKeys > 0;
            cell.sale = isFree ? SaleInfo{.isFree = true} : Price::GetSaleInfo(_data->BasePrice(), _data->SalePrice());
            cell.price = isFree ? Price() : Price::GetActualPrice(_data->BasePrice(), _data->SalePrice());
            cell.action = isFree ? TextsManager::GetText("shop_card_free") : cell.sale.actualPrice;
            cell.act = [data = _data, isFree] {
                data->forFree = isFree;
                PurchaseHelper::TryToBuy(*data);
            };
        }
    }
    return cells;
}

bool GachaScreen::IsFinished() const {
    const auto* kit = _data ? Account::Instance().GetGachaKit(_data->GachaKitId()) : nullptr;
    return kit && kit->AllPurchased();
}

void GachaScreen::OnRulesClick() {
    if (_data && _data->teaserData)
        UIManager::Instance()->PopupMessages().ShowFeaturePopupMessage(*_data->teaserData);
}

void VipShopScreen::Init() {
    RewardGridScreen::Init();
    _data = &VipShopData::CurrentInstance();
}

void VipShopScreen::Enable(const EnableSate& state) {
    RewardGridScreen::Enable(state);
    const VipShopVisualData* look = _data->VisualData();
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
    const Kit* kit = tree.IsKitBased() ? KitIdExtensions::GetData(node.KitId()) : nullptr;
    RewardCellData cell;
    cell.key = node.Key();
    cell.list = kit ? kit->KitItemsListId() : node.KitItemsListId();
    cell.preview = {cell.list, kit ? kit->KitOpeningData() : tree.KitOpeningData()};
    cell.look = kit ? kit->KitBundleViewTemplateId() : node.KitTemplateId();
    cell.name = NameOf(kit ? kit->nameLocalizationKey : node.NameLocalizationKey(), cell.list);
    cell.title = TitleOf(node);
    cell.description = kit ? &kit->cardDescriptionParams : &node.CardDescriptionParams();
    cell.isOwned = Account::Instance().IsVipShopTreeNodePurchased(_data->VipShopId(), cell.key);
    cell.isLocked = !tree.IsAllDependenciesPurchased(&node);
    if (!cell.isOwned && !cell.isLocked) {
        if (kit) {
            Sell(cell, kit->BasePrice(), kit->SalePrice());
            cell.act = [kit] {
                PurchaseHelper::TryToBuy(*kit);
            };
        } else {
            Sell(cell, node);
        }
    }
    cell.hint = TextsManager::GetText(node.hasCustomUnlockCondition ? node.customUnlockConditionLocalizationKey
                                                                    : "str_bf2020_tree_info_blocked");
    cell.isInReach = tree.IsAvailableToPurchase(&node, Account::Instance().GetVipShop(_data->VipShopId()).currency);
    cell.hasAlert = FindAlert(_data->VipShopId(), cell.key);
    return cell;
}

std::vector<RewardCellData> VipShopScreen::Cells() const {
    if (!_data)
        return {};
    const VipShopTree& tree = _data->VipShopTree();
    std::vector<RewardCellData> cells;
    std::map<int, int> columns, heights; // of each node, and how many nodes a column has
    for (const VipShopTreeNode& node : tree.Nodes()) {
        RewardCellData& cell = cells.emplace_back(CellOf(node));
        std::vector<int> before;
        if (tree.IsKitBased())
            std::ranges::transform(node.kitDependencies, std::back_inserter(before), &Data::KitId::Value);
        else
            std::ranges::transform(node.nodeDependencies, std::back_inserter(before),
                                   &VipShopTreeNode::VipShopNodeId::id);
        int column = 0;
        for (const int key : before)
            column = std::max(column, columns[key] + 1);
        columns[cell.key] = column;
        cell.place = {static_cast<float>(column), static_cast<float>(heights[column]++)};
        if (node.showArrows)
            cell.after = std::move(before);
    }
    int highest = 0;
    for (const auto& [column, height] : heights)
        highest = std::max(highest, height);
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
    const AbstractAlert* alert = FindAlert(_data->VipShopId(), key);
    if (!alert)
        co_return;
    Account::Instance().MarkAvailableToPurchaseVipShopNodeAsSeen(_data->VipShopId(), key);
    AlertManager::DeactivateAlerts({alert});
    if (IsEnabled())
        UpdateCells();
}

void RewardSquareScreen::Enable(const EnableSate& state) {
    RewardGridScreen::Enable(state);
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    for (std::size_t i = 0; i < _rowPriceLabels.size(); ++i)
        _rowPriceLabels[i]->SetText(i < square.RowPrices().size()
                                        ? TextsManager::GetTextFormat("reward_square_row_price",
                                                                      UIConfig::GetPriceString(square.RowPrices()[i]))
                                        : std::string());
    const std::string key = Engine::Format("reward_square_{0}_special_popup_shown", square.id);
    if (!square.IsValid() || !square.IsPassed() || Engine::Preferences::HasKey(key))
        return;
    Engine::Preferences::SetInt(key, 0);
    Engine::Preferences::Save();
    const auto lookThere = [] {
        UIManager::Instance()->HideDialog();
        UIManager::Instance()->ActivateRewardSquareSpecialScreen();
    };
    UIManager::Instance()->PopupMessages().ShowDialogMessage(
        {.message = TextsManager::GetText("reward_square_passed"),
         .confirm = {{.label = TextsManager::GetText("shop_card_look"), .onClick = lookThere}},
         .cancel = {{}}});
}

void RewardSquareScreen::OnRulesClick() {
    UIManager::Instance()->PopupMessages().ShowDialogMessage(TextsManager::GetText("reward_square_rules"));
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
    if (!owned)
        return {};
    // The first one that is still to be opened before this.
    const auto nameOfNext = [&](const RewardSquareData::RewardSquareCell& cell) {
        for (const RewardSquareData::RewardSquareCell& other : square.RewardCells())
            if (std::ranges::count(cell.dependencyIds, other.Id()) > 0 && !owned->IsClaimed(other.Id()))
                if (const RewardSquareReward* reward = other.GetReward(owned->GetOverrideRewardId(other.Id())))
                    return NameOf(reward->NameLocalizationKey(), reward->RewardListId());
        return std::string();
    };
    std::vector<RewardCellData> cells;
    constexpr int width = 4; // with the one that pays for the row
    for (const RewardSquareData::RewardSquareCell& cell : square.RewardCells()) {
        const RewardSquareReward* reward = cell.GetReward(owned->GetOverrideRewardId(cell.Id()));
        if (!reward)
            continue;
        const int index = static_cast<int>(cells.size());
        RewardCellData& shown = cells.emplace_back(RewardCellData::Of(cell.Id(), *reward));
        shown.place = {static_cast<float>(index % width), static_cast<float>(index / width)};
        shown.isOwned = owned->IsClaimed(cell.Id());
        shown.isLocked = !std::ranges::all_of(cell.dependencyIds, [&](int id) { return owned->IsClaimed(id); });
        if (!shown.isOwned && !shown.isLocked)
            Sell(shown, square.GetPurchasable(cell, reward->IsAlternativeReward()));
        shown.label = shown.sale.showProfit ? Engine::Format("{0}  -{1}%", shown.sale.actualPrice, shown.sale.profit)
                                            : shown.sale.actualPrice;
        shown.isInReach = shown.hasAlert = shown.IsToTake();
        using enum RewardSquareData::CellStatus;
        const std::string_view hint = cell.cellStatus == Row      ? "str_bf21_friday_bingo_row_decs"
                                      : cell.cellStatus == Column ? "str_bf21_friday_bingo_col_decs"
                                      : cell.cellStatus == Final  ? "str_bf21_friday_bingo_final_bonus"
                                                                  : "reward_square_locked";
        if (shown.isLocked)
            shown.hint = TextsManager::GetTextFormat(hint, cell.cellStatus == Default ? nameOfNext(cell) : shown.name);
    }
    return cells;
}

void RewardSquareSpecialScreen::Disable() {
    RewardGridScreen::Disable();
    AlertManager::DeactivateAlerts<RewardSquareSpecialAlert>();
}

std::string RewardSquareSpecialScreen::Title() const {
    const RewardPassInfo* info = SpecialPass();
    return info ? TextsManager::GetText(info->passData->Look().NameLocalizationKey()) : std::string();
}

int RewardSquareSpecialScreen::TimeLeft() const {
    return RewardSquareData::CurrentInstance().TimeLeft();
}

std::vector<RewardCellData> RewardSquareSpecialScreen::Cells() const {
    const RewardPassInfo* info = SpecialPass();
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
            cell.place = {static_cast<float>(level.id - 1), static_cast<float>(row.id - 1)};
            cell.isOwned = info->IsClaimedReward(row.id, level.id);
            cell.isLocked = !info->IsReadyToClaimReward(row.id, level.id);
            cell.label = UIConfig::FormatVipCurrency(info->passData->GetRequiredLevelProgress(level.id));
            if (cell.isOwned || cell.isLocked)
                continue;
            cell.action = TextsManager::GetText("shop_card_claim");
            cell.act = [id, row = row.id, level = level.id, &reward = reward->Reward()] {
                RewardPassView::Claim(id, row, level, reward);
            };
        }
    }
    return cells;
}

void RewardSquareSpecialScreen::OnPicked(int key) {
    const RewardPassInfo* info = SpecialPass();
    const int needed = info ? info->passData->GetRequiredLevelProgress(key % keysOfRow) : 0;
    if (needed > 0)
        _levelBar->SetValue(static_cast<float>(std::clamp(info->overallProgress, 0, needed)),
                            static_cast<float>(needed));
}

} // namespace Game::UI
