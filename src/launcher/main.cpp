// Starts the game, which is a library, as on phones. In a program of its own, each of the graphics driver's names would
// be looked up in all of the game's libraries first: a tenth of the time until its first picture.

#include <dlfcn.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

/// Until its first picture, the game touches more and more memory for the first time. In large pages that takes a tenth
/// less time; the C library must know before it begins.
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
