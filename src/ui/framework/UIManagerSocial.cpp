#include "ui/clan/ClanScreen.h"
#include "ui/clan/ClanShopScreen.h"
#include "ui/framework/UIManager.h"

namespace Game {

void UIManager::ActivateOtherClan(const Meta::ClanInfo& clan, bool byRespond) {
    auto* screen = PrepareIfAvailable<UI::ClanScreen>(_clanScreen);
    if (!screen)
        return;
    const auto [tab, index] = screen->GetTab<UI::ClanScreenOtherClanTab>();
    tab->SetData({.clanInfo = clan, .byRespond = byRespond, .isFromList = IsAt(_clanScreen)});
    ChangeScreen(State(screen, index));
}

void UIManager::ActivateClanShopScreen(int dataId, bool isReturn) {
    if (auto* screen = PrepareIfAvailable<UI::ClanShopScreen>(_clanShopScreen))
        ChangeScreen(State(screen, screen->DefaultTabIndex(), dataId), {.isReturn = isReturn});
}

} // namespace Game
