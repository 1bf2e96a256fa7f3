/*
 * Runs the options tab as two linked lists: picking a category fills the second one with its
 * settings. The open category is kept as an index, so enabling the tab again returns to it. Both
 * lists work on records made from addresses inside _categories, which nothing here modifies.
 */
#include "ui/menu/OptionsScreen.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>

namespace Game::UI {

REFLECT(OptionsScreenTab, AbstractScreenTab, FIELD(_categoriesContent), FIELD(_rowsContent), FIELD(_categories))
REFLECT(OptionsScreen, AbstractScreen, FIELD(_creditsButton))

namespace {

// Each record is made from the item's address, so the vector has to outlive its use by the list
// and must not reallocate meanwhile.
template <class T>
std::vector<ScrollRecord> RecordsOf(const std::vector<T>& items) {
    std::vector<ScrollRecord> records;
    for (const T& item : items)
        records.emplace_back(&item);
    return records;
}

} // namespace

void OptionsScreenTab::Init(AbstractScreen& parentScreen) {
    AbstractScreenTab::Init(parentScreen);
    _categoriesContent->onClick.Add(this, [this](int category, int) { Open(category); });
}

void OptionsScreenTab::Enable(const EnableSate& state) {
    AbstractScreenTab::Enable(state);
    _categoriesContent->SetData(RecordsOf(_categories));
    // Fills the rows too: with the first category at the start, later with the one left open.
    Open(_openCategory);
}

// Needs a valid index. As _openCategory starts at 0, there has to be at least one category before
// Enable.
void OptionsScreenTab::Open(int category) {
    _openCategory = category;
    _rowsContent->SetData(RecordsOf(_categories[static_cast<std::size_t>(category)].toggles));
}

// Opens the first category of that type, the third entry as index 2. If there is none, the open
// one stays.
void OptionsScreenTab::SelectCategory(OptionsCategoryScrollItemView::Type type) {
    const auto found = std::ranges::find(_categories, type, &OptionsCategoryScrollItemView::ItemData::type);
    if (found != _categories.end())
        Open(static_cast<int>(found - _categories.begin()));
}

void OptionsScreenTab::UpdateTab() {
    AbstractScreenTab::UpdateTab();
    _categoriesContent->UpdateContent();
    _rowsContent->UpdateContent();
    // Follows the list updates, so DataIndex belongs to the record that the view shows now. The
    // cast requires that this list holds category views only.
    for (InfiniteScrollContent::ItemView* view : _categoriesContent->Items())
        static_cast<OptionsCategoryScrollItemView*>(view)->SetChosen(view->DataIndex == _openCategory);
}

// Also after a setting was changed.
void OptionsScreenTab::OnDataChanged() {
    // A disabled tab can skip the redraw, since Enable sets the data anew.
    AbstractScreenTab::OnDataChanged();
    if (!Enabled())
        return;
    // Both lists are redrawn because one setting appears twice: in its row and in the summary of
    // its category.
    _categoriesContent->FullUpdate(0, true, false);
    _rowsContent->FullUpdate(0, true, false);
}

void OptionsScreen::MandatoryInit() {
    AbstractScreen::MandatoryInit();
    _creditsButton->onClick.Add(this, [] { UIManager::Instance()->ActivateCreditsScreen(); });
}

} // namespace Game::UI
