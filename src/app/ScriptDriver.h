#pragma once
// Plays the game from a text file, for tests, reviewers and anyone curious: one command a line, `#` begins a remark.
// docs/scripts.md lists the commands. What a script does goes the way of real fingers and keys; game time runs in
// frames of 1/60 s, as fast as they go.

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

    /// Thrown by a command that can't do what it should. Ends the script with a line that names it.
    struct Failure : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    /// `parameters` tells how to write the command, a word for each: "PIECE DX DZ POWER", or with a choice "X Y |
    /// NAME".
    static void Register(std::string name, std::string parameters, Command command);

    /// How the finger behaves.
    struct Manner {
        uint64_t seed = 1;     // decides where on a control it lands, and how long it stays
        bool hurried = false;  // taps everything twice
    };
    ScriptDriver(World& world, Manner manner);
    explicit ScriptDriver(World& world) : ScriptDriver(world, Manner{}) {}
    ~ScriptDriver();
    ScriptDriver(const ScriptDriver&) = delete;

    /// The exit status: 0 when every line did what it says and the log holds no error.
    /// Lines up to `after` have been played by a game that ended there.
    int Play(const std::filesystem::path& script, int after = 0);

    // For commands.
    void Frame();
    void Wait(float seconds);
    /// False when it took longer than that.
    bool WaitUntil(const std::function<bool()>& done, float seconds);
    static constexpr int Finger = 1;  // that taps and drags
    /// `twice`: like a finger in a hurry, which taps the same place again at once.
    void Tap(Vec2 pixel, bool twice = false);
    /// Anywhere on the thing of that name, path or text, once the player has had time to see it.
    void Tap(const std::string& name, bool twice = false);
    /// Puts a finger there, or moves it there when it is on the screen.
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
    static void ThrowIfBeside(Vec2 pixel);  // no finger gets there
    void TouchOnce(Vec2 pixel);

    World& world;
    const Manner manner;
    Random chance;
    bool over = false;
    int line = 0;     // being played, from 1
    std::mutex lock;  // any thread may log
    std::string loggedError;
    LogListener listenerBefore;
};

/// What every script can do: scenes, time, fingers, keys, pictures and texts.
void AddScriptCommands();

}  // namespace Vorlane
