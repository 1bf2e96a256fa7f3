#pragma once

#include "devtools/meta_mock/Value.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/object/Ref.h"
#include "meta/Message.h"

namespace Meta::Mock {

// A value of the meta protocol, or a change to one, that a developer keeps as an asset. Each type of the protocol has
// classes of its own in content files, such as Meta::Mock::HeroIdContainer: see DataMocksCollection.
class AbstractDataModifier : public Engine::ConfigAsset {
    REFLECTED(AbstractDataModifier)

public:
    // Changes the value where it lies. A source throws std::invalid_argument for a value of another type than its own.
    virtual void Modify(Place data) const = 0;
};

// Brings a value of its own, whatever was there.
class AbstractDataSource : public AbstractDataModifier {
    REFLECTED(AbstractDataSource)
};

// The live account's data, so that an event can carry the player's real account with a few fields changed.
class AccountRuntimeSource : public AbstractDataSource {
    REFLECTED(AccountRuntimeSource)

public:
    void Modify(Place data) const override;
};

// Holds one value and hands out copies.
class AbstractDataContainer : public AbstractDataSource {
    REFLECTED(AbstractDataContainer)

public:
    explicit AbstractDataContainer(const Engine::Type& dataType) : _data(dataType) {}

    virtual Value GetData() const { return _data; }
    const Engine::Type& DataType() const { return _data.Type(); }
    void Modify(Place data) const override;

private:
    friend class DataMocksCollection;

    Value _data;
};

class AbstractArrayContainer : public AbstractDataSource {
    REFLECTED(AbstractArrayContainer)

public:
    explicit AbstractArrayContainer(const Engine::Type& itemType) : _items(itemType) {}

    std::vector<Value> GetData() const { return _items.items; }
    void Modify(Place data) const override;

private:
    friend class DataMocksCollection;

    Values _items;
};

// Its value comes out with chosen fields replaced or changed by other mocks.
class AbstractModifiableContainer : public AbstractDataContainer {
    REFLECTED(AbstractModifiableContainer)

public:
    class Entry {
    public:
        REFLECTED_RECORD(Entry)

        // Nothing without a path or a modifier.
        void Apply(Place data) const;
        // The classes whose mocks can stand here; none when the path leads nowhere.
        std::vector<const Engine::Type*> CollectModifierTypes(const Engine::Type& dataType) const;
        // The fields for which there are such classes.
        static std::vector<Utils::Reflection::ReflectionPath> CollectFieldsPaths(const Engine::Type& dataType);

        const AbstractDataModifier* Modifier() const { return _modifier.Get(); }

    private:
        Utils::Reflection::ReflectionPath _modifiedFieldPath;
        Engine::Ref<AbstractDataModifier> _modifier;
    };

    using AbstractDataContainer::AbstractDataContainer;

    Value GetData() const override;
    const std::vector<Entry>& ModifiedFields() const { return _modifiedFields; }

private:
    std::vector<Entry> _modifiedFields; // each works on what those before it left
};

// Sends its request over the live connection and keeps the outcome.
class AbstractRequestContainer : public AbstractDataContainer {
    REFLECTED(AbstractRequestContainer)

public:
    enum class RequestResultType : std::int8_t {
        WaitingForResponse = -1,
        Success = 0,
        RequestFailure = 1,
        InvalidResponseType = 2
    };

    using AbstractDataContainer::AbstractDataContainer;

    void SendRequest();

    RequestResultType LastRequestResult() const { return _lastRequestResult; }
    const AbstractResponse* LastResponse() const { return _lastAnswered ? &_lastAnswered->GetResponse() : nullptr; }
    bool ShowLastResponse() const {
        return _sentRequest && _lastRequestResult != RequestResultType::WaitingForResponse;
    }

private:
    void HandleRequestResponse(const AbstractResponse& response);
    void HandleRequestFailure();

    bool _sentRequest = false;
    RequestResultType _lastRequestResult = RequestResultType::Success;
    std::unique_ptr<AbstractRequest> _lastAnswered; // holds the response
};

// Gives its event to the live connection as if the server had pushed it.
class AbstractEventContainer : public AbstractModifiableContainer {
    REFLECTED(AbstractEventContainer)

public:
    using AbstractModifiableContainer::AbstractModifiableContainer;

    void InvokeEvent() const;
};

// Edits the list that it is given, entry by entry. Leaves any other value as it is.
class AbstractArrayModifier : public AbstractDataModifier {
    REFLECTED(AbstractArrayModifier)

public:
    enum class ModificationType : std::int32_t { None, Set, Insert, Remove, Add };

    class Entry {
    public:
        REFLECTED_RECORD(Entry)

        // An index outside the list, or no mock where one is needed, leaves the list as it is.
        void Apply(std::vector<Value>& items, const Engine::Type& itemType) const;
        // Others may have one left, which isn't used.
        bool NeedItemMock() const;
        // The classes whose mocks can bring the item.
        std::vector<const Engine::Type*> CollectMockTypes(const Engine::Type& itemType) const;

        const AbstractDataModifier* ItemMock() const { return _itemMock.Get(); }

    private:
        ModificationType _modificationType = ModificationType::None;
        std::int32_t _modifiedIndex = 0; // into the list as the entries before left it; not used by Add
        Engine::Ref<AbstractDataModifier> _itemMock;
    };

    explicit AbstractArrayModifier(const Engine::Type& itemType) : _itemType(&itemType) {}

    void Modify(Place data) const override;
    const Engine::Type& ItemType() const { return *_itemType; }
    const std::vector<Entry>& Entries() const { return _entries; }

private:
    const Engine::Type* _itemType;
    std::vector<Entry> _entries;
};

} // namespace Meta::Mock
