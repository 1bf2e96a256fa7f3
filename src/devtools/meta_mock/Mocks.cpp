/*
 * Turns assets kept by developers into values of the meta protocol and writes them into a Place,
 * the typed address that mocks pass around. Modify is the common way in: sources replace the whole
 * value, while array modifiers edit the list they find. GetData of a value container returns a
 * copy, and requests, events and field changes all work on such copies, so the asset keeps what it
 * holds. Requests and events look up the live connection at the moment of use and log an error
 * without one. The content checks hold entries to the mock classes that the Collect methods offer.
 */
#include "devtools/meta_mock/Mocks.h"

#include "config/model/ContentCheck.h"
#include "devtools/meta_mock/DataMocksCollection.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/reflect/Copy.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/mock/GettersStorage.h"
#include "meta/mock/IAccount.h"
#include "meta/mock/IMetaConnection.h"

#include <algorithm>
#include <stdexcept>

namespace Meta::Mock {

using Engine::Kind, Engine::Type;
using Utils::Reflection::ReflectionPath, Utils::Reflection::ReflectionUtils;

REFLECT(AbstractDataModifier, Engine::ConfigAsset)
REFLECT(AbstractDataSource, AbstractDataModifier)
REFLECT(AccountRuntimeSource, AbstractDataSource)
REFLECT(AbstractDataContainer, AbstractDataSource)
REFLECT(AbstractArrayContainer, AbstractDataSource)
REFLECT(AbstractModifiableContainer::Entry, Engine::NoBase, FIELD(_modifiedFieldPath), FIELD(_modifier))
REFLECT(AbstractModifiableContainer, AbstractDataContainer, FIELD(_modifiedFields))
REFLECT(AbstractRequestContainer, AbstractDataContainer)
REFLECT(AbstractEventContainer, AbstractModifiableContainer)
REFLECT(AbstractArrayModifier::Entry, Engine::NoBase, FIELD(_modificationType), FIELD(_modifiedIndex), FIELD(_itemMock))
REFLECT(AbstractArrayModifier, AbstractDataModifier, FIELD(_entries))

namespace {

// A field that may be absent is there once a mock writes it.
Place Present(Place data) {
    // Wrappers can be nested, so this goes on until a plain type is reached. An empty wrapper is
    // resized to one element, which gives the caller an address to write to.
    while (data.type->kind == Kind::Optional || data.type->kind == Kind::Owned) {
        void* held = data.type->holder->get(data.value);
        data = {data.type->element, held ? held : data.type->holder->resize(data.value, 1)};
    }
    return data;
}

// Types are compared by address once the wrappers are off, so a derived class is refused as well.
// Callers may cast the returned value to the given type.
Place Expect(Place data, const Type& type) {
    data = Present(data);
    if (data.type != &type)
        throw std::invalid_argument(Engine::Format("A {0} can't hold a {1}", data.type->name, type.name));
    return data;
}

bool IsListOf(Place data, const Type& itemType) {
    return data.type->kind == Kind::List && data.type->element == &itemType;
}

Place ExpectListOf(Place data, const Type& itemType) {
    data = Present(data);
    if (!IsListOf(data, itemType))
        throw std::invalid_argument(Engine::Format("A {0} is no list of {1}", data.type->name, itemType.name));
    return data;
}

// Replaces the whole list. The list is resized once, and the raw pointer then moves on by the
// item's size. A Value without data copies nothing but still takes its slot, so the items after it
// keep their indices.
void StoreItems(const std::vector<Value>& items, Place list) {
    const Type& itemType = *list.type->element;
    auto* item = static_cast<std::byte*>(list.type->holder->resize(list.value, items.size()));
    for (const Value& value : items) {
        if (value.Get())
            Engine::CopyValue(itemType, value.Get(), item);
        item += itemType.size;
    }
}

// Each Value starts at its type's defaults, which gives CopyValue an object to write into. The
// results are deep copies and stay valid when the list is resized later.
std::vector<Value> ReadItems(Place list) {
    const Type& itemType = *list.type->element;
    std::vector<Value> items(list.type->holder->count(list.value), Value(itemType));
    const auto* item = static_cast<const std::byte*>(list.type->holder->get(list.value));
    for (Value& value : items) {
        Engine::CopyValue(itemType, item, value.Get());
        item += itemType.size;
    }
    return items;
}

// Looks for the mock's exact class; one derived from a listed class doesn't count.
bool IsMade(const std::vector<const Type*>& classes, const AbstractDataModifier& mock) {
    return std::ranges::find(classes, &mock.GetType()) != classes.end();
}

// The message is set before the outcome is known. An entry with an empty path fails too, because
// CollectModifierTypes then returns no classes.
const Data::ContentCheck fieldsCheck(+[](const AbstractModifiableContainer& container, std::string& message) {
    message = "a changed field needs a path, and a mock that brings its type";
    return std::ranges::all_of(container.ModifiedFields(), [&](const auto& entry) {
        return entry.Modifier() && IsMade(entry.CollectModifierTypes(container.DataType()), *entry.Modifier());
    });
});

// An entry without a mock passes, and so does a mock left over on a Remove or None entry, since
// neither is used by Apply.
const Data::ContentCheck itemsCheck(+[](const AbstractArrayModifier& modifier, std::string& message) {
    message = "a mock doesn't bring the item's type";
    return std::ranges::all_of(modifier.Entries(), [&](const auto& entry) {
        return !entry.ItemMock() || !entry.NeedItemMock() ||
               IsMade(entry.CollectMockTypes(modifier.ItemType()), *entry.ItemMock());
    });
});

} // namespace

// Without a live account the target becomes a default Account, so nothing of its earlier value
// remains.
void AccountRuntimeSource::Modify(Place data) const {
    const IAccount* live = GettersStorage::GetInstance<IAccount>();
    *static_cast<Account*>(Expect(data, Account::StaticType).value) = live ? live->GetData() : Account();
}

void AbstractDataContainer::Modify(Place data) const {
    // GetData is virtual: for a modifiable container this copy already has its field changes
    // applied. It is kept in a local because CopyValue reads from its memory.
    const Value own = GetData();
    Engine::CopyValue(own.Type(), own.Get(), Expect(data, own.Type()).value);
}

void AbstractArrayContainer::Modify(Place data) const {
    StoreItems(_items.items, ExpectListOf(data, *_items.type));
}

Value AbstractModifiableContainer::GetData() const {
    // The qualified call fetches a copy of the stored value without coming back to this override.
    // The entries then change that copy in order, so repeated calls don't pile changes up on the
    // asset.
    Value data = AbstractDataContainer::GetData();
    for (const Entry& entry : _modifiedFields)
        entry.Apply(data.At());
    return data;
}

void AbstractModifiableContainer::Entry::Apply(Place data) const {
    if (ReflectionPath::IsNullOrEmpty(&_modifiedFieldPath) || !_modifier)
        return;
    // The path is walked one name at a time so that Present can fill in an absent parent before
    // the next step. For a path of two names, the root and the first field are opened here, while
    // the second field reaches Modify with its wrapper still on.
    for (const std::string& name : _modifiedFieldPath)
        data = ReflectionUtils::GetFieldValue(Present(data), ReflectionPath({name}));
    _modifier->Modify(data);
}

std::vector<const Type*> AbstractModifiableContainer::Entry::CollectModifierTypes(const Type& dataType) const {
    if (ReflectionPath::IsNullOrEmpty(&_modifiedFieldPath))
        return {};
    const Engine::Field* field = ReflectionUtils::GetField(dataType, _modifiedFieldPath);
    return field ? DataMocksCollection::GetAvailableMockTypes<AbstractDataModifier>(*field->type)
                 : std::vector<const Type*>();
}

std::vector<ReflectionPath> AbstractModifiableContainer::Entry::CollectFieldsPaths(const Type& dataType) {
    std::vector<ReflectionPath> paths = ReflectionUtils::CollectFieldsPaths(dataType);
    // Keeps just the fields that some mock class can fill or change. The dereference relies on the
    // paths having been collected from this same dataType.
    std::erase_if(paths, [&](const ReflectionPath& path) {
        return !DataMocksCollection::HasMockTypes<AbstractDataModifier>(
            *ReflectionUtils::GetField(dataType, path)->type);
    });
    return paths;
}

// The outcome is reset first, so with no connection _sentRequest stays false and ShowLastResponse
// reports nothing. While an answer is awaited, LastResponse still returns the previous one. Both
// callbacks hold a bare this, so the container has to outlive them.
void AbstractRequestContainer::SendRequest() {
    _sentRequest = false;
    _lastRequestResult = RequestResultType::WaitingForResponse;
    IMetaConnection* connection = GettersStorage::GetInstance<IMetaConnection>();
    if (!connection) {
        Engine::Log::Error(
            "Can't send request: server connection hasn't been initialized! Are you not in a play mode?");
        return;
    }
    connection->Send(
        static_cast<const AbstractRequest*>(GetData().Get())->Copy(),
        [this](const AbstractResponse& response) { HandleRequestResponse(response); },
        [this] { HandleRequestFailure(); });
    _sentRequest = true;
}

void AbstractRequestContainer::HandleRequestResponse(const AbstractResponse& response) {
    // The one that was sent takes its response away with it.
    _lastAnswered = static_cast<const AbstractRequest*>(GetData().Get())->Copy();
    // The response lives inside a fresh copy of the request, whose own response object also tells
    // which type is expected. Only the exact type is accepted, so CopyFields works on two objects
    // of the same layout. Otherwise the copy is dropped and LastResponse returns null.
    AbstractResponse& kept = _lastAnswered->GetResponse();
    if (&response.GetType() == &kept.GetType()) {
        Engine::CopyFields(kept.GetType(), &response, &kept);
        _lastRequestResult = RequestResultType::Success;
    } else {
        _lastAnswered.reset();
        _lastRequestResult = RequestResultType::InvalidResponseType;
    }
}

void AbstractRequestContainer::HandleRequestFailure() {
    _lastRequestResult = RequestResultType::RequestFailure;
    _lastAnswered.reset();
}

// GetData applies the changed fields first, and Copy then gives the connection an event apart from
// that temporary value. The cast from void* needs the container's type to be an event class.
void AbstractEventContainer::InvokeEvent() const {
    if (IMetaConnection* connection = GettersStorage::GetInstance<IMetaConnection>())
        connection->InvokeEvent(static_cast<const AbstractEvent*>(GetData().Get())->Copy());
    else
        Engine::Log::Error(
            "Can't invoke event: server connection hasn't been initialized! Are you not in a play mode?");
}

// Unlike a source, this returns quietly when the value is no list of its item type. An absent
// optional list is created first, so Add can put an item into it.
void AbstractArrayModifier::Modify(Place data) const {
    const Place list = Present(data);
    if (!IsListOf(list, *_itemType))
        return;
    // Entries work on copies and the list is written back once at the end. If a mock throws
    // halfway, the list in place is still as it was.
    std::vector<Value> items = ReadItems(list);
    for (const Entry& entry : _entries)
        entry.Apply(items, *_itemType);
    StoreItems(items, list);
}

void AbstractArrayModifier::Entry::Apply(std::vector<Value>& items, const Type& itemType) const {
    // The count is taken anew for each entry, since earlier ones may have changed the length.
    const auto count = static_cast<std::int32_t>(items.size());
    const bool isInside = _modifiedIndex >= 0 && _modifiedIndex < count;
    // Starts from a default item and lets the mock write it. It dereferences _itemMock, so the
    // cases below test that before calling it.
    const auto fresh = [&] {
        Value item(itemType);
        _itemMock->Modify(item.At());
        return item;
    };
    switch (_modificationType) {
    case ModificationType::Set:
        if (isInside && _itemMock)
            _itemMock->Modify(items[_modifiedIndex].At());
        break;
    case ModificationType::Insert:
        // Insert also accepts the index just past the end. With three items, Insert at 3 appends,
        // whereas Set or Remove at 3 does nothing.
        if ((isInside || _modifiedIndex == count) && _itemMock)
            items.insert(items.begin() + _modifiedIndex, fresh());
        break;
    case ModificationType::Remove:
        if (isInside)
            items.erase(items.begin() + _modifiedIndex);
        break;
    case ModificationType::Add:
        if (_itemMock)
            items.push_back(fresh());
        break;
    case ModificationType::None:
        break;
    }
}

bool AbstractArrayModifier::Entry::NeedItemMock() const {
    using enum ModificationType;
    return _modificationType == Set || _modificationType == Insert || _modificationType == Add;
}

// Set changes an item that is already there, so a mock that edits only part of it will do. Insert
// and Add begin with a default item and therefore ask for a source, which brings a whole value.
std::vector<const Type*> AbstractArrayModifier::Entry::CollectMockTypes(const Type& itemType) const {
    switch (_modificationType) {
    case ModificationType::Set:
        return DataMocksCollection::GetAvailableMockTypes<AbstractDataModifier>(itemType);
    case ModificationType::Insert:
    case ModificationType::Add:
        return DataMocksCollection::GetAvailableMockTypes<AbstractDataSource>(itemType);
    default:
        return {};
    }
}

} // namespace Meta::Mock
