#pragma once

#include "config/ids/Ids.h"
#include "content/Price.h"
#include "engine/base/Function.h"

#include <optional>
#include <vector>

namespace Game {
class BannerData;
class ModuleData;
class ProductPlacement;
class VipShopData;
class WeaponData;
} // namespace Game

namespace Game::UI {

// Something that the player may want next, with how likely it is named. One of these kinds.
struct Recommendation {
    // The same thing for the same price.
    bool operator==(const Recommendation& other) const;

    float weight = 0;
    Price price{};

    const WeaponData* weapon = nullptr; // to buy or to upgrade
    const ModuleData* module = nullptr; // for the weapon
    const VipShopData* vipShop = nullptr;
    int vipNodeId = 0;
    ProductPlacement* product = nullptr;
    BannerData* banner = nullptr;
    bool isEmail = false; // to link the account with an address
};

// Draws one thing out of many: first among the currencies that they cost, by the currencies' weights, then among those
// that cost it. What is shown now isn't drawn again while there is something else.
class RecommendationLogic {
public:
    using Source = Engine::Function<std::vector<Recommendation>()>;

    explicit RecommendationLogic(Source source) : _source(std::move(source)) {}

    // The present one stays as long as it still holds.
    void OnAccountChange();
    void PeakNewRecommendation();

    const std::optional<Recommendation>& CurrentRecommendation() const { return _current; }
    bool IsNewRecommendation() const { return _isNew; }
    std::size_t RecommendationsCount() const { return _recommendations.size(); }

    // What the player can afford of equipment that makes him stronger, and to link his account.
    static std::vector<Recommendation> Gear();
    // What the shop sells, and the banners that the schedule puts up.
    static std::vector<Recommendation> Offers();

private:
    const Recommendation* Draw() const;

    Source _source;
    std::vector<Recommendation> _recommendations;
    std::optional<Recommendation> _current;
    bool _isNew = false;
};

} // namespace Game::UI
