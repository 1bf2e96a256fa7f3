#pragma once

#include <functional>
#include <ranges>
#include <type_traits>
#include <unordered_map>
#include <unordered_set>
#include <vector>

// Questions to sequences that the standard library doesn't answer.
// Nothing in the game needs it yet.
class LinqUtils {
    template <class Source, class Selector>
    using KeyOf = std::remove_cvref_t<std::invoke_result_t<Selector&, std::ranges::range_reference_t<const Source>>>;

public:
    // The elements that belong to a key.
    template <class TKey, class TSource>
    class Grouping {
    public:
        Grouping(TKey key, std::vector<TSource> source) : _key(std::move(key)), _source(std::move(source)) {}

        const TKey& Key() const { return _key; }
        auto begin() const { return _source.begin(); }
        auto end() const { return _source.end(); }
        std::size_t size() const { return _source.size(); }

    private:
        TKey _key;
        std::vector<TSource> _source;
    };

    // In source order; the first element with a key counts.
    template <class Source, class Selector>
    static auto DistinctBy(const Source& source, Selector keySelector) {
        std::vector<std::ranges::range_value_t<Source>> distinct;
        std::unordered_set<KeyOf<Source, Selector>> seen;
        for (const auto& element : source)
            if (seen.insert(std::invoke(keySelector, element)).second)
                distinct.push_back(element);
        return distinct;
    }

    // The first element with a key counts; the value selector is called for no other.
    template <class Source, class Selector, class ValueSelector = std::identity>
    static auto DistinctByKeyToDictionary(const Source& source, Selector keySelector,
                                          ValueSelector valueSelector = {}) {
        using Value =
            std::remove_cvref_t<std::invoke_result_t<ValueSelector&, std::ranges::range_reference_t<const Source>>>;
        std::unordered_map<KeyOf<Source, Selector>, Value> map;
        for (const auto& element : source)
            if (auto&& key = std::invoke(keySelector, element); !map.contains(key))
                map.emplace(key, std::invoke(valueSelector, element));
        return map;
    }

    // A group for each of the keys, in their order, with the elements in source order.
    template <class Keys, class Source, class Selector>
    static auto GroupJoin(const Keys& keys, const Source& source, Selector keySelector) {
        using Key = std::ranges::range_value_t<Keys>;
        using Element = std::ranges::range_value_t<Source>;
        std::unordered_map<Key, std::vector<Element>> elements;
        for (const auto& element : source)
            elements[std::invoke(keySelector, element)].push_back(element);
        std::vector<Grouping<Key, Element>> groups;
        for (const Key& key : keys) {
            const auto found = elements.find(key);
            groups.emplace_back(key, found == elements.end() ? std::vector<Element>() : found->second);
        }
        return groups;
    }

    // A copy that later changes to the source don't reach.
    template <class Source>
    static auto ToReadOnlyList(const Source& source) {
        return std::vector<std::ranges::range_value_t<Source>>(std::ranges::begin(source), std::ranges::end(source));
    }
};

namespace Utils {
using ::LinqUtils;
}
