#pragma once

#include "engine/object/Object.h"

#include <cstddef>
#include <type_traits>

namespace Engine {

// A reference that may be kept across frames: it tests false once its object is destroyed.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : _watch(AsObject(object)), _object(object) {}
    template <class D>
        requires std::is_convertible_v<D*, T*>
    Ref(const Ref<D>& other) : Ref(other.Get()) {}

    T* Get() const { return _watch.IsAlive() ? _object : nullptr; }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return _watch.IsAlive(); }

    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }

private:
    // An interface is watched through the object that implements it.
    static const Object* AsObject(const T* object) {
        if constexpr (std::is_base_of_v<Object, T>)
            return object;
        else
            return dynamic_cast<const Object*>(object);
    }

    LifeWatch _watch;
    T* _object = nullptr;
};

} // namespace Engine
