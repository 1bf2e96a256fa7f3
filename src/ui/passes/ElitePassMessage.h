#pragma once

#include "engine/assets/AssetReference.h"
#include "shop/PurchaseHelper.h"
#include "ui/popups/PopupMessage.h"

namespace Engine {
class Button;
class RectTransform;
class UIText;
} // namespace Engine

namespace Game {
class ExtraPriceProductPlacement;
}

namespace Game::UI {

class AsynchronousImage;
class PriceLabel;
class SaleIndicator;
class ShopDecoratorContainer;

// Sells the elite half of a pass: alone, or for more with something on top.
class ElitePassMessage : public SimplePopupMessage {
    REFLECTED(ElitePassMessage)

public:
    struct BuyGroup {
        REFLECTED_RECORD(BuyGroup)

        void Draw(const std::string& title, const Price& oldPrice, const Price& price,
                  const Engine::AssetReference& picture) const;

        Engine::RectTransform* _root = nullptr;
        Engine::UIText* _titleLabel = nullptr;
        Engine::Button* _buyButton = nullptr;
        PriceLabel* _priceLabel = nullptr;
        SaleIndicator* _profitLabel = nullptr;
        AsynchronousImage* _image = nullptr;
        ShopDecoratorContainer* _decoratorContainer = nullptr;
    };

    // What comes on top, as a text. While there is none, only the pass alone is sold.
    using Bonus = Engine::Function<std::string()>;

    // The name is that of the pass, for analytics.
    template <class ElitePass>
    static void Offer(ElitePass& product, std::string bundleId, const Bonus& bonus) {
        Open(product, std::move(bundleId), bonus,
             [&product, bonus, end = product.EndTimestamp()](bool isExtra, const Engine::Action<>& done) {
                 product.UseExtraPrice = isExtra;
                 auto purchase = product.GetPurchaseData();
                 purchase.bonus = isExtra ? bonus : Bonus();
                 product.UseExtraPrice = false; // offers sell it for its price
                 purchase.endTimestamp = end;   // it was this run's pass that he looked at
                 PurchaseHelper::TryToBuy(std::make_shared<decltype(purchase)>(purchase), {.success = done});
             });
    }

    void OnInit() override;
    bool IsOver() const override;

protected:
    std::string BundleId() const override { return _bundleId; }

private:
    using Buy = Engine::Function<void(bool isExtra, const Engine::Action<>& done)>;

    static void Open(const ExtraPriceProductPlacement& product, std::string bundleId, const Bonus& bonus,
                     const Buy& buy);
    void ShowPrices();

    BuyGroup _defaultBuyGroup, _extraBuyGroup;

    std::string _bundleId; // the product's, for who has pressed a price
    Buy _buy;
    const ExtraPriceProductPlacement* _product = nullptr;
    Bonus _bonus;
    int _endTimestamp = 0;
};

} // namespace Game::UI
