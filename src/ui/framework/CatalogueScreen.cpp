/*
 * Shows records in a snapping list, narrowed by filter toggles, with the record in the middle
 * deciding what the rest of the screen displays. Opening or pressing a toggle goes through
 * SetFilter to UpdateContent, which fills the list. The list then reports its middle card to
 * OnSnapTargetChanged, which stores it in _current and has the concrete screen show it. The
 * buttons, the focus border and later refreshes all work from _current, so it is cleared when the
 * list is empty or the screen is left.
 */
#include "ui/framework/CatalogueScreen.h"

#include "content/Price.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/controls/FilterButton.h"
#include "ui/widgets/layout/Aligners.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"
#include "ui/widgets/lists/ScrollPositionIndicator.h"
#include "ui/widgets/text/PriceText.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Game::UI {

REFLECT(AbstractCatalogueScreen, AbstractScreen, FIELD(_scrollContent, Engine::MayBeMissing), FIELD(_scrollSnap),
        FIELD(_filterButtons), FIELD(_equipButton, Engine::MayBeMissing),
        FIELD(_equippedLabelGroup, Engine::MayBeMissing), FIELD(_buyButton, Engine::MayBeMissing),
        FIELD(_focusBorderGroup, Engine::MayBeMissing), FIELD(_scrollPositionIndicator, Engine::MayBeMissing),
        FIELD(_emptyListGroup, Engine::MayBeMissing))

void AbstractCatalogueScreen::MandatoryInit() {
    _scrollContent->onClick.Add(this, &AbstractCatalogueScreen::OnItemClick);
    _scrollSnap->onSnapTargetChanged.Add(this, &AbstractCatalogueScreen::OnSnapTargetChanged);
    for (AbstractFilterButton* button : _filterButtons) {
        // Init goes before Filter, whose result is copied into _filters.
        button->Init();
        AddFilter(button->Filter());
    }
    if (_buyButton)
        _buyButton->onClick.Add(this, &AbstractCatalogueScreen::OnBuyButtonClick);
    if (_equipButton)
        _equipButton->onClick.Add(this, &AbstractCatalogueScreen::OnEquipButtonClick);
    if (_scrollPositionIndicator)
        _scrollPositionIndicator->Init(*_scrollContent, *_scrollSnap, true);
    // Follows the screen's own events, which leaves its Enable and Disable hooks to the concrete
    // screens.
    OnEnableEvent.Add(this, &AbstractCatalogueScreen::Open);
    OnDisableEvent.Add(this, &AbstractCatalogueScreen::Leave);
    OnUpdateEvent.Add(this, &AbstractCatalogueScreen::UpdateList);
    OnDataChangedEvent.Add(this, [this] { UpdateContent(ShouldScrollOnDataChanged()); });
}

void AbstractCatalogueScreen::AddFilter(const CatalogueFilter& filter) {
    _filters.push_back(filter);
    // The value is captured as a copy, since the filter is only a reference for the length of this
    // call. Toggles also report being switched off, which is ignored.
    filter.toggle->onValueChanged.Add(this, [this, value = filter.value](bool isOn) {
        if (isOn)
            OnFilterClick(value);
    });
}

void AbstractCatalogueScreen::Open(const EnableSate& state) {
    for (const CatalogueFilter& filter : _filters)
        filter.toggle->OnScreenEnable();
    // A return keeps the filter and doesn't scroll to the first record. A fresh opening picks the
    // filter from the records and scrolls.
    SetFilter(state.isReturn ? _currentFilter : FirstFilter(AllRecords()), true, !state.isReturn);
}

void AbstractCatalogueScreen::Leave() {
    // What was on show under this filter counts as seen now.
    ForgetNews(_currentFilter);
    for (const CatalogueFilter& filter : _filters)
        filter.toggle->OnScreenDisable();
    if (_scrollPositionIndicator)
        _scrollPositionIndicator->Disable();
    _scrollContent->Cleanup();
    _current = {};
}

void AbstractCatalogueScreen::UpdateList() {
    _scrollContent->UpdateContent();
    if (_scrollPositionIndicator)
        _scrollPositionIndicator->UpdateIndicator();
    // Hidden while the list snaps or is dragged, as no card is settled in the middle then.
    if (_focusBorderGroup)
        _focusBorderGroup->SetShown(_current && !_scrollSnap->IsMoving() && !_scrollContent->IsManualScrolling());
}

void AbstractCatalogueScreen::OnAlertsChanged() {
    UpdateFilters(AllRecords());
    _scrollContent->FullUpdate(0, true, false);
}

std::vector<CustomToggle*> AbstractCatalogueScreen::PageToggles() const {
    std::vector<CustomToggle*> toggles;
    for (const CatalogueFilter& filter : _filters)
        toggles.push_back(filter.toggle);
    return toggles;
}

void AbstractCatalogueScreen::OnFilterClick(int value) {
    if (value == _currentFilter)
        return;
    // Has to precede SetFilter, which overwrites _currentFilter with the new value.
    ForgetNews(_currentFilter);
    SetFilter(value, false, true);
}

void AbstractCatalogueScreen::SetFilter(int value, bool immediately, bool useScroll) {
    _currentFilter = value;
    // Set without notice, so that this doesn't come back as clicks on the toggles.
    for (const CatalogueFilter& filter : _filters)
        filter.toggle->SetIsOnWithoutNotify(filter.value == value, FadeUnless(immediately));
    OnFilterChanged();
    UpdateContent(useScroll);
}

void AbstractCatalogueScreen::UpdateContent(bool useScroll) {
    std::vector<ScrollRecord> records = AllRecords();
    UpdateFilters(records);
    if (!_filters.empty()) {
        const auto isHidden = [this](const ScrollRecord& record) {
            return FilterOfRecord(record) != _currentFilter;
        };
        // When the current filter has run empty but others haven't, it moves to that of the first
        // record. With filter 1 current and records of 2, 2 and 3, SetFilter(2) calls this method
        // again, which now finds two records to keep and goes on.
        if (!records.empty() && std::ranges::all_of(records, isHidden))
            return SetFilter(FilterOfRecord(records.front()), true, true);
        std::erase_if(records, isHidden);
    }
    if (_emptyListGroup)
        _emptyListGroup->SetActive(records.empty());
    // No return follows: the list below still has to be given its empty data.
    if (records.empty()) {
        _current = {};
        ShowNothing();
    }
    // What was bought may stand elsewhere now. The list follows what the player looks at.
    const AbstractInfiniteScrollItemView* middle = _scrollSnap->SnapTarget();
    // Tells whether the record in the middle has changed its place. If it was at 5 and is now at
    // 2, the view's DataIndex of 5 differs from 2 and the list scrolls to 2. If the record is
    // gone, index equals the number of records, but hasMoved is false then, so it isn't scrolled
    // to.
    const auto place = std::ranges::find(records, _current);
    const auto index = static_cast<int>(place - records.begin());
    const bool hasMoved =
        _current && place != records.end() && middle && middle->Data() == _current && middle->DataIndex != index;
    const int first = useScroll ? FirstIndex(records) : index;
    const bool movesOn = useScroll || hasMoved;
    _scrollSnap->ForgetClosestTarget();
    // The records are moved away here, so the places above have to be worked out before.
    _scrollContent->SetData(std::move(records), true, !movesOn); // what it only passes hasn't been looked at
    if (_scrollPositionIndicator)
        _scrollPositionIndicator->Refresh(false);
    if (movesOn) {
        _scrollContent->ScrollTo(first, true, true, true);
        _scrollContent->FullUpdate(0, true, true);
    }
}

// Needs the records of all filters. Given a list already narrowed to one, it would hide the
// toggles of the others.
void AbstractCatalogueScreen::UpdateFilters(const std::vector<ScrollRecord>& records) {
    for (const CatalogueFilter& filter : _filters) {
        const auto hasValue = [&](const ScrollRecord& record) {
            return FilterOfRecord(record) == filter.value;
        };
        const bool hasRecords = std::ranges::any_of(records, hasValue);
        filter.toggle->SetObjectActive(hasRecords);
        // A hidden toggle is also left out of the alignment.
        if (filter.aligner)
            filter.aligner->SetIgnore(!hasRecords);
        if (filter.alertGroup)
            filter.alertGroup->SetShown(std::ranges::any_of(
                records, [&](const ScrollRecord& record) { return hasValue(record) && IsRecordNew(record); }));
    }
}

void AbstractCatalogueScreen::OnSnapTargetChanged(AbstractInfiniteScrollItemView* view) {
    // A missing or empty view leaves the last record current.
    if (!view || !view->Data())
        return;
    _current = view->Data();
    UpdateElements();
}

void AbstractCatalogueScreen::UpdateElements() {
    if (_current)
        ShowRecord(_current);
}

void AbstractCatalogueScreen::ShowButtons(bool canBuy, bool canEquip, bool isEquipped) {
    const auto isFramed = [](const Engine::Button* button) {
        return button && Engine::EventSystem::IsFramedIn(button->GetTransform());
    };
    // Asked before the buttons are switched below, while the one that was pressed can still hold
    // the frame.
    const bool isPressedGone = (isFramed(_buyButton) && !canBuy) || (isFramed(_equipButton) && !canEquip);
    if (_buyButton) {
        _buyButton->SetObjectActive(canBuy);
        _buyButton->isDefault = !isEquipped && !canEquip; // what he has he could only improve
    }
    if (_equipButton)
        _equipButton->SetObjectActive(canEquip);
    if (_equippedLabelGroup)
        _equippedLabelGroup->SetActive(isEquipped);
    // Where nothing asks to be pressed, keys begin with the card. They go on there after a press that is done.
    for (const AbstractInfiniteScrollItemView* item : _scrollContent->Items()) {
        // The first active selectable stands for the card. The default mark is taken from all of
        // them, also on cards outside the middle, so none is left over from an earlier call.
        const auto selectables = item->GetSceneObject().GetComponentsInChildren<Engine::Selectable>();
        const auto card = std::ranges::find_if(selectables, &Engine::Selectable::IsActiveAndEnabled);
        const bool isShown = item == _scrollSnap->SnapTarget();
        for (Engine::Selectable* selectable : selectables)
            selectable->isDefault = false;
        // The middle card is the default only when neither button is the thing to press. If the
        // record can be bought but not equipped, the buy button is the default; if it is equipped
        // as well, the card is.
        if (!isShown || card == selectables.end())
            continue;
        (*card)->isDefault = !canEquip && (!canBuy || isEquipped);
        // The framed button has just been hidden, so the selection needs a new place.
        if (isPressedGone)
            (*card)->Select();
    }
}

// Puts the action in white on the first line and the price below it. The back image is enabled
// only when the price is affordable.
void AbstractCatalogueScreen::ShowPrice(Engine::UIText& label, Engine::UIImage& back, const Price& price,
                                        std::string_view actionKey) {
    const auto [text, isAffordable] = PriceText(price);
    label.SetText(Engine::Format("<color={0}>{1}</color>\n{2}", UIConfig::Instance().WhiteColorHex(),
                                 TextsManager::GetText(actionKey), text));
    back.SetEnabled(isAffordable);
}

void AbstractCatalogueScreen::OnItemClick(int, int itemIndex) {
    // itemIndex counts the views, not the records; scrolling needs the view's DataIndex.
    AbstractInfiniteScrollItemView* view = _scrollContent->Items()[itemIndex];
    // A click on a card beside the middle only brings it there; a second one acts on it.
    if (view != _scrollSnap->SnapTarget())
        return _scrollContent->ScrollTo(view->DataIndex, false, true, true);
    // For keys and gamepads, the card is as good as the button below, which may be another one after a press.
    const Engine::EventSystem* events = Engine::EventSystem::Current();
    if (_equippedLabelGroup && _equippedLabelGroup->IsActiveSelf()) // he chooses what he has, and doesn't improve it
        return OnCenterClick();
    // Equipping comes before buying when both are shown. With a pointer, or without an event
    // system, the click goes to OnCenterClick instead.
    for (Engine::Button* button : {_equipButton, _buyButton})
        if (button && button->IsActiveAndEnabled() && events && !events->IsPointing())
            return button->OnSubmit();
    OnCenterClick();
}

void AbstractCatalogueScreen::OnBuyButtonClick() {
    // Buy runs only once the connection check lets it through.
    if (_current && !UIManager::Instance()->IsBusy())
        UIManager::ProcessAfterConnectionCheck([this] { Buy(); }, {}, true);
}

void AbstractCatalogueScreen::OnEquipButtonClick() {
    // Unlike buying, this starts without a connection check of its own.
    if (_current && !UIManager::Instance()->IsBusy())
        Equip();
}

} // namespace Game::UI
