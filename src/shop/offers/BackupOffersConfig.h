#pragma once

#include "shop/offers/MetaOffersConfig.h"

namespace Game {

class ProductPlacementModifier;

// Offers that the client makes by itself where the server made none: by what the player has, does and has just lived
// through. What it started goes on over restarts.
class BackupOffersConfig : public Utils::ConfigSingleton<BackupOffersConfig> {
    REFLECTED(BackupOffersConfig)

public:
    using Context = OfferContext;
    using Cooldown = OfferContextCooldown;

    struct BackupOffer {
        REFLECTED_RECORD(BackupOffer)

        // The last two also change a placement for a time.
        enum class Type : std::int32_t { Default = 0, NewSalePrice = 1, AddNewProduct = 2 };

        struct Trigger {
            REFLECTED_RECORD(Trigger)

            enum class RulesOperator : std::int32_t { All = 0, Any = 1 };

            struct Rule {
                REFLECTED_RECORD(Rule)

                enum class Type : std::int32_t {
                    PurchasesCount = 0, // for real money
                    HardCurrencyEarned = 1,
                    HasKit = 2, // never
                    HasWeapon = 3,
                    HasAbility = 4,
                    HasHero = 5,
                    DamageTypeDeath = 6,
                    HeroDeath = 7,
                    AbilitiesCount = 8,
                    HeroesCount = 9,
                    LastMatchResult = 10,
                    WeaponClick = 11,  // on a weapon that he can't pay for
                    AbilityClick = 12, // on an ability that he can't pay for
                    HeroClick = 13,    // on a hero whom he can't pay for
                    SoftCurrencyEarned = 14,
                    HeroLevel = 15,
                    HasWeaponInPreset = 16,
                    HeroShards = 17, // all that he ever had
                    RealMoneySpent = 18
                };
                enum class ComparisonType : std::int32_t { Greater = 0, Less = 1, Between = 2 };

                bool IsPassed(const Context& context) const { return Process(context) != invert; }

                Type type = Type::PurchasesCount;
                bool invert = false;
                ComparisonType comparisonType = ComparisonType::Greater;
                int comparisonValue = 0;
                int minComparisonValue = 0; // both ends count
                int maxComparisonValue = 0;
                Data::WeaponId weaponId;
                Data::AbilityId abilityId;
                Data::HeroId heroId;
                bool victory = false;

            private:
                bool Process(const Context& context) const;
                bool Comparison(std::int64_t value) const;
            };

            bool IsTriggered(const Context& context) const;

            Context::Type type = Context::Type::Unknown;
            RulesOperator rulesOperator = RulesOperator::All;
            std::vector<Rule> rules;
        };

        Data::PPID ProductPlacementId() const;
        const Game::ProductPlacement* GetProductPlacement() const;
        std::string PrefsKey() const;
        std::string ActiveOfferKey() const;

        int id = 0;          // unique
        std::string groupId; // one after the other
        Type type = Type::Default;
        int specialOfferTimer = 0; // seconds that the change lasts
        bool enabled = true;
        bool showFullscreen = true;
        float weight = 1;
        float propability = 1; // that it comes once it is chosen
        int minPlayerLevel = 0;
        int maxPlayerLevel = -1;       // -1: any
        int cooldown = 30;             // seconds
        std::vector<Trigger> triggers; // of which one must fire
        bool useProductPlacementID = false;
        ModifierBinding offerBinding;
        Data::PPID ProducPlacementId; // in place of the binding's
    };

    // No more than so many of a type in a while.
    struct SaleOffersCooldown {
        REFLECTED_RECORD(SaleOffersCooldown)

        bool HaveSlotForOffer() const;
        void TakeCooldownSlot() const;
        std::string PrefsKey() const;

        BackupOffer::Type offerType = BackupOffer::Type::Default;
        int maxNumberOfOffers = 0;
        Cooldown cooldown;
    };

    // At most one popup; true when any offer began.
    bool TryShowOffer(const Context& context) const;
    // What an offer changes of a placement now, and for how many seconds; null and -1 when none does.
    const ProductPlacementModifier* GetModifer(const ProductPlacement& placement) const;
    int GetOfferTimeout(const ProductPlacement& placement) const;

    std::vector<Cooldown> cooldowns;
    std::vector<SaleOffersCooldown> saleOffersCooldowns;
    std::vector<BackupOffer> offers;

private:
    bool StartOffer(const Context& context) const;
    const SaleOffersCooldown* LimitOf(BackupOffer::Type type) const;
    std::vector<const BackupOffer*> Candidates(const Context& context) const;
    const BackupOffer* ActiveOfferFor(const ProductPlacement& placement) const;
};

} // namespace Game
