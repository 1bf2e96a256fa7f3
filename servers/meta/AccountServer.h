#pragma once

#include "engine/base/Function.h"
#include "engine/json/Json.h"
#include "meta/Message.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Requests.h"

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Meta {
struct AuthRequest;
}

// A meta server that keeps accounts. It answers every request of the protocol by the shipped configuration, checks what
// a player may do, and tells other players what concerns them. All goes through the real bytes of the protocol, so that
// any number of clients, in worlds of their own, can play on it without a network:
//
//     AccountServer server;                       // first, so that it outlives the client's world
//     TestWorld world;
//     server.Use();                               // ServerConnectionMain reaches it at any address
//     server.Refuse<Meta::BuyHatRequest>(Meta::BuyResult::PurchaseUnavailable);
//
// It carries the bytes and lets the time pass. What a request does stands in handlers/, what these have in common in
// operations/, and what there is in data/.
class AccountServer : public RequestServer {
public:
    // How a connection reaches its client.
    struct Way {
        Engine::Function<void(std::vector<std::uint8_t>)> send;
        Engine::Function<void(int code, std::string reason)> close;
    };

    AccountServer();
    ~AccountServer() override;

    // --- For tests

    // Clients of the current world reach this server, whatever address they connect to.
    void Use();

    // Somebody who is away. Clients find him among friends, clans and leaderboards.
    ServedPlayer& AddPlayer(std::string_view name);
    ServedClan& AddClan(ServedPlayer& leader, std::string_view name, std::string_view tag);
    void JoinClan(ServedPlayer& player, ServedClan& clan);
    // As if it came from a kit. He is told.
    void Give(ServedPlayer& player, const std::vector<Meta::KitReward>& rewards);
    void SendMail(ServedPlayer& player, Meta::InboxType inbox, Meta::InboxMessage message);
    void AddCompetitionPoints(ServedPlayer& player, Meta::CompetitionType type, std::uint32_t points);
    // Everybody hears of his place and may claim its reward.
    void FinishCompetition(Data::CompetitionDataId id);

    // The machine's clock was moved by so much.
    void FollowClock(double seconds);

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

    // The account as the player's client is told of it.
    static Meta::Account Told(const ServedPlayer& player);
    // A snapshot without what changes by itself.
    static std::vector<std::uint8_t> Essence(Meta::Account account);

    // --- For whoever runs it

    int Open(Way way);
    void Receive(int connection, std::span<const std::uint8_t> frame);
    void Closed(int connection);
    // So many frames have reached the client in all.
    void Reached(int connection, std::uint64_t frames);
    // What happens by itself: matches are found, competitions end, and so on. To be called often.
    void Live();
    // By the document of its result. False for an unknown match. Who is out before the end may be told alone.
    bool FinishMatch(const Engine::Json& document, const std::string& onlyFor = {});
    // Newer configuration also rules the server itself, and the battles that begin from now on. Whoever plays has it
    // when he is back from it. Without data only the texts change, and the other way round. False when the data can't
    // be read.
    bool Configure(Meta::DataPatch newest, Texts newestTexts = {});
    // As what the device of a client is known that proves nothing.
    static std::string DeviceWithoutSecret(const std::string& deviceId) { return "id:" + deviceId; }
    // The wanted one of those who play on this device; otherwise who was there last and isn't now, or a newcomer.
    ServedPlayer& LogIn(int connection, const std::string& device, std::string_view wanted = {});
    // Whoever still names players or clans that are gone forgets them.
    void ForgetTheLost();

    // --- For all that happens there

    void Push(ServedPlayer& player, const Meta::AbstractEvent& event) override;
    void Tell(ServedPlayer& player) override;
    void TellClan(ServedPlayer& player) override;
    std::vector<ServedPlayer*> OthersHere(const ServedPlayer& player) override;
    void HandOver(ServedPlayer& from, ServedPlayer& to) override;
    void Advance(double seconds) override;

private:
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

    // Those whose time has come and who are away.
    void DeletePlayers();
    // The next rating season comes to everybody as newer configuration.
    void TurnSeason();
    void SpreadConfiguration();
    void TellConfiguration();
    void Age();
    void GoBack();
    void HasGone(ServedPlayer& player);
    // What the last answer tells him.
    static void KeepUnheard(ServedPlayer& player, std::uint64_t frame);
    ServedPlayer& LogIn(int connection, const Meta::AuthRequest& request);
    // With a client that is still heard of.
    bool IsPlayingOn(const ServedPlayer& player, const std::string& device) const;
    void Send(int connection, std::vector<std::uint8_t> frame);

    std::shared_ptr<AccountServer*> _self;
    std::map<Meta::RequestType, std::deque<Interference>> _interferences;
    std::vector<std::pair<int, std::vector<std::uint8_t>>> _stalled;
    std::map<Meta::RequestType, int> _counts;
    std::map<int, Connection> _connections;
    int _lastConnection = 0;
    double _agedUntil = 0;
    bool _isAnswering = false;
    std::vector<std::pair<int, std::vector<std::uint8_t>>> _told; // events that wait for the answer
};
