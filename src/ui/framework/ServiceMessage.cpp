#include "ui/framework/ServiceMessage.h"

#include "core/startup/MaintenanceManager.h"

namespace Game::UI {

void ServiceMessage::UpdateState(bool maximize) {
    const MaintenanceManager* manager = MaintenanceManager::Instance();
    if (!manager || !manager->HasMaintenance())
        _state = State::Hided;
    else
        _state = maximize ? State::Maximized : State::Minimized;
}

} // namespace Game::UI
