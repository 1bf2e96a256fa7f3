/*
 * Runs a clan's kit sale from the running state to the payout. EndSale is the step that moves it
 * on: it settles a sale whose end has passed, mails the rewards, keeps the result in lastSale and
 * then has TellSale send the members their new state. SaleFor builds that state for one player,
 * because the bought kit and the gift differ from member to member. The rewards recorded in paid
 * let a finished sale be reopened without paying anybody twice.
 */
#include "servers/meta/operations/ClanSales.h"

#include "config/ids/IdExtensions.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanTradeMessages.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Farewell.h"
#include "servers/meta/operations/Inbox.h"
#include "social/clan/ClanSaleData.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;

bool ClanSales::HasGiftLeft(const ServedPlayer& player) {
    // Without a clan, a running sale or a record for its id this is null, and the answer is false.
    const auto* data =
        player.clan && player.clan->sale ? Game::ClanSaleIdExtensions::GetData(player.clan->sale->id) : nullptr;
    return data && player.saleGifts < Goods::Field<int, "_maxSalesCount">(*data);
}

void ServedClan::TellSale(const ServedPlayer* but) {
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
    // A sale past its end is left out at once, even if EndSale hasn't settled it yet.
    if (!sale || sale->endTime <= server.Now())
        return state;
    ClanSaleState::ClanSale& running = state.activeClanSale.emplace(ClanSaleState::ClanSale());
    running.clanSaleId = sale->id;
    if (const auto bought = sale->participants.find(id); bought != sale->participants.end())
        running.kitId = bought->second;
    running.endTime = sale->endTime;
    running.participantCount = static_cast<std::uint8_t>(sale->participants.size());
    // A player who has used up his gifts sees this one as claimed too, though gifted doesn't hold
    // him.
    running.isGiftClaimed = sale->gifted.contains(id) || !ClanSales::HasGiftLeft(player);
    return state;
}

void ServedClan::EndSale() {
    const double now = server.Now();
    if (!sale && lastSale && lastSale->endTime > now) { // the clock was wrong
        sale = std::exchange(lastSale, {});
        // An entry goes only if its reward could be withdrawn. Those that stay keep their players
        // from being paid again when the reopened sale ends.
        std::erase_if(sale->paid, [this](const auto& paid) {
            ServedPlayer* player = server.Find(paid.first);
            return player && Ends::Withdraw(*player, {paid.second});
        });
        TellSale();
    }
    const auto* data = sale ? Game::ClanSaleIdExtensions::GetData(sale->id) : nullptr;
    // With a duration of 100 and now at 1000, an end of 1201 becomes 1100, while 1200 stays.
    if (data && sale->endTime > now + 2 * data->Duration()) // it has begun by a wrong clock
        sale->endTime = static_cast<std::uint32_t>(now + data->Duration());
    if (!sale || sale->endTime > now)
        return;
    // The sale is taken out first, so TellSale below reports none. Without a record nobody is
    // paid, but the sale still closes.
    Sale over = *std::exchange(sale, {});
    for (const auto& [id, kit] : over.participants)
        for (const auto& offered : data ? data->Sales() : std::vector<Game::ClanSaleData::Sale>()) {
            // The last milestone in the list that is met decides, so thresholds have to ascend:
            // with 3, 5 and 10, six participants get the settings for 5.
            const Game::ClanSaleData::MilestoneSettings* reached = nullptr;
            for (const Game::ClanSaleData::Milestone& milestone : data->Milestones())
                if (std::ssize(over.participants) >= milestone.threshold)
                    reached = offered.GetMilestoneSettings(milestone.id);
            ServedPlayer* player = server.Find(id);
            if (!player || !reached || offered.clanSaleKitId != kit || over.paid.contains(id))
                continue;
            over.paid[id] = Goods::Mail(*player, InboxMessage::Type::ClanSaleReward, {reached->reward});
        }
    lastSale = std::move(over);
    TellSale();
}
