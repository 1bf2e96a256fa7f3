#pragma once

#include "engine/base/Function.h"
#include "engine/base/Recycled.h"
#include "engine/object/Object.h"

#include <atomic>
#include <memory>
#include <type_traits>

namespace Engine {

// An event with subscribers. Raising runs the handlers in the order they were added, over a snapshot: a handler may add
// and remove handlers, itself included, and what it changes counts from the next raise on. A handler that belongs to a
// destroyed object is skipped and forgotten. Subscribing is safe from any thread, raising belongs to one.
template <class... Args>
class Event {
public:
    using Handler = Function<void(Args...)>;

    void Add(Handler handler) { Append({std::move(handler), {}, false}); }

    // The subscription ends with the owner.
    void Add(const Object* owner, Handler handler) { Append({std::move(handler), LifeWatch(owner), true}); }

    template <class T, class C>
    void Add(T* object, void (C::*method)(Args...)) {
        if constexpr (std::is_base_of_v<Object, T>)
            Add(static_cast<const Object*>(object), Handler(object, method));
        else
            Add(Handler(object, method));
    }

    // Takes back the newest equal subscription; does nothing when there is none.
    void Remove(const Handler& handler) {
        Lock lock(_busy);
        if (!_entries)
            return;
        for (std::size_t i = _entries->size(); i-- > 0;) {
            if (!((*_entries)[i].handler == handler))
                continue;
            const auto changed = NewList();
            *changed = *_entries;
            changed->erase(changed->begin() + static_cast<std::ptrdiff_t>(i));
            _entries = changed;
            return;
        }
    }

    template <class T, class C>
    void Remove(T* object, void (C::*method)(Args...)) {
        Remove(Handler(object, method));
    }

    void Clear() {
        Lock lock(_busy);
        _entries.reset();
    }

    bool HasHandlers() const {
        Lock lock(_busy);
        return _entries && !_entries->empty();
    }

    void Raise(Args... args) const {
        const auto entries = Snapshot();
        if (!entries)
            return;
        bool someDead = false;
        for (const Entry& entry : *entries) {
            if (entry.owned && !entry.owner.IsAlive())
                someDead = true;
            else
                entry.handler(args...);
        }
        if (someDead)
            DropDead();
    }

private:
    struct Entry {
        Handler handler;
        LifeWatch owner;
        bool owned;
    };
    using Entries = std::shared_ptr<BriefList<Entry>>;

    static Entries NewList() { return std::allocate_shared<BriefList<Entry>>(RecyclingAllocator<BriefList<Entry>>()); }

    struct Lock {
        explicit Lock(std::atomic_flag& flag) : busy(flag) {
            while (busy.test_and_set(std::memory_order_acquire)) {
            }
        }
        ~Lock() { busy.clear(std::memory_order_release); }
        std::atomic_flag& busy;
    };

    Entries Snapshot() const {
        Lock lock(_busy);
        return _entries;
    }

    void Append(Entry entry) {
        Lock lock(_busy);
        const auto changed = NewList();
        if (_entries)
            *changed = *_entries;
        changed->push_back(std::move(entry));
        _entries = changed;
    }

    void DropDead() const {
        Lock lock(_busy);
        if (!_entries)
            return;
        const auto changed = NewList();
        for (const Entry& entry : *_entries)
            if (!entry.owned || entry.owner.IsAlive())
                changed->push_back(entry);
        _entries = changed;
    }

    mutable std::atomic_flag _busy;
    mutable Entries _entries;
};

} // namespace Engine
