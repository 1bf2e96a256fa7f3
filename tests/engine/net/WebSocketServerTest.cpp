/*
 * Talks to the WebSocket server through plain loopback sockets, to show how it treats foreign
 * origins, endless messages and a client that floods it. A raw client connects when it is made,
 * has to shake hands next and may then send any bytes as frames. What the server made of them is
 * read from its queue of happenings.
 */
#include "servers/WebSocketServer.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>

namespace {

using Happened = WebSocketServer::Happening::Kind;

// A client that doesn't keep to what libraries do.
class RawClient {
public:
    explicit RawClient(const WebSocketServer& server) : _socket(::socket(AF_INET, SOCK_STREAM, 0)) {
        const std::string address = server.Address();
        sockaddr_in place = {};
        place.sin_family = AF_INET;
        // The port is what follows the last colon: an address that ends in ":8080" gives 8080.
        place.sin_port = htons(static_cast<std::uint16_t>(std::stoi(address.substr(address.rfind(':') + 1))));
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        EXPECT_EQ(::connect(_socket, reinterpret_cast<sockaddr*>(&place), sizeof(place)), 0);
    }
    ~RawClient() { ::close(_socket); }
    // A copy would close the same socket a second time.
    RawClient(const RawClient&) = delete;

    // Whether the server let it in.
    bool ShakeHands(const std::string& headers) {
        // Further headers must each bring their own line end, since only the empty line that ends
        // the request is added here.
        Send("GET / HTTP/1.1\r\nHost: 127.0.0.1\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
             "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nSec-WebSocket-Version: 13\r\n" +
             headers + "\r\n");
        char answer[1024] = {};
        return ::recv(_socket, answer, sizeof(answer) - 1, 0) > 0 && std::string(answer).starts_with("HTTP/1.1 101");
    }
    // False once the line is closed.
    bool Send(const std::string& bytes) {
        // Without MSG_NOSIGNAL, writing to a closed line would end the whole test program by
        // SIGPIPE.
        return ::send(_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(bytes.size());
    }

private:
    int _socket;
};

} // namespace

TEST(WebSocketServerTest, PagesOfForeignSitesStayOutside) {
    const WebSocketServer server;
    EXPECT_TRUE(RawClient(server).ShakeHands(""));
    EXPECT_FALSE(RawClient(server).ShakeHands("Origin: http://elsewhere.example\r\n"));
}

TEST(WebSocketServerTest, AMessageWithoutEndEndsTheLine) {
    WebSocketServer server;
    RawClient client(server);
    ASSERT_TRUE(client.ShakeHands(""));
    EXPECT_EQ(server.Receive().kind, Happened::Opened);
    // A binary message of 4 GB, with a mask of zeros.
    const std::string head("\x82\xff\0\0\0\1\0\0\0\0\0\0\0\0", 14);
    ASSERT_TRUE(client.Send(head));
    const std::string part(1 << 20, ' ');
    int parts = 0;
    // A hundred parts are 100 MiB, far less than the announced length, so the server has to hang
    // up long before the message could be complete.
    while (parts < 100 && client.Send(part))
        ++parts;
    EXPECT_LT(parts, 100);
    EXPECT_EQ(server.Receive().kind, Happened::Closed);
}

// Their owner hears of others in between.
TEST(WebSocketServerTest, WhoeverAsksWithoutEndWaits) {
    WebSocketServer server;
    RawClient hasty(server), patient(server);
    ASSERT_TRUE(hasty.ShakeHands("") && patient.ShakeHands(""));
    // A final binary frame, one masked byte long: two bytes of head, four of mask and the question
    // mark make 7.
    const std::string question("\x82\x81\0\0\0\0?", 7);
    std::string many;
    for (int i = 0; i < 2'000; ++i)
        many += question;
    ASSERT_TRUE(hasty.Send(many));
    while (server.Receive().kind != Happened::Message) {
    }
    ASSERT_TRUE(patient.Send(question));
    RawClient third(server);
    ASSERT_TRUE(third.ShakeHands("")); // by now the server has read the question, too
    // The loop above has taken the first message already, so counting starts at 1 and ends with
    // the 2001st: 2000 hasty ones and a patient one.
    int before = 0, all = 1;
    for (WebSocketServer::Happening next; all < 2'001; ++all) {
        do
            next = server.Receive();
        while (next.kind == Happened::Opened);
        ASSERT_EQ(next.kind, Happened::Message) << all;
        if (next.client == 2)
            before = all;
    }
    EXPECT_GT(before, 0);
    // Served strictly by arrival, the patient client would come after all 2000.
    EXPECT_LT(before, 1'000);
}
