#pragma once

#include "config/model/AbstractDataCollection.h"
#include "config/settings/ABTestConfig.h"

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

// Made to one player by the server, for a time. When and to whom is the server's business.
class Offer : public AbstractOffer {
    REFLECTED(Offer)

public:
    struct OfferAnalyticsParam {
        REFLECTED_RECORD(OfferAnalyticsParam)

        std::string key;
        std::string value;
    };

    // Told with every purchase that the offer brings.
    const std::vector<OfferAnalyticsParam>& OfferAnalyticsParams() const { return _offerAnalyticsParams; }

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
