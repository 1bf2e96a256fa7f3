/*
 * Declares the options screen and its tab. The tab owns the categories that its two lists show;
 * the screen adds access to the tab and the way to the credits.
 */
#pragma once

#include "ui/framework/AbstractScreenTab.h"
#include "ui/menu/OptionsRows.h"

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
    // The choice is remembered, so a later Enable opens the same category.
    void SelectCategory(OptionsCategoryScrollItemView::Type type);

private:
    void Open(int category);

    InfiniteScrollContent* _categoriesContent = nullptr;
    InfiniteScrollContent* _rowsContent = nullptr;
    std::vector<OptionsCategoryScrollItemView::ItemData> _categories;

    // A position in _categories, not a Type: Haptics has the value 8 wherever it stands in the
    // list.
    int _openCategory = 0;
};

class OptionsScreen : public AbstractScreen {
    REFLECTED(OptionsScreen)

public:
    OptionsScreenTab* MainTab() const { return GetTab<OptionsScreenTab>().first; }
    void MandatoryInit() override;

private:
    Engine::Button* _creditsButton = nullptr;
};

} // namespace Game::UI
