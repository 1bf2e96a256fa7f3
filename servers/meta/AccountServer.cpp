/*
 * Takes the clients' requests, has handlers answer them and tells whoever is concerned what has
 * changed. A frame enters at Receive and goes to the handler for its type; events that arise
 * meanwhile wait in _told until the answer is out, and rewards count as unheard until Reached
 * confirms their frame. LogIn ties a player to a connection, Disconnect and Closed part them, and
 * HasGone settles what he leaves behind. Live, which runs before each request, does what passing
 * time brings. A new configuration reaches clients by closing their lines, so that they log in
 * anew.
 */
#include "servers/meta/AccountServer.h"

#include "config/patch/DataUpdateManager.h"
#include "core/startup/LaunchConfig.h"
#include "engine/assets/Assets.h"
#include "engine/base/Digest.h"
#include "engine/base/Gzip.h"
#include "engine/net/WebSocket.h"
#include "engine/reflect/Reflect.h"
#include "meta/Countdowns.h"
#include "meta/MessageTypes.h"
#include "meta/PlayedAccounts.h"
#include "meta/ServerTime.h"
#include "meta/Wire.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "progression/SeasonConfig.h"
#include "servers/meta/Calendar.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/operations/Accounts.h"
#include "servers/meta/operations/ClanMembers.h"
#include "servers/meta/operations/Competitions.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Matchmaking.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/Quests.h"
#include "servers/meta/operations/Results.h"
#include "servers/meta/operations/Rewards.h"
#include "servers/meta/operations/SquadLife.h"
#include "servers/meta/operations/Squads.h"
#include "servers/meta/operations/Standings.h"
#include "servers/meta/operations/Waits.h"
#include "servers/meta/operations/Zombies.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;

namespace {

// The client's end of a connection in memory.
class MemoryLine : public Engine::WebSocket::Line {
public:
    using Event = Engine::WebSocket::Event;

    // The server may be gone before its clients are.
    explicit MemoryLine(std::weak_ptr<AccountServer*> server) : _server(std::move(server)) {}

    void Open(const std::shared_ptr<MemoryLine>& self) {
        // Queued before the server knows the line, so the client sees the opening first whatever
        // the server sends.
        _events.push_back({.kind = Event::Kind::Opened});
        // The two calls hold the line by a shared pointer, so it lives at least as long as the
        // server keeps the connection.
        _connection =
            (**_server.lock())
                .Open({.send =
                           [self](std::vector<std::uint8_t> frame) {
                               self->_events.push_back({.kind = Event::Kind::Message, .message = std::move(frame)});
                           },
                       .close =
                           [self](int code, const std::string& reason) {
                               self->End(code, reason);
                           }});
    }
    void Send(std::vector<std::uint8_t> message) override {
        // The server works within this call: unless the answer is dropped or stalled, it lies in
        // _events when Send returns. Once the line has ended or the server is gone, the message is
        // lost silently.
        if (const auto server = _server.lock(); server && !_hasEnded)
            (*server)->Receive(_connection, message);
    }
    void Close() override {
        if (_hasEnded)
            return;
        // Queues the closing event itself, since the server's Closed doesn't call back to close
        // the line.
        End(1000, {});
        if (const auto server = _server.lock())
            (*server)->Closed(_connection);
    }
    Event Receive() override {
        if (_events.empty())
            return {};
        Event event = std::move(_events.front());
        _events.pop_front();
        // Told when the client takes the frame and not when it is queued, so what still lies in
        // _events counts as unheard. Messages alone are counted, to match the number that the
        // server's Send keeps for the connection.
        if (const auto server = _server.lock(); server && event.kind == Event::Kind::Message)
            (*server)->Reached(_connection, ++_taken);
        return event;
    }

private:
    void End(int code, const std::string& reason) {
        // The first ending wins, so the client sees one closing event with the code of that one.
        if (!std::exchange(_hasEnded, true))
            _events.push_back({.kind = Event::Kind::Closed, .code = code, .text = reason});
    }

    std::weak_ptr<AccountServer*> _server;
    int _connection = 0;
    std::uint64_t _taken = 0; // frames
    std::deque<Event> _events;
    bool _hasEnded = false;
};

std::vector<std::uint8_t> Frame(int type, std::optional<std::uint32_t> id, const Engine::Reflected& body) {
    Engine::ByteWriter writer;
    // Two bytes of type, then four of id for an answer, then the body. Events have no id; Receive
    // reads the same head.
    writer.Write(static_cast<std::uint16_t>(type));
    if (id)
        writer.Write(*id);
    if (!Wire::Write(writer, body))
        throw std::logic_error(body.GetType().FullName() + " can't be written");
    return writer.Take();
}

Engine::Json Decompress(Engine::ByteReader& reader) {
    const std::string_view bytes = reader.Take(reader.Left());
    // That is 2097152 bytes, for the text once it is unpacked: the size of the packed frame says
    // little about it.
    constexpr std::size_t longest = 2 << 20; // several times what the longest match has to tell
    const auto text = Engine::Decompress(bytes.data(), bytes.size(), longest);
    if (!text)
        throw std::logic_error("The client sent a damaged document");
    return Engine::Json::Parse({reinterpret_cast<const char*>(text->data()), text->size()});
}

// As lists of others show him.
std::vector<std::uint8_t> CardOf(const ServedPlayer& player) {
    // As bytes, so that two states can be compared whatever the card contains.
    Engine::ByteWriter writer;
    Wire::Write(writer, player.Info());
    return writer.Take();
}

// Of him and of all in squads: what he does may change others, too, such as the tag of his clan.
auto CardsAround(const ServedPlayer& player) {
    // Receive uses these pointers again after the handler has run, so the players must still be
    // there then.
    std::vector<std::pair<const ServedPlayer*, std::vector<std::uint8_t>>> cards;
    for (const ServedPlayer& other : std::as_const(player.server).Players())
        if (&other == &player || !other.groupId.empty())
            cards.emplace_back(&other, CardOf(other));
    return cards;
}

} // namespace

// Lines in memory hold a weak pointer to this address, by which they notice that the server has
// gone.
AccountServer::AccountServer() : _self(std::make_shared<AccountServer*>(this)) {
    AddSessionHandlers(*this);
    AddLoadoutHandlers(*this);
    AddShopHandlers(*this);
    AddEventShopHandlers(*this);
    AddProgressHandlers(*this);
    AddSocialHandlers(*this);
    AddClanHandlers(*this);
    AddClanMissionHandlers(*this);
    AddClanSaleHandlers(*this);
    AddClanTradeHandlers(*this);
    AddCompetitionHandlers(*this);
    AddZombieHandlers(*this);
    AddMatchHandlers(*this);
    AddTournamentHandlers(*this);
    // Registered in any case; Receive gives cheats a refusal unless the server is for tests.
    AddCheatHandlers(*this);
}

// Destroying the clans needs their whole type, which is known here.
AccountServer::~AccountServer() = default;

void AccountServer::Use() {
    Engine::Resources::Load<Game::LaunchConfig>("LaunchConfig")->LaunchParamsData()->Data().hasOwnServers = true;
    // Whatever address the client asks for, it gets a line in memory to this server.
    Engine::WebSocket::SetOpener([server = std::weak_ptr(_self)](const std::string&) {
        auto line = std::make_shared<MemoryLine>(server);
        line->Open(line);
        return line;
    });
}

bool AccountServer::IsPlayingOn(const ServedPlayer& player, const std::string& device) const {
    constexpr double longestSilence = 10; // seconds; a client says something each second
    if (!player.IsOnline())               // as yet
        return player.IsAwaited() && PlayedAccounts::IsPlayed(player.account);
    // Who is online on another device, or was last heard 11 seconds ago, isn't being played here;
    // 4 seconds ago he still is.
    const auto line = _connections.find(player.connection);
    return line != _connections.end() && line->second.device == device &&
           Now() - line->second.heardAt <= longestSilence;
}

ServedPlayer& AccountServer::LogIn(int connection, const AuthRequest& request) {
    if (request.reconnectToken.empty() && request.deviceId.empty())
        throw std::logic_error("The client doesn't say who it is");
    TurnSeason(); // or he would be told a moment later
    const std::string named = DeviceWithoutSecret(request.deviceId);
    if (request.reconnectToken.empty())
        return LogIn(connection, named);
    // The token itself isn't kept: its hash serves as the key of the device.
    const std::string device = Engine::ToHex(Engine::Sha256(request.reconnectToken));
    for (ServedPlayer& player : Players()) // from now on its name alone opens nothing there
        if (auto known = player.devices.extract(named)) {
            known.key() = device;
            player.devices.insert(std::move(known));
        }
    return LogIn(connection, device, request.userId);
}

ServedPlayer& AccountServer::LogIn(int connection, const std::string& device, std::string_view wanted) {
    constexpr int loggedInElsewhere = 4000;
    Connection& line = _connections.at(connection);
    // A second login on the same line parts with the former player first. HasGone sets his
    // connection to 0, so the Disconnect below doesn't close this line if he is the one who logs
    // in again.
    if (ServedPlayer* before = std::exchange(line.player, nullptr))
        HasGone(*before);
    ServedPlayer* known = nullptr;
    for (ServedPlayer& player : _players) {
        const auto here = player.devices.find(device);
        if (here == player.devices.end())
            continue;
        // A wanted id counts just among players who know this device, and then wins even if he is
        // being played.
        if (player.account.playerId == wanted) {
            known = &player;
            break;
        }
        // Otherwise the one who was here last and isn't being played now: of the places 3, 7 and
        // 9, with 9 in play, it is 7, so a second client on the device gets another account. Who
        // asks for a newcomer gets none of them, and a player is added.
        if (wanted != AuthRequest::newcomer && !IsPlayingOn(player, device) &&
            (!known || here->second > known->devices.at(device)))
            known = &player;
    }
    ServedPlayer& player = known ? *known : AddPlayer({});
    // Before the new connection is set, as this closes the one that the player still has.
    Disconnect(player, loggedInElsewhere);
    // Taken after that, because HasGone may just have put older places back. It needs them again
    // if this login turns out to be undecided.
    player.devicesBefore = player.devices;
    // The number grows with each login and handover, so the greatest one marks the latest.
    player.devices[device] = ++_lastId;
    player.connection = connection;
    player.goneAt = 0;
    player.isUndecided = false;
    line.player = &player;
    line.device = device;
    return player;
}

std::vector<ServedPlayer*> AccountServer::OthersHere(const ServedPlayer& player) {
    std::vector<ServedPlayer*> others;
    const auto line = _connections.find(player.connection);
    if (line == _connections.end())
        return others;
    const std::string& device = line->second.device;
    for (ServedPlayer& other : _players)
        if (&other != &player && other.devices.contains(device) &&
            (!IsPlayingOn(other, device) || (other.isUndecided && !MatchOf(other))))
            others.push_back(&other);
    // Who was here last comes first: the places 3 and 8 are listed as 8, 3.
    std::ranges::sort(others, std::greater(), [&](ServedPlayer* other) { return other->devices.at(device); });
    return others;
}

void AccountServer::HandOver(ServedPlayer& from, ServedPlayer& to) {
    if (const auto line = _connections.find(from.connection); line != _connections.end())
        to.devices[line->second.device] = ++_lastId;
    Squads::LeaveGroup(from); // he doesn't come back to it as this one
}

ServedPlayer& AccountServer::AddPlayer(std::string_view name) {
    return Accounts::Add(*this, name);
}

ServedClan& AccountServer::AddClan(ServedPlayer& leader, std::string_view name, std::string_view tag) {
    return Clans::Found(leader, name, tag);
}

void AccountServer::JoinClan(ServedPlayer& player, ServedClan& clan) {
    Clans::Enter(clan, player);
}

void AccountServer::SendMail(ServedPlayer& player, InboxType inbox, InboxMessage message) {
    Inbox::Send(player, inbox, std::move(message));
}

void AccountServer::AddCompetitionPoints(ServedPlayer& player, CompetitionType type, std::uint32_t points) {
    Competitions::AddPoints(player, type, points);
}

void AccountServer::FinishCompetition(Data::CompetitionDataId id) {
    Competitions::Finish(*this, id);
}

bool AccountServer::FinishMatch(const Engine::Json& document, const std::string& onlyFor) {
    // Battles calls this for a player who is out on the island, with his id in onlyFor, and
    // without an id once the battle is decided.
    return Results::FinishMatch(*this, document, onlyFor);
}

Account AccountServer::Told(const ServedPlayer& player) {
    return Accounts::Told(player);
}

void AccountServer::Tell(ServedPlayer& player) {
    AccountChangedEvent event;
    // Renewed even for somebody who is offline; Push then sends nothing.
    event.account = Accounts::Renewed(player);
    Push(player, event);
}

void AccountServer::TellClan(ServedPlayer& player) {
    if (!player.IsOnline())
        return;
    if (player.clan) // its heroes have worked on meanwhile
        player.clan->UpdateMissions();
    ClanChangedEvent event;
    event.membershipVersion = player.membershipVersion;
    event.clan = ClanOf(player);
    Push(player, event);
}

void AccountServer::Give(ServedPlayer& player, const std::vector<KitReward>& rewards) {
    // Granted one by one and told once at the end. Who is offline gets them as well.
    for (const KitReward& reward : rewards)
        Goods::Grant(player, reward);
    Tell(player);
}

void AccountServer::Push(ServedPlayer& player, const AbstractEvent& event) {
    if (!player.IsOnline())
        return;
    std::vector<std::uint8_t> frame = Frame(static_cast<int>(event.Type()), {}, event);
    // While a request is being answered, events are put aside so that they follow its answer. The
    // number of the connection is kept with them: if it is closed meanwhile, Send finds nothing
    // and the event is dropped.
    if (_isAnswering)
        _told.emplace_back(player.connection, std::move(frame));
    else
        Send(player.connection, std::move(frame));
}

void AccountServer::Advance(double seconds) {
    _ahead += seconds;
    // After an advance of 3600 a line heard 2 seconds ago must still count as that, or IsPlayingOn
    // would take each client for silent.
    for (auto& [_, line] : _connections) // nobody was silent for so long
        line.heardAt += seconds;
    ServerTime::Init(static_cast<std::int32_t>(Now())); // by which the schedule goes
    // Without the minute of tolerance that Live grants, since here the clock was moved explicitly.
    if (std::floor(Now()) < _agedUntil)
        GoBack();
    Live();
    for (ServedPlayer& player : _players)
        if (player.IsOnline())
            Tell(player);
}

void AccountServer::FollowClock(double seconds) {
    Engine::World::Current().clock.utcAtStart += seconds;
    // No further seconds: the clock of the world has moved already, and this draws the
    // consequences.
    Advance(0);
    for (ServedPlayer& player : Players()) // he logs in anew and learns what time it is
        Disconnect(player);
}

void AccountServer::Age() {
    using Status = Account::PremiumStatus;
    const double now = std::floor(Now());
    ForEachPlayer([&](ServedPlayer& player) {
        const std::uint8_t passes = Zombies::CountPasses(player.account);
        // The first time there is no earlier moment to count from. Later the waits get the span
        // since the last ageing, such as from 100 to 160.
        bool hasChanged = _agedUntil != 0 && Waits::Pass(player, _agedUntil, now);
        // Kept in a variable of its own, because behind an || it might not run at all. For the
        // same reason the renewal stands first in the condition below.
        const bool hasLost = Goods::TakeBackWhatHasRunOut(player);
        if (Zombies::RenewRewards(player) || hasLost || Zombies::CountPasses(player.account) != passes) {
            hasChanged = true;
            if (player.IsOnline())
                Tell(player);
        }
        Account& account = player.account;
        // Without an end, or in any other state than these two, the subscription isn't touched.
        if (account.subscriptionExpireTime == 0 ||
            (account.premiumStatus != Status::Active && account.premiumStatus != Status::Expired))
            return hasChanged;
        // The end itself counts as over: with an end at 500 it has expired at 500.
        const bool isOver = account.subscriptionExpireTime <= now;
        const bool hasEnded = isOver && account.premiumStatus == Status::Active;
        // Before the status changes, so the week is paid while he is still Active. It happens
        // once, as he is Expired in the next round.
        if (hasEnded)
            Quests::PayWeek(player);
        const Status before = std::exchange(account.premiumStatus, isOver ? Status::Expired : Status::Active);
        if (hasEnded && player.IsOnline())
            Tell(player);
        return hasChanged || account.premiumStatus != before;
    });
    // The next round goes on from here, so no second is counted twice.
    _agedUntil = now;
}

// The clock was wrong. Nothing has begun later than now.
void AccountServer::GoBack() {
    const double now = Now();
    const auto isNoLater = [now](double& moment) {
        // A moment of 900 with the clock back at 600 becomes 600; otherwise the time since then
        // would be negative.
        moment = std::min(moment, now);
    };
    for (ServedPlayer& player : _players) {
        isNoLater(player.goneAt);
        isNoLater(player.leftClanAt);
        if (player.search) {
            isNoLater(player.search->since);
            isNoLater(player.search->readyAt);
        }
    }
    for (auto& [id, group] : _groups)
        for (ServedGroup::Member& member : group.members)
            isNoLater(member.readyAt);
    for (ServedMatch& match : _matches)
        isNoLater(match.openedAt);
    // This also sets _agedUntil back. Without it Live would skip its work of each second until the
    // clock had caught up.
    Age();
}

void AccountServer::Live() {
    // What goes wrong with one part is told, and the others go on.
    const auto live = [this](auto part) {
        try {
            part(*this);
        } catch (const std::exception& fault) {
            Engine::Log::Error("The servers couldn't do something: {0}", fault.what());
        }
    };
    constexpr double apart = 60; // seconds; worlds of several clients differ a little in their time
    // With _agedUntil at 1000, a clock at 950 just waits, and one at 930 goes back.
    if (Now() < _agedUntil - apart)
        GoBack();
    // Ageing at 100.7 leaves 100, so the next turn comes from 101 on, however often this is
    // called.
    if (Now() >= _agedUntil + 1) {
        Age();
        live([](AccountServer& server) { server.TurnSeason(); });
        live(&Calendar::Update);
        live([](AccountServer& server) { Inhabitants::Live(server, server.Now()); });
        live([](AccountServer& server) { server.DeletePlayers(); });
        live([](AccountServer& server) { Squads::LookAfterGroups(server); });
        live([](AccountServer& server) { server.TellConfiguration(); });
    }
    live([](AccountServer& server) { Matchmaking::FindMatches(server); });
}

void AccountServer::DeletePlayers() {
    bool hasChanged = false;
    for (auto next = _players.begin(); next != _players.end();) {
        // The iterator moves on before the player is erased, which would make it invalid.
        const auto player = next++;
        // Who is online is spared until he has gone.
        if (player->deletesAt == 0 || player->deletesAt > Now() || player->IsOnline())
            continue;
        // He leaves his group and clan while he still exists, the clan by the same request that a
        // client would send.
        Squads::LeaveGroup(*player);
        LeaveClanRequest leave;
        leave.ignoreLastMember = true;
        Answer(*player, leave);
        _players.erase(player);
        hasChanged = true;
    }
    if (hasChanged)
        ForgetTheLost();
}

void AccountServer::ForgetTheLost() {
    // These are views of the ids in _players, so no player may be added or removed before the end.
    std::set<std::string_view> there;
    for (const ServedPlayer& player : _players)
        there.insert(player.account.playerId);
    const auto isLost = [&](const std::string& id) {
        return !there.contains(id);
    };
    const auto isOfTheLost = [&](const auto& entry) {
        return isLost(entry.first);
    };
    for (ServedPlayer& player : Players()) {
        std::erase_if(player.friends, isLost);
        std::erase_if(player.inviters, isLost);
        // Done before the clans are looked through, since a member stays there just if his player
        // points back to the clan. Thus no player points to a clan that is erased below.
        if (player.clan && !player.clan->Member(player.account.playerId))
            player.clan = nullptr;
    }
    for (auto& [id, group] : _groups)
        std::erase_if(group.invitees, [&](const ServedGroup::Invitee& invitee) { return isLost(invitee.id); });
    std::erase_if(_clans, [&](const std::unique_ptr<ServedClan>& clan) {
        for (auto& [mission, work] : clan->work)
            std::erase_if(work.heroes, isOfTheLost);
        std::erase_if(clan->saleRequesters, isLost);
        if (clan->sale) {
            std::erase_if(clan->sale->participants, isOfTheLost);
            std::erase_if(clan->sale->gifted, isLost);
        }
        std::vector<ClanMember>& members = clan->clan.clanInfo.members;
        std::erase_if(members, [&](const ClanMember& member) {
            const ServedPlayer* player = Find(member.info.playerId);
            return !player || player->clan != clan.get();
        });
        // If the leader is gone and two others are left, the first of them takes over.
        if (!members.empty() && std::ranges::count(members, ClanMemberRole::Leader, &ClanMember::role) == 0)
            members.front().role = ClanMemberRole::Leader;
        // A clan without members goes, and its memory with it.
        return members.empty();
    });
    // After the clans, because an invitation falls away with the clan that it names.
    for (ServedPlayer& player : _players)
        std::erase_if(player.clanInvites, [&](const ClanInvite& invite) {
            const auto isIt = [&](const std::unique_ptr<ServedClan>& clan) {
                return clan->clan.clanInfo.clanId == invite.clan.clanId;
            };
            return std::ranges::none_of(_clans, isIt);
        });
}

void AccountServer::Release() {
    // The list is emptied first. Answers for a connection that has been closed meanwhile are
    // dropped by Send.
    for (auto& [connection, frame] : std::exchange(_stalled, {}))
        Send(connection, std::move(frame));
}

void AccountServer::Disconnect(ServedPlayer& player, int code) {
    const auto found = _connections.find(player.connection);
    if (found == _connections.end())
        return;
    // Taken out before the entry is erased. Closing comes last, so a call back to Closed finds no
    // connection and HasGone doesn't run twice.
    const Way way = found->second.way;
    _connections.erase(found);
    HasGone(player);
    way.close(code, "");
}

void AccountServer::KeepUnheard(ServedPlayer& player, std::uint64_t frame) {
    std::vector<KitReward> rewards = std::exchange(player.unheardRewards, {});
    // The flag stands first so that it is reset in either case. A payment without rewards gets an
    // entry, too, with an empty list.
    if (std::exchange(player.hasPaid, false) || !rewards.empty())
        player.unheard.push_back({frame, std::move(rewards)});
}

void AccountServer::HasGone(ServedPlayer& player) {
    // A device whose place went from 3 to 9 with this login gets its 3 back, so the login doesn't
    // change who is preferred there.
    if (std::exchange(player.isUndecided, false)) // it was somebody else, or nobody
        for (const auto& [device, place] : player.devicesBefore)
            player.devices[device] = place;
    player.connection = 0;
    player.goneAt = Now();
    // What wasn't tied to an answer yet. The frame number doesn't matter, as the whole list is
    // used up in the next line.
    KeepUnheard(player, 0);
    // Each answer that he didn't take becomes a message in his inbox, or a plain note where
    // LeaveMessage comes back empty.
    for (const auto& [_, rewards] : std::exchange(player.unheard, {}))
        if (Goods::LeaveMessage(player, rewards).empty())
            Inbox::Send(player, InboxType::Note, {.id = "late-answer"});
    // After the connection is 0, so his mates are told that he is away.
    Squads::TellMates(player);
}

int AccountServer::Count(RequestType type) const {
    const auto found = _counts.find(type);
    return found == _counts.end() ? 0 : found->second;
}

int AccountServer::Open(Way way) {
    // Numbers aren't used again, so a late frame of an old line can't reach a new one. A new line
    // counts as heard now.
    _connections[++_lastConnection] = {.way = std::move(way), .heardAt = Now()};
    return _lastConnection;
}

void AccountServer::Closed(int connection) {
    const auto found = _connections.find(connection);
    if (found == _connections.end())
        return;
    const Connection line = std::move(found->second);
    _connections.erase(found);
    // He may have a newer connection by now, which the end of this one must not touch.
    if (line.player && line.player->connection == connection) {
        HasGone(*line.player);
        // After HasGone, which has just written the present time there.
        line.player->goneAt = line.heardAt; // his game may have been stopped long before
    }
}

void AccountServer::Send(int connection, std::vector<std::uint8_t> frame) {
    if (const auto found = _connections.find(connection); found != _connections.end()) {
        // The frames are counted here alone, so this number can be compared with what the client
        // reports to Reached.
        ++found->second.sent;
        found->second.way.send(std::move(frame));
    }
}

void AccountServer::Reached(int connection, std::uint64_t frames) {
    const auto found = _connections.find(connection);
    if (found != _connections.end() && found->second.player)
        std::erase_if(found->second.player->unheard,
                      [frames](const ServedPlayer::Unheard& unheard) { return unheard.frame <= frames; });
}

void AccountServer::Receive(int connection, std::span<const std::uint8_t> frame) {
    // Before the connection is looked up, as this may disconnect players and erase it.
    Live();
    const auto line = _connections.find(connection);
    if (line == _connections.end()) // it has been closed, and he said this before he knew
        return;
    line->second.heardAt = Now();
    Engine::ByteReader reader(frame.data(), frame.size());
    const auto type = static_cast<RequestType>(reader.Read<std::uint16_t>());
    const auto id = reader.Read<std::uint32_t>();
    // Counted before any test, so dropped and refused requests are in it as well.
    ++_counts[type];
    const auto entry = _handlers.find(type);
    if (entry == _handlers.end())
        throw std::logic_error("The server knows no request " + std::to_string(static_cast<int>(type)));
    const std::unique_ptr<AbstractRequest> request = entry->second.create();
    // The line is tested while the login is on its way.
    if (!line->second.player && type != RequestType::Auth && type != RequestType::Ping)
        throw std::logic_error("The client sent " + request->GetType().FullName() + " before its login");
    constexpr std::size_t longest = 16 << 10; // of all but the result of a match
    // That is 16384 bytes, head included.
    if (type != RequestType::OfflineMatchResults && frame.size() > longest)
        throw std::logic_error("No client has so much to say in a " + request->GetType().FullName());
    if (type == RequestType::OfflineMatchResults) // which only goes to the server
        static_cast<OfflineMatchResultsRequest&>(*request).matchResults._obj = Decompress(reader);
    else
        Wire::Read(reader, *request);
    // Bytes that are left over mean that both sides don't agree on the layout, so they count as
    // damage, too.
    if (reader.HasFailed() || reader.Left() != 0)
        throw std::logic_error("The client sent a damaged " + request->GetType().FullName());

    Interference interference;
    if (auto& waiting = _interferences[type]; !waiting.empty()) {
        // One interference is used up by each request of the type, in the order in which they were
        // set.
        interference = waiting.front();
        waiting.pop_front();
    }
    // Before the handler runs, so a dropped request changes nothing for the player.
    if (interference.isDropped)
        return;
    const bool isCheat = type == RequestType::UseCheat || type == RequestType::UseClanCheat;
    // Takes the way of a refusal, and replaces the result that an interference may have brought.
    if (isCheat && !isForTests)
        interference.result = static_cast<int>(UseCheatRequest::ResponseType::NonTestEnvironment);
    ServedPlayer* player = line->second.player;
    if (type == RequestType::Auth)
        player = &LogIn(connection, static_cast<AuthRequest&>(*request));
    // Just a ping comes here without a player; it gets its plain response.
    if (!player)
        return Send(connection, Frame(static_cast<int>(type), id, request->GetResponse()));
    player->mayHaveChanged = true;
    // What the request makes the server tell comes after its answer; so does the account when the answer lacks it.
    const std::vector<std::uint8_t> before = Essence(player->account);
    const auto cardsBefore = CardsAround(*player);
    // Lives until the function ends, so the events go out after the answer, and the flag is reset
    // even if the handler throws.
    const TellingLater later(*this);
    _isAccountTold = false;
    entry->second.answer(*player, *request, interference.result);
    if (Essence(player->account) != before) {
        if (!_isAccountTold)
            Tell(*player);
        if (player->clan) { // which shows him as he now is, and his heroes may do more for it
            ++player->clan->clan.version;
            player->clan->UpdateMissions();
        }
    }
    for (const auto& [other, card] : cardsBefore)
        if (CardOf(*other) != card)
            Squads::TellMates(Player(other->account.playerId));
    std::vector<std::uint8_t> answer = Frame(static_cast<int>(type), id, request->GetResponse());
    // The handler may have closed the connection, and then HasGone has dealt with the rewards
    // already. Since events wait, the answer is the next frame: after 7 sent it is the 8th. A
    // stalled one gets a number that no report reaches.
    if (const auto open = _connections.find(connection); open != _connections.end())
        KeepUnheard(*player,
                    interference.isStalled ? std::numeric_limits<std::uint64_t>::max() : open->second.sent + 1);
    if (interference.isStalled)
        _stalled.emplace_back(connection, std::move(answer));
    else
        Send(connection, std::move(answer));
}

AccountServer::TellingLater::TellingLater(AccountServer& server) : _server(server) {
    server._isAnswering = true;
}

AccountServer::TellingLater::~TellingLater() {
    // The flag goes first and the list is taken whole, so an event that arises while these are
    // sent goes straight out.
    _server._isAnswering = false;
    for (auto& [target, event] : std::exchange(_server._told, {}))
        _server.Send(target, std::move(event));
}

bool AccountServer::Configure(DataPatch newest, Texts newestTexts) {
    // Each call notes something of a player under the old configuration and is run once the new
    // one is in force.
    std::vector<std::function<void()>> kept;
    for (ServedPlayer& player : Players()) {
        kept.push_back(Progress::KeepLevels(player));
        kept.push_back(Competitions::KeepPrizes(player));
        kept.push_back(Quests::KeepRewards(player));
    }
    // A copy of the old patch, taken before it is replaced, and not needed without running
    // matches.
    const auto before = _matches.empty() ? nullptr : std::make_shared<const DataPatch>(NewestPatch());
    const bool isForTextsAlone = newest.data.empty() && !newestTexts.empty();
    // A data patch that doesn't hold ends it here, before texts, players and matches are touched.
    if (!isForTextsAlone && !Game::DataUpdateManager::dataPatch().ApplyPatch(newest.data))
        return false;
    for (auto& [language, patch] : newestTexts)
        if (Game::DataUpdateManager::localizationPatches(language).ApplyPatch(patch.data))
            texts[language] = std::move(patch);
    if (!isForTextsAlone)
        configuration = std::move(newest);
    for (const auto& keep : kept)
        keep();
    for (ServedMatch& match : _matches)
        if (!match.configuration)
            match.configuration = before;
    SpreadConfiguration();
    return true;
}

void AccountServer::TurnSeason() {
    if (!Game::SeasonConfig::Instance().Turn())
        return;
    // The patch is made anew from the data as they are after the turn, with a digest that fits, so
    // clients that log in get the season, too.
    std::vector<std::uint8_t> data = Game::DataUpdateManager::dataPatch().Create();
    const std::string digest = Engine::ToHex(Engine::Sha256(std::string(data.begin(), data.end())));
    configuration = {.sha1 = digest, .data = std::move(data)};
    SpreadConfiguration();
}

void AccountServer::SpreadConfiguration() {
    for (ServedPlayer& player : Players())
        player.awaitsConfiguration = player.IsOnline();
    TellConfiguration();
}

void AccountServer::TellConfiguration() {
    for (ServedPlayer& player : _players)
        if (player.awaitsConfiguration && !player.IsBusy() && !MatchOf(player) && !player.missedResult)
            Disconnect(player); // he logs in anew and gets it
}

// The account is a copy, in which the countdowns and the version are blanked. Otherwise a second
// that has passed would look to Receive like a change that needs telling.
std::vector<std::uint8_t> AccountServer::Essence(Account account) {
    ForEachCountdown(account, [](std::uint32_t& seconds) { seconds = 0; });
    account.version = 0;
    Engine::ByteWriter writer;
    Wire::Write(writer, account);
    return writer.Take();
}
