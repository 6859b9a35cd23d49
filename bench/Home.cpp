// Waiting times on the home screen: opening a window, and scrolling a full collection. Only the game's own thread is
// measured, because drivers differ. "worst ms" is the longer of a window's first two frames (limit 30 ms), or the
// longest frame while scrolling (limit 16 ms).

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <filesystem>

#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "base/Texts.h"
#include "cards/Catalogue.h"
#include "collection/CollectionRoom.h"
#include "engine/Display.h"
#include "engine/InputSource.h"
#include "engine/Resources.h"
#include "engine/UiWorld.h"
#include "home/HomeRoom.h"
#include "player/CollectionService.h"
#include "player/DataManager.h"
#include "scenes/Scenes.h"
#include "server/EmbeddedServer.h"
#include "shop/ShopRoom.h"
#include "social/SocialRoom.h"
#include "ui/Window.h"
#include "world_map/WorldMapRoom.h"

namespace Vorlane {
namespace {

// Counts only the processor time of the calling thread, which stands still while the thread sleeps
// or waits. Only the difference between two calls on the same thread means anything.
double Milliseconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

/// The home screen of a player who owns everything.
class AtHome {
public:
    // The order matters. The folders come first because the texts, the catalogue and the server's
    // settings are read through them. The catalogue comes before the server, whose prices are
    // checked against it. Windows and scenes are registered before "Navigation" is loaded.
    AtHome() {
        // The resources must lie in a folder beside the program. The catalogue and the server's
        // settings are dereferenced directly, so both files have to be there.
        const auto resources = std::filesystem::path(VORLANE_PROGRAM).parent_path() / "resources";
        std::filesystem::create_directories(folder);
        Resources::UseFolders(resources, folder);
        Texts::ReadTable = [](const std::string& code) {
            return Resources::Text("Localization/Localization_" + code + ".json");
        };
        Texts::SetLanguage("FR");
        CollectionCatalog::Load(*Resources::Text("Collection/Catalogue.json"));
        Display::Open({.width = 400, .height = 180, .headless = true, .samples = 0});  // small: drawing costs little
        server = std::make_shared<EmbeddedServer>(
            [] { return ServerOptions{.settings = ServerSettings::Read(*Resources::Text("server.json"))}; },
            EmbeddedServer::Pace::SameFrame);
        Backend::Use(server);
        RegisterCollectionWindows();
        RegisterHomeWindows();
        RegisterSocialWindows();
        RegisterShopWindows();
        RegisterWorldMap();
        Scenes::Register("Navigation", BuildNavigation);
        // Both tasks need frames and server ticks to get anywhere, so Finish supplies them. The
        // session has to be connected before the player's data is loaded.
        Finish(The<BackendSession>().ConnectWithDevice(true));
        Finish(The<DataManager>().InitLocalAndCloud());
        The<DataManager>().CreateProfile("Amina", 2);
        Scenes::Load("Navigation");
        Wait(1);
        std::vector<std::string> everything;
        for (const auto& item : CollectionCatalog::Items()) everything.push_back(item->id);
        The<CollectionService>().AddReceived(everything);
    }
    ~AtHome() {
        Display::Close();
        std::filesystem::remove_all(folder);
    }

    // Returns the thread's milliseconds for one step and one drawing. The clock is read before the
    // driver finishes and the server ticks, so neither counts. The world moves on by 1/60 s
    // however long the frame took, which keeps animations alike on each machine.
    double Frame() {
        const double start = Milliseconds();
        world.Step(1 / 60.0f);
        Display::Draw(world);
        const double spent = Milliseconds() - start;
        Display::Finish();  // otherwise a software driver would slow down later frames
        server->Tick();
        return spent;
    }
    /// Runs without drawing.
    void Wait(float seconds) {
        // A positive time gives at least one step: 0.01 s is one, 0.4 s about 24.
        for (; seconds > 0; seconds -= 1 / 60.0f) {
            world.Step(1 / 60.0f);
            server->Tick();
        }
    }

private:
    template <class T>
    void Finish(Task<T> task) {
        // Gives up after 1000 steps, so a task that doesn't end can't block the benchmark.
        for (int i = 0; i < 1000 && !task.Done(); ++i) Wait(0.01f);
    }

    // The name is fixed, so only one AtHome may exist at a time. The destructor deletes the
    // folder, and the next benchmark starts without the data of this one.
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "vorlane-home-benchmark";
    std::shared_ptr<EmbeddedServer> server;
    World world;
};

void OpenWindow(benchmark::State& state, const char* name, const char* about) {
    AtHome home;
    for (int step = 0; UiWorld::PrepareDrawing(step);) ++step;  // as during the loading screen
    // Draws the home screen once, so that its own first frame isn't counted as part of the
    // window's.
    home.Frame();
    double best = 1e9, firstTime = 0;
    for (auto _ : state) {
        const double start = Milliseconds();
        Windows::Open(name, about);
        const double opening = Milliseconds() - start;
        // The call that opens the window belongs to the first frame, because the player waits for
        // both. With 4 ms for opening and frames of 10 and 8 ms, first is 14 and second 8: the
        // iteration lasts 22 ms and its worst frame 14 ms.
        const double first = opening + home.Frame(), second = home.Frame();
        state.SetIterationTime((first + second) / 1000);
        // Keeps the lowest of the worst frames, so a disturbance in one opening doesn't spoil the
        // result. The first opening is also reported by itself, since it may include work that
        // later ones no longer need.
        best = std::min(best, std::max(first, second));
        if (firstTime == 0) firstTime = std::max(first, second);
        // These pauses give the window time to appear and to go away again before the next
        // opening. They aren't in the manual time.
        home.Wait(0.4f);
        Windows::CloseAll();
        home.Wait(0.4f);
    }
    state.counters["worst ms"] = best;
    state.counters["the first time"] = firstTime;
}

/// Drags the list up and down as fast as possible.
void ScrollCollection(benchmark::State& state) {
    AtHome home;
    Windows::Open("collection");
    home.Wait(1);
    double best = 1e9;
    for (auto _ : state) {
        double sum = 0, worst = 0;
        // Three drags down the screen, then three back up. With way 1 the finger goes from y = 40
        // to y = 140, with -1 from 140 to 40. Each drag takes 13 frames, so an iteration is the
        // sum of 78 frames, not an average.
        for (const float way : {1.0f, 1.0f, 1.0f, -1.0f, -1.0f, -1.0f}) {
            const auto touch = [&](TouchPhase phase, float share) {
                InputSource::Touch(1, phase, {225, 90 + way * 100 * (share - 0.5f)});
                const double spent = home.Frame();
                sum += spent;
                worst = std::max(worst, spent);
            };
            touch(TouchPhase::Began, 0);
            for (int i = 1; i < 12; ++i) touch(TouchPhase::Moved, float(i) / 12);
            touch(TouchPhase::Ended, 1);
        }
        best = std::min(best, worst);
        state.SetIterationTime(sum / 1000);
    }
    state.counters["worst ms"] = best;
}

/// Drags the world map about while its animations run.
void DragWorldMap(benchmark::State& state) {
    AtHome home;
    Windows::Open("world_map");
    home.Wait(1);
    // Waiting doesn't draw, so these frames take the cost of the map's first drawings out of the
    // measurement.
    for (int i = 0; i < 10; ++i) home.Frame();
    double best = 1e9;
    for (auto _ : state) {
        double sum = 0, worst = 0;
        // One full circle of radius 40 around the middle of the display, in 121 frames. It begins
        // and ends at (240, 90), so each iteration starts where the last one ended.
        for (int i = 0; i <= 120; ++i) {
            const TouchPhase phase = i == 0 ? TouchPhase::Began : i == 120 ? TouchPhase::Ended : TouchPhase::Moved;
            const float angle = 2 * Pi * float(i) / 120;
            InputSource::Touch(1, phase, {200 + 40 * std::cos(angle), 90 + 40 * std::sin(angle)});
            const double spent = home.Frame();
            sum += spent;
            worst = std::max(worst, spent);
        }
        best = std::min(best, worst);
        state.SetIterationTime(sum / 121 / 1000);
    }
    state.counters["worst ms"] = best;
}

// The benchmark runs later and keeps only the two pointers, so both texts must live until then, as
// literals do. They are joined without a separator: "Open/cardplayer_leko".
void OpenEach(const char* name, const char* about = "") {
    benchmark::RegisterBenchmark((std::string("Open/") + name + about).c_str(),
                                 [=](benchmark::State& state) { OpenWindow(state, name, about); })
        ->Iterations(10)
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond);
}

// Initialising this constant registers the benchmarks before main runs; its value isn't needed.
const bool registered = [] {
    for (const char* name : {"local", "training", "formation", "collection", "profile", "settings", "account", "shop",
                             "draw", "draw_odds", "draw_pool", "world_map"})
        OpenEach(name);
    OpenEach("card", "player_leko");
    OpenEach("card", "stadium_fussep");
    return true;
}();

BENCHMARK(DragWorldMap)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ScrollCollection)->Iterations(5)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Vorlane
