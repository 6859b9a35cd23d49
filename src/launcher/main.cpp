// Starts the game, which is a library, as on phones. In a program of its own, each of the graphics driver's names would
// be looked up in all of the game's libraries first: a tenth of the time until its first picture.

#include <dlfcn.h>

#include <cstdio>

int main(int count, char** words) {
    void* game = dlopen("libgame.so", RTLD_LAZY);
    void* run = game ? dlsym(game, "RunGame") : nullptr;
    if (run) return reinterpret_cast<int (*)(int, char**)>(run)(count, words);
    std::fprintf(stderr, "vorlane: %s\n", dlerror());
    return 1;
}
