#include "ui/banners/GoldShopBanner.h"

#include "account/Account.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(GoldShopBanner, AbstractBanner, FIELD(_goldVipShopVisualData), FIELD(_progressGroup), FIELD(_progressImage),
        FIELD(_currencyProgressLabel), FIELD(_timerLabel), FIELD(_claimGroup), FIELD(_errorResponseTexts))

namespace {

double Spent() {
    return static_cast<double>(
        Account::Instance().GetVipShop(VipShopData::CurrentInstance().VipShopId()).spendingCurrency);
}

bool IsReadyToClaim() {
    return VipShopData::CurrentInstance().HasCurrencyToClaim();
}

} // namespace

bool GoldShopBanner::ShouldShow() const {
    const VipShopData& shop = VipShopData::CurrentInstance();
    return shop.IsValid() && shop.VisualData() == _goldVipShopVisualData;
}

BannerPriority GoldShopBanner::GetPriority() const {
    return !ShouldShow()      ? BannerPriority::Inactive
           : IsReadyToClaim() ? AlertedPriority()
                              : AbstractBanner::GetPriority();
}

void GoldShopBanner::OnTurn(bool isShown) {
    if (isShown)
        UpdateView();
}

void GoldShopBanner::OnDataChanged() {
    UpdateView();
}

void GoldShopBanner::OnParentUpdate() {
    const int left = Meta::ServerTime::GetRemainingSeconds(VipShopData::CurrentInstance().GetCurrentEndTimestamp());
    _timerLabel->SetText(
        TextsManager::GetTextFormat("competition_event_banner_timer_3", Utils::TimeFormatter::Format(left)));
}

void GoldShopBanner::UpdateView() {
    if (!ShouldShow())
        return;
    const double needed = VipShopData::CurrentInstance().SpendingCurrencyToVipConversion().Value();
    _progressGroup->SetActive(!IsReadyToClaim());
    _claimGroup->SetActive(IsReadyToClaim());
    _currencyProgressLabel->SetText(
        Engine::Format("{0} / {1}", static_cast<std::int64_t>(Spent()), static_cast<std::int64_t>(needed)));
    _progressImage->SetFillAmount(needed > 0 ? static_cast<float>(Spent() / needed) : 0);
}

void GoldShopBanner::OnClick() {
    const VipShopData& shop = VipShopData::CurrentInstance();
    if (ShouldShow() && IsReadyToClaim())
        shop.ClaimVipCurrencyReward(_errorResponseTexts);
    else if (ShouldShow())
        UIManager::Instance()->ActivateVipShopScreen(shop, shop.VipShopTree().GetDefaultNodeId());
}

} // namespace Game::UI
