#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"

namespace Game {

void UIManager::ActivateOtherClan(const Meta::ClanInfo&, bool) {
    Activate(_clanScreen);
}

void UIManager::ActivateClanShopScreen(int dataId, bool isReturn) {
    Activate(_clanShopScreen, 0, dataId, isReturn);
}

} // namespace Game
