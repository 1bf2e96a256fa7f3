#include "ui/progress/ZombieModeSubscreen.h"

#include "content/battle/ZombieModeConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/reflect/Reflect.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(ZombieModeSubscreen, AbstractScreen)

void ZombieModeSubscreen::OnBackButtonClicked() {
    if (ZombieModeConfig::IsActive() && !LaunchParams::WithoutMeta())
        UIManager::Instance()->ActivateZombieModeScreen(true);
    else
        UIManager::Instance()->ActivateStartScreen();
}

} // namespace Game::UI
