/*
 * Replaces the global operator new and delete with malloc and free, so that one atomic counter
 * records the allocations made through them.
 */
#include "AllocationCount.h"

#include <atomic>
#include <cstdlib>
#include <new>

static std::atomic<size_t> allocations = 0;

size_t AllocationCount() {
    return allocations;
}

void* operator new(size_t size, const std::nothrow_t&) noexcept {
    ++allocations;
    // malloc(0) may return null, which the throwing form would take for exhausted memory.
    return std::malloc(size ? size : 1);
}
void* operator new(size_t size) {
    if (void* memory = operator new(size, std::nothrow)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
