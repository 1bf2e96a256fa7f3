#pragma once

#include "config/model/AbstractDataCollection.h"
#include "config/settings/ABTestConfig.h"
#include "content/battle/DamageType.h"
#include "engine/json/Json.h"
#include "meta/ItemRarity.h"

#include <limits>
#include <string>
#include <vector>

namespace Game {

// Ties a modifier to the placement that it changes.
struct ModifierBinding {
    REFLECTED_RECORD(ModifierBinding)

    enum class Type : std::uint8_t { Kit = 0, HeroShards = 1, CustomKit = 2 };

    // 0 when what it names isn't sold.
    Data::PPID GetProductPlacementId() const;
    Engine::Json ExportData() const;

    Type type = Type::Kit;
    Data::KitId kitId;
    Data::HeroId heroId;
    Data::PPID productPlacementId;
    int modifierId = 0;
};

// A popup that sells one placement.
class AbstractOffer : public Data::AbstractData {
    REFLECTED(AbstractOffer)

public:
    // Where the player is when it may be shown.
    enum class ContextType : std::int32_t {
        GameResult = 0,
        NotEnoughCurrencyToBuy = 1,
        NotEnoughCurrencyToUpgrade = 2,
        StartScreen = 3,
        ShopScreen = 4,
        Everywhere = 5,
        Editor = 6,
        Unknown = 7,
        StartGame = 8,
        DanceBattleScreen = 9,
        ClanShopScreen = 10,
        WeaponScreen = 11,
        OperatorsScreen = 12,
        TalentsScreen = 13
    };

    bool enabled = false;
    float weight = 0;
    int cooldown = 0; // all times in seconds
    int minPlayerLevel = 1;
    int maxPlayerLevel = 999999; // for the server alone
    std::vector<int> buyerGroupIds;
    int popupCooldown = 0;
    std::vector<ContextType> offersContext;
};

// When the server makes an offer, and to whom. Each type looks at a few of the values.
struct OfferCondition {
    REFLECTED_RECORD(OfferCondition)

    enum class Type : std::uint8_t {
        HeroShardsLeftToRarity = 0,
        HeroShardsCount = 1,
        TotalHeroShardsCount = 2,
        ModulesCount = 3,
        DanceComboCount = 4,
        WeaponGradeMatch = 5,
        HeroMatch = 6,
        HeroInPreset = 7,
        HeroCountByRarity = 8,
        ModuleCountByRarity = 9,
        IntelsCount = 10,
        ModulesInWeapons = 11,
        ClanState = 12,
        HeroLevelShardsCount = 13,
        Rating = 14
    };
    enum class WeaponType : std::uint8_t { None = 0, Primary = 1, Secondary = 2 };

    Engine::Json ExportData() const;
    std::string ExportOperation() const;

    Type type = Type::HeroShardsLeftToRarity;
    Data::HeroId heroId;
    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    int count = 0;
    int minCount = 0;
    int maxCount = 0;
    std::string operation = "="; // or < or >
    int eventDayIndex = 0;
    Data::GameplayEventId gameplayEventId;
    int weaponGrade = 0;
    bool weaponIsPremium = false;
    int maxWeaponsCount = 0;
    Meta::ItemRarity moduleRarity = Meta::ItemRarity::Common;
    int minModulesCount = 0;
    bool isInClan = false;
    int heroLevel = 0;
    WeaponType weaponType = WeaponType::None;
    DamageType damageType = DamageType::None;
    int minRating = 0;
    int maxRating = 0;
};

// Made to one player by the server, for a time.
class Offer : public AbstractOffer {
    REFLECTED(Offer)

public:
    struct OfferAnalyticsParam {
        REFLECTED_RECORD(OfferAnalyticsParam)

        std::string key;
        std::string value;
    };

    Engine::Json ExportData() const;

    std::vector<OfferCondition> triggers;   // the server makes it when one of these comes true
    std::vector<OfferCondition> conditions; // and all of these hold
    bool ignoreHiddenConditions = false;
    int minInstallTime = 0;
    int maxInstallTime = std::numeric_limits<int>::max();
    std::vector<Data::OfferSlotId> slotIds;
    bool isEventCurrencyLimited = false;
    int minEventCurrency = 0;
    int maxEventCurrency = 0;
    bool isTimeLimited = false;
    int limitStartTimestamp = 0;
    int limitEndTimestamp = 0;
    int lifetime = 0;
    int modifierBindingCooldown = 0;
    std::vector<ModifierBinding> bindings; // of which the server chooses one
    int afterPurchaseCooldown = 0;
    ABTestEntityData abTestEntityData;

    // Come with the report of a purchase.
    const std::vector<OfferAnalyticsParam>& AnalyticsParams() const { return _offerAnalyticsParams; }

private:
    std::vector<OfferAnalyticsParam> _offerAnalyticsParams;
};

// Made by the client itself.
class ProductReminder : public AbstractOffer {
    REFLECTED(ProductReminder)

public:
    Data::PPID productPlacementId;
};

class OfferCollection : public Data::DataCollection<OfferCollection> {
    REFLECTED(OfferCollection)
};

} // namespace Game
