/*
 * Runs libwebsockets on a thread of its own and stands between its callbacks and the owner, who
 * may be on another thread. What clients do goes into one queue of happenings, from which Receive
 * takes; what the owner wants goes into a queue of orders for each client. One mutex guards both.
 * Give only queues an order and wakes the library's thread, which asks for each waiting socket to
 * become writable and then carries out one order at a time.
 */
#include "servers/WebSocketServer.h"

#include <libwebsockets.h>
#include <sanitizer/lsan_interface.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <cstdio>
#include <cstring>
#include <deque>
#include <filesystem>
#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <utility>

#if __has_feature(address_sanitizer)
// A test may end while a connection's thread is still at work in there.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libcrypto.so";
}
#endif

namespace {

// The longest message that a client sends tells a match of bots, and is a hundredth of it.
constexpr std::size_t longestMessage = 4 << 20; // bytes
// Whoever asks faster than he is answered, or takes no answers, isn't listened to meanwhile.
constexpr std::size_t mostUnanswered = 100, mostUntaken = 1'000;

} // namespace

class WebSocketServer::Host {
public:
    // The port is known only after the context is there, for port 0 leaves the choice to the
    // system. Where the context fails, this throws before the thread starts, so there is nothing
    // to join.
    Host(int port, const Certificate* certificate) : _hasCertificate(certificate) {
        lws_set_log_level(0, nullptr);
        lws_context_creation_info info = {};
        info.port = port;
        // With IPv6 it would take no notice of the interface and listen to the whole network.
        info.options = LWS_SERVER_OPTION_DISABLE_IPV6 | LWS_SERVER_OPTION_FAIL_UPON_UNABLE_TO_BIND;
        info.iface = "127.0.0.1";
        info.protocols = Protocols;
        info.user = this;
        // -1 leaves group and user of the process as they are.
        info.gid = static_cast<gid_t>(-1);
        info.uid = static_cast<uid_t>(-1);
        info.vhost_name = "localhost";
        if (certificate) {
            // It connects to nobody, and so needs no list of those whom the system trusts.
            info.options |= LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT | LWS_SERVER_OPTION_DISABLE_OS_CA_CERTS;
            info.ssl_cert_filepath = certificate->certificateFile.c_str();
            info.ssl_private_key_filepath = certificate->keyFile.c_str();
        }
        {
#if __has_feature(address_sanitizer)
            // The library never frees what a server with TLS would need to connect to others.
            const __lsan::ScopedDisabler disabler;
#endif
            // The library may already call back in here. That works because all members, the mutex
            // among them, are built before this body runs.
            _context = lws_create_context(&info);
        }
        if (!_context)
            throw std::runtime_error("Can't open a WebSocket server on the loopback");
        _port = lws_get_vhost_listen_port(lws_get_vhost_by_name(_context, "localhost"));
        _thread = std::thread([this] {
            while (!_isStopping && lws_service(_context, 0) >= 0) {
            }
        });
    }

    // The order matters: the flag first, then the wake-up, as the loop may sleep in lws_service
    // without end. Only after the join is the context destroyed, so no thread works in it any
    // more, while mutex and clients still stand for its last callbacks.
    ~Host() {
        _isStopping = true;
        lws_cancel_service(_context);
        _thread.join();
        lws_context_destroy(_context);
    }

    std::string Address() const {
        return (_hasCertificate ? "wss://localhost:" : "ws://127.0.0.1:") + std::to_string(_port);
    }

    // Gives a happening of kind Nothing when the time is up. Taking a message also counts it as
    // answered.
    Happening Receive(std::chrono::milliseconds longest) {
        std::unique_lock lock(_mutex);
        if (!_hasHappened.wait_for(lock, longest, [this] { return !_happenings.empty(); }))
            return {};
        Happening next = std::move(_happenings.front());
        _happenings.pop_front();
        const auto client = _clients.find(next.client);
        // The client may be gone already, when its Closed waits further behind in the queue. The
        // thread is woken only when the last waiting message of a held back client is taken, as
        // HoldBackIfNeeded has to run there.
        if (next.kind == Happening::Kind::Message && client != _clients.end() && --client->second.unanswered == 0 &&
            client->second.isHeldBack)
            lws_cancel_service(_context);
        return next;
    }

    struct Order {
        enum class Kind : std::uint8_t { Send, Close, Drop };

        Kind kind = Kind::Send;
        std::vector<std::uint8_t> data; // LWS_PRE free bytes, then the message
        int code = 0;
        std::string reason;
    };
    void Give(int client, Order order) {
        {
            std::lock_guard lock(_mutex);
            const auto found = _clients.find(client);
            if (found == _clients.end())
                return; // it has gone meanwhile
            found->second.orders.push_back(std::move(order));
        }
        // Of the library's calls this is the one that another thread may make. It comes after the
        // lock is released, so that the woken thread doesn't run into it.
        lws_cancel_service(_context);
    }

private:
    struct Client {
        lws* socket = nullptr;
        std::deque<Order> orders;
        std::vector<std::uint8_t> message; // what has come of it
        std::size_t unanswered = 0;        // messages that the owner hasn't taken yet
        bool isHeldBack = false;
        int code = 0;
        std::uint64_t sent = 0, reached = 0; // messages
        bool isAsked = true;                 // whether the last one has reached it

        // Stops and resumes reading with a gap between: at 100 waiting messages reading stops, and
        // it resumes only at 0, not at 99, so it doesn't flip with each message. Too many untaken
        // orders stop it as well. The library hears only of changes.
        void HoldBackIfNeeded() {
            const bool isTooFast = unanswered >= (isHeldBack ? 1 : mostUnanswered) || orders.size() >= mostUntaken;
            if (isTooFast != std::exchange(isHeldBack, isTooFast))
                lws_rx_flow_control(socket, !isTooFast);
        }
    };

    // The library takes a plain function, so the host is found by the context's user pointer,
    // which the constructor sets.
    static int OnCallback(lws* socket, lws_callback_reasons reason, void* user, void* data, std::size_t size) {
        auto* host = static_cast<Host*>(lws_context_user(lws_get_context(socket)));
        return host ? host->Handle(socket, reason, static_cast<int*>(user), static_cast<std::uint8_t*>(data), size) : 0;
    }

    // On the server's thread. number: the client's, kept by the library for each socket.
    int Handle(lws* socket, lws_callback_reasons reason, int* number, const std::uint8_t* data, std::size_t size) {
        // Held for the whole callback. Tell and Follow rely on it and don't lock themselves.
        std::lock_guard lock(_mutex);
        switch (reason) {
        case LWS_CALLBACK_FILTER_PROTOCOL_CONNECTION:
            // Only browsers say where they come from, for their pages may call any machine that they like.
            return lws_hdr_total_length(socket, WSI_TOKEN_ORIGIN) > 0 ? -1 : 0;
        case LWS_CALLBACK_ESTABLISHED: {
            *number = ++_clientsSoFar;
            // Numbers aren't used twice, so an order for a client that has gone can't reach a
            // newcomer.
            _clients[*number].socket = socket;
            char path[256] = {};
            lws_hdr_copy(socket, path, sizeof(path), WSI_TOKEN_GET_URI);
            Tell({.kind = Happening::Kind::Opened, .client = *number, .path = path});
            return 0;
        }
        // A message comes in pieces of at most 64 KiB, so one of 150 KiB takes three or more. They
        // gather in client.message until the last one is there.
        case LWS_CALLBACK_RECEIVE: {
            Client& client = _clients[*number];
            if (client.message.size() + size > longestMessage) {
                ::shutdown(lws_get_socket_fd(socket), SHUT_RDWR); // a farewell would wait for its end
                return -1;
            }
            client.message.insert(client.message.end(), data, data + size);
            // Both are needed: the frame must be the last of its message, and this piece the last
            // of its frame.
            if (lws_is_final_fragment(socket) && lws_remaining_packet_payload(socket) == 0) {
                Tell({.kind = Happening::Kind::Message,
                      .client = *number,
                      .data = std::exchange(client.message, {}),
                      .reached = client.reached});
                // Counted after it is queued, which is fine only because the mutex is still held:
                // Receive can't take it and count down before.
                ++client.unanswered;
                client.HoldBackIfNeeded();
            }
            return 0;
        }
        // The answer to AskWhatHasReached brings back the number it was asked with. After a ping
        // with 7, seven of the owner's messages have arrived. A pong of another size is passed
        // over.
        case LWS_CALLBACK_RECEIVE_PONG:
            if (size == sizeof(std::uint64_t))
                std::memcpy(&_clients[*number].reached, data, size);
            return 0;
        case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
            // The code stands in the first two bytes, the higher one first: 3 and 232 give 3 * 256
            // + 232 = 1000.
            if (size >= 2)
                _clients[*number].code = data[0] << 8 | data[1];
            return 0;
        case LWS_CALLBACK_CLOSED:
            Tell({.kind = Happening::Kind::Closed,
                  .client = *number,
                  .code = _clients[*number].code,
                  .reached = _clients[*number].reached});
            _clients.erase(*number);
            return 0;
        // Here lws_cancel_service arrives, on the library's thread. It doesn't say for whom, so
        // all clients are looked through.
        case LWS_CALLBACK_EVENT_WAIT_CANCELLED:
            for (auto& [_, client] : _clients) {
                client.HoldBackIfNeeded();
                if (!client.orders.empty())
                    lws_callback_on_writable(client.socket);
            }
            return 0;
        case LWS_CALLBACK_SERVER_WRITEABLE:
            return Follow(_clients[*number]);
        default:
            return 0;
        }
    }

    // Every WebSocket sends back what it is asked with, in its turn. Whoever has gone still has last words.
    static void AskWhatHasReached(Client& client) {
        // The library writes the frame's header into the LWS_PRE bytes before the payload, so they
        // have to be there.
        std::uint8_t question[LWS_PRE + sizeof(client.sent)];
        std::memcpy(question + LWS_PRE, &client.sent, sizeof(client.sent));
        client.isAsked = true;
        lws_write(client.socket, question + LWS_PRE, sizeof(client.sent), LWS_WRITE_PING);
    }

    // Carries out one order for each time the socket is writable, as the library wants one write
    // at a time. Three messages take three calls; a fourth finds no order and pings with 3. A
    // result of -1 makes the library close the connection.
    static int Follow(Client& client) {
        if (client.orders.empty()) {
            if (!client.isAsked)
                AskWhatHasReached(client);
            return 0;
        }
        Order order = std::move(client.orders.front());
        client.orders.pop_front();
        // With one order fewer, 999 instead of 1'000, the client may be listened to again.
        client.HoldBackIfNeeded();
        switch (order.kind) {
        case Order::Kind::Send:
            if (lws_write(client.socket, order.data.data() + LWS_PRE, order.data.size() - LWS_PRE, LWS_WRITE_BINARY) <
                0)
                return -1;
            ++client.sent;
            client.isAsked = false;
            break;
        case Order::Kind::Close:
            lws_close_reason(client.socket, static_cast<lws_close_status>(order.code),
                             reinterpret_cast<unsigned char*>(order.reason.data()), order.reason.size());
            return -1;
        // Without a close frame. The library notices the broken line by itself, and the owner
        // still hears of Closed.
        case Order::Kind::Drop:
            ::shutdown(lws_get_socket_fd(client.socket), SHUT_RDWR);
            return 0;
        }
        // Also after the last order, for the next call then sends the ping.
        lws_callback_on_writable(client.socket);
        return 0;
    }

    // The caller holds the mutex.
    void Tell(Happening happening) {
        _happenings.push_back(std::move(happening));
        _hasHappened.notify_one();
    }

    static const lws_protocols Protocols[2];

    bool _hasCertificate;
    lws_context* _context = nullptr;
    int _port = 0;
    // Atomic, as the loop reads it without the mutex.
    std::atomic<bool> _isStopping = false;
    std::mutex _mutex; // guards what follows
    std::condition_variable _hasHappened;
    std::deque<Happening> _happenings;
    std::map<int, Client> _clients;
    int _clientsSoFar = 0;
    std::thread _thread;
};

// The int is the memory for each socket that Handle gets as number. The entry of nulls ends the
// list.
const lws_protocols WebSocketServer::Host::Protocols[2] = {
    {"", &Host::OnCallback, sizeof(int), 64 * 1024, 0, nullptr, 0}, {nullptr, nullptr, 0, 0, 0, nullptr, 0}};

WebSocketServer::WebSocketServer(int port) : _host(std::make_unique<Host>(port, nullptr)) {}
WebSocketServer::WebSocketServer(const Certificate& certificate) : _host(std::make_unique<Host>(0, &certificate)) {}
// Stands here because unique_ptr needs the whole Host to delete it.
WebSocketServer::~WebSocketServer() = default;

std::string WebSocketServer::Address() const {
    return _host->Address();
}
WebSocketServer::Happening WebSocketServer::Receive(std::chrono::milliseconds longest) {
    return _host->Receive(longest);
}

// Copies the message behind LWS_PRE free bytes, so the caller's memory may go as soon as this
// returns.
void WebSocketServer::Send(int client, std::span<const std::uint8_t> message) {
    std::vector<std::uint8_t> data(LWS_PRE + message.size());
    std::copy(message.begin(), message.end(), data.begin() + LWS_PRE);
    _host->Give(client, {.kind = Host::Order::Kind::Send, .data = std::move(data)});
}

void WebSocketServer::Close(int client, int code, std::string_view reason) {
    _host->Give(client, {.kind = Host::Order::Kind::Close, .code = code, .reason = std::string(reason)});
}

// Waits its turn behind earlier orders, too.
void WebSocketServer::Drop(int client) {
    _host->Give(client, {.kind = Host::Order::Kind::Drop});
}
