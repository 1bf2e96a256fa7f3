#pragma once

#include "engine/base/Function.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace Engine {

enum class NetworkError : std::uint8_t {
    Ok = 0,
    WrongHost = 1,
    WrongConnection = 2,
    WrongChannel = 3,
    NoResources = 4,
    BadMessage = 5,
    Timeout = 6,
    MessageToLong = 7,
    WrongOperation = 8,
    VersionMismatch = 9,
    CRCMismatch = 10,
    DNSFailure = 11,
    UsageError = 12
};

struct UdpSettings {
    int port = 0; // 0: any
    int maxConnections = 1;
    bool accepts = false;                // others may connect
    std::string address = "127.0.0.1";   // where a host that accepts listens
    std::uint32_t wakeInterval = 5;      // all times in ms
    std::uint32_t connectTimeout = 500;  // for each attempt
    std::uint32_t connectAttempts = 6;
    std::uint32_t disconnectTimeout = 3500;
    std::size_t maxPacketSize = 1420;
};

struct UdpEvent {
    enum class Kind : std::uint8_t { Nothing, Connect, Data, Disconnect };

    Kind kind = Kind::Nothing;
    int connection = 0;
    NetworkError error = NetworkError::Ok; // Timeout: the other end has fallen silent
    std::span<const std::uint8_t> data;    // good until the next call of Receive
};

// One end of connections over UDP. Packets go on two roads: a reliable one that keeps the order, and one on which they
// may be lost, doubled or late. Connections are numbered from 1 up to the greatest count; numbers are used again.
class UdpHost {
public:
    virtual ~UdpHost() = default;

    virtual int Port() const = 0;
    // The number of the connection, which a Connect event reports once it stands; 0 when it can't be tried.
    virtual int Connect(std::string_view address, int port, NetworkError& error) = 0;
    // What was sent before still goes out. No event follows.
    virtual NetworkError Disconnect(int connection) = 0;
    virtual NetworkError Send(int connection, bool isReliable, std::span<const std::uint8_t> data) = 0;
    virtual UdpEvent Receive() = 0;

    // Null when the port is taken. A world can be given another network than the machine's.
    static std::unique_ptr<UdpHost> Open(const UdpSettings& settings);
    using Opener = Function<std::unique_ptr<UdpHost>(const UdpSettings&)>;
    static void SetOpener(Opener opener);
};

} // namespace Engine
