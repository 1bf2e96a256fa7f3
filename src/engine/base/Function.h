#pragma once

#include "engine/base/Recycled.h"

#include <cstddef>
#include <cstring>
#include <new>
#include <type_traits>
#include <utility>

namespace Engine {

template <class Signature>
class Function;

// A copyable callable that may be empty. Two functions made of the same object and method compare equal, so that a
// subscription can be taken back without keeping a token; functions made of lambdas equal only their own copies.
template <class R, class... Args>
class Function<R(Args...)> {
public:
    Function() = default;
    Function(std::nullptr_t) {}

    template <class F>
        requires(!std::is_same_v<std::remove_cvref_t<F>, Function> &&
                 std::is_invocable_r_v<R, std::decay_t<F>&, Args...>)
    Function(F&& callable) {
        using T = std::decay_t<F>;
        if constexpr (std::is_pointer_v<std::remove_cvref_t<F>>) {
            if (!callable)
                return;
        }
        Emplace<T>(std::forward<F>(callable));
    }

    // The object must outlive the function, or be an Engine::Object held by an Event, which notices its end.
    template <class T, class C>
    Function(T* object, R (C::*method)(Args...)) {
        Emplace<Bound<T, R (C::*)(Args...)>>(Bound<T, R (C::*)(Args...)>{object, method});
    }
    template <class T, class C>
    Function(const T* object, R (C::*method)(Args...) const) {
        Emplace<Bound<const T, R (C::*)(Args...) const>>(Bound<const T, R (C::*)(Args...) const>{object, method});
    }

    Function(const Function& other) : _calls(other._calls) {
        if (_calls)
            _calls->copy(_store, other._store);
    }
    Function(Function&& other) noexcept : _calls(other._calls) {
        if (_calls)
            _calls->move(_store, other._store);
        other._calls = nullptr;
    }
    Function& operator=(Function other) noexcept {
        Clear();
        _calls = other._calls;
        if (_calls)
            _calls->move(_store, other._store);
        other._calls = nullptr;
        return *this;
    }
    ~Function() { Clear(); }

    explicit operator bool() const { return _calls != nullptr; }

    // An empty one does nothing; one that gives something must not be empty.
    R operator()(Args... args) const {
        if constexpr (std::is_void_v<R>) {
            if (!_calls)
                return;
        }
        return _calls->invoke(const_cast<std::byte*>(_store), std::forward<Args>(args)...);
    }

    bool operator==(const Function& other) const {
        return _calls == other._calls && (!_calls || _calls->equal(_store, other._store));
    }

private:
    template <class T, class M>
    struct Bound {
        T* object;
        M method;
        R operator()(Args... args) const { return (object->*method)(std::forward<Args>(args)...); }
        bool operator==(const Bound&) const = default;
    };

    struct Calls {
        R (*invoke)(void*, Args&&...);
        void (*copy)(void*, const void*);
        void (*move)(void*, void*);
        void (*destroy)(void*);
        bool (*equal)(const void*, const void*);
    };

    static constexpr std::size_t Room = 4 * sizeof(void*);

    template <class T>
    static constexpr bool FitsInside =
        sizeof(T) <= Room && alignof(T) <= alignof(void*) && std::is_nothrow_move_constructible_v<T>;

    // Large callables live on the heap, shared between copies.
    template <class T>
    struct Shared {
        struct Cell : Recycled {
            Cell(T value) : value(std::move(value)) {}
            T value;
            std::size_t owners = 1;
        };
        Cell* cell;
        explicit Shared(T value) : cell(new Cell(std::move(value))) {}
        Shared(const Shared& other) : cell(other.cell) { __atomic_add_fetch(&cell->owners, 1, __ATOMIC_RELAXED); }
        Shared(Shared&& other) noexcept : cell(std::exchange(other.cell, nullptr)) {}
        ~Shared() {
            if (cell && __atomic_sub_fetch(&cell->owners, 1, __ATOMIC_ACQ_REL) == 0)
                delete cell;
        }
        R operator()(Args... args) const { return cell->value(std::forward<Args>(args)...); }
        bool operator==(const Shared& other) const { return cell == other.cell; }
    };

    template <class T>
    static bool Equal(const void* a, const void* b) {
        if constexpr (requires(const T& x) { static_cast<bool>(x == x); })
            return *static_cast<const T*>(a) == *static_cast<const T*>(b);
        else if constexpr (std::is_trivially_copyable_v<T> && !std::is_empty_v<T>)
            return std::memcmp(a, b, sizeof(T)) == 0;
        else
            return std::is_empty_v<T>;
    }

    template <class T>
    static constexpr Calls CallsOf{
        [](void* t, Args&&... args) -> R { return (*static_cast<T*>(t))(std::forward<Args>(args)...); },
        [](void* to, const void* from) { new (to) T(*static_cast<const T*>(from)); },
        [](void* to, void* from) {
            new (to) T(std::move(*static_cast<T*>(from)));
            static_cast<T*>(from)->~T();
        },
        [](void* t) { static_cast<T*>(t)->~T(); }, Equal<T>};

    template <class T, class F>
    void Emplace(F&& callable) {
        if constexpr (FitsInside<T>) {
            new (_store) T(std::forward<F>(callable));
            _calls = &CallsOf<T>;
        } else {
            new (_store) Shared<T>(T(std::forward<F>(callable)));
            _calls = &CallsOf<Shared<T>>;
        }
    }

    void Clear() {
        if (_calls)
            std::exchange(_calls, nullptr)->destroy(_store);
    }

    alignas(void*) std::byte _store[Room];
    const Calls* _calls = nullptr;
};

// What the game calls a callback without a result.
template <class... Args>
using Action = Function<void(Args...)>;

} // namespace Engine
