/*
 * Finds configuration records by id or class, and the collections themselves by their class. A
 * registry maps each collection class to its instance and is filled one asset at a time or all at
 * once. Within a collection, lookups use an index by id and lists by class, both built on first
 * use during play and dropped by ResetCache. Code that changes the elements during play has to
 * call ResetCache afterwards, or lookups keep answering from the old state. The checks at the end
 * test records and collections as authored content.
 */
#include "config/model/AbstractDataCollection.h"

#include "config/model/ContentCheck.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"

#include <algorithm>
#include <limits>
#include <tuple>

namespace Data {

REFLECT(AbstractData, Engine::ConfigAsset, FIELD(id), FIELD(isAuxiliary))
// The records travel in a form of their own, which the patch codec knows.
REFLECT(AbstractDataCollection, Engine::ConfigAsset, FIELD(convertMode), FIELD(_increaseIdsConsecutively),
        FIELD(elements, Engine::NoPatch))
REFLECT(DataCollectionsStorage, Engine::Component, FIELD(_dataCollections))

const Engine::Type* AbstractData::GetStorageType() const {
    // The outer loop runs over the classes, so a row for the record's own class wins over one for
    // a base.
    for (const Engine::Type* type = &GetType(); type; type = type->base)
        for (const Scheme::DataIdentifierScheme& row : IdentifiersScheme::DataIdentifiers())
            if (row.DataTypeName() == type->SimpleName())
                return Engine::Type::Find(Engine::Format("Game::{0}", row.DataCollectionName()));
    return nullptr;
}

AbstractDataCollection* AbstractData::GetStorage() const {
    const Engine::Type* type = GetStorageType();
    return type ? AbstractDataCollection::GetInstanceByStorageType(*type) : nullptr;
}

bool AbstractData::IsNotInCollection() const {
    const AbstractDataCollection* storage = GetStorage();
    // Compares the pointer and not the id: a copy with the same id as a stored record still counts
    // as not in the collection.
    return !storage || std::ranges::find(storage->elements, this) == storage->elements.end();
}

std::string AbstractData::EditorName() const {
    return Engine::Format("{0} ({1}) |> {2}", id, GetType().SimpleName(), name);
}

class AbstractDataCollection::CacheByType : public Caches::ICache {
public:
    const std::vector<AbstractData*>& GetResult(const AbstractDataCollection& owner, const Engine::Type& type) {
        // Outside play the elements may change without notice, so each call builds its list anew.
        // A reference from an earlier call is then no longer valid.
        if (!owner.CanUseCache())
            _cached.clear();
        const auto found = _cached.find(&type);
        if (found != _cached.end())
            return found->second;
        // Registers when the map is empty, since ResetCache forgets its caches as it resets them.
        // Without this the lists filled after a reset would survive the next one.
        if (_cached.empty())
            owner.AddCacheToReset(*this);
        std::vector<AbstractData*>& records = _cached[&type];
        // Missing records and those with id 0 are left out, while records of derived classes are
        // taken in.
        for (AbstractData* record : owner.elements)
            if (record && record->id != AbstractData::NONE_VALUE && record->GetType().IsA(type))
                records.push_back(record);
        return records;
    }

    void Reset() override { _cached.clear(); }

private:
    std::unordered_map<const Engine::Type*, std::vector<AbstractData*>> _cached;
};

AbstractDataCollection::AbstractDataCollection() : _cacheByType(std::make_unique<CacheByType>()) {}

AbstractDataCollection::~AbstractDataCollection() = default;

namespace {

struct Registry {
    DataCollectionsStorage::Collections map;
    bool isFilled = false;
};
constinit const Engine::WorldLocal<Registry> registry;

} // namespace

AbstractDataCollection* AbstractDataCollection::GetInstanceByStorageType(const Engine::Type& type) {
    auto& [map, isFilled] = *registry;
    if (const auto found = map.find(&type); found != map.end())
        return found->second;
    // The file has its class's name as a rule, and a match needs few of them.
    if (!isFilled && !DataCollectionsStorage::Instance())
        if (auto* collection =
                Engine::Resources::Load<AbstractDataCollection>("DataCollections/" + std::string(type.SimpleName()));
            collection && &collection->GetType() == &type)
            return map[&type] = collection;
    const auto& all = DataCollectionsStorage::GetCollections();
    const auto found = all.find(&type);
    return found == all.end() ? nullptr : found->second;
}

AbstractDataCollection::Entry AbstractDataCollection::FindSlowly(int id) const {
    if (_byId.empty() && CanUseCache()) {
        // Slot 0 stays empty and answers for id 0. It also makes the index non-empty when there
        // are no records, which marks it as built and keeps the Find below from coming back here
        // to build it again.
        _byId.resize(1);
        for (AbstractData* record : elements) {
            if (!record || record->id <= AbstractData::NONE_VALUE || record->id >= Capacity)
                continue;
            const auto place = static_cast<std::size_t>(record->id);
            if (place >= _byId.size())
                _byId.resize(place + 1);
            // The first record with an id keeps the slot, which matches what the scan below would
            // find.
            if (!_byId[place].record)
                _byId[place] = {record, &record->GetType()};
        }
        return Find(id);
    }
    // With an index in place, an id below the capacity that reached this method has no slot and so
    // no record; negative ids end here as well. If the highest indexed id is 120, then 500 returns
    // at once, but 70000 is searched for in the elements.
    if (!_byId.empty() && id < Capacity)
        return {};
    // Ids beyond the capacity are rare, and a tool that edits the records wants no index.
    const auto found = std::ranges::find_if(elements, [id](const AbstractData* record) {
        return record && record->id == id && id != AbstractData::NONE_VALUE;
    });
    return found == elements.end() ? Entry() : Entry{*found, &(*found)->GetType()};
}

const std::vector<AbstractData*>& AbstractDataCollection::ItemsOf(const Engine::Type& type) const {
    return _cacheByType->GetResult(*this, type);
}

bool AbstractDataCollection::CanUseCache() const {
    return Engine::World::Current().IsPlaying();
}

void AbstractDataCollection::AddCacheToReset(Caches::ICache& cache) const {
    _toReset.push_back(&cache);
}

void AbstractDataCollection::ResetCache() const {
    _byId.clear();
    // The list is emptied before the first Reset runs, so a cache that registers again meanwhile
    // does not disturb the loop.
    for (Caches::ICache* cache : std::exchange(_toReset, {}))
        cache->Reset();
}

void AbstractDataCollection::ClearCollection() {
    elements.clear();
    // The index holds plain pointers to the records, so it has to go together with the elements.
    ResetCache();
}

bool AbstractDataCollection::ValidateElements(const std::vector<AbstractData*>& list, std::string& message) {
    for (const AbstractData* record : list) {
        if (!record) {
            message = "Collection contains NULL elements";
            return false;
        }
        // Comes before the id check because a record listed twice also shares its id with itself
        // and would get the less exact message.
        if (std::ranges::count(list, record) > 1) {
            message = Engine::Format("{0} was added to collection several times", record->id);
            return false;
        }
        if (std::ranges::count_if(list, [&](const auto* other) { return other && other->id == record->id; }) > 1) {
            message = "Collection contains items with same IDs";
            return false;
        }
    }
    return true;
}

DropdownValues AbstractDataCollection::GetDropdownValues(bool addDataName, std::string_view dataTypeName) const {
    const auto isWanted = [&](const AbstractData* record) {
        const Engine::Type* type = record ? &record->GetType() : nullptr;
        // An empty class name ends the climb at once and accepts every record that is not null.
        // Otherwise a record is wanted if its class or one of its bases has the name.
        while (type && !dataTypeName.empty() && type->SimpleName() != dataTypeName)
            type = type->base;
        return type != nullptr;
    };
    std::vector<const AbstractData*> records;
    std::ranges::copy_if(elements, std::back_inserter(records), isWanted);
    // The id settles the order of records with equal names, so the list comes out the same each
    // time.
    std::ranges::sort(records, {}, [](const AbstractData* record) { return std::tie(record->name, record->id); });
    DropdownValues values{{"NONE", AbstractData::NONE_VALUE}};
    for (const AbstractData* record : records)
        values.emplace_back(Engine::Format("{0}{1} |> {2}",
                                           addDataName ? Engine::Format("({0}) ", record->GetType().SimpleName()) : "",
                                           record->name, record->id),
                            record->id);
    return values;
}

std::string AbstractDataCollection::GetElementNameByValue(int value, bool addId) const {
    if (value == AbstractData::NONE_VALUE)
        return "NONE";
    // Scans the elements instead of using the index, so it also finds ids beyond the capacity and
    // works outside play. The first match counts.
    for (const AbstractData* record : elements)
        if (record && record->id == value)
            return addId ? Engine::Format("{0} |> {1}", record->name, value) : record->name;
    return {};
}

void DataCollectionsStorage::FillCollectionsDictionary(const std::vector<AbstractDataCollection*>& list,
                                                       Collections& map) {
    for (AbstractDataCollection* collection : list) {
        if (!collection)
            continue;
        AbstractDataCollection*& entry = map[&collection->GetType()];
        // Listing one instance twice is harmless. With two instances of one class the error is
        // logged and the later one replaces the earlier.
        if (entry && entry != collection)
            Engine::Log::Error("Duplicate Collection instance: {0}!", collection->GetType().FullName());
        entry = collection;
    }
}

const DataCollectionsStorage::Collections& DataCollectionsStorage::GetCollections() {
    Registry& found = *registry;
    if (!found.isFilled) [[unlikely]] {
        // Set before loading, so a lookup made during the load gets the map as it stands instead
        // of starting a second load. An empty result is kept as well and not tried again.
        found.isFilled = true;
        const DataCollectionsStorage* storage = Instance();
        FillCollectionsDictionary(storage ? storage->_dataCollections
                                          : Engine::Resources::LoadAll<AbstractDataCollection>("DataCollections"),
                                  found.map);
    }
    return found.map;
}

namespace {

const ContentCheck widthCheck(+[](const AbstractData& record, std::string& message) {
    int most = std::numeric_limits<int>::max();
    // Rows for base classes count too, since an id of the base kind can name this record. With a
    // one-byte id, record 255 passes and 256 fails; a four-byte row sets no limit.
    for (const Engine::Type* type = &record.GetType(); type; type = type->base)
        for (const Scheme::DataIdentifierScheme& row : IdentifiersScheme::DataIdentifiers())
            if (row.DataTypeName() == type->SimpleName() && row.SerializedType() != Scheme::SerializedType::UInt32)
                most = row.SerializedType() == Scheme::SerializedType::Byte ? 255 : 65'535;
    message = Engine::Format("its id is too large: messages have room for {0}", most);
    return record.id <= most;
});

const ContentCheck elementsCheck(+[](const AbstractDataCollection& collection, std::string& message) {
    return AbstractDataCollection::ValidateElements(collection.elements, message);
});

} // namespace

} // namespace Data
