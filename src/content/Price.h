#pragma once

#include "config/ids/Ids.h"
#include "engine/json/Json.h"
#include "meta/Currency.h"
#include "meta/ItemRarity.h"

#include <string>

namespace Game {

// What a shop writes on something that may be cheaper for a time.
struct SaleInfo {
    bool isFree = false;
    std::string actualPrice;
    bool showOldPrice = false;
    std::string oldPrice;
    bool showProfit = false;
    std::int32_t profit = 0; // percent
    Meta::Currency type = Meta::Currency::None;
};

// What something costs, in one currency.
class Price {
public:
    REFLECTED_RECORD(Price)

    Price() = default;
    Price(Meta::Currency type, int value) : type(type), _value(value) {}

    // Of a price in real money the euro cents, or -1 when no store has the product.
    int Value() const;
    bool IsFree() const { return type != Meta::Currency::None && Value() == 0; }
    // False for no price, and for one in real money that this platform's store doesn't know.
    bool IsValid() const;
    Data::ProductId ProductId() const { return _productId; }
    // Paid with something that the player holds in the game.
    bool IsVirtual() const { return type != Meta::Currency::None && type != Meta::Currency::Real; }
    // What the player pays: the sale price where there is one.
    static const Price& GetActualPrice(const Price& basePrice, const Price& salePrice) {
        return salePrice.IsValid() ? salePrice : basePrice;
    }
    // The player holds enough for it. Real money isn't asked for.
    bool IsAffordable() const;
    // In percent, a multiple of roundParam; profitMult where two prices can't be compared.
    static int GetSalePercent(const Price& basePrice, const Price& salePrice, int profitMult = 0, int roundParam = 1);
    static SaleInfo GetSaleInfo(const Price& basePrice, const Price& salePrice, int profitMult = 0, int roundParam = 1);
    friend bool operator==(const Price& a, const Price& b) { return a.type == b.type && a._value == b._value; }

    // Intel of each rarity is a currency of its own.
    static bool IsPriceIntelType(Meta::Currency type) {
        return type >= Meta::Currency::CommonIntel && type <= Meta::Currency::LegendaryIntel;
    }
    static Meta::ItemRarity ConvertIntelTypeToItemRarity(Meta::Currency type);
    static Meta::Currency ConvertItemRarityToIntelType(Meta::ItemRarity rarity);
    // For analytics.
    std::string GetCurrencyName() const;

    // As the server's copy of the configuration has it.
    Engine::Json ExportData() const;
    static std::string ExportPriceType(Meta::Currency type);
    // Of a level that can be bought for either currency; one of 0 is left out.
    static Engine::Json ExportLevelPrices(std::int64_t soft, std::int64_t hard);

    // How the interface writes amounts of a currency: the letter behind them, its colour and theirs.
    static std::string GetCurrencySign(Meta::Currency type);
    static std::string GetCurrencySignColorHex(Meta::Currency type);
    static std::string GetCurrencyNumbersColorHex(Meta::Currency type);

    Meta::Currency type = Meta::Currency::None;

private:
    Data::ProductId _productId; // for real money
    std::int32_t _value = 0;
};

} // namespace Game
