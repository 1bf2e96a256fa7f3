/*
 * Lists the fields of the clan requests, of the replies that have their own struct, and of the
 * clan events, and sets which are carried in which case. Requests carry all their fields, except
 * UpdateClanRequest, where attribute picks one. In the replies to joining, to accepting an invite
 * and to a cheat, membershipVersion and clan depend on the result; the reply to a kick and the
 * events for a changed clan or a kick carry both unconditionally. Conditions read self, so the
 * fields they test come earlier in the list.
 */
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// The reply to an invite tests accept in each condition for a reason. After a refusal result is
// not carried and stays at its default, 0, which is Success; without the test on accept, a clan
// would be expected that isn't there. So accept = false brings accept and invites only, ClanIsFull
// adds just result, AlreadyInClan adds membershipVersion and clan, and ClanJoiningTimeout adds
// remainingSeconds instead. In UpdateClanRequest, attribute = MinRating carries attribute and
// minRating and nothing else. Its options for iconId and flagId are joined with |, so MayBeNone
// holds there as it does in CreateClanRequest.
REFLECT(CreateClanRequest, AbstractRequest, FIELD(country), FIELD(name), FIELD(tag), FIELD(iconId, MayBeNone),
        FIELD(flagId, MayBeNone), FIELD(entryPolicy), FIELD(minRating), FIELD(message))
REFLECT(SearchClansRequest, AbstractRequest, FIELD(country), FIELD(query))
REFLECT(SearchClansRequest::Response, AbstractResponse, FIELD(clans))
REFLECT(JoinClanRequest, AbstractRequest, FIELD(clanId))
REFLECT(JoinClanRequest::Response, AbstractResponse, FIELD(result),
        FIELD(membershipVersion,
              WHEN(self.result == ResponseType::Success || self.result == ResponseType::AlreadyInClan)),
        FIELD(clan, WHEN(self.result == ResponseType::Success || self.result == ResponseType::AlreadyInClan)),
        FIELD(remainingSeconds, WHEN(self.result == ResponseType::ClanJoiningTimeout)))
REFLECT(SendClanInviteRequest, AbstractRequest, FIELD(inviteeId))
REFLECT(RespondToClanInviteRequest, AbstractRequest, FIELD(clanId), FIELD(accept))
REFLECT(RespondToClanInviteRequest::Response, AbstractResponse, FIELD(accept), FIELD(result, WHEN(self.accept)),
        FIELD(membershipVersion, WHEN(self.accept && (self.result == ResponseType::Success ||
                                                      self.result == ResponseType::AlreadyInClan))),
        FIELD(clan, WHEN(self.accept &&
                         (self.result == ResponseType::Success || self.result == ResponseType::AlreadyInClan))),
        FIELD(remainingSeconds, WHEN(self.accept&& self.result == ResponseType::ClanJoiningTimeout)), FIELD(invites))
REFLECT(LeaveClanRequest, AbstractRequest, FIELD(ignoreLastMember))
REFLECT(KickClanMemberRequest, AbstractRequest, FIELD(memberId))
REFLECT(KickClanMemberRequest::Response, AbstractResponse, FIELD(result),
        FIELD(secondsUntilLimitTtl, WHEN(self.result == ResponseType::KickLimitExceeded)), FIELD(membershipVersion),
        FIELD(clan))
REFLECT(ChangeClanMemberRoleRequest, AbstractRequest, FIELD(memberId), FIELD(role))
REFLECT(UpdateClanRequest, AbstractRequest, FIELD(attribute),
        FIELD(country, WHEN(self.attribute == Attribute::Country)),
        FIELD(name, WHEN(self.attribute == Attribute::Name)), FIELD(tag, WHEN(self.attribute == Attribute::Tag)),
        FIELD(iconId, MayBeNone | WHEN(self.attribute == Attribute::IconId)),
        FIELD(flagId, MayBeNone | WHEN(self.attribute == Attribute::FlagId)),
        FIELD(entryPolicy, WHEN(self.attribute == Attribute::EntryPolicy)),
        FIELD(minRating, WHEN(self.attribute == Attribute::MinRating)),
        FIELD(message, WHEN(self.attribute == Attribute::Message)))
REFLECT(GetClanInfoRequest, AbstractRequest, FIELD(clanId))
REFLECT(GetClanInfoRequest::Response, AbstractResponse, FIELD(clan))
REFLECT(DonateToIncreaseClanCapacityRequest, AbstractRequest, FIELD(donationCapacityLevel))
REFLECT(GetMyClanRequest, AbstractRequest)
REFLECT(GetClanRecommendationsRequest, AbstractRequest, FIELD(country))
REFLECT(GetClanRecommendationsRequest::Response, AbstractResponse, FIELD(clans))
REFLECT(GetClanLeaderboardRequest, AbstractRequest, FIELD(country))
REFLECT(GetClanLeaderboardRequest::Response, AbstractResponse, FIELD(clans))
REFLECT(JoinSuitableClanRequest, AbstractRequest, FIELD(language), FIELD(timezoneOffset))
REFLECT(JoinSuitableClanRequest::Response, AbstractResponse, FIELD(result),
        FIELD(membershipVersion, WHEN(self.result == ResponseType::Success)),
        FIELD(clan, WHEN(self.result == ResponseType::Success)))
REFLECT(UseClanCheatRequest, AbstractRequest, FIELD(type), FIELD(parameters, Repeats))
REFLECT(UseClanCheatRequest::Response, AbstractResponse, FIELD(result),
        FIELD(membershipVersion, WHEN(self.result == ResponseType::Success)),
        FIELD(clan, WHEN(self.result == ResponseType::Success)))
REFLECT(ClanChangedEvent, AbstractEvent, FIELD(membershipVersion), FIELD(clan))
REFLECT(ClanKickEvent, AbstractEvent, FIELD(membershipVersion), FIELD(clan), FIELD(account))
REFLECT(ClanInvitesEvent, AbstractEvent, FIELD(invites))

} // namespace Meta
