#include "FaultyDisk.h"

#include <dlfcn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

namespace {

constexpr int Killed = 77;
int changesLeft = -1;  // negative: never ends the process
bool full = false;

void Change() {
    if (changesLeft > 0 && --changesLeft == 0) _exit(Killed);
}

template <class Function>
Function Real(const char* name) {
    return reinterpret_cast<Function>(dlsym(RTLD_NEXT, name));
}

}  // namespace

// These replace the C library's functions of the same names in the whole test program.
extern "C" ssize_t write(int file, const void* bytes, size_t count) {
    Change();
    if (full && file > 2) {
        errno = ENOSPC;
        return -1;
    }
    static const auto real = Real<ssize_t (*)(int, const void*, size_t)>("write");
    // Half of the data may be on the disk when the process ends.
    if (changesLeft > 0 && file > 2 && count > 1) {
        const ssize_t half = real(file, bytes, count / 2);
        Change();
        if (half < 0) return half;
        const ssize_t rest = real(file, static_cast<const char*>(bytes) + half, count - size_t(half));
        return rest < 0 ? half : half + rest;
    }
    return real(file, bytes, count);
}

extern "C" int rename(const char* from, const char* to) noexcept {
    Change();
    static const auto real = Real<int (*)(const char*, const char*)>("rename");
    return real(from, to);
}

extern "C" int unlink(const char* path) noexcept {
    Change();
    static const auto real = Real<int (*)(const char*)>("unlink");
    return real(path);
}

namespace FaultyDisk {

bool DiesAtChange(int number, const std::function<void()>& work) {
    const pid_t child = fork();
    if (child == 0) {
        changesLeft = number;
        work();
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) && WEXITSTATUS(status) == Killed;
}

Full::Full() {
    full = true;
}
Full::~Full() {
    full = false;
}

}  // namespace FaultyDisk
