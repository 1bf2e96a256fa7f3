/*
 * Runs a clan's sales from the members' requests to the rewards mailed at the end. Once a sale is
 * created, each member may buy one kit in it, and the number of buyers decides which milestone
 * EndSale pays. The clan holds the running sale, the last one, the requesters and the count of
 * sales in this run, while each player carries his own counts of participations and gifts. Who
 * acts gets the new state with his answer, and TellSale pushes it to the other members.
 */
#include "config/ids/IdExtensions.h"
#include "meta/messages/ClanTradeMessages.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Ends.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Progress.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/ClanSaleData.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>

using namespace Meta;

namespace {

bool IsSaleOn(const ServedPlayer& player) {
    return player.clan && player.clan->IsSaleOn();
}

// In each run of the schedule a clan has as many again.
void RenewSales(ServedClan& clan) {
    const auto* entry = Game::ScheduleConfig::Instance().GetCurrentEntry<Game::ClanSaleData>();
    if (!entry)
        return;
    const auto start = static_cast<std::uint32_t>(entry->StartTimestamp());
    // Another start means another run. If the old one had 2 sales, the 2 is put away under its
    // start and the new run begins at 0; should the old start come back, so does the 2.
    if (!clan.runs.empty() && clan.runs.back().startTimestamp != start) {
        clan.salesOfRuns[clan.runs.back().startTimestamp] = clan.finishedSales;
        clan.finishedSales = clan.salesOfRuns[start]; // none, unless a wrong clock is right again
    }
    // Holds just the run seen last, which is what the next call compares with.
    clan.runs = {{static_cast<std::uint32_t>(entry->id), start}};
}

// As many as one clan has sales, whichever he is in.
bool HasGiftLeft(const ServedPlayer& player) {
    const auto* data =
        player.clan && player.clan->sale ? Game::ClanSaleIdExtensions::GetData(player.clan->sale->id) : nullptr;
    return data && player.saleGifts < Goods::Field<int, "_maxSalesCount">(*data);
}

// In the sale that runs, or else in the next one.
bool CanTakePart(const ServedPlayer& player) {
    const bool isOn = IsSaleOn(player);
    const auto* data = isOn ? Game::ClanSaleIdExtensions::GetData(player.clan->sale->id)
                            : Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>();
    // The clan's limit counts only while no sale is on, because a sale is added to finishedSales
    // when it is created. With a limit of 3, the third sale already makes it 3, and its buyers
    // would otherwise be turned away.
    if (!data || (!isOn && player.clan && player.clan->finishedSales >= Goods::Field<int, "_maxSalesCount">(*data)))
        return false; // the clan has none left
    return !(isOn && player.clan->sale->participants.contains(player.account.playerId)) &&
           player.saleParticipations < Goods::Field<int, "_maxSaleParticipationCount">(*data);
}

// A sale that goes on from the run before takes nothing from those of this one.
void CountForRun(const ServedClan::Sale& sale, std::uint8_t& count) {
    const auto* data = Game::ClanSaleIdExtensions::GetData(sale.id);
    const auto* run = Game::ScheduleConfig::Instance().GetCurrentEntry<Game::ClanSaleData>();
    // The start is the end less the duration: a sale that ends at 1050 and lasts 100 began at 950,
    // so in a run from 1000 it isn't counted. The signed 64 bits keep the subtraction from
    // wrapping. Without data or a run it is counted.
    if (!data || !run || std::int64_t{sale.endTime} - data->Duration() >= run->StartTimestamp())
        ++count;
}

// The leader hears of it when enough members have asked.
void AskForSale(ServedPlayer& player) {
    ServedClan& clan = *player.clan;
    // Asking twice changes nothing, and so can't bring the number to the threshold.
    if (!clan.saleRequesters.insert(player.account.playerId).second)
        return;
    clan.TellSale(&player);
    const auto* data = Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>();
    const int threshold = data ? Goods::Field<int, "_requestNotificationThreshold">(*data) : 0;
    // Equal and not at least, so that the mail goes out once: with a threshold of 3 the third
    // request sends it and the fourth doesn't. A threshold of 0, or no current sale data, makes it
    // the first request.
    if (std::ssize(clan.saleRequesters) != std::max(1, threshold))
        return;
    for (const ClanMember& member : clan.clan.clanInfo.members)
        if (member.role == ClanMemberRole::Leader && member.info.playerId != player.account.playerId) {
            InboxMessage message;
            message.type = InboxMessage::Type::ClanSaleRequest;
            clan.server.SendMail(clan.server.Player(member.info.playerId), InboxType::Event, message);
        }
}

void BuySaleKit(ServedPlayer& player, const BuyClanSaleKitRequest& request, BuyClanSaleKitRequest::Response& response) {
    const auto* kit =
        Game::ProductPlacementCollection::Instance().GetItem<Game::ClanSaleKit>(request.productPlacementId.Value());
    // The checks stand before Buy, so a player who may not take part is never charged.
    response.result = kit && IsSaleOn(player) && CanTakePart(player)
                          ? Goods::Buy(player, Game::Price::GetActualPrice(kit->BasePrice(), kit->SalePrice()), request)
                          : BuyResult::PurchaseUnavailable;
    if (response.result == BuyResult::Success) {
        // Entered only after the purchase has succeeded. The kit is kept because EndSale picks the
        // reward by it.
        player.clan->sale->participants[player.account.playerId] = request.productPlacementId;
        CountForRun(*player.clan->sale, player.saleParticipations);
        Goods::Reward(player, {Goods::Field<Data::KitItemsListId, "_itemsListId">(*kit)}, response);
        player.clan->TellSale(&player);
    }
    if (player.clan)
        response.clanSaleState = player.clan->SaleFor(player);
}

} // namespace

void ServedClan::TellSale(const ServedPlayer* but) {
    // The state is built anew for each member, since the request, the kit and the gift in it are
    // his own.
    for (const ClanMember& member : clan.clanInfo.members)
        if (ServedPlayer& player = server.Player(member.info.playerId); &player != but) {
            ClanSaleStateChangedEvent event;
            event.clanSaleState = SaleFor(player);
            server.Push(player, event);
        }
}

ClanSaleState ServedClan::SaleFor(const ServedPlayer& player) const {
    const std::string& id = player.account.playerId;
    ClanSaleState state;
    state.activeClanStatus = {.clanId = clan.clanInfo.clanId,
                              .finishedSalesCount = finishedSales,
                              .requestersCount = static_cast<std::uint8_t>(saleRequesters.size()),
                              .hasRequested = saleRequesters.contains(id)};
    state.participationCount = player.saleParticipations;
    // A sale past its end is left out even while EndSale has yet to clear it away.
    if (!sale || sale->endTime <= server.Now())
        return state;
    ClanSaleState::ClanSale& running = state.activeClanSale.emplace(ClanSaleState::ClanSale());
    running.clanSaleId = sale->id;
    if (const auto bought = sale->participants.find(id); bought != sale->participants.end())
        running.kitId = bought->second;
    running.endTime = sale->endTime;
    running.participantCount = static_cast<std::uint8_t>(sale->participants.size());
    // Also shown as claimed when he has used up his gifts in other sales, so he isn't offered one
    // that the claim would refuse.
    running.isGiftClaimed = sale->gifted.contains(id) || !HasGiftLeft(player);
    return state;
}

void ServedClan::EndSale() {
    const double now = server.Now();
    if (!sale && lastSale && lastSale->endTime > now) { // the clock was wrong
        sale = std::exchange(lastSale, {});
        // Whoever's reward could be withdrawn is struck off and will be paid anew at the real end.
        // The others stay in paid, which keeps them from getting a second one.
        std::erase_if(sale->paid, [this](const auto& paid) {
            ServedPlayer* player = server.Find(paid.first);
            return player && Ends::Withdraw(*player, {paid.second});
        });
        TellSale();
    }
    const auto* data = sale ? Game::ClanSaleIdExtensions::GetData(sale->id) : nullptr;
    // A new sale ends one duration from now, so more than two can't be right: with a duration of
    // 100 at time 1000, an end of 1300 becomes 1100.
    if (data && sale->endTime > now + 2 * data->Duration()) // it has begun by a wrong clock
        sale->endTime = static_cast<std::uint32_t>(now + data->Duration());
    if (!sale || sale->endTime > now)
        return;
    Sale over = *std::exchange(sale, {});
    for (const auto& [id, kit] : over.participants)
        for (const auto& offered : data ? data->Sales() : std::vector<Game::ClanSaleData::Sale>()) {
            const Game::ClanSaleData::MilestoneSettings* reached = nullptr;
            // The last milestone that is met wins, so they have to be listed in rising order:
            // thresholds of 2, 5 and 10 with 6 buyers give the one for 5. Buyers of all kits count
            // together.
            for (const Game::ClanSaleData::Milestone& milestone : data->Milestones())
                if (std::ssize(over.participants) >= milestone.threshold)
                    reached = offered.GetMilestoneSettings(milestone.id);
            ServedPlayer* player = server.Find(id);
            if (!player || !reached || offered.clanSaleKitId != kit || over.paid.contains(id))
                continue;
            over.paid[id] = Goods::Mail(*player, InboxMessage::Type::ClanSaleReward, {reached->reward});
        }
    // Kept with its list of the paid, so that it can be taken up again if the clock goes back
    // before its end.
    lastSale = std::move(over);
    TellSale();
}

void AddClanSaleHandlers(AccountServer& server) {
    // Renews first, so the count of finished sales in the answer belongs to the current run.
    const auto stateOf = [](const ServedPlayer& player) {
        if (player.clan)
            RenewSales(*player.clan);
        return player.clan ? player.clan->SaleFor(player) : ClanSaleState();
    };
    server.On<GetClanSaleStateRequest>([stateOf](ServedPlayer& player, const auto&, auto& response) {
        if (!player.clan)
            response.result = GetClanSaleStateRequest::ResultType::Failure;
        response.clanSaleState = stateOf(player);
    });
    server.On<RequestClanSaleRequest>([stateOf](ServedPlayer& player, const auto&, auto& response) {
        if (player.clan)
            AskForSale(player);
        response.state = stateOf(player);
    });
    server.On<CreateClanSaleRequest>([stateOf](ServedPlayer& player, const auto& request, auto& response) {
        using enum CreateClanSaleRequest::ResultType;
        // Has to come before the limit is checked, or sales of the run before would use up this
        // one's.
        if (player.clan)
            RenewSales(*player.clan);
        const auto* data = Game::ClanSaleIdExtensions::GetData(Data::ClanSaleId(request.clanSaleId));
        if (!data)
            response.result = PossibleDataMismatch;
        else if (!player.clan || IsSaleOn(player) ||
                 player.clan->Member(player.account.playerId)->role == ClanMemberRole::Rookie)
            response.result = PurchaseRejected;
        else if (player.clan->finishedSales >= Goods::Field<int, "_maxSalesCount">(*data))
            response.result = SaleCountExhausted;
        else {
            player.clan->sale = {.id = data->ClanSaleId(),
                                 .endTime = static_cast<std::uint32_t>(player.server.Now() + data->Duration())};
            ++player.clan->finishedSales;
            // The requests have been met, so the count towards the threshold begins again from
            // none.
            player.clan->saleRequesters.clear();
            player.clan->TellSale(&player);
        }
        response.clanSaleState = stateOf(player);
    });
    server.On<BuyClanSaleKitRequest>(BuySaleKit);
    server.On<GetClanSaleParticipantsRequest>([](ServedPlayer& player, const auto&, auto& response) {
        if (!player.clan) {
            response.result = GetClanSaleParticipantsRequest::ResultType::Failure;
            return;
        }
        const std::map<std::string, Data::PPID> buyers =
            player.clan->sale ? player.clan->sale->participants : std::map<std::string, Data::PPID>();
        for (const auto& [id, kit] : buyers) // also who has left since
            if (const ServedPlayer* buyer = player.server.Find(id))
                response.activeParticipants.push_back(buyer->account.name);
        // Lists those who could still buy, not everyone who hasn't: a member who has used up his
        // participations is left out.
        for (const ClanMember& member : player.clan->clan.clanInfo.members)
            if (const ServedPlayer& mate = player.server.Player(member.info.playerId); CanTakePart(mate))
                response.inactiveParticipants.push_back(mate.account.name);
        for (const std::string& id : player.clan->saleRequesters)
            response.requesters.push_back(player.server.Player(id).account.name);
    });
    server.On<ClaimClanSaleGiftRequest>([stateOf](ServedPlayer& player, const auto&, auto& response) {
        using enum ClaimClanSaleGiftRequest::ResponseType;
        const auto* data = IsSaleOn(player) ? Game::ClanSaleIdExtensions::GetData(player.clan->sale->id) : nullptr;
        // Whether a gift is left is asked before the insert, so a player without one isn't entered
        // as having claimed. The insert itself fails for a second claim in the same sale.
        if (!data)
            response.result = Failure;
        else if (!HasGiftLeft(player) || !player.clan->sale->gifted.insert(player.account.playerId).second)
            response.result = RewardHadBeenClaimed;
        else {
            CountForRun(*player.clan->sale, player.saleGifts);
            Goods::Reward(player, {data->GiftReward()}, response);
        }
        response.state = stateOf(player);
    });
}
