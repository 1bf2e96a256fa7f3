/*
 * Delays what wants to open by itself until the interface can take it. The two waiting functions
 * run their routines on the UIManager, so the wait doesn't hang on the caller. GoToStartInstead
 * doesn't wait: it acts at once or not at all.
 */
#include "ui/framework/Arrival.h"

#include "guide/OnceInMenu.h"
#include "session/ClientManager.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

namespace {

// The action is taken by value, so the routine keeps its own copy across frames. The screen is
// only compared by address.
Engine::Routine WaitFor(const AbstractScreen& screen, Engine::Action<> open) {
    while (UIManager::Instance()->IsBusy())
        co_await Engine::NextFrame();
    if (UIManager::Instance()->CurrentScreen() == &screen)
        open();
}

// The pages after a match belong to it, the table over the battle doesn't: it goes with whatever lies above it.
Engine::Routine WaitForMenu(Engine::Action<> ask) {
    // The three conditions have to hold at the same moment.
    co_await Engine::Until([] {
        const UIManager& ui = *UIManager::Instance();
        return !ui.IsBusy() && ui.CurrentScreenName() != "GameScreen" && !ClientManager::Instance()->IsTakenByMatch();
    });
    ask();
}

} // namespace

void OnceArrived(const AbstractScreen& screen, const Engine::Action<>& open) {
    UIManager::Instance()->StartRoutine(WaitFor(screen, open));
}

void OnceInMenu(const Engine::Action<>& ask) {
    UIManager::Instance()->StartRoutine(WaitForMenu(ask));
}

void GoToStartInstead() {
    UIManager& manager = *UIManager::Instance();
    // While screens are changing, start stays null and the call does nothing.
    AbstractScreen* start = manager.IsBusy() ? nullptr : manager.GetScreenAndTab(manager.StartScreenNodeId()).first;
    if (!start)
        return;
    manager.ChangeScreen(UIManager::State(start), {.closeAllPopups = false}); // the refusal stays
    ClientManager& session = *ClientManager::Instance();
    if (session.State() == ClientManager::ClientState::WatchingGameResult)
        session.StopWatchingGameResult();
}

} // namespace Game::UI
