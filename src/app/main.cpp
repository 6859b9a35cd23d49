#include <SDL.h>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <cstdio>
#include <cstdlib>

#include "app/ConfirmationCheck.h"
#include "app/CostGuard.h"
#include "app/GameCommands.h"
#include "app/GameServer.h"
#include "app/Options.h"
#include "app/ScriptDriver.h"
#include "app/StartUp.h"
#include "base/Random.h"
#include "engine/Display.h"
#include "engine/InputSource.h"
#include "engine/Preferences.h"
#include "engine/ResourceCache.h"
#include "engine/Resources.h"
#include "telemetry/MobileServicesRuntime.h"

using namespace Vorlane;

namespace {

/// The folder for the player's data. Empty when it can't be made; the reason is printed.
std::filesystem::path FindDataFolder(const Options& options) {
    if (!options.data.empty()) return options.data;
    if (!options.headless) {
        if (Resources::DataFolder().empty())
            std::fprintf(stderr, "vorlane: no folder can be made in your home: name one with --data\n");
        return Resources::DataFolder();
    }
    const char* const wanted = std::getenv("TMPDIR");
    const std::string parent = wanted && *wanted ? wanted : "/tmp";
    std::string folder = parent + "/vorlane-XXXXXX";
    if (mkdtemp(folder.data())) return folder;
    std::fprintf(stderr, "vorlane: no temporary folder can be made in %s\n", parent.c_str());
    return {};
}

/// Selects the folders for content and data, and deletes temporary data at the end.
class GameFolders {
public:
    GameFolders(const Options& options, const std::filesystem::path& data) {
        if (options.UsesTemporaryData()) temporary = data;
        Resources::UseFolders(options.content.empty() ? Resources::Folder() : options.content, data);
    }
    ~GameFolders() {
        Preferences::Flush();
        std::error_code ignored;
        if (!temporary.empty()) std::filesystem::remove_all(temporary, ignored);
    }

private:
    std::filesystem::path temporary;
};

/// Whether to open a window: without a display address, the window system's libraries would only print errors.
bool HasScreen() {
#ifdef __linux__
    return Device::Mobile() || std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
#else
    return true;
#endif
}

/// Without a screen, SDL may have opened an invisible window instead.
bool WindowIsVisible() {
    const char* driver = SDL_GetCurrentVideoDriver();
    return Display::IsOpen() && driver && std::string_view(driver) != "offscreen";
}

/// Runs until the player quits. Drawing waits for the display, which sets the frame rate.
void PlayInWindow(World& world) {
    const double tick = 1.0 / double(SDL_GetPerformanceFrequency());
    uint64_t last = SDL_GetPerformanceCounter();
    while (InputSource::PollWindow()) {
        const uint64_t now = SDL_GetPerformanceCounter();
        world.Step(float(double(now - last) * tick));
        last = now;
        world.Draw();
    }
}

bool OpenDisplay(const Options& options) {
    if (options.headless || HasScreen())
        Display::Open({.width = options.width, .height = options.height, .headless = options.headless});
    if (options.headless || WindowIsVisible()) return true;
    std::fprintf(stderr,
                 "vorlane: no display to play on. Without one, play a script: vorlane --headless --script FILE\n");
    return false;
}

int Play(const Options& options) {
    const std::filesystem::path data = FindDataFolder(options);
    if (data.empty()) return 1;
    const GameFolders folders(options, data);
    GameServer server(options);
    World world;
    StartUp();
    server.Open();  // starts on its own thread while the window opens
    if (!OpenDisplay(options)) return 1;
    if (!options.script.empty()) {
        AddGameCommands(options);
        CheckConfirmations();
        if (options.series) CostGuard::Install();
        if (options.restart) Scenes::Load(options.scene);
        const int played = options.restart ? options.restart->line : 0;
        const ScriptDriver::TapOptions tapOptions{options.seed.value_or(1) + uint64_t(played), options.hurried,
                                                  options.series, &CostGuard::ExpectNone};
        return ScriptDriver(world, tapOptions).Play(options.script, played);
    }
    if (!Scenes::Load(options.scene)) return 1;
    PlayInWindow(world);
    The<MobileServicesRuntime>().End();
    return 0;
}

/// With its default settings, glibc stops returning freed memory to the system after the first large picture.
void ConfigureAllocator() {
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 1024 * 1024);
    mallopt(M_ARENA_MAX, 2);  // otherwise each thread that decodes pictures keeps a heap of its own
#endif
}

/// Exits at once: everything is saved, and the system frees memory and devices faster than the game would.
[[noreturn]] void ExitNow(int status) {
#if __has_feature(address_sanitizer)  // it reports leaks, so free everything first
    ResourceCacheBase::ClearAll();
    Display::Close();
    std::exit(status);
#endif
    std::fflush(nullptr);
    std::_Exit(status);
}

}  // namespace

/// Called by src/launcher.
extern "C" int RunGame(int count, char** words) {
    ConfigureAllocator();
    const auto options = Options::Read(count, words);
    if (!options) return 2;
    if (options->help) return 0;
    if (options->seed || options->headless) Random::SeedShared(options->seed.value_or(1));
    if (options->headless) setenv("SDL_AUDIODRIVER", "dummy", 0);  // no sound output
    ExitNow(Play(*options));
}
