#pragma once

#include "core/util/FixedSizeList.h"
#include "engine/base/Random.h"

#include <functional>
#include <optional>
#include <ranges>
#include <stdexcept>
#include <utility>

namespace Utils {

// Draws for the game's rules, which are the same for the same seed. What is only seen or heard must not disturb them:
// it names Engine::Random::Looks() as the last argument.
class RandomUtils {
    using Random = Engine::Random;

    template <class T>
    static constexpr bool isFixedSizeList = false;
    template <class T>
    static constexpr bool isFixedSizeList<FixedSizeList<T>> = true;

public:
    // From 0 up to, but not including, max; 0 when max is 0.
    static int Next(int max, Random& random = Random::Rules()) { return Next(0, max, random); }
    // From min up to, but not including, max; min when both are equal.
    static int Next(int min, int max, Random& random = Random::Rules()) {
        if (min > max)
            throw std::out_of_range("A random number is wanted from an empty range");
        return random.Range(min, max);
    }
    // Both ends included.
    static float Next(float max, Random& random = Random::Rules()) { return random.Value() * max; }
    static float Next(float min, float max, Random& random = Random::Rules()) { return random.Range(min, max); }

    static bool NextBool(Random& random = Random::Rules()) { return Next(2, random) == 0; }

    // Throws when there is nothing to pick from.
    template <std::ranges::input_range Sequence>
        requires(!isFixedSizeList<std::remove_cvref_t<Sequence>>)
    static std::ranges::range_value_t<Sequence> PickRandom(Sequence&& sequence, Random& random = Random::Rules()) {
        if constexpr (std::ranges::random_access_range<Sequence> && std::ranges::sized_range<Sequence>) {
            if (!std::ranges::empty(sequence))
                return sequence[static_cast<std::size_t>(Next(static_cast<int>(std::ranges::size(sequence)), random))];
        } else {
            // One pass over a sequence of unknown length: each new element replaces the choice as often as is fair.
            std::optional<std::ranges::range_value_t<Sequence>> chosen;
            int count = 0;
            for (auto&& element : sequence)
                if (Next(++count, random) == 0)
                    chosen.emplace(element);
            if (chosen)
                return *std::move(chosen);
        }
        throw std::out_of_range("Sequence was empty");
    }

    // An empty value when the list is empty.
    template <class T>
    static T PickRandom(const FixedSizeList<T>& list, Random& random = Random::Rules()) {
        return list.buffer.at(static_cast<std::size_t>(Next(list.count, random)));
    }

    // Elements are as likely as their whole-numbered weights say; an empty value when no weight is above 0.
    template <std::ranges::forward_range Sequence, class Weight>
    static std::ranges::range_value_t<Sequence> PickWeightedRandom(Sequence&& sequence, Weight weight,
                                                                   Random& random = Random::Rules()) {
        int sum = 0;
        for (auto&& element : sequence)
            sum += std::invoke(weight, element);
        int left = Next(sum, random);
        for (auto&& element : sequence)
            if ((left -= std::invoke(weight, element)) < 0)
                return element;
        return {};
    }

    // In place.
    template <class Array>
    static Array& Shuffle(Array& array, Random& random = Random::Rules()) {
        for (std::size_t i = 0; i < std::size(array); ++i)
            std::swap(array[i], array[static_cast<std::size_t>(Next(static_cast<int>(i) + 1, random))]);
        return array;
    }
};

} // namespace Utils
