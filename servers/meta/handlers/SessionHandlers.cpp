/*
 * Adds the handlers for logging in, linking and choosing accounts, names, ratings, voice chat and
 * account removal. AuthRequest is the widest: it settles group and search, offers configuration
 * and texts, fills the answer and then pushes what the answer can't hold. Moving to another
 * account takes several requests, which first show the other account as a MismatchedAccount and
 * hand over only on a later one. Handlers report trouble through response.result and leave it
 * untouched on success, while RequestServer fills in the account afterwards. The email handlers
 * share one store of sent codes, kept in memory only.
 */
#include "config/patch/DataUpdateManager.h"
#include "core/text/StringUtils.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/ProgressionConfigs.h"
#include "progression/RateMeConfig.h"
#include "progression/VostrelinIdConfig.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/Names.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/ClanMembers.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Matchmaking.h"
#include "servers/meta/operations/Refresh.h"
#include "servers/meta/operations/Results.h"
#include "servers/meta/operations/Rewards.h"
#include "servers/meta/operations/Squads.h"

#include <algorithm>
#include <cctype>
#include <map>
#include <memory>
#include <random>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

using namespace Meta;

namespace {

// A preview of an account that isn't the player's, by which he can recognise it before he chooses.
// It has no player id; ListAccountsRequest adds that beside it.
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

// A newcomer who played, earned and spent nothing isn't worth a question.
bool HasDoneSomething(const ServedPlayer& player) {
    const Account& account = player.account;
    // Compared with a fresh account and not with zero, so that whatever a newcomer starts with
    // doesn't count as earned.
    const Account newcomer = Goods::NewAccount();
    return account.matchesCount + account.zombieMatchesCount + account.nameChanges > 0 || !player.email.empty() ||
           account.softCurrencySpent + account.hardCurrencySpent + account.eventCurrencySpent > 0 ||
           account.totalSoftCurrency > newcomer.totalSoftCurrency ||
           account.totalHardCurrency > newcomer.totalHardCurrency;
}

// However somebody types it.
std::string Address(std::string email) {
    // Drops spaces within the address as well, so "A @ B" and "a@b" come out the same. The lambdas
    // take unsigned char because isspace and tolower are undefined for negative values.
    std::erase_if(email, [](unsigned char letter) { return std::isspace(letter) != 0; });
    std::ranges::transform(email, email.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return email;
}

// The stored addresses are folded like the given one, so either side may be written in any way.
// Null if nobody has it.
ServedPlayer* WithEmail(ServedTown& server, const std::string& email) {
    const std::string address = Address(email);
    const auto& all = std::as_const(server).Players();
    const auto found =
        std::ranges::find(all, address, [](const ServedPlayer& player) { return Address(player.email); });
    // Players without an email have an empty one too. Without this test an empty address would
    // find the first of them.
    return address.empty() || found == all.end() ? nullptr : server.Find(found->account.playerId);
}

// The codes that were sent, by their addresses.
class Letters {
public:
    // Sends a code and remembers it under the folded address, replacing an earlier one. If the
    // server has no way to send letters, nothing is kept.
    void Send(ServedTown& server, const std::string& email) {
        if (!server.sendLetter)
            return;
        const std::string address = Address(email);
        // From 100,000 to 999,999, so a code has six digits without padding. The whole entry is
        // replaced, which sets the tries back to 0.
        _codes[address] = {.text = std::to_string(100'000 + std::random_device()() % 900'000)};
        server.sendLetter(address, _codes[address].text);
    }
    // After some wrong ones another code is on its way. Without letters any code is as good, and proves nothing.
    template <class Result>
    Result Check(ServedTown& server, const std::string& email, const std::string& code, bool needsProof) {
        constexpr int mostTries = 5;
        constexpr std::size_t length = 6;
        // Without letters there is nothing to compare with: six letters of any kind pass, but
        // where proof is needed nothing does.
        if (!server.sendLetter)
            return needsProof || Utils::StringUtils::CountLetters(code) != length ? Result::InvalidEmailKey
                                                                                  : Result::Success;
        // An address to which nothing was sent gets an entry with empty text here. The test for
        // empty keeps an empty code from matching it.
        Code& sent = _codes[Address(email)];
        // A right code stays valid: CompleteEmailAuthRequest and ConfirmEmailAuthRequest check the
        // same one, one after the other.
        if (!sent.text.empty() && code == sent.text)
            return Result::Success;
        // Only where the result type can tell of a new code. The first four wrong tries answer
        // InvalidEmailKey; the fifth sends another code, and counting begins at 0 again.
        if constexpr (requires { Result::NewEmailKeySent; })
            if (++sent.tries >= mostTries) {
                Send(server, email);
                return Result::NewEmailKeySent;
            }
        return Result::InvalidEmailKey;
    }

private:
    struct Code {
        std::string text;
        int tries = 0;
    };
    std::map<std::string, Code> _codes;
};

// Without letters the address leads from one account to the other only on a device where both are at home.
bool IsAtHomeWith(ServedPlayer& player, ServedPlayer& owner) {
    return Contains(player.server.OthersHere(player), &owner);
}

// Also on his other devices, and when the answer gets lost.
void TellOfRemoval(ServedPlayer& player) {
    static constexpr std::string_view note = "account-removal";
    std::vector<InboxMessage>& notes = player.Inbox(InboxType::Note);
    // The note follows deletesAt, so calling this at each login and after each change adds no
    // second one. Calling the removal off erases the note, and a later removal gets a new one with
    // its own date.
    const bool isTold = std::ranges::count(notes, note, &InboxMessage::id) > 0;
    if (player.deletesAt == 0)
        std::erase_if(notes, [](const InboxMessage& message) { return message.id == note; });
    else if (!isTold)
        Inbox::Send(player, InboxType::Note,
                    {.id = std::string(note),
                     .bindings = {"date." + std::to_string(static_cast<std::int64_t>(player.deletesAt))}});
}

// Links the account to one of a platform, unless another account has that link.
template <class Result, class Response>
void Link(ServedPlayer& player, const std::string& id, Result mismatch, Response& response) {
    // Looks through all the others before anything is inserted, so a link belongs to one account
    // at most. On a mismatch the player stays unchanged and sees whose link it is.
    for (ServedPlayer& other : player.server.Players())
        if (&other != &player && other.links.contains(id)) {
            response.result = mismatch;
            response.mismatchedAccount = Mismatched(other);
            return;
        }
    player.links.insert(id);
}

bool IsInhabitantCalled(const ServedPlayer& player, std::string_view name) {
    return player.isInhabitant && Names::Fold(player.account.name) == Names::Fold(name);
}

// Friends, clan mates and who plays on the same device can be told apart. An inhabitant whom others know as theirs
// doesn't make room for a name either: he would be called otherwise from one moment to the next.
bool IsNameOfAcquaintance(const ServedPlayer& player, std::string_view name) {
    // Goes one way: a friend counts if he is on the list of the first. An inhabitant never knows
    // anybody, but can be known.
    const auto knows = [](const ServedPlayer& one, const ServedPlayer& other) {
        return &one != &other && !one.isInhabitant &&
               (std::ranges::count(one.friends, other.account.playerId) > 0 || (one.clan && one.clan == other.clan) ||
                std::ranges::any_of(one.devices, [&](const auto& here) { return other.devices.contains(here.first); }));
    };
    const auto& all = std::as_const(player.server).Players();
    // A stranger may have the same name, as may an inhabitant whom no player knows; ChangeName
    // renames the latter. The player himself is no obstacle, so he can change the spelling of his
    // own name.
    return std::ranges::any_of(all, [&](const ServedPlayer& other) {
        return Names::Fold(other.account.name) == Names::Fold(name) &&
               (knows(player, other) || (other.isInhabitant && std::ranges::any_of(all, [&](const ServedPlayer& one) {
                                             return knows(one, other);
                                         })));
    });
}

// A match goes on by what it began with. Whoever keeps one that no longer counts gets what ships.
void OfferConfiguration(ServedPlayer& player, const ServedMatch* match, const AuthRequest& request,
                        AuthRequest::Response& response) {
    // True while his match has a configuration of its own. That one is then compared and offered
    // in place of the server's.
    player.awaitsConfiguration = match && match->configuration;
    const Meta::DataPatch& configuration =
        player.awaitsConfiguration ? *match->configuration : player.server.configuration;
    // Empty data stands for what ships, so the hash to compare with then comes from the shipped
    // patch and not from the configuration.
    response.updatePatch =
        request.patchSha1 !=
        (configuration.data.empty() ? Game::DataUpdateManager::dataPatch().ShippedSha1() : configuration.sha1);
    if (response.updatePatch)
        response.patch = configuration.data.empty() ? player.server.NewestPatch() : configuration;
    const auto texts = player.server.texts.find(request.language);
    // Texts that the server holds for this language go before the shipped ones.
    const bool areNewer = texts != player.server.texts.end();
    const auto& shippedTexts = Game::DataUpdateManager::localizationPatches(request.language);
    response.updateLocalizationPatch =
        request.localizationPatchSha1 != (areNewer ? texts->second.sha1 : shippedTexts.ShippedSha1());
    // The shipped texts are put together only when the client's hash differs.
    if (response.updateLocalizationPatch)
        response.localizationPatch =
            areNewer ? texts->second : Meta::DataPatch{shippedTexts.ShippedSha1(), shippedTexts.Create()};
}

// Whoever was away can go back.
void LeadBack(ServedPlayer& player, const ServedMatch* match, bool isNew) {
    // A match hosted on localhost isn't led back to; such a player is treated like one without a
    // match.
    if (match && match->session.host != "localhost") {
        MatchReadyEvent event;
        event.matchInfo = match->info;
        event.matchSession = match->SessionFor(player);
        player.server.Push(player, event);
    } else if (player.search) { // this game may not know of it: he has closed the one that asked
        player.search->toldPeople = 0;
        Matchmaking::TellSearch(player);
    } else if (!isNew) {
        // He may have left while he searched, and this server began anew or didn't wait for him.
        player.server.Push(player, MatchmakingCancelledEvent());
    }
}

// The order counts: group and search are settled before the match is looked up and the group is
// described, and the pushes come last.
void LogIn(RequestServer& server, ServedPlayer& player, const AuthRequest& request, AuthRequest::Response& response) {
    if (request.groupIdToLeave && *request.groupIdToLeave == player.groupId)
        Squads::LeaveGroup(player);
    // Whoever opens the game anew may be somebody else here. He is asked before he plays.
    if (request.userId.empty() && !player.server.OthersHere(player).empty()) {
        if (player.search)
            Matchmaking::StopSearch(player);
        // Takes the way of a request from the player himself, with the handler's usual effects;
        // the answer is dropped. The handler for it must have been added, or Answer throws.
        server.Answer(player, ChangeGroupReadyStatusRequest());
    }
    const ServedMatch* match = player.server.MatchOf(player);
    OfferConfiguration(player, match, request, response);
    response.publicId = player.publicId;
    response.metaTimestamp = static_cast<std::uint32_t>(player.server.Now());
    // Gives back the former login while storing this one, so the timestamp above has to be set
    // first. Zero means he was never here, which LeadBack is told below.
    response.previousLoginTimestamp = std::exchange(player.lastLogin, response.metaTimestamp);
    if (request.reconnectToken.empty()) // from now on the device's id alone opens nothing
        response.reconnectToken = Engine::NewGuid();
    // Whole days only: 200,000 seconds after registration make 2.
    player.account.accountAgeDays =
        static_cast<std::uint16_t>((response.metaTimestamp - player.account.registrationTime) / 86'400);
    Squads::TellMates(player);
    response.group = Squads::GroupOf(player);
    // He stays in the group; just the answer leaves it out.
    if (response.group && response.group->members.empty() && response.group->invitees.empty())
        response.group.reset(); // whom all others have left isn't led back to what they played
    if (player.abTestGroup != ABTestGroup::None)
        response.abTests.push_back({ABTestId::RouletteChargeLabel, player.abTestGroup});
    // Comes before the handler ends, so an account filled in by Complete already shows the
    // refreshed progress.
    Progress::Refresh(player);
    player.server.TellClan(player); // the answer has no room for it, nor for invitations
    TellClanInvites(player);
    Squads::TellInvitations(player);
    TellOfRemoval(player);
    LeadBack(player, match, response.previousLoginTimestamp == 0);
    Results::TellMissedResult(player);
}

void ChangeName(ServedPlayer& player, const ChangeNameRequest& request, ChangeNameRequest::Response& response) {
    using enum ChangeNameRequest::ResponseType;
    const auto& limits = Game::AccountLimitationsConfig::Instance();
    const auto length = static_cast<int>(Utils::StringUtils::CountLetters(request.newName));
    Account& account = player.account;
    const bool isFree = account.nameChanges == 0;
    // The first change is free; later ones cost what the penalty on the account makes them.
    const int price = isFree ? 0 : limits.GetChangeNamePrice(account.changeNamePenalty);
    if (length < limits.minimumNameLength || length > limits.maximumNameLength)
        response.result = WrongPlayerNameLength;
    else if (!Names::IsReadable(request.newName) || IsNameOfAcquaintance(player, request.newName) ||
             !Goods::Pay(account, Currency::Hard, price))
        response.result = BannedPlayerName;
    else {
        account.name = request.newName;
        ++account.nameChanges;
        // Goes to those who have his invitation open, so that they see the new name in it.
        FriendInviteEvent renamed;
        renamed.accountInfo = {player.Info()};
        for (ServedPlayer& other : player.server.Players()) {
            // The inhabitant with this name gets another one, made from his public id. That id has
            // to begin with a number, as stoul throws otherwise.
            if (IsInhabitantCalled(other, account.name)) // who makes room for him
                other.account.name = Names::ForNewcomer(static_cast<unsigned>(std::stoul(other.publicId)));
            if (Contains(other.inviters, account.playerId))
                player.server.Push(other, renamed);
        }
    }
}

// A campaign is one version of the configuration. It ends when he answers or has put it off often
// enough, and his version is then raised so that the same campaign doesn't ask again.
void RateGame(ServedPlayer& player, const RateMeRequest& request, RateMeRequest::Response& response) {
    const Game::RateMeConfig& config = Game::RateMeConfig::Instance();
    Account::RateMe& rateMe = player.account.rateMe;
    const bool isPutOff = request.rateMeEvent == RateMeRequest::EventType::Postpone;
    if (rateMe.version >= config.Version())
        response.result = RateMeRequest::ResponseType::LastVersion;
    else if (!rateMe.isTimerInactive)
        response.result = RateMeRequest::ResponseType::TimeoutDidNotExpire;
    else if (isPutOff && ++rateMe.ratedPlacements < config.PlacemenetsCount())
        player.progress.unasked = player.server.Now() + config.ShowDelay();
    else
        rateMe = {.version = static_cast<std::uint16_t>(config.Version())}; // the next campaign begins anew
    // Ending a campaign by putting it off earns nothing; only a real answer is rewarded, and only
    // once for each version.
    if (!isPutOff && response.result == RateMeRequest::ResponseType::Success)
        player.unheardRewards = Goods::Give(player, {Goods::Money(Currency::Soft, config.SoftRewardValue())});
}

// Accounts of platforms.
void AddLinks(RequestServer& server) {
    // Social ids and Apple tokens share the "social:" prefix, and ChooseSocialAccountRequest
    // searches by it. Change it in all three places or in none.
    server.On<SocialAuthRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Link(player, "social:" + request.socialId, SocialAuthRequest::ResponseType::AccountsMismatch, response);
    });
    server.On<AppleSignInRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // An empty token would make the bare prefix a link, which the next such player would then
        // seem to share.
        if (request.token.empty())
            response.result = AppleSignInRequest::ResponseType::TokenInvalid;
        else
            Link(player, "social:" + request.token, AppleSignInRequest::ResponseType::AccountsMismatch, response);
    });
    // Only tests believe a client who he is there: a platform can't be asked from here.
    server.On<ChooseSocialAccountRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (!player.server.isForTests)
            return;
        for (ServedPlayer& other : player.server.Players())
            if (&other != &player && other.links.contains("social:" + request.socialId))
                return player.server.HandOver(player, other);
    });
}

void AddEmail(RequestServer& server) {
    // Owned jointly by the lambdas, so a code sent by one request is found by the next. The codes
    // are gone when the server ends.
    const auto letters = std::make_shared<Letters>();
    server.On<StartEmailRegistrationRequest>([letters](ServedPlayer& player, const auto& request, auto& response) {
        if (const ServedPlayer* owner = WithEmail(player.server, request.email); owner && owner != &player)
            response.result = StartEmailRegistrationRequest::ResponseType::EmailIsAlreadyRegistered;
        else
            letters->Send(player.server, request.email);
    });
    server.On<CompleteEmailRegistrationRequest>([letters](ServedPlayer& player, const auto& request, auto& response) {
        using Result = CompleteEmailRegistrationRequest::ResponseType;
        // Asked again, since somebody else may have registered the address after the code was
        // sent. He is told only that the key is wrong.
        const ServedPlayer* owner = WithEmail(player.server, request.email);
        response.result = owner && owner != &player
                              ? Result::InvalidEmailKey
                              : letters->Check<Result>(player.server, request.email, request.emailKey, false);
        if (response.result != Result::Success)
            return;
        // Kept only after the code was right, and in its folded form.
        player.email = Address(request.email);
        // The flag outlives a change of address, so a second address brings no second reward.
        if (std::exchange(player.account.emailRegistered, true))
            return; // the thanks come once
        KitReward reward = Goods::Money(Currency::Soft, Game::VostrelinIdConfig::Instance().SoftCurrencyReward());
        reward.causeType = KitReward::CauseType::EmailRegistration;
        Goods::Reward(player, {reward}, response);
    });
    server.On<StartEmailAuthRequest>([letters](ServedPlayer& player, const auto& request, auto& response) {
        using enum StartEmailAuthRequest::ResponseType;
        ServedPlayer* owner = WithEmail(player.server, request.email);
        // With letters any registered address will do, as the code will prove it. Without them it
        // must be his own or that of an account on the same device.
        const bool isKnown = owner && (player.server.sendLetter || owner == &player || IsAtHomeWith(player, *owner));
        response.result = !isKnown ? EmailIsNotRegistered : owner == &player ? AlreadyAuthed : Success;
        if (response.result == Success)
            letters->Send(player.server, request.email);
    });
    // The owner of the address, when the key proves it.
    const auto ownerProvedBy = [letters](ServedPlayer& player, const auto& request, auto& response) -> ServedPlayer* {
        using Result = std::remove_cvref_t<decltype(response.result)>;
        // Sets the result in every case and returns the owner only on success. The need for proof
        // matters just where no letters are sent: there, sharing a device takes its place.
        ServedPlayer* owner = WithEmail(player.server, request.email);
        response.result = owner ? letters->Check<Result>(player.server, request.email, request.emailKey,
                                                         !IsAtHomeWith(player, *owner))
                                : Result::InvalidEmailKey;
        return response.result == Result::Success ? owner : nullptr;
    };
    // Only shows the account behind the address. Nothing moves until ConfirmEmailAuthRequest,
    // which checks the key once more.
    server.On<CompleteEmailAuthRequest>([ownerProvedBy](ServedPlayer& player, const auto& request, auto& response) {
        if (const ServedPlayer* owner = ownerProvedBy(player, request, response))
            response.mismatchedAccount = Mismatched(*owner);
    });
    server.On<ConfirmEmailAuthRequest>([ownerProvedBy](ServedPlayer& player, const auto& request, auto& response) {
        // RequestServer goes on using player after the handler, so HandOver has to leave that
        // object alive.
        if (ServedPlayer* owner = ownerProvedBy(player, request, response))
            player.server.HandOver(player, *owner);
    });
}

} // namespace

// To be called once for a server that outlives its handlers: the one for AuthRequest keeps a
// reference to it, as LogIn answers another request in the player's name.
void AddSessionHandlers(RequestServer& server) {
    AddLinks(server);
    AddEmail(server);
    server.On<AuthRequest>([&server](ServedPlayer& player, const auto& request, auto& response) {
        LogIn(server, player, request, response);
    });
    server.On<ListAccountsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        for (const ServedPlayer* other : player.server.OthersHere(player))
            if (HasDoneSomething(*other))
                response.accounts.push_back({other->account.playerId, Mismatched(*other)});
        // Set anew by each such request: he is undecided only if he was asked and there is an
        // account worth asking about.
        player.isUndecided = request.isAsked && !response.accounts.empty();
    });
    // Does nothing itself, but without an entry Handles would deny the type. The common steps of
    // an answer still run.
    server.On<PingRequest>([](ServedPlayer&, const auto&, auto&) {});

    server.On<ChangeNameRequest>(ChangeName);
    server.On<UpdateCountryCodeRequest>([](ServedPlayer& player, const auto& request, auto&) {
        // A longer code is ignored without a refusal, and the old one stays.
        if (request.countryCode.size() <= 2)
            player.account.countryCode = request.countryCode;
    });

    server.On<GetVoiceChatLoginTokenRequest>(
        [](ServedPlayer& player, const auto&, auto& response) { response.accessToken = player.server.NewId("voice"); });
    server.On<GetTeamVoiceChatInfoRequest>([](ServedPlayer& player, const auto&, auto& response) {
        // Without a group the channel name is left empty and the result says why.
        if (player.groupId.empty())
            response.result = GetTeamVoiceChatInfoRequest::RespoonseType::NoActiveChat;
        response.channelName = player.groupId;
        response.accessToken = player.server.NewId("voice");
    });
    server.On<AddPushDeviceTokenRequest>([](ServedPlayer&, const auto&, auto&) {});
    server.On<AuthInQORVRequest>(
        [](ServedPlayer& player, const auto&, auto& response) { response.supportCode = player.publicId; });
    server.On<RateMeRequest>(RateGame);
    // Within a month the player can change his mind.
    server.On<ManageAccountRemovalRequest>([](ServedPlayer& player, const auto& request, auto&) {
        // Thirty days are 2,592,000 seconds from now. Zero means that no removal is planned.
        if (!request.remove)
            player.deletesAt = 0;
        else if (player.deletesAt == 0) // asked once more, the month doesn't begin anew
            player.deletesAt = player.server.Now() + 30 * 86'400;
        // After deletesAt has changed, because the note is added or erased by its value.
        TellOfRemoval(player);
    });
}
