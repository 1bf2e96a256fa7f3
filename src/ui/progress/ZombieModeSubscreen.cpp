#include "ui/progress/ZombieModeSubscreen.h"

#include "content/battle/ZombieModeConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/reflect/Reflect.h"
#include "ui/framework/UIManager.h"
#include "ui/progress/ZombieModeScreen.h"

namespace Game::UI {

REFLECT(ZombieModeSubscreen, AbstractScreen)

// A result may come when he is in another squad already, which the lobby would take him out of.
void ZombieModeSubscreen::OnBackButtonClicked() {
    if (ZombieModeConfig::IsActive() && !LaunchParams::WithoutMeta() &&
        (UIManager::Instance()->IsInZombieMode() || !ZombieModeScreen::IsSquadForOtherMatches()))
        UIManager::Instance()->ActivateZombieModeScreen(true);
    else
        UIManager::Instance()->ActivateStartScreen();
}

} // namespace Game::UI
