#include "core/text/StringUtils.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "servers/meta/data/Names.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Accounts.h"
#include "servers/meta/operations/ClanMembers.h"
#include "servers/meta/operations/Inbox.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <set>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;
using Game::ClansConfig;

namespace {

const ClansConfig::ClanMemberPermissionSet PermissionsOf(ServedPlayer& player) {
    return ClansConfig::Instance().GetPermissionSet(player.clan->clan.clanInfo.entryPolicy,
                                                    player.clan->Member(player.account.playerId)->role);
}

// 0 when he may join at once.
std::uint32_t JoinTimeout(const ServedPlayer& player) {
    const double until = player.leftClanAt == 0 ? 0
                                                : player.leftClanAt + ClansConfig::Instance().clanJoinCooldownDays *
                                                                          ServedClan::secondsOfDay;
    return static_cast<std::uint32_t>(std::max(0.0, until - player.server.Now()));
}

// Strangers would look like mates. What his own clan has already it keeps.
bool IsTaken(const ServedPlayer& player, std::string ClanInfo::* field, const std::string& text) {
    const auto has = [&](const auto& clan) {
        return Names::Fold(clan->clan.clanInfo.*field) == Names::Fold(text);
    };
    return !(player.clan && has(player.clan)) && std::ranges::any_of(player.server.Clans(), has);
}

template <class Result, class Request>
Result CheckText(const ServedPlayer& player, const Request& request) {
    // The clan keeps what it has, also where newer configuration has room for less.
    const auto isLong = [&](std::string ClanInfo::* field, const std::string& text, std::uint32_t limit) {
        return !(player.clan && player.clan->clan.clanInfo.*field == text) &&
               Utils::StringUtils::CountLetters(text) > limit;
    };
    if (request.name.empty() || isLong(&ClanInfo::name, request.name, ClansConfig::Instance().clanNameCharsLimit))
        return Result::WrongClanNameLength;
    if (request.tag.empty() || isLong(&ClanInfo::tag, request.tag, ClansConfig::Instance().clanTagCharsLimit))
        return Result::WrongTagLength;
    if (isLong(&ClanInfo::message, request.message, ClansConfig::Instance().clanMessageCharsLimit))
        return Result::InvalidInput;
    if (!Names::IsReadable(request.name) || IsTaken(player, &ClanInfo::name, request.name))
        return Result::BannedClanName;
    return Names::IsReadable(request.tag) && !IsTaken(player, &ClanInfo::tag, request.tag) ? Result::Success
                                                                                           : Result::BannedTag;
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
    response.result = CheckText<UpdateClanRequest::ResponseType>(player, whole);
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
        player.clan->Changed(&player);
}

void AddMembership(RequestServer& server) {
    server.On<CreateClanRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        response.result = player.clan ? CreateClanRequest::ResponseType::AlreadyInClan
                                      : CheckText<CreateClanRequest::ResponseType>(player, request);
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
        Clans::Found(player, std::move(info));
    });
    server.On<JoinClanRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum JoinClanRequest::ResponseType;
        ServedClan* clan = player.server.FindClan(request.clanId);
        const bool isInvited = Clans::FindInvite(player, request.clanId) != player.clanInvites.end();
        if (!clan || (clan->clan.clanInfo.entryPolicy == ClanEntryPolicy::Private && !isInvited))
            response.result = ClanIsPrivate;
        else if (MayJoin<JoinClanRequest::ResponseType>(player, *clan, response))
            Clans::Enter(*clan, player, ClanMemberRole::Rookie);
    });
    server.On<JoinSuitableClanRequest>([](ServedPlayer& player, const auto&, auto& response) {
        response.result = JoinSuitableClanRequest::ResponseType::FailedToJoinSuitableClan;
        for (const auto& clan : player.server.Clans()) {
            JoinClanRequest::Response check;
            if (clan->clan.clanInfo.entryPolicy == ClanEntryPolicy::Public &&
                MayJoin<JoinClanRequest::ResponseType>(player, *clan, check)) {
                response.result = JoinSuitableClanRequest::ResponseType::Success;
                Clans::Enter(*clan, player, ClanMemberRole::Rookie);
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
        else if (JoinTimeout(invitee) > 0)
            response.result = InviteDenied; // he couldn't accept it
        else if (invitee.isInhabitant) {
            const ClanInfo& clan = player.clan->clan.clanInfo;
            if (clan.members.size() < clan.capacity)
                Clans::Enter(*player.clan, invitee, ClanMemberRole::Rookie);
            else
                response.result = InviteDenied;
        } else {
            std::erase_if(invitee.clanInvites, [&](const ClanInvite& invite) {
                return invite.clan.clanId == player.clan->clan.clanInfo.clanId; // asked once more
            });
            invitee.clanInvites.push_back({player.Info(), player.clan->Preview()});
            TellClanInvites(invitee);
        }
    });
    server.On<RespondToClanInviteRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum RespondToClanInviteRequest::ResponseType;
        response.accept = request.accept;
        const auto invite = Clans::FindInvite(player, request.clanId);
        ServedClan* clan = player.server.FindClan(request.clanId);
        if (!request.accept && invite != player.clanInvites.end())
            player.clanInvites.erase(invite);
        else if (request.accept && player.clan)
            response.result = AlreadyInClan;
        else if (request.accept && (invite == player.clanInvites.end() || !clan))
            response.result = ClanInviteExpired;
        else if (request.accept && MayJoin<RespondToClanInviteRequest::ResponseType>(player, *clan, response))
            Clans::Enter(*clan, player, ClanMemberRole::Rookie); // what hinders him may pass, and the invitation stays
        response.invites = Clans::InvitesOf(player);
    });
    server.On<LeaveClanRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        if (player.clan && player.clan->clan.clanInfo.members.size() == 1 && !request.ignoreLastMember)
            response.result = LeaveClanRequest::ResponseType::LastMember;
        else if (player.clan)
            Clans::Leave(player);
    });
    server.On<KickClanMemberRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum KickClanMemberRequest::ResponseType;
        const ClanMember* member = player.clan ? player.clan->Member(request.memberId) : nullptr;
        if (!member || !PermissionsOf(player).kick ||
            member->role <= player.clan->Member(player.account.playerId)->role) {
            response.result = NotPermitted;
            return;
        }
        const std::int32_t now = ServerTime::UtcNowTimestamp(), today = now / ServerTime::SecondsOfDay;
        if (std::exchange(player.progress.kickDay, today) != today)
            player.progress.kicks = 0;
        const int limit = ClansConfig::Instance().GetKickLimit(player.clan->Member(player.account.playerId)->role);
        if (player.progress.kicks >= limit) {
            response.result = KickLimitExceeded;
            response.secondsUntilLimitTtl = static_cast<std::uint32_t>((today + 1) * ServerTime::SecondsOfDay - now);
            return;
        }
        ++player.progress.kicks;
        ServedPlayer& kicked = player.server.Player(request.memberId);
        Clans::Leave(kicked);
        ClanKickEvent event;
        event.membershipVersion = kicked.membershipVersion;
        event.account = kicked.account;
        player.server.Push(kicked, event);
        player.server.TellClan(kicked); // clients skip that event
        player.server.Tell(kicked);
        InboxMessage message;
        message.type = InboxMessage::Type::KickedOutOfClan;
        message.bindings = {player.clan->clan.clanInfo.name};
        Inbox::Send(kicked, InboxType::Event, message);
    });
    server.On<ChangeClanMemberRoleRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        ClanMember* member = player.clan ? player.clan->Member(request.memberId) : nullptr;
        if (!member || !PermissionsOf(player).changeRole || request.memberId == player.account.playerId) {
            response.result = ChangeClanMemberRoleRequest::ResponseType::NotPermitted;
            return;
        }
        Clans::SetRole(player.server, *member, request.role);
        if (request.role == ClanMemberRole::Leader) // there is one
            player.clan->Member(player.account.playerId)->role = ClanMemberRole::Advanced;
        player.clan->Changed(&player);
    });
    server.On<UpdateClanRequest>(UpdateClan);
}

// --- Looking at clans

void AddLists(RequestServer& server) {
    const auto list = [](ServedTown& server, const std::string& country, std::string_view query) {
        std::vector<ClanPreviewInfo> clans;
        for (const auto& clan : server.Clans()) {
            const ClanInfo& info = clan->clan.clanInfo;
            if ((country.empty() || info.country == country) &&
                (Game::ClansConfig::IsFoundBy(query, info.name, info.tag) ||
                 Game::ClansConfig::IsFoundBy(query, info.tag, {})))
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
        if (const ServedClan* clan = player.server.FindClan(request.clanId))
            response.clan = clan->AsSeen().clanInfo;
    });
    server.On<GetMyClanRequest>([](ServedPlayer& player, const auto&, auto&) { player.server.TellClan(player); });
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
        Clans::Enter(clan, Accounts::Add(clan.server, "Recruit " + std::to_string(clan.clan.clanInfo.members.size())),
                     ClanMemberRole::Rookie);
}

void Cheat(ServedPlayer& player, const UseClanCheatRequest& request, UseClanCheatRequest::Response& response) {
    const int value = request.parameters.empty() ? 0 : std::atoi(request.parameters.front().c_str());
    const auto count = static_cast<std::uint8_t>(std::clamp(value, 0, 255));
    ServedClan* clan = player.clan;
    const bool isAboutSale =
        request.type == CheatType::ParticipateInClanSale || request.type == CheatType::MoveClanSaleEndTime;
    if (!clan || (isAboutSale && !player.clan->IsSaleOn())) {
        response.result = UseClanCheatRequest::ResponseType::CheatError;
        return;
    }
    switch (request.type) {
    case CheatType::ExpireClanMissions:
        clan->missionsUntil = 0;
        return clan->UpdateMissions();
    case CheatType::GenerateClanMembers:
        return GenerateMembers(*clan, value);
    case CheatType::GiveClanCurrency:
        clan->clan.clanCurrency = static_cast<std::uint64_t>(
            std::max<std::int64_t>(static_cast<std::int64_t>(clan->clan.clanCurrency) + value, 0)); // or takes it away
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
    clan->TellSale();
}

} // namespace

void AddClanHandlers(RequestServer& server) {
    AddMembership(server);
    AddLists(server);
    server.On<UseClanCheatRequest>(Cheat);
}
