#pragma once

#include <vector>

namespace Utils {

// A list whose memory is taken once, for code that runs every frame. The fields are open so that loops may index the
// buffer; slots that are not in use hold empty values.
template <class T>
class FixedSizeList {
public:
    explicit FixedSizeList(int capacity) : buffer(static_cast<std::size_t>(capacity)) {}

    // The element's index, or -1 when the list is full.
    int Add(T element) {
        if (count == static_cast<int>(buffer.size()))
            return -1;
        buffer[count] = std::move(element);
        return count++;
    }

    // The last element takes the place, so a loop that removes looks at the same index again.
    void RemoveAt(int index) {
        T& last = buffer[--count];
        if (index != count)
            buffer[static_cast<std::size_t>(index)] = std::move(last);
        last = T();
    }

    void Clear() {
        while (count > 0)
            buffer[--count] = T();
    }

    auto begin() { return buffer.begin(); }
    auto end() { return buffer.begin() + count; }
    auto begin() const { return buffer.begin(); }
    auto end() const { return buffer.begin() + count; }

    std::vector<T> buffer; // its size is the capacity
    int count = 0;
};

} // namespace Utils
