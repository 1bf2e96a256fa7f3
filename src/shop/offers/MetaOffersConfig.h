#pragma once

#include "account/AccountRecords.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/base/Random.h"
#include "shop/offers/Offers.h"

#include <numeric>

namespace Meta {
struct MatchDoneEvent;
}

namespace Game {

class ProductPlacement;

// What the player does when an offer may come.
struct OfferContext {
    using Type = AbstractOffer::ContextType;

    Type type = Type::Unknown;
    const Meta::MatchDoneEvent* matchDoneEvent = nullptr; // after a match
    // What he can't pay for.
    Data::WeaponId weaponId;
    Data::AbilityId abilityId;
    Data::HeroId heroId;
};

// Lies in the preferences, so it goes on while the game is closed.
struct StoredCooldown {
    static bool IsRunning(const std::string& key);
    static void Start(const std::string& key, int seconds);
};

// After an offer none comes for a while in these contexts.
struct OfferContextCooldown {
    REFLECTED_RECORD(OfferContextCooldown)

    std::string PrefsKey() const;
    void Start() const { StoredCooldown::Start(PrefsKey(), cooldown); }

    int id = 0;
    int cooldown = 0; // seconds
    std::vector<AbstractOffer::ContextType> types;
};

// Those of a context.
std::vector<const OfferContextCooldown*> GetCooldowns(const std::vector<OfferContextCooldown>& cooldowns,
                                                      AbstractOffer::ContextType type);
// One of the context's cooldowns runs, or it is the start screen and no match was played since the game's start.
bool IsTooSoon(const std::vector<const OfferContextCooldown*>& cooldowns, AbstractOffer::ContextType type);

// One of them by chance, as their weights say; the end without any.
template <class List, class Weight>
auto PickByWeight(const List& list, Weight weightOf) {
    float left = Engine::Random::Looks().Value() *
                 std::accumulate(list.begin(), list.end(), 0.0f,
                                 [&](float sum, const auto& one) { return sum + weightOf(one); });
    for (auto one = list.begin(); one != list.end(); ++one)
        if ((left -= weightOf(*one)) <= 0)
            return one;
    return list.end();
}

// Shows the player's offers: those that the server made him, and reminders of what the shop has. Screens ask for one
// when they open.
class MetaOffersConfig : public Utils::ConfigSingleton<MetaOffersConfig> {
    REFLECTED(MetaOffersConfig)

public:
    using Context = OfferContext;
    using Cooldown = OfferContextCooldown;

    struct ActiveOffer {
        const Game::ProductPlacement* ProductPlacement() const;
        bool IsValid() const;
        bool CanShow(const Context& context, int showThreshold) const;
        std::string PrefsKey() const;
        int PopupCooldown() const; // seconds

        const AbstractOffer* offer = nullptr;
        std::optional<AccountRecords::Offer> accountOffer; // none for a reminder
    };

    // Lets an offer come by itself, unless the player leaves the screen before he could see it.
    static void OfferHere(Engine::Function<bool()> offer);
    // At most one; true when there was one.
    bool TryShowOffer(const Context& context) const;
    // What may be offered now, the server's offers first.
    std::vector<ActiveOffer> ActiveOffers() const;
    static void TryToShowPremiumSubscriptionOffer();

    std::vector<Cooldown> cooldowns;
    bool showsUnasked = false; // otherwise only the shop, banners and recommendations lead to offers

private:
    int _offerShowThreshold = 120; // seconds that an offer must still be good for
};

// How the server sorts players by the money they spent. Offers name the groups that they are for.
class BuyerClassificationConfig : public Utils::ConfigSingleton<BuyerClassificationConfig> {
    REFLECTED(BuyerClassificationConfig)

public:
    struct BuyerGroupInfo {
        REFLECTED_RECORD(BuyerGroupInfo)

        Engine::Json ExportData() const;

        int id = 0;
        std::string groupName;
        int moneySpent = 0;
    };

    int countValue = 1; // the id of the next new group
    std::vector<BuyerGroupInfo> buyerGroups;
};

} // namespace Game
