/*
 * Turns what the player does with clans into server requests and applies the answers to the local
 * clan and account. Simple operations fill a request and leave the answer to Perform; those that
 * need more from the answer, or another order of steps, use Send with a handler of their own.
 * Joining directly and accepting an invite meet in TakeJoined, and the three lists of clans share
 * Browse. Handlers hold copies of the arguments they use, since the answer comes later than the
 * call.
 */
#include "social/clan/ClanRequests.h"
#include "account/AccountOperation.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "guide/Operation.h"

namespace Game {

using namespace AccountOperation;
using Engine::Time;

namespace {

// Fills the fields that creating and changing a clan have in common, so Request needs members of
// these names. UpdateClan adds its attribute afterwards.
template <class Request>
Request WithSignature(const Clan::ClanSignature& signature) {
    Request request;
    request.country = signature.country;
    request.name = signature.name;
    request.tag = signature.tag;
    request.iconId = signature.iconId;
    request.flagId = signature.flagId;
    request.entryPolicy = signature.entryPolicy;
    // Only 16 bits are sent, so the rating has to lie between 0 and 65535; 65536 would go out as
    // 0.
    request.minRating = static_cast<std::uint16_t>(signature.minRating);
    request.message = signature.message;
    return request;
}

// joinType tells how the player came in: clanCreator from CreateClan, clanOpen from JoinClan,
// clanInvite from an accepted invite.
void ReportJoined(std::string_view joinType) {
    Report("JoinClan", {{"joinType", joinType}});
}

// Lists of clans, for one country.
template <class Request>
void Browse(Request request, const std::string& countryCode, const ClanRequests::Clans& success,
            const Clan::Success& failure) {
    // The request comes by value, so the country can be set on this copy, and callers fill in only
    // what is their own, such as the query.
    request.country = countryCode;
    // success is a reference parameter; the lambda copies it to have it still when the answer
    // arrives.
    Send(request, failure, [success](typename Request::Response& response) { success(response.clans); });
}

} // namespace

void ClanRequests::CreateClan(const ClanSignature& signature, Success success,
                              Refused<Meta::CreateClanRequest> failure) {
    Perform(WithSignature<Meta::CreateClanRequest>(signature), success, failure, [] { ReportJoined("clanCreator"); });
}

// The common end of JoinClan and of an accepted invite. A refusal goes to failure together with
// the seconds from the answer. Otherwise the clan's id is stored, the answer taken in, the joining
// reported and success called, in that order. Both Response types need result, remainingSeconds
// and clan.
template <class Response, class Failure>
void ClanRequests::TakeJoined(const Response& response, std::string_view joinType, const Success& success,
                              const Failure& failure) {
    using Result = decltype(response.result);
    if (IsRefused(response)) {
        // This refusal means that the player has a clan already, perhaps one not yet known here,
        // so the state in the answer is taken in. Other refusals leave the local state as it was.
        if (response.result == Result::AlreadyInClan)
            TakeIn(response);
        return failure(response.result, response.remainingSeconds);
    }
    // The device knows the clan from now on, so that what it has is news to a new member.
    if (response.clan)
        SerializeClanId(response.clan->clanInfo.clanId);
    TakeIn(response);
    Update();
    ReportJoined(joinType);
    success();
}

void ClanRequests::JoinClan(const std::string& clanId, Success success, NotJoined<Meta::JoinClanRequest> failure) {
    Meta::JoinClanRequest request;
    request.clanId = clanId;
    Send(request, failure,
         [=, this](Meta::JoinClanRequest::Response& response) { TakeJoined(response, "clanOpen", success, failure); });
}

void ClanRequests::SendClanInvite(const std::string& playerId, Success success,
                                  Refused<Meta::SendClanInviteRequest> failure) {
    Meta::SendClanInviteRequest request;
    request.inviteeId = playerId;
    Perform(request, success, failure, [this, playerId] {
        Report("SendClanInvite");
        // Someone who is a member by the time this runs isn't listed as invited, and OnChanged
        // isn't called, as the list stays the same.
        if (IsClanMember(playerId))
            return;
        // Added before OnChanged, so that whoever reacts to the change finds the player among the
        // invited.
        _invited.Add(playerId);
        OnChanged();
    });
}

void ClanRequests::RespondToClanInvite(const std::string& clanId, bool accept, Success success,
                                       NotJoined<Meta::RespondToClanInviteRequest> failure) {
    Meta::RespondToClanInviteRequest request;
    request.clanId = clanId;
    request.accept = accept;
    Send(request, failure, [=, this](Meta::RespondToClanInviteRequest::Response& response) {
        // The accept in the answer decides, not the one that was sent. Declining ends in success
        // without a look at the result, as there is no clan to take in.
        if (response.accept)
            TakeJoined(response, "clanInvite", success, failure);
        else
            success();
        // Replaced after either branch, a refused joining included. The callbacks above have run
        // by now with the old list still in place; listeners of onInvitesChanged find the new one.
        _invites = response.invites;
        onInvitesChanged.Raise();
    });
}

void ClanRequests::LeaveClan(bool ignoreLastMember, Success success, Refused<Meta::LeaveClanRequest> failure) {
    Meta::LeaveClanRequest request;
    request.ignoreLastMember = ignoreLastMember;
    Send(request, failure, [=](Meta::LeaveClanRequest::Response& response) {
        if (!IsRefused(response)) { // tells of the clan that the player still has
            Report("LeaveClan");
            StartJoiningTimeout();
        }
        // Done for refusals as well, and between the report and the callbacks, which is why the
        // refusal is tested twice. The caller hears of the result only when the local state is up
        // to date.
        TakeIn(response);
        if (IsRefused(response))
            failure(response.result);
        else
            success();
    });
}

void ClanRequests::KickClanMember(const std::string& memberId, Success success,
                                  Engine::Action<const Meta::KickClanMemberRequest::Response*> failure) {
    Meta::KickClanMemberRequest request;
    request.memberId = memberId;
    Send(request, failure, [=](Meta::KickClanMemberRequest::Response& response) {
        TakeIn(response);
        // Perform would pass on the result alone, while this callback gets the answer itself. The
        // pointer is good only while the callback runs, so what is needed later has to be copied.
        if (IsRefused(response))
            return failure(&response);
        Report("KickClanMember", {{"memberId", memberId}});
        success();
    });
}

void ClanRequests::ChangeClanMemberRank(const std::string& memberId, Meta::ClanMemberRole role, Success success,
                                        Refused<Meta::ChangeClanMemberRoleRequest> failure) {
    Meta::ChangeClanMemberRoleRequest request;
    request.memberId = memberId;
    request.role = role;
    // Copies memberId along with the role, since the caller's string may be gone when the answer
    // arrives.
    Perform(request, success, failure,
            [=] { Report("ChangeClanMemberRank", {{"memberId", memberId}, {"role", Engine::EnumName(role)}}); });
}

void ClanRequests::UpdateClan(Meta::UpdateClanRequest::Attribute attribute, const ClanSignature& signature,
                              Success success, Refused<Meta::UpdateClanRequest> failure) {
    // The whole signature goes out whichever attribute is named, so the caller has to pass it
    // complete. No event is reported for a change.
    auto request = WithSignature<Meta::UpdateClanRequest>(signature);
    request.attribute = attribute;
    Perform(request, success, failure);
}

void ClanRequests::UpdateClan(Meta::UpdateClanRequest::Attribute attribute, const ClanSignature& signature,
                              const Engine::Action<>& askAgain) {
    using enum Meta::UpdateClanRequest::ResponseType;
    // A wrong length and a ban share one text, so a name of the wrong length is answered just like
    // a banned one. askAgain goes along with the message.
    const auto wrongName = UI::Say("dialog_message_offensive_clan_name", askAgain);
    const auto wrongTag = UI::Say("dialog_message_offensive_clan_tag", askAgain);
    // Run hands over done and refused, which become the success and failure callbacks of the other
    // UpdateClan. Results that aren't in this table have no message of their own here.
    UI::Operation<Meta::UpdateClanRequest>{.isWaitingHeard = true,
                                           .refusals = {{WrongClanNameLength, wrongName},
                                                        {BannedClanName, wrongName},
                                                        {WrongTagLength, wrongTag},
                                                        {BannedTag, wrongTag}}}
        .Run([=, this](auto done, auto refused) { UpdateClan(attribute, signature, done, refused); });
}

void ClanRequests::GetClanInfo(const std::string& clanId, Engine::Action<const std::optional<Meta::ClanInfo>&> success,
                               Success failure) {
    Meta::GetClanInfoRequest request;
    request.clanId = clanId;
    // An answer without a clan still leads to success, with an empty optional, so callers have to
    // test it.
    Send(request, failure, [success](Meta::GetClanInfoRequest::Response& response) { success(response.clan); });
}

void ClanRequests::SearchClans(const std::string& countryCode, const std::string& query, Clans success,
                               Success failure) {
    Meta::SearchClansRequest request;
    request.query = query;
    // An empty query is sent like any other; nothing is checked here.
    Browse(request, countryCode, success, failure);
}

void ClanRequests::GetClanRecommendations(const std::string& countryCode, Clans success, Success failure) {
    Browse(Meta::GetClanRecommendationsRequest(), countryCode, success, failure);
}

// Differs from the recommendations in the request type alone. The clans reach the callback in the
// order in which the server lists them.
void ClanRequests::GetClanLeaderboard(const std::string& countryCode, Clans success, Success failure) {
    Browse(Meta::GetClanLeaderboardRequest(), countryCode, success, failure);
}

void ClanRequests::SendHeroesToClanMission(const std::vector<Data::HeroId>& heroIds, ClanMissionId missionId,
                                           Success success, Refused<Meta::SendHeroesToClanMissionRequest> failure) {
    Meta::SendHeroesToClanMissionRequest request;
    request.heroIds = heroIds;
    // Mission ids are sent in 16 bits, here and when a reward is claimed, so they have to stay
    // within 0 to 65535.
    request.missionId = static_cast<std::uint16_t>(missionId);
    Perform(request, success, failure);
}

void ClanRequests::TakeHeroFromClanMission(const std::vector<HeroesOnMission>& heroesOnMissions, Success success,
                                           Success failure) {
    Meta::TakeHeroesFromClanMissionsRequest request;
    request.heroesFromClanMissions = heroesOnMissions;
    // No result is read from this answer: whatever comes is taken in and leads to success, and so
    // failure has no reason to pass on.
    Send(request, failure, [success](Meta::TakeHeroesFromClanMissionsRequest::Response& response) {
        TakeIn(response);
        success();
    });
}

void ClanRequests::ClaimClanMissionReward(ClanMissionId missionId, Success success,
                                          Refused<Meta::ClaimClanMissionRewardRequest> failure) {
    Meta::ClaimClanMissionRewardRequest request;
    request.missionId = static_cast<std::uint16_t>(missionId);
    // success is called without the rewards, so a caller that wants to show them has to get them
    // elsewhere.
    Perform(request, success, failure);
}

// Sends the id without a look at the hero's state, so it is for the server to refuse.
void ClanRequests::WakeUpHero(Data::HeroId heroId, Success success, Refused<Meta::WakeUpHeroRequest> failure) {
    Meta::WakeUpHeroRequest request;
    request.heroId = heroId;
    Perform(request, success, failure);
}

} // namespace Game
