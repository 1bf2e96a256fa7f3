/*
 * Remembers the number of the finished match that is being hurried through, so haste ends by
 * itself once another match finishes or the session leaves the state of watching results.
 */
#include "ui/battle/results/Haste.h"

#include "engine/world/World.h"
#include "session/ClientManager.h"

namespace Game::UI {

namespace {

const Engine::WorldLocal<int> hurriedMatch; // counted from 1

} // namespace

bool Haste::IsOn() {
    const ClientManager& session = *ClientManager::Instance();
    return session.State() == ClientManager::ClientState::WatchingGameResult &&
           *hurriedMatch == session.FinishedMatchesCount;
}

void Haste::Begin() {
    *hurriedMatch = ClientManager::Instance()->FinishedMatchesCount;
}

void Haste::End() {
    *hurriedMatch = 0;
}

} // namespace Game::UI
