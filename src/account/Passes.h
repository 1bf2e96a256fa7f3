#pragma once

#include "account/Rewards.h"
#include "config/model/AbstractDataCollection.h"
#include "content/Price.h"
#include "progression/schedule/Schedule.h"
#include "shop/PurchaseData.h"

#include <optional>
#include <string>

namespace Game {

class BattlePassPoints;
class EliteBattlePass;
class EliteClanPass;
class Kit;

// A season's track of levels, each with a reward for everybody and one for who bought the elite pass. After the last
// level the extra ones repeat. The account knows how far the player is.
class BattlePass : public Data::AbstractData, public ISchedulable {
    REFLECTED(BattlePass)

public:
    enum class ObjectiveType : std::uint8_t { Kill = 0 };

    struct Level {
        REFLECTED_RECORD(Level)

        Engine::Json ExportData() const;

        int id = 1;
        int requiredProgressDelta = 0; // from the level before
        bool injectProgressDeltaIntoDescription = false;
        Price buyProgressPrice; // none when the level can't be bought
        PassReward basicReward;
        PassReward eliteReward;
    };

    // The way through one level for money.
    struct PurchasableProgress {
        struct PurchaseData : Game::PurchaseData {
            void Buy(const PurchaseOrder& order) const override; // no server sells one alone
            std::string PurchaseableDebugName() const override { return purchaseableName; }
            std::string PurchasableName() const override { return purchaseableName; }

            std::string purchaseableName;
        };
        const PurchaseData& GetPurchaseData() const { return purchaseData; }

        std::string priceString;
        PurchaseData purchaseData;
    };

    Data::BattlePassId BattlePassId() const { return Data::BattlePassId(id); }
    // None for a level without a price.
    std::optional<PurchasableProgress> GetPurchasableProgress(int levelId) const;
    // How many levels the sold points make up.
    int BuyableLevels() const;
    Engine::Json ExportData() const;
    // Authoring check: no other pass has the number.
    static bool ValidateBattlePassIdForUI(int battlePassIdForUI);

    int battlePassIdForUI = 0; // the number that players know
    EliteBattlePass* productPlacement = nullptr;
    BattlePassPoints* pointsProductPlacement = nullptr;
    ObjectiveType objectiveType = ObjectiveType::Kill;
    std::vector<Level> levels;
    std::vector<Level> extraLevelCycle;
};

class BattlePassDataCollection : public Data::DataCollection<BattlePassDataCollection> {
    REFLECTED(BattlePassDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<BattlePass*>& GetItems() const { return GetItems<BattlePass>(); }
};

// The same for a clan.
class ClanPass : public Data::AbstractData, public ISchedulable {
    REFLECTED(ClanPass)

public:
    enum class ObjectiveType : std::uint8_t { ClanPassPoint = 0 };

    struct Level {
        REFLECTED_RECORD(Level)

        Engine::Json ExportData() const;

        int id = 0;
        int requiredProgressDelta = 0;
        bool injectProgressDeltaIntoDescription = false;
        PassReward basicReward;
        PassReward eliteReward;
    };

    Data::ClanPassId ClanPassId() const { return Data::ClanPassId(id); }
    Engine::Json ExportData() const;
    // Authoring check: no pass before this one has the number.
    bool ValidateClanPassIdForUI(int clanPassIdForUI) const;

    int clanPassIdForUI = 0;
    EliteClanPass* productPlacement = nullptr;
    Kit* extraClanPassPointsKit = nullptr;
    ObjectiveType objectiveType = ObjectiveType::ClanPassPoint;
    std::vector<Level> levels;
    std::vector<Level> extraLevelCycle;
};

class ClanPassDataCollection : public Data::DataCollection<ClanPassDataCollection> {
    REFLECTED(ClanPassDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<ClanPass*>& GetItems() const { return GetItems<ClanPass>(); }
};

} // namespace Game
