#include "engine/net/WebSocket.h"

#include "engine/world/World.h"

#include <libwebsockets.h>
#include <openssl/crypto.h>

#include <chrono>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>

namespace Engine {

namespace {

constexpr int brokenLine = 1006;

// The threads at work. They outlast their sockets, since a look-up of a name or a farewell takes its time; the end of
// the world waits a moment for them.
struct Threads {
    std::mutex mutex;
    std::condition_variable hasEnded;
    int count = 0;
};
struct ThreadsOfWorld {
    ~ThreadsOfWorld() {
        std::unique_lock lock(threads->mutex);
        threads->hasEnded.wait_for(lock, std::chrono::milliseconds(500), [this] { return threads->count == 0; });
    }
    std::shared_ptr<Threads> threads = std::make_shared<Threads>();
};
constinit const WorldLocal<ThreadsOfWorld> ownThreads;

// A thread that is late may still be at work when the process ends: the library then stays as it is.
[[maybe_unused]] const int libraryStays = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

constinit const WorldLocal<WebSocket::Opener> ownLineOpener;

struct Address {
    bool isSecure = false;
    std::string host, path;
    int port = 0;
};

bool Parse(std::string url, Address& address) {
    const char *protocol = nullptr, *host = nullptr, *path = nullptr;
    if (lws_parse_uri(url.data(), &protocol, &host, &address.port, &path) != 0)
        return false;
    address.isSecure = std::string_view(protocol) == "wss";
    address.host = host;
    address.path = std::string("/") + path;
    return address.isSecure || std::string_view(protocol) == "ws";
}

// Shared by the socket and the library's thread.
class NetworkLine : public WebSocket::Line, public std::enable_shared_from_this<NetworkLine> {
public:
    using Event = WebSocket::Event;

    NetworkLine(std::string url, std::size_t maxMessageSize) : _url(std::move(url)), _maxMessageSize(maxMessageSize) {}

    void Start() {
        const std::shared_ptr<Threads> threads = ownThreads->threads;
        {
            std::lock_guard lock(threads->mutex);
            ++threads->count;
        }
        std::thread([line = shared_from_this(), threads]() mutable {
            line->Run();
            line.reset();
            OPENSSL_thread_stop(); // the process may end before the thread has
            std::lock_guard lock(threads->mutex);
            --threads->count;
            threads->hasEnded.notify_all();
        }).detach();
    }

    void Send(std::vector<std::uint8_t> message) override {
        std::lock_guard lock(_mutex);
        message.insert(message.begin(), LWS_PRE, 0); // the library writes its header there
        _toSend.push_back(std::move(message));
        Wake();
    }

    void Close() override {
        std::lock_guard lock(_mutex);
        _isClosing = true;
        Wake();
    }

    Event Receive() override {
        std::lock_guard lock(_mutex);
        if (_events.empty())
            return {};
        Event event = std::move(_events.front());
        _events.pop_front();
        if (_isHeldBack && _events.empty())
            Wake();
        return event;
    }

private:
    void Run() {
        static const lws_protocols protocols[] = {{"", &NetworkLine::OnCallback, 0, 64 * 1024, 0, nullptr, 0},
                                                  {nullptr, nullptr, 0, 0, 0, nullptr, 0}};
        lws_set_log_level(0, nullptr);
        lws_context_creation_info info{};
        info.port = CONTEXT_PORT_NO_LISTEN;
        info.protocols = protocols;
        info.options = LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT;
        info.gid = static_cast<gid_t>(-1);
        info.uid = static_cast<uid_t>(-1);
        info.user = this;
        lws_context* context = lws_create_context(&info);
        Address address;
        if (!context || !Parse(_url, address)) {
            End({.kind = Event::Kind::Failed, .text = "The address can't be used"});
        } else {
            lws_client_connect_info connect{};
            connect.context = context;
            connect.address = address.host.c_str();
            connect.host = connect.address;
            connect.port = address.port;
            connect.path = address.path.c_str();
            connect.ssl_connection = address.isSecure ? LCCSCF_USE_SSL : 0;
            {
                std::lock_guard lock(_mutex);
                _context = context;
            }
            // A failure within the call has been told by the callback already.
            if (!lws_client_connect_via_info(&connect))
                End({.kind = Event::Kind::Failed, .text = "Can't connect"});
            while (!IsOver() && lws_service(context, 0) >= 0) {
            }
        }
        {
            std::lock_guard lock(_mutex);
            _context = nullptr;
        }
        if (context)
            lws_context_destroy(context);
    }

    bool IsOver() {
        std::lock_guard lock(_mutex);
        if (_isClosing && !_socket && !std::exchange(_hasBeenTold, true))
            _events.push_back({.kind = Event::Kind::Closed, .code = LWS_CLOSE_STATUS_NORMAL});
        return _hasBeenTold;
    }

    // Under the lock.
    void Wake() {
        if (_context)
            lws_cancel_service(_context);
    }

    void End(Event event) {
        std::lock_guard lock(_mutex);
        if (!std::exchange(_hasBeenTold, true))
            _events.push_back(std::move(event));
    }

    static int OnCallback(lws* socket, lws_callback_reasons reason, void*, void* data, std::size_t size) {
        auto* line = static_cast<NetworkLine*>(lws_context_user(lws_get_context(socket)));
        return line ? line->Handle(socket, reason, static_cast<const char*>(data), size) : 0;
    }

    int Handle(lws* socket, lws_callback_reasons reason, const char* data, std::size_t size) {
        switch (reason) {
        case LWS_CALLBACK_CLIENT_ESTABLISHED: {
            std::lock_guard lock(_mutex);
            _socket = socket;
            _events.push_back({.kind = Event::Kind::Opened});
            lws_callback_on_writable(socket);
            return 0;
        }
        case LWS_CALLBACK_CLIENT_CONNECTION_ERROR:
            End({.kind = Event::Kind::Failed, .text = data ? std::string(data, size) : "Can't connect"});
            return 0;
        case LWS_CALLBACK_CLIENT_RECEIVE:
            if (_isTooLong || _message.size() + size > _maxMessageSize) {
                _isTooLong = true; // the rest of it is thrown away until the line is closed
                _message.clear();
                lws_callback_on_writable(socket);
                return 0;
            }
            _message.insert(_message.end(), data, data + size);
            if (lws_is_final_fragment(socket) && lws_remaining_packet_payload(socket) == 0) {
                std::lock_guard lock(_mutex);
                _events.push_back({.kind = Event::Kind::Message, .message = std::exchange(_message, {})});
                // Whoever sends faster than the game takes in has to wait; his messages stay with him.
                if (_events.size() >= mostWaiting && !std::exchange(_isHeldBack, true))
                    lws_rx_flow_control(socket, 0);
            }
            return 0;
        case LWS_CALLBACK_WS_PEER_INITIATED_CLOSE:
            if (size >= 2) {
                _code = static_cast<std::uint8_t>(data[0]) << 8 | static_cast<std::uint8_t>(data[1]);
                _reason.assign(data + 2, size - 2);
            }
            return 0;
        case LWS_CALLBACK_CLIENT_CLOSED: {
            End({.kind = Event::Kind::Closed, .code = _code, .text = _reason});
            std::lock_guard lock(_mutex);
            _socket = nullptr; // the library frees it now
            return 0;
        }
        case LWS_CALLBACK_EVENT_WAIT_CANCELLED: {
            std::lock_guard lock(_mutex);
            if (!_socket)
                return 0;
            if (_events.empty() && std::exchange(_isHeldBack, false))
                lws_rx_flow_control(_socket, 1);
            lws_callback_on_writable(_socket);
            return 0;
        }
        case LWS_CALLBACK_CLIENT_WRITEABLE:
            return Write(socket);
        default:
            return 0;
        }
    }

    // One message, as the library asks for it; the close comes after all of them.
    int Write(lws* socket) {
        if (_isTooLong) {
            _code = LWS_CLOSE_STATUS_MESSAGE_TOO_LARGE;
            _reason = "The message is too long";
            lws_close_reason(socket, LWS_CLOSE_STATUS_MESSAGE_TOO_LARGE, nullptr, 0);
            return -1;
        }
        std::vector<std::uint8_t> message;
        {
            std::lock_guard lock(_mutex);
            if (_toSend.empty()) {
                if (!_isClosing)
                    return 0;
                _code = LWS_CLOSE_STATUS_NORMAL;
                lws_close_reason(socket, LWS_CLOSE_STATUS_NORMAL, nullptr, 0);
                return -1;
            }
            message = std::move(_toSend.front());
            _toSend.pop_front();
        }
        if (lws_write(socket, message.data() + LWS_PRE, message.size() - LWS_PRE, LWS_WRITE_BINARY) < 0)
            return -1;
        lws_callback_on_writable(socket);
        return 0;
    }

    static constexpr std::size_t mostWaiting = 1000; // events

    const std::string _url;
    const std::size_t _maxMessageSize;

    // The library's thread alone.
    std::vector<std::uint8_t> _message; // what has come of it
    bool _isTooLong = false;
    int _code = brokenLine;
    std::string _reason;

    std::mutex _mutex; // guards what follows
    lws_context* _context = nullptr;
    lws* _socket = nullptr;
    std::deque<std::vector<std::uint8_t>> _toSend;
    std::deque<Event> _events;
    bool _isHeldBack = false; // the other side, until all events are taken
    bool _isClosing = false;
    bool _hasBeenTold = false; // of the connection's end
};

} // namespace

WebSocket::WebSocket(std::string url, std::size_t maxMessageSize)
    : _url(std::move(url)), _maxMessageSize(maxMessageSize) {}

WebSocket::~WebSocket() {
    if (_line)
        _line->Close();
}

void WebSocket::SetOpener(Opener opener) {
    *ownLineOpener = std::move(opener);
}

void WebSocket::Connect() {
    if (_state != ReadyState::Closed)
        return;
    if (*ownLineOpener) {
        _line = (*ownLineOpener)(_url);
    } else {
        const auto line = std::make_shared<NetworkLine>(_url, _maxMessageSize);
        line->Start();
        _line = line;
    }
    _state = ReadyState::Connecting;
}

void WebSocket::Close() {
    if (_state != ReadyState::Connecting && _state != ReadyState::Open)
        return;
    _state = ReadyState::Closing;
    _line->Close();
}

bool WebSocket::Send(std::vector<std::uint8_t> message) {
    if (_state != ReadyState::Open)
        return false;
    _line->Send(std::move(message));
    return true;
}

WebSocket::Event WebSocket::Receive() {
    if (!_line)
        return {};
    Event event = _line->Receive();
    if (event.kind == Event::Kind::Opened) {
        if (_state != ReadyState::Connecting)
            return Receive(); // it is being closed again
        _state = ReadyState::Open;
    }
    if (event.kind == Event::Kind::Closed || event.kind == Event::Kind::Failed)
        _state = ReadyState::Closed;
    return event;
}

} // namespace Engine
