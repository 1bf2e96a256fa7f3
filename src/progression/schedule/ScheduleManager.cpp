/*
 * Keeps a queue of entry managers ordered by the time at which each one's answer can change next,
 * and updates those that are due. An update raises the events itself and returns that time, under
 * which the manager goes back into the queue. A changed configuration empties the queue and
 * updates the managers anew.
 */
#include "progression/schedule/ScheduleManager.h"

#include "engine/reflect/Reflect.h"
#include "meta/ServerTime.h"
#include "session/ClientManager.h"

namespace Game::Managers {

REFLECT(ScheduleManager, Engine::Component)

void ScheduleManager::OnEnable() {
    ScheduleConfig::Instance().OnChanged.Add(this, &ScheduleManager::ResetManagers);
}

void ScheduleManager::OnDisable() {
    ScheduleConfig::Instance().OnChanged.Remove(this, &ScheduleManager::ResetManagers);
}

// Nothing changes in the middle of a match.
void ScheduleManager::Update() {
    if (ClientManager::Instance()->IsIdle())
        UpdateManagersQueue();
}

void ScheduleManager::UpdateAndEnqueueManager(AbstractEntryManager& manager) {
    const std::int32_t next = manager.Update();
    // At least one second ahead, since UpdateManagersQueue loops while the front is due: a manager
    // that gave 100 at time 100 would be taken again at once.
    _managersQueue.emplace(std::max(next, Meta::ServerTime::UtcNowTimestamp() + 1), &manager);
}

void ScheduleManager::UpdateManagersQueue() {
    const std::int32_t now = Meta::ServerTime::UtcNowTimestamp();
    while (!_managersQueue.empty() && _managersQueue.begin()->first <= now) {
        AbstractEntryManager& manager = *_managersQueue.begin()->second;
        _managersQueue.erase(_managersQueue.begin());
        UpdateAndEnqueueManager(manager);
    }
}

void ScheduleManager::ResetManagers() {
    _managersQueue.clear();
    // A listener may ask for further kinds.
    std::vector<AbstractEntryManager*> all;
    for (const auto& [key, manager] : _managers)
        all.push_back(manager.get());
    for (AbstractEntryManager* manager : all)
        UpdateAndEnqueueManager(*manager);
}

} // namespace Game::Managers
