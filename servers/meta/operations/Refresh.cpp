/*
 * Brings one player's account up to date with the clock and the configuration. Refresh runs the
 * steps in a fixed order, from what is free and what he may wear through events, bonuses, quests
 * and notes to free goods, offers and the piggy bank. Between calls, player.progress remembers
 * when each offer may come again and which piggy banks were put away with how much time left.
 * RefreshPiggyBank and GiveFreeGoods can also be called alone.
 */
#include "servers/meta/operations/Refresh.h"

#include "meta/messages/AccountSnapshot.h"
#include "progression/PlayerProgressionConfig.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Days.h"
#include "servers/meta/operations/Ends.h"
#include "servers/meta/operations/Farewell.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/Quests.h"
#include "servers/meta/operations/Rewards.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/offers/Offers.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/GoodsSetData.h"
#include "social/InboxConfig.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>
#include <vector>

using namespace Game;

namespace {

// By what he has paid so far.
int BuyerGroupOf(const Meta::Account& account) {
    // Picks the group with the highest sum that he has reached, whatever their order: with groups
    // at 0, 10 and 50, someone who has paid 30 is in that of 10. If he has reached none, the
    // answer is 0.
    const BuyerClassificationConfig::BuyerGroupInfo* found = nullptr;
    for (const auto& group : BuyerClassificationConfig::Instance().buyerGroups)
        if (static_cast<int>(account.moneySpent) >= group.moneySpent &&
            (!found || group.moneySpent > found->moneySpent))
            found = &group;
    return found ? found->id : 0;
}

bool IsMeantFor(ServedPlayer& player, const Offer& offer) {
    const Meta::Account& account = player.account;
    // Both ends count as inside.
    const auto isIn = [](std::int64_t value, std::int64_t least, std::int64_t most) {
        return least <= value && value <= most;
    };
    const auto now = static_cast<std::int64_t>(player.server.Now());
    // The bindings must not be empty, because MakeOffers draws one of them. An offer without buyer
    // groups is for everybody.
    return offer.enabled && !offer.bindings.empty() && offer.triggers.empty() &&
           offer.conditions.empty() && // which only another server knows to judge
           isIn(Goods::LevelOf(account), offer.minPlayerLevel, offer.maxPlayerLevel) &&
           isIn(now - account.registrationTime, offer.minInstallTime, offer.maxInstallTime) &&
           (offer.buyerGroupIds.empty() || Contains(offer.buyerGroupIds, BuyerGroupOf(account))) &&
           (!offer.isEventCurrencyLimited ||
            isIn(account.eventCurrency, offer.minEventCurrency, offer.maxEventCurrency)) &&
           (!offer.isTimeLimited || isIn(now, offer.limitStartTimestamp, offer.limitEndTimestamp));
}

void MakeOffers(ServedPlayer& player) {
    std::vector<Meta::Account::Offer>& offers = player.account.offers;
    // Those that ran out go first, or the search by offerId below would keep them from being made
    // anew.
    std::erase_if(offers, [](const Meta::Account::Offer& offer) { return offer.timeout == 0; });
    const double now = player.server.Now();
    for (const Offer* offer : OfferCollection::Instance().GetItems<Offer>()) {
        double& notBefore = Goods::Of(player.progress.offers, offer->id).notBefore;
        const double longest = offer->isTimeLimited
                                   ? offer->limitEndTimestamp
                                   : std::max({offer->lifetime, offer->cooldown, offer->afterPurchaseCooldown});
        if (!Calendar::HasCome(notBefore, now, longest) || !IsMeantFor(player, *offer) ||
            std::ranges::count(offers, Data::OfferId(offer->id), &Meta::Account::Offer::offerId) > 0)
            continue;
        // A time-limited offer ends for all at the same moment: whoever gets it 300 seconds before
        // that has it for 300.
        const double lasts = offer->isTimeLimited ? offer->limitEndTimestamp - now : offer->lifetime;
        // Written through the reference into the player's progress. A lifetime of 3600 and a
        // cooldown of 86400 keep the offer away for 86400 seconds; without a cooldown it may
        // return after 3600.
        notBefore = now + std::max<double>(lasts, offer->cooldown);
        offers.push_back({.offerId = Data::OfferId(offer->id),
                          .modifierBindingIndex = static_cast<std::uint8_t>(
                              player.server.random.Range(0, static_cast<int>(offer->bindings.size()))),
                          .timeout = static_cast<std::uint32_t>(std::max(0.0, lasts))});
    }
}

// Each note once. Some are only for those whom they name.
void SendNotes(ServedPlayer& player) {
    const std::vector<Meta::InboxMessage>& known = player.Inbox(Meta::InboxType::Note);
    // With a line break on both sides just a whole line matches: 7 isn't found in a list that has
    // nothing but 17.
    const std::string ownLine = "\n" + player.account.playerId + "\n";
    for (const InboxConfig::Note& note : InboxConfig::Instance().notes)
        if (note.startTimestamp <= player.server.Now() && player.server.Now() <= note.endTimestamp &&
            (!note.byPlayerId || ("\n" + note.playerIds + "\n").find(ownLine) != std::string::npos) &&
            std::ranges::count(known, note.messageId, &Meta::InboxMessage::id) == 0)
            Inbox::Send(player, Meta::InboxType::Note,
                        {.id = note.messageId, .rewards = Goods::Draw(player, {note.rewardListId})});
}

} // namespace

// One that is full can be bought for some days from then on. True when these begin or end here.
bool Progress::RefreshPiggyBank(ServedPlayer& player) {
    auto& owned = player.account.activePiggyBank;
    // He keeps his bank as long as it is enabled and his rating is high enough for it; otherwise
    // the first that fits is taken.
    const PiggyBankData* bank = nullptr;
    for (const PiggyBankData* data : ProductPlacementCollection::Instance().GetItems<PiggyBankData>())
        if (data->EnabledForMeta() &&
            static_cast<int>(player.account.rating) >= Goods::Field<int, "_minRating">(*data) &&
            (!bank || (owned && owned->id.Value() == data->id)))
            bank = data;
    const auto now = static_cast<std::uint32_t>(player.server.Now());
    std::vector<Meta::Account::PiggyBank>& away = player.progress.piggyBanksAway;
    if (owned && (!bank || owned->id.Value() != bank->id)) {
        // While a bank is away, its timestamp is the time left instead of a moment: 1000 at 700
        // becomes 300, and coming back at 5000 makes it 5300. The min keeps a past moment from
        // wrapping below zero.
        owned->timestamp -= std::min(owned->timestamp, now);
        away.push_back(*std::exchange(owned, std::nullopt));
    }
    if (!bank)
        return false;
    if (!owned) {
        const Data::PiggyBankId id(bank->id);
        owned = Goods::Of(away, id);
        std::erase_if(away, [id](const Meta::Account::PiggyBank& other) { return other.id == id; });
        if (owned->timestamp > 0)
            owned->timestamp += now;
    }
    const auto lasts = static_cast<std::uint32_t>(Goods::Field<int, "_cooldown">(*bank));
    if (owned->timestamp > now + 2 * lasts) // it was filled by a wrong clock
        owned->timestamp = now + lasts;
    if (owned->progress < bank->Capacity() || owned->timestamp > now)
        return false;
    // Full but without a timestamp: the days for buying begin now, with progress cut to the
    // capacity. If there was one, they are over and the bank starts empty.
    if (owned->timestamp == 0) // newer configuration has made it smaller
        *owned = {.id = owned->id, .progress = static_cast<std::uint16_t>(bank->Capacity()), .timestamp = now + lasts};
    else
        *owned = {.id = owned->id};
    return true;
}

void Progress::GiveFreeGoods(ServedPlayer& player) {
    const auto now = static_cast<std::uint32_t>(player.server.Now());
    for (const GoodsSetData* data : ProductPlacementCollection::Instance().GetItems<GoodsSetData>())
        for (const GoodsSetData::Goods& goods : data->GetGoods()) {
            if (!goods.availableForFree)
                continue;
            Meta::Account::FreeGoods& free =
                Goods::Of(Goods::Of(player.account.goodsSets, data->ProductPlacementId()).freeGoods,
                          static_cast<std::uint32_t>(goods.id));
            if (!Calendar::HasCome(free.nextUpdateTimestamp, now, 2 * Calendar::almostDay))
                continue;
            // Set and not added, so that unclaimed goods don't pile up.
            free.amount = 1;
            free.nextUpdateTimestamp = now + Calendar::almostDay;
        }
}

void Progress::Refresh(ServedPlayer& player) {
    // Newer configuration may have fewer days than he has claimed.
    if (player.account.claimedDailyRewards >= PlayerProgressionConfig::Instance().DailyRewardsCount())
        player.account.claimedDailyRewards = 0;
    // Comes before the next step, so that free things already count as his when it looks for what
    // he lacks.
    Goods::GiveWhatIsFree(player.account);
    Goods::TakeOffWhatHeLacks(player);
    // Found once, so that Turn and Equip go by the same runs.
    const std::vector<Ends::Run> running = Ends::FindRunning();
    Ends::Turn(player, running);
    Ends::Equip(player, running);
    Progress::KeepBonuses(player);
    Quests::Fill(player);
    SendNotes(player);
    GiveFreeGoods(player);
    MakeOffers(player);
    RefreshPiggyBank(player);
}
