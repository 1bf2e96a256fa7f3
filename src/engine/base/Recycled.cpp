#include "engine/base/Recycled.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <new>

#if defined(__has_feature)
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
#define MEMORY_IS_WATCHED
#endif
#endif

namespace Engine {

#ifdef MEMORY_IS_WATCHED

void* Recycler::Take(std::size_t size) {
    return ::operator new(size);
}

void Recycler::GiveBack(void* memory, std::size_t) noexcept {
    ::operator delete(memory);
}

#else

namespace {

constexpr std::size_t SmallestBlock = 32;
constexpr std::size_t LargestBlock = 16384; // larger ones come from the system each time
constexpr std::size_t StoreSize = 256 * 1024;

struct FreeBlock {
    FreeBlock* next;
};

// The stores stay for the whole run: objects may outlive whatever would take them down.
struct Stores {
    std::atomic_flag busy;
    FreeBlock* free[std::countr_zero(LargestBlock / SmallestBlock) + 1]; // by size, each twice the one before
    std::byte* rest;                                                     // of the newest store
    std::size_t restSize;
};
constinit Stores stores{};

struct Lock {
    Lock() {
        while (stores.busy.test_and_set(std::memory_order_acquire)) {
        }
    }
    ~Lock() { stores.busy.clear(std::memory_order_release); }
};

std::size_t BlockFor(std::size_t size) {
    return std::bit_ceil(std::max(size, SmallestBlock));
}

FreeBlock*& FreeOf(std::size_t block) {
    return stores.free[std::countr_zero(block / SmallestBlock)];
}

} // namespace

void* Recycler::Take(std::size_t size) {
    const std::size_t block = BlockFor(size);
    if (block > LargestBlock)
        return ::operator new(size);
    const Lock lock;
    if (FreeBlock*& free = FreeOf(block)) {
        FreeBlock* const taken = free;
        free = taken->next;
        return taken;
    }
    if (stores.restSize < block) {
        stores.rest = static_cast<std::byte*>(::operator new(StoreSize));
        stores.restSize = StoreSize;
    }
    void* const taken = stores.rest;
    stores.rest += block;
    stores.restSize -= block;
    return taken;
}

void Recycler::GiveBack(void* memory, std::size_t size) noexcept {
    const std::size_t block = BlockFor(size);
    if (!memory || block > LargestBlock) {
        ::operator delete(memory);
        return;
    }
    const Lock lock;
    FreeOf(block) = new (memory) FreeBlock{FreeOf(block)};
}

#endif

} // namespace Engine
