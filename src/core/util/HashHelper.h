#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <initializer_list>

namespace Utils {

// Hashes of records made from those of their fields. They hold for this run only.
class HashHelper {
public:
    static constexpr int NO_HASH = 0;

    // Absent pointers and optionals count as 0.
    template <class... Values>
    static int CalculateHash(const Values&... values) {
        return CombineHashes({HashOf(values)...});
    }

    static int CombineHashes(std::initializer_list<int> hashes) {
        std::uint32_t combined = 17;
        for (const int hash : hashes)
            combined = combined * 31 + static_cast<std::uint32_t>(hash);
        return static_cast<int>(combined);
    }

private:
    template <class T>
    static int HashOf(const T& value) {
        if constexpr (requires { value.GetHashCode(); }) {
            return value.GetHashCode();
        } else if constexpr (requires { value.has_value(); }) {
            return value ? HashOf(*value) : NO_HASH;
        } else if constexpr (requires { value == nullptr; }) {
            return value == nullptr ? NO_HASH : static_cast<int>(std::hash<T>()(value));
        } else {
            return static_cast<int>(std::hash<T>()(value));
        }
    }
};

} // namespace Utils
