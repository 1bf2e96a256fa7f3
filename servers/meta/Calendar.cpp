#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/competitions/CompetitionData.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Competitions.h"
#include "servers/meta/Ends.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/Matches.h"
#include "servers/meta/Progress.h"
#include "shop/offers/MetaOffersConfig.h"
#include "shop/offers/Offers.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/GoodsSetData.h"
#include "social/InboxConfig.h"

#include <algorithm>

using namespace Game;
using Meta::ServerTime;

namespace {

// --- Personal offers

// By what he has paid so far.
int BuyerGroupOf(const Meta::Account& account) {
    const BuyerClassificationConfig::BuyerGroupInfo* found = nullptr;
    for (const auto& group : BuyerClassificationConfig::Instance().buyerGroups)
        if (static_cast<int>(account.moneySpent) >= group.moneySpent &&
            (!found || group.moneySpent > found->moneySpent))
            found = &group;
    return found ? found->id : 0;
}

bool IsMeantFor(ServedPlayer& player, const Offer& offer) {
    const Meta::Account& account = player.account;
    const auto isIn = [](std::int64_t value, std::int64_t least, std::int64_t most) {
        return least <= value && value <= most;
    };
    const auto now = static_cast<std::int64_t>(player.server.Now());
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
        const double lasts = offer->isTimeLimited ? offer->limitEndTimestamp - now : offer->lifetime;
        notBefore = now + std::max<double>(lasts, offer->cooldown);
        offers.push_back({.offerId = Data::OfferId(offer->id),
                          .modifierBindingIndex = static_cast<std::uint8_t>(
                              player.server.random.Range(0, static_cast<int>(offer->bindings.size()))),
                          .timeout = static_cast<std::uint32_t>(std::max(0.0, lasts))});
    }
}

// One that is full can be bought for some days from then on. True when these begin or end here.
bool RefreshPiggyBank(ServedPlayer& player) {
    auto& owned = player.account.activePiggyBank;
    const PiggyBankData* bank = nullptr;
    for (const PiggyBankData* data : ProductPlacementCollection::Instance().GetItems<PiggyBankData>())
        if (data->EnabledForMeta() &&
            static_cast<int>(player.account.rating) >= Goods::Field<int, "_minRating">(*data) &&
            (!bank || (owned && owned->id.Value() == data->id)))
            bank = data;
    const auto now = static_cast<std::uint32_t>(player.server.Now());
    std::vector<Meta::Account::PiggyBank>& away = player.progress.piggyBanksAway;
    if (owned && (!bank || owned->id.Value() != bank->id)) {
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
    if (owned->timestamp == 0) // newer configuration has made it smaller
        *owned = {.id = owned->id, .progress = static_cast<std::uint16_t>(bank->Capacity()), .timestamp = now + lasts};
    else
        *owned = {.id = owned->id};
    return true;
}

bool AreSame(const ServedRuns& one, const ServedRuns& other) {
    return std::ranges::equal(one, other, [](const auto& a, const auto& b) {
        return a.entryId == b.entryId && a.startTimestamp == b.startTimestamp;
    });
}

// The points of quests that end at the same time still count for a competition.
void TurnCompetitions(AccountServer& server, const std::vector<Ends::Run>& running) {
    for (ServedPlayer& player : server.Players())
        Ends::Turn(player, running, Ends::Until::Tables);
    ServedRuns now;
    for (const Ends::Run& run : running)
        if (dynamic_cast<const AbstractCompetitionData*>(run.record))
            now.push_back({run.id, run.start});
    if (AreSame(now, server.calendar.competitions))
        return;
    for (const Meta::Account::ScheduleEntry& known : server.calendar.competitions) {
        const auto* data = dynamic_cast<const AbstractCompetitionData*>(Ends::FindRecord(server, known.entryId));
        if (data && std::ranges::none_of(running, [&](const Ends::Run& run) { return run.Is(known); }))
            Competitions::WriteTable(server, *data);
    }
    server.calendar.competitions = std::move(now);
}

// Nobody wins because the others were asleep with the server: what they have done since counts for the competition that
// was on, up to its end. Those that he has missed altogether are nobody's, and the present one begins at its start.
void CatchUp(AccountServer& server, const std::vector<Ends::Run>& running) {
    const auto& known = server.calendar.competitions;
    double next = server.Now(), end = next;
    for (const Ends::Run& run : running) {
        if (!dynamic_cast<const AbstractCompetitionData*>(run.record) ||
            std::ranges::any_of(known, [&](const auto& other) { return run.Is(other); }))
            continue;
        next = std::min<double>(next, run.startsAt);
        for (const Meta::Account::ScheduleEntry& former : known)
            if (former.entryId == run.id)
                end = std::min(end, static_cast<double>(former.startTimestamp) + run.endsAt - run.startsAt);
    }
    if (next >= server.Now())
        return;
    Inhabitants::Live(server, std::min(end, next));
    server.calendar.livedUntil = std::max(server.calendar.livedUntil, next);
}

} // namespace

int Calendar::DayOf(const Schedule::Entry& entry) {
    return (ServerTime::UtcNowTimestamp() - entry.StartTimestamp()) / ServerTime::SecondsOfDay + 1;
}

int Calendar::DayOf(Data::EventId event) {
    for (const Schedule::Entry* entry : Running<Game::EventData>())
        if (entry->schedulable->id == event.Value())
            return DayOf(*entry);
    return 0;
}

bool Calendar::HasCome(double moment, double now, double longest) {
    return moment <= now || moment > now + longest;
}

void Calendar::Update(AccountServer& server) {
    for (const auto& clan : server.Clans())
        Inhabitants::BuyInOverSale(*clan);
    const std::vector<Ends::Run> running = Ends::FindRunning();
    ServedRuns now;
    for (const Ends::Run& run : running)
        now.push_back({run.id, run.start});
    if (!AreSame(now, server.running)) {
        CatchUp(server, running);
        server.running = std::move(now);
        Tournaments::ForgetOld(server);
        const ServedRuns competitions = server.calendar.competitions;
        TurnCompetitions(server, running);
        for (ServedPlayer& player : server.Players())
            if (!player.IsOnline())
                Ends::Turn(player, running);
            else {
                Progress::Refresh(player);
                server.Tell(player);
            }
        server.calendar.planned.clear();
        for (const Ends::Run& run : running)
            if (run.record)
                server.calendar.planned.push_back({run.id, run.record->GetType().FullName(), run.record->id});
        Competitions::TellOfNew(server, competitions);
    }
    for (const auto& clan : server.Clans())
        clan->EndSale();
    server.ForEachPlayer([&](ServedPlayer& player) {
        const bool hasChanged = player.IsOnline() && RefreshPiggyBank(player);
        if (hasChanged)
            server.Tell(player);
        return hasChanged;
    });
}

namespace {

// Each note once. Some are only for those whom they name.
void SendNotes(ServedPlayer& player) {
    const std::vector<Meta::InboxMessage>& known = player.Inbox(Meta::InboxType::Note);
    const std::string ownLine = "\n" + player.account.playerId + "\n";
    for (const InboxConfig::Note& note : InboxConfig::Instance().notes)
        if (note.startTimestamp <= player.server.Now() && player.server.Now() <= note.endTimestamp &&
            (!note.byPlayerId || ("\n" + note.playerIds + "\n").find(ownLine) != std::string::npos) &&
            std::ranges::count(known, note.messageId, &Meta::InboxMessage::id) == 0)
            player.server.SendMail(player, Meta::InboxType::Note,
                                   {.id = note.messageId, .rewards = Goods::Draw(player, {note.rewardListId})});
}

} // namespace

void Progress::TellDailyHeroes(Meta::Account& account) {
    account.dailyRewardHeroes.clear();
    for (int day = 0; day < PlayerProgressionConfig::Instance().DailyRewardsCount(); ++day)
        if (const Data::HeroId hero = HeroOfDay(account, day); hero.IsValidValue())
            account.dailyRewardHeroes.push_back({static_cast<std::uint8_t>(day), hero});
}

Data::HeroId Progress::HeroOfDay(Meta::Account& account, int day) {
    const PlayerProgressionConfig::Reward& reward = PlayerProgressionConfig::Instance().GetDailyReward(day);
    if (reward.type != PlayerProgressionConfig::Reward::Type::HeroShardsWithHardCurrency)
        return {};
    for (const auto& planned : reward.heroes)
        if (Goods::NeedsShards(account, planned.heroId))
            return planned.heroId;
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        if (Goods::NeedsShards(account, hero->HeroId()))
            return hero->HeroId();
    return {};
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
            free.amount = 1;
            free.nextUpdateTimestamp = now + Calendar::almostDay;
        }
}

void Progress::Refresh(ServedPlayer& player) {
    // Newer configuration may have fewer days than he has claimed.
    if (player.account.claimedDailyRewards >= PlayerProgressionConfig::Instance().DailyRewardsCount())
        player.account.claimedDailyRewards = 0;
    Goods::GiveWhatIsFree(player.account);
    Goods::TakeOffWhatHeLacks(player);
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
