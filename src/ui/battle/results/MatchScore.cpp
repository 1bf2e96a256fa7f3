#include "ui/battle/results/MatchScore.h"

#include "battle/BattleManager.h"
#include "content/battle/MissionType.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "engine/world/World.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(MatchScore::Title, Engine::NoBase, FIELD(root), FIELD(label), FIELD(substring))
REFLECT(MatchScore::MatchScoreElement, Engine::NoBase, FIELD(root), FIELD(allyDigits), FIELD(enemyDigits))
REFLECT(MatchScore, Engine::Component, FIELD(_victoryResult), FIELD(_defeatResult), FIELD(_victoryMatchScore),
        FIELD(_defeatMatchScore), FIELD(_victoryFontSize), FIELD(_tutorialEndFontSize), FIELD(_heightWithoutScore))

namespace {

const Engine::WorldLocal<Engine::Event<>> matchResultEffectHidden;

} // namespace

Engine::Event<>& MatchScore::OnMatchResultEffectHidden() {
    return *matchResultEffectHidden;
}

void MatchScore::Show(const Title& title, std::string_view key, int fontSize, bool isAboveScore) {
    if (UIManager::HasInstance())
        UIManager::Instance()->DisableNavigationElements();
    title.root->GetTransform().SetLocalPosition({0, isAboveScore ? 0 : _heightWithoutScore, 0});
    title.label->SetFontSize(fontSize);
    title.label->SetText(TextsManager::GetText(key));
    SetSubstring(title, {});
    GetSceneObject().SetActive(true);
    title.root->SetActive(true);
}

void MatchScore::SetSubstring(const Title& title, std::string text) {
    if (title.substring)
        title.substring->SetText(std::move(text));
}

void MatchScore::ShowVictory(int allyScore, int enemyScore, bool useScores) {
    const bool hasScore = useScores && ShowMatchScore(_victoryMatchScore, allyScore, enemyScore);
    if (BattleManager::Instance()->MissionType() == MissionType::Tutorial)
        Show(_victoryResult, "tutorial_ended", _tutorialEndFontSize, hasScore);
    else
        Show(_victoryResult, "VICTORY", _victoryFontSize, hasScore);
}

void MatchScore::ShowDefeat(int allyScore, int enemyScore, bool useScores) {
    const bool hasScore = useScores && ShowMatchScore(_defeatMatchScore, allyScore, enemyScore);
    Show(_defeatResult, "DEFEAT", _victoryFontSize, hasScore);
}

void MatchScore::ShowBattleRoyaleResult(bool isWinner, bool isAlive, int position) {
    if (isWinner) {
        ShowVictory(0, 0, false);
        SetSubstring(_victoryResult, TextsManager::GetText(isAlive ? "gamescreen_battle_royale_win_survive_desc"
                                                                   : "gamescreen_battle_royale_win_dead"));
    } else {
        ShowDefeat(0, 0, false);
        SetSubstring(_defeatResult, TextsManager::GetTextFormat("gamescreen_battle_royale_lose", position));
    }
}

bool MatchScore::ShowMatchScore(const MatchScoreElement& element, int allyScore, int enemyScore) const {
    const MissionType mission = BattleManager::Instance()->MissionType();
    if (mission == MissionType::Control || mission == MissionType::PointControlScoring)
        return false;
    element.allyDigits->SetText(std::to_string(allyScore));
    element.enemyDigits->SetText(std::to_string(enemyScore));
    element.root->SetActive(true);
    return true;
}

void MatchScore::Hide() {
    OnMatchResultEffectHidden().Raise();
    for (Engine::SceneObject* part :
         {_victoryResult.root, _defeatResult.root, _victoryMatchScore.root, _defeatMatchScore.root})
        part->SetActive(false);
    GetSceneObject().SetActive(false);
}

} // namespace Game::UI
