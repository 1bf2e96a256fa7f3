#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A WebSocket server on the loopback, on a thread of its own, that does only what its owner tells it: he takes what the
// clients did, one happening after the other, and answers with whole messages, close codes or a broken line.
class WebSocketServer {
public:
    struct Certificate {
        std::string certificateFile, keyFile;
    };
    struct Happening {
        enum class Kind : std::uint8_t { Nothing, Opened, Message, Closed };

        Kind kind = Kind::Nothing; // Nothing: the time was up
        int client = 0;            // counted from 1
        std::string path;          // Opened: what the client asked for
        std::vector<std::uint8_t> data;
        int code = 0;              // Closed: the client's close code; 0 when it gave none
        std::uint64_t reached = 0; // so many of the owner's messages had reached the client
    };

    explicit WebSocketServer(int port = 0);                   // ws://, by default at any that is free
    explicit WebSocketServer(const Certificate& certificate); // wss://
    ~WebSocketServer();

    // Without a slash at its end.
    std::string Address() const;

    Happening Receive(std::chrono::milliseconds longest = std::chrono::seconds(5));
    void Send(int client, std::span<const std::uint8_t> message);
    // After what was sent before.
    void Close(int client, int code, std::string_view reason = {});
    // As when the network goes: no close code reaches the client.
    void Drop(int client);

private:
    class Host;
    std::unique_ptr<Host> _host;
};
