#pragma once

#include "engine/reflect/Reflect.h"

#include <optional>
#include <utility>
#include <vector>

namespace Utils {

// A configured value that can be overridden for a while. Content files give the configured value alone.
template <class V>
class Resettable {
public:
    Resettable() = default;
    Resettable(V baseValue) : _baseValue(std::move(baseValue)) {}

    const V& ActualValue() const { return _modified ? _actualValue : _baseValue; }
    void SetActualValue(V value) {
        _actualValue = std::move(value);
        _modified = true;
    }
    const V& BaseValue() const { return _baseValue; }
    void Reset() {
        _modified = false;
        _actualValue = _baseValue;
    }
    operator const V&() const { return ActualValue(); }

private:
    V _baseValue{};
    bool _modified = false;
    V _actualValue{};
};

// The same for a list. What callers get is a copy that they may change until the next reset.
template <class V>
class ResettableList {
public:
    ResettableList() = default;
    ResettableList(std::vector<V> baseList) : _baseList(std::move(baseList)) {}

    std::vector<V>& List() {
        if (!_accessed)
            SetList(_baseList);
        return _actualList;
    }
    void SetList(std::vector<V> list) {
        _actualList = std::move(list);
        _accessed = true;
    }
    void Reset() {
        _actualList.clear();
        _accessed = false;
    }

private:
    std::vector<V> _baseList;
    bool _accessed = false;
    std::vector<V> _actualList;
};

} // namespace Utils

namespace Engine {

// Field lists know both as what is configured, which lies first in them. A copy starts without the override.
template <class V>
struct TypeOf<Utils::Resettable<V>> {
    static constexpr const Type* value = TypeOf<V>::value;
};

template <class V>
struct TypeOf<Utils::ResettableList<V>> {
    static constexpr const Type* value = TypeOf<std::vector<V>>::value;
};

} // namespace Engine
