#include "config/ids/IdExtensions.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanTradeMessages.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/ClanSales.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Rewards.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/ClanSaleData.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <string>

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
    if (!clan.runs.empty() && clan.runs.back().startTimestamp != start) {
        clan.salesOfRuns[clan.runs.back().startTimestamp] = clan.finishedSales;
        clan.finishedSales = clan.salesOfRuns[start]; // none, unless a wrong clock is right again
    }
    clan.runs = {{static_cast<std::uint32_t>(entry->id), start}};
}

// In the sale that runs, or else in the next one.
bool CanTakePart(const ServedPlayer& player) {
    const bool isOn = IsSaleOn(player);
    const auto* data = isOn ? Game::ClanSaleIdExtensions::GetData(player.clan->sale->id)
                            : Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>();
    if (!data || (!isOn && player.clan && player.clan->finishedSales >= Goods::Field<int, "_maxSalesCount">(*data)))
        return false; // the clan has none left
    return !(isOn && player.clan->sale->participants.contains(player.account.playerId)) &&
           player.saleParticipations < Goods::Field<int, "_maxSaleParticipationCount">(*data);
}

// A sale that goes on from the run before takes nothing from those of this one.
void CountForRun(const ServedClan::Sale& sale, std::uint8_t& count) {
    const auto* data = Game::ClanSaleIdExtensions::GetData(sale.id);
    const auto* run = Game::ScheduleConfig::Instance().GetCurrentEntry<Game::ClanSaleData>();
    if (!data || !run || std::int64_t{sale.endTime} - data->Duration() >= run->StartTimestamp())
        ++count;
}

// The leader hears of it when enough members have asked.
void AskForSale(ServedPlayer& player) {
    ServedClan& clan = *player.clan;
    if (!clan.saleRequesters.insert(player.account.playerId).second)
        return;
    clan.TellSale(&player);
    const auto* data = Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>();
    const int threshold = data ? Goods::Field<int, "_requestNotificationThreshold">(*data) : 0;
    if (std::ssize(clan.saleRequesters) != std::max(1, threshold))
        return;
    for (const ClanMember& member : clan.clan.clanInfo.members)
        if (member.role == ClanMemberRole::Leader && member.info.playerId != player.account.playerId) {
            InboxMessage message;
            message.type = InboxMessage::Type::ClanSaleRequest;
            Inbox::Send(clan.server.Player(member.info.playerId), InboxType::Event, message);
        }
}

void BuySaleKit(ServedPlayer& player, const BuyClanSaleKitRequest& request, BuyClanSaleKitRequest::Response& response) {
    const auto* kit =
        Game::ProductPlacementCollection::Instance().GetItem<Game::ClanSaleKit>(request.productPlacementId.Value());
    response.result = kit && IsSaleOn(player) && CanTakePart(player)
                          ? Goods::Buy(player, Game::Price::GetActualPrice(kit->BasePrice(), kit->SalePrice()), request)
                          : BuyResult::PurchaseUnavailable;
    if (response.result == BuyResult::Success) {
        player.clan->sale->participants[player.account.playerId] = request.productPlacementId;
        CountForRun(*player.clan->sale, player.saleParticipations);
        Goods::Reward(player, {Goods::Field<Data::KitItemsListId, "_itemsListId">(*kit)}, response);
        player.clan->TellSale(&player);
    }
    if (player.clan)
        response.clanSaleState = player.clan->SaleFor(player);
}

} // namespace

void AddClanSaleHandlers(RequestServer& server) {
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
        for (const ClanMember& member : player.clan->clan.clanInfo.members)
            if (const ServedPlayer& mate = player.server.Player(member.info.playerId); CanTakePart(mate))
                response.inactiveParticipants.push_back(mate.account.name);
        for (const std::string& id : player.clan->saleRequesters)
            response.requesters.push_back(player.server.Player(id).account.name);
    });
    server.On<ClaimClanSaleGiftRequest>([stateOf](ServedPlayer& player, const auto&, auto& response) {
        using enum ClaimClanSaleGiftRequest::ResponseType;
        const auto* data = IsSaleOn(player) ? Game::ClanSaleIdExtensions::GetData(player.clan->sale->id) : nullptr;
        if (!data)
            response.result = Failure;
        else if (!ClanSales::HasGiftLeft(player) || !player.clan->sale->gifted.insert(player.account.playerId).second)
            response.result = RewardHadBeenClaimed;
        else {
            CountForRun(*player.clan->sale, player.saleGifts);
            Goods::Reward(player, {data->GiftReward()}, response);
        }
        response.state = stateOf(player);
    });
}
