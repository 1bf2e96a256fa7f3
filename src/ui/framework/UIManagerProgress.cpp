/*
 * Opens the pages of progress: quests, passes, competitions, rating tables and events. Pages that
 * may be locked are checked for availability first, and that check itself tells the player why one
 * stays closed. Data is given to a screen or tab before it is shown.
 */
#include "engine/ui/EventSystem.h"
#include "ui/clan/ClanMissionsSelectHeroTab.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/ScreenPlaces.h"
#include "ui/framework/UIManager.h"
#include "ui/passes/BattlePassScreen.h"
#include "ui/passes/ClanPassScreen.h"
#include "ui/progress/CompetitionScreen.h"
#include "ui/progress/RatingTablesScreen.h"

namespace Game {

void UIManager::ActivateQuestsScreen(Data::UINavigationNodeId tab) {
    ActivateUINode(tab);
}

void UIManager::ActivateClanMissionsSelectHeroTab(const ClanMissionData& mission) {
    auto* screen = PrepareIfAvailable<UI::AbstractScreen>(_screens->questsScreen);
    // Without a screen the pair is a null tab and index 0, so the single test of the tab below
    // covers both a refused screen and one without this tab.
    const auto [tab, index] =
        screen ? screen->GetTab<UI::ClanMissionsSelectHeroTab>() : std::pair<UI::ClanMissionsSelectHeroTab*, int>();
    if (!tab)
        return;
    tab->SetData(mission);
    if (!IsAt(_screens->questsScreen))
        return ChangeScreen(State(screen, index));
    // The quests screen is already open, so just its tab is switched and no entry is added by a
    // screen change.
    screen->ToggleTab(index);
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->BeginAnew(); // with the heroes, though money and menu stand above both pages
}

void UIManager::ActivateBattlePassScreen(const BattlePass* fakeBattlePass) {
    Open<UI::BattlePassScreen>(fakeBattlePass);
}

void UIManager::ActivateClanPassScreen(const ClanPass* fakeClanPass) {
    Open<UI::ClanPassScreen>(fakeClanPass);
}

void UIManager::ActivateCompetitionScreen(Data::CompetitionDataId competition) {
    if (auto* screen = Prepare<UI::CompetitionScreen>(_screens->competitionScreen)) {
        screen->SetData(competition);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateRatingTablesScreen(int tabIndex, int dataId, const Meta::MatchDoneEvent* match, bool isReturn) {
    // After a match the tables open without this check, as the next step of its result; see
    // ProcessMatchDoneEvent.
    if (!match && !IsScreenAvailable(_screens->ratingTableScreen.node))
        return;
    if (auto* screen = Prepare<UI::RatingTablesScreen>(_screens->ratingTableScreen)) {
        // Null is passed on as well, so that a visit from the menu doesn't show the match of an
        // earlier one.
        screen->SetData(match);
        Activate(_screens->ratingTableScreen, tabIndex, dataId, isReturn);
    }
}

void UIManager::ActivateQuestsScreen(int tabIndex, int dataId) {
    ActivateIfAvailable(_screens->questsScreen, tabIndex, dataId);
}

void UIManager::ActivateEventScreen() {
    ActivateIfAvailable(_screens->eventScreen);
}

} // namespace Game
