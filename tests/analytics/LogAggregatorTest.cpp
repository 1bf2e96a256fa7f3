/*
 * Tests how log lines and analytics events are batched, sent again and signed on their way to a
 * cloud service. The stream tests need no network: FakeCloud takes the place of the sender, and
 * its SendTimes drives the stream with a clock of whole seconds. The aggregator tests use a real
 * HTTPS server on the loopback, whose own thread accepts, reads and perhaps answers, while the
 * test thread waits in Await for the recorded requests. The two threads share the list of requests
 * under a mutex. In the tests the server is built before the aggregator, so it is still there when
 * the aggregator is destroyed.
 */
#include "analytics/LogAggregator.h"
#include "engine/base/Digest.h"
#include "engine/net/CertificateFiles.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

using namespace Log;
using Engine::Json;
using testing::ElementsAre, testing::HasSubstr;

namespace {

// Answers over HTTPS on the loopback, one request after the other.
class CloudServer {
public:
    // Take answers with status 200, Refuse with 503. Stall reads and records the request but sends
    // nothing back and leaves the connection open.
    enum class Manner { Take, Refuse, Stall };

    explicit CloudServer(Manner manner) : _manner(manner) {
        SSL_CTX_use_certificate_file(_context, certificate.CertificateFile().c_str(), SSL_FILETYPE_PEM);
        SSL_CTX_use_PrivateKey_file(_context, certificate.KeyFile().c_str(), SSL_FILETYPE_PEM);
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        ::bind(_listener, reinterpret_cast<const sockaddr*>(&place), sizeof place);
        ::listen(_listener, 8);
        // The port in the bound address was 0, so the system has picked a free one. It has to be
        // read back before the address can be put together.
        socklen_t size = sizeof place;
        ::getsockname(_listener, reinterpret_cast<sockaddr*>(&place), &size);
        address = "https://localhost:" + std::to_string(ntohs(place.sin_port)) + "/";
        // Started last, since Serve uses the context and the listener as soon as it runs.
        _thread = std::thread([this] { Serve(); });
    }
    // The shutdown makes the blocked accept fail, which ends the loop in Serve. Only after the
    // join may the listener and the context go, because the thread uses both until then.
    ~CloudServer() {
        ::shutdown(_listener, SHUT_RDWR);
        _thread.join();
        ::close(_listener);
        SSL_CTX_free(_context);
    }

    // The records of all batches so far, once there are so many requests.
    std::vector<std::string> Await(std::size_t requests) {
        std::unique_lock lock(_mutex);
        // After 60 seconds the wait ends without an error and the caller gets what there is, so
        // tests check the size. With 0 requests it returns at once.
        _arrived.wait_for(lock, std::chrono::seconds(60), [&] { return _requests.size() >= requests; });
        return _requests;
    }

    CertificateFiles certificate;
    std::string address;

private:
    void Serve() {
        // Lines that stay open until the server ends. In the other manners the list is emptied
        // after each client.
        std::vector<std::pair<SSL*, int>> stalled;
        for (int client = 0; (client = ::accept(_listener, nullptr, nullptr)) >= 0;) {
            SSL* line = SSL_new(_context);
            SSL_set_fd(line, client);
            // When the client rejects the certificate, the handshake fails and no request is
            // recorded.
            if (SSL_accept(line) == 1)
                Answer(*line);
            stalled.emplace_back(line, client);
            if (_manner != Manner::Stall)
                HangUp(stalled);
        }
        HangUp(stalled);
    }
    static void HangUp(std::vector<std::pair<SSL*, int>>& lines) {
        for (const auto& [line, client] : lines) {
            SSL_free(line);
            ::close(client);
        }
        lines.clear();
    }
    void Answer(SSL& line) {
        std::string request;
        char bytes[4096];
        std::size_t body = std::string::npos, length = 0;
        // First reads until the head is complete, then until the body is. With a head of 200
        // bytes, blank line included, and a Content-Length of 50, body is 200 and the loop ends at
        // 250 bytes. A line that closes earlier leaves no record.
        while (body == std::string::npos || request.size() < body + length) {
            const int count = SSL_read(&line, bytes, sizeof bytes);
            if (count <= 0)
                return;
            request.append(bytes, static_cast<std::size_t>(count));
            if (const std::size_t end = request.find("\r\n\r\n");
                body == std::string::npos && end != std::string::npos) {
                body = end + 4;
                // 16 is the length of the searched text, and stoul stops at the line end after the
                // digits.
                length = std::stoul(request.substr(request.find("Content-Length: ") + 16));
            }
        }
        {
            // Recorded before the answer goes out, so Await may return while the client still
            // waits for its answer. The block frees the mutex before the waiting thread is woken.
            const std::scoped_lock lock(_mutex);
            _requests.push_back(request);
        }
        _arrived.notify_all();
        if (_manner == Manner::Stall)
            return;
        const std::string answer = std::string("HTTP/1.1 ") + (_manner == Manner::Take ? "200" : "503") +
                                   " X\r\nConnection: close\r\nContent-Length: 0\r\n\r\n";
        SSL_write(&line, answer.data(), static_cast<int>(answer.size()));
        SSL_shutdown(&line);
    }

    const Manner _manner;
    SSL_CTX* _context = SSL_CTX_new(TLS_server_method());
    int _listener = ::socket(AF_INET, SOCK_STREAM, 0);
    std::mutex _mutex;
    std::condition_variable _arrived;
    std::vector<std::string> _requests;
    std::thread _thread;
};

AwsConfig ConfigOf(const CloudServer& server) {
    AwsConfig config;
    config.address = server.address;
    config.accessId = "AKIDEXAMPLE";
    config.accessKey = "secret";
    config.timeoutMs = 120'000; // longer than any test waits
    // The client is to accept just this server's certificate. The test with the foreign server
    // puts another one here.
    config.certificate = server.certificate.CertificateFile();
    return config;
}

// Remembers when it was asked, and answers with one result after the other, the last one again and again.
struct FakeCloud {
    // Notes only how many records came, one entry per call. There must be at least one result.
    SendResult Take(const std::string&, const std::vector<std::string>& records) {
        sizes.push_back(records.size());
        return results.size() > 1 ? std::exchange(results.front(), results[1]) : results.front();
    }
    // Calls Update once for each second from 0 to the given one, inclusive. A call to Take shows
    // in the grown list of sizes, and that second is noted.
    std::vector<double> SendTimes(LogStream& stream, double until) {
        std::vector<double> times;
        for (double now = 0; now <= until; ++now) {
            const std::size_t before = sizes.size();
            stream.Update(now);
            if (sizes.size() > before)
                times.push_back(now);
        }
        return times;
    }

    std::vector<SendResult> results;
    std::vector<std::size_t> sizes;
};

} // namespace

TEST(LogStreamTest, WaitsLongerEachTimeAndGivesUpWhatMayHaveArrived) {
    // The waits double from 8 to 16 to 32 seconds and then stay at 32, which gives 0, 8, 24, 56,
    // 88, 120. A TemporalFailure ends after the fourth attempt, a BadRequest after the first.
    // Running to 130 would show a fifth attempt at 88.
    const struct {
        SendResult result;
        std::vector<double> times;
    } cases[] = {{SendResult::Success, {0}},
                 {SendResult::BadRequest, {0}},
                 {SendResult::TemporalFailure, {0, 8, 24, 56}},
                 {SendResult::TemporalSendFailure, {0, 8, 24, 56, 88, 120}}};
    for (const auto& [result, times] : cases) {
        FakeCloud cloud{.results = {result}};
        LogStream stream("events", 25, {&cloud, &FakeCloud::Take});
        stream.Send("one");
        EXPECT_EQ(cloud.SendTimes(stream, 130), times);
    }
}

TEST(LogStreamTest, HoldsNoMoreThanItsRoom) {
    FakeCloud cloud{.results = {SendResult::Success}};
    LogStream stream("log", 25, {&cloud, &FakeCloud::Take});
    // All 60 lines come before the first Update, more than twice the room of 25. Only 26 records
    // go out.
    for (int i = 0; i < 60; ++i)
        stream.Send("line");
    cloud.SendTimes(stream, 5);
    EXPECT_THAT(cloud.sizes, ElementsAre(25, 1));
}

TEST(LogAggregatorTest, SendsSignedRecordsOnce) {
    CloudServer server(CloudServer::Manner::Take);
    LogAggregator aggregator(ConfigOf(server), "device", LogAggregator::Mode::Analytics);
    Json common = Json::Object(), data = Json::Object();
    common.Set("ver", 3);
    common.Set("timestamp", "");
    aggregator.SetCommonFields(common);
    data.Set("playerId", "7M");
    data.Set("name", "Jörg");
    aggregator.HandleAnalyticEvent("Launch", data);
    // In the Analytics mode a log line must not be sent, so the batch below has a single record.
    Engine::Log::Info("Nobody has to know");
    const std::vector<std::string> requests = server.Await(1);
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_THAT(requests[0], HasSubstr("Credential=AKIDEXAMPLE/"));
    EXPECT_THAT(requests[0], testing::Not(HasSubstr("secret")));
    // The text starts with the blank line that ends the head, which JSON allows as white space.
    const Json batch = Json::Parse(requests[0].substr(requests[0].find("\r\n\r\n")));
    EXPECT_EQ(batch["DeliveryStreamName"].AsString(), "client_analytics");
    ASSERT_EQ(batch["Records"].Size(), 1u);
    const auto bytes = Engine::FromBase64(batch["Records"][0]["Data"].AsString());
    // Fixes the order too: source and event, then the common fields, then those of the event. The
    // dot in the name stands for the backslash of the escaped letter.
    EXPECT_THAT(std::string(bytes.begin(), bytes.end()),
                testing::MatchesRegex(R"(\{"sourceId":"device","event":"Launch","ver":3,"timestamp":"2[0-9:.TZ-]+",)"
                                      R"("playerId":"7M","name":"J.u00f6rg"\})"));
    // Time enough for a second sending to show up, had the record been kept after its success.
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));
    EXPECT_EQ(server.Await(1).size(), 1u);
}

TEST(LogAggregatorTest, NobodyWaitsForAServerThatStalls) {
    CloudServer server(CloudServer::Manner::Stall);
    LogAggregator aggregator(ConfigOf(server), "device", LogAggregator::Mode::All);
    aggregator.HandleAnalyticEvent("Quit", Json::Object());
    ASSERT_EQ(server.Await(1).size(), 1u);
    // The request has arrived by now, so Stop meets a transfer that is waiting for its answer. It
    // must not sit out the timeout of 120 seconds.
    const auto start = std::chrono::steady_clock::now();
    aggregator.Stop();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30));
}

TEST(LogAggregatorTest, EventsDontWaitForTheLog) {
    CloudServer server(CloudServer::Manner::Stall);
    LogAggregator aggregator(ConfigOf(server), "device", LogAggregator::Mode::All);
    Engine::Log::Info("A line");
    aggregator.HandleAnalyticEvent("Launch", Json::Object());
    // The first request is still unanswered when the second arrives, so the log and the events
    // can't share one queue that waits for answers.
    EXPECT_EQ(server.Await(2).size(), 2u);
}

TEST(LogAggregatorTest, AForeignServerGetsNothing) {
    CloudServer server(CloudServer::Manner::Take);
    AwsConfig config = ConfigOf(server);
    const CertificateFiles other;
    config.certificate = other.CertificateFile();
    LogAggregator aggregator(config, "device", LogAggregator::Mode::All);
    aggregator.HandleAnalyticEvent("Launch", Json::Object());
    // Nothing will arrive that could be awaited, so the test leaves time for an attempt and then
    // looks at what was recorded.
    std::this_thread::sleep_for(std::chrono::milliseconds(1500));
    aggregator.Stop();
    EXPECT_TRUE(server.Await(0).empty());
}
