#pragma once
#include <functional>
#include <string>

#include "engine/Task.h"

namespace Vorlane {

/// The phone's store: its dialogs for updates and reviews. Elsewhere every question is answered "unavailable".
class PlayServices {
public:
    enum class Dialog { StartUpdate, ResumeUpdate, Review };
    struct Result {
        std::string code;  // "started", "cancelled", "failed" or "unavailable"
        std::string message;
    };

    static bool IsSupported() { return bool(Platform); }
    static Task<std::string> Call(Dialog dialog);

    /// At the start: takes the phone's store, where there is one.
    static void UseThisDevice();
    /// Shows the dialog and answers once, on any thread.
    static inline std::function<void(Dialog dialog, std::function<void(Result)> answer)> Platform;
};

class PlayUpdates {
public:
    /// True when the store has taken over, or the player has had the choice.
    static Task<bool> StartImmediate();
    /// Goes on with an update that was interrupted: at the start, and whenever the player comes back.
    static void Resume();
};

/// Asks for a review after a win, at home, once in three months: `The<PlayReview>()`.
class PlayReview : public Tracked {
public:
    /// With the player's wins so far, this one included.
    void NoteWin(int totalWins);
    /// The player has come home.
    void TryRequest();

private:
    bool winPending = false;
};

}  // namespace Vorlane
