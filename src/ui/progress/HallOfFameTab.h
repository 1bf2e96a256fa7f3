/*
 * A tab with one competition's table and a list, opened over it, for choosing another. The rows
 * are elements that report clicks and mark the current choice, while the tab gathers the
 * competitions and switches the table.
 */
#pragma once

#include "ui/framework/AbstractScreenTab.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
}

namespace Game {
class AbstractCompetitionData;
}

namespace Game::UI {

class CompetitionLeaderboardView;
class CustomText;
class InfiniteScrollContent;

// One of the competitions to choose from.
class CompetitionSelectionElement : public InfiniteScrollItemView<const AbstractCompetitionData> {
    REFLECTED(CompetitionSelectionElement)

protected:
    void OnInit() override;
    void OnDataSet(const AbstractCompetitionData* competition) override;

private:
    Engine::Button* _button = nullptr;
    CustomText* _competitionNameLabel = nullptr;
    Engine::SceneObject* _checkmark = nullptr; // its table is shown
};

// How past competitions ended. At first the last one is shown.
class HallOfFameTab : public AbstractScreenTab {
    REFLECTED(HallOfFameTab)

public:
    // Static, because the choice doesn't belong to a tab object: rows can ask without knowing
    // their tab.
    static bool IsCurrent(const AbstractCompetitionData& competition);

    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    // Shows the table again only if the current choice had to be replaced.
    void OnDataChanged() override;
    void UpdateTab() override;
    void OnBackButtonClicked() override; // an open list closes first

private:
    // Has to come before ShowTable and OpenList, which use the list it fills.
    void FindCompetitions();
    void SelectEventCompetition(int index);
    void ShowTable();
    void OpenList(bool isOpen);

    CompetitionLeaderboardView* _competitionLeaderboardView = nullptr;
    CustomText* _competitionNameLabel = nullptr;
    Engine::Button* _changeEventCompetitionButton = nullptr;
    Engine::SceneObject* _eventCompetitionList = nullptr;
    InfiniteScrollContent* _eventCompetitionListContent = nullptr;
    Engine::Button* _hideEventCompetitionListButton = nullptr;

    // Not owned here. Clan competitions come first, then those of players; the order matters, as
    // the last one is the default choice and clicks arrive as indices.
    std::vector<const AbstractCompetitionData*> _competitionsData;
};

} // namespace Game::UI
