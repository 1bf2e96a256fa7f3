#include "ui/framework/Arrival.h"

#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

namespace {

Engine::Routine WaitFor(const AbstractScreen& screen, Engine::Action<> open) {
    while (UIManager::Instance()->IsBusy())
        co_await Engine::NextFrame();
    if (UIManager::Instance()->CurrentScreen() == &screen)
        open();
}

} // namespace

void OnceArrived(const AbstractScreen& screen, const Engine::Action<>& open) {
    UIManager::Instance()->StartRoutine(WaitFor(screen, open));
}

} // namespace Game::UI
