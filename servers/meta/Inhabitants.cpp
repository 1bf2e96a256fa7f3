#include "servers/meta/Inhabitants.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Competitions.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Progress.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/ClanSaleData.h"

#include <algorithm>
#include <array>
#include <cstdlib>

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
bool Ask(ServedPlayer& inhabitant, const Request& request) {
    return inhabitant.server.Answer(inhabitant, request).result == decltype(Request::Response::result){};
}

void WorkForClan(ServedPlayer& inhabitant) {
    inhabitant.server.Answer(inhabitant, GetMyClanMissionsRequest());
    for (const ClanMission& mission : std::vector<ClanMission>(inhabitant.clan->clan.missions)) {
        if (mission.state == ClanMission::State::Ready) {
            ClaimClanMissionRewardRequest claim;
            claim.missionId = mission.id;
            Ask(inhabitant, claim);
        }
        SendHeroesToClanMissionRequest send;
        send.missionId = mission.id;
        for (const Account::Hero& hero : inhabitant.account.heroes)
            if (hero.level > 0 && hero.missionId == 0)
                send.heroIds.push_back(hero.id);
        if (mission.state < ClanMission::State::Ready && !send.heroIds.empty())
            Ask(inhabitant, send);
    }
}

// The next thing that the clan can pay.
void SpendForClan(ServedPlayer& leader) {
    const Clan& clan = leader.clan->clan;
    BuyClanMissionSlotRequest slot;
    slot.slot = static_cast<std::uint8_t>(clan.missionSlotsCount + 1);
    BuyClanCapacityIncreaseRequest capacity;
    capacity.shopCapacityLevel = static_cast<std::uint8_t>(clan.shopCapacityLevel + 1);
    if (Ask(leader, slot) || Ask(leader, capacity))
        return;
    for (const Data::ClanShopItemDataId id : leader.clan->Offers()) {
        BuyClanShopItemRequest item;
        item.itemId = id;
        if (Ask(leader, item))
            return;
    }
}

void Lead(ServedPlayer& leader) {
    SpendForClan(leader);
    // Whoever has stayed for a while may do more.
    for (const ClanMember& member : std::vector<ClanMember>(leader.clan->clan.clanInfo.members))
        if (member.role == ClanMemberRole::Rookie && !leader.server.Player(member.info.playerId).isInhabitant) {
            ChangeClanMemberRoleRequest trust;
            trust.memberId = member.info.playerId;
            trust.role = ClanMemberRole::Advanced;
            Ask(leader, trust);
        }
    const auto* sale = Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>();
    if (!sale || leader.clan->saleRequesters.empty() || leader.clan->sale)
        return;
    CreateClanSaleRequest create;
    create.clanSaleId = static_cast<std::uint16_t>(sale->id);
    Ask(leader, create);
}

void TakePartInSale(ServedPlayer& inhabitant) {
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
    Ask(inhabitant, buy);
}

void LiveInClan(ServedPlayer& inhabitant) {
    WorkForClan(inhabitant);
    TakePartInSale(inhabitant);
    if (inhabitant.clan->Member(inhabitant.account.playerId)->role == ClanMemberRole::Leader)
        Lead(inhabitant);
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
        inhabitant.server.LeaveGroup(inhabitant);
}

} // namespace

void AddInhabitants(AccountServer& server) {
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
        ServedPlayer& player = *people.emplace_back(&server.AddPlayer(names[i]));
        player.isInhabitant = true;
        player.account.countryCode = countries[i % std::size(countries)];
        if (!faces.empty())
            player.account.avatarId = faces[i % faces.size()]->AvatarId();
        player.account.rating = UsualRating(i);
        player.account.experience = 1'500 * (PlaceOf(i) + 1);
    }
    std::size_t next = 0;
    for (const Founded& founded : clans) {
        ServedClan& clan = server.AddClan(*people[next++], founded.name, founded.tag);
        for (int i = 1; i < founded.members; ++i)
            server.JoinClan(*people[next++], clan);
        HaveWorked(clan);
    }
}

std::vector<ServedPlayer*> Inhabitants::FindForMatch(const std::vector<ServedPlayer*>& people, std::size_t count) {
    AccountServer& server = people.front()->server;
    std::uint32_t ratings = 0;
    for (const ServedPlayer* player : people)
        ratings += player->account.rating;
    const auto rating = static_cast<int>(ratings / people.size());
    std::vector<ServedPlayer*> free;
    for (ServedPlayer& player : server.Players())
        if (player.isInhabitant && player.groupId.empty() && !server.MatchOf(player))
            free.push_back(&player);
    // Nobody likes to fight his own clan, unless all others are much better or worse.
    const auto isOfTheirClan = [&](const ServedPlayer* inhabitant) {
        return inhabitant->clan && std::ranges::any_of(people, [&](const ServedPlayer* player) {
                   return !player->isInhabitant && player->clan == inhabitant->clan;
               });
    };
    const auto distance = [&](const ServedPlayer* player) {
        constexpr int forClan = 400;
        return std::abs(static_cast<int>(player->account.rating) - rating) + (isOfTheirClan(player) ? forClan : 0);
    };
    // When those of their strength are all in matches, a beginner would otherwise meet the masters. These have to take
    // whoever is there.
    std::erase_if(free, [&](const ServedPlayer* player) {
        return static_cast<int>(player->account.rating) > rating && distance(player) > std::max(500, rating / 2);
    });
    std::ranges::sort(free, {}, distance);
    // Not the same ones each time.
    free.resize(std::min(free.size(), count + count / 2));
    while (free.size() > count)
        free.erase(free.begin() + server.random.Range(0, static_cast<int>(free.size())));
    return free;
}

void Inhabitants::HasPlayed(ServedPlayer& inhabitant, int kills, bool hasWon, bool isRated) {
    Account& account = inhabitant.account;
    ++account.matchesCount;
    account.winsCount += hasWon;
    account.totalKills += static_cast<std::uint32_t>(kills);
    account.experience += static_cast<std::uint32_t>(10 * kills);
    if (isRated)
        Goods::ChangeRating(account, hasWon);
    for (const CompetitionType type : {CompetitionType::Event, CompetitionType::Clan})
        inhabitant.server.AddCompetitionPoints(inhabitant, type,
                                               static_cast<std::uint32_t>(5 * kills) + (hasWon ? 10 : 0));
}

void Inhabitants::BuyInOverSale(ServedClan& clan) {
    AccountServer& server = clan.server;
    const auto* data = clan.sale ? Game::ClanSaleIdExtensions::GetData(clan.sale->id) : nullptr;
    if (!data || data->Sales().empty() || clan.sale->endTime > server.Now() ||
        server.calendar.livedUntil + step > clan.sale->endTime)
        return;
    for (const ClanMember& member : clan.clan.clanInfo.members)
        if (server.Player(member.info.playerId).isInhabitant)
            clan.sale->participants.try_emplace(member.info.playerId, data->Sales().front().clanSaleKitId);
}

void Inhabitants::Live(AccountServer& server, double end) {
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
                HasPlayed(player, server.random.Range(2, 13), hasWon, leadsToUsual);
                server.AddCompetitionPoints(player, CompetitionType::BattleRoyale,
                                            static_cast<std::uint32_t>(server.random.Range(0, 30)));
            }
            if (player.clan)
                LiveInClan(player);
        }
    }
}
