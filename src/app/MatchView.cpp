#include "app/MatchView.h"

#include "battle/BattleEntity.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/rules/TeamScoresGameLogic.h"
#include "characters/visual/GameCamera.h"
#include "core/settings/GraphicsQualityManager.h"
#include "engine/assets/Assets.h"
#include "engine/base/Format.h"
#include "engine/graphics/SceneView.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "meta/messages/MatchResults.h"
#include "session/ClientManager.h"
#include "ui/battle/GameScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/preview/RenderCaptureManager.h"

#include <algorithm>
#include <cstdio>
#include <utility>

namespace Game {

namespace {

std::string Clock(int seconds) {
    return Engine::Format("{0}:{1:00}", seconds / 60, seconds % 60);
}

std::string TeamName(TeamId team) {
    return team == TeamId::GANG ? "Gang" : std::string(Engine::EnumName(team));
}

struct Row {
    TeamId team;
    std::string name;
    int kills, deaths, assists, score;
};

void Print(TeamId winners, int gangScore, int swatScore, int seconds, std::vector<Row> rows) {
    const int best = std::max(gangScore, swatScore);
    const std::string score = best > 0 ? Engine::Format(" {0} : {1}", best, std::min(gangScore, swatScore)) : "";
    const auto hasWon = [winners](const Row& row) {
        return row.team == winners;
    };
    const auto first = std::ranges::find_if(rows, hasWon);
    const std::string winner = first == rows.end()                        ? "Nobody"
                               : std::ranges::count_if(rows, hasWon) == 1 ? first->name // his team is a letter
                                                                          : TeamName(winners);
    std::printf("\n%s wins%s after %s\n\n%-5s %-18s %5s %6s %7s %5s\n", winner.c_str(), score.c_str(),
                Clock(seconds).c_str(), "Team", "Player", "Kills", "Deaths", "Assists", "Score");
    std::ranges::sort(rows, [](const Row& a, const Row& b) {
        return a.team != b.team ? a.team < b.team : a.score != b.score ? a.score > b.score : a.name < b.name;
    });
    for (const Row& row : rows)
        std::printf("%-5s %-18s %5d %6d %7d %5d\n", TeamName(row.team).c_str(), row.name.c_str(), row.kills, row.deaths,
                    row.assists, row.score);
    std::fflush(stdout);
}

} // namespace

MatchView::MatchView(std::string screenTemplate) : _screenTemplate(std::move(screenTemplate)) {
    ClientManager::Instance()->OnTrainingFinished.Add({this, &MatchView::PrintOwnResult});
    ClientManager::Instance()->OnMatchFinished.Add({this, &MatchView::PrintResult});
}

void MatchView::Update() {
    const BattleManager* battle = BattleManager::Instance();
    if (!battle || !battle->IsGameStarted) {
        _gangScore = _swatScore = -1;
        return;
    }
    if (!_screenTemplate.empty() && !UI::GameScreen::Instance() && !_isOver)
        OpenScreen();
    const int gang = battle->GameLogic()->GetTeamScore(TeamId::GANG);
    const int swat = battle->GameLogic()->GetTeamScore(TeamId::SWAT);
    if (gang == _gangScore && swat == _swatScore)
        return;
    _gangScore = gang;
    _swatScore = swat;
    if (!_screenTemplate.empty())
        return;
    const bool hasTeamScores = dynamic_cast<const TeamScoresGameLogic*>(battle->GameLogic());
    const auto* royale = dynamic_cast<const BattleRoyaleGameLogic*>(battle->GameLogic());
    const std::string score = hasTeamScores ? Engine::Format("Gang {0} : {1} SWAT", gang, swat)
                              : royale      ? Engine::Format("Left: {0}", royale->PlayersLeft())
                                            : "The match begins";
    std::printf("%s  %s\n", Clock(battle->RemainingTime().InWholeSeconds()).c_str(), score.c_str());
    std::fflush(stdout);
}

void MatchView::OpenScreen() {
    if (!Engine::EventSystem::Current())
        Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    if (!UI::RenderCaptureManager::Instance())
        Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/previews/Previews"));
    UI::GameScreen::OpenAlone(_screenTemplate);
}

void MatchView::PrintOwnResult(const MatchResultsData& result) {
    std::vector<Row> rows;
    for (const PlayerResultData& player : result.Rounds.at(0).Players)
        if (player.Team != TeamId::ZOMBIE)
            rows.push_back({player.Team, player.Name.empty() ? "You" : player.Name, player.AllKills(), player.Deaths(),
                            player.Assists(), player.Score});
    const bool isForTeams = result.MatchType != Meta::MatchType::BattleRoyale;
    Print(result.Winners, isForTeams ? result.GangScore : 0, isForTeams ? result.SwatScore : 0, result.MatchTime,
          std::move(rows));
    _isOver = endsWithMatch || !UIManager::HasInstance();
}

void MatchView::PrintResult(const Meta::MatchDoneEvent& result) {
    const Meta::RatingMatchResults& match = result.ratingMatchResults;
    std::vector<Row> rows;
    for (const Meta::RatingMatchResults::Player& player : match.players)
        rows.push_back(
            {static_cast<TeamId>(player.team), player.name, player.kills, player.deaths, player.assists, player.score});
    if (!rows.empty())
        Print(static_cast<TeamId>(match.winners), match.gangScore, match.swatScore, static_cast<int>(result.matchTime),
              std::move(rows));
    _isOver = endsWithMatch;
}

const Engine::Picture& MatchView::Draw(int width, int height) {
    _picture.Clear();
    _picture.hasShadows = GraphicsQualityManager::Instance().CurrentQualityLevel().shadows !=
                          GraphicsQualityManager::ShadowMode::Disabled;
    const UI::GameScreen* screen = UI::GameScreen::Instance();
    const Engine::Camera* camera = screen && screen->IsEnabled() ? screen->GameCamera()->Camera() : nullptr;
    if (!camera || !camera->IsEnabled())
        camera = Engine::Camera::FindEnabled();
    if (camera)
        camera->Draw(_picture, static_cast<float>(width) / static_cast<float>(height));
    Engine::Canvas::DrawAll(_picture);
    return _picture;
}

} // namespace Game
