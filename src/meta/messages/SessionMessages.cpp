#include "meta/messages/SessionMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

REFLECT(ABTest, Engine::NoBase, FIELD(id), FIELD(group))
REFLECT(MismatchedAccount, Engine::NoBase, FIELD(tag), FIELD(tagColor), FIELD(name), FIELD(experience), FIELD(rating),
        FIELD(countryCode), FIELD(avatarId), FIELD(avatarFrameLevel), FIELD(avatarFrameGrade), FIELD(softCurrency),
        FIELD(hardCurrency), FIELD(hasPremium))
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
REFLECT(ChangeNameRequest, AbstractRequest, FIELD(newName))
REFLECT(ChooseSocialAccountRequest, AbstractRequest, FIELD(deviceId), FIELD(socialId))
REFLECT(UpdateCountryCodeRequest, AbstractRequest, FIELD(countryCode))
REFLECT(SocialAuthRequest, AbstractRequest, FIELD(socialId))
REFLECT(SocialAuthRequest::Response, AbstractResponse, FIELD(result),
        FIELD(mismatchedAccount, WHEN(self.result == ResponseType::AccountsMismatch)))
REFLECT(GetVoiceChatLoginTokenRequest, AbstractRequest)
REFLECT(GetVoiceChatLoginTokenRequest::Response, AbstractResponse, FIELD(accessToken))
REFLECT(GetTeamVoiceChatInfoRequest, AbstractRequest)
REFLECT(GetTeamVoiceChatInfoRequest::Response, AbstractResponse, FIELD(result),
        FIELD(channelName, WHEN(self.result == RespoonseType::Success)),
        FIELD(accessToken, WHEN(self.result == RespoonseType::Success)))
REFLECT(StartEmailRegistrationRequest, AbstractRequest, FIELD(email), FIELD(language))
REFLECT(CompleteEmailRegistrationRequest, AbstractRequest, FIELD(email), FIELD(emailKey), FIELD(newsPermission),
        FIELD(language))
REFLECT(CompleteEmailRegistrationRequest::Response, AbstractResponse, FIELD(result),
        FIELD(account, WHEN(self.result == ResponseType::Success)),
        FIELD(rewards, WHEN(self.result == ResponseType::Success)),
        FIELD(inboxMessageId, WHEN(self.result == ResponseType::Success)))
REFLECT(StartEmailAuthRequest, AbstractRequest, FIELD(email), FIELD(language))
REFLECT(CompleteEmailAuthRequest, AbstractRequest, FIELD(email), FIELD(emailKey), FIELD(language))
REFLECT(CompleteEmailAuthRequest::Response, AbstractResponse, FIELD(result),
        FIELD(mismatchedAccount, WHEN(self.result == ResponseType::Success)))
REFLECT(AddPushDeviceTokenRequest, AbstractRequest, FIELD(pushDeviceToken), FIELD(language), FIELD(timezone))
REFLECT(ConfirmEmailAuthRequest, AbstractRequest, FIELD(email), FIELD(emailKey), FIELD(deviceId))
REFLECT(AppleSignInRequest, AbstractRequest, FIELD(token))
REFLECT(AppleSignInRequest::Response, AbstractResponse, FIELD(result),
        FIELD(mismatchedAccount, WHEN(self.result == ResponseType::AccountsMismatch)))
REFLECT(UseCheatRequest, AbstractRequest, FIELD(type), FIELD(parameters))
REFLECT(UseCheatRequest::Response, AbstractResponse, FIELD(result),
        FIELD(account, WHEN(self.result == ResponseType::Success)))
REFLECT(RateMeRequest, AbstractRequest, FIELD(rateMeEvent))
REFLECT(AuthInQORVRequest, AbstractRequest, FIELD(platform), FIELD(lang), FIELD(idfa))
REFLECT(AuthInQORVRequest::Response, AbstractResponse, FIELD(result),
        FIELD(supportCode, WHEN(self.result == ResponseType::Success)))
REFLECT(ManageAccountRemovalRequest, AbstractRequest, FIELD(remove))

} // namespace Meta
