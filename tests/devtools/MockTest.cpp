/*
 * Checks the mocks that developers write as JSON in place of messages from the server: which mock
 * classes fit a type of the protocol, how their data and changed fields become an event or a
 * request, and how these reach the game. Written turns the JSON into an asset, which sends what it
 * builds to the IMetaConnection that GettersStorage gives out. Here that is a Line, which only
 * keeps what it gets, so the tests play the server by calling the kept answers. The last test uses
 * a scene beside a client that is logged in.
 */
#include "account/Account.h"
#include "config/model/ContentCheck.h"
#include "devtools/Written.h"
#include "devtools/meta_mock/DataMocksCollection.h"
#include "devtools/meta_mock/Mocks.h"
#include "engine/TestWorld.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Selectable.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/MatchResults.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "meta/mock/GettersStorage.h"
#include "meta/mock/IMetaConnection.h"
#include "ui/ServedMenus.h"

#include <gmock/gmock.h>

#include <set>

namespace {

using namespace Meta::Mock;
using Engine::Type;
using testing::ElementsAre;

std::vector<std::string> Names(const std::vector<const Type*>& types) {
    std::vector<std::string> names;
    for (const Type* type : types)
        names.emplace_back(type->name);
    return names;
}

template <class Kind, class T>
std::vector<std::string> MocksOf() {
    // Kind narrows the list to classes that can take that part, and T is looked up by its
    // reflected type. The order of the names is compared too.
    return Names(DataMocksCollection::GetAvailableMockTypes<Kind>(*Engine::TypeOf<T>::value));
}

// The live connection.
struct Line : IMetaConnection {
    // A request with its two ways to end. The tests call answer or fail by hand, in any order and
    // more than once.
    struct Sent {
        std::unique_ptr<Meta::AbstractRequest> request;
        Meta::ResponseCallback answer;
        Meta::FailureCallback fail;
    };

    Line() {
        // From here on the mocks find this object when they ask for a connection. The getter holds
        // a plain pointer to it, so the Line must stay where it is and be alive whenever something
        // is sent.
        GettersStorage::SetGetter<IMetaConnection>([this]() -> IMetaConnection* { return this; });
    }
    void InvokeEvent(std::unique_ptr<Meta::AbstractEvent> event) override { events.push_back(std::move(event)); }
    void Send(std::unique_ptr<Meta::AbstractRequest> request, Meta::ResponseCallback answer,
              Meta::FailureCallback fail) override {
        // Nothing is answered here, so a request stays open until the test calls one of its
        // callbacks.
        sent.push_back({std::move(request), std::move(answer), std::move(fail)});
    }

    std::vector<std::unique_ptr<Meta::AbstractEvent>> events;
    std::vector<Sent> sent;
};

} // namespace

TEST(MockTest, EveryTypeOfTheProtocolHasItsClasses) {
    using Modifier = AbstractDataModifier;
    // The extra parentheses keep the comma between the template arguments from splitting the
    // arguments of the macro.
    EXPECT_THAT((MocksOf<Modifier, Data::HeroId>()), ElementsAre("Meta::Mock::HeroIdContainer"));
    // A list can be replaced as a whole by its container or changed entry by entry by its
    // modifier.
    EXPECT_THAT((MocksOf<Modifier, std::vector<Data::HeroId>>()),
                ElementsAre("Meta::Mock::HeroIdArrayContainer", "Meta::Mock::HeroIdArrayModifier"));
    // Among the sources there is no array modifier, since it changes a list and brings none of its
    // own.
    EXPECT_THAT((MocksOf<AbstractDataSource, std::vector<std::string>>()),
                ElementsAre("Meta::Mock::StringArrayContainer"));
    // The account alone here also has a source that takes the live one.
    EXPECT_THAT((MocksOf<Modifier, Meta::Account>()),
                ElementsAre("Meta::Mock::AccountRuntimeSource", "Meta::Mock::AccountContainer"));
    EXPECT_THAT((MocksOf<Modifier, std::uint16_t>()), ElementsAre("Meta::Mock::UInt16Container"));
    EXPECT_THAT((MocksOf<Modifier, Meta::Account::RewardSquare::Cell>()),
                ElementsAre("Meta::Mock::Account::RewardSquare::CellContainer"));
    EXPECT_THAT((MocksOf<Modifier, Meta::AccountOffer>()), ElementsAre("Meta::Mock::Account::OfferContainer"));
    EXPECT_THAT((MocksOf<Modifier, Meta::MatchDoneEvent>()), ElementsAre("Meta::Mock::MatchDoneEventContainer"));
    // For a plain float and for the response to a request there is nothing to choose, and the
    // answer is an empty list, not an error.
    EXPECT_THAT((MocksOf<Modifier, float>()), ElementsAre());
    EXPECT_THAT((MocksOf<Modifier, Meta::PingRequest::Response>()), ElementsAre());

    std::set<std::string_view> names;
    for (const Type* type : DataMocksCollection::DataTypes()) {
        // The second part of the result is false when the name was there already, so two types of
        // the same name are found.
        EXPECT_TRUE(names.insert(type->name).second) << type->name;
        // A class needs a way to be created. Other kinds of types may go without.
        EXPECT_TRUE(type->create || type->kind != Engine::Kind::Class) << type->name;
    }
}

TEST(MockTest, AnIdIsANumberAsWritten) {
    TestWorld world;
    // Starts at 7, so that both results below are real changes: a container without data writes 0
    // and one with data writes its 3.
    Data::HeroId hero(7);
    // A Place joins a type with the address of a value. The two must belong together, as Modify
    // writes through the bare pointer.
    const Place place{Engine::TypeOf<Data::HeroId>::value, &hero};
    Written<AbstractDataContainer>(R"({ "class": "Meta::Mock::HeroIdContainer" })").Modify(place);
    EXPECT_EQ(hero.Value(), 0);
    Written<AbstractDataContainer>(R"({ "class": "Meta::Mock::HeroIdContainer", "_data": 3 })").Modify(place);
    EXPECT_EQ(hero.Value(), 3);
}

TEST(MockTest, EventCarriesTheLiveAccountAndChangedFields) {
    TestWorld world;
    Meta::Account account;
    account.playerId = "me";
    account.hardCurrency = 7;
    // The account must be live before the event is built, because AccountRuntimeSource takes its
    // values from there.
    Game::Account::Instance().Init(account, false);
    Line line;

    const std::string cat =
        R"({ "class": "Meta::Mock::RatingMatchResults::PlayerContainer", "_data": { "name": "Cat" } })";
    // The changes are applied in the order written. The whole account comes first and its
    // softCurrency is then set to 5; the other way round, the live account would overwrite the 5.
    // The list of players is changed last, starting from Ann and Ben.
    const auto& mock = Written<AbstractEventContainer>(R"({
        "class": "Meta::Mock::MatchDoneEventContainer",
        "_data": {
            "matchType": "Rating",
            "ratingMatchResults": { "levelId": 3, "players": [{ "name": "Ann" }, { "name": "Ben" }] }
        },
        "_modifiedFields": [
            { "_modifiedFieldPath": "account", "_modifier": { "class": "Meta::Mock::AccountRuntimeSource" } },
            { "_modifiedFieldPath": "account/softCurrency",
              "_modifier": { "class": "Meta::Mock::Int64Container", "_data": 5 } },
            { "_modifiedFieldPath": "ratingMatchResults/players", "_modifier": {
                "class": "Meta::Mock::RatingMatchResults::PlayerArrayModifier",
                "_entries": [
                    { "_modificationType": "Remove" },
                    { "_modificationType": "Add", "_itemMock": )" +
                                                       cat + R"( },
                    { "_modificationType": "Insert", "_modifiedIndex": 3, "_itemMock": )" +
                                                       cat + R"( },
                    { "_modificationType": "Set", "_modifiedIndex": -1, "_itemMock": )" +
                                                       cat + R"( },
                    { "_modificationType": "Insert", "_modifiedIndex": 0, "_itemMock": )" +
                                                       cat + R"( }
                ]
            } }
        ]
    })");
    // Indexes that lie outside the list are no finding, as the list is only known when the event
    // is built.
    EXPECT_THAT(Data::ContentCheck::Run(mock), ElementsAre());
    mock.InvokeEvent();
    mock.InvokeEvent();
    ASSERT_EQ(line.events.size(), 2u);
    for (const auto& event : line.events) {
        // The plain cast rests on the class named in the JSON, which makes a MatchDoneEvent.
        auto& match = static_cast<Meta::MatchDoneEvent&>(*event);
        EXPECT_EQ(match.account->playerId, "me");
        EXPECT_EQ(match.account->hardCurrency, 7);
        EXPECT_EQ(match.account->softCurrency, 5);
        std::string names;
        for (const auto& player : match.ratingMatchResults.players)
            names += player.name + " ";
        // Remove without an index takes the first, Ann, and Add puts Cat after Ben. The insertion
        // at 3 lies beyond the two entries and adds nothing, and Set at -1 leaves no trace. The
        // insertion at 0 puts another Cat in front.
        EXPECT_EQ(names, "Cat Ben Cat ");
        match.ratingMatchResults.players.clear(); // the next event has its own
    }
}

TEST(MockTest, AChangedFieldBringsTheRecordAroundIt) {
    TestWorld world;
    const auto& mock = Written<AbstractEventContainer>(R"({
        "class": "Meta::Mock::ClanChangedEventContainer",
        "_modifiedFields": [{
            "_modifiedFieldPath": "clan/clanInfo/name",
            "_modifier": { "class": "Meta::Mock::StringContainer", "_data": "Owls" }
        }]
    })");
    // No data is written for the event, so its clan has to be created on the way along the path
    // before the name can be set. The result is kept in a local because the reference below points
    // into it.
    const Value event = mock.GetData();
    const auto& clan = static_cast<const Meta::ClanChangedEvent*>(event.Get())->clan;
    ASSERT_TRUE(clan);
    EXPECT_EQ(clan->clanInfo.name, "Owls");
}

TEST(MockTest, RequestIsSentAnewAndKeepsItsAnswer) {
    TestWorld world;
    // Not const like the event mocks, because it remembers the last result and response.
    auto& mock = Written<AbstractRequestContainer>(
        R"({ "class": "Meta::Mock::ChangeNameRequestContainer", "_data": { "newName": "Ann" } })");
    using Result = AbstractRequestContainer::RequestResultType;
    mock.SendRequest();
    EXPECT_EQ(world.Errors().size(), 1u) << "there is no connection";
    EXPECT_FALSE(mock.ShowLastResponse());

    // The connection appears only now; the attempt above depends on there being none.
    Line line;
    mock.SendRequest();
    mock.SendRequest();
    // Each call makes a request of its own with its own callbacks, so one can be answered while
    // the other stays open.
    ASSERT_EQ(line.sent.size(), 2u);
    EXPECT_FALSE(mock.ShowLastResponse());
    auto& request = static_cast<Meta::ChangeNameRequest&>(*line.sent[1].request);
    EXPECT_EQ(request.newName, "Ann");
    using Response = Meta::ChangeNameRequest::Response;
    // The response object belongs to the request. The test fills it in as a connection would and
    // then hands it to the callback.
    auto& response = static_cast<Response&>(request.GetResponse());
    response.result = static_cast<decltype(response.result)>(1);
    line.sent[1].answer(response);
    // Wiped after the answer, so the 1 that is read below can only come from a copy that the mock
    // has kept.
    response = {};
    EXPECT_EQ(mock.LastRequestResult(), Result::Success);
    ASSERT_TRUE(mock.ShowLastResponse());
    EXPECT_EQ(static_cast<int>(static_cast<const Response*>(mock.LastResponse())->result), 1);

    Meta::PingRequest::Response other;
    // The older request is answered after the newer one, and with the response of another kind of
    // request. Each outcome replaces the one before: Success, then InvalidResponseType, then
    // RequestFailure, and at the end no response is left.
    line.sent[0].answer(other);
    EXPECT_EQ(mock.LastRequestResult(), Result::InvalidResponseType);
    line.sent[0].fail();
    EXPECT_EQ(mock.LastRequestResult(), Result::RequestFailure);
    EXPECT_EQ(mock.LastResponse(), nullptr);
}

TEST(MockTest, ListsModifierLeavesOtherValuesAlone) {
    TestWorld world;
    std::int32_t number = 5;
    const auto& modifier = Written<AbstractArrayModifier>(R"({
        "class": "Meta::Mock::Int32ArrayModifier",
        "_entries": [{ "_modificationType": "Remove", "_itemMock": { "class": "Meta::Mock::Int32Container" } }]
    })");
    // A modifier for lists meets a single number. It has to notice that the type is another one
    // and write nothing, since treating the number as a list would damage memory.
    modifier.Modify({Engine::TypeOf<std::int32_t>::value, &number});
    EXPECT_EQ(number, 5);
    EXPECT_THAT(Data::ContentCheck::Run(modifier), ElementsAre()) << "the mock was for another change";
}

TEST(MockTest, CheckFindsMocksThatDoNotFit) {
    TestWorld world;
    // Each text has one mistake: a 32-bit container for the currency that takes a 64-bit one
    // above, a field that does not exist, and a modifier for hats on the list of weapons. So
    // exactly one finding is expected for each.
    for (
        const char* field :
        {R"("_modifiedFieldPath": "account/softCurrency", "_modifier": { "class": "Meta::Mock::Int32Container" })",
         R"("_modifiedFieldPath": "account/shoeSize", "_modifier": { "class": "Meta::Mock::Int32Container" })",
         R"("_modifiedFieldPath": "account/weapons", "_modifier": { "class": "Meta::Mock::Account::HatArrayModifier" })"})
        EXPECT_EQ(Data::ContentCheck::Run(
                      Written<AbstractEventContainer>(
                          R"({ "class": "Meta::Mock::AccountChangedEventContainer", "_modifiedFields": [{ )" +
                          std::string(field) + " }] }"))
                      .size(),
                  1u)
            << field;
    // An unknown class does not get as far as the check, because reading it already throws.
    EXPECT_THROW(Written<AbstractDataContainer>(R"({ "class": "Meta::Mock::ShoeContainer" })"), Engine::ContentError);
}

// The developer's scene beside a game that is logged in.
struct MocksInTheGame : ServedMenus {};

TEST_F(MocksInTheGame, ReachItAndTheServer) {
    // Added to the running menus, so that the mocks find the connection and the account that are
    // already there.
    Engine::Scenes::LoadAdditive("devtools/MetaMocks");
    world.Run(1);
    // Raises the click on each button of that name and does nothing if there is none; the
    // expectations after it would then fail.
    const auto press = [](std::string_view name) {
        for (Engine::Button* button : Engine::Scenes::FindObjects<Engine::Button>())
            if (button->GetSceneObject().name == name)
                button->onClick.Raise();
    };
    press("Rich");
    EXPECT_TRUE(RunUntil([] { return Game::Account::Instance().SoftCurrency() == 999999; }));
    EXPECT_EQ(Game::Account::Instance().PlayerId(), Served().playerId) << "all else is his";
    press("SearchPlayers");
    world.Run(1);
    // The request is not answered by the mock itself but travels over the client's connection, so
    // the test server has counted it.
    EXPECT_EQ(server.Count<Meta::SearchPlayersRequest>(), 1);
    EXPECT_THAT(Texts("DialogMessage/Scroll"), testing::ElementsAre(testing::HasSubstr("Success"))) << "of any length";
}
