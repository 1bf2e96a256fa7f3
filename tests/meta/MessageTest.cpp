/*
 * Pins down the byte form of the messages between client and meta server. One test walks the
 * reflected types, fills each message with made-up values and expects it to survive writing and
 * reading. The others compare single messages with bytes written out by hand, so that a change
 * made alike in writer and reader still shows. Limits, damaged input and compressed documents have
 * their own tests.
 */
#include "config/ids/Ids.h"
#include "engine/TestWorld.h"
#include "engine/base/Gzip.h"
#include "meta/GZipObject.h"
#include "meta/MessageTypes.h"
#include "meta/Wire.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<std::uint8_t>;
using Engine::Kind;

// Gives the body alone. Serialize puts six bytes before it: two for the type and four for the id.
template <class T>
Bytes Written(const T& record) {
    Engine::ByteWriter writer;
    EXPECT_TRUE(Meta::Wire::Write(writer, record));
    return writer.Take();
}

// Fills records by their field lists with values that all differ. The round decides what enumerations and flags say, so
// that several rounds see all the conditional parts.
class Filler {
public:
    explicit Filler(int round) : _round(round) {}

    void Fill(const Engine::Type& type, void* value, int depth = 0) {
        switch (type.kind) {
        case Kind::Bool:
            *static_cast<bool*>(value) = _round % 2 == 0;
            return;
        case Kind::Enum:
            *static_cast<std::uint8_t*>(value) = static_cast<std::uint8_t>(_round);
            return;
        case Kind::Int:
        case Kind::UInt:
        case Kind::Float: // none so far, but any bits do
            // Each byte gets its own count, so swapped bytes or fields show up: the first
            // four-byte number of a record holds the bytes 1, 2, 3, 4.
            for (std::uint32_t i = 0; i < type.size; ++i)
                static_cast<std::uint8_t*>(value)[i] = ++_next;
            return;
        case Kind::String:
            *static_cast<std::string*>(value) = "text " + std::to_string(++_next);
            return;
        case Kind::List:
        case Kind::Optional: {
            // Optionals are present in odd rounds, lists hold two elements. Below depth 6 both
            // stay empty, which ends the recursion for types that contain themselves.
            const std::size_t count = depth > 6 ? 0 : type.kind == Kind::Optional ? _round % 2 : 2;
            auto* element = static_cast<std::byte*>(type.holder->resize(value, count));
            for (std::size_t i = 0; i < count; ++i)
                Fill(*type.element, element + i * type.element->size, depth + 1);
            return;
        }
        case Kind::Class:
            // Such a class is held as one 32-bit number but may be narrower on the wire. The
            // counter never exceeds 255, so the value fits even into one byte and comes back
            // whole.
            if (type.wireSize != 0)
                *static_cast<std::int32_t*>(value) = ++_next;
            else
                type.ForEachField([&](const Engine::Field& field) { Fill(*field.type, field.In(value), depth + 1); });
            return;
        case Kind::Owned:
            // The wrapper adds no level of its own, so the depth stays as it is.
            return Fill(*type.element, type.holder->get(value), depth);
        default:
            FAIL() << type.name;
        }
    }

private:
    int _round;
    std::uint8_t _next = 0;
};

// Compares bytes, not fields: a field that its condition keeps off the wire may differ between the
// two records. The target is filled for the next round, so its flags and optionals are the
// opposite of what arrives. In round 0, for example, absent optionals must clear ones that are
// present.
void ExpectRoundTrip(const Engine::Type& type, void* sent, void* received) {
    for (int round = 0; round < 35; ++round) {
        Filler(round).Fill(type, sent);
        Engine::ByteWriter writer;
        ASSERT_TRUE(Meta::Wire::Write(writer, type, sent)) << type.name;
        Engine::ByteReader reader(writer.Bytes());
        Filler(round + 1).Fill(type, received); // what was there before must not matter
        Meta::Wire::Read(reader, type, received);
        ASSERT_FALSE(reader.HasFailed()) << type.name << ", round " << round;
        ASSERT_EQ(reader.Left(), 0u) << type.name << ", round " << round;
        Engine::ByteWriter again;
        ASSERT_TRUE(Meta::Wire::Write(again, type, received));
        ASSERT_EQ(again.Bytes(), writer.Bytes()) << type.name << ", round " << round;
    }
}

} // namespace

TEST(MetaMessageTest, EveryMessageArrivesAsItWasSent) {
    int requests = 0, events = 0;
    for (const Engine::Type* type : Engine::Type::All()) {
        if (!type->create || type == &Meta::OfflineMatchResultsRequest::StaticType)
            continue; // a document goes to the server only
        const auto make = [&] {
            return std::unique_ptr<Engine::Reflected>(static_cast<Engine::Reflected*>(type->create()));
        };
        if (type->IsA(Meta::AbstractRequest::StaticType)) {
            ++requests;
            // The second object receives, and it lends its response for the reply's round trip
            // too.
            const auto one = make(), other = make();
            ExpectRoundTrip(*type, one.get(), other.get());
            const auto& request = static_cast<const Meta::AbstractRequest&>(*one);
            // Ties the number to the class: the enumerator's name plus the suffix has to be the
            // class name.
            EXPECT_EQ(type->SimpleName(), std::string(Engine::EnumName(request.Type())) + "Request");
            Meta::AbstractResponse& reply = request.GetResponse();
            ExpectRoundTrip(reply.GetType(), &reply, &static_cast<const Meta::AbstractRequest&>(*other).GetResponse());
        } else if (type->IsA(Meta::AbstractEvent::StaticType)) {
            ++events;
            const auto one = make(), other = make();
            ExpectRoundTrip(*type, one.get(), other.get());
            EXPECT_EQ(type->SimpleName(),
                      std::string(Engine::EnumName(static_cast<const Meta::AbstractEvent&>(*one).Type())) + "Event");
        }
    }
    // Each number has its class.
    const auto namesOf = []<class Number>(Number first, int count) {
        int names = 0;
        for (int i = 0; i < count; ++i)
            names += !Engine::EnumName(static_cast<Number>(static_cast<int>(first) + i)).empty();
        return names;
    };
    // The one more is OfflineMatchResultsRequest, which the loop skipped. Counting starts at 1, so
    // the number 0 needs no class, and gaps without a name don't count.
    EXPECT_EQ(requests + 1, namesOf(static_cast<Meta::RequestType>(1), Engine::EnumReach<Meta::RequestType> - 1));
    EXPECT_EQ(events, namesOf(Meta::EventType::MatchReady, 32));
}

TEST(MetaMessageTest, FramesAndFieldsHaveTheServersForm) {
    Meta::PingRequest ping;
    ping.id = 0x01020304;
    // The type 2 takes two bytes and the id four, low byte first. A ping has no body.
    EXPECT_EQ(ping.Serialize(), (Bytes{2, 0, 4, 3, 2, 1}));

    Meta::ChangeNameRequest name;
    name.newName = "\u00e91";
    // The length counts UTF-8 bytes, not letters: two letters make three bytes.
    EXPECT_EQ(name.Serialize(), (Bytes{3, 0, 0, 0, 0, 0, 3, 0, 0xC3, 0xA9, 0x31}));

    Meta::AuthInQORVRequest services;
    services.platform = Meta::AuthInQORVRequest::Platform::Pc;
    EXPECT_EQ(Written(services), (Bytes{2, 0, 0, 0}));
    services.idfa = "";
    // A set optional puts a 1 where an absent one puts a 0, and its value follows.
    EXPECT_EQ(Written(services), (Bytes{2, 0, 0, 1, 0, 0}));

    Meta::AuthRequest login;
    login.language = Meta::Language::None;
    login.timezoneOffset = -3;
    login.credentialType = Meta::AuthRequest::CredentialType::OrsantaReconnectToken;
    login.userId = "u";
    login.otpHash = "not sent";
    login.reconnectToken = "r";
    login.bundleVersion = "1";
    // The credential type selects what follows: otpHash is filled but leaves no bytes, while the
    // reconnect token is sent. The offset of -3 is the single signed byte 0xFD.
    EXPECT_EQ(Written(login), (Bytes{0, 0, 0, 0, 0xFF, 0, 0, 0xFD, 0, 2, 1, 0, 'u', 1, 0, 'r', 1, 0, '1'}));

    Meta::BuyKitRequest kit;
    kit.kitId = Data::PPID(0x102);
    kit.price = 5;
    EXPECT_EQ(Written(kit), (Bytes{2, 1, 0, 0, 0}));
    kit.currency = Meta::Currency::Soft;
    // The price travels only with a currency. The last zero of the form above becomes 1, and 5
    // follows in four bytes.
    EXPECT_EQ(Written(kit), (Bytes{2, 1, 0, 0, 1, 5, 0, 0, 0}));

    Meta::QueueInfo queue{
        .matchType = Meta::MatchType::Custom, .elapsedSeconds = 1, .estimatedWaitSeconds = 2, .secret = "s"};
    // The match type decides how much follows: Custom sends both times and the secret, Training
    // drops the secret, Zombie keeps just the elapsed seconds.
    EXPECT_EQ(Written(queue), (Bytes{1, 1, 0, 2, 0, 1, 0, 's'}));
    queue.matchType = Meta::MatchType::Training;
    EXPECT_EQ(Written(queue), (Bytes{255, 1, 0, 2, 0}));
    queue.matchType = Meta::MatchType::Zombie;
    EXPECT_EQ(Written(queue), (Bytes{2, 1, 0}));

    Meta::DataPatch patch{.sha1 = "", .data = {7, 8}};
    EXPECT_EQ(Written(patch), (Bytes{0, 0, 2, 0, 0, 0, 7, 8}));
}

TEST(MetaMessageTest, TheLastValuesHaveNamesToo) {
    // Training is 255 on the wire, the top of a byte, so the lookup of names has to reach that
    // far.
    EXPECT_EQ(Engine::EnumName(Meta::MatchType::Training), "Training");
    EXPECT_EQ(Engine::EnumName(Meta::ABTestId::NoTest), "NoTest");
}

TEST(MetaMessageTest, RewardsTakeTheFormOfTheirKind) {
    using Type = Meta::KitRewardType;
    Meta::KitReward reward;
    reward.causeType = Meta::KitReward::CauseType::Default;
    reward.amount = 0x0102;
    reward.weaponSkinId = Data::WeaponSkinId(3);
    reward.weaponClass = Data::WeaponClass(4);
    reward.shards = 5;
    reward.rarity = Meta::ItemRarity::Epic;
    reward.vipShopId = Data::VipShopId(6);
    reward.clanShopItemId = Data::ClanShopItemDataId(7);
    // All fields are filled, but each kind sends its own selection and widths. The amount 0x0102
    // takes four bytes as SoftCurrency and two as ClanPointDoublers, and ClubPass sends nothing
    // more.
    const std::pair<Type, Bytes> cases[] = {{Type::SoftCurrency, {2, 1, 0, 0}},
                                            {Type::ClanPointDoublers, {2, 1}},
                                            {Type::WeaponSkinShards, {3, 0, 4, 5}},
                                            {Type::WeaponSkin, {3, 0, 2}},
                                            {Type::Intels, {3, 2, 1}},
                                            {Type::VipCurrency, {2, 1, 0, 0, 6, 0}},
                                            {Type::ClanShopItem, {7, 0, 0, 0}},
                                            {Type::ClubPass, {}}};
    for (auto [type, expected] : cases) {
        reward.type = type;
        // The cases list only what differs. Each reward begins with the cause, here 1, and its
        // type.
        expected.insert(expected.begin(), {1, static_cast<std::uint8_t>(type)});
        EXPECT_EQ(Written(reward), expected) << Engine::EnumName(type);
    }
}

TEST(MetaMessageTest, DamagedBodiesFailTheReader) {
    const Bytes bodies[] = {{}, {0}, {1, 0, 0xFF, 0xFF}, {0xFF, 0xFF, 1, 2}};
    for (const Bytes& body : bodies) {
        Engine::ByteReader reader(body);
        Meta::SearchPlayersRequest::Response response;
        // A failure is kept in the reader, so whoever deserializes has to ask it afterwards.
        response.Deserialize(reader);
        EXPECT_TRUE(reader.HasFailed());
    }
}

TEST(MetaMessageTest, TextsBeyondTheLimitAreRefused) {
    Meta::ChangeNameRequest request;
    request.newName.assign(65535, 'a');
    // 65535 is the most that the two-byte length can say. One letter more and Serialize gives an
    // empty result, which can't be mistaken for a frame, as those have at least six bytes.
    EXPECT_EQ(request.Serialize().size(), 6u + 2 + 65535);
    request.newName += 'a';
    EXPECT_TRUE(request.Serialize().empty());
}

TEST(MetaMessageTest, DocumentsGoAsCompressedJson) {
    Meta::OfflineMatchResultsRequest request;
    request.matchResults._obj = Engine::Json::Parse(R"({"a": [1, "b"]})");
    const Bytes frame = request.Serialize();
    EXPECT_EQ(request.Copy()->Serialize(), frame);
    // The check unpacks what follows the six-byte header and compares the text, so it doesn't
    // depend on how the compressor packs it. The blanks of the source are gone because the
    // document is written anew.
    const auto text = Engine::Decompress(frame.data() + 6, frame.size() - 6, 100);
    ASSERT_TRUE(text);
    EXPECT_EQ(std::string(text->begin(), text->end()), R"({"a":[1,"b"]})");
}
