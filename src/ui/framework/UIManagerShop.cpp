/*
 * Opens the shop, the kit opening, the reward previews, the VIP shop, the gacha and the reward
 * square. The common path is to prepare a screen, stop quietly when that gives null, hand the
 * screen its data and pass a State built from it to ChangeScreen. Previews of rewards meet in
 * ActivateRewardsPreviewScreen: the TryToActivate overloads narrow down to one that first refuses
 * lists with nothing useful, while the random kit goes there directly. A kit opening may be put
 * off, so its data travels in a function that can run after the caller has returned.
 */
#include "analytics/AnalyticsManager.h"
#include "config/ids/IdExtensions.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "guide/NavigationNode.h"
#include "session/ClientManager.h"
#include "shop/ItemsList.h"
#include "shop/products/Advertisements.h"
#include "shop/products/Kits.h"
#include "ui/framework/ScreenPlaces.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/GachaScreen.h"
#include "ui/shop/RandomRewardPreviews.h"
#include "ui/shop/RewardGridScreen.h"
#include "ui/shop/ShopScreen.h"
#include "ui/shop/VipShopInfo.h"
#include "ui/shop/VipShopScreen.h"

#include <algorithm>

namespace Game {

// Nothing happens while the manager is busy, when the screen can't be had, or when it has no such
// tab, since IndexOf then gives a negative index.
void UIManager::ActivateShopScreen(UI::ShopTab tab, int dataId, bool skipOffer, int setIndex) {
    if (IsBusy())
        return;
    auto* screen = PrepareIfAvailable<UI::ShopScreen>(_screens->shopScreen);
    const int index = screen ? screen->IndexOf(tab) : -1;
    if (index < 0)
        return;
    using enum UI::ShopTab;
    // Set before the two paths part, so it holds for a change of tab as well as for a fresh
    // opening. A given dataId turns it off: HardCurrency with dataId -1 gives true, with dataId 5
    // false.
    screen->isForMoney = dataId < 0 && (tab == SoftCurrency || tab == HardCurrency || tab == EventCurrency);
    // The shop is already open, so only its tab changes and no new State is made. skipOffer has no
    // effect on this path.
    if (IsAt(_screens->shopScreen)) {
        PopupMessages().CloseAll(false); // they go with a change of the screen, too
        return screen->ChangeTab(index, dataId, setIndex);
    }
    screen->SkipOffer = skipOffer;
    // A setIndex of 0 or more also sets the last argument of State; a negative one means that no
    // set was asked for.
    ChangeScreen(State(screen, index, dataId, setIndex, setIndex >= 0));
}

// The rewards are reported before the screen is prepared, so they are counted even if it can't be
// shown or has to wait for a match to end. The doubler is passed on as a pointer and not copied,
// so it must live until the screen takes its data.
void UIManager::ActivateKitOpeningScreen(const UI::KitOpeningVisual& visual, const std::vector<KitReward>& rewards,
                                         const Engine::Action<>& callback, const RewardDoublerSettings* doubler) {
    Utils::AnalyticsManager::ProcessClaimedRewards(rewards);
    // Rewards that don't say what they are for are those of the place where the player took them.
    const auto* place = NavigationNode::GetUIData<ScreenData>(_currentState.navigationNodeId);
    const bool hasName = place && !place->ScreenNameLocalizationKey().empty();
    // The text is chosen in three steps: the occasion of the visual itself, then the name of the
    // current place if it has one, then the general periodic reward name. place may be null, which
    // hasName covers before the key is read.
    const UI::KitOpeningVisual box =
        visual.For(!visual.occasion.empty() ? visual.occasion
                                            : TextsManager::GetText(hasName ? place->ScreenNameLocalizationKey()
                                                                            : "shop_periodic_reward_name"));
    auto* screen = Prepare<UI::KitOpeningScreen>(_screens->kitOpeningScreen);
    if (!screen)
        return;
    // Capturing by value copies the rewards vector behind the reference, along with box. That is
    // needed because AwaitLook keeps a copy of this function that may run when the caller's
    // arguments are gone.
    const auto open = [=, this](const Engine::Action<>& next, const RewardDoublerSettings* offer) {
        ChangeScreen(State(screen), {.onScreenPreEnable = [=] {
                         screen->SetData(box, rewards, next, offer);
                     }});
    };
    // The later showing gets an empty callback and no doubler, so what the caller wanted to follow
    // the opening is bound to the immediate one below.
    UI::KitOpeningScreen::AwaitLook([open] { open({}, nullptr); });
    if (!ClientManager::Instance()->IsTakenByMatch()) // or the answer has come too late
        open(callback, doubler);
}

// Puts the product's name in as the text of the visual, then leaves the rest to the overload
// above.
void UIManager::ActivateKitOpeningScreen(const ProductPlacement& product, const std::vector<KitReward>& rewards,
                                         const Engine::Action<>& callback, const RewardDoublerSettings* doubler) {
    ActivateKitOpeningScreen(product.KitOpeningData().For(TextsManager::GetText(product.nameLocalizationKey)), rewards,
                             callback, doubler);
}

bool UIManager::IsKitOpeningScreenActive() const {
    return IsAt(_screens->kitOpeningScreen);
}

// The three getters share the base type as their result, so whichever screen a caller picks can go
// to ActivateRewardsPreviewScreen. Check for null first, as that method takes a reference.
UI::KitRewardsPreviewScreen* UIManager::KitRewardsPreviewScreen() {
    return Prepare<UI::KitRewardsPreviewScreen>(_screens->kitRewardsPreviewScreen);
}

UI::KitRewardsPreviewScreen* UIManager::RandomCollectibleWeaponRewardPreviewScreen() {
    return Prepare<UI::RandomCollectibleWeaponRewardPreviewScreen>(
        _screens->randomCollectibleWeaponRewardPreviewScreen);
}

UI::KitRewardsPreviewScreen* UIManager::RandomOutfitPreviewScreen() {
    return Prepare<UI::RandomOutfitPreviewScreen>(_screens->randomOutfitPreviewScreen);
}

// Chances win over nesting: with both flags set the list is shown as it came, and WithNested is
// used only when chances are off.
void UIManager::ActivateRewardsPreviewScreen(UI::KitRewardsPreviewScreen& screen, const UI::KitOpeningVisual& visual,
                                             const std::vector<Item>& rewards, const Engine::Action<>& callback,
                                             bool showNestedItems, bool showChances) {
    // What a list inside the list holds shares the chance of that one.
    screen.SetData(visual, showNestedItems && !showChances ? screen.WithNested(rewards) : rewards, callback,
                   showChances);
    // Has to be read before ChangeScreen, because a change of the screen closes the popups and
    // there would be nothing left to bring back. It is reopened only if no dialog message is up
    // and the manager is busy after the call.
    UI::AbstractPopupMessage* popup = PopupMessages().VisiblePopup();
    ChangeScreen(State(&screen));
    if (popup && !PopupMessages().IsDialogMessageShown() && IsBusy())
        PopupMessages().ReopenAfterPreview(*popup);
}

void UIManager::TryToActivateRewardsPreviewScreen(UI::KitRewardsPreviewScreen& screen,
                                                  const UI::KitOpeningVisual& visual, const std::vector<Item>& rewards,
                                                  const Engine::Action<>& callback, bool showNestedItems,
                                                  bool showChances) {
    // all_of is true for an empty list, so no rewards at all end here too, with the same warning.
    if (std::ranges::all_of(rewards, &Item::IsUseless))
        return Engine::Log::Warning("All of rewards is uselles!");
    ActivateRewardsPreviewScreen(screen, visual, rewards, callback, showNestedItems, showChances);
}

// Without an items list for the kit the preview screen isn't even prepared. Chances are shown only
// if the kit has info button settings that ask for them; without settings they stay off.
void UIManager::TryToActivateRewardsPreviewScreen(const AbstractKit& kit, const Engine::Action<>& callback,
                                                  bool showNestedItems) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(kit.KitItemsListId());
    const ProductPlacement::InfoButton* settings = kit.InfoButtonSettings();
    UI::KitRewardsPreviewScreen* screen = list ? KitRewardsPreviewScreen() : nullptr;
    if (!screen)
        return;
    screen->SetSource(kit.KitItemsListId(), showNestedItems);
    TryToActivateRewardsPreviewScreen(*screen, kit.KitOpeningData(), list->items, callback, showNestedItems,
                                      settings && settings->_showDropChances);
}

void UIManager::TryToActivateRewardsPreviewScreen(const std::vector<Item>& items, const UI::KitOpeningVisual& visual,
                                                  const Engine::Action<>& callback, bool showNestedItems) {
    if (UI::KitRewardsPreviewScreen* screen = KitRewardsPreviewScreen())
        TryToActivateRewardsPreviewScreen(*screen, visual, items, callback, showNestedItems, false);
}

void UIManager::ActivateRandomKitScreen(const ProductPlacement& product, const std::vector<Item>& rewards,
                                        const Engine::Action<>& callback) {
    auto* screen = Prepare<UI::RandomKitScreen>(_screens->randomKitScreen);
    if (!screen)
        return;
    // The cast gives null for any other kind of product, so a source is set for a RandomAdsKit
    // only.
    if (const auto* kit = dynamic_cast<const RandomAdsKit*>(&product))
        screen->SetSource(kit->ItemsListId(), false);
    // Skips the check for useless rewards, so even an empty list opens the screen. Nesting is off
    // and chances are on.
    ActivateRewardsPreviewScreen(*screen, product.KitOpeningData(), rewards, callback, false, true);
}

void UIManager::ActivateVipShopScreen(const VipShopData& shop, int dataId) {
    if (auto* screen = PrepareIfAvailable<UI::VipShopScreen>(_screens->vipShopScreen)) {
        screen->SetData(shop);
        ChangeScreen(State(screen, 0, dataId));
    }
}

void UIManager::ActivateVipShopInfoScreen(const VipShopData& shop) {
    Open<UI::VipShopInfoScreen>(shop);
}

void UIManager::ActivateGachaScreen(const GachaKitData* kit) {
    if (kit)
        Open<UI::GachaScreen>(*kit);
}

void UIManager::ActivateRewardSquareScreen() {
    ActivateIfAvailable(_screens->rewardSquareScreen);
}

void UIManager::ActivateRewardSquareSpecialScreen() {
    ActivateIfAvailable(_screens->rewardSquareSpecialScreen);
}

} // namespace Game
