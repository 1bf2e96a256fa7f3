/*
 * Lists, for the session messages, which members are reflected, in what order and under which
 * base. A member with a WHEN condition takes part only if the condition holds for the object at
 * hand, so a reply can leave out what its result makes meaningless. Requests whose reply is
 * EmptyResponse or ResultAccountResponse have no entry for a reply here, because those forms are
 * shared. A member added to a struct in the header takes no part until it is also listed here.
 */
#include "meta/messages/SessionMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// A member that decides a condition stands before the members that depend on it, so that it is
// known when they are reached; keep that order. In AuthRequest, credentialType None leaves out
// userId, otpHash, playerCurrency and reconnectToken. OrsantaStore brings userId, otpHash and
// playerCurrency, and OrsantaReconnectToken brings userId and reconnectToken; bundleVersion
// follows in all three cases. In the login reply each patch depends on its own flag, so one can
// come without the other.
REFLECT(ABTest, Engine::NoBase, FIELD(id), FIELD(group))
REFLECT(AuthRequest::Sale, Engine::NoBase, FIELD(id), FIELD(remainingSeconds))
REFLECT(AuthRequest, AbstractRequest, FIELD(deviceId), FIELD(patchSha1), FIELD(language), FIELD(localizationPatchSha1),
        FIELD(timezoneOffset), FIELD(groupIdToLeave), FIELD(credentialType),
        FIELD(userId, WHEN(self.credentialType != CredentialType::None)),
        FIELD(otpHash, WHEN(self.credentialType == CredentialType::OrsantaStore)),
        FIELD(playerCurrency, WHEN(self.credentialType == CredentialType::OrsantaStore)),
        FIELD(reconnectToken, WHEN(self.credentialType == CredentialType::OrsantaReconnectToken)), FIELD(bundleVersion))
REFLECT(AuthRequest::Response, AbstractResponse, FIELD(account), FIELD(publicId), FIELD(updatePatch),
        FIELD(patch, WHEN(self.updatePatch)), FIELD(updateLocalizationPatch),
        FIELD(localizationPatch, WHEN(self.updateLocalizationPatch)), FIELD(metaTimestamp),
        FIELD(previousLoginTimestamp), FIELD(sales), FIELD(abTests), FIELD(reconnectToken), FIELD(group))
REFLECT(PingRequest, AbstractRequest)
REFLECT(PingRequest::Response, AbstractResponse, FIELD(draining))
REFLECT(ListAccountsRequest, AbstractRequest, FIELD(isAsked))
REFLECT(ListAccountsRequest::OwnAccount, Engine::NoBase, FIELD(playerId), FIELD(account))
REFLECT(ListAccountsRequest::Response, AbstractResponse, FIELD(accounts))
REFLECT(ChooseSocialAccountRequest, AbstractRequest, FIELD(deviceId), FIELD(socialId))
REFLECT(SocialAuthRequest, AbstractRequest, FIELD(socialId))
REFLECT(SocialAuthRequest::Response, AbstractResponse, FIELD(result),
        FIELD(mismatchedAccount, WHEN(self.result == ResponseType::AccountsMismatch)))
REFLECT(GetVoiceChatLoginTokenRequest, AbstractRequest)
REFLECT(GetVoiceChatLoginTokenRequest::Response, AbstractResponse, FIELD(accessToken))
REFLECT(GetTeamVoiceChatInfoRequest, AbstractRequest)
REFLECT(GetTeamVoiceChatInfoRequest::Response, AbstractResponse, FIELD(result),
        FIELD(channelName, WHEN(self.result == RespoonseType::Success)),
        FIELD(accessToken, WHEN(self.result == RespoonseType::Success)))
REFLECT(AddPushDeviceTokenRequest, AbstractRequest, FIELD(pushDeviceToken), FIELD(language), FIELD(timezone))
REFLECT(AppleSignInRequest, AbstractRequest, FIELD(token))
REFLECT(AppleSignInRequest::Response, AbstractResponse, FIELD(result),
        FIELD(mismatchedAccount, WHEN(self.result == ResponseType::AccountsMismatch)))
REFLECT(UseCheatRequest, AbstractRequest, FIELD(type), FIELD(parameters, Repeats))
REFLECT(UseCheatRequest::Response, AbstractResponse, FIELD(result),
        FIELD(account, WHEN(self.result == ResponseType::Success)))
REFLECT(RateMeRequest, AbstractRequest, FIELD(rateMeEvent))
REFLECT(AuthInQORVRequest, AbstractRequest, FIELD(platform), FIELD(lang), FIELD(idfa))
REFLECT(AuthInQORVRequest::Response, AbstractResponse, FIELD(result),
        FIELD(supportCode, WHEN(self.result == ResponseType::Success)))

} // namespace Meta
