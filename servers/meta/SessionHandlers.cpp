/*
 * Answers the requests that open a session and those that tie an account to a platform, an email
 * address or another device. Handlers work on the player who asks and reach the server through
 * him. Links and addresses are found by going through the server's players. Where another account
 * holds one, the answer can show a summary of that account, and a later request settles the choice
 * by moving the device id to it. The email requests keep no state between their steps, so the key
 * is checked again wherever it is needed.
 */
#include "meta/messages/AccountMessages.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "progression/ProgressionConfigs.h"
#include "progression/VostrelinIdConfig.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Names.h"
#include "servers/meta/Progress.h"

#include <algorithm>

using namespace Meta;

namespace {

// The summary by which a player can tell the other account from his own. What others may see comes
// from Info(), while the currencies and the premium status are read from the account itself.
MismatchedAccount Mismatched(const ServedPlayer& player) {
    const AccountInfo info = player.Info();
    MismatchedAccount other;
    other.tag = info.tag;
    other.tagColor = info.tagColor;
    other.name = info.name;
    other.experience = info.experience;
    other.rating = info.rating;
    other.countryCode = info.countryCode;
    other.avatarId = info.avatarId;
    other.avatarFrameLevel = info.avatarFrameLevel;
    other.avatarFrameGrade = info.avatarFrameGrade;
    other.softCurrency = static_cast<std::uint64_t>(player.account.softCurrency);
    other.hardCurrency = static_cast<std::uint64_t>(player.account.hardCurrency);
    other.hasPremium = player.account.premiumStatus == Account::PremiumStatus::Active;
    return other;
}

// Null when nobody has the address. An empty one counts as not found, since it would otherwise
// match whoever has registered no address yet.
ServedPlayer* WithEmail(AccountServer& server, const std::string& email) {
    const auto found = std::ranges::find(server.Players(), email, &ServedPlayer::email);
    return email.empty() || found == server.Players().end() ? nullptr : &*found;
}

// Links the account to one of a platform, unless another account has that link.
template <class Result, class Response>
void Link(ServedPlayer& player, const std::string& id, Result mismatch, Response& response) {
    // The player himself is passed over, so linking the same id again is no mismatch. The first
    // other holder ends the search, and nothing is inserted then.
    for (ServedPlayer& other : player.server.Players())
        if (&other != &player && other.links.contains(id)) {
            response.result = mismatch;
            response.mismatchedAccount = Mismatched(other);
            return;
        }
    player.links.insert(id);
}

// From now on the device plays with the other account.
void TakeOver(ServedPlayer& from, ServedPlayer& to) {
    // The exchange also empties the id of the account left behind, so that the two don't claim the
    // same device. Nothing else moves: both keep their links, address and progress.
    to.deviceId = std::exchange(from.deviceId, "");
}

} // namespace

void AddSessionHandlers(AccountServer& server) {
    server.On<AuthRequest>([](ServedPlayer& player, const AuthRequest& request, auto& response) {
        // Comes before the group is told of him and put into the answer. The id must be that of
        // his present squad, so an outdated request doesn't take him out of a newer one.
        if (request.groupIdToLeave && *request.groupIdToLeave == player.groupId)
            player.server.LeaveGroup(player);
        // A patch goes along when the server has one and the hash that the client sent is another.
        // Without data the flag stays false, whatever the hash.
        const Meta::DataPatch& newest = player.server.configuration;
        response.updatePatch = !newest.data.empty() && request.patchSha1 != newest.sha1;
        if (response.updatePatch)
            response.patch = newest;
        const Meta::DataPatch& texts = player.server.texts;
        response.updateLocalizationPatch = !texts.data.empty() && request.localizationPatchSha1 != texts.sha1;
        if (response.updateLocalizationPatch)
            response.localizationPatch = texts;
        response.publicId = player.publicId;
        response.metaTimestamp = static_cast<std::uint32_t>(player.server.Now());
        // Reads the time of the login before this one and stores the new one in a single step.
        // Further down, a value above 0 shows that he has been here before.
        response.previousLoginTimestamp = std::exchange(player.lastLogin, response.metaTimestamp);
        response.reconnectToken = player.server.NewId("token");
        // Whole days, as the fraction is cut off: 200,000 seconds since the registration give 2.
        player.account.accountAgeDays =
            static_cast<std::uint16_t>((response.metaTimestamp - player.account.registrationTime) / 86'400);
        player.server.TellGroup(player);
        response.group = player.server.GroupOf(player);
        if (player.abTestGroup != ABTestGroup::None)
            response.abTests.push_back({ABTestId::RouletteChargeLabel, player.abTestGroup});
        Progress::Refresh(player);
        player.server.TellClan(player); // the answer has no room for it, nor for invitations
        if (!player.clanInvites.empty()) {
            ClanInvitesEvent invited;
            invited.invites = player.clanInvites;
            player.server.Push(player, invited);
        }
        player.server.TellInvitations(player);
        // Whoever was away can go back.
        if (const ServedMatch* match = player.server.MatchOf(player); match && match->session.host != "localhost") {
            // Info and session are those the match already has. With no match, or one whose
            // session host is localhost, the branch below decides instead.
            MatchReadyEvent event;
            event.matchInfo = match->info;
            event.matchSession = match->session;
            player.server.Push(player, event);
        } else if (!player.search && response.previousLoginTimestamp > 0) {
            // He may have left while he searched, and this server began anew or didn't wait for him.
            player.server.Push(player, MatchmakingCancelledEvent());
        }
    });
    server.On<PingRequest>([](ServedPlayer&, const auto&, auto&) {});

    server.On<ChangeNameRequest>([](ServedPlayer& player, const ChangeNameRequest& request, auto& response) {
        using enum ChangeNameRequest::ResponseType;
        const auto& limits = Game::AccountLimitationsConfig::Instance();
        const auto length = static_cast<int>(Names::Length(request.newName));
        Account& account = player.account;
        // The first change is free, and later ones cost what the config says for his penalty.
        const bool isFree = account.nameChanges == 0;
        const int price = isFree ? 0 : limits.GetChangeNamePrice(account.changeNamePenalty);
        // Pay stands last in its condition, so hard currency is taken only from a player whose
        // name has passed the other tests. If he can't pay, he gets the same result as for a
        // forbidden name.
        if (length < limits.minimumNameLength || length > limits.maximumNameLength)
            response.result = WrongPlayerNameLength;
        else if (request.newName == "Admin" || !Names::IsReadable(request.newName) ||
                 !Goods::Pay(account, Currency::Hard, price))
            response.result = BannedPlayerName;
        else {
            account.name = request.newName;
            ++account.nameChanges;
        }
    });
    server.On<UpdateCountryCodeRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (request.countryCode.size() <= 2)
            player.account.countryCode = request.countryCode;
    });

    server.On<SocialAuthRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // The prefix has to be the same here, in the Apple sign-in and in the choice of an
        // account, or the link made by one wouldn't be found by another.
        Link(player, "social:" + request.socialId, SocialAuthRequest::ResponseType::AccountsMismatch, response);
    });
    server.On<AppleSignInRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        if (request.token.empty())
            response.result = AppleSignInRequest::ResponseType::TokenInvalid;
        else
            Link(player, "social:" + request.token, AppleSignInRequest::ResponseType::AccountsMismatch, response);
    });
    // The player keeps the account of this device, and the other one loses the link.
    server.On<ChooseSocialAccountRequest>([](ServedPlayer& player, const auto& request, auto&) {
        // The device goes to whichever other account holds the link. When there is none, nothing
        // changes.
        for (ServedPlayer& other : player.server.Players())
            if (&other != &player && other.links.contains("social:" + request.socialId))
                return TakeOver(player, other);
    });

    server.On<StartEmailRegistrationRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // Only looks the address up. It is stored when the registration is completed.
        if (WithEmail(player.server, request.email))
            response.result = StartEmailRegistrationRequest::ResponseType::EmailIsAlreadyRegistered;
    });
    server.On<CompleteEmailRegistrationRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // A wrong key ends it here, before the address, the flag and the reward are touched.
        if (request.emailKey != AccountServer::emailKey) {
            response.result = CompleteEmailRegistrationRequest::ResponseType::InvalidEmailKey;
            return;
        }
        player.email = request.email;
        player.account.emailRegistered = true;
        KitReward reward = Goods::Money(Currency::Soft, Game::VostrelinIdConfig::Instance().SoftCurrencyReward());
        reward.causeType = KitReward::CauseType::EmailRegistration;
        Goods::Reward(player, {reward}, response);
    });
    server.On<StartEmailAuthRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum StartEmailAuthRequest::ResponseType;
        const ServedPlayer* owner = WithEmail(player.server, request.email);
        // Success means that somebody else owns the address, so there is an account to change to.
        response.result = !owner ? EmailIsNotRegistered : owner == &player ? AlreadyAuthed : Success;
    });
    server.On<CompleteEmailAuthRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const ServedPlayer* owner = WithEmail(player.server, request.email);
        // Shows the account without moving the device, which waits for the confirmation. An
        // unknown address is answered like a wrong key.
        if (!owner || request.emailKey != AccountServer::emailKey)
            response.result = CompleteEmailAuthRequest::ResponseType::InvalidEmailKey;
        else
            response.mismatchedAccount = Mismatched(*owner);
    });
    server.On<ConfirmEmailAuthRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // Looks up the owner and checks the key anew, as nothing tells whether the request before
        // this one came through.
        ServedPlayer* owner = WithEmail(player.server, request.email);
        if (!owner || request.emailKey != AccountServer::emailKey)
            response.result = ConfirmEmailAuthRequest::ResponseType::InvalidEmailKey;
        else
            TakeOver(player, *owner);
    });

    server.On<GetVoiceChatLoginTokenRequest>(
        [](ServedPlayer& player, const auto&, auto& response) { response.accessToken = player.server.NewId("voice"); });
    server.On<GetTeamVoiceChatInfoRequest>([](ServedPlayer& player, const auto&, auto& response) {
        if (player.groupId.empty())
            response.result = GetTeamVoiceChatInfoRequest::RespoonseType::NoActiveChat;
        // The squad's id serves as the channel's name, so mates who ask get the same channel, each
        // with a token of his own.
        response.channelName = player.groupId;
        response.accessToken = player.server.NewId("voice");
    });
    server.On<AddPushDeviceTokenRequest>([](ServedPlayer&, const auto&, auto&) {});
    server.On<AuthInQORVRequest>(
        [](ServedPlayer& player, const auto&, auto& response) { response.supportCode = player.publicId; });
    server.On<RateMeRequest>([](ServedPlayer& player, const auto& request, auto&) {
        Account::RateMe& rateMe = player.account.rateMe;
        // Postponing is the one answer that leaves the timer active, but it counts as a placement
        // like the others.
        rateMe.isTimerInactive = request.rateMeEvent != RateMeRequest::EventType::Postpone;
        ++rateMe.ratedPlacements;
    });
    // Within a month the player can change his mind.
    server.On<ManageAccountRemovalRequest>([](ServedPlayer& player, const auto& request, auto&) {
        // 30 * 86,400 are 2,592,000 seconds. Asking again starts the month anew, and 0 means that
        // no removal is due.
        player.deletesAt = request.remove ? player.server.Now() + 30 * 86'400 : 0;
    });
}
