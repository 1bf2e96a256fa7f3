#include "ui/progress/ZombieModeSubscreen.h"

#include "content/battle/ZombieModeConfig.h"
#include "engine/reflect/Reflect.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(ZombieModeSubscreen, AbstractScreen)

void ZombieModeSubscreen::OnBackButtonClicked() {
    if (ZombieModeConfig::IsActive())
        UIManager::Instance()->ActivateZombieModeScreen(true);
    else
        UIManager::Instance()->ActivateStartScreen();
}

} // namespace Game::UI
