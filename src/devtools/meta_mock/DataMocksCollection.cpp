/*
 * Makes mock classes for the data types of the meta protocol while the program runs, by filling in
 * type records as reflection would. Protocol first gathers the data types; Classes then gives
 * nearly each of them a container for one value, and two classes for lists of it. Find looks them
 * up by data type, FindClass by name. All of it lives in one static object, built on first use and
 * unchanged from then on, so pointers to its types stay good.
 */
#include "devtools/meta_mock/DataMocksCollection.h"

#include "config/ids/Ids.h"
#include "devtools/meta_mock/Mocks.h"
#include "engine/reflect/TypeFamily.h"
#include "meta/GZipObject.h"
#include "meta/messages/AccountSnapshot.h"

#include <algorithm>
#include <array>
#include <deque>
#include <unordered_map>

namespace Meta::Mock {

using Engine::Field, Engine::Kind, Engine::Type;

namespace {

// The object of a mock class: its base does everything, and is told the type that it does it with.
template <class Base>
class MockOf final : public Base {
public:
    MockOf(const Type& own, const Type& dataType) : Base(dataType), _own(own) {}
    const Type& GetType() const override { return _own; }

private:
    // Refers to the record inside the MockClass, which therefore has to outlive the object.
    const Type& _own;
};

// Once type is filled, it points to the name and the fields beside it, so a MockClass must not be
// moved or copied after that.
struct MockClass {
    std::string name;
    const Type* dataType;
    Engine::Reflected* (*make)(const MockClass& mock);
    std::array<Field, 1> fields{};
    Type type{};
};

// All types of the meta protocol, found by its messages' field lists.
class Protocol {
public:
    // The simple types and identifiers go in first, unconditionally. Messages follow with all that
    // their fields lead to, and AddMeeting skips what is already there.
    Protocol() {
        AddAll<bool, std::uint8_t, std::int8_t, std::int16_t, std::int32_t, std::int64_t, std::uint16_t, std::uint32_t,
               std::uint64_t, std::string>();
        for (const auto& row : Data::IdentifiersScheme::DataIdentifiers())
            if (&row.Id() != Engine::TypeOf<Data::KelmManProfileId>::value) // only the client has them
                Add(row.Id());
        for (const auto& row : Data::IdentifiersScheme::Enumerators())
            Add(row.Value());
        AddAll<Data::EventLeaderboardId, Data::PopupMessageId>();
        for (const Type* type : Type::All()) {
            const bool isRequest = type->IsA(AbstractRequest::StaticType);
            // What has no create cannot be made into a Value, as is needed below to ask a request
            // for its response.
            if (!type->create || (!isRequest && !type->IsA(AbstractEvent::StaticType)))
                continue;
            AddMeeting(*type);
            if (isRequest)
                AddFields(static_cast<const AbstractRequest*>(Value(*type).Get())->GetResponse().GetType());
        }
    }

    std::vector<const Type*> types;

private:
    // Does not look for duplicates; whoever may meet a type twice goes through AddMeeting.
    void Add(const Type& type) { types.push_back(&type); }
    template <class... T>
    void AddAll() {
        (Add(*Engine::TypeOf<T>::value), ...);
    }
    void AddFields(const Type& type) {
        type.ForEachField([this](const Field& field) { AddMeeting(*field.type); });
    }
    void AddMeeting(const Type& type) {
        // Wrappers are taken off one by one: an optional list of heroes leads to the hero type.
        // Lists need no entry of their own, since Classes makes the list mocks for each item type.
        if (type.kind == Kind::List || type.kind == Kind::Optional || type.kind == Kind::Owned)
            return AddMeeting(*type.element);
        if (type.kind == Kind::Float || std::ranges::find(types, &type) != types.end())
            return;
        // Added before its fields are visited. A type that contains itself, directly or through
        // others, is then found in the list and the descent ends.
        Add(type);
        if (type.kind == Kind::Class)
            AddFields(type);
    }
};

// A signed number of 4 bytes is "Int32", an unsigned one of 8 bytes "UInt64". Bool has to be asked
// for first, or its single byte would make it a "Byte".
std::string SystemName(const Type& type) {
    if (type.kind == Kind::Bool)
        return "Boolean";
    if (type.kind == Kind::String)
        return "String";
    if (type.size == 1)
        return type.kind == Kind::Int ? "SByte" : "Byte";
    return (type.kind == Kind::Int ? "Int" : "UInt") + std::to_string(type.size * 8);
}

// Types that stand beside the message to which they belong.
constexpr struct {
    std::string_view name, place;
} besides[] = {{"Meta::AccountOffer", "Account::Offer"},
               {"Meta::FreeGoods", "Account::FreeGoods"},
               {"Meta::GoodsSet", "Account::GoodsSet"},
               {"Meta::PiggyBank", "Account::PiggyBank"},
               {"Meta::PremiumStatus", "Account::PremiumStatus"},
               {"Meta::ScheduleEntry", "Account::ScheduleEntry"},
               {"Meta::PlayerParticipant", "GetCompetitionLeaderboardRequest::PlayerParticipant"},
               {"Meta::ClanParticipant", "GetCompetitionLeaderboardRequest::ClanParticipant"},
               {"Meta::ExtendedAccountInfo", "GetPlayersEventCurrencyRequest::ExtendedAccountInfo"},
               {"Meta::VipCurrencyResult", "ClaimVipCurrencyRewardRequest::ResponseType"}};

// "Data::HeroId" gives "Meta::Mock::HeroId", "Meta::Account::Hero" gives "Meta::Mock::Account::Hero".
std::string MockName(const Type& type) {
    const std::string space = "Meta::Mock::";
    // Goes before the general rule, which would turn "Meta::AccountOffer" into
    // "Meta::Mock::AccountOffer" and not place it within Account.
    for (const auto& [name, place] : besides)
        if (type.name == name)
            return space + std::string(place);
    const std::size_t end = type.name.find("::");
    return space + (end == std::string_view::npos ? SystemName(type) : std::string(type.name.substr(end + 2)));
}

} // namespace

class DataMocksCollection::Classes {
public:
    // Must not be called while the constructor runs, as the static object would wait for itself.
    // Taking the address of Create, as Add does, is fine: All is called only when an object is
    // made.
    static const Classes& All() {
        static const Classes classes;
        return classes;
    }

    // One for each, since a class makes its objects by a function without arguments.
    template <std::size_t index>
    static void* Create() {
        const MockClass& mock = All()._classes[index];
        return mock.make(mock);
    }

    Protocol protocol;
    std::unordered_map<const Type*, std::vector<const Type*>> ofType;
    std::unordered_map<const Type*, std::vector<const Type*>> ofList; // by the type of its items
    // The keys are views of the names in _classes, so they last as long as those.
    std::unordered_map<std::string_view, const Type*> byName;

private:
    Classes() {
        // Put in before the loop, so that Find names it ahead of the container for Account.
        ofType[&Account::StaticType].push_back(&AccountRuntimeSource::StaticType);
        for (const Type* type : protocol.types) {
            const ValueTypes& value = _values.emplace_back(*type);
            // Points to the type inside _values, not to a copy. The offset is measured in
            // AbstractDataContainer but serves the request and event containers too, so _data must
            // lie at the same place in them.
            const Field one{.name = "_data", .type = &value.one, .offset = offsetof(AbstractDataContainer, _data)};
            const Field list{.name = "_items", .type = &value.list, .offset = offsetof(AbstractArrayContainer, _items)};
            std::vector<const Type*>& mocks = ofType[type];
            if (type->IsA(AbstractRequest::StaticType))
                mocks.push_back(&Add<AbstractRequestContainer>(*type, "Container", one));
            else if (type->IsA(AbstractEvent::StaticType))
                mocks.push_back(&Add<AbstractEventContainer>(*type, "Container", one));
            else if (type != &GZipObject::StaticType) // it only goes out, inside of a request
                mocks.push_back(&Add<AbstractDataContainer>(*type, "Container", one));
            ofList[type] = {&Add<AbstractArrayContainer>(*type, "ArrayContainer", list),
                            &Add<AbstractArrayModifier>(*type, "ArrayModifier")};
        }
    }

    template <class Base>
    const Type& Add(const Type& dataType, const char* ending, Field field = {}) {
        // A table of functions, one for each possible place in _classes. The mock just added is
        // the last one, so the first gets Create<0>, the second Create<1>.
        static constexpr auto creators = []<std::size_t... index>(std::index_sequence<index...>) {
            return std::array<void* (*)(), most>{&Create<index>...};
        }(std::make_index_sequence<most>());
        MockClass& mock = _classes.emplace_back(
            MockClass{.name = MockName(dataType) + ending, .dataType = &dataType, .make = [](const MockClass& self) {
                          // Turned into Reflected before Create hands it on as void*, because
                          // destroy casts it back to exactly that type. Another pointer type here
                          // could give a wrong address there.
                          return static_cast<Engine::Reflected*>(new MockOf<Base>(self.type, *self.dataType));
                      }});
        // Filled only now that the mock stands in its final place. Pointers taken before the move
        // into the deque would lead to the temporary object. A class without a field, such as the
        // modifier, has an empty entry here and a fieldCount of 0.
        mock.fields = {field};
        mock.type = {.name = mock.name,
                     .kind = Kind::Class,
                     .size = sizeof(MockOf<Base>),
                     .base = &Base::StaticType,
                     .fields = mock.fields.data(),
                     .fieldCount = field.type ? 1u : 0u,
                     .create = creators.at(_classes.size() - 1),
                     .destroy = [](void* object) { delete static_cast<Engine::Reflected*>(object); },
                     .info = &typeid(MockOf<Base>),
                     .polymorphic = true};
        byName.emplace(mock.name, &mock.type);
        return mock.type;
    }

    // A data type takes at most three places, so 533 of them fit in any case. Beyond the limit,
    // creators.at throws while Classes is being built.
    static constexpr std::size_t most = 1600;

    // Deques, because adding at their end leaves the earlier elements where they are; fields,
    // types and names point into them.
    std::deque<ValueTypes> _values;
    std::deque<MockClass> _classes;
};

const std::vector<const Type*>& DataMocksCollection::DataTypes() {
    return Classes::All().protocol.types;
}

std::vector<const Type*> DataMocksCollection::Find(const Type& kind, const Type& dataType) {
    const Type* type = &dataType;
    // An optional or owned value is mocked like the value itself. For a list the item type is the
    // key, so an optional list of HeroId is looked up in ofList under HeroId.
    while (type->kind == Kind::Optional || type->kind == Kind::Owned)
        type = type->element;
    const bool isList = type->kind == Kind::List;
    const auto& known = isList ? Classes::All().ofList : Classes::All().ofType;
    std::vector<const Type*> found;
    // An unknown type gives an empty result, not an error. The kind itself is left out even if it
    // is listed, since only classes derived from it are wanted.
    if (const auto mocks = known.find(isList ? type->element : type); mocks != known.end())
        std::ranges::copy_if(mocks->second, std::back_inserter(found),
                             [&](const Type* mock) { return mock != &kind && mock->IsA(kind); });
    return found;
}

// Needs the full name with its ending, such as "Meta::Mock::HeroIdContainer"; an unknown one gives
// null.
const Type* DataMocksCollection::FindClass(std::string_view name) {
    const auto& byName = Classes::All().byName;
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

namespace {

// Ties the prefix that MockName puts before every name to the search, so these classes can be
// found by name although none is declared in code.
const Engine::TypeFamily mockClasses("Meta::Mock::", &DataMocksCollection::FindClass);

} // namespace
} // namespace Meta::Mock
