/*
 * Fills the two halves of the result table for a finished match, with its headings, scores, colors
 * and title. SetData sorts the players, makes a row of each and splits the rows between left and
 * right: by team when two teams fought and one won, otherwise by filling the left half first.
 * Awake has to run before it, because ColorHalves uses the colors collected there. SetData also
 * keeps the match and the reader's place, from which ShowTitle takes its text and Continue the
 * screen to go to.
 */
#include "ui/battle/results/GameResultTable.h"

#include "battle/BattlePlayer.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "meta/MatchDoneExtensions.h"
#include "progression/EventData.h"
#include "session/ClientManager.h"
#include "social/AccountInfoExtensions.h"
#include "social/Friends.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/displays/EventDisplays.h"
#include "ui/battle/results/GameResultTableElement.h"
#include "ui/battle/results/MatchScore.h"
#include "ui/framework/UIManager.h"

#include <algorithm>
#include <set>
#include <span>
#include <tuple>
#include <utility>

namespace Game::UI {

REFLECT(GameResultTable::Table, Engine::NoBase, FIELD(rectTransform), FIELD(title), FIELD(scoreLabel),
        FIELD(sideColored))
REFLECT(GameResultTable, Engine::Component, FIELD(_titleLabel), FIELD(_colonLabel), FIELD(_decisionLabel),
        FIELD(_scoresHint), FIELD(_winners), FIELD(_loosers), FIELD(_neutralColors), FIELD(_scoresLabels),
        FIELD(_killsLabels), FIELD(_deathsLabels), FIELD(_assistsLabels), FIELD(_continueButton), FIELD(_leftElements),
        FIELD(_rightElements))

namespace {

using Row = GameResultTableElement::GameResultTableElementData;
using Rows = std::vector<Row>;
using Elements = std::vector<GameResultTableElement*>;

// Leaves the place alone, which GivePlaces works out later from all the rows together.
Row MakeRow(const Meta::MatchDoneEvent& match, const Meta::RatingMatchResults::Player& player, MissionType mission) {
    Row row;
    row.player = AccountInfoExtensions::Of(player);
    row.name = ClansConfig::FormatName(player.name, player.tag, ClansConfig::Instance().GetTagColor(player.tagColor));
    row.isStranger = match.matchType == Meta::MatchType::Training;
    row.isLocal = player.playerId == match.account.PlayerId();
    row.nameColor = row.isLocal ? UIConfig::Instance().goldColor : UIConfig::Instance().whiteColor;
    row.missionType = mission;
    row.teamId = player.team;
    row.isWinner = player.team == match.ratingMatchResults.winners;
    row.kills = player.kills;
    row.deaths = player.deaths;
    row.assists = player.assists;
    row.scores = player.score;
    return row;
}

// Otherwise everybody fought for himself.
bool AreTwoTeams(const std::vector<Meta::RatingMatchResults::Player>& players) {
    // A set holds each team once: players of teams 1, 1, 2, 2 give 2, three with a team each give
    // 3. A single team or an empty list passes as well.
    std::set<Meta::TeamId> teams;
    for (const auto& player : players)
        teams.insert(player.team);
    return teams.size() <= 2;
}

// As everybody read it in the battle: it is shared by those with the same score, whoever is listed first.
void GivePlaces(Rows& rows) {
    // The place is one more than the number of rows ahead. A winner has nobody ahead, whatever the
    // scores: a winner with 5 and others with 8, 8 and 3 get the places 1, 2, 2 and 4.
    for (Row& row : rows)
        row.place = 1 + static_cast<int>(std::ranges::count_if(rows, [&row](const Row& other) {
                        return !row.isWinner && (other.isWinner || other.scores > row.scores);
                    }));
}

// From the first of these to the last.
std::string Places(std::span<const Row> rows) {
    // An empty half has no first row to read. Otherwise the rows must already be in order of
    // place: 1 to 4 gives a range, while 5 and 5 give just 5.
    if (rows.empty())
        return "";
    const int first = rows.front().place, last = rows.back().place;
    return first == last ? std::to_string(first) : Engine::Format("{0} \u2013 {1}", first, last);
}

// Elements left over are hidden, and rows left over are not shown: with five elements and three
// rows, the last two elements go.
void Fill(const Elements& elements, Rows::const_iterator row, Rows::const_iterator end) {
    for (GameResultTableElement* element : elements) {
        element->SetObjectActive(row != end);
        if (row != end)
            element->SetData(*row++);
    }
}

void SetTexts(const std::vector<Engine::UIText*>& labels, std::string_view key) {
    for (Engine::UIText* label : labels)
        label->SetText(TextsManager::GetText(key));
}

} // namespace

void GameResultTable::Table::SetData(const std::string& heading, const std::string& score) const {
    title->SetText(heading);
    scoreLabel->SetText(score);
}

void GameResultTable::Awake() {
    SetTexts(_scoresLabels, "gameresults_scores");
    SetTexts(_killsLabels, "gameresults_kill");
    SetTexts(_deathsLabels, "gameresults_death");
    SetTexts(_assistsLabels, "gameresults_assist");
    // The colors that the halves were laid out with have to be read before ColorHalves first
    // overwrites them. They are kept in the order of sideColored, by which they are looked up
    // again.
    for (const Engine::Graphic* part : _winners.sideColored)
        _ownColors.push_back(part->GetColor());
    for (const Engine::Graphic* part : _loosers.sideColored)
        _otherColors.push_back(part->GetColor());
    _continueButton->onClick.Add(this, &GameResultTable::Continue);
}

// The own colors go to the left half if the own team is first, else to the right one. Each color
// list needs at least as many entries as sideColored of either half, as both are read by the same
// index.
void GameResultTable::ColorHalves(bool areTwoTeams, bool isOwnFirst) const {
    for (const Table* half : {&_winners, &_loosers}) {
        const bool isOwn = (half == &_winners) == isOwnFirst;
        const auto& colors = !areTwoTeams ? _neutralColors : isOwn ? _ownColors : _otherColors;
        for (std::size_t i = 0; i < half->sideColored.size(); ++i)
            half->sideColored[i]->SetColor(colors[i]);
    }
}

void GameResultTable::SetData(const Meta::MatchDoneEvent& match, Meta::TeamId firstTeam) {
    // Kept as a copy, because ShowTitle and Continue need the match after this call.
    _match = match;
    const Meta::RatingMatchResults& results = match.ratingMatchResults;
    const LevelData* level = LevelIdExtensions::GetData(results.levelId);
    const MissionType mission = level ? level->missionType : MissionType::Undefined;
    // A draw has no winning team, so even two teams are then laid out as one common ranking with
    // neutral colors.
    const bool areTwoTeams = AreTwoTeams(results.players) && results.winners != Meta::TeamId::None;
    using Player = Meta::RatingMatchResults::Player;
    // Pointers spare copying the players, and they still tell the position in results.players,
    // which the sort needs.
    std::vector<const Player*> players;
    for (const Player& player : results.players)
        players.push_back(&player);
    // Where everybody fights for himself, equals share a place. Who reads it stands first among them, in that place.
    const auto isReader = [&](const Player* player) {
        return !areTwoTeams && player->playerId == match.account.PlayerId();
    };
    // The greatest comes first: the first team or the winners, then the higher score, the reader
    // among equals, and the better standing. The last key is the negated position, 0 before -3, so
    // players listed earlier lead and no two compare equal. With scores 10, 7 and 7, the reader
    // comes second if one of the sevens is his.
    std::ranges::sort(players, std::greater(), [&](const Player* player) {
        return std::tuple(player->team == (areTwoTeams ? firstTeam : results.winners), player->score, isReader(player),
                          MatchDoneExtensions::StandingOf(results, *player), results.players.data() - player);
    });
    Rows rows;
    for (const Player* player : players)
        rows.push_back(MakeRow(match, *player, mission));
    // This asks for the teams alone, so a draw between two teams gets no places although it is
    // laid out as a ranking.
    if (!AreTwoTeams(results.players))
        GivePlaces(rows);
    _decisionLabel->SetText(MatchScore::Decision());
    // With nothing scored on either side, the colon and both numbers stay away; 2 to 0 shows them.
    const bool isScored = areTwoTeams && (results.gangScore != 0 || results.swatScore != 0);
    _colonLabel->SetEnabled(isScored);
    // From here on the first row is read without asking.
    if (rows.empty())
        return;
    // All rows come from the same match, so the first one speaks for them all.
    if (!rows.front().isStranger)
        Friends::Instance().RefreshFriends();

    // Teams split at the first row of another team, which works because the sort has put each team
    // together; with only one team the right half stays empty. In a ranking, eight players and
    // five left elements give 5 and 3.
    const auto middle =
        areTwoTeams ? std::ranges::find_if(rows, [&](const Row& row) { return row.teamId != rows.front().teamId; })
                    : rows.begin() + static_cast<std::ptrdiff_t>(std::min(_leftElements.size(), rows.size()));
    Fill(_leftElements, rows.begin(), middle);
    Fill(_rightElements, middle, rows.end());
    ApplyBackColoring();
    ShowColumns(mission);
    _scoresHint->SetEnabled(HasScores(mission));
    // An event may have put something else in the money case's place.
    const bool isEvent = level && &GameScreenComponents::EventDisplays::GoalsOf(
                                      *level, EventData::FindGameplayEvent(match.eventId)) != &level->goals;
    // An event affects the two differently: Deathmatch has a text of its own for it, while
    // PointControlScoring falls back to the general hint.
    const bool isOfCase = mission == MissionType::Deathmatch;
    const bool isOfPoint = mission == MissionType::PointControlScoring && !isEvent;
    _scoresHint->SetText(TextsManager::GetText(isOfCase && isEvent ? "gameresults_scores_present"
                                               : isOfCase          ? "gameresults_scores_case"
                                               : isOfPoint         ? "gameresults_scores_point"
                                                                   : "gameresults_scores_hint"));
    ColorHalves(areTwoTeams, firstTeam == results.team);

    const auto scoreOf = [&](Meta::TeamId team) {
        if (!isScored)
            return std::string();
        return std::to_string(team == Meta::TeamId::Swat ? results.swatScore : results.gangScore);
    };
    const auto own = std::ranges::find_if(rows, &Row::isLocal);
    // Zero means that the reader isn't among the players, and ShowTitle then speaks of no place.
    _place = own == rows.end() ? 0 : own->place;
    if (!areTwoTeams) {
        const std::span<const Row> all = rows;
        // The left half can't exceed its elements, but the rest can, so the second range is cut to
        // what the right half shows. With five elements each and twelve players of different
        // scores, the headings are 1 to 5 and 6 to 10.
        const std::size_t best = static_cast<std::size_t>(middle - rows.begin());
        _winners.SetData(Places(all.first(best)), "");
        _loosers.SetData(Places(all.subspan(best, std::min(all.size() - best, _rightElements.size()))), "");
        return;
    }
    // Two teams are only taken as such when one has won, and the first row belongs to the left
    // team, so it tells which half gets the heading.
    const bool isLeftBest = rows.front().isWinner;
    const std::string winners = TextsManager::GetText("WINNERS");
    _winners.SetData(isLeftBest ? winners : "", scoreOf(firstTeam));
    _loosers.SetData(isLeftBest ? "" : winners,
                     scoreOf(firstTeam == Meta::TeamId::Swat ? Meta::TeamId::Gang : Meta::TeamId::Swat));
}

// Relies on SetData for the match and the place. A victory goes before a place, and a place before
// draw or defeat, so the third in a free-for-all reads his place in white and not a defeat in
// orange.
void GameResultTable::ShowTitle() const {
    const Meta::TeamId winners = _match.ratingMatchResults.winners;
    const bool hasWon = winners == _match.ratingMatchResults.team;
    const bool isPlace = !hasWon && _place > 0;
    _titleLabel->SetText(isPlace ? TextsManager::GetTextFormat("gamescreen_free_for_all_place", _place)
                                 : TextsManager::GetText(hasWon                          ? "gamescreen_victory"
                                                         : winners == Meta::TeamId::None ? "gamescreen_draw"
                                                                                         : "gamescreen_defeat"));
    _titleLabel->SetColor(hasWon    ? UIConfig::Instance().goldColor
                          : isPlace ? Engine::Color::White()
                                    : UIConfig::Instance().orangeColor);
}

// Switches only the column headings; the rows get the mission through MakeRow.
void GameResultTable::ShowColumns(MissionType mission) const {
    for (Engine::UIText* label : _scoresLabels)
        label->SetEnabled(HasScores(mission));
    for (Engine::UIText* label : _assistsLabels)
        label->SetEnabled(!IsForOneself(mission));
}

void GameResultTable::ApplyBackColoring() {
    for (const Elements* elements : {&_leftElements, &_rightElements})
        for (GameResultTableElement* element : *elements)
            element->ApplyBackColoring();
}

// After the battle it leads to the rating that a match has changed, then to what it has earned, and from there to the
// results once more.
void GameResultTable::Continue() {
    ClientManager& session = *ClientManager::Instance();
    // Read before the level is closed, so that the way on depends on the state in which the button
    // was pressed.
    const bool isAfterBattle = session.State() == ClientManager::ClientState::WatchingGameResult;
    UIManager& manager = *UIManager::Instance();
    ClientManager::CloseLevel();
    // Returns without StopWatchingGameResult. The screen gets the address of the member, so this
    // table must live, and keep its match, for as long as that is used.
    if (isAfterBattle && _match.matchType == Meta::MatchType::Rating)
        return manager.ActivateRatingTablesScreen(0, -1, &_match);
    // The start screen is only the fallback when there is no tournament to return to.
    if (!manager.TryToReturnToTournament(_match))
        manager.ActivateStartScreen();
    if (isAfterBattle)
        session.StopWatchingGameResult();
}

} // namespace Game::UI
