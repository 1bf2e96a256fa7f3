#pragma once

#include "shop/VipCurrencyRefusals.h"
#include "shop/VipShopData.h"
#include "ui/banners/BannerRotation.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

// How far the player is on the way to more of the VIP shop's currency, which he claims here.
class GoldShopBanner : public AbstractBanner {
    REFLECTED(GoldShopBanner)

public:
    BannerPriority GetPriority() const override;

protected:
    void OnTurn(bool isShown) override;
    void OnParentUpdate() override;
    void OnDataChanged() override;
    void OnClick() override;

private:
    bool ShouldShow() const;
    void UpdateView();

    VipShopVisualData* _goldVipShopVisualData = nullptr; // of the shops that have this banner
    Engine::SceneObject* _progressGroup = nullptr;
    Engine::UIImage* _progressImage = nullptr;
    Engine::UIText* _currencyProgressLabel = nullptr;
    Engine::UIText* _timerLabel = nullptr;
    Engine::SceneObject* _claimGroup = nullptr;
    std::vector<VipShopData::ErrorResponseText> _errorResponseTexts;
};

} // namespace Game::UI
