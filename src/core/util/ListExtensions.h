#pragma once

#include "engine/base/Format.h"

#include <cstdint>
#include <limits>
#include <stdexcept>
#include <vector>

namespace Utils {

// Nothing in the game needs it yet.
class ListExtensions {
public:
    // Quick removal that doesn't keep the order: the last element takes the place.
    template <class T>
    static void RemoveAtAndInsertLast(std::vector<T>& list, int index) {
        if (index < 0 || index >= static_cast<int>(list.size()))
            throw std::out_of_range(
                Engine::Format("Index is invalid - must be in [{0}, {1}). index: {2}", 0, list.size(), index));
        if (T& element = list[index]; &element != &list.back())
            element = std::move(list.back());
        list.pop_back();
    }
};

namespace Extentions {

// A table of rows of equal length.
template <class T>
struct TwoDimensionalArray {
    int rows = 0;
    int columns = 0;
    std::vector<T> items; // row by row

    decltype(auto) operator()(int row, int column) { return items[row * columns + column]; }
    decltype(auto) operator()(int row, int column) const { return items[row * columns + column]; }
};

class ArrayExtensions {
public:
    // The rows one behind the other.
    template <class T>
    static std::vector<T> ToFlatArray(TwoDimensionalArray<T> array) {
        return std::move(array.items);
    }

    template <class T>
    static TwoDimensionalArray<T> ToTwoDimensionalArray(std::vector<T> src) {
        int side = 0;
        while (static_cast<std::size_t>(side) * static_cast<std::size_t>(side) < src.size())
            ++side;
        if (static_cast<std::size_t>(side) * static_cast<std::size_t>(side) != src.size())
            throw std::invalid_argument("Array length must be a square of integer value");
        return {side, side, std::move(src)};
    }

    // x rows of y elements; an empty array has neither.
    template <class T>
    static TwoDimensionalArray<T> ToTwoDimensionalArray(std::vector<T> src, int x, int y) {
        const std::int64_t length = static_cast<std::int64_t>(x) * y;
        if (length != static_cast<std::int32_t>(length))
            throw std::overflow_error("x * y is too large for an array");
        if (length != static_cast<std::int64_t>(src.size()))
            throw std::invalid_argument("Source array length must be equal to x * y");
        return src.empty() ? TwoDimensionalArray<T>() : TwoDimensionalArray<T>{x, y, std::move(src)};
    }
};

} // namespace Extentions

} // namespace Utils
