#pragma once

#include <cstdint>
#include <list>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace Game {

// The account's records of one kind, in the order of their arrival and by their key. A record that is asked for and
// missing begins with its defaults, so whoever asks gets one that stays; it keeps its place while others are added.
// A const list is const as a pointer is: its records can be changed.
template <class Record, auto KeyOf = &Record::id>
class ItemList {
public:
    static auto KeyOfRecord(const Record& record) {
        if constexpr (std::is_member_function_pointer_v<decltype(KeyOf)>)
            return (record.*KeyOf)();
        else
            return record.*KeyOf;
    }
    using Key = decltype(KeyOfRecord(std::declval<const Record&>()));

    ItemList() = default;
    ItemList(ItemList&&) = default;
    ItemList& operator=(ItemList&&) = default;

    Record* Find(const Key& key) const {
        const auto found = _byKey.find(Number(key));
        return found == _byKey.end() ? nullptr : static_cast<Record*>(found->second);
    }
    Record& Get(const Key& key) const {
        if (Record* record = Find(key))
            return *record;
        Record record;
        record.*KeyOf = key;
        return Add(std::move(record));
    }
    // Of several records with one key the last is found.
    Record& Add(Record record) const {
        Record& added = _records.emplace_back(std::move(record));
        _byKey[Number(KeyOfRecord(added))] = &added;
        return added;
    }
    // In place of the records with its key.
    Record& Replace(Record record) const {
        RemoveIf([&](const Record& other) { return KeyOfRecord(other) == KeyOfRecord(record); });
        return Add(std::move(record));
    }
    template <class Condition>
    bool RemoveIf(Condition condition) const {
        if (_records.remove_if(condition) == 0)
            return false;
        _byKey.clear();
        for (Record& record : _records)
            _byKey[Number(KeyOfRecord(record))] = &record;
        return true;
    }

    auto begin() const { return _records.begin(); }
    auto end() const { return _records.end(); }
    bool IsEmpty() const { return _records.empty(); }
    std::size_t Size() const { return _records.size(); }

private:
    static std::int64_t Number(const Key& key) {
        if constexpr (requires { key.Value(); })
            return key.Value();
        else
            return static_cast<std::int64_t>(key);
    }

    mutable std::list<Record> _records;
    // Of one type in all lists, since a table is dear to compile and nearly everything looks at the account.
    mutable std::unordered_map<std::int64_t, void*> _byKey;
};

} // namespace Game
