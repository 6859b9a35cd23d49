// Starts the game, which is a shared library as on phones. If it were part of the program, the graphics driver's
// symbols would be looked up in all of the game's libraries first: a tenth of the time until the first picture.

#include <dlfcn.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

/// Large memory pages make the time until the first picture a tenth shorter. The C library reads this setting only when
/// a process starts, so the program restarts itself.
static void StartWithLargePages(char** words) {
    constexpr const char* Name = "GLIBC_TUNABLES";
    if (std::getenv(Name) || setenv(Name, "glibc.malloc.hugetlb=1", 1) != 0) return;
    execv("/proc/self/exe", words);
}

int main(int count, char** words) {
    StartWithLargePages(words);
    void* game = dlopen("libgame.so", RTLD_LAZY);
    void* run = game ? dlsym(game, "RunGame") : nullptr;
    if (run) return reinterpret_cast<int (*)(int, char**)>(run)(count, words);
    std::fprintf(stderr, "vorlane: %s\n", dlerror());
    return 1;
}
