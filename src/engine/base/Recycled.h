#pragma once

#include <cstddef>
#include <vector>

namespace Engine {

// Memory for what comes and goes all the time. What is given back serves the next of about its size, so that a match
// takes none from the system once it is under way. For any thread.
class Recycler {
public:
    static void* Take(std::size_t size);
    static void GiveBack(void* memory, std::size_t size) noexcept;
};

// Base of short-lived objects that are made one by one.
struct Recycled {
    static void* operator new(std::size_t size) { return Recycler::Take(size); }
    static void operator delete(void* memory, std::size_t size) noexcept { Recycler::GiveBack(memory, size); }
};

template <class T>
struct RecyclingAllocator {
    using value_type = T;

    RecyclingAllocator() = default;
    template <class U>
    RecyclingAllocator(const RecyclingAllocator<U>&) {}

    T* allocate(std::size_t count) { return static_cast<T*>(Recycler::Take(count * sizeof(T))); }
    void deallocate(T* memory, std::size_t count) noexcept { Recycler::GiveBack(memory, count * sizeof(T)); }

    template <class U>
    bool operator==(const RecyclingAllocator<U>&) const {
        return true;
    }
};

// A list that is made anew again and again.
template <class T>
using BriefList = std::vector<T, RecyclingAllocator<T>>;

} // namespace Engine
