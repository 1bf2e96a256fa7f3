#pragma once

#include "engine/object/Ref.h"
#include "shop/CurrencyBonusViewData.h"

namespace Engine {
class UIText;
}

namespace Game {
class EventShopData;
class VipShopData;
} // namespace Game

namespace Game::UI {

// "+10" of a currency, on products of the store that bring some.
class ProductBonusView : public CurrencyBonusView {
    REFLECTED(ProductBonusView)

public:
    void Init(const VipRewardsData& config) override;
    void SetData(const Price& price) override;

protected:
    ProductBonusView() = default;

    virtual std::string Sign() const = 0;

private:
    Engine::UIText* _valueLabel = nullptr;

    const VipRewardsData* _config = nullptr;
};

// Of the event's shop that is on.
class NewYearPointsDecorator : public ProductBonusView {
    REFLECTED(NewYearPointsDecorator)

protected:
    std::string Sign() const override;
};

class VipCurrencyBonusView : public ProductBonusView {
    REFLECTED(VipCurrencyBonusView)

protected:
    std::string Sign() const override;
};

// Where a card has the badges of the event's shop and of the VIP shop that are on.
class ShopDecoratorContainer : public Engine::Component {
    REFLECTED(ShopDecoratorContainer)

public:
    void SetData(const Price& price);

private:
    // Another shop has another badge, or none.
    struct Badge {
        void Show(const void* shop, const CurrencyBonusViewData* look, const VipRewardsData* rewards,
                  Engine::Transform& parent, const Price& price);

        const void* activeShop = nullptr;
        Engine::Ref<CurrencyBonusView> view;
    };

    Badge _eventShop, _vipShop;
};

} // namespace Game::UI
