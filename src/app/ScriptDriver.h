#pragma once
// Plays the game from a text file, for tests, reviewers and anyone curious: one command per line, `#` begins a comment.
// docs/scripts.md lists the commands. Input takes the same path as real fingers and keys; game time runs in frames of
// 1/60 s, as fast as possible.

#include <filesystem>
#include <functional>
#include <mutex>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/Log.h"
#include "base/Random.h"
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

    /// How the simulated finger behaves.
    struct Manner {
        uint64_t seed = 1;     // decides where on a control it lands, and how long it stays
        bool hurried = false;  // taps everything twice
    };
    ScriptDriver(World& world, Manner manner);
    explicit ScriptDriver(World& world) : ScriptDriver(world, Manner{}) {}
    ~ScriptDriver();
    ScriptDriver(const ScriptDriver&) = delete;

    /// Returns the exit status: 0 when every line succeeded and no error was logged. Skips the lines up to `after`,
    /// which an earlier process has played.
    int Play(const std::filesystem::path& script, int after = 0);

    // For commands.
    void Frame();
    void Wait(float seconds);
    /// False if it took longer than `seconds`.
    bool WaitUntil(const std::function<bool()>& done, float seconds);
    static constexpr int Finger = 1;  // the one that taps and drags
    /// `twice`: taps the same place again at once, like an impatient player.
    void Tap(Vec2 pixel, bool twice = false);
    /// Taps a random point of the object with that name, path or text, once it accepts touches.
    void Tap(const std::string& name, bool twice = false);
    /// Puts a finger there, or moves it there if it is already down.
    void Press(int finger, Vec2 pixel);
    void Lift(int finger);
    void Drag(Vec2 from, Vec2 to, float seconds);
    void Quit() { over = true; }
    int Line() const { return line; }
    static float Number(const std::string& argument);
    static void Write(const std::string& file, std::string_view text);

private:
    void PlayLine(std::string_view line);
    void ThrowIfLogged();
    static void ThrowIfBeside(Vec2 pixel);  // no real finger gets there
    void TouchOnce(Vec2 pixel);

    World& world;
    const Manner manner;
    Random chance;
    bool over = false;
    int line = 0;     // the line being played, from 1
    std::mutex lock;  // any thread may log
    std::string loggedError;
    LogListener listenerBefore;
};

/// Commands that every script has: scenes, time, fingers, keys, pictures and texts.
void AddScriptCommands();

}  // namespace Vorlane
