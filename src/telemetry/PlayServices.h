#pragma once
#include <functional>
#include <string>

#include "engine/Task.h"

namespace Vorlane {

/// The app store's update and review dialogs. Without a store, every call returns "unavailable".
class PlayServices {
public:
    enum class Dialog { StartUpdate, ResumeUpdate, Review };
    struct Result {
        std::string code;  // "started", "cancelled", "failed" or "unavailable"
        std::string message;
    };

    static bool IsSupported() { return bool(Platform); }
    static Task<std::string> Call(Dialog dialog);

    /// Called at startup: connects `Platform` to the phone's store, if it has one.
    static void UseThisDevice();
    /// Shows the dialog; `answer` is called once, on any thread.
    static inline std::function<void(Dialog dialog, std::function<void(Result)> answer)> Platform;
};

class PlayUpdates {
public:
    /// True when the update started or the player cancelled it.
    static Task<bool> StartImmediate();
    /// Resumes an interrupted update. Called at startup and whenever the player returns to the game.
    static void Resume();
};

/// Asks for a review on the home screen after a win, at most once in 90 days: `The<PlayReview>()`.
class PlayReview : public Tracked {
public:
    /// `totalWins` includes this win.
    void NoteWin(int totalWins);
    /// Called while the player is at home with nothing else open: the dialog covers the screen.
    void TryRequest();

private:
    bool winPending = false;
};

}  // namespace Vorlane
