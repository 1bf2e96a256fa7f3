#include "ui/battle/results/RoundResult.h"

#include "battle/BattleEntity.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/rules/FFAGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/audio/AudioMixer.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/world/Time.h"
#include "session/ClientManager.h"
#include "session/GameMessages.h"
#include "ui/battle/GameCameraPostEffectControl.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/log/DeathCause.h"
#include "ui/battle/results/MatchScore.h"

#include <algorithm>
#include <utility>

namespace Game::UI::GameScreenComponents {

REFLECT(RoundResult, GameScreenComponent, FIELD(_root), FIELD(_matchScoreTemplate), FIELD(_gameResultDelay),
        FIELD(_postEffectControl), FIELD(_posteffectDelay), FIELD(_desaturateValue), FIELD(_blurForceValue),
        FIELD(_victoryAudioPlayer, Engine::MayBeMissing), FIELD(_defeatAudioPlayer, Engine::MayBeMissing),
        FIELD(_tutorialAudioPlayer, Engine::MayBeMissing), FIELD(_music, Engine::MayBeMissing))

namespace {

constexpr int postEffectId = 0;

// Spectators know teams by their colours.
std::string NamesOf(TeamId team) {
    std::string names;
    for (const Character* character : BattleManager::Instance()->Characters())
        if (character->Team() == team && character->battleLogic->sync.isActiveAvatar) // a player has several
            names += (names.empty() ? "" : ", ") + character->battleLogic->playerName;
    const UIConfig& look = UIConfig::Instance();
    return UIConfig::GetColorizedString(names, team == TeamId::SWAT   ? look.lightBlueColor
                                               : team == TeamId::GANG ? look.orangeColor
                                                                      : look.whiteColor);
}

} // namespace

void RoundResult::Init() {
    _matchScore = &Engine::Instantiate(*_matchScoreTemplate, _root);
    _matchScore->Hide();
}

// Whoever fell while his line was broken is told so before the screen is there.
void RoundResult::InitFromMatchInfo(const MatchInfo&) {
    _gameResult.reset();
    _isToldByKiller = false;
    ListenToResults();
}

void RoundResult::OnScreenEnable(Character*) {
    _timer = 0;
    _wasShown = _wasDesaturated = _wasDefeatHeard = false;
    ListenToResults();
}

void RoundResult::ListenToResults() {
    Engine::Event<const GameResultMessage&>& results = ClientManager::Instance()->OnGameResultRecieved;
    results.Remove(this, &RoundResult::OnGameResultRecieved);
    results.Add(this, &RoundResult::OnGameResultRecieved);
}

void RoundResult::HideResult() const {
    _matchScore->Hide();
}

void RoundResult::OnScreenDisable() {
    HideResult();
    ClientManager::Instance()->OnGameResultRecieved.Remove(this, &RoundResult::OnGameResultRecieved);
    _gameResult.reset();
    _isToldByKiller = false;
}

void RoundResult::OnGameResultRecieved(const GameResultMessage& message) {
    _isToldByKiller = message.killerData.killer != nullptr;
    _gameResult = {message.winnerTeam, message.position};
    if (!Vexnet::NetworkEnviroment::IsOffline() || message.winnerTeam != TeamId::NONE)
        return;
    // Alone he looks on until the others have fought it out.
    const auto* rules = dynamic_cast<const BattleRoyaleGameLogic*>(BattleManager::Instance()->GameLogic());
    if (rules && rules->PlayersLeft() > 1 && !std::exchange(_wasDefeatHeard, true))
        Utils::AudioClipPlayer::PlayAny(_defeatAudioPlayer);
}

void RoundResult::LateUpdateComponent(Character* target, bool) {
    if (!BattleManager::Instance()->IsGameFinished) {
        if (_wasShown) // the battle has begun anew
            _matchScore->Hide();
        if (std::exchange(_wasDesaturated, false)) {
            _postEffectControl->SetParams(postEffectId, 0, 0, 0);
            _postEffectControl->LateUpdateComponent(target, true);
        }
        _wasShown = false;
        _timer = 0;
        return;
    }
    if (!target)
        return;
    _timer += Engine::Time::DeltaTime();
    // Whoever followed others after his own end reads how it went for himself.
    if (_timer >= _gameResultDelay && !std::exchange(_wasShown, true))
        ShowEnding(LocalSettings::Instance().IsSpectator ? *target : *BattleManager::Instance()->LocalCharacter());
    if (_timer >= _posteffectDelay && !std::exchange(_wasDesaturated, true))
        _postEffectControl->SetParams(postEffectId, _blurForceValue, _desaturateValue, 0);
}

void RoundResult::ShowEnding(const Character& target) {
    constexpr float fade = 0.6f; // seconds
    if (auto* sounds = Utils::AudioManager::Instance(); sounds && _music)
        sounds->Stop({_music}, fade);
    switch (BattleManager::Instance()->GameLogic()->GetEnding()) {
    case AbstractGameLogic::Ending::Together:
        return ShowSimpleEnding();
    case AbstractGameLogic::Ending::Teams:
        return ShowPvpEnding(target.Team());
    case AbstractGameLogic::Ending::Places:
        return ShowFreeForAllEnding(target);
    case AbstractGameLogic::Ending::LastOneLeft:
        return ShowBattleRoyaleEnding(target);
    }
}

void RoundResult::ShowSimpleEnding() {
    if (BattleManager::Instance()->WinnerTeam == TeamId::GANG) {
        _matchScore->ShowVictory(0, 0, false);
        Utils::AudioClipPlayer::PlayAny(_tutorialAudioPlayer);
    } else {
        _matchScore->ShowDefeat(0, 0, false);
        Utils::AudioClipPlayer::PlayAny(_defeatAudioPlayer);
    }
}

void RoundResult::ShowBattleRoyaleEnding(const Character& target) {
    const auto* rules = dynamic_cast<const BattleRoyaleGameLogic*>(BattleManager::Instance()->GameLogic());
    const bool isWinner = _gameResult ? _gameResult->winnerTeam == target.Team()
                                      : rules && rules->PlayersLeft() == 1 && target.Health()->IsCapable();
    if (LocalSettings::Instance().IsSpectator) { // he has no place himself
        const bool hasNobodyWon = BattleManager::Instance()->WinnerTeam == TeamId::ZOMBIE;
        if (hasNobodyWon)
            return ShowSimpleEnding();
        Utils::AudioClipPlayer::PlayAny(_tutorialAudioPlayer);
        return _matchScore->ShowWinners(NamesOf(BattleManager::Instance()->WinnerTeam), 0, 0, false);
    }
    if (!_wasDefeatHeard)
        Utils::AudioClipPlayer::PlayAny(isWinner ? _tutorialAudioPlayer : _defeatAudioPlayer);
    if (!_gameResult || Screen().IsReadingByWhom())
        return;
    // The winner has outlived all others, even if what they had thrown kills him a moment later.
    const bool hasSurvived = _gameResult->position == 1 || !target.Health()->IsDead;
    const std::string cause = hasSurvived || _isToldByKiller
                                  ? std::string()
                                  : DeathCause::Of(target.Health()->LastImpactDealer, &target).name;
    _matchScore->ShowBattleRoyaleResult(isWinner, hasSurvived, _gameResult->position, cause);
}

void RoundResult::ShowFreeForAllEnding(const Character& target) {
    const BattleManager& battle = *BattleManager::Instance();
    const auto* rules = dynamic_cast<const FFAGameLogic*>(battle.GameLogic());
    if (!rules)
        return;
    const TeamId own = target.Team();
    const bool isWatched = LocalSettings::Instance().IsSpectator;
    const auto found = std::ranges::find_if(
        battle.Characters(), [&](const Character* character) { return character->Team() == battle.WinnerTeam; });
    const std::string winner = found == battle.Characters().end() ? std::string() : (*found)->battleLogic->playerName;
    const int score = rules->GetTeamScore(own), best = rules->GetTeamScore(battle.WinnerTeam);
    const bool isWinner = best > 0 && (battle.WinnerTeam == own || isWatched); // who watches has lost nothing
    std::string text = best == 0   ? TextsManager::GetText("gamescreen_free_for_all_nobody")
                       : isWatched ? TextsManager::GetTextFormat("gamescreen_free_for_all_watched", winner, best)
                       : isWinner  ? TextsManager::GetTextFormat("gamescreen_free_for_all_win", score)
                                   : TextsManager::GetTextFormat("gamescreen_free_for_all_lose",
                                                                 std::max(2, rules->GetPlace(own)), score, winner, best);
    if (best > 0 && rules->IsEvenWithOthers(battle.WinnerTeam))
        text += "\n" + TextsManager::GetText("gamescreen_free_for_all_tie");
    Utils::AudioClipPlayer::PlayAny(isWinner ? _victoryAudioPlayer : _defeatAudioPlayer);
    _matchScore->ShowFreeForAllResult(isWinner, std::move(text));
}

void RoundResult::ShowPvpEnding(TeamId playerTeam) {
    const BattleManager& battle = *BattleManager::Instance();
    const AbstractGameLogic& rules = *battle.GameLogic();
    const bool isWatched = LocalSettings::Instance().IsSpectator;
    const TeamId side = isWatched ? battle.WinnerTeam : playerTeam; // whomever he follows
    const int own = rules.GetTeamScore(side);
    const int others = rules.GetTeamScore(side == TeamId::SWAT ? TeamId::GANG : TeamId::SWAT);
    _matchScore->SetOrangeFirst(isWatched && side != TeamId::SWAT);
    if (isWatched)
        _matchScore->ShowWinners(NamesOf(side), own, others, rules.HasScores());
    else if (battle.WinnerTeam == side)
        _matchScore->ShowVictory(own, others, rules.HasScores());
    else
        _matchScore->ShowDefeat(own, others, rules.HasScores());
    Utils::AudioClipPlayer::PlayAny(battle.WinnerTeam == side ? _victoryAudioPlayer : _defeatAudioPlayer);
}

} // namespace Game::UI::GameScreenComponents
