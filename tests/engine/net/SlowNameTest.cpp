#include "engine/net/HttpRequest.h"
#include "engine/net/SignedRequest.h"
#include "engine/world/World.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <atomic>
#include <chrono>
#include <memory>
#include <string_view>
#include <thread>

namespace {

constexpr std::string_view slowName = "slow.invalid";
constexpr std::chrono::seconds lookUpTime{5};
std::atomic<bool> isLookedUp = false;

} // namespace

// Takes the place of the system's, and is as slow with one name as that is where no answer comes.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wanted, addrinfo** found) {
    if (name && name == slowName) {
        isLookedUp = true;
        std::this_thread::sleep_for(lookUpTime);
        return EAI_AGAIN;
    }
    static const auto ofSystem = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return ofSystem(name, service, wanted, found);
}

// Whoever closes the game where no name can be looked up would see it hang.
TEST(SlowNameTest, NobodyWaitsForALookUpThatIsNoLongerNeeded) {
    const auto await = [] {
        for (int i = 0; i < 1000 && !isLookedUp; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return isLookedUp.exchange(false);
    };
    using Clock = std::chrono::steady_clock;
    Engine::World world;
    const Engine::World::Scope scope(world);
    auto request = std::make_unique<Engine::HttpRequest>("http://slow.invalid/");
    world.Step(0.015);
    ASSERT_TRUE(await());
    auto start = Clock::now();
    request.reset();
    EXPECT_LT(Clock::now() - start, lookUpTime / 2);

    std::atomic<bool> isCanceled = false;
    std::thread sender([&isCanceled] { Engine::SignedRequest{.address = "https://slow.invalid/"}.Send(isCanceled); });
    const bool hasBegun = await();
    start = Clock::now();
    isCanceled = true;
    sender.join();
    EXPECT_TRUE(hasBegun);
    EXPECT_LT(Clock::now() - start, lookUpTime / 2);
}
