#pragma once

#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Engine {
struct Type;
}

// Answers computed from a configuration object's data on first use and dropped all at once when the data change.
namespace Data::Caches {

class ICache {
public:
    virtual ~ICache() = default;
    virtual void Reset() = 0;
};

class ICacheOwner {
public:
    virtual ~ICacheOwner() = default;
    // False while an authoring tool changes the data: then every question is answered afresh.
    virtual bool CanUseCache() const = 0;
    // Registers a cache that began to keep something.
    virtual void AddCacheToReset(ICache& cache) const = 0;
};

// Builds its whole map in one pass.
template <class Owner, class Key, class Result>
class AbstractImmutableDictionaryCache : public ICache {
public:
    using Map = std::unordered_map<Key, Result>;

    Result GetResult(const Owner& owner, const Key& key) {
        if (!owner.CanUseCache()) {
            Result fallback{};
            const Map map = FindAllResults(owner, fallback);
            const auto found = map.find(key);
            return found == map.end() ? fallback : found->second;
        }
        if (!_isCached) [[unlikely]] {
            _cached = FindAllResults(owner, _defaultResult);
            _isCached = true;
            owner.AddCacheToReset(*this);
        }
        const auto found = _cached.find(key);
        return found == _cached.end() ? _defaultResult : found->second;
    }

    void Reset() override {
        _isCached = false;
        _cached.clear();
    }

protected:
    virtual Map FindAllResults(const Owner& owner, Result& defaultResult) const = 0;

private:
    Map _cached;
    Result _defaultResult{};
    bool _isCached = false;
};

// Computes only the keys that are asked for.
template <class Owner, class Key, class Result>
class AbstractDynamicDictionaryCache : public ICache {
public:
    Result GetResult(const Owner& owner, const Key& key) {
        if (!owner.CanUseCache())
            return FindResult(owner, key);
        if (const auto found = _cached.find(key); found != _cached.end())
            return found->second;
        Result result = FindResult(owner, key);
        if (_cached.empty())
            owner.AddCacheToReset(*this);
        return _cached.emplace(key, std::move(result)).first->second;
    }

    void Reset() override { _cached.clear(); }

protected:
    virtual Result FindResult(const Owner& owner, const Key& key) const = 0;

private:
    std::unordered_map<Key, Result> _cached;
};

// The same with a class as the key.
template <class Owner, class Result>
using AbstractTypedDictionaryCache = AbstractDynamicDictionaryCache<Owner, const Engine::Type*, Result>;

// Keeps one answer.
template <class Owner, class Result>
class AbstractVariableCache : public ICache {
public:
    Result GetResult(const Owner& owner) {
        if (!owner.CanUseCache())
            return FindResult(owner);
        if (!_cached) {
            _cached = FindResult(owner);
            owner.AddCacheToReset(*this);
        }
        return *_cached;
    }

    void Reset() override { _cached.reset(); }

protected:
    virtual Result FindResult(const Owner& owner) const = 0;

private:
    std::optional<Result> _cached;
};

// The usual cache of a collection is a function that gives a record's key, and a rule what to keep for each key:
//     FirstByKey<HeroesDataCollection, HeroData, Data::HeroSkinId> _bySkin{[](const HeroData& hero, auto add) { ... }};
// The function calls add(key) for every key under which the record is to be found.
template <class Owner, class Record, class Key>
class FirstByKey : public AbstractImmutableDictionaryCache<Owner, Key, Record*> {
public:
    struct Adder {
        typename AbstractImmutableDictionaryCache<Owner, Key, Record*>::Map& map;
        Record* record;
        void operator()(const Key& key) const { map.emplace(key, record); }
    };
    using KeyFunction = void (*)(const Record&, const Adder&);

    explicit FirstByKey(KeyFunction keys) : _keys(keys) {}

protected:
    typename AbstractImmutableDictionaryCache<Owner, Key, Record*>::Map FindAllResults(const Owner& owner,
                                                                                       Record*&) const override {
        typename AbstractImmutableDictionaryCache<Owner, Key, Record*>::Map map;
        for (Record* record : owner.template GetItems<Record>())
            _keys(*record, {map, record});
        return map;
    }

private:
    KeyFunction _keys;
};

template <class Owner, class Record, class Key>
class AllByKey : public ICache {
public:
    using Map = std::unordered_map<Key, std::vector<Record*>>;
    struct Adder {
        Map& map;
        Record* record;
        void operator()(const Key& key) const { map[key].push_back(record); }
    };
    using KeyFunction = void (*)(const Record&, const Adder&);

    explicit AllByKey(KeyFunction keys) : _keys(keys) {}

    // Empty for a key without records. The list stays as it is until the owner's data change.
    const std::vector<Record*>& GetResult(const Owner& owner, const Key& key) {
        if (!_isCached || !owner.CanUseCache()) {
            _cached.clear();
            for (Record* record : owner.template GetItems<Record>())
                _keys(*record, {_cached, record});
            if (!_isCached)
                owner.AddCacheToReset(*this);
            _isCached = true;
        }
        static const std::vector<Record*> none;
        const auto found = _cached.find(key);
        return found == _cached.end() ? none : found->second;
    }

    void Reset() override {
        _isCached = false;
        _cached.clear();
    }

private:
    KeyFunction _keys;
    Map _cached;
    bool _isCached = false;
};

} // namespace Data::Caches
