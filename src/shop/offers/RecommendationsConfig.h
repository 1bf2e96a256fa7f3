/*
 * Holds the settings by which offers are ranked for recommendation: weights by currency and by
 * kind of purchase, a bit mask of the kinds let in, and lists of what is held back. Readers take
 * the public settings straight from the object, while the restriction lists are private and stay
 * behind the class's methods. As the mask starts empty, Recommends answers no for every kind until
 * the configuration sets some bits.
 */
#pragma once

#include "config/ids/Ids.h"
#include "core/frame/ConfigSingleton.h"
#include "meta/ItemRarity.h"

#include <string>
#include <vector>

namespace Game {

class ProductPlacement;

namespace BannerRotationSystem {
class BannerRotationConfig;
}

// What the shop's banner and the equipment screens recommend, and how often.
class RecommendationsConfig : public Utils::ConfigSingleton<RecommendationsConfig> {
    REFLECTED(RecommendationsConfig)

public:
    // The kinds that the banner may recommend, as bits.
    enum RecommendationRules : std::int32_t {
        None = 0,
        // Each kind has a bit of its own, so that kinds can be joined with |: HardCurrencyKits |
        // RealKits is 1 + 8 = 9. A new kind needs the next free bit, 16384, or it would be
        // switched together with an old one.
        HardCurrencyKits = 1,
        SoftCurrencyKits = 2,
        EventCurrencyKits = 4,
        RealKits = 8,
        HeroShards = 16,
        KitSets = 32,
        CustomStarterKits = 64,
        SalePasses = 128,
        ClubPass = 256,
        CustomProductPlacements = 512,
        FirstPurchaseBonus = 1024,
        BannerData = 2048,
        GachaKits = 4096,
        RewardSquareKits = 8192
    };

    // The weights start equal, so a currency left without settings favours no kind of purchase
    // over another.
    struct RecommendationWeights {
        REFLECTED_RECORD(RecommendationWeights)

        float weaponBuyWeight = 1;
        float weaponUpgradeWeight = 1;
        float abilityBuyWeight = 1;
        float abilityUpgradeWeight = 1;
        float heroBuyWeight = 1;
        float heroUpgradeWeight = 1;
        float kitBuyWeight = 1;
        float vipTreeNodeWeight = 1;
    };
    // Kits that nobody needs who holds so much already.
    struct RecommendationRestrictions {
        REFLECTED_RECORD(RecommendationRestrictions)

        int currencyValue = 0;
        std::vector<Data::KitId> kitIds;
    };
    struct ModuleRecommendationWeight {
        REFLECTED_RECORD(ModuleRecommendationWeight)

        Meta::ItemRarity rarity = Meta::ItemRarity::Common;
        float weight = 0;
    };
    struct ProductPlacementWeight {
        REFLECTED_RECORD(ProductPlacementWeight)

        float weight = 0;
        Data::PPID ppid;
    };

    // 0 for what isn't listed.
    float GetModuleRecommendationWeightByRarity(Meta::ItemRarity rarity) const;
    float GetCustomProductPlacementWeight(const ProductPlacement& placement) const;
    // What isn't recommended to the player as he stands now.
    std::vector<Data::PPID> GetRestrictedProductPlacementIds() const;
    // With recommendationRules at 9, RealKits gives 9 & 8 = 8 and so true, while HeroShards gives
    // 9 & 16 = 0 and so false. None gives false under any mask.
    bool Recommends(RecommendationRules kind) const { return (recommendationRules & kind) != 0; }

    int recommendationsSelectionSize = 5; // for each group of equipment
    int recommendationShowTimeout = 10;   // seconds; -1: the first one stays
    float salePurchaseRecommendationMultiplier = 5;
    // Null until it is set, so test it before use.
    BannerRotationSystem::BannerRotationConfig* banners = nullptr;
    float softCurrencyRecomnendationWeight = 1;
    RecommendationWeights softCurrencyRecommendationWeights;
    float hardCurrencyRecommendationWeight = 1;
    RecommendationWeights hardCurrencyRecommendationWeights;
    float eventCurrencyRecommendationWeight = 1;
    RecommendationWeights eventCurrencyRecommendationWeights; // also for what is paid otherwise
    float vipCurrencyRecommendationWeight = 1;
    RecommendationWeights vipCurrencyRecommendationWeights;
    float realPurchaseRecommendationWeight = 1;
    std::vector<ModuleRecommendationWeight> moduleRecommendationWeights;
    float firstPurchaseBonusWeight = 0;
    float gachaKitWeight = 0;
    float rewardSquareWeight = 0;
    std::vector<ProductPlacementWeight> customProductPlacements;
    std::vector<Data::KitId> customRestrictedKits;
    // Kept as an integer because a joined mask such as 9 is no named enumerator.
    std::int32_t recommendationRules = None;

private:
    std::vector<RecommendationRestrictions> _softRecommendationRestrictions;
    std::vector<RecommendationRestrictions> _hardRecommendationRestrictions;
    std::vector<RecommendationRestrictions> _clanDoublersRecommendationRestrictions;
};

} // namespace Game
