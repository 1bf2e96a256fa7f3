#include "ui/clan/ClanMissionsSelectHeroTab.h"
#include "ui/framework/AbstractScreen.h"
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
    auto* screen = PrepareIfAvailable<UI::AbstractScreen>(_questsScreen);
    const auto [tab, index] =
        screen ? screen->GetTab<UI::ClanMissionsSelectHeroTab>() : std::pair<UI::ClanMissionsSelectHeroTab*, int>();
    if (!tab)
        return;
    tab->SetData(mission);
    if (IsAt(_questsScreen))
        screen->ToggleTab(index);
    else
        ChangeScreen(State(screen, index));
}

void UIManager::ActivateBattlePassScreen(const BattlePass* fakeBattlePass) {
    if (auto* screen = PrepareIfAvailable<UI::BattlePassScreen>(_battlePassScreen)) {
        screen->SetData(fakeBattlePass);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateClanPassScreen(const ClanPass* fakeClanPass) {
    if (auto* screen = PrepareIfAvailable<UI::ClanPassScreen>(_clanPassScreen)) {
        screen->SetData(fakeClanPass);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateCompetitionScreen(Data::CompetitionDataId competition) {
    if (auto* screen = Prepare<UI::CompetitionScreen>(_competitionScreen)) {
        screen->SetData(competition);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateRatingTablesScreen(int tabIndex, int dataId, const Meta::MatchDoneEvent* match, bool isReturn,
                                           bool) {
    if (!match && !IsScreenAvailable(_ratingTableScreen.node))
        return;
    if (auto* screen = Prepare<UI::RatingTablesScreen>(_ratingTableScreen)) {
        screen->SetData(match);
        Activate(_ratingTableScreen, tabIndex, dataId, isReturn);
    }
}

} // namespace Game
