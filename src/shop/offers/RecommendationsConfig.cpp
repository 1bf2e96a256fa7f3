/*
 * Answers questions about the recommendation settings: how much a module rarity or a placement
 * weighs, and which placements must not be recommended to the player now. The weights are plain
 * searches in the configured lists. The restrictions are worked out anew on each call from what
 * the account and the clan hold at that moment, so a result kept for later can be out of date.
 */
#include "shop/offers/RecommendationsConfig.h"

#include "account/Account.h"
#include "engine/reflect/RemoteReference.h"
#include "shop/products/ProductPlacement.h"
#include "social/clan/Clan.h"

#include <algorithm>

REMOTE_REFERENCE(Game::BannerRotationSystem::BannerRotationConfig)

namespace Game {

REFLECT(RecommendationsConfig::RecommendationWeights, Engine::NoBase, FIELD(weaponBuyWeight),
        FIELD(weaponUpgradeWeight), FIELD(abilityBuyWeight), FIELD(abilityUpgradeWeight), FIELD(heroBuyWeight),
        FIELD(heroUpgradeWeight), FIELD(kitBuyWeight), FIELD(vipTreeNodeWeight))
REFLECT(RecommendationsConfig::RecommendationRestrictions, Engine::NoBase, FIELD(currencyValue), FIELD(kitIds))
REFLECT(RecommendationsConfig::ModuleRecommendationWeight, Engine::NoBase, FIELD(rarity), FIELD(weight))
REFLECT(RecommendationsConfig::ProductPlacementWeight, Engine::NoBase, FIELD(weight), FIELD(ppid))
REFLECT(RecommendationsConfig, Engine::ConfigAsset, FIELD(recommendationsSelectionSize),
        FIELD(recommendationShowTimeout), FIELD(salePurchaseRecommendationMultiplier), FIELD(banners),
        FIELD(softCurrencyRecomnendationWeight), FIELD(softCurrencyRecommendationWeights),
        FIELD(_softRecommendationRestrictions), FIELD(hardCurrencyRecommendationWeight),
        FIELD(hardCurrencyRecommendationWeights), FIELD(_hardRecommendationRestrictions),
        FIELD(eventCurrencyRecommendationWeight), FIELD(eventCurrencyRecommendationWeights),
        FIELD(vipCurrencyRecommendationWeight), FIELD(vipCurrencyRecommendationWeights),
        FIELD(realPurchaseRecommendationWeight), FIELD(moduleRecommendationWeights), FIELD(firstPurchaseBonusWeight),
        FIELD(gachaKitWeight), FIELD(rewardSquareWeight), FIELD(customProductPlacements), FIELD(customRestrictedKits),
        FIELD(_clanDoublersRecommendationRestrictions), FIELD(recommendationRules))

float RecommendationsConfig::GetModuleRecommendationWeightByRarity(Meta::ItemRarity rarity) const {
    // The first entry for a rarity wins, so a second one for the same rarity has no effect. A
    // rarity without an entry weighs 0.
    const auto found = std::ranges::find(moduleRecommendationWeights, rarity, &ModuleRecommendationWeight::rarity);
    return found == moduleRecommendationWeights.end() ? 0 : found->weight;
}

// Compares by placement id, not by address. As with the rarities, the first match counts and a
// missing one gives 0.
float RecommendationsConfig::GetCustomProductPlacementWeight(const ProductPlacement& placement) const {
    const auto found =
        std::ranges::find(customProductPlacements, placement.ProductPlacementId(), &ProductPlacementWeight::ppid);
    return found == customProductPlacements.end() ? 0 : found->weight;
}

std::vector<Data::PPID> RecommendationsConfig::GetRestrictedProductPlacementIds() const {
    std::vector<Data::PPID> ids;
    // The number of the kit's id is used directly as the placement id, without looking up the kit.
    const auto add = [&ids](const std::vector<Data::KitId>& kits) {
        for (const Data::KitId kit : kits)
            ids.push_back(Data::PPID(kit.Value()));
    };
    // Thresholds add up instead of replacing each other: with entries at 1000 and 5000, holding
    // 1000 restricts the kits of the first and holding 6000 those of both. A kit named in several
    // entries appears several times in the result.
    const auto restrict = [&add](const std::vector<RecommendationRestrictions>& restrictions, std::int64_t held) {
        for (const RecommendationRestrictions& restriction : restrictions)
            if (held >= restriction.currencyValue)
                add(restriction.kitIds);
    };
    const Account& account = Account::Instance();
    restrict(_softRecommendationRestrictions, account.SoftCurrency());
    restrict(_hardRecommendationRestrictions, account.HardCurrency());
    // Without a clan the whole list is skipped, so even an entry with threshold 0 restricts
    // nothing then.
    if (const Clan& clan = Clan::Instance(); !clan.IsEmpty())
        restrict(_clanDoublersRecommendationRestrictions, clan.Doublers());
    // These are restricted whatever the player holds.
    add(customRestrictedKits);
    return ids;
}

} // namespace Game
