#include "app/MatchView.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle/rules/AbstractGameLogic.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/input/MappedInputManager.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/GameCamera.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/base/Format.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIText.h"
#include "session/ClientManager.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <cstdio>

namespace Game {

namespace {

const Engine::Color gangColor{0.95f, 0.55f, 0.25f, 1};
const Engine::Color swatColor{0.35f, 0.65f, 1, 1};

std::string Clock(int ms) {
    return Engine::Format("{0}:{1:00}", ms / 60000, ms / 1000 % 60);
}

// Everybody wears a vest in the colour of his team.
void DressTeams() {
    for (const Character* character : BattleManager::Instance()->Characters()) {
        const CharacterLogic::VisualLogic& visual = *character->visual;
        for (const CharacterHeroSkin* outfit :
             {visual.HeroSkin(), visual.Ragdoll() ? visual.Ragdoll()->Outfit() : nullptr})
            if (outfit)
                for (const auto& [type, vest] : outfit->skinnedAccessories)
                    vest->OverrideColor("_Color",
                                        character->BattleEntity()->teamId == TeamId::GANG ? gangColor : swatColor);
    }
}

} // namespace

MatchView::MatchView(bool isFollowing) : _isFollowing(isFollowing) {
    ClientManager::Instance()->OnTrainingFinished.Add({this, &MatchView::PrintResult});
}

void MatchView::Update() {
    const BattleManager* battle = BattleManager::Instance();
    if (!battle || !battle->IsGameStarted)
        return;
    if (_isFollowing)
        Follow(*battle);
    const int gang = battle->GameLogic()->GetTeamScore(TeamId::GANG);
    const int swat = battle->GameLogic()->GetTeamScore(TeamId::SWAT);
    if (gang == _gangScore && swat == _swatScore)
        return;
    if (_gangScore < 0)
        DressTeams();
    _gangScore = gang;
    _swatScore = swat;
    std::printf("%s  Gang %d : %d SWAT\n", Clock(battle->RemainingTime()).c_str(), gang, swat);
    std::fflush(stdout);
}

void MatchView::Follow(const BattleManager& battle) {
    const bool isNew = !_camera;
    if (isNew)
        _camera =
            Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/BattleCamera")).GetComponent<GameCamera>();
    _camera->UpdateCamera(battle.LocalCharacter(), isNew, battle.EnableSnow(), battle.EnableRain(),
                          battle.EnableSkyBox(), battle.LowestHeigth());
}

void MatchView::PrintResult(const MatchResultsData& result) {
    std::printf("\n%s wins %d : %d after %s\n\n%-5s %-18s %5s %6s %7s %5s\n",
                result.Winners == TeamId::GANG ? "Gang" : "SWAT", std::max(result.GangScore, result.SwatScore),
                std::min(result.GangScore, result.SwatScore), Clock(result.MatchTime * 1000).c_str(), "Team", "Player",
                "Kills", "Deaths", "Assists", "Score");
    std::vector<PlayerResultData> players = result.Rounds.at(0).Players;
    std::sort(players.begin(), players.end(), [](const PlayerResultData& a, const PlayerResultData& b) {
        return a.Team != b.Team ? a.Team < b.Team : a.Score != b.Score ? a.Score > b.Score : a.Name < b.Name;
    });
    for (const PlayerResultData& player : players)
        std::printf("%-5s %-18s %5d %6d %7d %5d\n", player.Team == TeamId::GANG ? "Gang" : "SWAT",
                    player.Name.empty() ? "You" : player.Name.c_str(), player.Kills(), player.Deaths(),
                    player.Assists(), player.Score);
    std::fflush(stdout);
    _isOver = true;
}

MatchView::Board::Board() {
    Engine::SceneObject& board = Engine::SceneObject::Create("Score");
    Engine::Scenes::KeepAcrossLoads(board);
    board.AddComponent<Engine::CanvasScaler>();
    board.AddComponent<Engine::Canvas>();
    const auto add = [&](float x, const Engine::Color& color, bool isAbove = true) {
        auto& text = Engine::SceneObject::Create("Text", &board.GetTransform()).AddComponent<Engine::UIText>();
        const Engine::Vector2 edge{0.5f, isAbove ? 1.0f : 0.0f};
        text.GetRectTransform().SetAnchors(edge, edge);
        text.GetRectTransform().SetSizeDelta({isAbove ? 200.0f : 1200.0f, 40});
        text.GetRectTransform().SetAnchoredPosition({x, isAbove ? -32.0f : 32.0f});
        text.SetFontSize(28);
        text.SetFontStyle(Engine::FontStyle::Bold);
        text.SetAlignment(Engine::TextAnchor::MiddleCenter);
        text.SetColor(color);
        return &text;
    };
    gangText = add(-130, gangColor);
    clock = add(0, Engine::Color::White());
    swatText = add(130, swatColor);
    state = add(0, Engine::Color::White(), false);
}

void MatchView::Board::Show(int gang, int swat, int remaining) {
    gangText->SetText(Engine::Format("Gang {0}", gang));
    clock->SetText(Clock(remaining));
    swatText->SetText(Engine::Format("{0} SWAT", swat));
}

void MatchView::Board::ShowState(const BattleManager& battle) {
    const Character& own = *battle.LocalCharacter();
    if (!battle.IsLocalPlayerAlive()) {
        state->SetText("You are out. Back in a moment.");
        return;
    }
    std::string text = Engine::Format("Health {0}", own.Health()->GetValue());
    if (const AbstractWeapon* weapon = own.weapon->CurrentFireWeapon())
        text += Engine::Format("    Ammo {0}", weapon->syncData.ammoAmount);
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const auto add = [&](const AbstractAbility* ability, int action) {
        if (ability)
            text += Engine::Format("    {0} {1}{2}", keys.GetButtonIdentifier(action),
                                   TextsManager::GetText(AbilityIdExtensions::GetData(ability->Id())->name),
                                   ability->CanUse(own) ? "" : " ...");
    };
    add(own.firstAbility->Ability(), MappedConstants::Action::FirstAbility);
    add(own.secondAbility->Ability(), MappedConstants::Action::SecondAbility);
    add(own.dash->Ability(), MappedConstants::Action::Dash);
    state->SetText(text);
}

const Engine::Picture& MatchView::Draw(int width, int height) {
    _picture.Clear();
    const auto* camera = _camera ? _camera->Camera() : Engine::Scenes::FindObject<Engine::Camera>();
    if (camera)
        camera->Draw(_picture, static_cast<float>(width) / static_cast<float>(height));
    const BattleManager* battle = BattleManager::Instance();
    if (battle && battle->IsGameStarted) {
        if (!_board)
            _board.emplace();
        _board->Show(_gangScore, _swatScore, battle->RemainingTime());
        if (_isFollowing)
            _board->ShowState(*battle);
        Engine::CanvasUpdates::ForceUpdate();
    }
    Engine::Canvas::DrawAll(_picture);
    return _picture;
}

} // namespace Game
