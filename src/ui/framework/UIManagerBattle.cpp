/*
 * Leads the player through the screens of a battle: the search, the match information, the fight,
 * its result and the tournament or standings after it. The usual path is to get a screen from its
 * place with Prepare, give it its data and then pass its State to ChangeScreen; when Prepare gives
 * null, the change is left out. Results come in through ProcessMatchDoneEvent or, for training,
 * OnTrainingFinished, and the current screen or the match type decides where they are shown. The
 * history in _prevStates is cleared where the way back mustn't lead to earlier pages.
 */
#include "account/KitReward.h"
#include "battle/BattleManager.h"
#include "battle/MatchResultHelper.h"
#include "characters/visual/GameCamera.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/ui/Canvas.h"
#include "guide/NavigationGraph.h"
#include "meta/ServerConnection.h"
#include "meta/messages/MatchResults.h"
#include "session/ClientManager.h"
#include "social/InboxMessage.h"
#include "ui/battle/GameInfoScreen.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/MatchmakingScreen.h"
#include "ui/battle/results/BattleRoyaleResultScreen.h"
#include "ui/battle/results/FakeGameResultScreen.h"
#include "ui/battle/results/ResultScreen.h"
#include "ui/battle/results/TrainingResult.h"
#include "ui/framework/ScreenPlaces.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/TournamentScreen.h"
#include "ui/progress/ZombieModeResultScreen.h"
#include "ui/progress/ZombieModeScreen.h"

namespace Game {

// The cast isn't checked at run time. It relies on this place holding a GameScreen, which Prepare
// verifies when the screen is activated. Until the screen is made the result is null, so a caller
// must test it or know from IsAt that it exists.
UI::GameScreen* UIManager::MadeGameScreen() const {
    return static_cast<UI::GameScreen*>(_screens->gameScreen.screen);
}

void UIManager::ActivateMatchmakingScreen(const Meta::QueueInfo& queue) {
    auto* screen = Prepare<UI::MatchmakingScreen>(_screens->matchmakingScreen);
    if (!screen)
        return;
    // Done on a repeated call too, so a screen that is already shown gets the new queue without
    // being opened again.
    screen->SetQueueInfo(queue);
    if (!IsAt(_screens->matchmakingScreen) || _isBusy) // he may be on his way out
        ChangeScreen(State(screen));
}

void UIManager::ActivateGameInfoScreen(const MatchInfo& match, bool canSelectPresets, bool isOffline) {
    if (auto* screen = Prepare<UI::GameInfoScreen>(_screens->gameInfoScreen)) {
        screen->Init(match, canSelectPresets, isOffline);
        UpdateServiceMessageState(false); // it would hide what is played
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateGameScreen(const MatchInfo* match, bool immediately) {
    _prevStates.clear();
    auto* screen = Prepare<UI::GameScreen>(_screens->gameScreen);
    if (!screen)
        return;
    screen->Init(match);
    UpdateServiceMessageState(false); // it would hide the fight
    ChangeScreen(State(screen), {.immediately = immediately});
}

void UIManager::ActivateGameResultScreen(const Meta::MatchDoneEvent& match, int tabIndex, bool fromFakeScreen,
                                         bool isReturn) {
    if (auto* screen = Prepare<UI::GameResultScreen>(_screens->gameResultScreen)) {
        screen->Init(match);
        screen->SetFromFakeScreen(fromFakeScreen);
        ChangeScreen(State(screen, tabIndex), {.isReturn = isReturn});
    }
}

void UIManager::OnTrainingFinished(const MatchResultsData& result) {
    // The local result is turned into the event that online matches bring, so that the same result
    // screens serve both. What is neither zombies nor battle royale goes to the ordinary one.
    const Meta::MatchDoneEvent match = TrainingResult::ToMatchDoneEvent(result);
    if (result.MatchType == Meta::MatchType::Zombie)
        ActivateZombieModeResultScreen(match);
    else if (result.MatchType == Meta::MatchType::BattleRoyale)
        ActivateBattleRoyaleResultScreen(match);
    else
        ActivateGameResultScreen(match);
}

void UIManager::ActivateFakeGameResultScreen(const Meta::MatchDoneEvent& match) {
    if (auto* screen = Prepare<UI::FakeGameResultScreen>(_screens->fakeGameResultScreenRatingVersion)) {
        screen->Init(match);
        ChangeScreen(State(screen));
    }
}

void UIManager::ActivateBattleRoyaleResultScreen(const Meta::MatchDoneEvent& match, int tabIndex, bool fromFakeScreen,
                                                 bool isReturn) {
    if (auto* screen = Prepare<UI::BattleRoyaleResultScreen>(_screens->battleRoyaleResultScreen)) {
        screen->Init(match);
        screen->SetFromFakeScreen(fromFakeScreen);
        ChangeScreen(State(screen, tabIndex), {.isReturn = isReturn});
    }
}

// Asks the navigation graph, while IsWithZombieSquad looks at the group, so the two answers can
// differ.
bool UIManager::IsInZombieMode() const {
    return UI::NavigationGraph::IsInZombieMode();
}

void UIManager::ActivateZombieModeScreenAndHideEverything() {
    PopupMessages().CloseAll(false);
    ActivateZombieModeScreen(false);
}

void UIManager::ActivateZombieModeResultScreen(const Meta::MatchDoneEvent& match) {
    ClientManager::CloseLevel(); // the battle is over, and the lobby draws heroes
    // Holds its own copy of the match, because with rewards it is handed to the kit opening as
    // what follows, and the caller's reference may be gone by then.
    const auto showResult = [this, match] {
        InboxMessage::DeleteNotSeenRewardsMessage(match.inboxMessageId); // he has opened them
        if (auto* screen = Prepare<UI::ZombieModeResultScreen>(_screens->zombieModeResultScreen)) {
            screen->SetData(match);
            ChangeScreen(State(screen));
        }
    };
    // Without rewards there is nothing to open and the result comes at once. Otherwise the kits go
    // first, under the name and look of the zombie mission.
    if (match.rewards.empty())
        showResult();
    else
        ActivateKitOpeningScreen(
            ZombieModeConfig::Instance().kitOpeningVisual.For(TextsManager::GetText("mission_zombie_name")),
            KitRewardExtensions::Convert(match.rewards), showResult);
}

void UIManager::ActivateTournamentScreen(const std::string& secret, const Meta::TournamentMatchSeries& series) {
    if (auto* screen = Prepare<UI::TournamentScreen>(_screens->tournamentScreen)) {
        screen->SetData(secret, series);
        ChangeScreen(State(screen));
    }
}

// Gives true when the tournament screen is being opened, and false when the caller has to find
// another way on.
bool UIManager::TryToReturnToTournament(const Meta::MatchDoneEvent& match) {
    const Meta::ServerConnection* meta = Meta::ServerConnection::Current();
    const std::string& code = ClientManager::Instance()->SearchedCode();
    // The order matters: meta is tested for null before it is asked whether it is useless.
    if (match.matchType != Meta::MatchType::Tournament || code.empty() || !meta || meta->IsUseless())
        return false;
    auto* screen = Prepare<UI::TournamentScreen>(_screens->tournamentScreen);
    if (screen) {
        // Just the code is known here, so the series is left empty.
        screen->SetData(code, {});
        _prevStates.clear();
        ChangeScreen(State(screen), {.isReturn = true});
    }
    return screen;
}

void UIManager::OnSessionStateChanged() {
    using enum ClientManager::ClientState;
    const ClientManager& session = *ClientManager::Instance();
    // The dialog of EnterOfflineMatch can't be closed by the player, so it has to be taken away
    // here, whichever state follows.
    if (session.PrevState() == EnteringOfflineMatch) // it has begun, or the player has left before
        HideDialog();
    if (session.State() == PlayingFinishedGame || session.State() == WatchingGameResult)
        PopupMessages().CloseAll(false); // the settings would hide who has won
}

// Who isn't in the battle when its result comes, as after a lost connection, goes on with what follows its table.
void UIManager::ProcessMatchDoneEvent(const Meta::MatchDoneEvent& match) {
    // IsAt proves that the game screen exists, so the pointer needs no test of its own. The battle
    // must still be there as well, or the result is handled as for someone outside it.
    if (IsAt(_screens->gameScreen) && BattleManager::Instance()) {
        MadeGameScreen()->ProcessMatchDoneEvent(match);
        return;
    }
    ClientManager::CloseLevel();
    // Tab 0 and no particular entry (-1). Passing the match also lets the page open where its
    // availability would otherwise be checked.
    ActivateRatingTablesScreen(0, -1, &match);
}

void UIManager::PrepareForBattle() {
    // Does nothing as long as the game screen hasn't been made.
    if (UI::GameScreen* screen = MadeGameScreen())
        screen->PrepareForBattle();
}

void UIManager::UICameraSetActive(bool uiEnabled, bool actionUIEnabled) {
    const UIConfig& config = UIConfig::Instance();
    // The first flag wins: (true, false) and (true, true) draw the full mask, (false, true) the
    // reduced one, and (false, false) gives 0, which draws no layer.
    Engine::Canvas::DrawnLayers() = static_cast<std::uint32_t>(uiEnabled         ? config.FullUIMask()
                                                               : actionUIEnabled ? config.EnableInUIDisablingMode()
                                                                                 : 0);
}

void UIManager::ActivateZombieModeQuestsScreen() {
    ActivateIfAvailable(_screens->zombieModeQuestsScreen);
}

void UIManager::ActivateZombieModeRatingsScreen() {
    ActivateIfAvailable(_screens->zombieModeRatingsScreen);
}

} // namespace Game
