/*
 * Logs in over an open connection and links the account to a platform or Apple identity.
 * ProcessConnected sends the login request; its answer goes to ProcessLogin, which stores who the
 * player is, sets the server's time, takes over patches, raises the login events and at last sends
 * the requests that have waited. Both ways of linking send a request of their own, and a mismatch
 * of accounts starts a routine that lets the player be asked. The player's id, the former link
 * type and the group wishes are kept for each world, outside the component.
 */
#include "meta/ServerConnectionMain.h"

#include "config/patch/DataUpdateManager.h"
#include "config/settings/ABTestConfig.h"
#include "config/settings/VersionsConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/text/UnixTime.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/PrefsUtils.h"
#include "core/util/UserUtils.h"
#include "engine/device/SystemServices.h"
#include "engine/world/Time.h"
#include "meta/PlayedAccounts.h"
#include "meta/ReconnectTokens.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"

#include <utility>

namespace Meta {

namespace {

using AuthenticationType = Game::LocalSettings::AuthenticationType;

constexpr const char* PREF_FIRST_TIME_LOGIN = "pref_first_time_login";

constinit const Engine::WorldLocal<Engine::Event<const AuthRequest::Response&>> loginEvent;
constinit const Engine::WorldLocal<Engine::Event<const MismatchedAccount&, AuthenticationType>> mismatchEvent;
constinit const Engine::WorldLocal<std::optional<std::string>> ownPlayerId;
// The struct gives the value its start, so going back to LinkBefore gives Local until something
// else is stored there.
struct Link {
    AuthenticationType type = AuthenticationType::Local;
};
constinit const Engine::WorldLocal<Link> linkBefore;
constinit const Engine::WorldLocal<std::optional<std::string>> groupIdToLeave;
constinit const Engine::WorldLocal<Engine::Function<bool(const GroupInfo&)>> followGroup;

AuthenticationType LinkType() {
    return Game::LocalSettings::Instance().AuthType();
}

void SetLinkType(AuthenticationType type) {
    Game::LocalSettings::Instance().SetAuthType(type);
}

void ReportLogin() {
    // The flag is stored before the event is sent, so the first login is reported once for these
    // preferences. Login1 goes out after every login, also when the connection has come back.
    if (Utils::PrefsUtils::GetInt(PREF_FIRST_TIME_LOGIN) == 0) {
        Utils::PrefsUtils::SetInt(PREF_FIRST_TIME_LOGIN, 1);
        Utils::AnalyticsEvent::Create("FirstTimeLogin").AddConnectTypeParams().AddConversionParams().Send();
    }
    Utils::AnalyticsEvent::Create("Login1").AddSoundParams().AddConnectTypeParams().AddConversionParams().Send();
}

} // namespace

Engine::Event<const AuthRequest::Response&>& ServerConnectionMain::OnLogin() {
    return *loginEvent;
}

Engine::Event<const MismatchedAccount&, AuthenticationType>& ServerConnectionMain::OnAccountsMismatch() {
    return *mismatchEvent;
}

std::optional<std::string>& ServerConnectionMain::PlayerId() {
    return *ownPlayerId;
}

AuthenticationType& ServerConnectionMain::LinkBefore() {
    return linkBefore->type;
}

std::optional<std::string>& ServerConnectionMain::GroupIdToLeave() {
    return *groupIdToLeave;
}

Engine::Function<bool(const GroupInfo&)>& ServerConnectionMain::FollowGroup() {
    return *followGroup;
}

void ServerConnectionMain::ProcessConnected() {
    // Captured for the answer as well: the texts that come back belong to the language asked for,
    // even if the player changes it meanwhile.
    const Language language = Game::LocalSettings::Instance().Language();
    AuthRequest request;
    const std::string suffix = _isBot ? _botDeviceIdSuffix : "";
    request.deviceId = Utils::UserUtils::DeviceId() + suffix;
    // Others can know the device's id. Our own servers take its secret instead, by which all who play on it come back.
    const ReconnectTokens::Pass pass =
        Game::LaunchParams::HasOwnServers()
            ? ReconnectTokens::Pass{PlayerId().value_or(""), Utils::UserUtils::SecretFor(_address) + suffix}
            : ReconnectTokens::Find(_address, PlayerId());
    // Without a token the request names no player and keeps its initial credential type, so that
    // the device id has to do.
    if (!pass.token.empty()) {
        request.credentialType = AuthRequest::CredentialType::OrsantaReconnectToken;
        request.userId = pass.playerId;
        request.reconnectToken = pass.token;
    }
    // The hashes of what is saved here; the answer's update flags say whether something else comes
    // back.
    request.patchSha1 = Game::DataUpdateManager::dataPatch().SavedSha1();
    request.language = language;
    request.localizationPatchSha1 = Game::DataUpdateManager::localizationPatches(language).SavedSha1();
    // Offsets run from -12 to 14 hours, which fits in a signed byte.
    request.timezoneOffset = static_cast<std::int8_t>(Utils::TimeZoneInfoUtils::GetLocalUtcOffsetHours());
    request.groupIdToLeave = GroupIdToLeave();
    request.bundleVersion = Game::VersionsConfig::gameVersion;
    // Only an answer that can't be read fails a login without a reset; a new connection tries again.
    Send(
        request, [this, language](AuthRequest::Response& response) { ProcessLogin(response, language); },
        [this] {
            // After a reset the state is another one, and no second disconnect is recorded.
            if (State() == ConnectionState::Authing)
                RecordDisconnect(0, "Login failed", "The answer to the login can't be read");
        });
    SetState(ConnectionState::Authing);
}

void ServerConnectionMain::ProcessLogin(AuthRequest::Response& response, Language language) {
    // Comes first, so that handlers of the events below already find the state Authed.
    SetState(ConnectionState::Authed);
    // The server's answer decides who plays, whatever was asked for. The next login in this world
    // names this player.
    PlayerId() = response.account->playerId;
    PlayedAccounts::Play(response.account);
    // What the schedule has on depends on it.
    ServerTime::Init(static_cast<std::int32_t>(response.metaTimestamp));
    // Patches and account aren't dealt with yet; handlers that need them belong to OnLogin or
    // OnConnect.
    OnAuthed().Raise();

    if (response.updatePatch)
        Game::DataUpdateManager::dataPatch().HandleNewVersion(response.patch.sha1, response.patch.data);
    auto& texts = Game::DataUpdateManager::localizationPatches(language);
    // True only when new texts were sent and taken over; the handlers that refresh texts are
    // called further down.
    const bool hasNewTexts = response.updateLocalizationPatch &&
                             texts.HandleNewVersion(response.localizationPatch.sha1, response.localizationPatch.data);
    // Equal hashes mean that the shipped texts are in use, so there is no language with newer ones
    // to remember.
    _languageOfNewerTexts = texts.SavedSha1() == texts.ShippedSha1() ? std::nullopt : std::optional(language);
    // Bots share the preferences of one device, and each would overwrite who played last at this
    // address.
    if (response.reconnectToken && !response.reconnectToken->empty() && !_isBot)
        ReconnectTokens::Keep(_address, {response.account->playerId, *response.reconnectToken});
    Game::ABTestConfig::Instance().ApplyActiveTest(response.abTests);
    // It has gone out with this login. After a failed one it stays and is sent again.
    GroupIdToLeave().reset();
    ServerTime::Init(static_cast<std::int32_t>(response.metaTimestamp)); // by which the account's times are read
    OnLogin().Raise(response);
    if (hasNewTexts)
        Game::TextsManager::onLanguageUpdate().Raise(); // the menu is open already
    // Asked only when a function is set and the answer has a group. If it returns true, waiting
    // requests are failed here, before SendPendingRequests gets to them.
    if (response.group && FollowGroup() && FollowGroup()(*response.group))
        FailPendingRequests(true);

    ReportLogin();
    Engine::Log::Info("WebSocket with id = {0} successfully authed", _connectionId);
    // Raised once patches, account and time are in place. AppleSignIn can be among the handlers
    // and removes itself when it runs.
    OnConnect().Raise();
    SocialAuth();
    SendPendingRequests();
}

void ServerConnectionMain::SendPendingRequests() {
    _pendingIsUseless = false;
    // The list is emptied before the loop, so a request that gets queued during sending lands in
    // the new list and doesn't disturb the iteration.
    for (RequestData& data : std::exchange(_pendingRequests, {})) {
        data.timeout = 0; // the server has had no time yet
        SendNow(std::move(data));
    }
}

void ServerConnectionMain::SocialAuth() {
    const std::string userId = Engine::SystemServices::Current().SocialUserId();
    // Nothing to do when the account is linked already, nobody is signed in on the platform, or
    // this user was already asked about.
    if (LinkType() != AuthenticationType::None || userId.empty() || userId == _lastAuthedSocialId)
        return;
    // Remembered before the answer comes, so that a login in between doesn't ask again. A failure
    // forgets it and allows another try.
    _lastAuthedSocialId = userId;
    SocialAuthRequest request;
    request.socialId = userId;
    Send(
        request,
        [this](SocialAuthRequest::Response& response) {
            // Another link, such as Apple's, may have been made while the answer was on its way;
            // it is neither overwritten nor questioned.
            if (LinkType() != AuthenticationType::None)
                return;
            if (response.result == SocialAuthRequest::ResponseType::Success)
                SetLinkType(AuthenticationType::Social);
            else
                StartRoutine(AskWhichAccount(response.mismatchedAccount, AuthenticationType::Social));
        },
        [this] { ForgetLastAuthedSocialId(); });
}

// The first login may be faster than the menu.
Engine::Routine ServerConnectionMain::AskWhichAccount(MismatchedAccount found, AuthenticationType type) {
    // Raised without a handler, the question would be lost. The account found is passed by value
    // because the routine outlives the response it came from.
    co_await Engine::Until([] { return OnAccountsMismatch().HasHandlers(); });
    co_await Engine::Seconds(0.5f);
    OnAccountsMismatch().Raise(found, type);
}

void ServerConnectionMain::AppleSignIn() {
    // As a handler of OnConnect it thus runs for one login only, not again after each reconnect.
    OnConnect().Remove(this, &ServerConnectionMain::AppleSignIn);
    AppleSignInRequest request;
    request.token = Engine::SystemServices::Current().AppleIdentityToken();
    Send(
        request,
        [this](AppleSignInRequest::Response& response) {
            using enum AppleSignInRequest::ResponseType;
            // A mismatch leaves the link type alone while the player is asked. Any other result
            // but Success goes back to the type before, as does a failed request.
            if (response.result == AccountsMismatch)
                StartRoutine(AskWhichAccount(response.mismatchedAccount, AuthenticationType::AppleId));
            else
                SetLinkType(response.result == Success ? AuthenticationType::AppleId : LinkBefore());
        },
        [] { SetLinkType(LinkBefore()); });
}

void ServerConnectionMain::ChooseSocialAccount(Engine::Action<> success, FailureCallback failure) {
    // Whom he was asked about. He may have signed out meanwhile.
    ChooseAccount(_lastAuthedSocialId, std::move(success), std::move(failure));
}

void ServerConnectionMain::ChooseAppleAccount(Engine::Action<> success, FailureCallback failure) {
    // Read at the moment of the choice, unlike the social id, which was kept from the question.
    ChooseAccount(Engine::SystemServices::Current().AppleUserId(), std::move(success), std::move(failure));
}

void ServerConnectionMain::ChooseAccount(std::string socialId, Engine::Action<> success, FailureCallback failure) {
    ChooseSocialAccountRequest request;
    request.deviceId = Utils::UserUtils::DeviceId();
    request.socialId = std::move(socialId);
    // The content of the reply isn't looked at: any answer that arrives counts as success.
    Send(request, [success](ChooseSocialAccountRequest::Response&) { success(); }, std::move(failure));
}

} // namespace Meta
