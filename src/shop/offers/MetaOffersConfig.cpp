/*
 * Picks at most one offer popup for the place where the player is, shows it and then holds further
 * ones back for a while. TryShowOffer is the main path: it checks the context's cooldowns, gathers
 * server offers and reminders as ActiveOffer, drops those that can't be shown now and draws one by
 * weight. Cooldowns are kept in PlayerPrefs as end times, under one key for each context cooldown
 * and one for each offer, and TryShowOffer starts both kinds only after a popup was shown.
 */
#include "shop/offers/MetaOffersConfig.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "core/text/UnixTime.h"
#include "guide/Announcements.h"
#include "guide/IScreens.h"
#include "progression/PlayerProgressionConfig.h"
#include "session/ClientManager.h"
#include "shop/products/PassProducts.h"
#include "shop/products/ProductPlacement.h"

#include <algorithm>

namespace Game {

REFLECT(OfferContextCooldown, Engine::NoBase, FIELD(id), FIELD(cooldown), FIELD(types))
REFLECT(MetaOffersConfig, Engine::ConfigAsset, FIELD(cooldowns), FIELD(_offerShowThreshold),
        FIELD(showsUnasked, Engine::NoPatch))
REFLECT(BuyerClassificationConfig::BuyerGroupInfo, Engine::NoBase, FIELD(id), FIELD(groupName), FIELD(moneySpent))
REFLECT(BuyerClassificationConfig, Engine::ConfigAsset, FIELD(countValue), FIELD(buyerGroups))

bool StoredCooldown::IsRunning(const std::string& key) {
    return Utils::UnixTime::UnixTimeNow() < PlayerPrefs::GetInt(key);
}

// Stores the end, not the start: 30 seconds begun at 1000 give 1030, so IsRunning is true at 1029
// and false at 1030. Another start under the same key replaces the end, even by an earlier one.
void StoredCooldown::Start(const std::string& key, int seconds) {
    PlayerPrefs::SetInt(key, Utils::UnixTime::UnixTimeNow() + seconds);
}

std::string OfferContextCooldown::PrefsKey() const {
    return Engine::Format("OfferContextCooldown {0}", id);
}

// The pointers lead into the given list, so it must outlive the result and keep its size
// meanwhile. If no cooldown names the type, the result is empty, and IsTooSoon can then hold only
// for the start screen.
std::vector<const OfferContextCooldown*> GetCooldowns(const std::vector<OfferContextCooldown>& cooldowns,
                                                      AbstractOffer::ContextType type) {
    std::vector<const OfferContextCooldown*> found;
    for (const OfferContextCooldown& cooldown : cooldowns)
        if (std::ranges::find(cooldown.types, type) != cooldown.types.end())
            found.push_back(&cooldown);
    return found;
}

bool IsTooSoon(const std::vector<const OfferContextCooldown*>& cooldowns, AbstractOffer::ContextType type) {
    return std::ranges::any_of(cooldowns,
                               [](const auto* cooldown) { return StoredCooldown::IsRunning(cooldown->PrefsKey()); }) ||
           (type == AbstractOffer::ContextType::StartScreen && ClientManager::Instance()->FinishedMatchesCount == 0);
}

const ProductPlacement* MetaOffersConfig::ActiveOffer::ProductPlacement() const {
    // A reminder names its placement in the config. A server offer takes it from the account's
    // record, since its config holds only the bindings to choose from.
    const auto* reminder = dynamic_cast<const ProductReminder*>(offer);
    return PPIDExtensions::GetData(reminder       ? reminder->productPlacementId
                                   : accountOffer ? accountOffer->productPlacementId
                                                  : Data::PPID());
}

bool MetaOffersConfig::ActiveOffer::IsValid() const {
    const Game::ProductPlacement* placement = ProductPlacement();
    return placement && placement->ShowInOffer();
}

// The time left must be above the threshold: at 120, an offer with 120 seconds left is held back
// and one with 121 may come. Reminders have no end and skip that test. An offer that lists no
// contexts never passes.
bool MetaOffersConfig::ActiveOffer::CanShow(const Context& context, int showThreshold) const {
    return IsValid() && !StoredCooldown::IsRunning(PrefsKey()) &&
           PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience()) >= offer->minPlayerLevel &&
           (!accountOffer || accountOffer->ExpirationTimeout() > showThreshold) &&
           std::ranges::find(offer->offersContext, context.type) != offer->offersContext.end();
}

std::string MetaOffersConfig::ActiveOffer::PrefsKey() const {
    return Engine::Format("Offer Cooldown {0}", offer->id);
}

int MetaOffersConfig::ActiveOffer::PopupCooldown() const {
    // Without a popup cooldown of its own, a server offer rests for as long as it still lasts:
    // with 500 seconds left, for 500. A reminder has no end, so it falls back to its general
    // cooldown.
    return offer->popupCooldown > 0 ? offer->popupCooldown
           : accountOffer           ? accountOffer->ExpirationTimeout()
                                    : offer->cooldown;
}

std::vector<MetaOffersConfig::ActiveOffer> MetaOffersConfig::ActiveOffers() const {
    std::vector<ActiveOffer> offers;
    // A record whose id has no offer in the config is passed over, because weight, level and
    // contexts are read from there.
    for (const AccountRecords::Offer& offer : Account::Instance().Offers())
        if (const Offer* data = OfferIdExtensions::GetData(offer.id); data && offer.ExpirationTimeout() > 0)
            offers.push_back({data, offer});
    for (const ProductReminder* reminder : OfferCollection::Instance().GetItems<ProductReminder>())
        offers.push_back({reminder, std::nullopt});
    std::erase_if(offers, [](const ActiveOffer& offer) { return !offer.offer->enabled; });
    return offers;
}

void MetaOffersConfig::OfferHere(Engine::Function<bool()> offer) {
    Announcements::Tell({.rank = Announcement::Rank::Offer,
                         .when = Moment::AtLeisure,
                         .say = std::move(offer),
                         .isOver = [here = IScreens::Current()->CurrentScreen()] {
                             // The screen is remembered when OfferHere is called, so the offer
                             // lapses once a different one is current.
                             return IScreens::Current()->CurrentScreen() != here;
                         }});
}

bool MetaOffersConfig::TryShowOffer(const Context& context) const {
    if (!showsUnasked || !Announcements::Is(Moment::AtLeisure))
        return false;
    Account::Instance().CheckOffersExpiration();
    const auto contextCooldowns = GetCooldowns(cooldowns, context.type);
    if (IsTooSoon(contextCooldowns, context.type))
        return false;

    std::vector<ActiveOffer> offers = ActiveOffers();
    std::erase_if(offers, [&](const ActiveOffer& offer) { return !offer.CanShow(context, _offerShowThreshold); });
    const auto chosen = PickByWeight(offers, [](const ActiveOffer& offer) { return offer.offer->weight; });
    // If ShowAsOffer refuses, no cooldown starts and a later call can try again. After a success
    // the full list is gathered anew, because this one has already lost the offers that fail
    // CanShow, such as those for other contexts, and they must rest too if they sell the same
    // placement.
    if (chosen == offers.end() || !chosen->ProductPlacement()->ShowAsOffer(PurchaseContext::Offer, context.type))
        return false;
    // Several offers may lead to the same thing.
    for (const ActiveOffer& offer : ActiveOffers())
        if (offer.ProductPlacement() == chosen->ProductPlacement())
            StoredCooldown::Start(offer.PrefsKey(), offer.PopupCooldown());
    for (const Cooldown* cooldown : contextCooldowns)
        cooldown->Start();
    return true;
}

// Skips the cooldowns, the weights and showsUnasked, and starts no cooldown. Without a club pass
// nothing happens.
void MetaOffersConfig::TryToShowPremiumSubscriptionOffer() {
    if (const IClubPass* pass = ProductPlacementCollection::Instance().GetClubPass())
        pass->Placement().ShowAsOffer(PurchaseContext::UserInteraction, Context::Type::Unknown);
}

Engine::Json BuyerClassificationConfig::BuyerGroupInfo::ExportData() const {
    return Data::ExportRecord({{"id", id}, {"money_spent", moneySpent}});
}

namespace {

const Data::ServerCopy buyersCopy("buyer_groups",
                                  [] { return Data::ExportValue(BuyerClassificationConfig::Instance().buyerGroups); });

} // namespace

} // namespace Game
