#include "servers/meta/Inhabitants.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Accounts.h"
#include "servers/meta/operations/ClanMembers.h"
#include "servers/meta/operations/Opponents.h"
#include "servers/meta/operations/Squads.h"
#include "servers/meta/operations/Standings.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/ClanSaleData.h"

#include <algorithm>
#include <iterator>
#include <vector>

using namespace Meta;

namespace {

constexpr double hour = 3600;
constexpr double step = 4 * hour; // each of them does something so often

constexpr const char* names[] = {"Alba",  "Bruno", "Cleo",  "Dimo",  "Edda", "Farid", "Greta", "Hugo",  "Ines",
                                 "Jonas", "Kira",  "Lasse", "Mina",  "Nuri", "Olek",  "Petra", "Quinn", "Rosa",
                                 "Samir", "Tilda", "Ulf",   "Vera",  "Wim",  "Yara",  "Anton", "Bea",   "Caro",
                                 "Dora",  "Emil",  "Fatma", "Goran", "Hana", "Isko",  "Juno",  "Karim", "Lena"};

// From the worst to the best. Clans have some of each.
std::uint32_t PlaceOf(std::size_t index) {
    return static_cast<std::uint32_t>(index * 5 % std::size(names));
}

// What he comes back to. There are few masters, and so many beginners that newcomers meet hardly anybody else, also in
// two matches at once.
std::uint32_t UsualRating(std::size_t index) {
    const std::uint32_t place = PlaceOf(index);
    return 5 + 2 * place + place * place * place * place / 455;
}

// --- In a clan. They do it by the same requests as everybody.

template <class Request>
bool Ask(RequestServer& server, ServedPlayer& inhabitant, const Request& request) {
    return server.Answer(inhabitant, request).result == decltype(Request::Response::result){};
}

void WorkForClan(RequestServer& server, ServedPlayer& inhabitant) {
    server.Answer(inhabitant, GetMyClanMissionsRequest());
    for (const ClanMission& mission : std::vector<ClanMission>(inhabitant.clan->clan.missions)) {
        if (mission.state == ClanMission::State::Ready) {
            ClaimClanMissionRewardRequest claim;
            claim.missionId = mission.id;
            Ask(server, inhabitant, claim);
        }
        SendHeroesToClanMissionRequest send;
        send.missionId = mission.id;
        for (const Account::Hero& hero : inhabitant.account.heroes)
            if (hero.level > 0 && hero.missionId == 0)
                send.heroIds.push_back(hero.id);
        if (mission.state < ClanMission::State::Ready && !send.heroIds.empty())
            Ask(server, inhabitant, send);
    }
}

// The next thing that the clan can pay.
void SpendForClan(RequestServer& server, ServedPlayer& leader) {
    const Clan& clan = leader.clan->clan;
    BuyClanMissionSlotRequest slot;
    slot.slot = static_cast<std::uint8_t>(clan.missionSlotsCount + 1);
    BuyClanCapacityIncreaseRequest capacity;
    capacity.shopCapacityLevel = static_cast<std::uint8_t>(clan.shopCapacityLevel + 1);
    if (Ask(server, leader, slot) || Ask(server, leader, capacity))
        return;
    for (const Data::ClanShopItemDataId id : leader.clan->Offers()) {
        BuyClanShopItemRequest item;
        item.itemId = id;
        if (Ask(server, leader, item))
            return;
    }
}

void Lead(RequestServer& server, ServedPlayer& leader) {
    SpendForClan(server, leader);
    // Whoever has stayed for a while may do more.
    for (const ClanMember& member : std::vector<ClanMember>(leader.clan->clan.clanInfo.members))
        if (member.role == ClanMemberRole::Rookie && !leader.server.Player(member.info.playerId).isInhabitant) {
            ChangeClanMemberRoleRequest trust;
            trust.memberId = member.info.playerId;
            trust.role = ClanMemberRole::Advanced;
            Ask(server, leader, trust);
        }
    const auto* sale = Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>();
    if (!sale || leader.clan->saleRequesters.empty() || leader.clan->sale)
        return;
    CreateClanSaleRequest create;
    create.clanSaleId = static_cast<std::uint16_t>(sale->id);
    Ask(server, leader, create);
}

void TakePartInSale(RequestServer& server, ServedPlayer& inhabitant) {
    const auto& sale = inhabitant.clan->sale;
    const auto* data = sale ? Game::ClanSaleIdExtensions::GetData(sale->id) : nullptr;
    if (!data || data->Sales().empty() || sale->participants.contains(inhabitant.account.playerId))
        return;
    const Data::PPID id = data->Sales().front().clanSaleKitId;
    const auto* kit = Game::ProductPlacementCollection::Instance().GetItem<Game::ClanSaleKit>(id.Value());
    if (!kit)
        return;
    const Game::Price& price = Game::Price::GetActualPrice(kit->BasePrice(), kit->SalePrice());
    BuyClanSaleKitRequest buy;
    buy.productPlacementId = id;
    buy.currency = price.type;
    buy.price = static_cast<std::uint32_t>(price.Value());
    Ask(server, inhabitant, buy);
}

void LiveInClan(RequestServer& server, ServedPlayer& inhabitant) {
    WorkForClan(server, inhabitant);
    TakePartInSale(server, inhabitant);
    if (inhabitant.clan->Member(inhabitant.account.playerId)->role == ClanMemberRole::Leader)
        Lead(server, inhabitant);
}

// A clan that is met was there before: each member has brought it something, and it is spent.
void HaveWorked(ServedClan& clan) {
    constexpr std::uint64_t progressForPoint = 4;
    for (const ClanMember& member : clan.clan.clanInfo.members) {
        const auto points = static_cast<std::uint64_t>(clan.server.random.Range(40, 220));
        clan.Earn(clan.server.Player(member.info.playerId),
                  {.progress = progressForPoint * points, .points = points, .currency = points});
    }
    clan.clan.clanCurrency = 0;
}

// Some play all day long, others seldom: one match in so many steps.
int RestOf(const ServedPlayer& inhabitant) {
    return 1 + inhabitant.account.name.front() % 6;
}

// Nobody waits in a squad that everybody else has left.
void LeaveLonelySquad(ServedPlayer& inhabitant) {
    const ServedGroup* group = inhabitant.server.FindGroup(inhabitant.groupId);
    if (group && std::ranges::none_of(group->members, [&](const ServedGroup::Member& member) {
            return inhabitant.server.Player(member.id).IsOnline();
        }))
        Squads::LeaveGroup(inhabitant);
}

} // namespace

void AddInhabitants(RequestServer& server) {
    static constexpr const char* countries[] = {"DE", "FR", "US"};
    struct Founded {
        const char *name, *tag;
        int members;
    };
    static constexpr std::array clans = {Founded{"Night Owls", "OWL", 9}, Founded{"Harbor Watch", "HRB", 5},
                                         Founded{"Lone Stars", "STAR", 2}, Founded{"Low Tide", "TIDE", 12}};
    const auto& faces = Game::AvatarsDataCollection::Instance().GetItems();
    std::vector<ServedPlayer*> people;
    for (std::uint32_t i = 0; i < std::size(names); ++i) {
        ServedPlayer& player = *people.emplace_back(&Accounts::Add(server, names[i]));
        player.isInhabitant = true;
        player.account.countryCode = countries[i % std::size(countries)];
        if (!faces.empty())
            player.account.avatarId = faces[i % faces.size()]->AvatarId();
        player.account.rating = UsualRating(i);
        player.account.experience = 1'500 * (PlaceOf(i) + 1);
    }
    std::size_t next = 0;
    for (const Founded& founded : clans) {
        ServedClan& clan = Clans::Found(*people[next++], founded.name, founded.tag);
        for (int i = 1; i < founded.members; ++i)
            Clans::Enter(clan, *people[next++]);
        HaveWorked(clan);
    }
}

void Inhabitants::BuyInOverSale(ServedClan& clan) {
    ServedTown& server = clan.server;
    const auto* data = clan.sale ? Game::ClanSaleIdExtensions::GetData(clan.sale->id) : nullptr;
    if (!data || data->Sales().empty() || clan.sale->endTime > server.Now() ||
        server.calendar.livedUntil + step > clan.sale->endTime)
        return;
    for (const ClanMember& member : clan.clan.clanInfo.members)
        if (server.Player(member.info.playerId).isInhabitant)
            clan.sale->participants.try_emplace(member.info.playerId, data->Sales().front().clanSaleKitId);
}

void Inhabitants::Live(RequestServer& server, double end) {
    constexpr double longest = 7 * 24 * hour; // what was longer ago has left no trace
    double& until = server.calendar.livedUntil;
    const double now = server.Now();
    if (until == 0 || until > now) // a developer's clock goes back
        until = now;
    for (until = std::max(until, end - longest); until + step <= end; until += step) {
        const Competitions::AtOnce earning(server);
        std::size_t index = 0;
        for (ServedPlayer& player : server.Players()) {
            if (!player.isInhabitant)
                continue;
            const std::uint32_t usual = UsualRating(index++);
            LeaveLonelySquad(player);
            if (server.random.Range(0, RestOf(player)) == 0) {
                const bool hasWon = server.random.Range(0, 2) == 0;
                const bool leadsToUsual = hasWon == (player.account.rating < usual);
                Inhabitants::HasPlayed(player, server.random.Range(2, 13), hasWon, leadsToUsual);
                Competitions::AddPoints(player, CompetitionType::BattleRoyale,
                                        static_cast<std::uint32_t>(server.random.Range(0, 30)));
            }
            if (player.clan)
                LiveInClan(server, player);
        }
    }
}
