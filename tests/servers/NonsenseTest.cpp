/*
 * Sends a server requests that are well formed but make little sense, and checks that it neither
 * drops other sessions nor pays for them. Guess fills any request by walking its type description,
 * and the fixture keeps one object of nearly every request type. The first test sends them at
 * random from three clients; the second spoils one field after another and compares the sender's
 * wealth before and after. Send turns a refusal, which arrives as a std::logic_error, into a
 * closed line and a new login.
 */
#include "engine/TestWorld.h"
#include "engine/base/Bytes.h"
#include "meta/MessageTypes.h"
#include "meta/Wire.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "progression/GameResultConfig.h"
#include "servers/meta/AccountServer.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/data/ServedClan.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <memory>

namespace {

using namespace Meta;
using Engine::Kind;

// Fills a request with values that mean something to the server, but seldom fit together.
class Guess {
public:
    // Keeps references only: ids added to the names later are used too, and both must outlive the
    // guess.
    Guess(Engine::Random& random, const std::vector<std::string>& names) : _random(random), _names(names) {}

    // Goes down through lists and classes by calling itself, and writes through untyped pointers,
    // so the value must really be of the described type.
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
            // The upper bound is left out, as with the index above: an optional gets 0 or 1
            // elements, a list 0 to 3.
            const auto count = static_cast<std::size_t>(_random.Range(0, type.kind == Kind::Optional ? 2 : 4));
            auto* element = static_cast<std::byte*>(type.holder->resize(value, count));
            for (std::size_t i = 0; i < count; ++i)
                Fill(*type.element, element + i * type.element->size);
            return;
        }
        case Kind::Class:
            // A class with a size on the wire is written as one number, not field by field.
            if (type.wireSize != 0)
                *static_cast<std::int32_t*>(value) = Number();
            else
                type.ForEachField([&](const Engine::Field& field) { Fill(*field.type, field.In(value)); });
            return;
        case Kind::Enum: // others end his connection at once
            // Draws until the byte is a value with a name; the type needs one that Number can
            // reach, or this would not end.
            do
                *static_cast<std::uint8_t*>(value) = static_cast<std::uint8_t>(Number());
            while (type.EnumName(*static_cast<std::uint8_t*>(value)).empty());
            return;
        // Wider numbers get only their first byte, and the others stay as they are.
        default:
            *static_cast<std::uint8_t*>(value) = static_cast<std::uint8_t>(Number());
        }
    }

private:
    // Small numbers from 0 to 8 nine times out of ten, as those are likely to be ids that exist;
    // otherwise anything up to 255.
    int Number() { return _random.Range(0, 10) == 0 ? _random.Range(0, 256) : _random.Range(0, 9); }

    Engine::Random& _random;
    const std::vector<std::string>& _names;
};

// Three clients of a server without a network.
struct NonsenseTest : testing::Test {
    NonsenseTest() {
        server.openBattle = [](const MatchInfo&) {
            return MatchSession{.host = "nowhere"};
        };
        AddInhabitants(server);
        // Each login makes a new player, who is then the last one. The ids of the three go behind
        // the six fixed names, to places 6, 7 and 8, where PlayerOf looks for them.
        for (std::size_t client = 0; client < std::size(lines); ++client) {
            LogIn(client);
            ServedPlayer& player = *server.Find(server.Players().back().account.playerId);
            player.account.softCurrency = player.account.hardCurrency = player.account.eventCurrency = 10'000'000;
            names.push_back(player.account.playerId);
        }
        for (const auto& clan : server.Clans())
            names.push_back(clan->clan.clanInfo.clanId);
        names.push_back(server.Players().front().account.playerId);
        // Left out are the login, which LogIn sends itself, and the results of offline matches.
        for (const Engine::Type* type : Engine::Type::All())
            if (type->create && type->IsA(AbstractRequest::StaticType) &&
                type != &OfflineMatchResultsRequest::StaticType && type != &AuthRequest::StaticType)
                requests.emplace_back(static_cast<AbstractRequest*>(type->create()));
        EXPECT_GT(requests.size(), 100u);
    }

    void LogIn(std::size_t client) {
        const auto close = [this, client](int, const std::string&) {
            ended.push_back(client);
        };
        lines[client] = server.Open({.send = [](const auto&) {}, .close = close});
        AuthRequest login;
        // The same for a client each time, so that whoever is thrown out comes back to his own
        // account.
        login.deviceId = "device" + std::to_string(client);
        Send(client, login);
    }

    // False where it ends his connection, as the servers do then. He comes back at once.
    bool Send(std::size_t client, const AbstractRequest& request) {
        // The type, a number and the body, in the order in which the server reads them. Only
        // std::logic_error counts as a refusal; any other exception passes through and fails the
        // test.
        Engine::ByteWriter writer;
        writer.Write(static_cast<std::uint16_t>(request.Type()));
        writer.Write(std::uint32_t{7});
        EXPECT_TRUE(Wire::Write(writer, request));
        try {
            server.Receive(lines[client], writer.Bytes());
            return true;
        } catch (const std::logic_error&) {
            server.Closed(lines[client]);
            LogIn(client);
            return false;
        }
    }
    ServedPlayer& PlayerOf(std::size_t client) { return *server.Find(names.at(6 + client)); }

    TestWorld world;
    AccountServer server;
    int lines[3] = {};
    std::vector<std::size_t> ended; // by the server itself
    std::vector<std::string> names = {"", "Mara", "Night Owls", "nobody", "group-1", "match-1"};
    std::vector<std::unique_ptr<AbstractRequest>> requests;
    Engine::Random random{5};
};

// What a client of three asks is answered, or ends his own connection at the most. REQUESTS in the environment asks for
// more of them.
TEST_F(NonsenseTest, NobodysRequestsEndTheServersOrAnothersSession) {
    const char* asked = std::getenv("REQUESTS");
    const int count = asked ? std::atoi(asked) : 1'500;
    for (int i = 0; i < count && !HasFatalFailure(); ++i) {
        AbstractRequest& request =
            *requests[static_cast<std::size_t>(random.Range(0, static_cast<int>(requests.size())))];
        Guess(random, names).Fill(request.GetType(), &request);
        Send(static_cast<std::size_t>(random.Range(0, 3)), request);
        // After each fifty requests the name in place 4 becomes the id of a group that exists by
        // now, and up to 4,999 seconds pass.
        if (i % 50 == 0) {
            for (const auto& [id, group] : server.Groups())
                names[4] = id;
            server.Advance(random.Range(1, 5'000));
        }
    }
    EXPECT_THAT(ended, testing::IsEmpty());
}

// Calls with each field that a request can tell, one after the other, holding something that makes no sense there.
template <class Call>
void WithEachFieldWrong(const Engine::Type& type, void* value, const Call& call) {
    // Puts the right value back after the call, so that one field is wrong at a time. The type of
    // the argument decides how the memory is read, and must fit the field.
    const auto with = [&](auto wrong) {
        auto& field = *static_cast<decltype(wrong)*>(value);
        const auto right = std::exchange(field, wrong);
        call();
        field = right;
    };
    switch (type.kind) {
    case Kind::Class:
        if (type.wireSize != 0)
            for (const std::int32_t id : {0, 199, 65'535})
                with(id);
        else
            type.ForEachField([&](const Engine::Field& field) {
                // A field with a condition is visited only while the rest of the request fulfils
                // it.
                if (!field.marks.when || field.marks.when(value))
                    WithEachFieldWrong(*field.type, field.In(value), call);
            });
        return;
    case Kind::Enum:
        return with(std::uint8_t{99});
    case Kind::String:
        with(std::string());
        return with(std::string(12'000, 'x'));
    case Kind::List: { // of the same thing
        // Two thousand equal elements whose unsigned fields start with 1, then none at all. The
        // list stays empty afterwards, unlike the fields that are put back.
        auto* element = static_cast<std::byte*>(type.holder->resize(value, 2'000));
        if (type.element->kind == Kind::Class)
            for (std::size_t i = 0; i < 2'000; ++i)
                type.element->ForEachField([&](const Engine::Field& field) {
                    if (field.type->kind == Kind::UInt)
                        *static_cast<std::uint8_t*>(field.In(element + i * type.element->size)) = 1;
                });
        call();
        type.holder->resize(value, 0);
        return call();
    }
    // The greatest number for the field's width, where sums and products are most likely to
    // overflow.
    case Kind::UInt:
        if (type.size == 1)
            with(std::uint8_t{255});
        else if (type.size == 2)
            with(std::uint16_t{65'535});
        else
            with(std::uint32_t{4'294'967'295});
        return;
    default:
        return;
    }
}

// All that he could pay with.
std::int64_t WealthOf(const ServedPlayer& player) {
    // The first operand is widened, so the whole sum is done in 64 bits.
    std::int64_t wealth =
        std::int64_t{player.account.softCurrency} + player.account.hardCurrency + player.account.eventCurrency;
    for (const auto& plans : player.account.intels)
        wealth += plans.amount;
    return wealth;
}

TEST_F(NonsenseTest, NobodyGainsByAFieldThatMakesNoSense) {
    for (const auto& request : requests) {
        SCOPED_TRACE(request->GetType().FullName());
        if (request->GetType().FullName().find("Cheat") != std::string::npos)
            continue;
        for (int i = 0; i < 3; ++i) {
            Guess(random, names).Fill(request->GetType(), request.get());
            // Whatever the request brings rightly is taken here, so that a gain below can only
            // come from the spoiled field.
            Send(0, *request); // what is his anyway
            WithEachFieldWrong(request->GetType(), request.get(), [&] {
                const std::int64_t before = WealthOf(PlayerOf(0));
                Send(0, *request);
                EXPECT_LE(WealthOf(PlayerOf(0)), before);
            });
        }
    }
    EXPECT_THAT(ended, testing::IsEmpty());
}

} // namespace
