/*
 * Lets the player pick a competition and shows its hall of fame table. The choice is kept in
 * currentCompetition, outside the tab, where the list's rows read it too, through IsCurrent.
 * Opening the tab, new data and a click in the list all lead to ShowTable, which reads that choice
 * afresh. FindCompetitions has to run before it, because it fills the list and replaces a choice
 * that is no longer in it.
 */
#include "ui/progress/HallOfFameTab.h"

#include "account/PlayerLocal.h"
#include "config/ids/IdExtensions.h"
#include "content/look/CompetitionUISettings.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "meta/messages/CompetitionMessages.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/competitions/Competitions.h"
#include "progression/schedule/ScheduleConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/progress/Leaderboard.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(CompetitionSelectionElement, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_competitionNameLabel),
        FIELD(_checkmark))
REFLECT(HallOfFameTab, AbstractScreenTab, FIELD(_competitionLeaderboardView), FIELD(_competitionNameLabel),
        FIELD(_changeEventCompetitionButton), FIELD(_eventCompetitionList), FIELD(_eventCompetitionListContent),
        FIELD(_hideEventCompetitionListButton))

namespace {

// That the hall of fame shows.
constinit const PlayerLocal<Data::CompetitionDataId> currentCompetition;

} // namespace

void CompetitionSelectionElement::OnInit() {
    // The row only passes the click on; the choice itself changes in SelectEventCompetition.
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void CompetitionSelectionElement::OnDataSet(const AbstractCompetitionData* competition) {
    if (!competition)
        return;
    _competitionNameLabel->SetText(competition->Look().NameString());
    GetSceneObject().name = competition->name;
    // Worked out only when the row gets its data, so a row doesn't follow a later change of the
    // choice by itself.
    _button->isDefault = HallOfFameTab::IsCurrent(*competition);
    _checkmark->SetActive(_button->isDefault);
}

bool HallOfFameTab::IsCurrent(const AbstractCompetitionData& competition) {
    return competition.CompetitionDataId() == *currentCompetition;
}

void HallOfFameTab::Init(AbstractScreen& parentScreen) {
    _changeEventCompetitionButton->onClick.Add(this, [this] { OpenList(true); });
    _hideEventCompetitionListButton->onClick.Add(this, [this] { OpenList(false); });
    _eventCompetitionListContent->onClick.Add(this, [this](int index, int) { SelectEventCompetition(index); });
    // Only the end of the competition on show matters, and only while the tab is enabled, since
    // Enable shows the table anew anyway. ShowTable looks up the choice when it runs, so one
    // changed during the wait is respected.
    Competition::CompetitionsHelper::Instance().OnTimerEnd.Add(this, [this](Competition::CompetitionInfo& ended) {
        if (Enabled() && ended.CompetitionData() == CompetitionDataIdExtensions::GetData(*currentCompetition))
            _competitionLeaderboardView->AwaitConnection([this] { ShowTable(); });
    });
}

void HallOfFameTab::Enable(const EnableSate& state) {
    FindCompetitions();
    OpenList(false);
    ShowTable();
}

void HallOfFameTab::OnDataChanged() {
    if (!Enabled())
        return;
    // A copy, because FindCompetitions may overwrite the choice. If it stays the same, an open
    // list and the table are left alone.
    const Data::CompetitionDataId before = *currentCompetition;
    FindCompetitions();
    if (*currentCompetition != before) {
        OpenList(false);
        ShowTable();
    }
}

// Rebuilds the list and keeps the choice if it is still there. Both kinds of entries are gone
// through once for clans and once for players, and the participantType test lets a competition in
// on just one of the two rounds. Those whose id leads to no data are left out, as ShowTable
// couldn't show them.
void HallOfFameTab::FindCompetitions() {
    // Those that are over or not yet reached, too, as long as there are such ones.
    constexpr std::int32_t ignored = Schedule::EntryFilter::DateRange | Schedule::EntryFilter::MinRating;
    const ScheduleConfig& schedule = ScheduleConfig::Instance();
    _competitionsData.clear();
    for (const Meta::ParticipantType type : {Meta::ParticipantType::Clan, Meta::ParticipantType::Player})
        for (const auto& entries : {schedule.GetCurrentEntries<LeaderboardCompetitionData>(ignored),
                                    schedule.GetCurrentEntries<ClanLeaderboardCompetitionData>(ignored)})
            for (const Schedule::Entry* entry : entries)
                if (const auto* competition = dynamic_cast<const AbstractCompetitionData*>(entry->Schedulable());
                    competition->participantType == type &&
                    CompetitionDataIdExtensions::GetData(competition->CompetitionDataId()))
                    _competitionsData.push_back(competition);
    // Clans come before players, so the last one is a player competition if there is any: with
    // clan ones A and B and player ones C and D, D is chosen; with A and B alone, B. none_of also
    // holds for an empty list, which resets the choice to a default id.
    if (std::ranges::none_of(_competitionsData, [](const auto* competition) { return IsCurrent(*competition); }))
        *currentCompetition =
            _competitionsData.empty() ? Data::CompetitionDataId() : _competitionsData.back()->CompetitionDataId();
}

void HallOfFameTab::UpdateTab() {
    if (UIManager::Instance()->IsSideMenuOpen())
        OpenList(false); // it would cover that
    _eventCompetitionListContent->UpdateContent();
}

void HallOfFameTab::OnBackButtonClicked() {
    if (_eventCompetitionList->IsActiveSelf())
        OpenList(false);
    else
        AbstractScreenTab::OnBackButtonClicked();
}

// The rows get their data at each opening, which brings the checkmark up to date with the choice;
// closing only hides them.
void HallOfFameTab::OpenList(bool isOpen) {
    _eventCompetitionList->SetActive(isOpen);
    if (isOpen)
        _eventCompetitionListContent->SetData(_competitionsData);
}

// The index counts from 0 in _competitionsData, in the order OpenList handed it over. Picking the
// competition already shown just closes the list, without asking for its table again.
void HallOfFameTab::SelectEventCompetition(int index) {
    const AbstractCompetitionData& competition = *_competitionsData[index];
    OpenList(false);
    if (!IsCurrent(competition)) {
        *currentCompetition = competition.CompetitionDataId();
        ShowTable();
    }
}

// The id may lead to no data, as the default one does when nothing was found; then the name is
// blank and the places are emptied, so no earlier table remains.
void HallOfFameTab::ShowTable() {
    const AbstractCompetitionData* competition = CompetitionDataIdExtensions::GetData(*currentCompetition);
    // With a single competition there is nothing to change to.
    _changeEventCompetitionButton->SetInteractable(_competitionsData.size() > 1);
    _competitionNameLabel->SetText(competition ? competition->Look().NameString() : "");
    if (competition)
        _competitionLeaderboardView->Actualize(competition->CompetitionDataId(),
                                               Meta::GetCompetitionLeaderboardRequest::LeaderboardType::HallOfFame);
    else
        _competitionLeaderboardView->SetPlaces({});
}

} // namespace Game::UI
