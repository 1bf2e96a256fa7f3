/*
 * Opens the clan, clan shop, profile, friends and inbox screens. Most methods pass their tab and
 * data straight to ActivateIfAvailable. Another clan's page needs more: its tab is filled from
 * where the player is now, and only then does the screen change.
 */
#include "ui/clan/ClanScreen.h"
#include "ui/clan/ClanShopScreen.h"
#include "ui/framework/ScreenPlaces.h"
#include "ui/framework/UIManager.h"

namespace Game {

void UIManager::ActivateOtherClan(const Meta::ClanInfo& clan, bool byRespond) {
    auto* screen = PrepareIfAvailable<UI::ClanScreen>(_screens->clanScreen);
    if (!screen)
        return;
    // The index is looked up by the type of the tab, so the order of tabs can change without
    // touching this.
    const auto [tab, index] = screen->GetTab<UI::ClanScreenOtherClanTab>();
    const bool isFromAnother = _currentState.tabIndex == index; // and back to where he came from to that one
    // Worked out before SetData replaces the old value and before ChangeScreen moves the current
    // state. Say this tab has index 4: coming from tab 2 of the clan screen gives true, going on
    // from 4 to a further clan keeps what the tab had, and coming from another screen gives false,
    // whatever its tab index.
    tab->SetData({.clanInfo = clan,
                  .byRespond = byRespond,
                  .isFromList = IsAt(_screens->clanScreen) && (!isFromAnother || tab->IsFromList())});
    ChangeScreen(State(screen, index));
}

void UIManager::ActivateClanShopScreen(int dataId, bool isReturn) {
    if (auto* screen = PrepareIfAvailable<UI::ClanShopScreen>(_screens->clanShopScreen))
        ChangeScreen(State(screen, screen->DefaultTabIndex(), dataId), {.isReturn = isReturn});
}

void UIManager::ActivateProfileScreen(int tabIndex) {
    ActivateIfAvailable(_screens->profileScreenRatingVersion, tabIndex);
}

void UIManager::ActivateFriendsScreen(int tabIndex, int dataId) {
    ActivateIfAvailable(_screens->friendsScreen, tabIndex, dataId);
}

void UIManager::ActivateInboxMessagesScreen() {
    ActivateIfAvailable(_screens->inboxMessagesScreen);
}

void UIManager::ActivateClanScreen(int tabIndex, int dataId, bool isReturn) {
    ActivateIfAvailable(_screens->clanScreen, tabIndex, dataId, isReturn);
}

void UIManager::ActivateEmptyClanScreen(int tabIndex, int dataId, bool isReturn) {
    ActivateIfAvailable(_screens->emptyClanScreen, tabIndex, dataId, isReturn);
}

// Goes through Activate, where the other methods here use the IfAvailable helpers.
void UIManager::ActivateClanSettingsScreen(int tabIndex, int dataId) {
    Activate(_screens->clanSettingsScreen, tabIndex, dataId);
}

} // namespace Game
