#pragma once
// Plays the game from a text file with one command per line; docs/scripts.md lists them. Touches and keys are handled
// like real ones. Game time runs in frames of 1/60 s, as fast as possible.

#include <filesystem>
#include <functional>
#include <mutex>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/Log.h"
#include "base/Random.h"
#include "engine/Input.h"
#include "engine/World.h"

namespace Vorlane {

class ScriptDriver {
public:
    using Arguments = std::vector<std::string>;
    using Command = std::function<void(ScriptDriver&, const Arguments&)>;

    /// Thrown by a command that fails. Ends the script and prints the line's number.
    struct Failure : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    /// `parameters` is the usage, one word per argument: "PIECE DX DZ POWER", or "X Y | NAME" for alternatives.
    static void Register(std::string name, std::string parameters, Command command);

    struct TapOptions {
        uint64_t seed = 1;                   // decides where on a control a tap lands, and how long it takes
        bool hurried = false;                // taps everything twice
        int series = 0;                      // the line whose tap is made in series; then the script ends. 0: none
        std::function<void()> seriesBegins;  // called after its first tap
    };
    ScriptDriver(World& world, TapOptions tapOptions);
    ~ScriptDriver();
    ScriptDriver(const ScriptDriver&) = delete;

    /// Returns the exit status: 0 when every line succeeded and no error was logged. Skips the lines up to `after`,
    /// which an earlier process has played.
    int Play(const std::filesystem::path& script, int after = 0);

    // For commands.
    void Frame();
    void Wait(float seconds);
    /// The game hangs for that long, while the script goes on. Then a single frame catches up.
    void Freeze(float seconds) { frozen = seconds; }
    /// False if it took longer than `seconds`.
    bool WaitUntil(const std::function<bool()>& done, float seconds);
    static constexpr int Finger = 1;  // the finger that taps and drags
    /// `twice`: taps the same place again at once, like an impatient player.
    void Tap(Vec2 pixel, bool twice = false);
    /// Taps a random point of the object with that name, path or text. Waits up to 3 s until it accepts touches.
    void Tap(const std::string& name, bool twice = false);
    /// Puts a finger there, or moves it there if it is already down.
    void Press(int finger, Vec2 pixel);
    void Lift(int finger, TouchPhase how = TouchPhase::Ended);
    void Drag(Vec2 from, Vec2 to, float seconds);
    void Quit() { finished = true; }
    int Line() const { return line; }
    static float Number(const std::string& argument);
    static void Write(const std::string& file, std::string_view text);

private:
    void PlayLine(std::string_view line);
    void ThrowIfLogged();
    static void ThrowIfOffScreen(Vec2 pixel);
    void Touch(int finger, TouchPhase phase, Vec2 pixel) const;
    void TapInSeries(Vec2 pixel);
    float TouchOnce(Vec2 pixel);

    World& world;
    const TapOptions tapOptions;
    Random random;
    bool finished = false;
    float frozen = 0, missed = 0;  // seconds: until the game goes on, and since it stopped
    int line = 0;                  // the line being played, from 1
    std::mutex mutex;              // any thread may log
    std::string loggedError;
    LogListener listenerBefore;
};

/// Commands for scenes, time, touches, keys, screenshots and texts, which need only the engine.
void AddScriptCommands();

}  // namespace Vorlane
