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
    friend struct Engine::TypeOf<Resettable>;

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
    friend struct Engine::TypeOf<ResettableList>;

    std::vector<V> _baseList;
    bool _accessed = false;
    std::vector<V> _actualList;
};

} // namespace Utils

namespace Engine {

template <class V>
struct TypeOf<Utils::Resettable<V>> {
    using Self = Utils::Resettable<V>;
    static constexpr Field fields[] = {FIELD(_baseValue), FIELD(_modified, NoContent), FIELD(_actualValue, NoContent)};
    static constexpr Type t = Detail::ClassType<Self, NoBase>(fields, std::size(fields));
    static constexpr const Type* value = &t;
};

template <class V>
struct TypeOf<Utils::ResettableList<V>> {
    using Self = Utils::ResettableList<V>;
    static constexpr Field fields[] = {FIELD(_baseList), FIELD(_accessed, NoContent), FIELD(_actualList, NoContent)};
    static constexpr Type t = Detail::ClassType<Self, NoBase>(fields, std::size(fields));
    static constexpr const Type* value = &t;
};

} // namespace Engine
