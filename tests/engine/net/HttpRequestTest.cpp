/*
 * Fetches several addresses, most of them from a server on the loopback, and steps the world until
 * each request is done or the patience ends.
 */
#include "engine/net/HttpRequest.h"
#include "engine/TestWorld.h"
#include "engine/net/HttpServer.h"

#include <gtest/gtest.h>

#include <chrono>

using Engine::HttpRequest;

namespace {

TEST(HttpRequestTest, FetchesWhatTheWebHas) {
    TestWorld world;
    const std::string page(300000, 'x');
    HttpServer server({{"/page", {200, page, ""}}, {"/moved", {302, "", "Location: /page\r\n"}}});
    // The page of 300,000 bytes fits into 1 << 20 but not into 1000: there the status is 200 and
    // the request fails all the same. Status 0 goes with addresses that gave no answer.
    const struct {
        std::string address;
        std::size_t longest;
        int status;
        bool succeeds;
    } cases[] = {{server.Address() + "/page", 1 << 20, 200, true}, {server.Address() + "/moved", 1 << 20, 200, true},
                 {server.Address() + "/page", 1000, 200, false},   {server.Address() + "/other", 1 << 20, 404, false},
                 {"file:///etc/hostname", 1 << 20, 0, false},      {"http://127.0.0.1:1/", 1 << 20, 0, false}};
    for (const auto& [address, longest, status, succeeds] : cases) {
        const HttpRequest request(address, longest);
        for (int i = 0; i < 5000 && !request.IsDone(); ++i) {
            world.Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(request.IsDone()) << address;
        EXPECT_EQ(request.Status(), status) << address;
        EXPECT_EQ(request.HasSucceeded(), succeeds) << address;
        if (succeeds)
            EXPECT_EQ(request.Body(), page);
    }
    // Destroyed at once, perhaps still under way, and before the server is.
    const HttpRequest givenUp(server.Address() + "/page");
}

} // namespace
