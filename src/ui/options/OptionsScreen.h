#pragma once

#include "ui/options/ControlMappingScreenTab.h"
#include "ui/options/OptionsRows.h"
#include "ui/options/OptionsTabs.h"
#include "ui/options/UILayoutScreenTab.h"

#include <array>

namespace Game::UI {

class InfiniteScrollContent;

// The settings in two lists: the categories, and what belongs to the one that is open.
class OptionsScreenTab : public AbstractScreenTab {
    REFLECTED(OptionsScreenTab)

public:
    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void UpdateTab() override;
    void OnDataChanged() override;
    void SelectCategory(OptionsCategoryScrollItemView::Type type);
    void TurnPage(int step);
    std::vector<Engine::Selectable*> CategoryButtons() const; // as far as they are seen
    // Leads the player to a row, at once or when the screen opens.
    void PointTo(OptionsCategoryScrollItemView::Type category, OptionsToggleScrollItemView::Type row);
    // The row that is seen now; null when there is none.
    OptionsToggleScrollItemView* GetScrollItemView(OptionsToggleScrollItemView::Type type) const;

private:
    void Open(int category);
    void ShowMarkedRow(); // what is chosen among several may lie below the edge
    void MarkOpen();
    void LeadIntoRows() const;
    void FollowKeys();

    InfiniteScrollContent* _categoriesContent = nullptr;
    InfiniteScrollContent* _rowsContent = nullptr;
    std::vector<OptionsCategoryScrollItemView::ItemData> _categories;

    std::vector<const OptionsCategoryScrollItemView::ItemData*> _shown; // of them
    std::vector<OptionsToggleScrollItemView::ItemData> _rows;           // of the open one
    int _openCategory = 0;
    bool _isInRows = false, _isInCategories = false; // the keys were there in the last frame
    std::array<int, 3> _screen{};                    // its width, its height, and whether it is full
    OptionsCategoryScrollItemView::Type _pointedCategory = OptionsCategoryScrollItemView::Type::None;
    OptionsToggleScrollItemView::Type _pointedRow = OptionsToggleScrollItemView::Type::None;
};

class OptionsScreen : public AbstractScreen {
    REFLECTED(OptionsScreen)

public:
    OptionsScreenTab* MainTab() const { return GetTab<OptionsScreenTab>().first; }
    void MandatoryInit() override;
    // From a page that a row opened, back to the rows.
    bool IsWayBack(const AbstractScreenTab* closed) const override { return closed && closed != Tabs().front(); }
    void OnBackButtonClicked() override;
    void TurnPage(int step) override;
    std::vector<Engine::Selectable*> PageButtons() const override;
    std::vector<CustomToggle*> PageToggles() const override;

private:
    Engine::Button* _creditsButton = nullptr;
};

} // namespace Game::UI
