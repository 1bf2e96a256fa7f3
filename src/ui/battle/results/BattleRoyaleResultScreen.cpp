/*
 * Shows the table of a finished battle royale match and leads on to the next match or back to the
 * start screen. The Init without parameters wires the buttons; the one with a match builds the
 * rows and scrolls to the player's own. Whether a contest is running is asked anew wherever it
 * matters, and Enable remembers the answer from the opening so that OnDataChanged can notice the
 * end.
 */
#include "ui/battle/results/BattleRoyaleResultScreen.h"

#include "battle/BattlePlayer.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "session/ClientManager.h"
#include "social/AccountInfoExtensions.h"
#include "social/Friends.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(BattleRoyaleResultScreen, ResultScreen, FIELD(_tableContent), FIELD(_playButton), FIELD(_continueButton),
        FIELD(_titleLabel))

void BattleRoyaleResultScreen::Init() {
    _playButton->onClick.Add(this, &BattleRoyaleResultScreen::OnPlayButtonClicked);
    // Bound without an instance, unlike the play button: leaving works through the managers and
    // needs nothing of this screen.
    _continueButton->onClick.Add({&BattleRoyaleResultScreen::OnContinueButtonClick});
}

namespace {

// Null while no such contest is running.
const BattleRoyaleCompetitionData* CurrentContest() {
    return ScheduleConfig::Instance().GetCurrentInstance<BattleRoyaleCompetitionData>();
}

} // namespace

void BattleRoyaleResultScreen::Enable(const EnableSate& state) {
    _isContestOn = CurrentContest();
    SpeakToPlayer(state);
}

// The contest of these results may end while they are read.
void BattleRoyaleResultScreen::OnDataChanged() {
    // Leaves only if a contest was on at Enable. Results opened without one stay until the player
    // closes them.
    if (_isContestOn && !CurrentContest())
        OnContinueButtonClick();
}

void BattleRoyaleResultScreen::Init(const Meta::MatchDoneEvent& match) {
    ResultScreen::Init(match);
    if (match.matchType != Meta::MatchType::Training)
        Friends::Instance().RefreshFriends();
    ShowMatch();
    // Searched after ShowMatch, which rebuilds and sorts the rows and may put a blank one in
    // front; an index taken earlier could point to another row. It must also follow the
    // ResetPosition in there, which would undo the scrolling.
    if (const auto own = std::ranges::find(_rows, true, &Row::isLocal); own != _rows.end())
        _tableContent->ScrollTo(static_cast<int>(own - _rows.begin()), true, true, true);
}

void BattleRoyaleResultScreen::ShowMatch() {
    const Meta::MatchDoneEvent& match = Match();
    // Training can be repeated at any time, so it does not depend on a contest.
    const Meta::BattleRoyaleResults& results = match.battleRoyaleResults;
    // Once the contest is over, the button leads into other matches.
    const bool isAgain = match.matchType == Meta::MatchType::Training || CurrentContest();
    _playButton->GetSceneObject().GetComponentInChildren<LocalizationText>()->SetText(isAgain ? "gameresults_play_again"
                                                                                              : "play");
    _rows.clear();
    for (const Meta::BattleRoyaleResults::Player& player : results.players) {
        Row& row = _rows.emplace_back();
        row.player = AccountInfoExtensions::Of(player);
        row.name =
            ClansConfig::FormatName(player.name, player.tag, ClansConfig::Instance().GetTagColor(player.tagColor));
        row.isStranger = match.matchType == Meta::MatchType::Training;
        row.isLocal = player.playerId == match.account.PlayerId();
        row.nameColor = row.isLocal ? UIConfig::Instance().goldColor : UIConfig::Instance().whiteColor;
        row.kills = player.kills;
        row.place = player.position;
    }
    // Best place first, then more kills, which the minus sign puts ahead, then the id, so that
    // ties keep a fixed order. Places 1, 2, 2 with 3, 1 and 4 kills come out as 3, 4, 1 kills.
    std::ranges::sort(_rows, {}, [](const Row& row) { return std::tuple(row.place, -row.kills, row.player.playerId); });
    // Looked up and used before the blank row goes in, because inserting into the vector
    // invalidates the iterator. A player who is not in the results gets an empty title.
    const auto own = std::ranges::find(_rows, true, &Row::isLocal);
    _titleLabel->SetText(own == _rows.end() ? ""
                                            : TextsManager::GetTextFormat("gamescreen_free_for_all_place", own->place));
    // The others fought on.
    const LevelData* level = LevelIdExtensions::GetData(results.levelId);
    // With room for 10 and 8 results, a blank row stands above the best known place. It is
    // inserted after sorting, so that its own values cannot move it.
    if (level && level->MaxPlayersCount() != std::ssize(_rows)) {
        Row blank;
        blank.isBlank = true;
        _rows.insert(_rows.begin(), blank);
    }
    _tableContent->SetData(_rows);
    _tableContent->ResetPosition(); // to who is ahead
}

void BattleRoyaleResultScreen::UpdateScreen() {
    if (IsEnabled())
        _tableContent->UpdateContent();
}

void BattleRoyaleResultScreen::OnPlayButtonClicked() {
    // The contest is looked up at the press, not taken from the label written earlier. Training
    // starts offline on the same level, a running contest handles its own button, and anything
    // else is left to the base class.
    if (Match().matchType == Meta::MatchType::Training)
        UIManager::Instance()->EnterOfflineMatch(Match().battleRoyaleResults.levelId, TeamId::A);
    else if (const auto* contest = CurrentContest())
        contest->OnPlayButtonClick();
    else
        ResultScreen::OnPlayButtonClicked();
}

void BattleRoyaleResultScreen::OnContinueButtonClick() {
    ClientManager& session = *ClientManager::Instance();
    ClientManager::CloseLevel();
    UIManager::Instance()->ActivateStartScreen();
    // The state is read only after the level is closed and the start screen activated, so watching
    // is stopped only if the session is still in it by then.
    if (session.State() == ClientManager::ClientState::WatchingGameResult)
        session.StopWatchingGameResult();
}

} // namespace Game::UI
