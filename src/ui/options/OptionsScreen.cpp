/*
 * Shows the settings as two linked lists, the categories and the rows of the open one, and routes
 * the screen's back button and page controls by the current tab. Enable gathers the available
 * categories into _shown, and a category's number is its index there, not in _categories. Clicks,
 * keys and paging switch categories through Open, which rebuilds _rows and gives the row list
 * pointers into it. UpdateTab lets the lists update first, then follows the selection, then sets
 * the mark and the glow. OnDataChanged either refreshes the views in place or opens the same
 * category again.
 */
#include "ui/options/OptionsScreen.h"

#include "characters/input/MappedInputManager.h"
#include "engine/device/Device.h"
#include "engine/graphics/Display.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "session/RegionPrioritiesConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

// _shown, _rows and _openCategory aren't listed, as Enable and Open work them out.
REFLECT(OptionsScreenTab, AbstractScreenTab, FIELD(_categoriesContent), FIELD(_rowsContent), FIELD(_categories))
REFLECT(OptionsScreen, AbstractScreen, FIELD(_creditsButton))

namespace {

// A row out of sight is scrolled to; one that counts as seen is only nudged until it shows fully.
// Without a view for the index, the second case does nothing.
void ShowWhole(InfiniteScrollContent& list, int index) {
    if (!list.IsSeen(index))
        list.ScrollTo(index, true, true, true);
    else if (const auto* view = list.GetViewByDataIndex(index)) // perhaps it lies half behind the edge
        Engine::ScrollRect::Reveal(view->GetSceneObject());
}

} // namespace

void OptionsScreenTab::Init(AbstractScreen& parentScreen) {
    // LeadIntoRows comes last, since it looks for the first row of the category that Open has just
    // filled in.
    _categoriesContent->onClick.Add(this, [this](int category, int) {
        Open(category);
        ShowWhole(*_categoriesContent, category);
        LeadIntoRows();
    });
    MappedInputManager::Instance()->connectedGamepadCountChange.Add(this, [this](int) { HandleDataChanged(); });
    RegionPrioritiesConfig::OnMeasured().Add(this, [this] { HandleDataChanged(); });
}

void OptionsScreenTab::Enable(const EnableSate& state) {
    _shown.clear();
    // _shown points into _categories, so that vector must not grow or be reordered while the tab
    // uses it.
    for (const auto& category : _categories)
        if (OptionsCategoryScrollItemView::IsAvailable(category))
            _shown.push_back(&category);
    std::vector<ScrollRecord> records;
    for (const auto* category : _shown)
        records.emplace_back(category);
    _categoriesContent->SetData(records);
    // The category from the last visit is kept, or clamped if fewer are available now. If the
    // number stays the same, Open doesn't look for the marked row, hence the call after it.
    Open(_openCategory);
    ShowMarkedRow();
    // A row asked for by PointTo before the tab was enabled. _pointedRow stays set until UpdateTab
    // finds a view for it.
    if (_pointedRow != OptionsToggleScrollItemView::Type::None)
        SelectCategory(_pointedCategory);
}

void OptionsScreenTab::Open(int category) {
    // Paging past an end stays there: with 5 categories, step 1 from index 4 gives 5, which
    // becomes 4 again. Needs at least one entry in _shown.
    category = std::clamp(category, 0, static_cast<int>(_shown.size()) - 1);
    // exchange returns the old index, so this is true only when the category really changes.
    // Opening the same one again keeps the scroll position.
    const bool isOther = std::exchange(_openCategory, category) != category;
    // The records hold addresses of elements in _rows. Whoever assigns _rows must call SetData
    // right after, or the list keeps pointers to rows that are gone.
    _rows = OptionsCategoryScrollItemView::RowsOf(*_shown[_openCategory]);
    std::vector<ScrollRecord> records;
    for (const auto& row : _rows)
        records.emplace_back(&row);
    _rowsContent->SetData(records);
    if (isOther) {
        _rowsContent->ResetPosition();
        ShowMarkedRow();
    }
    MarkOpen();
}

void OptionsScreenTab::ShowMarkedRow() {
    // Takes the first marked row; if none is marked, the list stays where it is.
    const auto marked = std::ranges::find_if(_rows, &OptionsToggleScrollItemView::IsMarked);
    if (marked != _rows.end())
        ShowWhole(*_rowsContent, static_cast<int>(marked - _rows.begin()));
}

// It is the default, where a gamepad begins: at once, before anything looks for that.
void OptionsScreenTab::MarkOpen() {
    for (InfiniteScrollContent::ItemView* view : _categoriesContent->Items())
        static_cast<OptionsCategoryScrollItemView*>(view)->SetChosen(view->DataIndex == _openCategory);
}

void OptionsScreenTab::LeadIntoRows() const {
    if (const auto* first = _rowsContent->GetViewByDataIndex(0))
        Engine::EventSystem::LeadInto(first->GetSceneObject());
}

// Who goes along the categories by keys sees each. From there he comes to its first row, and back to the open one.
void OptionsScreenTab::FollowKeys() {
    if (Engine::EventSystem::IsPointing()) // he may go on from the same place
        return;
    const auto isIn = [](const Engine::Component& place) {
        return Engine::EventSystem::IsFramedIn(place.GetTransform());
    };
    // Both flags are renewed before any branch below, so each exchange yields where the selection
    // was when this last got past the pointer check.
    const bool comesFromRows = std::exchange(_isInRows, isIn(*_rowsContent));
    const bool comesFromCategories = std::exchange(_isInCategories, isIn(*_categoriesContent));
    const auto selectOpen = [this] {
        const auto* open = _categoriesContent->GetViewByDataIndex(_openCategory);
        if (open)
            open->GetSceneObject().GetComponentInChildren<Engine::Selectable>()->Select();
        return open != nullptr;
    };
    // Stepping down from the categories may land on any row. The open category is selected first,
    // and from there the selection is led to row 0.
    if (_isInRows && comesFromCategories && selectOpen())
        return LeadIntoRows();
    for (const InfiniteScrollContent::ItemView* view : _categoriesContent->Items())
        if (view->DataIndex != _openCategory && isIn(*view)) {
            // Coming up from the rows may land on the wrong category: with 2 open and 4 reached, 2
            // is selected and 4 isn't opened. Moving from 2 to 4 within the categories opens 4. It
            // is also opened if the open category has no view to select.
            if (!comesFromRows || !selectOpen())
                Open(view->DataIndex);
            return;
        }
}

void OptionsScreenTab::TurnPage(int step) {
    Open(_openCategory + step);
    _categoriesContent->ScrollTo(_openCategory, true, true, true);
}

std::vector<Engine::Selectable*> OptionsScreenTab::CategoryButtons() const {
    std::vector<Engine::Selectable*> buttons;
    for (std::size_t i = 0; i < _shown.size(); ++i) {
        InfiniteScrollContent::ItemView* view = _categoriesContent->GetViewByDataIndex(static_cast<int>(i));
        Engine::Selectable* button =
            view ? view->GetSceneObject().GetComponentInChildren<Engine::Selectable>() : nullptr;
        // Categories without a view are left out, so a position in the result need not be the
        // category's index.
        if (button && Engine::EventSystem::IsInReach(button->GetSceneObject()))
            buttons.push_back(button);
    }
    return buttons;
}

// A category that isn't available now is not in _shown, and the open one stays.
void OptionsScreenTab::SelectCategory(OptionsCategoryScrollItemView::Type type) {
    const auto found = std::ranges::find(_shown, type, &OptionsCategoryScrollItemView::ItemData::type);
    if (found != _shown.end())
        Open(static_cast<int>(found - _shown.begin()));
}

void OptionsScreenTab::PointTo(OptionsCategoryScrollItemView::Type category, OptionsToggleScrollItemView::Type row) {
    _pointedCategory = category;
    _pointedRow = row;
    if (Enabled())
        SelectCategory(category);
}

// Searches only the rows that have a view now. Where several rows share a type, such as the
// languages, the first view found is returned.
OptionsToggleScrollItemView* OptionsScreenTab::GetScrollItemView(OptionsToggleScrollItemView::Type type) const {
    for (InfiniteScrollContent::ItemView* view : _rowsContent->Items()) {
        const auto* row = view->Data().As<const OptionsToggleScrollItemView::ItemData>();
        if (row && row->type == type)
            return static_cast<OptionsToggleScrollItemView*>(view);
    }
    return nullptr;
}

void OptionsScreenTab::UpdateTab() {
    const Engine::DeviceInfo& device = Engine::Device::Info();
    const std::array<int, 3> screen = {device.screenWidth, device.screenHeight,
                                       Engine::Display::Current().isFullscreen};
    // _screen starts as zeros, so the first frame with categories counts as a change too.
    if (std::exchange(_screen, screen) != screen && !_shown.empty()) // it is empty while the tab opens first
        HandleDataChanged();
    _categoriesContent->UpdateContent();
    _rowsContent->UpdateContent();
    FollowKeys();
    MarkOpen();
    using enum OptionsToggleScrollItemView::Type; // many rows have none
    // None must not be searched for, or the first row without a type would glow. A row that has no
    // view yet is tried again in the next frame.
    OptionsToggleScrollItemView* row = _pointedRow == None ? nullptr : GetScrollItemView(_pointedRow);
    if (row) {
        row->EnableGlow();
        _pointedRow = None;
    }
}

// Also after a setting was changed. Some rows come and go with it, and the nearest region is the first.
void OptionsScreenTab::OnDataChanged() {
    if (!Enabled())
        return;
    _categoriesContent->FullUpdate(0, true, false);
    const auto* category = _shown[_openCategory];
    using Row = OptionsToggleScrollItemView::ItemData;
    // Names and their order decide. If regions A, B become B, A, the rows are rebuilt; if the
    // names are equal, _rows and its records stay valid and only the views are refreshed.
    if (!std::ranges::equal(OptionsCategoryScrollItemView::RowsOf(*category), _rows, {}, &Row::name, &Row::name))
        Open(_openCategory);
    else
        _rowsContent->FullUpdate(0, true, false);
}

void OptionsScreen::MandatoryInit() {
    _creditsButton->onClick.Add(this, [] { UIManager::Instance()->ActivateCreditsScreen(); });
}

void OptionsScreen::OnBackButtonClicked() {
    // Tab 0 holds the rows; the others are pages opened from them and lead back there instead of
    // leaving the screen.
    if (CurrentTabIndex() > 0)
        UIManager::Instance()->ActivateOptionsScreen();
    else
        AbstractScreen::OnBackButtonClicked();
}

std::vector<Engine::Selectable*> OptionsScreen::PageButtons() const {
    return CurrentTabIndex() == 0 ? MainTab()->CategoryButtons() : AbstractScreen::PageButtons();
}

std::vector<CustomToggle*> OptionsScreen::PageToggles() const {
    // The cast gives null for every tab but the layout editor, and the list is then empty.
    const auto* layout = dynamic_cast<const UILayoutScreenTab*>(Tabs()[CurrentTabIndex()]);
    return layout ? layout->AbilityToggles() : std::vector<CustomToggle*>();
}

void OptionsScreen::TurnPage(int step) {
    if (CurrentTabIndex() != 0)
        return AbstractScreen::TurnPage(step);
    MainTab()->TurnPage(step);
    // Must follow the page turn, because MarkOpen has by then moved the mark to the new category,
    // where a gamepad begins.
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->BeginAnew();
}

} // namespace Game::UI
