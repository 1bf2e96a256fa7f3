#pragma once

#include "meta/Currency.h"
#include "shop/PurchaseData.h"
#include "shop/products/ProductPlacement.h"

namespace Engine {
class Sprite;
}

namespace Meta {
enum class ComboCurrencyVariant : std::uint8_t;
}

namespace Game {

namespace UI {
class AbstractPopupMessage;
}

struct ComboCurrencyPackPurchaseData : PurchaseData {
    void Buy(const PurchaseOrder& order) const override;
    std::string PurchasableName() const override { return currencyPackName; }

    std::string currencyPackName;
    Meta::ComboCurrencyVariant comboVariant{};
};

// Sells two packs of one currency, each alone or both together.
class ComboCurrencyPack : public ProductPlacement {
    REFLECTED(ComboCurrencyPack)

public:
    using CurrencyPackPurchaseData = ComboCurrencyPackPurchaseData;
    struct CurrencyPack {
        REFLECTED_RECORD(CurrencyPack)

        CurrencyPackPurchaseData GetPurchaseData() const;
        Engine::Json ExportData() const;

        std::string name; // the key of its text; of both together the text
        int currencyValue = 0;
        Engine::Sprite* currencySprite = nullptr;
        Price basePrice;
        Price salePrice;
        int salePercent = 0;
        ProductPlacement* parentProductPlacement = nullptr;
        Meta::ComboCurrencyVariant comboVariant{};
    };

    // Until it is bought.
    bool Enabled() const override;
    const ProductPlacementModifier* GetModifier() const override { return OfferModifier(); }
    CurrencyPack GetCurrencyPack(Meta::ComboCurrencyVariant variant);
    Engine::Json ExportData() const;

    Meta::Currency currencyType{};
    int bothSalePercent = 0;
    Price bothPacksBasePrice;
    Price bothPacksSalePrice;

private:
    CurrencyPack _firstPack;
    CurrencyPack _secondPack;
};

class ComboCurrencyPackModifier : public ProductPlacementModifier {
    REFLECTED(ComboCurrencyPackModifier)
};

class PiggyBankPurchase;

// Fills while the player fights. Once full it can be bought.
class PiggyBankData : public ProductPlacement {
    REFLECTED(PiggyBankData)

public:
    static constexpr int mostSavings = 65'535; // that the server can tell

    bool Enabled() const override { return ProductPlacement::Enabled() && ShouldShow(); }
    const ProductPlacementModifier* GetModifier() const override { return OfferModifier(); }
    bool ShouldShow() const;
    PiggyBankPurchase GetPurchaseData() const;
    void Buy(const PurchaseOrder& order) const;

    int Capacity() const { return _capacity; }
    Data::KitItemsListId KitItemsListId() const { return _kitItemsListId; }
    float CurrencyMultiplier() const { return _currencyMultiplier; }
    UI::AbstractPopupMessage* PopupMessage() const { return _popupMessage; }
    const Price& BasePrice() const { return _basePrice; }
    const Price& SalePrice() const { return _salePrice; }
    Engine::Json ExportData() const;

private:
    int _capacity = 0;
    Data::KitItemsListId _kitItemsListId;
    float _currencyMultiplier = 0; // for each soft currency that a match brings
    int _cooldown = 0;             // for the server alone
    int _minRating = 0;            // for the server alone
    UI::AbstractPopupMessage* _popupMessage = nullptr;
    Price _basePrice;
    Price _salePrice;
};

// Its name tells what is inside.
class PiggyBankPurchase : public ProductPurchase<PiggyBankData> {
public:
    std::string PurchasableName() const override;
};

} // namespace Game
