#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/scene/Component.h"

namespace Game {

class Price;
class VipRewardsData;

namespace UI {

// A badge that tells how much of an event's currency comes with a purchase.
class CurrencyBonusView : public Engine::Component {
    REFLECTED(CurrencyBonusView)

public:
    virtual void Init(const VipRewardsData& config) = 0;
    // Of what it stands on.
    virtual void SetData(const Price& price) = 0;

protected:
    CurrencyBonusView() = default;
};

// The templates of these badges, by the place where they are shown.
class CurrencyBonusViewData : public Engine::ConfigAsset {
    REFLECTED(CurrencyBonusViewData)

public:
    CurrencyBonusView* _shopCardDecoratorTemplate = nullptr;
    CurrencyBonusView* _offerDecoratorTemplate = nullptr;
    CurrencyBonusView* _starterKitOfferDecorator = nullptr;
    CurrencyBonusView* _elitePassOfferDecorator = nullptr;
    CurrencyBonusView* _rewardPassOfferDecorator = nullptr;
    CurrencyBonusView* _bannerDecoratorContainer = nullptr;
    CurrencyBonusView* _questDecorator = nullptr;
    CurrencyBonusView* _buttonDecorator = nullptr;
};

} // namespace UI
} // namespace Game
