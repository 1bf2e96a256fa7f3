#pragma once

#include "meta/messages/EconomyMessages.h"
#include "shop/products/CurrencyPacks.h"
#include "ui/popups/PopupMessage.h"

namespace Engine {
class UIImage;
}

namespace Game::UI {

class PriceLabel;
class SaleIndicator;

// Two packs of a currency, each for itself or both for less.
class ComboCurrencyPackMessage : public SimplePopupMessage {
    REFLECTED(ComboCurrencyPackMessage)

public:
    struct CurrencyPackItem {
        REFLECTED_RECORD(CurrencyPackItem)

        void SetData(const ComboCurrencyPack::CurrencyPack& pack, Meta::Currency currency) const;

        Engine::UIText* name = nullptr;
        Engine::UIImage* image = nullptr;
        Engine::UIText* value = nullptr;
        Engine::Button* button = nullptr;
        PriceLabel* price = nullptr;
        UI::SaleIndicator* sale = nullptr;
    };

    void OnInit() override;

protected:
    void OnDataSet() override;
    std::string BundleId() const override;

private:
    ComboCurrencyPack& Packs() const;
    void Buy(Meta::ComboCurrencyVariant variant);

    CurrencyPackItem _firstPackItem, _secondPackItem, _bothPacksItem;
};

} // namespace Game::UI
