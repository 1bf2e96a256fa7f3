#include "engine/TestWorld.h"
#include "engine/base/Bytes.h"
#include "meta/MessageTypes.h"
#include "meta/Wire.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Inhabitants.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <memory>

namespace {

using namespace Meta;
using Engine::Kind;

// Fills a request with values that mean something to the server, but seldom fit together.
class Guess {
public:
    Guess(Engine::Random& random, const std::vector<std::string>& names) : _random(random), _names(names) {}

    void Fill(const Engine::Type& type, void* value) {
        switch (type.kind) {
        case Kind::Bool:
            *static_cast<bool*>(value) = _random.Range(0, 2) == 0;
            return;
        case Kind::String:
            *static_cast<std::string*>(value) =
                _names[static_cast<std::size_t>(_random.Range(0, static_cast<int>(_names.size())))];
            return;
        case Kind::List:
        case Kind::Optional: {
            const auto count = static_cast<std::size_t>(_random.Range(0, type.kind == Kind::Optional ? 2 : 4));
            auto* element = static_cast<std::byte*>(type.holder->resize(value, count));
            for (std::size_t i = 0; i < count; ++i)
                Fill(*type.element, element + i * type.element->size);
            return;
        }
        case Kind::Class:
            if (type.wireSize != 0)
                *static_cast<std::int32_t*>(value) = Number();
            else
                type.ForEachField([&](const Engine::Field& field) { Fill(*field.type, field.In(value)); });
            return;
        default:
            *static_cast<std::uint8_t*>(value) = static_cast<std::uint8_t>(Number());
        }
    }

private:
    int Number() { return _random.Range(0, 10) == 0 ? _random.Range(0, 256) : _random.Range(0, 9); }

    Engine::Random& _random;
    const std::vector<std::string>& _names;
};

// What a client of three asks is answered, or ends his own connection at the most. REQUESTS in the environment asks for
// more of them.
TEST(NonsenseTest, NobodysRequestsEndTheServersOrAnothersSession) {
    TestWorld world;
    AccountServer server;
    server.openBattle = [](const MatchInfo&) {
        return MatchSession{.host = "nowhere"};
    };
    AddInhabitants(server);
    std::vector<int> ended;
    std::vector<int> connections;
    for (int i = 0; i < 3; ++i) {
        const auto close = [&ended, i](int, const std::string&) {
            ended.push_back(i);
        };
        connections.push_back(server.Open({.send = [](const auto&) {}, .close = close}));
    }
    const auto send = [&](int connection, const AbstractRequest& request) {
        Engine::ByteWriter writer;
        writer.Write(static_cast<std::uint16_t>(request.Type()));
        writer.Write(std::uint32_t{7});
        ASSERT_TRUE(Wire::Write(writer, request));
        ASSERT_NO_THROW(server.Receive(connection, writer.Bytes())) << request.GetType().FullName();
    };
    std::vector<std::string> names = {"", "Mara", "Night Owls", "nobody", "group-1", "match-1"};
    for (std::size_t i = 0; i < connections.size(); ++i) {
        AuthRequest login;
        login.deviceId = "device" + std::to_string(i);
        send(connections[i], login);
        ServedPlayer& player = *server.Find(server.Players().back().account.playerId);
        player.account.softCurrency = player.account.hardCurrency = player.account.eventCurrency = 10'000'000;
        names.push_back(player.account.playerId);
    }
    for (const auto& clan : server.Clans())
        names.push_back(clan->clan.clanInfo.clanId);
    names.push_back(server.Players().front().account.playerId);

    std::vector<std::unique_ptr<AbstractRequest>> requests;
    for (const Engine::Type* type : Engine::Type::All())
        if (type->create && type->IsA(AbstractRequest::StaticType) && type != &OfflineMatchResultsRequest::StaticType &&
            type != &AuthRequest::StaticType)
            requests.emplace_back(static_cast<AbstractRequest*>(type->create()));
    ASSERT_GT(requests.size(), 100u);

    Engine::Random random(5);
    const char* asked = std::getenv("REQUESTS");
    const int count = asked ? std::atoi(asked) : 1'500;
    for (int i = 0; i < count && !HasFatalFailure(); ++i) {
        AbstractRequest& request =
            *requests[static_cast<std::size_t>(random.Range(0, static_cast<int>(requests.size())))];
        Guess(random, names).Fill(request.GetType(), &request);
        send(connections[static_cast<std::size_t>(random.Range(0, 3))], request);
        if (i % 50 == 0) {
            for (const auto& [id, group] : server.Groups())
                names[4] = id;
            server.Advance(random.Range(1, 5'000));
        }
    }
    EXPECT_THAT(ended, testing::IsEmpty());
}

} // namespace
