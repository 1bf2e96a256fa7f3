#include "ui/banners/LuckyKitBanner.h"

#include "account/Account.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "shop/products/Advertisements.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(LuckyKitBanner, AbstractBanner, FIELD(_timerGroup), FIELD(_timerLabel), FIELD(_claimLabel), FIELD(_glowFX))

namespace {

const RandomAdsKit* LuckyKit() {
    const RandomAdsKit* kit = ProductPlacementCollection::Instance().GetRandomAdsKit();
    return kit && kit->Enabled() ? kit : nullptr;
}

bool IsFull(const RandomAdsKit& kit) {
    return Account::Instance().RandomAdsKitCounter() >= kit.AdsCount();
}

} // namespace

BannerPriority LuckyKitBanner::GetPriority() const {
    const RandomAdsKit* kit = LuckyKit();
    return !kit ? BannerPriority::Inactive : IsFull(*kit) ? AlertedPriority() : AbstractBanner::GetPriority();
}

void LuckyKitBanner::OnParentUpdate() {
    const RandomAdsKit* kit = LuckyKit();
    if (!kit)
        return;
    const bool isFull = IsFull(*kit), isReady = isFull || kit->TimeLeft() == 0;
    _glowFX->SetActive(isFull);
    _timerGroup->SetActive(!isReady);
    _timerLabel->SetText(Utils::TimeFormatter::Format(kit->TimeLeft()));
    _claimLabel->SetEnabled(isReady);
    _claimLabel->SetText(TextsManager::GetText(isFull ? "periodic_reward_claim" : "kit_random_ads_case_description_3"));
    _claimLabel->SetColor(isFull ? UIConfig::Instance().greenColor : UIConfig::Instance().whiteColor);
}

void LuckyKitBanner::OnClick() {
    if (const RandomAdsKit* kit = LuckyKit())
        UIManager::Instance()->ActivateShopScreen(kit->TabId(), kit->id, true);
}

} // namespace Game::UI
