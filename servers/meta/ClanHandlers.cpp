#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Names.h"
#include "servers/meta/Progress.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/ClanMissionData.h"
#include "social/clan/ClanSaleData.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <cmath>
#include <functional>

using namespace Meta;
using Game::ClansConfig;

namespace {

constexpr double secondsOfDay = 86'400;

const ClansConfig& Config() {
    return ClansConfig::Instance();
}

const ClansConfig::ClanMemberPermissionSet PermissionsOf(ServedPlayer& player) {
    return Config().GetPermissionSet(player.clan->clan.clanInfo.entryPolicy,
                                     player.clan->Member(player.account.playerId)->role);
}

ServedClan* FindClan(AccountServer& server, const std::string& id) {
    for (const auto& clan : server.Clans())
        if (clan->clan.clanInfo.clanId == id)
            return clan.get();
    return nullptr;
}

void SetCapacity(Clan& clan) {
    clan.clanInfo.capacity = static_cast<std::uint16_t>(
        Config().defaultMembersLimitValue +
        Config().membersLimitIncrement * (clan.donationCapacityLevel + std::uint32_t{clan.shopCapacityLevel}));
}

// Every member but the one who gets it with his answer is told.
void Changed(ServedClan& clan, const ServedPlayer* but = nullptr) {
    ++clan.clan.version;
    for (const ClanMember& member : clan.clan.clanInfo.members) {
        if (ServedPlayer& player = clan.server.Player(member.info.playerId); &player != but)
            clan.server.TellClan(player);
    }
}

void CountWork(ServedClan& clan, int missionId);

void Enter(ServedClan& clan, ServedPlayer& player, ClanMemberRole role) {
    ClanMember& member = clan.clan.clanInfo.members.emplace_back();
    member.info.playerId = player.account.playerId;
    member.role = role;
    player.clan = &clan;
    ++player.membershipVersion;
    ++player.account.clanParticipationCount;
    player.clanInvites.clear();
    Progress::Count(player, Game::QuestCounter::Type::ClanJoined);
    Changed(clan, &player);
}

void Leave(ServedPlayer& player) {
    ServedClan& clan = *player.clan;
    std::vector<ClanMember>& members = clan.clan.clanInfo.members;
    const bool wasLeader = clan.Member(player.account.playerId)->role == ClanMemberRole::Leader;
    std::erase_if(members, [&](const ClanMember& member) { return member.info.playerId == player.account.playerId; });
    if (wasLeader && !members.empty())
        members.front().role = ClanMemberRole::Leader;
    for (Account::Hero& hero : player.account.heroes)
        if (const int mission = std::exchange(hero.missionId, std::uint16_t{0}))
            clan.work[mission].heroes.erase(player.account.playerId);
    for (const ClanMission& mission : std::vector<ClanMission>(clan.clan.missions))
        CountWork(clan, mission.id);
    player.clan = nullptr;
    ++player.membershipVersion;
    player.leftClanAt = player.server.Now();
    if (members.empty())
        std::erase_if(player.server.Clans(), [&](const auto& other) { return other.get() == &clan; });
    else
        Changed(clan);
}

ServedClan& Found(ServedPlayer& leader, ClanInfo info) {
    AccountServer& server = leader.server;
    ServedClan& clan = *server.Clans().emplace_back(std::make_unique<ServedClan>(server));
    clan.clan.clanInfo = std::move(info);
    clan.clan.clanInfo.clanId = server.NewId("clan");
    clan.clan.missionSlotsCount = 1;
    SetCapacity(clan.clan);
    Enter(clan, leader, ClanMemberRole::Leader);
    return clan;
}

// 0 when he may join at once.
std::uint32_t JoinTimeout(const ServedPlayer& player) {
    const double until = player.leftClanAt == 0 ? 0 : player.leftClanAt + Config().clanJoinCooldownDays * secondsOfDay;
    return static_cast<std::uint32_t>(std::max(0.0, until - player.server.Now()));
}

template <class Result, class Request>
Result CheckText(const Request& request) {
    const auto isLong = [](const std::string& text, std::uint32_t limit) {
        return text.empty() || Names::Length(text) > limit;
    };
    if (isLong(request.name, Config().clanNameCharsLimit))
        return Result::WrongClanNameLength;
    if (isLong(request.tag, Config().clanTagCharsLimit))
        return Result::WrongTagLength;
    if (Names::Length(request.message) > Config().clanMessageCharsLimit)
        return Result::InvalidInput;
    if (request.name == "Admin" || !Names::IsReadable(request.name))
        return Result::BannedClanName;
    return request.tag == "ADM" || !Names::IsReadable(request.tag) ? Result::BannedTag : Result::Success;
}

// --- Members

template <class Result, class Response>
bool MayJoin(const ServedPlayer& player, const ServedClan& clan, Response& response) {
    const ClanInfo& info = clan.clan.clanInfo;
    if (player.clan)
        response.result = Result::AlreadyInClan;
    else if (info.members.size() >= info.capacity)
        response.result = Result::ClanIsFull;
    else if (player.account.rating < info.minRating)
        response.result = Result::NotEnoughRating;
    else if ((response.remainingSeconds = JoinTimeout(player)) > 0)
        response.result = Result::ClanJoiningTimeout;
    return response.result == Result::Success;
}

void UpdateClan(ServedPlayer& player, const UpdateClanRequest& request, UpdateClanRequest::Response& response) {
    using enum UpdateClanRequest::ResponseType;
    using Attribute = UpdateClanRequest::Attribute;
    if (!player.clan) {
        response.result = NotPermitted;
        return;
    }
    const auto may = PermissionsOf(player);
    ClanInfo& info = player.clan->clan.clanInfo;
    const auto set = [&](bool isAllowed, auto& field, const auto& value) {
        if (!isAllowed)
            response.result = NotPermitted;
        else
            field = value;
    };
    UpdateClanRequest whole = request; // what isn't changed passes the check
    if (request.attribute != Attribute::Name)
        whole.name = info.name;
    if (request.attribute != Attribute::Tag)
        whole.tag = info.tag;
    if (request.attribute != Attribute::Message)
        whole.message = info.message;
    response.result = CheckText<UpdateClanRequest::ResponseType>(whole);
    if (response.result != Success)
        return;
    switch (request.attribute) {
    case Attribute::Country:
        set(may.clanCountry, info.country, request.country);
        break;
    case Attribute::Name:
        set(may.clanName, info.name, request.name);
        break;
    case Attribute::Tag:
        set(may.clanTag, info.tag, request.tag);
        break;
    case Attribute::IconId:
        set(may.clanIcon, info.iconId, request.iconId);
        break;
    case Attribute::FlagId:
        set(may.clanFlag, info.flagId, request.flagId);
        break;
    case Attribute::EntryPolicy:
        set(may.clanEntryPolicy, info.entryPolicy, request.entryPolicy);
        break;
    case Attribute::MinRating:
        set(may.clanMinRating, info.minRating, request.minRating);
        break;
    case Attribute::Message:
        set(may.clanMessage, info.message, request.message);
        break;
    }
    if (response.result == Success)
        Changed(*player.clan, &player);
}

void AddMembership(AccountServer& server) {
    server.On<CreateClanRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        response.result = player.clan ? CreateClanRequest::ResponseType::AlreadyInClan
                                      : CheckText<CreateClanRequest::ResponseType>(request);
        if (response.result != CreateClanRequest::ResponseType::Success)
            return;
        ClanInfo info;
        info.country = request.country;
        info.name = request.name;
        info.tag = request.tag;
        info.iconId = request.iconId;
        info.flagId = request.flagId;
        info.entryPolicy = request.entryPolicy;
        info.minRating = request.minRating;
        info.message = request.message;
        Found(player, std::move(info));
    });
    server.On<JoinClanRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum JoinClanRequest::ResponseType;
        ServedClan* clan = FindClan(player.server, request.clanId);
        if (!clan || clan->clan.clanInfo.entryPolicy == ClanEntryPolicy::Private)
            response.result = ClanIsPrivate;
        else if (MayJoin<JoinClanRequest::ResponseType>(player, *clan, response))
            Enter(*clan, player, ClanMemberRole::Rookie);
    });
    server.On<JoinSuitableClanRequest>([](ServedPlayer& player, const auto&, auto& response) {
        response.result = JoinSuitableClanRequest::ResponseType::FailedToJoinSuitableClan;
        for (const auto& clan : player.server.Clans()) {
            JoinClanRequest::Response check;
            if (clan->clan.clanInfo.entryPolicy == ClanEntryPolicy::Public &&
                MayJoin<JoinClanRequest::ResponseType>(player, *clan, check)) {
                response.result = JoinSuitableClanRequest::ResponseType::Success;
                Enter(*clan, player, ClanMemberRole::Rookie);
                return;
            }
        }
    });
    server.On<SendClanInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum SendClanInviteRequest::ResponseType;
        ServedPlayer* found = player.server.Find(request.inviteeId);
        if (!found)
            return; // a bot, who never answers
        ServedPlayer& invitee = *found;
        if (!player.clan || !PermissionsOf(player).invite)
            response.result = InviteDenied;
        else if (invitee.clan)
            response.result = AlreadyInClan;
        else if (invitee.account.rating < player.clan->clan.clanInfo.minRating)
            response.result = NotEnoughRating;
        else if (invitee.isInhabitant)
            Enter(*player.clan, invitee, ClanMemberRole::Rookie);
        else {
            invitee.clanInvites.push_back({player.Info(), player.clan->Preview()});
            ClanInvitesEvent event;
            event.invites = invitee.clanInvites;
            player.server.Push(invitee, event);
        }
    });
    server.On<RespondToClanInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum RespondToClanInviteRequest::ResponseType;
        response.accept = request.accept;
        const bool isInvited = std::erase_if(player.clanInvites, [&](const ClanInvite& invite) {
                                   return invite.clan.clanId == request.clanId;
                               }) > 0;
        ServedClan* clan = FindClan(player.server, request.clanId);
        if (request.accept && (!isInvited || !clan))
            response.result = ClanInviteExpired;
        else if (request.accept && MayJoin<RespondToClanInviteRequest::ResponseType>(player, *clan, response))
            Enter(*clan, player, ClanMemberRole::Rookie);
        response.invites = player.clanInvites;
    });
    server.On<LeaveClanRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        if (player.clan && player.clan->clan.clanInfo.members.size() == 1 && !request.ignoreLastMember)
            response.result = LeaveClanRequest::ResponseType::LastMember;
        else if (player.clan)
            Leave(player);
    });
    server.On<KickClanMemberRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum KickClanMemberRequest::ResponseType;
        const ClanMember* member = player.clan ? player.clan->Member(request.memberId) : nullptr;
        if (!member || !PermissionsOf(player).kick ||
            member->role <= player.clan->Member(player.account.playerId)->role) {
            response.result = NotPermitted;
            return;
        }
        ServedPlayer& kicked = player.server.Player(request.memberId);
        Leave(kicked);
        ClanKickEvent event;
        event.membershipVersion = kicked.membershipVersion;
        event.account = kicked.account;
        player.server.Push(kicked, event);
        InboxMessage message;
        message.type = InboxMessage::Type::KickedOutOfClan;
        message.bindings = {player.clan->clan.clanInfo.name};
        player.server.SendMail(kicked, InboxType::Event, message);
    });
    server.On<ChangeClanMemberRoleRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        ClanMember* member = player.clan ? player.clan->Member(request.memberId) : nullptr;
        if (!member || !PermissionsOf(player).changeRole || request.memberId == player.account.playerId ||
            request.role > ClanMemberRole::Rookie) {
            response.result = ChangeClanMemberRoleRequest::ResponseType::NotPermitted;
            return;
        }
        member->role = request.role;
        if (request.role == ClanMemberRole::Leader) // there is one
            player.clan->Member(player.account.playerId)->role = ClanMemberRole::Advanced;
        Changed(*player.clan, &player);
    });
    server.On<UpdateClanRequest>(UpdateClan);
}

// --- Looking at clans

void AddLists(AccountServer& server) {
    const auto list = [](AccountServer& server, const std::string& country, std::string_view query) {
        std::vector<ClanPreviewInfo> clans;
        for (const auto& clan : server.Clans()) {
            const ClanInfo& info = clan->clan.clanInfo;
            if ((country.empty() || info.country == country) &&
                (info.name.find(query) != std::string::npos || info.tag == query))
                clans.push_back(clan->Preview());
        }
        std::ranges::sort(clans, std::greater(), &ClanPreviewInfo::clanPoints);
        return clans;
    };
    server.On<SearchClansRequest>([list](ServedPlayer& player, const auto& request, auto& response) {
        response.clans = list(player.server, request.country, request.query);
    });
    server.On<GetClanRecommendationsRequest>([list](ServedPlayer& player, const auto& request, auto& response) {
        response.clans = list(player.server, request.country, "");
        if (response.clans.empty()) // better others than none
            response.clans = list(player.server, "", "");
    });
    server.On<GetClanLeaderboardRequest>([list](ServedPlayer& player, const auto& request, auto& response) {
        response.clans = list(player.server, request.country, "");
    });
    server.On<GetClanInfoRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        if (const ServedClan* clan = FindClan(player.server, request.clanId))
            response.clan = clan->AsSeen().clanInfo;
    });
    server.On<GetMyClanRequest>([](ServedPlayer& player, const auto&, auto&) { player.server.TellClan(player); });
}

// --- Missions

KitReward PersonalReward(const Game::ClanMissionData& data) {
    using enum Game::ClanMissionData::PersonalReward;
    constexpr ItemRarity rarities[] = {ItemRarity::Common, ItemRarity::Uncommon, ItemRarity::Rare, ItemRarity::Epic,
                                       ItemRarity::Legendary};
    if (data.PersonalRewardType() <= HardCurrency)
        return Goods::Money(data.PersonalRewardType() == HardCurrency ? Currency::Hard : Currency::Soft,
                            data.PersonalRewardValue());
    KitReward reward;
    reward.type = KitRewardType::Intels;
    reward.rarity = rarities[static_cast<int>(data.PersonalRewardType()) - static_cast<int>(CommonIntel)];
    reward.amount = static_cast<std::uint32_t>(data.PersonalRewardValue());
    return reward;
}

// All who work on it come home.
std::vector<ServedPlayer*> CallHome(ServedClan& clan, int missionId) {
    std::vector<ServedPlayer*> workers;
    for (const auto& [id, heroes] : std::exchange(clan.work[missionId].heroes, {})) {
        if (heroes.empty())
            continue;
        ServedPlayer& worker = *workers.emplace_back(&clan.server.Player(id));
        for (const Data::HeroId hero : heroes)
            Goods::Of(worker.account.heroes, hero).missionId = 0;
    }
    clan.work[missionId].pointsPerDay = 0;
    return workers;
}

// The clan and everybody who worked on it are paid. Who asked for it hears of it with his answer.
void PayMission(ServedClan& clan, ClanMission& mission, const ServedPlayer* but = nullptr) {
    const auto* data = Game::ClanMissionsPoolsDataCollection::Instance().GetClanMission(mission.id);
    mission.state = ClanMission::State::RewardClaimed;
    if (!data)
        return;
    const auto reward = static_cast<std::uint64_t>(data->ClanReward());
    clan.clan.clanInfo.clanPoints += reward;
    clan.clan.clanCurrency += reward;
    for (ServedPlayer* worker : CallHome(clan, mission.id)) {
        Goods::Grant(*worker, PersonalReward(*data));
        if (worker != but)
            clan.server.Tell(*worker);
    }
}

int SlotPrice(int slot) {
    const auto& pools = Game::ClanMissionsPoolsDataCollection::Instance().PoolLevels();
    return slot < static_cast<int>(pools.size()) ? pools[static_cast<std::size_t>(slot)]->Price() : -1;
}

// What the heroes have done until then. Only whole points count.
void CountProgress(ServedClan& clan, double until) {
    for (ClanMission& mission : clan.clan.missions) {
        ServedClan::Work& work = clan.work[mission.id];
        if (mission.state == ClanMission::State::RewardClaimed)
            continue;
        const double perSecond = work.pointsPerDay / secondsOfDay;
        const double gained = std::floor(std::max(0.0, until - work.since) * perSecond);
        work.since = perSecond > 0 ? work.since + gained / perSecond : until;
        mission.progress =
            static_cast<std::uint32_t>(std::min<double>(mission.requiredProgress, mission.progress + gained));
        const double left = mission.requiredProgress - mission.progress;
        mission.completionTimeout =
            perSecond > 0 ? static_cast<std::uint64_t>(std::max(0.0, left / perSecond - (until - work.since))) : 0;
        mission.state = left == 0       ? ClanMission::State::Ready
                        : perSecond > 0 ? ClanMission::State::HasHeroes
                                        : ClanMission::State::HasNoHeroes;
    }
}

// Nobody loses what he has worked for.
void EndMissions(ServedClan& clan) {
    CountProgress(clan, clan.missionsUntil);
    for (ClanMission& mission : clan.clan.missions)
        if (mission.state == ClanMission::State::Ready)
            PayMission(clan, mission);
        else
            for (ServedPlayer* worker : CallHome(clan, mission.id))
                clan.server.Tell(*worker);
    clan.clan.missions.clear();
    clan.work.clear();
}

// One for each slot, and new ones every day.
void UpdateMissions(ServedClan& clan) {
    const double now = clan.server.Now();
    if (clan.missionsUntil <= now) {
        EndMissions(clan);
        clan.missionsUntil = now + secondsOfDay;
    }
    const auto& pools = Game::ClanMissionsPoolsDataCollection::Instance().PoolLevels();
    for (std::size_t slot = clan.clan.missions.size(); slot < clan.clan.missionSlotsCount && slot < pools.size();
         ++slot) {
        const auto& choice = pools[slot]->ClanMissions();
        if (choice.empty())
            continue;
        const auto& data = choice[static_cast<std::size_t>(now / secondsOfDay) % choice.size()];
        ClanMission& mission = clan.clan.missions.emplace_back();
        mission.id = static_cast<std::uint16_t>(data.Id());
        mission.requiredProgress = static_cast<std::uint32_t>(data.ProgressPointsToComplete());
    }
    CountProgress(clan, now);
    clan.clan.missionsTimeout = static_cast<std::uint32_t>(clan.missionsUntil - now);
}

void TellMissions(ServedPlayer& player) {
    UpdateMissions(*player.clan);
    ClanMissionsChangedEvent event;
    event.membershipVersion = player.membershipVersion;
    event.clanVersion = player.clan->clan.version;
    event.missionsTimeout = player.clan->clan.missionsTimeout;
    event.missions = player.clan->clan.missions;
    event.account = player.account;
    player.server.Push(player, event);
}

void CountWork(ServedClan& clan, int missionId) {
    UpdateMissions(clan); // with those who have worked until now
    const Game::ClanMissionData* data = Game::ClanMissionsPoolsDataCollection::Instance().GetClanMission(missionId);
    ServedClan::Work& work = clan.work[missionId];
    work.pointsPerDay = 0;
    for (const auto& [player, heroes] : work.heroes)
        for (const Data::HeroId id : heroes) {
            const Account::Hero& hero = Goods::Of(clan.server.Player(player).account.heroes, id);
            if (const Game::HeroData* of = Game::HeroIdExtensions::GetData(id); data && of)
                work.pointsPerDay +=
                    data->GetHeroProgressPower(*of, hero.level, {hero.talents.begin(), hero.talents.end()});
        }
    UpdateMissions(clan);
}

void TakeHome(ServedPlayer& player, int missionId, const std::vector<Data::HeroId>& heroes) {
    std::vector<Data::HeroId>& at = player.clan->work[missionId].heroes[player.account.playerId];
    for (const Data::HeroId id : heroes) {
        std::erase(at, id);
        Goods::Of(player.account.heroes, id).missionId = 0;
    }
}

void AddMissions(AccountServer& server) {
    server.On<GetMyClanMissionsRequest>([](ServedPlayer& player, const auto&, auto&) {
        if (player.clan)
            TellMissions(player);
    });
    server.On<SendHeroesToClanMissionRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum SendHeroesToClanMissionRequest::ResponseType;
        if (!player.clan) {
            response.result = NoClan;
            return;
        }
        UpdateMissions(*player.clan);
        const ClanMission* mission = Goods::Find(player.clan->clan.missions, request.missionId);
        if (!mission || mission->state >= ClanMission::State::Failed) {
            response.result = MissionIsFinished;
            return;
        }
        for (const Data::HeroId id : request.heroIds)
            if (const Account::Hero* hero = Goods::Find(player.account.heroes, id);
                !hero || hero->level == 0 || hero->missionId != 0) {
                response.result = HeroIsBusy;
                return;
            }
        for (const Data::HeroId id : request.heroIds) {
            Goods::Of(player.account.heroes, id).missionId = request.missionId;
            player.clan->work[request.missionId].heroes[player.account.playerId].push_back(id);
        }
        CountWork(*player.clan, request.missionId);
        Changed(*player.clan, &player);
    });
    server.On<TakeHeroesFromClanMissionsRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (!player.clan)
            return;
        for (const auto& [missionId, heroes] : request.heroesFromClanMissions) {
            TakeHome(player, missionId, heroes);
            CountWork(*player.clan, missionId);
        }
        Changed(*player.clan, &player);
    });
    server.On<ClaimClanMissionRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        if (player.clan)
            UpdateMissions(*player.clan);
        ClanMission* mission = player.clan ? Goods::Find(player.clan->clan.missions, request.missionId) : nullptr;
        if (!mission || mission->state != ClanMission::State::Ready) {
            response.result = ClaimClanMissionRewardRequest::ResponseType::Failure;
            return;
        }
        PayMission(*player.clan, *mission, &player);
        Changed(*player.clan, &player);
    });
    // Called back from his mission at once.
    server.On<WakeUpHeroRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum WakeUpHeroRequest::ResponseType;
        const Game::HeroData* data = Game::HeroIdExtensions::GetData(Data::HeroId(request.heroId));
        Account::Hero* hero = Goods::Find(player.account.heroes, Data::HeroId(request.heroId));
        if (!data || !hero || hero->missionId == 0 || !player.clan)
            response.result = HeroIsNotOnRest;
        else if (!Goods::Pay(player.account, Currency::Hard, Config().GetWakeUpPrice(data->rarity)))
            response.result = NotEnoughCurrency;
        else
            TakeHome(player, hero->missionId, {hero->id});
    });
}

// --- What the clan buys

template <class Request>
void OnClanPurchase(AccountServer& server, std::function<int(ServedPlayer&, const Request&)> price,
                    std::function<void(Clan&, const Request&)> give) {
    using Result = decltype(Request::Response::result);
    server.On<Request>([=](ServedPlayer& player, const Request& request, auto& response) {
        const int cost = player.clan ? price(player, request) : 0;
        if (!player.clan || player.clan->Member(player.account.playerId)->role != ClanMemberRole::Leader)
            response.result = Result::NotPermitted;
        else if (cost < 0)
            response.result = Result::AlreadyPurchased;
        else if (player.clan->clan.clanCurrency < static_cast<std::uint64_t>(cost))
            response.result = Result::NotEnoughClanCurrency;
        else {
            player.clan->clan.clanCurrency -= static_cast<std::uint64_t>(cost);
            give(player.clan->clan, request);
            SetCapacity(player.clan->clan);
            UpdateMissions(*player.clan);
            Changed(*player.clan, &player);
        }
    });
}

template <class Request>
void OnShopItem(AccountServer& server) {
    OnClanPurchase<Request>(
        server,
        [](ServedPlayer& player, const Request& request) {
            const auto& owned = player.clan->clan.itemIds;
            const auto* item = Game::ClanShopItemDataIdExtensions::GetData(request.itemId);
            const bool isOwned =
                std::ranges::find(owned, static_cast<std::uint32_t>(request.itemId.Value())) != owned.end();
            return !item || isOwned ? -1 : item->basePrice;
        },
        [](Clan& clan, const Request& request) {
            clan.itemIds.push_back(static_cast<std::uint32_t>(request.itemId.Value()));
        });
}

void AddTrade(AccountServer& server) {
    OnClanPurchase<BuyClanCapacityIncreaseRequest>(
        server,
        [](ServedPlayer& player, const auto& request) {
            const auto& prices = Config().shopMembersLimitLevelPrices;
            const std::size_t level = player.clan->clan.shopCapacityLevel;
            return request.shopCapacityLevel != level + 1 || level >= prices.size() ? -1 : prices[level];
        },
        [](Clan& clan, const auto&) { ++clan.shopCapacityLevel; });
    OnClanPurchase<BuyClanMissionSlotRequest>(
        server,
        [](ServedPlayer& player, const auto& request) {
            const int slots = player.clan->clan.missionSlotsCount;
            return request.slot == slots + 1 ? SlotPrice(slots) : -1;
        },
        [](Clan& clan, const auto&) { ++clan.missionSlotsCount; });
    OnClanPurchase<BuyClanTagColorRequest>(
        server,
        [](ServedPlayer& player, const auto& request) {
            const auto& colors = Config().tagColors;
            const bool isNext = request.color == player.clan->clan.clanInfo.tagColor + 1;
            return isNext && request.color < colors.size() ? colors[request.color].price : -1;
        },
        [](Clan& clan, const auto& request) { clan.clanInfo.tagColor = request.color; });
    OnShopItem<BuyClanShopItemRequest>(server);
    OnShopItem<BuyEliteClanShopItemRequest>(server);
    server.On<DonateToIncreaseClanCapacityRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum DonateToIncreaseClanCapacityRequest::ResponseType;
        const auto& levels = Config().donationMembersLimitLevels;
        if (!player.clan) {
            response.result = NoClan;
            return;
        }
        Clan& clan = player.clan->clan;
        if (request.donationCapacityLevel != clan.donationCapacityLevel ||
            clan.donationCapacityLevel >= levels.size()) {
            response.result = AlreadyIncreased;
            return;
        }
        const auto& level = levels[clan.donationCapacityLevel];
        const bool isSoft = level.priceType == Currency::Soft;
        if (!Goods::Pay(player.account, level.priceType, level.portionPriceValue)) {
            response.result = isSoft ? NotEnoughSoftCurrency : NotEnoughHardCurrency;
            return;
        }
        const auto portion = static_cast<std::uint64_t>(level.portionPriceValue);
        ClanMember& member = *player.clan->Member(player.account.playerId);
        (isSoft ? member.clanSoftDonations : member.clanHardDonations) += portion;
        std::uint64_t& collected = isSoft ? clan.softCurrency : clan.hardCurrency;
        collected += portion;
        if (collected >= static_cast<std::uint64_t>(level.requiredPriceValue)) {
            collected = 0;
            ++clan.donationCapacityLevel;
            SetCapacity(clan);
        }
        Changed(*player.clan, &player);
    });
}

// --- Sales

void TellSale(ServedClan& clan, const ServedPlayer* but = nullptr) {
    for (const ClanMember& member : clan.clan.clanInfo.members)
        if (ServedPlayer& player = clan.server.Player(member.info.playerId); &player != but) {
            ClanSaleStateChangedEvent event;
            event.clanSaleState = clan.SaleFor(player);
            clan.server.Push(player, event);
        }
}

bool IsSaleOn(const ServedPlayer& player) {
    return player.clan && player.clan->sale && player.clan->sale->endTime > player.server.Now();
}

// In each run of the schedule a clan has as many again.
void RenewSales(ServedClan& clan) {
    const auto* entry = Game::ScheduleConfig::Instance().GetCurrentEntry<Game::ClanSaleData>();
    if (entry && Calendar::HasBegunAnew(clan.runs, *entry))
        clan.finishedSales = 0;
}

// The leader hears of it when enough members have asked.
void AskForSale(ServedPlayer& player) {
    ServedClan& clan = *player.clan;
    if (!clan.saleRequesters.insert(player.account.playerId).second)
        return;
    TellSale(clan, &player);
    const auto* data = Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>();
    const int threshold = data ? Goods::Field<int>(*data, "_requestNotificationThreshold") : 0;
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
    const auto* data = IsSaleOn(player) ? Game::ClanSaleIdExtensions::GetData(player.clan->sale->id) : nullptr;
    const bool canBuy = data && kit && !player.clan->sale->participants.contains(player.account.playerId) &&
                        player.saleParticipations < Goods::Field<int>(*data, "_maxSaleParticipationCount");
    response.result = canBuy
                          ? Goods::Buy(player, Game::Price::GetActualPrice(kit->BasePrice(), kit->SalePrice()), request)
                          : BuyResult::PurchaseUnavailable;
    if (response.result == BuyResult::Success) {
        player.clan->sale->participants[player.account.playerId] = request.productPlacementId;
        ++player.saleParticipations;
        Goods::Reward(player, Goods::Field<Data::KitItemsListId>(*kit, "_itemsListId"), response);
        TellSale(*player.clan, &player);
    }
    if (player.clan)
        response.clanSaleState = player.clan->SaleFor(player);
}

void AddSales(AccountServer& server) {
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
        else if (player.clan->finishedSales >= Goods::Field<int>(*data, "_maxSalesCount"))
            response.result = SaleCountExhausted;
        else {
            player.clan->sale = {.id = data->ClanSaleId(),
                                 .endTime = static_cast<std::uint32_t>(player.server.Now() + data->Duration())};
            ++player.clan->finishedSales;
            player.clan->saleRequesters.clear();
            TellSale(*player.clan, &player);
        }
        response.clanSaleState = stateOf(player);
    });
    server.On<BuyClanSaleKitRequest>(BuySaleKit);
    server.On<GetClanSaleParticipantsRequest>([](ServedPlayer& player, const auto&, auto& response) {
        if (!player.clan) {
            response.result = GetClanSaleParticipantsRequest::ResultType::Failure;
            return;
        }
        for (const ClanMember& member : player.clan->clan.clanInfo.members) {
            const std::string& id = member.info.playerId;
            const bool takesPart = player.clan->sale && player.clan->sale->participants.contains(id);
            (takesPart ? response.activeParticipants : response.inactiveParticipants)
                .push_back(player.server.Player(id).account.name);
        }
        for (const std::string& id : player.clan->saleRequesters)
            response.requesters.push_back(player.server.Player(id).account.name);
    });
    server.On<ClaimClanSaleGiftRequest>([stateOf](ServedPlayer& player, const auto&, auto& response) {
        using enum ClaimClanSaleGiftRequest::ResponseType;
        const auto* data = IsSaleOn(player) ? Game::ClanSaleIdExtensions::GetData(player.clan->sale->id) : nullptr;
        if (!data)
            response.result = Failure;
        else if (!player.clan->sale->gifted.insert(player.account.playerId).second)
            response.result = RewardHadBeenClaimed;
        else
            Goods::Reward(player, Goods::ListOf(player, data->GiftReward()), response);
        response.state = stateOf(player);
    });
}

// --- For developers

std::set<std::string> SomeMembers(const ServedClan& clan, int count) {
    std::set<std::string> ids;
    for (const ClanMember& member : clan.clan.clanInfo.members)
        if (std::ssize(ids) < count)
            ids.insert(member.info.playerId);
    return ids;
}

void GenerateMembers(ServedClan& clan, int count) {
    for (int i = 0; i < count && clan.clan.clanInfo.members.size() < clan.clan.clanInfo.capacity; ++i)
        Enter(clan, clan.server.AddPlayer("Recruit " + std::to_string(clan.clan.clanInfo.members.size())),
              ClanMemberRole::Rookie);
}

void Cheat(ServedPlayer& player, const UseClanCheatRequest& request, UseClanCheatRequest::Response& response) {
    const int value = request.parameters.empty() ? 0 : std::atoi(request.parameters.front().c_str());
    const auto count = static_cast<std::uint8_t>(value);
    ServedClan* clan = player.clan;
    const bool isAboutSale =
        request.type == CheatType::ParticipateInClanSale || request.type == CheatType::MoveClanSaleEndTime;
    if (!clan || (isAboutSale && !IsSaleOn(player))) {
        response.result = UseClanCheatRequest::ResponseType::CheatError;
        return;
    }
    switch (request.type) {
    case CheatType::ExpireClanMissions:
        clan->missionsUntil = 0;
        return UpdateMissions(*clan);
    case CheatType::GenerateClanMembers:
        return GenerateMembers(*clan, value);
    case CheatType::GiveClanCurrency:
        clan->clan.clanCurrency += static_cast<std::uint64_t>(value);
        return;
    case CheatType::ParticipateInClanSale:
        for (const std::string& id : SomeMembers(*clan, value))
            clan->sale->participants.try_emplace(id);
        break;
    case CheatType::MoveClanSaleEndTime:
        clan->sale->endTime += static_cast<std::uint32_t>(value);
        break;
    case CheatType::SetClanSaleCount:
        clan->finishedSales = count;
        break;
    case CheatType::SetClanSaleParticipationCount:
        player.saleParticipations = count;
        break;
    case CheatType::SetClanSaleRequestersCount:
        clan->saleRequesters = SomeMembers(*clan, value);
        break;
    default:
        response.result = UseClanCheatRequest::ResponseType::CheatError;
        return;
    }
    TellSale(*clan);
}

} // namespace

Clan ServedClan::AsSeen() const {
    Clan seen = clan;
    for (ClanMember& member : seen.clanInfo.members)
        member.info = server.Player(member.info.playerId).Info();
    for (const Data::ClanShopItemDataId id : Config().clanShopItemIds)
        if (const auto* item = Game::ClanShopItemDataIdExtensions::GetData(id))
            seen.shopItems.push_back(
                {static_cast<std::uint32_t>(id.Value()), static_cast<std::uint32_t>(item->basePrice)});
    seen.shopTimeout = static_cast<std::uint32_t>(secondsOfDay);
    return seen;
}

ClanPreviewInfo ServedClan::Preview() const {
    const ClanInfo& info = clan.clanInfo;
    ClanPreviewInfo preview;
    preview.clanId = info.clanId;
    preview.country = info.country;
    preview.name = info.name;
    preview.tag = info.tag;
    preview.tagColor = info.tagColor;
    preview.iconId = info.iconId;
    preview.entryPolicy = info.entryPolicy;
    preview.minRating = info.minRating;
    preview.clanPoints = info.clanPoints;
    preview.membersCount = static_cast<std::uint16_t>(info.members.size());
    preview.capacity = info.capacity;
    return preview;
}

ClanSaleState ServedClan::SaleFor(const ServedPlayer& player) const {
    const std::string& id = player.account.playerId;
    ClanSaleState state;
    state.activeClanStatus = {.clanId = clan.clanInfo.clanId,
                              .finishedSalesCount = finishedSales,
                              .requestersCount = static_cast<std::uint8_t>(saleRequesters.size()),
                              .hasRequested = saleRequesters.contains(id)};
    state.participationCount = player.saleParticipations;
    if (!sale || sale->endTime <= server.Now())
        return state;
    ClanSaleState::ClanSale& running = state.activeClanSale.emplace(ClanSaleState::ClanSale());
    running.clanSaleId = sale->id;
    if (const auto bought = sale->participants.find(id); bought != sale->participants.end())
        running.kitId = bought->second;
    running.endTime = sale->endTime;
    running.participantCount = static_cast<std::uint8_t>(sale->participants.size());
    running.isGiftClaimed = sale->gifted.contains(id);
    return state;
}

void ServedClan::EndSale() {
    if (!sale || sale->endTime > server.Now())
        return;
    const Sale over = *std::exchange(sale, {});
    const auto* data = Game::ClanSaleIdExtensions::GetData(over.id);
    for (const auto& [id, kit] : over.participants)
        for (const auto& offered : data ? data->Sales() : std::vector<Game::ClanSaleData::Sale>()) {
            const Game::ClanSaleData::MilestoneSettings* reached = nullptr;
            for (const Game::ClanSaleData::Milestone& milestone : data->Milestones())
                if (std::ssize(over.participants) >= milestone.threshold)
                    reached = offered.GetMilestoneSettings(milestone.id);
            ServedPlayer* player = server.Find(id);
            if (!player || !reached || offered.clanSaleKitId != kit)
                continue;
            InboxMessage message;
            message.type = InboxMessage::Type::ClanSaleReward;
            message.rewards = Goods::Draw(*player, Goods::ListOf(*player, reached->reward));
            if (!message.rewards.empty())
                server.SendMail(*player, InboxType::Event, std::move(message));
        }
    TellSale(*this);
}

ClanMember* ServedClan::Member(std::string_view playerId) {
    for (ClanMember& member : clan.clanInfo.members)
        if (member.info.playerId == playerId)
            return &member;
    return nullptr;
}

ServedClan& AccountServer::AddClan(ServedPlayer& leader, std::string_view name, std::string_view tag) {
    ClanInfo info;
    info.name = name;
    info.tag = tag;
    info.country = leader.account.countryCode;
    info.iconId = Config().freeClanIcons.empty() ? Data::ClanIconId() : Config().freeClanIcons.front();
    info.flagId = Config().emptyClanFlag;
    return Found(leader, std::move(info));
}

void AccountServer::TellClan(ServedPlayer& player) {
    ClanChangedEvent event;
    event.membershipVersion = player.membershipVersion;
    event.clan = ClanOf(player);
    Push(player, event);
}

void AccountServer::JoinClan(ServedPlayer& player, ServedClan& clan) {
    Enter(clan, player, ClanMemberRole::Rookie);
}

void AddClanHandlers(AccountServer& server) {
    AddMembership(server);
    AddLists(server);
    AddMissions(server);
    AddTrade(server);
    AddSales(server);
    server.On<UseClanCheatRequest>(Cheat);
}
