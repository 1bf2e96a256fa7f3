#include "ui/framework/OwnKeys.h"

#include "engine/ui/EventSystem.h"
#include "session/ClientManager.h"
#include "social/NotificationManager.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game::UI {

bool UseOwnKeys() {
    const UIManager* screens = UIManager::Instance();
    const bool isCovered = screens && screens->PopupMessages().VisiblePopup();
    if (isCovered && screens->PopupMessages().IsAnyPopupVisible())
        return false;
    // In a match it only opens for who asks for it, and a gamepad has no other way to answer.
    if (NotificationManager::IsMessageOpen() &&
        ClientManager::Instance()->State() == ClientManager::ClientState::Playing)
        return false;
    // Also while the last popup closes, or something here would be selected in its place.
    if (Engine::EventSystem* events = Engine::EventSystem::Current())
        events->UseKeys();
    return !isCovered;
}

} // namespace Game::UI
