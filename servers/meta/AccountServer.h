#pragma once

#include "config/settings/ABTest.h"
#include "core/text/Language.h"
#include "engine/base/Function.h"
#include "engine/base/Random.h"
#include "engine/json/Json.h"
#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/AccountRecords.h"
#include "meta/messages/ClanRecords.h"
#include "meta/messages/CompetitionRecords.h"
#include "meta/messages/MatchRecords.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/SocialRecords.h"
#include "servers/meta/RequestCheck.h"

#include <deque>
#include <list>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Game {
class AbstractCompetitionData;
class Reward;
} // namespace Game
namespace Meta {
struct AuthRequest;
struct MatchDoneEvent;
struct StartMatchmakingRequest;
} // namespace Meta

class AccountServer;
struct BestZombieResult;
struct ServedClan;
struct ServedPlayer;

// A squad.
struct ServedGroup {
    struct Member {
        std::string id;
        bool isReady = false;
        double readyAt = 0;   // Unix seconds
        bool hasPass = false; // against zombies, as the others were told
    };
    struct Invitee {
        std::string id;
        double until = 0; // Unix seconds
        std::string inviter{};

        bool operator==(std::string_view other) const { return id == other; }
    };

    std::string id;
    Meta::GroupType type{};
    std::uint32_t version = 0;
    std::vector<Member> members; // the leader first
    std::vector<Invitee> invitees;
    std::string lastLeader;    // who has left it
    bool isCalledAway = false; // by him, to play something else
};

struct ServedMatch {
    // With a ticket of his own.
    Meta::MatchSession SessionFor(const ServedPlayer& player) const;
    // And isn't done with it.
    bool Has(std::string_view playerId) const;

    Meta::MatchInfo info;       // as the battle knows it, to the end
    std::set<std::string> done; // who have given up, or had their result before the others
    std::set<std::string> left; // for whom a bot plays now
    Meta::MatchSession session; // its id is the battle's secret
    double openedAt = 0;
    std::shared_ptr<const Meta::DataPatch> configuration; // by which it is played, once there is a newer one
};

// Which ones are on: of the schedule by their start, and days, weeks and seasons by their number.
using ServedRuns = std::vector<Meta::ScheduleEntry>;

// What a player has earned: a thing, or something of a list. What it brings is chosen when he gets it, by what he owns
// then.
struct Due {
    REFLECTED_RECORD(Due)

    Due() = default;
    Due(Meta::KitReward thing) : thing(std::move(thing)) {}
    Due(Data::KitItemsListId list) : list(list) {}
    Due(const Game::Reward& reward);

    std::optional<Meta::KitReward> thing;
    Data::KitItemsListId list, instead; // the second for who has all of the first
    std::int32_t shown = 0;             // so many rewards of its message are this one's
};
using Dues = std::vector<Due>;

// What the server remembers of a player's way beside his account.
struct ServedProgress {
    REFLECTED_RECORD(ServedProgress)

    // A circle that may turn after a match.
    struct Wheel {
        REFLECTED_RECORD(Wheel)

        std::int32_t roulette = 0, circle = 0;
        std::int32_t successes = 0;
        std::int32_t bonus = 0; // that failures have added to its chance, in millionths
        double usedEnergy = 0;  // as of the next one
        double energyAsOf = 0;  // Unix seconds
    };
    // A badge's, which goes on from match to match.
    struct BadgeCounter {
        REFLECTED_RECORD(BadgeCounter)

        std::int32_t id = 0, value = 0;
    };

    // That a quest counts for each hero.
    struct HeroKills {
        REFLECTED_RECORD(HeroKills)

        std::int32_t quest = 0, hero = 0, kills = 0;
    };

    // One that he may get again.
    struct Offer {
        REFLECTED_RECORD(Offer)

        std::int32_t id = 0;
        double notBefore = 0; // Unix seconds
    };

    // What he had of a run when it was over. Where the clock was wrong, the run goes on with it.
    struct Over {
        REFLECTED_RECORD(Over)

        std::uint32_t entryId = 0, startTimestamp = 0;
        std::string before, after; // in JSON; without and with what its messages have brought
        std::vector<std::string> messages;
    };

    // What a message holds, beside what it shows.
    struct Mailed {
        REFLECTED_RECORD(Mailed)

        std::string id;
        Dues dues;
    };

    // What waits for him, as it was before the time went on by a lot. It wasn't his time where the clock was wrong.
    struct Waits {
        REFLECTED_RECORD(Waits)

        double at = 0; // Unix seconds
        std::vector<std::uint32_t> countdowns;
        std::vector<Meta::AccountOffer> offers;
        std::vector<Meta::GoodsSet> goods;
        std::optional<Meta::PiggyBank> piggyBank;
        std::uint32_t marathonDay = 0;
    };

    ServedRuns runs;
    std::vector<Over> over; // the last ones of each
    std::vector<Mailed> mailed;
    Waits earlier;
    bool isSeasonPaid = false;
    std::vector<Wheel> wheels;
    std::vector<BadgeCounter> badgeCounters;
    std::vector<HeroKills> heroKills;
    std::vector<Offer> offers;
    std::int32_t trainingDay = 0, paidTrainings = 0; // the day since ever, and how many were paid on it
    std::vector<std::string> paidTrainingIds;        // the last first
    std::int32_t kickDay = 0, kicks = 0;             // the same for those whom he has excluded from the clan
    std::vector<std::int32_t> playedLevels;          // where he was online, the last first
    double unasked = 0;                              // Unix seconds; until then nobody asks him to rate the game
    // That are switched off, with the seconds in which a full one could still be bought.
    std::vector<Meta::PiggyBank> piggyBanksAway;
};

// What is on for everybody.
struct ServedCalendar {
    REFLECTED_RECORD(ServedCalendar)

    // How a competition ended, the best first.
    struct Table {
        REFLECTED_RECORD(Table)

        std::int32_t competition = 0;
        std::vector<Meta::PlayerParticipant> players;
        std::vector<Meta::ClanParticipant> clans;
    };

    // What an entry of the schedule stands for, as newer configuration may lack it.
    struct Planned {
        REFLECTED_RECORD(Planned)

        std::uint32_t entryId = 0;
        std::string type;
        std::int32_t record = 0;
    };

    ServedRuns competitions;
    std::vector<Planned> planned;  // of what is on
    std::vector<Table> tables;     // the last one of each
    double livedUntil = 0;         // Unix seconds; how far the inhabitants' life has got
    bool haveTablesChanged = true; // since they were kept
};

// What the server knows of a player. A test may change the account and call Tell.
struct ServedPlayer {
    explicit ServedPlayer(AccountServer& server) : server(server) {}
    ServedPlayer(const ServedPlayer&) = delete;

    Meta::AccountInfo Info() const;
    std::uint32_t MatchesPlayed() const;
    bool IsOnline() const { return connection != 0; }
    bool IsThere() const { return IsOnline() || isInhabitant; }
    // Whose line has broken is waited for, but not forever.
    bool IsAwaited() const;
    // In a match, also in one against bots.
    bool IsBusy() const;
    // Whoever opens one may change it.
    std::vector<Meta::InboxMessage>& Inbox(Meta::InboxType type) {
        wereInboxesOpened = true;
        return inboxes[type];
    }
    // The oldest one makes room for it, and what he hadn't taken out of that is his.
    void AddMail(Meta::InboxType type, Meta::InboxMessage message);

    AccountServer& server;
    Meta::AccountCopy ownAccount; // whoever looks into it includes AccountSnapshot.h
    bool mayHaveChanged = true;   // since he was kept: somebody has looked him up
    int connection = 0;           // 0 while he is away
    double goneAt = 0;            // Unix seconds; when his line broke
    double busyUntil = 0;
    // Those that he plays on, and when he last began there: the higher, the later.
    std::map<std::string, int> devices;
    bool isUndecided = false; // somebody is asked which of those who play there he is, and may be another one
    std::map<std::string, int> devicesBefore; // he came
    std::string publicId;
    Meta::Account& account = *ownAccount.operator->(); // counts of seconds are as of now
    std::vector<std::string> friends, inviters;
    std::map<Meta::InboxType, std::vector<Meta::InboxMessage>> inboxes;
    bool wereInboxesOpened = true; // since they were kept
    Meta::ABTestGroup abTestGroup = Meta::ABTestGroup::None;
    std::string email;
    std::set<std::string> links, promocodes; // to accounts of platforms; used ones
    std::set<int> watchedLevels;             // whose advertisement has brought its reward
    std::uint32_t lastLogin = 0;
    bool awaitsConfiguration = false;         // he hears of the newest one when he has played
    double deletesAt = 0;                     // Unix seconds; 0 while he wants to stay
    std::vector<Meta::KitReward> doubles;     // that an advertisement adds to what he has just got
    std::vector<Meta::KitReward> untoldBonus; // is his already; the next answer with rewards shows it
    // Of an answer that names no message, and whether he or his clan paid. He reads of it if his line breaks first.
    std::vector<Meta::KitReward> unheardRewards;
    bool hasPaid = false;
    struct Unheard {
        std::uint64_t frame = 0; // that tells it, counted from the login's line on
        std::vector<Meta::KitReward> rewards;
    };
    std::vector<Unheard> unheard; // whose answers are on their way
    Meta::PlayerPreset worn;      // at the end of his last match

    // The clan; null for a player without one.
    ServedClan* clan = nullptr;
    std::uint32_t membershipVersion = 0;
    std::vector<Meta::ClanInvite> clanInvites;
    double leftClanAt = 0;                              // Unix seconds
    Meta::ClanMember clanCareer;                        // what he had done for clans when he left the last one
    std::uint8_t saleParticipations = 0, saleGifts = 0; // in this run of clans' sales
    std::map<int, int> bonusSteps; // by event: how much each bonus needed when what he has spent was last counted

    std::string groupId;           // empty for a player without a squad
    std::string tournamentAsTeamB; // its code; empty if he was of the first team in the last one

    struct Search {
        double since = 0; // Unix seconds
        Meta::MatchType type{};
        std::string secret;
        double readyAt = 0;         // in a squad that may have been before the search
        std::string by{};           // the id of who began it: himself, or the mate with whom he goes
        std::size_t toldPeople = 0; // who searched alike when he last heard of it
        bool toldOfMates = false;   // that their squads aren't there altogether
        double expected = 0;        // seconds since then, as he was told while there was no room for one more battle
    };
    std::optional<Search> search;                       // for a match
    std::string watchedCode;                            // of a match that he wants to watch once it begins
    double watchesSince = 0;                            // when he said so
    std::shared_ptr<Meta::MatchDoneEvent> missedResult; // of a match that ended while he was away; without his account

    struct Competition {
        REFLECTED_RECORD(Competition)

        // What he has brought to a clan stays there, and its prize is his.
        struct ForClan {
            REFLECTED_RECORD(ForClan)

            std::string id;
            std::uint32_t points = 0;
        };

        std::uint32_t points = 0;
        std::vector<std::uint8_t> claimedMilestones;
        std::vector<ForClan> clans;
        bool isPaid = false; // for his place, by a wrong clock
    };
    std::map<int, Competition> competitions;                     // by its id
    std::vector<Meta::CompetitionFinished> finishedCompetitions; // whose reward he hasn't claimed
    std::shared_ptr<BestZombieResult> bestZombieResult;

    ServedProgress progress;

    // One of the server's own people: he accepts every invitation, and answers a friend.
    bool isInhabitant = false;
};

// A meta server that keeps accounts. It answers every request of the protocol by the shipped configuration, checks what
// a player may do, and tells other players what concerns them. All goes through the real bytes of the protocol, so that
// any number of clients, in worlds of their own, can play on it without a network:
//
//     AccountServer server;                       // first, so that it outlives the client's world
//     TestWorld world;
//     server.Use();                               // ServerConnectionMain reaches it at any address
//     server.Refuse<Meta::BuyHatRequest>(Meta::BuyResult::PurchaseUnavailable);
class AccountServer {
public:
    // How a connection reaches its client.
    struct Way {
        Engine::Function<void(std::vector<std::uint8_t>)> send;
        Engine::Function<void(int code, std::string reason)> close;
    };

    AccountServer();
    ~AccountServer();
    AccountServer(const AccountServer&) = delete;

    // --- For tests

    // Clients of the current world reach this server, whatever address they connect to.
    void Use();

    // Who logged in first, or has that name or id.
    ServedPlayer& Player(std::string_view nameOrId = {});
    // Somebody who is away. Clients find him among friends, clans and leaderboards.
    ServedPlayer& AddPlayer(std::string_view name);

    ServedClan& AddClan(ServedPlayer& leader, std::string_view name, std::string_view tag);
    void JoinClan(ServedPlayer& player, ServedClan& clan);

    // Sends the account as it is now.
    void Tell(ServedPlayer& player);
    // As if it came from a kit. He is told.
    void Give(ServedPlayer& player, const std::vector<Meta::KitReward>& rewards);
    void Push(ServedPlayer& player, const Meta::AbstractEvent& event);

    void SendMail(ServedPlayer& player, Meta::InboxType inbox, Meta::InboxMessage message);

    // Everybody hears of his place and may claim its reward.
    void FinishCompetition(Data::CompetitionDataId id);

    // The server's clock goes on at once, and everybody is told his account.
    void Advance(double seconds);
    // The machine's clock was moved by so much.
    void FollowClock(double seconds);
    double Now() const; // Unix seconds

    // What becomes of the next such request, and the one after it when called again.
    struct Interference {
        std::optional<int> result{}; // it is refused with this
        bool isStalled = false;      // it works, but the answer waits for Release
        bool isDropped = false;      // as if it had never arrived
    };
    void Interfere(Meta::RequestType type, Interference interference) { _interferences[type].push_back(interference); }
    template <class Request>
    void Refuse(decltype(Request::Response::result) result) {
        Interfere(Request().Type(), {.result = static_cast<int>(result)});
    }
    template <class Request>
    void Stall() {
        Interfere(Request().Type(), {.isStalled = true});
    }
    template <class Request>
    void Drop() {
        Interfere(Request().Type(), {.isDropped = true});
    }
    void Release();
    void StopInterfering() {
        _interferences.clear();
        Release();
    }
    // Ends a player's connection with a close code; his client comes back by itself unless the code forbids it.
    void Disconnect(ServedPlayer& player, int code = 1001);

    // The requests that arrived, without pings.
    int Count(Meta::RequestType type) const;
    template <class Request>
    int Count() const {
        return Count(Request().Type());
    }

    // Only then it obeys cheats.
    bool isForTests = false;

    ServedCalendar calendar;
    ServedRuns running; // when it was last looked
    // Decides what boxes and wheels bring. The same for each server that isn't given another one.
    Engine::Random random{1};

    // How a code reaches an address. Servers that can't send letters link one without.
    Engine::Function<void(const std::string& address, const std::string& code)> sendLetter;
    // What each code gives; nothing for one that is over.
    std::map<std::string, std::vector<Meta::KitReward>> promocodes;

    // Matches. Without a battle server the client decides them by itself, against bots.
    Engine::Function<Meta::MatchSession(const Meta::MatchInfo&)> openBattle;
    // For one more battle beside those that are being played. Without the call there always is.
    Engine::Function<bool()> hasRoom;
    double searchSeconds = 2;
    double codeSeconds = 120; // so long a private match waits for who knows its code; a sixth of it for each one more
    std::optional<std::size_t> winningCircles; // of the wheels after each match; none: by their chances
    Data::LevelId nextLevel;                   // none: what those who search haven't played for long
    std::map<std::string, Meta::TournamentMatchSeries> tournaments; // by their secrets
    std::map<std::string, double> tournamentsSeenAt; // Unix seconds; those that are over, for who comes back to them

    // The newest configuration, for every client that doesn't have it yet; while it is empty, what ships counts.
    Meta::DataPatch configuration;
    using Texts = std::map<Meta::Language, Meta::DataPatch>;
    Texts texts; // each client gets those of its language; what ships counts for the others
    // Also rules the server itself, and the battles that begin from now on. Whoever plays has it when he is back from
    // it. Without data only the texts change, and the other way round. False when the data can't be read.
    bool Configure(Meta::DataPatch newest, Texts newestTexts = {});
    Meta::DataPatch NewestPatch() const;

    // What each newcomer starts with is changed here.
    Engine::Function<void(Meta::Account&)> onNewAccount;

    // The account as the player's client is told of it.
    static Meta::Account Told(const ServedPlayer& player);
    // A snapshot without what changes by itself.
    static std::vector<std::uint8_t> Essence(Meta::Account account);

    // --- For whoever carries the bytes

    int Open(Way way);
    void Receive(int connection, std::span<const std::uint8_t> frame);
    void Closed(int connection);
    // So many frames have reached the client in all.
    void Reached(int connection, std::uint64_t frames);

    // --- For the handlers

    template <class Request>
    using Handler = Engine::Function<void(ServedPlayer&, const Request&, typename Request::Response&)>;

    // The call changes the player and fills what is special in the answer. The account, the clan and the squad in it
    // are filled afterwards, as they then are. What the request says has passed RequestCheck by then.
    template <class Request>
    void On(Handler<Request> handler) {
        _handlers[Request().Type()] = {
            [] { return std::unique_ptr<Meta::AbstractRequest>(std::make_unique<Request>()); },
            [this, handler](ServedPlayer& player, Meta::AbstractRequest& request, std::optional<int> refusal) {
                auto& response = static_cast<typename Request::Response&>(request.GetResponse());
                if (!refusal)
                    refusal = RequestCheck::FindRefusal(request);
                if (!refusal) {
                    const Spendings before(player);
                    handler(player, static_cast<const Request&>(request), response);
                    CountSpent(player, before);
                    if constexpr (!requires { response.inboxMessageId; })
                        player.hasPaid = before.HasPaid(player);
                    if (IsSuccess(response))
                        CountRequest(player, request.Type());
                } else if constexpr (requires { response.result; })
                    response.result = static_cast<decltype(response.result)>(*refusal);
                Complete(player, response);
            }};
    }
    bool Handles(Meta::RequestType type) const { return _handlers.contains(type); }
    // As if the player had sent it.
    template <class Request>
    typename Request::Response Answer(ServedPlayer& player, Request request) {
        _handlers.at(request.Type()).answer(player, request, {});
        return std::move(static_cast<typename Request::Response&>(request.GetResponse()));
    }

    const std::list<ServedPlayer>& Players() const { return _players; }
    std::list<ServedPlayer>& Players();
    // For what comes with time. Only those are kept whom the call changes, as it then says.
    template <class Call>
    void ForEachPlayer(Call changes) {
        for (ServedPlayer& player : _players)
            player.mayHaveChanged |= changes(player);
    }
    // Null for nobody with that id, such as a bot.
    ServedPlayer* Find(std::string_view id);
    // What was kept of a player or a clan shows them as they are now, or as they were last.
    void Renew(Meta::AccountInfo& kept) const;
    void Renew(Meta::ClanPreviewInfo& kept);
    // The wanted one of those who play on this device; otherwise who was there last and isn't now, or a newcomer.
    ServedPlayer& LogIn(int connection, const std::string& device, std::string_view wanted = {});
    // As what the device of a client is known that proves nothing.
    static std::string DeviceWithoutSecret(const std::string& deviceId) { return "id:" + deviceId; }
    // Who has played on this one's device and could do so now, the last first.
    std::vector<ServedPlayer*> OthersHere(const ServedPlayer& player);
    // From now on the other one plays on his device, and he himself whenever he is asked for.
    void HandOver(ServedPlayer& from, ServedPlayer& to);
    // Whoever still names players or clans that are gone forgets them.
    void ForgetTheLost();
    std::deque<std::unique_ptr<ServedClan>>& Clans() { return _clans; }
    std::string NewId(std::string_view kind);
    std::optional<Meta::Clan> ClanOf(const ServedPlayer& player) const;
    void TellClan(ServedPlayer& player);
    // Null for a player without a squad.
    ServedGroup* FindGroup(const std::string& id);
    std::map<std::string, ServedGroup>& Groups() { return _groups; }
    std::optional<Meta::GroupInfo> GroupOf(const ServedPlayer& player);
    void LeaveGroup(ServedPlayer& player);
    // He alone when he has none; the leader first.
    std::vector<ServedPlayer*> SquadOf(ServedPlayer& player);
    // His clan, his squad and those that have invited him see him as he now is.
    void TellMates(ServedPlayer& player);
    // They go on without whoever stays away.
    void LookAfterGroups();
    void TellConfiguration();
    // He has just come, and friends to be and squads that play wait for him.
    void TellInvitations(ServedPlayer& player);
    ServedMatch* MatchOf(const ServedPlayer& player);
    std::deque<ServedMatch>& Matches() { return _matches; }
    // Whoever leaves a match is free for his mates, and they see that a bot plays for him.
    void SetLeft(const std::string& matchId, const std::set<std::string>& left);
    // It won't be played, and whoever still wants to go there hears so.
    void CallOff(const std::string& matchId);
    // For his squad, too, which hears of it.
    Meta::MatchmakingInfo Search(ServedPlayer& player, Meta::StartMatchmakingRequest request);
    void EndSearch(ServedPlayer& player);
    // And that of all who go with him. Whoever followed a mate into a private match leaves alone.
    void StopSearch(ServedPlayer& player);
    // Comes along into the match that a mate looks for just now.
    void JoinSearch(ServedPlayer& player);
    // Of the match that he looks for.
    void TellSearch(ServedPlayer& player);
    void FindMatches();
    // What happens by itself: matches are found, competitions end, and so on. To be called often.
    void Live();
    // By the document of its result. False for an unknown match. Who is out before the end may be told alone.
    bool FinishMatch(const Engine::Json& document, const std::string& onlyFor = {});
    // To who is back.
    void TellMissedResult(ServedPlayer& player);
    // For a match, and what is told of it.
    std::vector<Meta::CompetitionReward> PayCompetitors(ServedPlayer& player, Meta::CompetitionType type,
                                                        std::uint32_t forMatch, std::uint32_t forPlace);
    void AddCompetitionPoints(ServedPlayer& player, Meta::CompetitionType type, std::uint32_t points);
    bool areStandingsToldLater = false; // see Competitions::AtOnce

private:
    struct Entry {
        Engine::Function<std::unique_ptr<Meta::AbstractRequest>()> create;
        Engine::Function<void(ServedPlayer&, Meta::AbstractRequest&, std::optional<int> refusal)> answer;
    };
    struct Connection {
        Way way;
        ServedPlayer* player = nullptr;
        std::string device;
        double heardAt = 0;     // Unix seconds
        std::uint64_t sent = 0; // frames
    };
    // While a request is answered, events wait: for the answer, or for the end of a request that can't be answered.
    class TellingLater {
    public:
        explicit TellingLater(AccountServer& server);
        ~TellingLater();
        TellingLater(const TellingLater&) = delete;

    private:
        AccountServer& _server;
    };

    struct Spendings {
        explicit Spendings(const ServedPlayer& player);
        // Plans and the clan's money count, too.
        bool HasPaid(const ServedPlayer& player) const;
        std::int64_t soft, hard, event, plans = 0, clans = 0;
    };
    static void CountSpent(ServedPlayer& player, const Spendings& before);
    // Those whose time has come and who are away.
    void DeletePlayers();
    static void CountRequest(ServedPlayer& player, Meta::RequestType type);
    template <class Response>
    static bool IsSuccess(const Response& response) {
        if constexpr (requires { response.result; })
            return response.result == decltype(response.result){};
        else
            return true;
    }
    // The next account that he is told of.
    static Meta::AccountCopy Renewed(ServedPlayer& player);

    template <class Response>
    void Complete(ServedPlayer& player, Response& response) {
        if constexpr (requires { response.account; }) {
            response.account = Renewed(player);
            _isAccountTold = true;
        }
        if (IsOutdated(response))
            SetPatch(response);
        if constexpr (requires { response.membershipVersion; }) {
            response.membershipVersion = player.membershipVersion;
            response.clan = ClanOf(player);
        }
    }
    template <class Result, Result outdated>
    static bool IsOutdated(const Meta::UpdatingResponse<Result, outdated>& response) {
        return response.result == outdated;
    }
    static bool IsOutdated(const Meta::AbstractResponse&) { return false; }
    template <class Response>
    void SetPatch(Response& response) const {
        if constexpr (requires { response.patch; })
            response.patch = NewestPatch();
    }
    void Age();
    void GoBack();
    void HasGone(ServedPlayer& player);
    // What the last answer tells him.
    static void KeepUnheard(ServedPlayer& player, std::uint64_t frame);
    ServedPlayer& LogIn(int connection, const Meta::AuthRequest& request);
    // With a client that is still heard of.
    bool IsPlayingOn(const ServedPlayer& player, const std::string& device) const;
    void Send(int connection, std::vector<std::uint8_t> frame);

    friend class Ledger;

    std::shared_ptr<AccountServer*> _self;
    std::map<Meta::RequestType, Entry> _handlers;
    std::map<Meta::RequestType, std::deque<Interference>> _interferences;
    std::vector<std::pair<int, std::vector<std::uint8_t>>> _stalled;
    std::map<Meta::RequestType, int> _counts;
    std::map<int, Connection> _connections;
    int _lastConnection = 0, _lastId = 0;
    double _ahead = 0, _agedUntil = 0;
    bool _isAnswering = false, _isAccountTold = false;
    std::vector<std::pair<int, std::vector<std::uint8_t>>> _told; // events that wait for the answer
    std::list<ServedPlayer> _players;
    std::deque<std::unique_ptr<ServedClan>> _clans;
    std::map<std::string, ServedGroup> _groups;
    std::deque<ServedMatch> _matches;
};
