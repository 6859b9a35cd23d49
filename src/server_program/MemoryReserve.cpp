// Replaces the program's operator new, so that it can still allocate objects of up to 16 KB when the system has no more
// memory. Boost.Asio allocates while it starts operations and destroys coroutines, in noexcept functions, where
// std::bad_alloc would end the server. With the reserve, it can close connections, which frees memory.

#include <array>
#include <cstddef>
#include <cstdlib>
#include <functional>
#include <mutex>
#include <new>
#include <utility>

#if !__has_feature(address_sanitizer)  // it checks that its own operators are used together

namespace {

class MemoryReserve {
public:
    /// Null for large objects: the buffers of a new connection, whose exception only ends that connection.
    void* Take(size_t size) noexcept {
        const std::lock_guard lock(mutex);
        if (size > sizeof(Block)) return nullptr;
        if (returned) return std::exchange(returned, returned->next);
        return used < blocks.size() ? &blocks[used++] : nullptr;
    }
    void GiveBack(void* memory) noexcept {
        const std::lock_guard lock(mutex);
        returned = new (memory) Block{.next = returned};
    }
    bool Owns(const void* memory) const noexcept {
        return !std::less<>()(memory, blocks.data()) && std::less<>()(memory, blocks.data() + blocks.size());
    }

private:
    union Block {
        Block* next;
        alignas(std::max_align_t) std::byte memory[16 << 10];
    };

    std::mutex mutex;
    Block* returned = nullptr;
    size_t used = 0;                // the others were never touched, so they take no memory yet
    std::array<Block, 256> blocks;  // thousands of half-sent requests needed fewer than 64
};

constinit MemoryReserve reserve;

}  // namespace

void* operator new(size_t size) {
    if (void* memory = std::malloc(size)) return memory;
    if (void* memory = reserve.Take(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    if (reserve.Owns(memory))
        reserve.GiveBack(memory);
    else
        std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    operator delete(memory);
}

#endif
