#include "ui/framework/OwnKeys.h"

#include "engine/ui/EventSystem.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game::UI {

bool UseOwnKeys() {
    const UIManager* screens = UIManager::Instance();
    if (screens && screens->PopupMessages().VisiblePopup())
        return false;
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->UseKeys();
    return true;
}

} // namespace Game::UI
