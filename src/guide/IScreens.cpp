/*
 * Guards actions that need a usable meta connection: either the action goes ahead or the player
 * gets the connect message. It also gives short access to the popups of the current interface.
 */
#include "guide/IScreens.h"

#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "guide/IPopups.h"
#include "meta/ServerConnection.h"

namespace Game {

IPopups& Popups() {
    // Current() may be null, so call this only where an interface exists.
    return IScreens::Current()->Popups();
}

void IScreens::ProcessAfterConnectionCheck(const Engine::Action<>& successCallback,
                                           const Engine::Action<>& testModeSuccessCallback, bool checkByUseless) {
    if (!LaunchParams::WithoutMeta()) {
        const Meta::ServerConnection* connection = Meta::ServerConnection::Instance();
        // Having no connection at all fails the check, whichever test checkByUseless picks.
        if (!connection || (checkByUseless ? connection->IsUseless() : !connection->IsAuthed())) {
            Current()->Popups().ShowConnectToChangeAccountMessage();
            return;
        }
    } else if (testModeSuccessCallback && LocalSettings::Instance().TestMode()) {
        // Reached only without a meta server; when no test action is given, the test mode runs
        // successCallback as well.
        testModeSuccessCallback();
        return;
    }
    successCallback();
}

bool IScreens::TryToShowConnectionWarning() {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    if (connection && connection->IsAuthed())
        return false;
    Popups().ShowConnectToChangeAccountMessage();
    return true;
}

} // namespace Game
