#include "ui/shop/CurrencyBonus.h"

#include "content/Price.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/UIConfig.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "shop/VipRewardsData.h"
#include "shop/VipShopData.h"
#include "shop/products/EventShopData.h"

namespace Game::UI {

REFLECT(ProductBonusView, CurrencyBonusView, FIELD(_valueLabel))
REFLECT(NewYearPointsDecorator, ProductBonusView)
REFLECT(VipCurrencyBonusView, ProductBonusView)
REFLECT(QuestCurrencyBonusView, CurrencyBonusView)
REFLECT(ShopDecoratorContainer, Engine::Component, FIELD(_place))

void ProductBonusView::Init(const VipRewardsData& config) {
    _config = &config;
    SetObjectActive(false);
}

void ProductBonusView::SetData(const Price& price) {
    const auto value = price.type == Meta::Currency::Real && price.IsValid()
                           ? _config->GetRewardValueForProduct(price.ProductId())
                           : std::nullopt;
    SetObjectActive(value.has_value());
    if (value)
        _valueLabel->SetText(Engine::Format("+{0} {1}", *value, Sign()));
}

std::string NewYearPointsDecorator::Sign() const {
    const CurrencyVisualsData* look = EventShopData::CurrentInstance().CustomCurrencyVisuals();
    return look ? UIConfig::GetColorizedString(look->CurrencySign(), look->CurrencyColor())
                : UIConfig::GetColorizedString(UIConfig::Instance().EventCurrencySign(),
                                               UIConfig::Instance().EventCurrencyColor());
}

std::string VipCurrencyBonusView::Sign() const {
    return UIConfig::GetColorizedString(UIConfig::Instance().VipShopCurrencySign(), Engine::Color::White());
}

void QuestCurrencyBonusView::SetData(const Price& price) {
    SetObjectActive(price.type == Meta::Currency::Event);
}

void ShopDecoratorContainer::Badge::Show(const void* shop, CurrencyBonusView* look, const VipRewardsData* rewards,
                                         Engine::Transform& parent, const Price& price) {
    if (std::exchange(activeShop, shop) != shop && view) {
        Engine::Destroy(&view->GetSceneObject());
        view = nullptr;
    }
    if (!view && shop && look && rewards) {
        view = &Engine::Instantiate(*look, &parent);
        view->Init(*rewards);
    }
    if (view)
        view->SetData(price);
}

CurrencyBonusView* ShopDecoratorContainer::LookOf(const CurrencyBonusViewData* looks) const {
    using Looks = CurrencyBonusViewData;
    constexpr CurrencyBonusView* Looks::* byPlace[] = {
        &Looks::_shopCardDecoratorTemplate, &Looks::_offerDecoratorTemplate,
        &Looks::_starterKitOfferDecorator,  &Looks::_elitePassOfferDecorator,
        &Looks::_rewardPassOfferDecorator,  &Looks::_bannerDecoratorContainer,
        &Looks::_buttonDecorator,           &Looks::_questDecorator};
    return looks ? looks->*byPlace[static_cast<std::size_t>(_place)] : nullptr;
}

void ShopDecoratorContainer::SetData(const Price& price) {
    const EventShopData& event = EventShopData::CurrentInstance();
    const EventShopDataConfig* season = event.IsValid() ? event.ShopConfig() : nullptr;
    _eventShop.Show(season, LookOf(season ? season->CurrencyBonusViewData() : nullptr),
                    season ? season->EventCurrencyRewards().Rewards() : nullptr, GetTransform(), price);
    const VipShopData& vip = VipShopData::CurrentInstance();
    _vipShop.Show(vip.IsValid() ? &vip : nullptr, LookOf(vip.CurrencyBonusViewData()), vip.VipRewardsData(),
                  GetTransform(), price);
}

} // namespace Game::UI
