#include "ui/framework/OwnKeys.h"

#include "engine/ui/EventSystem.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game::UI {

void UseOwnKeys() {
    const UIManager* screens = UIManager::Instance();
    Engine::EventSystem* events = Engine::EventSystem::Current();
    if (events && !(screens && screens->PopupMessages().VisiblePopup()))
        events->UseKeys();
}

} // namespace Game::UI
