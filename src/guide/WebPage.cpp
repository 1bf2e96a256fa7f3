/*
 * Hands an address to the system to open and, if that fails, shows the address itself in a dialog.
 */
#include "guide/WebPage.h"

#include "engine/device/SystemServices.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"

namespace Game {

void OpenWebPage(const std::string& address) {
    if (!Engine::SystemServices::Current().OpenLink(address))
        Popups().ShowDialogMessage(address);
}

} // namespace Game
