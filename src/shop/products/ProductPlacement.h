#pragma once

#include "config/model/AbstractDataCollection.h"
#include "config/settings/ABTestConfig.h"
#include "content/ShopTab.h"
#include "content/look/IAlertableScrollItem.h"
#include "content/look/KitOpeningVisual.h"
#include "content/look/TextParams.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "meta/ItemRarity.h"
#include "shop/offers/Offers.h"

#include <optional>
#include <string>

namespace Game {

class Ads;
class BlackFriday;
class IClubPass;
class RandomAdsKit;
class SalePass;

// Where a card shows by how much its price is lowered, and how big.
class SaleIndicatorSettings {
public:
    REFLECTED_RECORD(SaleIndicatorSettings)

    const Engine::Vector2& Position() const { return _position; }
    float Size() const { return _size; }

private:
    Engine::Vector2 _position{-162, 226};
    float _size = 150;
};

// Presents a placement differently while the player has a personal offer for it.
class ProductPlacementModifier : public Data::AbstractData {
    REFLECTED(ProductPlacementModifier)

public:
    // None for what it leaves as it is.
    std::optional<bool> Enabled() const { return Override(_overrideEnableStatus, _enableStatus); }
    std::optional<int> Priority() const { return Override(_overridePriority, _priority); }
    std::optional<UI::ShopTab> TabId() const { return Override(_overrideTabId, _tabId); }
    const SaleIndicatorSettings* SaleIndicator() const { return _enableSaleIndicator ? &_saleIndicator : nullptr; }

protected:
    template <class T>
    static std::optional<T> Override(bool isOverridden, const T& value) {
        return isOverridden ? std::optional<T>(value) : std::nullopt;
    }

private:
    bool _overrideEnableStatus = false;
    bool _enableStatus = false;
    bool _overridePriority = false;
    int _priority = 0;
    bool _overrideTabId = false;
    UI::ShopTab _tabId = UI::ShopTab::Sales;
    bool _enableSaleIndicator = false;
    SaleIndicatorSettings _saleIndicator;
};

// Where the player was when he was shown something, or bought it.
enum class PurchaseContext : std::int32_t {
    Test = 0,
    Offer = 1,
    Recommendation = 2,
    Shop = 3,
    UserInteraction = 4,
    CustomRecommendation = 5,
    Event = 6,
    DeepLinkOffer = 7
};

class ProductPlacementModifierCollection : public Data::DataCollection<ProductPlacementModifierCollection> {
    REFLECTED(ProductPlacementModifierCollection)
};

// Something that the shop puts before the player: a kit, a pass, a pack, an advertisement.
class ProductPlacement : public Data::AbstractData, public UI::IAlertableScrollItem {
    REFLECTED(ProductPlacement)

public:
    enum class BorderColorTypes : std::int32_t { Color = 0, Rarity = 1 };

    // For analytics.
    struct ProductLayer {
        REFLECTED_RECORD(ProductLayer)

        enum class Layer : std::int32_t {
            Undefined = 0,
            Hard = 100,
            BattlePass = 101,
            ClubPass = 102,
            Operator = 200,
            Blueprint = 201,
            Weapon = 1300,
            Ability = 1400,
            Cosmetic = 1500,
            Soft = 1600,
            ClanPass = 1700
        };

        Layer _layer = Layer::Undefined;
        std::string _sublayer = "Undefined";
    };

    struct InfoButton {
        REFLECTED_RECORD(InfoButton)

        bool _hideOnOffer = false;
        bool _useKitRewardsPreviewScreen = false;
        bool _useRandomOutfitPreviewScreen = false;
        bool _showDropChances = false;
    };

    Data::PPID ProductPlacementId() const { return Data::PPID(id); }

    virtual bool Enabled() const;
    virtual bool ShowInOffer() const { return Enabled(); }
    // Not what the player has already, though the shop still shows it.
    virtual bool IsForSale() const { return Enabled(); }
    // Lower ones come first.
    virtual int Priority() const;
    // What a personal offer changes now; null for kinds that no offer changes.
    virtual const ProductPlacementModifier* GetModifier() const { return nullptr; }
    bool HasAlert() const override { return false; }

    // In a popup of its own. False for kinds that have none, and while none may open.
    bool ShowAsOffer(PurchaseContext purchaseContext, AbstractOffer::ContextType offerContext) const;
    // Seconds; none when the player has no offer for it.
    std::optional<int> GetOfferTimeout() const;
    UI::ShopTab TabId() const;
    // Null where none is shown.
    const Game::SaleIndicatorSettings* SaleIndicatorSettings() const;
    const InfoButton* InfoButtonSettings() const { return enableShowAsOfferButton ? &_infoButtonSettings : nullptr; }
    bool EnabledForMeta() const { return _enableStatus; }
    Engine::Color BorderColor() const;
    const UI::KitOpeningVisual& KitOpeningData() const { return _kitOpeninigData; }
    Engine::Json ExportAnalyticsData() const;

    std::string nameLocalizationKey;
    bool useNameColor = false;
    Engine::Color nameColor;
    bool useBorderColor = false;
    UI::TextParams cardDescriptionParams;
    UI::TextParams bannerDescriptionParams;
    UI::TextParams offerDescriptionParams;
    UI::TextParams otherDescriptionParams;
    bool enableSaleIndicator = false;
    bool enableShowAsOfferButton = false;
    ABTestEntityData abTestEntityData;

    // Set by screens.
    bool isRecommendation = false;
    bool isAnalyticsSent = false;
    bool isJustUnlocked = false;

protected:
    // The account's offer decides.
    const ProductPlacementModifier* OfferModifier() const;

private:
    bool _enableStatus = false;
    int _priority = 0;
    ProductLayer _productLayer;
    UI::ShopTab _tabId = UI::ShopTab::Sales;
    UI::KitOpeningVisual _kitOpeninigData;
    BorderColorTypes _borderColorType = BorderColorTypes::Color;
    Engine::Color _borderColor;
    Meta::ItemRarity _borderColorRarity = Meta::ItemRarity::Common;
    Game::SaleIndicatorSettings _saleIndicator;
    InfoButton _infoButtonSettings;
};

class ProductPlacementCollection : public Data::DataCollection<ProductPlacementCollection> {
    REFLECTED(ProductPlacementCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<ProductPlacement*>& GetItems() const { return GetItems<ProductPlacement>(); }
    // What a tab shows now, in its order. The tabs of events show what the event's shop and sale name.
    std::vector<ProductPlacement*> GetProductsForTab(UI::ShopTab tab) const;
    // The placement that sells the hero's shards; 0 when none does.
    Data::PPID GetShardsId(Data::HeroId heroId) const;

    // Of these there is one, or none.
    Ads* GetAds() const;
    RandomAdsKit* GetRandomAdsKit() const;
    BlackFriday* GetBlackFriday() const;
    SalePass* GetSalePass() const;
    // As this platform sells it.
    IClubPass* GetClubPass() const;
};

} // namespace Game

template <>
inline constexpr int Engine::EnumReach<Game::ProductPlacement::ProductLayer::Layer> = 1702;
