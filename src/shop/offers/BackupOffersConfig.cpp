/*
 * Chooses which offer to start when something happens in the game, and tells for how long a
 * started one holds. TryShowOffer hands the context to StartOffer, which checks the cooldowns,
 * gathers Candidates whose triggers fit, picks one by weight and chance, and then records the
 * start. That record lives in stored cooldowns and PlayerPrefs under keys made from offer ids and
 * types, not in the config objects. ActiveOfferFor reads it back, and through it a product
 * placement gets its modifier and its remaining time.
 */
#include "shop/offers/BackupOffersConfig.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "core/text/UnixTime.h"
#include "engine/base/Log.h"
#include "guide/Announcements.h"
#include "meta/messages/MatchResults.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/products/ProductPlacement.h"

#include <algorithm>
#include <set>

namespace Game {

using BackupOffer = BackupOffersConfig::BackupOffer;
using Trigger = BackupOffer::Trigger;

REFLECT(Trigger::Rule, Engine::NoBase, FIELD(type), FIELD(invert), FIELD(comparisonType), FIELD(comparisonValue),
        FIELD(minComparisonValue), FIELD(maxComparisonValue), FIELD(weaponId), FIELD(abilityId), FIELD(heroId),
        FIELD(victory))
REFLECT(Trigger, Engine::NoBase, FIELD(type), FIELD(rulesOperator), FIELD(rules))
REFLECT(BackupOffer, Engine::NoBase, FIELD(id), FIELD(groupId), FIELD(type), FIELD(specialOfferTimer), FIELD(enabled),
        FIELD(showFullscreen), FIELD(weight), FIELD(propability), FIELD(minPlayerLevel), FIELD(maxPlayerLevel),
        FIELD(cooldown), FIELD(triggers), FIELD(useProductPlacementID), FIELD(offerBinding), FIELD(ProducPlacementId))
REFLECT(BackupOffersConfig::SaleOffersCooldown, Engine::NoBase, FIELD(offerType), FIELD(maxNumberOfOffers),
        FIELD(cooldown))
REFLECT(BackupOffersConfig, Engine::ConfigAsset, FIELD(cooldowns), FIELD(saleOffersCooldowns), FIELD(offers))

namespace {

// Ids must differ because the stored keys are built from them: two offers with the same id would
// share one cooldown and one active time. The insertion reports false for an id that is already in
// the set, which ends the check.
const Data::ContentCheck uniqueIds(+[](const BackupOffersConfig& config, std::string& message) {
    std::set<int> ids;
    message = "an offer's id is used twice";
    return std::ranges::all_of(config.offers, [&](const BackupOffer& offer) { return ids.insert(offer.id).second; });
});

// Adds the shards spent on upgrades to those held now, so the sum doesn't drop when the player
// upgrades. At level 3 with 40 shards left and upgrades for 10 and 20 it is 70. Level 1 adds
// nothing, and the second bound stops at the end of the upgrades when the level is higher than
// they go.
std::int64_t ShardsEverHeld(Data::HeroId id) {
    const Account& account = Account::Instance();
    std::int64_t sum = account.GetHeroShards(id);
    if (const HeroData* hero = HeroIdExtensions::GetData(id))
        for (int i = 0; i < account.GetHeroLevel(id) - 1 && i < static_cast<int>(hero->upgrades.size()); ++i)
            sum += hero->upgrades[i].requiredShards;
    return sum;
}

// Either slot of any preset will do, not just those of the preset in use.
bool HasInPreset(Data::WeaponId id) {
    return std::ranges::any_of(Account::Instance().Presets(), [id](const AccountPreset& preset) {
        return preset.primaryWeaponId == id || preset.secondaryWeaponId == id;
    });
}

// A rule without an id accepts a click on anything of its kind. The first test keeps such a rule
// from passing when nothing was clicked.
template <class Id>
bool IsClicked(Id clicked, Id asked) {
    return clicked.IsValidValue() && (clicked == asked || !asked.IsValidValue());
}

} // namespace

// Greater and Less leave out the value itself, while the range includes both ends: with 5, Greater
// passes from 6 on; a range of 2 to 4 passes 2, 3 and 4.
bool Trigger::Rule::Comparison(std::int64_t value) const {
    return comparisonType == ComparisonType::Greater ? value > comparisonValue
           : comparisonType == ComparisonType::Less  ? value < comparisonValue
                                                     : minComparisonValue <= value && value <= maxComparisonValue;
}

// Gives the bare result of the rule; the invert field isn't looked at here. Most kinds of rules
// ask the account, while clicks and match results come from the context and fail when it doesn't
// carry them.
bool Trigger::Rule::Process(const Context& context) const {
    const Account& account = Account::Instance();
    switch (type) {
    case Type::PurchasesCount:
        return Comparison(account.RealPurchasesCount());
    case Type::HardCurrencyEarned:
        return Comparison(account.TotalHardCurrency());
    case Type::SoftCurrencyEarned:
        return Comparison(account.TotalSoftCurrency());
    case Type::RealMoneySpent:
        return Comparison(account.MoneySpent());
    case Type::HasWeapon:
        return account.IsWeaponUnlocked(weaponId);
    case Type::HasAbility:
        return account.IsAbilityUnlocked(abilityId);
    case Type::HasHero:
        return account.IsHeroUnlocked(heroId);
    case Type::AbilitiesCount:
        // Counts just the equippable abilities, so unlocking one of another kind doesn't move the
        // number.
        return Comparison(std::ranges::count_if(
            AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable),
            [&](const AbilityData* ability) { return account.IsAbilityUnlocked(ability->AbilityId()); }));
    case Type::HeroesCount:
        return Comparison(
            std::ranges::count_if(HeroesDataCollection::Instance().GetPlayableOperators(),
                                  [&](const HeroData* hero) { return account.IsHeroUnlocked(hero->HeroId()); }));
    case Type::LastMatchResult: {
        const auto* match = context.matchDoneEvent;
        // Without a match the rule fails whether it asks for a victory or a defeat. Otherwise a
        // defeat is any result where the winners are another team than the player's.
        return match && victory == (match->ratingMatchResults.team == match->ratingMatchResults.winners);
    }
    case Type::WeaponClick:
        return WeaponIdExtensions::IsValidValue(context.weaponId);
    case Type::AbilityClick:
        return IsClicked(context.abilityId, abilityId);
    case Type::HeroClick:
        return IsClicked(context.heroId, heroId);
    case Type::HeroLevel:
        // The id is checked first, since a level read for no hero could still satisfy a Less rule.
        return heroId.IsValidValue() && Comparison(account.GetHeroLevel(heroId));
    case Type::HasWeaponInPreset:
        return HasInPreset(weaponId);
    case Type::HeroShards:
        return heroId.IsValidValue() && Comparison(ShardsEverHeld(heroId));
    default:
        return false;
    }
}

// The context's type must match exactly before any rule counts. With no rules, All lets the
// trigger fire on the type alone, while Any never does.
bool Trigger::IsTriggered(const Context& context) const {
    const auto isPassed = [&context](const Rule& rule) {
        return rule.IsPassed(context);
    };
    return type == context.type && (rulesOperator == RulesOperator::All ? std::ranges::all_of(rules, isPassed)
                                                                        : std::ranges::any_of(rules, isPassed));
}

// Other methods should get the id here instead of reading the fields, as only one of the two
// sources applies to an offer.
Data::PPID BackupOffer::ProductPlacementId() const {
    return useProductPlacementID ? ProducPlacementId : offerBinding.GetProductPlacementId();
}

const ProductPlacement* BackupOffer::GetProductPlacement() const {
    return PPIDExtensions::GetData(ProductPlacementId());
}

// The cooldown before the offer may come again is stored under this, as "Offer_b 7" for id 7. A
// changed format or id would lose the cooldowns that players already have running.
std::string BackupOffer::PrefsKey() const {
    return Engine::Format("Offer_b {0}", id);
}

// Apart from the key above, since the time that the offer can be used and the time until it may
// return run side by side.
std::string BackupOffer::ActiveOfferKey() const {
    return Engine::Format("Active Offer {0}", id);
}

// Holds how many offers of the type have come, while the time itself is under the key of the
// cooldown. The name of the enum value is part of the key, so renaming it starts a new count.
std::string BackupOffersConfig::SaleOffersCooldown::PrefsKey() const {
    return Engine::Format("Number of {0} offers", Engine::EnumName(offerType));
}

// The count matters only while the cooldown runs. Once it is over, an old count may still be
// stored, but it is ignored until the next slot is taken.
bool BackupOffersConfig::SaleOffersCooldown::HaveSlotForOffer() const {
    return !StoredCooldown::IsRunning(cooldown.PrefsKey()) || PlayerPrefs::GetInt(PrefsKey()) < maxNumberOfOffers;
}

void BackupOffersConfig::SaleOffersCooldown::TakeCooldownSlot() const {
    // Read before Start(), which would otherwise make every offer look like a later one.
    const bool isRunning = StoredCooldown::IsRunning(cooldown.PrefsKey());
    if (!isRunning)
        cooldown.Start();
    // The first offer sets the count to 1 and the later ones add to it, up to the limit. With a
    // limit of 2 the count goes 1, 2, and then there is no slot until the cooldown ends. It runs
    // from the first offer and isn't started again by the second.
    PlayerPrefs::SetInt(PrefsKey(), isRunning ? std::min(PlayerPrefs::GetInt(PrefsKey()) + 1, maxNumberOfOffers) : 1);
}

// Null means that the type has no limit. If a type is listed twice, the first entry counts.
const BackupOffersConfig::SaleOffersCooldown* BackupOffersConfig::LimitOf(BackupOffer::Type type) const {
    const auto found = std::ranges::find(saleOffersCooldowns, type, &SaleOffersCooldown::offerType);
    return found == saleOffersCooldowns.end() ? nullptr : &*found;
}

std::vector<const BackupOffer*> BackupOffersConfig::Candidates(const Context& context) const {
    const int level = PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience());
    // One resting offer holds back its whole group: if A and B share a group and A has just come,
    // B waits for A's cooldown too. Offers without a group are left out, or they would all block
    // one another.
    std::set<std::string> restingGroups;
    for (const BackupOffer& offer : offers)
        if (!offer.groupId.empty() && StoredCooldown::IsRunning(offer.PrefsKey()))
            restingGroups.insert(offer.groupId);
    const bool isAnywhere = context.type == Context::Type::Everywhere; // which no limit counts
    const auto canCome = [&](const BackupOffer& offer) {
        const SaleOffersCooldown* limit = LimitOf(offer.type);
        const ProductPlacement* placement = offer.GetProductPlacement();
        // The offer's own cooldown is tested besides the group's, for the sake of offers without a
        // group. A maxPlayerLevel of -1 means no upper bound. StartOffer relies on the placement
        // test here and uses the placement without another null check.
        return offer.enabled && !StoredCooldown::IsRunning(offer.PrefsKey()) && offer.minPlayerLevel <= level &&
               (offer.maxPlayerLevel == -1 || level <= offer.maxPlayerLevel) && placement && placement->Enabled() &&
               (!limit || isAnywhere || limit->HaveSlotForOffer()) && !restingGroups.contains(offer.groupId) &&
               std::ranges::any_of(offer.triggers,
                                   [&](const Trigger& trigger) { return trigger.IsTriggered(context); });
    };
    // Pointers into offers, in the order of the config; they hold as long as that vector isn't
    // changed.
    std::vector<const BackupOffer*> candidates;
    for (const BackupOffer& offer : offers)
        if (canCome(offer))
            candidates.push_back(&offer);
    return candidates;
}

bool BackupOffersConfig::TryShowOffer(const Context& context) const {
    Engine::Log::Info("Backup_TryShowOffer {0}", Engine::EnumName(context.type));
    // First those that may come anywhere. One without a popup doesn't take the place of the screen's own.
    const bool hasCome = context.type != Context::Type::Everywhere && StartOffer({.type = Context::Type::Everywhere});
    // The moment is asked about after the first attempt, as its popup may have taken it. The
    // screen's own attempt stands on the left of the "or" so that it is made even when the first
    // one succeeded.
    return (Announcements::Is(Moment::Free) && StartOffer(context)) || hasCome;
}

bool BackupOffersConfig::StartOffer(const Context& context) const {
    // The cooldowns of the context stand above those of single offers: while it is too soon for
    // them, no offer is considered.
    const auto contextCooldowns = GetCooldowns(cooldowns, context.type);
    if (IsTooSoon(contextCooldowns, context.type))
        return false;
    const std::vector<const BackupOffer*> candidates = Candidates(context);
    const auto chosen = PickByWeight(candidates, [](const BackupOffer* offer) { return offer->weight; });
    // Being picked isn't enough, the offer must also win its draw: 0.7 against a propability of
    // 0.5 ends the attempt. No second candidate is tried then, and no cooldown starts.
    if (chosen == candidates.end() || Engine::Random::Looks().Value() >= (*chosen)->propability)
        return false;
    const BackupOffer& offer = **chosen;
    // Shown before anything is stored, so an offer whose popup didn't open uses up neither its
    // cooldown nor a slot. An offer without fullscreen goes straight on.
    if (offer.showFullscreen && !offer.GetProductPlacement()->ShowAsOffer(PurchaseContext::Offer, context.type))
        return false;

    StoredCooldown::Start(offer.PrefsKey(), offer.cooldown);
    for (const Cooldown* cooldown : contextCooldowns)
        cooldown->Start();
    if (offer.type != BackupOffer::Type::Default) {
        // Slots are taken under the same condition as they are checked in Candidates: what comes
        // Everywhere neither needs nor uses one.
        const SaleOffersCooldown* limit = LimitOf(offer.type);
        if (limit && context.type != Context::Type::Everywhere)
            limit->TakeCooldownSlot();
        // An offer that comes again while it is still active keeps its old end, so repeats can't
        // prolong it.
        if (!StoredCooldown::IsRunning(offer.ActiveOfferKey()))
            StoredCooldown::Start(offer.ActiveOfferKey(), offer.specialOfferTimer);
    }
    return true;
}

// Goes by the stored time alone: an active offer stays so even when its triggers or levels no
// longer fit. If two active offers share a placement, the first in the config wins, for the
// modifier and the time alike.
const BackupOffer* BackupOffersConfig::ActiveOfferFor(const ProductPlacement& placement) const {
    const auto found = std::ranges::find_if(offers, [&](const BackupOffer& offer) {
        return StoredCooldown::IsRunning(offer.ActiveOfferKey()) &&
               offer.ProductPlacementId() == placement.ProductPlacementId();
    });
    return found == offers.end() ? nullptr : &*found;
}

// Null when no offer is active for the placement.
const ProductPlacementModifier* BackupOffersConfig::GetModifer(const ProductPlacement& placement) const {
    const BackupOffer* offer = ActiveOfferFor(placement);
    return offer ? ProductPlacementModifierCollection::Instance().GetItem<ProductPlacementModifier>(
                       offer->offerBinding.modifierId)
                 : nullptr;
}

int BackupOffersConfig::GetOfferTimeout(const ProductPlacement& placement) const {
    const BackupOffer* offer = ActiveOfferFor(placement);
    // The stored number is read as the Unix time of the end, so with an end at 1000 and now at 940
    // the answer is 60. -1 stands for no active offer.
    return offer ? PlayerPrefs::GetInt(offer->ActiveOfferKey()) - Utils::UnixTime::UnixTimeNow() : -1;
}

} // namespace Game
