#include "ui/shop/RewardGridScreen.h"

#include "account/Rewards.h"
#include "config/ids/IdExtensions.h"
#include "content/look/TextParams.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "shop/ItemsListExtensions.h"
#include "shop/PurchaseHelper.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/CurrencyBonus.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Game::UI {

REFLECT(RewardCellView, Engine::Component, FIELD(_contentView), FIELD(_button), FIELD(_label), FIELD(_labelGroup),
        FIELD(_ownedGroup), FIELD(_lockedGroup), FIELD(_focusGroup), FIELD(_inReachGroup), FIELD(_alertGroup),
        FIELD(_pickPlayer, Engine::MayBeMissing))
REFLECT(RewardWayView, Engine::Component, FIELD(_pieces), FIELD(_head), FIELD(_openColor), FIELD(_closedColor),
        FIELD(_thickness))
REFLECT(RewardGridScreen, AbstractScreen, FIELD(_titleLabel), FIELD(_timerLabel), FIELD(_grid), FIELD(_cellTemplate),
        FIELD(_cellDistance), FIELD(_wayTemplate, Engine::MayBeMissing), FIELD(_scroll), FIELD(_previewView),
        FIELD(_nameLabel), FIELD(_descriptionLabel), FIELD(_infoButton), FIELD(_actionButton), FIELD(_price),
        FIELD(_saleIndicator), FIELD(_bonuses, Engine::MayBeMissing), FIELD(_ownedGroup, Engine::MayBeMissing),
        FIELD(_rulesButton, Engine::MayBeMissing), FIELD(_finishedGroup, Engine::MayBeMissing),
        FIELD(_claimButton, Engine::MayBeMissing))

std::string RewardCellData::NameOf(const std::string& key, Data::KitItemsListId id) {
    return ItemsListExtensions::GetName(key, KitItemsListIdExtensions::GetData(id));
}

void RewardCellData::SetPrice(const Price& base, const Price& salePrice) {
    price = Price::GetActualPrice(base, salePrice);
    sale = Price::GetSaleInfo(base, salePrice);
    action = sale.actualPrice;
}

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
    _button->onClick.Add(this, [this] {
        if (_pickPlayer && !_focusGroup->IsActiveSelf())
            _pickPlayer->Play();
        onClick.Raise();
    });
}

void RewardCellView::SetData(const RewardCellData& data, bool isPicked, bool mayBegin) {
    GetSceneObject().name = Engine::Format("Cell{0}", data.key);
    SetObjectActive(true);
    _contentView->ShowList(data.list, data.look, data.title);
    _contentView->SetRoomForBoth(false);
    _label->SetText(data.label);
    _labelGroup->SetActive(!data.label.empty());
    _ownedGroup->SetActive(data.isOwned);
    _lockedGroup->SetActive((data.isLocked || data.isTooDear) && !data.isOwned);
    _focusGroup->SetActive(isPicked);
    _button->isDefault = isPicked && mayBegin && !data.IsToTake();
    _inReachGroup->SetActive(data.isInReach);
    _alertGroup->SetActive(data.hasAlert);
}

void RewardCellView::Hide() {
    _contentView->ShowList({}, {});
    SetObjectActive(false);
}

void RewardWayView::Show(Engine::Vector2 from, Engine::Vector2 to, bool isOpen) {
    SetObjectActive(true);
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

void RewardGridScreen::MandatoryInit() {
    OnEnableEvent.Add(this, &RewardGridScreen::Open);
    OnDisableEvent.Add(this, &RewardGridScreen::Leave);
    OnUpdateEvent.Add(this, &RewardGridScreen::UpdateTimer);
    OnDataChangedEvent.Add(this, &RewardGridScreen::UpdateCells);
    _actionButton->onClick.Add(this, &RewardGridScreen::OnActionClick);
    _infoButton->onClick.Add(this, [this] { OnInfoClick(); });
    if (_rulesButton)
        _rulesButton->onClick.Add(this, [this] {
            if (!UIManager::Instance()->IsBusy())
                OnRulesClick();
        });
}

void RewardGridScreen::Preload(int, int) {
    _comesFromReward = UIManager::Instance()->IsKitOpeningScreenActive();
}

void RewardGridScreen::Open(const EnableSate& state) {
    if (!state.isReturn)
        _pickedKey = state.dataId;
    UpdateCells();
    if (_comesFromReward)
        Pick(KeyAfterReward());
    ScrollToPicked();
}

int RewardGridScreen::KeyAfterReward() const {
    const auto free = std::ranges::find_if(_cells, &RewardCellData::IsToTake);
    return free == _cells.end() ? _pickedKey : free->key;
}

void RewardGridScreen::Leave() {
    for (RewardCellView* view : _views)
        view->Hide();
    _previewView->SetShown(false);
}

void RewardGridScreen::UpdateTimer() {
    _timerLabel->SetText(Utils::TimeFormatter::Format(TimeLeft()));
    if (_cells.empty() && !HasEnded() && !UIManager::Instance()->IsBusy()) // the player has no part in it
        UIManager::Instance()->ActivateHomeScreen();
}

void RewardGridScreen::UpdateCells() {
    _titleLabel->SetText(Utils::StringUtils::ToUpper(Title()));
    _cells = Cells();
    Engine::Vector2 end;
    for (std::size_t i = 0; i < _cells.size(); ++i) {
        if (i == _views.size()) {
            _views.push_back(&Engine::Instantiate(*_cellTemplate, &_grid->GetTransform()));
            _views[i]->onClick.Add(this, [this, i] {
                Pick(_cells[i].key);
                Engine::EventSystem::LeadOn({_actionButton});
            });
        }
        const Engine::Vector2 corner{_cells[i].place.x * _cellDistance.x, _cells[i].place.y * _cellDistance.y};
        auto& rectangle = *_views[i]->GetComponent<Engine::RectTransform>();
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
        _views.empty() ? 0 : _views.front()->GetComponent<Engine::RectTransform>()->SizeDelta().x / 2;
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
        _ways[count]->SetObjectActive(false);
}

void RewardGridScreen::ScrollToPicked() const {
    const auto picked = std::ranges::find(_cells, _pickedKey, &RewardCellData::key);
    if (picked == _cells.end())
        return;
    const Engine::Vector2 middle{(picked->place.x + 0.5f) * _cellDistance.x,
                                 (picked->place.y + 0.5f) * _cellDistance.y};
    const Engine::Vector2 position = ScrollPositionFor(middle, _grid->Size(), _scroll->Viewport().Size());
    if (_scroll->horizontal)
        _scroll->SetNormalizedPosition(position.x, Engine::Axis::Horizontal);
    if (_scroll->vertical)
        _scroll->SetNormalizedPosition(1 - position.y, Engine::Axis::Vertical);
}

Engine::Vector2 RewardGridScreen::ScrollPositionFor(Engine::Vector2 middle, Engine::Vector2 grid,
                                                    Engine::Vector2 view) const {
    const auto shareOf = [](float place, float content, float seen) {
        return content > seen ? std::clamp((place - seen / 2) / (content - seen), 0.0f, 1.0f) : 0;
    };
    return {shareOf(middle.x, grid.x, view.x), shareOf(middle.y, grid.y, view.y)};
}

void RewardGridScreen::Pick(int key) {
    if (_cells.empty())
        return;
    auto found = std::ranges::find(_cells, key, &RewardCellData::key);
    if (found == _cells.end())
        found = std::ranges::find_if(_cells, &RewardCellData::IsToTake);
    const RewardCellData& picked = found == _cells.end() ? _cells.front() : *found;
    _pickedKey = picked.key;
    const bool canClaim = _claimButton && _claimButton->IsActiveSelf();
    for (std::size_t i = 0; i < _cells.size(); ++i)
        _views[i]->SetData(_cells[i], &_cells[i] == &picked, !canClaim);
    ShowPicked(picked);
    OnPicked(_pickedKey);
}

void RewardGridScreen::ShowPicked(const RewardCellData& cell) {
    _previewView->ShowList(cell.list, cell.look);
    _nameLabel->SetText(cell.name);
    (cell.description ? *cell.description : TextParams::Empty()).Apply(*_descriptionLabel);
    if (cell.isLocked && !cell.isOwned && !cell.hint.empty())
        _descriptionLabel->SetText(cell.hint);
    _actionButton->SetObjectActive(!cell.action.empty());
    _actionButton->isDefault = cell.IsToTake();
    SaleInfo sale = cell.sale;
    sale.isFree |= cell.IsToTake();
    _price->SetData(cell.action, sale);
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
    if (picked == _cells.end() || UIManager::Instance()->IsBusy())
        return;
    const ItemsList* list = KitItemsListIdExtensions::GetData(picked->list);
    if (!list || list->items.size() != 1 || list->items.front().type != Meta::KitRewardType::HeroShards)
        return picked->preview.Open();
    Item hero = list->items.front(); // whom they are for
    hero.type = Meta::KitRewardType::Hero;
    EquipmentRendererPopup::Open({hero});
}

} // namespace Game::UI
