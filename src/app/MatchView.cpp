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

std::string NameOf(const PlayerResultData& player) {
    return player.Name.empty() ? "You" : player.Name;
}

} // namespace

MatchView::MatchView(std::string screenTemplate) : _screenTemplate(std::move(screenTemplate)) {
    ClientManager::Instance()->OnTrainingFinished.Add({this, &MatchView::PrintResult});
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

void MatchView::PrintResult(const MatchResultsData& result) {
    const bool isForTeams = result.MatchType != Meta::MatchType::BattleRoyale;
    const int best = isForTeams ? std::max(result.GangScore, result.SwatScore) : 0;
    const std::string score =
        best > 0 ? Engine::Format(" {0} : {1}", best, std::min(result.GangScore, result.SwatScore)) : "";
    std::vector<PlayerResultData> players = result.Rounds.at(0).Players;
    std::erase_if(players, [](const PlayerResultData& player) { return player.Team == TeamId::ZOMBIE; });
    const auto hasWon = [&](const PlayerResultData& player) {
        return player.Team == result.Winners;
    };
    const auto first = std::ranges::find_if(players, hasWon);
    const std::string winner = first == players.end()                        ? "Nobody"
                               : std::ranges::count_if(players, hasWon) == 1 ? NameOf(*first) // his team is a letter
                                                                             : TeamName(result.Winners);
    std::printf("\n%s wins%s after %s\n\n%-5s %-18s %5s %6s %7s %5s\n", winner.c_str(), score.c_str(),
                Clock(result.MatchTime).c_str(), "Team", "Player", "Kills", "Deaths", "Assists", "Score");
    std::sort(players.begin(), players.end(), [](const PlayerResultData& a, const PlayerResultData& b) {
        return a.Team != b.Team ? a.Team < b.Team : a.Score != b.Score ? a.Score > b.Score : a.Name < b.Name;
    });
    for (const PlayerResultData& player : players)
        std::printf("%-5s %-18s %5d %6d %7d %5d\n", TeamName(player.Team).c_str(), NameOf(player).c_str(),
                    player.AllKills(), player.Deaths(), player.Assists(), player.Score);
    std::fflush(stdout);
    _isOver = !UIManager::HasInstance();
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
