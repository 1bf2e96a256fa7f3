#include "ui/shop/CurrencyBonus.h"

#include "content/Price.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/UIConfig.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "shop/EventShopData.h"
#include "shop/VipRewardsData.h"
#include "shop/VipShopData.h"

namespace Game::UI {

REFLECT(ProductBonusView, CurrencyBonusView, FIELD(_valueLabel))
REFLECT(NewYearPointsDecorator, ProductBonusView)
REFLECT(VipCurrencyBonusView, ProductBonusView)
REFLECT(ShopDecoratorContainer, Engine::Component)

void ProductBonusView::Init(const VipRewardsData& config) {
    _config = &config;
    GetSceneObject().SetActive(false);
}

void ProductBonusView::SetData(const Price& price) {
    const auto value = price.type == Meta::Currency::Real && price.IsValid()
                           ? _config->GetRewardValueForProduct(price.ProductId())
                           : std::nullopt;
    GetSceneObject().SetActive(value.has_value());
    if (value)
        _valueLabel->SetText(Engine::Format("+{0} {1}", *value, Sign()));
}

std::string NewYearPointsDecorator::Sign() const {
    const CurrencyVisualsData* look = EventShopData::CurrentInstance().CustomCurrencyVisuals();
    return look ? UIConfig::GetColorizedString(look->CurrencySign(), look->CurrencyColor())
                : UIConfig::GetColorizedString(UIConfig::Instance()->EventCurrencySign(),
                                               UIConfig::Instance()->EventCurrencyColor());
}

std::string VipCurrencyBonusView::Sign() const {
    return UIConfig::GetColorizedString(UIConfig::Instance()->VipShopCurrencySign(), Engine::Color::White());
}

void ShopDecoratorContainer::Badge::Show(const void* shop, const CurrencyBonusViewData* look,
                                         const VipRewardsData* rewards, Engine::Transform& parent, const Price& price) {
    if (std::exchange(activeShop, shop) != shop && view) {
        Engine::Destroy(&view->GetSceneObject());
        view = nullptr;
    }
    if (!view && shop && look && look->_shopCardDecoratorTemplate && rewards) {
        view = &Engine::Instantiate(*look->_shopCardDecoratorTemplate, &parent);
        view->Init(*rewards);
    }
    if (view)
        view->SetData(price);
}

void ShopDecoratorContainer::SetData(const Price& price) {
    const EventShopData& event = EventShopData::CurrentInstance();
    const EventShopDataConfig* season = event.IsValid() ? event.ShopConfig() : nullptr;
    _eventShop.Show(season, season ? season->CurrencyBonusViewData() : nullptr,
                    season ? season->EventCurrencyRewards().Rewards() : nullptr, GetTransform(), price);
    const VipShopData& vip = VipShopData::CurrentInstance();
    _vipShop.Show(vip.IsValid() ? &vip : nullptr, vip.CurrencyBonusViewData(), vip.VipRewardsData(), GetTransform(),
                  price);
}

} // namespace Game::UI
