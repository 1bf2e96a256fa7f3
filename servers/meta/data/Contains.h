/*
 * Looks through a vector until an element equals the value.
 */
#pragma once

#include <algorithm>
#include <vector>

template <class T, class Value>
bool Contains(const std::vector<T>& list, const Value& value) {
    return std::ranges::any_of(list, [&](const T& element) { return element == value; });
}
