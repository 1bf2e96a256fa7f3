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

// On quests that bring the event's currency.
class QuestCurrencyBonusView : public CurrencyBonusView {
    REFLECTED(QuestCurrencyBonusView)

public:
    void Init(const VipRewardsData&) override {}
    void SetData(const Price& price) override;
};

// Where something for sale, or a quest, has the badges of the event's shop and of the VIP shop that are on.
class ShopDecoratorContainer : public Engine::Component {
    REFLECTED(ShopDecoratorContainer)

public:
    // Each may have badges of its own look.
    enum class Place : std::int32_t { ShopCard, Offer, StarterKit, ElitePass, RewardPass, Banner, Button, Quest };

    // What it costs, or what the quest brings.
    void SetData(const Price& price);

private:
    // Another shop has another badge, or none.
    struct Badge {
        void Show(const void* shop, CurrencyBonusView* look, const VipRewardsData* rewards, Engine::Transform& parent,
                  const Price& price);

        const void* activeShop = nullptr;
        Engine::Ref<CurrencyBonusView> view;
    };

    CurrencyBonusView* LookOf(const CurrencyBonusViewData* looks) const;

    Place _place = Place::ShopCard;

    Badge _eventShop, _vipShop;
};

} // namespace Game::UI
