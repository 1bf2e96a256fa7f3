#pragma once

#include "account/Rewards.h"
#include "config/model/AbstractDataCollection.h"
#include "engine/assets/AssetReference.h"
#include "progression/schedule/Schedule.h"
#include "shop/VipShopTree.h"
#include "shop/products/ProductPlacement.h"

namespace Engine {
class SceneObject;
class Sprite;
} // namespace Engine

namespace Game {

class ColorData;
class CurrencyVisualsData;

namespace UI {
class CurrencyBonusViewData;
}

// How the player stands with an event's points, and how many a product of the store brings.
struct EventShopParams {
    std::int64_t totalEventPoints = 0;
    std::int64_t currentEventPoints = 0;
    std::optional<std::string> getEventPoints;
};

// What is different in the shop for one season. It ships with the game; patches only name it.
class EventShopDataConfig : public Engine::ConfigAsset {
    REFLECTED(EventShopDataConfig)

public:
    virtual std::optional<EventShopParams> GetEventShopParams(Data::ProductId) const { return std::nullopt; }
    // What the player is told when he lacks the event's currency.
    virtual std::string NotEnoughCurrencyMessage(std::string message) const { return message; }
    virtual bool CanBuy(Data::KitId) const { return true; }

    const UI::CurrencyBonusViewData* CurrencyBonusViewData() const { return _currencyBonusViewData; }
    const Game::EventCurrencyRewards& EventCurrencyRewards() const { return _eventCurrencyRewards; }
    // Stands beside what is sold; null for a season without one.
    Engine::SceneObject* SpecialEventShopViewTemplate() const { return _specialEventShopViewTemplate; }
    virtual Engine::Json ExportData() const;

protected:
    EventShopDataConfig() = default;
    // None for a product that brings nothing.
    std::optional<std::string> GetValue(Data::ProductId productId) const;

private:
    UI::CurrencyBonusViewData* _currencyBonusViewData = nullptr;
    Game::EventCurrencyRewards _eventCurrencyRewards;
    Engine::SceneObject* _specialEventShopViewTemplate = nullptr;
};

class BlackFriday20EventShopDataConfig : public EventShopDataConfig {
    REFLECTED(BlackFriday20EventShopDataConfig)

public:
    using EventShopDataConfig::GetValue;

    std::optional<EventShopParams> GetEventShopParams(Data::ProductId productId) const override;
    std::string NotEnoughCurrencyMessage(std::string message) const override;
    const VipShopTree& KitDependencyTree() const { return _kitDependencyTree; }

private:
    VipShopTree _kitDependencyTree;
};

class NewYearEventShopDataConfig : public EventShopDataConfig {
    REFLECTED(NewYearEventShopDataConfig)

public:
    using EventShopDataConfig::GetValue;

    std::optional<std::string> AdsKitRewardValue() const { return EventCurrencyRewards().GetRewardValueForAdsKit(); }
    std::optional<std::string> QuestRewardValue(QuestId id) const {
        return EventCurrencyRewards().GetRewardValueForQuest(id);
    }
    // The last kit of the tree that has something of the hero; the first node doesn't count. 0 when there is none.
    Data::KitId GetHeroKitId(Data::HeroId heroId) const;
    Engine::Json ExportData() const override;

private:
    VipShopTree _kitDependencyTree;
};

// The shop of a season: what stands in the shop's tab for events while it is on.
class EventShopData : public Data::AbstractData, public ISchedulable {
    REFLECTED(EventShopData)

public:
    struct EventShopSubviewData {
        REFLECTED_RECORD(EventShopSubviewData)

        const Engine::AssetReferenceAtlasedSprite& ImageReference() const { return _imageReference; }

        std::string titleLocalizationKey;
        UI::TextParams descriptionParams;
        Engine::Sprite* image = nullptr; // older than the reference; must stay empty
        Engine::AssetReferenceAtlasedSprite _imageReference;
    };

    // The one that is on; an invalid one when there is none.
    static EventShopData& CurrentInstance();
    static int CurrentEndTimestamp();
    // It is on, and has something that the player can buy.
    static bool IsActiveForPlayer();

    Data::AbstractData* Init() override { return this; }
    Data::EventShopId EventShopId() const { return Data::EventShopId(id); }
    bool IsValid() const { return id != 0; }
    std::vector<ProductPlacement*> ProductPlacements() const;
    bool Sells(Data::PPID placement) const;
    bool HasItemsForPlayerToPurchase() const;

    std::string ShopScreenTabName() const;
    std::string ShopName() const;
    // For analytics.
    std::string EnglishShopName() const;
    Engine::Color GeneralColor() const;
    const EventShopSubviewData& SubviewData() const { return _subviewData; }
    // Null when the event's currency looks as always.
    const CurrencyVisualsData* CustomCurrencyVisuals() const { return _currencyVisuals; }
    bool HasCustomCurrency() const { return _currencyVisuals; }
    // Null where the season changes nothing.
    const EventShopDataConfig* ShopConfig() const { return _eventShopDataConfig; }
    std::optional<EventShopParams> GetEventShopParams(Data::ProductId productId) const;
    // As its season says it.
    std::string NotEnoughCurrencyMessage(std::string message) const {
        return _eventShopDataConfig ? _eventShopDataConfig->NotEnoughCurrencyMessage(std::move(message)) : message;
    }
    bool CanBuy(Data::KitId kitId) const { return !_eventShopDataConfig || _eventShopDataConfig->CanBuy(kitId); }
    Engine::Json ExportData() const;

    std::vector<Data::PPID> productPlacementIds;

private:
    EventShopSubviewData _subviewData;
    std::string _shopScreenTabNameLocalizationKey;
    std::string _shopNameLocalizationKey;
    ColorData* _colorData = nullptr;
    CurrencyVisualsData* _currencyVisuals = nullptr;
    EventShopDataConfig* _eventShopDataConfig = nullptr;
};

class EventShopDataCollection : public Data::DataCollection<EventShopDataCollection> {
    REFLECTED(EventShopDataCollection)
};

// Sells an event's currency for a time, in a tab of its own.
class EventCurrencySaleData : public Data::AbstractData, public ISchedulable {
    REFLECTED(EventCurrencySaleData)

public:
    // As for event shops.
    static EventCurrencySaleData& CurrentInstance();
    static int CurrentEndTimestamp();

    Data::AbstractData* Init() override { return this; }
    Data::EventCurrencySaleId EventCurrencySaleId() const { return Data::EventCurrencySaleId(id); }
    bool IsValid() const { return id != 0; }
    std::vector<ProductPlacement*> ProductPlacements() const;
    bool Sells(Data::PPID placement) const;
    Engine::Json ExportData() const;

    std::vector<Data::PPID> productPlacementIds;
};

class EventCurrencySaleDataCollection : public Data::DataCollection<EventCurrencySaleDataCollection> {
    REFLECTED(EventCurrencySaleDataCollection)
};

// Sold only while an event's shop is on.
class BlackFriday : public ProductPlacement {
    REFLECTED(BlackFriday)

public:
    bool Enabled() const override;
};

} // namespace Game
