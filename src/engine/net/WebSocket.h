#pragma once

#include "engine/base/Function.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// The client's end of a WebSocket. It works on a thread of its own; what happens there waits until it is received.
// Certificates of wss addresses are checked against those that the system trusts.
class WebSocket {
public:
    // As far as it has been received: a socket that broke is still Open until Receive tells of it.
    enum class ReadyState : std::uint8_t { Connecting = 0, Open = 1, Closing = 2, Closed = 3 };

    struct Event {
        enum class Kind : std::uint8_t { Nothing, Opened, Message, Closed, Failed };

        Kind kind = Kind::Nothing;
        std::vector<std::uint8_t> message;
        int code = 0;     // Closed: the close code, 1006 for a line that broke
        std::string text; // Closed: the reason that the other end gave; Failed: why there is no connection
    };

    // One connection from its beginning to its end, which it tells by Closed or Failed.
    class Line {
    public:
        virtual ~Line() = default;
        virtual void Send(std::vector<std::uint8_t> message) = 0;
        virtual void Close() = 0;
        virtual Event Receive() = 0;
    };

    static constexpr std::size_t defaultMaxMessageSize = 16 << 20;

    // A longer message from the other end closes the line.
    explicit WebSocket(std::string url, std::size_t maxMessageSize = defaultMaxMessageSize);
    ~WebSocket(); // closes without waiting for the other end

    // A world can be given other lines than those of the machine's network.
    using Opener = Function<std::shared_ptr<Line>(const std::string& url)>;
    static void SetOpener(Opener opener);

    const std::string& Url() const { return _url; }
    ReadyState State() const { return _state; }

    // From Closed only, where a new one starts.
    void Connect();
    // Does nothing to a closed one. Closed follows.
    void Close();
    // A whole binary message. False unless the socket is open.
    bool Send(std::vector<std::uint8_t> message);
    Event Receive();

private:
    std::string _url;
    std::size_t _maxMessageSize;
    ReadyState _state = ReadyState::Closed;
    std::shared_ptr<Line> _line; // made anew for each connection
};

} // namespace Engine
