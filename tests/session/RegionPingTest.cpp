#include "config/patch/DataUpdateManager.h"
#include "engine/TestWorld.h"
#include "session/RegionPrioritiesCalculator.h"
#include "session/RegionPrioritiesConfig.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <thread>

using namespace Game;
using testing::ElementsAre, testing::Pair;

namespace {

// Answers pings at an address of the loopback.
class PingServer {
public:
    enum class Manner { Answer, FromElsewhere };

    // Port 0 takes any.
    PingServer(const char* address, std::uint16_t port, int delayMs, Manner manner = Manner::Answer)
        : _delayMs(delayMs), _manner(manner) {
        sockaddr_in place = Place(address, port);
        if (::bind(_socket, reinterpret_cast<const sockaddr*>(&place), sizeof place) != 0)
            throw std::runtime_error("The port is taken");
        socklen_t size = sizeof place;
        ::getsockname(_socket, reinterpret_cast<sockaddr*>(&place), &size);
        this->port = ntohs(place.sin_port);
        _thread = std::thread([this] { Serve(); });
    }
    ~PingServer() {
        ::shutdown(_socket, SHUT_RDWR);
        _thread.join();
        ::close(_socket);
    }

    std::uint16_t port = 0;

private:
    static sockaddr_in Place(const char* address, std::uint16_t port) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_port = htons(port);
        ::inet_pton(AF_INET, address, &place.sin_addr);
        return place;
    }
    void Serve() {
        sockaddr_in from{};
        char bytes[16];
        for (socklen_t size = sizeof from;
             ::recvfrom(_socket, bytes, sizeof bytes, 0, reinterpret_cast<sockaddr*>(&from), &size) > 0;
             size = sizeof from) {
            std::this_thread::sleep_for(std::chrono::milliseconds(_delayMs));
            const int socket = _manner == Manner::Answer ? _socket : ::socket(AF_INET, SOCK_DGRAM, 0);
            ::sendto(socket, "pong", 4, 0, reinterpret_cast<const sockaddr*>(&from), sizeof from);
            if (socket != _socket)
                ::close(socket);
        }
    }

    const int _delayMs;
    const Manner _manner;
    const int _socket = ::socket(AF_INET, SOCK_DGRAM, 0);
    std::thread _thread;
};

} // namespace

TEST(RegionPingTest, RegionsWithinFortyMillisecondsShareARank) {
    using Calculator = RegionPrioritiesCalculator;
    EXPECT_THAT(Calculator::CalculatePriorities({{"D", 200}, {"A", 30}, {"C", 71}, {"B", 70}}),
                ElementsAre(Pair("A", 1), Pair("B", 1), Pair("C", 2), Pair("D", 5)));
    EXPECT_TRUE(Calculator::CalculatePriorities({}).empty());
}

TEST(RegionPingTest, OnlyTheAnswerOfWhoWasAskedInTimeCounts) {
    const PingServer near("127.0.0.11", 0, 0);
    const PingServer far("127.0.0.12", near.port, 100);
    const PingServer late("127.0.0.13", near.port, 300);
    const PingServer foreign("127.0.0.14", near.port, 0, PingServer::Manner::FromElsewhere);
    TestWorld world;
    RegionPrioritiesConfig& config = RegionPrioritiesConfig::Instance();
    config.regions.clear();
    for (const std::uint8_t last : {11, 12, 13, 14, 15})
        config.regions.push_back({.name = std::to_string(last), .localizationName = "", .IPs = {{127, 0, 0, last}}});
    config.regions.push_back({.name = "nowhere"});
    RegionPrioritiesCalculator::settings() = {.port = near.port, .receiveTimeout = 200};
    std::optional<RegionPrioritiesCalculator::Ranks> ranks;
    RegionPrioritiesCalculator::RegionPrioritiesUpdated().Add([&](const auto& measured) { ranks = measured; });
    RegionPrioritiesCalculator::InitializeInstance();
    const auto await = [&] {
        ranks.reset();
        for (int i = 0; i < 6000 && !ranks; ++i) {
            world.Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return ranks.value_or(RegionPrioritiesCalculator::Ranks());
    };
    EXPECT_THAT(await(), ElementsAre(Pair("11", 1), Pair("12", testing::Gt(1))));

    config.regions = {config.regions[1]};
    DataUpdateManager::OnPatchApplied().Raise();
    EXPECT_THAT(await(), ElementsAre(Pair("12", 1))) << "other regions are measured at once";
}
