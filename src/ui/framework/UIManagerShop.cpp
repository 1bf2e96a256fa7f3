#include "shop/ItemsList.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"

namespace Game {

void UIManager::ActivateShopScreen(UI::ShopTab tab, int dataId, bool skipOffer) {
    ActivateShopScreenInternal(static_cast<int>(tab), dataId, skipOffer);
}

void UIManager::ActivateShopScreenInternal(int tabIndex, int dataId, bool) {
    if (!IsBusy())
        ActivateIfAvailable(_shopScreen, tabIndex, dataId);
}

void UIManager::ActivateKitOpeningScreen(const UI::KitOpeningVisual&, const std::vector<KitReward>&,
                                         const Engine::Action<>&, const RewardDoublerSettings*) {
    Activate(_kitOpeningScreen);
}

void UIManager::ActivateKitOpeningScreen(const ProductPlacement&, const std::vector<KitReward>&,
                                         const Engine::Action<>&, const RewardDoublerSettings*) {
    Activate(_kitOpeningScreen);
}

bool UIManager::IsKitOpeningScreenActive() const {
    return IsAt(_kitOpeningScreen);
}

void UIManager::TryToActivateRewardsPreviewScreen(const AbstractKit&, const Engine::Action<>&, bool) {
    Activate(_kitRewardsPreviewScreen);
}

void UIManager::TryToActivateRewardsPreviewScreen(const std::vector<Item>&, const UI::KitOpeningVisual&,
                                                  const Engine::Action<>&, bool) {
    Activate(_kitRewardsPreviewScreen);
}

void UIManager::ActivateRandomKitScreen(const ProductPlacement&, const std::vector<Item>&, const Engine::Action<>&) {
    Activate(_randomKitScreen);
}

void UIManager::ActivateVipShopScreen(const VipShopData&, int dataId, bool) {
    ActivateIfAvailable(_vipShopScreen, 0, dataId);
}

void UIManager::ActivateVipShopInfoScreen(const VipShopData&) {
    Activate(_vipShopInfoScreen);
}

void UIManager::ActivateGachaScreen(const GachaKitData* kit) {
    if (kit)
        ActivateIfAvailable(_gachaScreen);
}

} // namespace Game
