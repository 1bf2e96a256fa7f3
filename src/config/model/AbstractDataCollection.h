#pragma once

#include "config/ids/IdentifiersScheme.h"
#include "config/model/AbstractData.h"
#include "config/model/Caches.h"
#include "core/frame/ShippedOnce.h"
#include "core/frame/Singletons.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace Data {

// All records of one kind, and the only way to find one by its id. A concrete collection lists its own fields, if any,
// and derives from DataCollection<itself>.
class AbstractDataCollection : public Engine::ConfigAsset, public Caches::ICacheOwner {
    REFLECTED(AbstractDataCollection)

public:
    // Ids stay below it; they travel in 16 bits.
    static constexpr int Capacity = 0xFFFF;

    AbstractDataCollection();
    ~AbstractDataCollection() override;

    // The collection of exactly this class.
    static AbstractDataCollection* GetInstanceByStorageType(const Engine::Type& type);

    // What stands where a record is missing.
    virtual AbstractData* DefaultItem() const { return nullptr; }

    // None for 0, and for an id without a record. Of several records with one id the first counts.
    AbstractData* GetItem(int id) const { return Find(id).record; }

    // None also for a record that is no T.
    template <class T>
    T* GetItem(int id) const {
        const Entry entry = Find(id);
        return entry.record && (entry.type == &T::StaticType || entry.type->IsA(T::StaticType))
                   ? static_cast<T*>(entry.record)
                   : nullptr;
    }
    template <class T>
    T* GetItemOrDefault(int id) const {
        T* item = GetItem<T>(id);
        return item ? item : As<T>(DefaultItem());
    }

    // The records of class T in their stored order. The list stays as it is until the collection changes.
    template <class T>
    const std::vector<T*>& GetItems() const {
        return reinterpret_cast<const std::vector<T*>&>(ItemsOf(T::StaticType));
    }

    bool CanUseCache() const override;
    void AddCacheToReset(Caches::ICache& cache) const override;
    void ResetCache() const;

    void ClearCollection();

    void OnEnable() override { ResetCache(); }

    // Authoring check: no missing records, none twice, no id twice. The message says what is wrong.
    static bool ValidateElements(const std::vector<AbstractData*>& list, std::string& message);

    // For tools: no record, then the records by name, those of one class (by its simple name) or all.
    DropdownValues GetDropdownValues(bool addDataName, std::string_view dataTypeName = {}) const;

    // The record's asset name for logs: "NONE" for 0, empty when there is no such record.
    std::string GetElementNameByValue(int value, bool addId) const;

    bool convertMode = false;
    bool _increaseIdsConsecutively = false;
    std::vector<AbstractData*> elements;

private:
    class CacheByType;
    struct Entry {
        AbstractData* record = nullptr;
        const Engine::Type* type = nullptr;
    };

    Entry Find(int id) const {
        if (static_cast<std::size_t>(id) < _byId.size()) [[likely]]
            return _byId[id];
        return FindSlowly(id);
    }
    Entry FindSlowly(int id) const;

    template <class T>
    static T* As(AbstractData* record) {
        return record && record->GetType().IsA(T::StaticType) ? static_cast<T*>(record) : nullptr;
    }

    const std::vector<AbstractData*>& ItemsOf(const Engine::Type& type) const;

    mutable std::vector<Entry> _byId; // up to the highest id below the capacity
    std::unique_ptr<CacheByType> _cacheByType;
    mutable std::vector<Caches::ICache*> _toReset;
};

template <class T>
class DataCollection : public AbstractDataCollection, public Utils::ShippedOnce<T> {
public:
    static Engine::ConfigAsset* FindShipped() { return GetInstanceByStorageType(T::StaticType); }
};

// Names every collection of the game. Where no scene has one, all collections below "DataCollections" count.
class DataCollectionsStorage : public Utils::SingletonCrossScene<DataCollectionsStorage> {
    REFLECTED(DataCollectionsStorage)

public:
    using Collections = std::unordered_map<const Engine::Type*, AbstractDataCollection*>;

    static const Collections& GetCollections();

private:
    static void FillCollectionsDictionary(const std::vector<AbstractDataCollection*>& list, Collections& map);

    std::vector<AbstractDataCollection*> _dataCollections;
};

} // namespace Data
