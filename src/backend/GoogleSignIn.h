#pragma once
#include <functional>
#include <string>

#include "engine/Task.h"

namespace Vorlane {

/// Asks the phone who its player is at Google. Where the platform has no such dialog, nobody shows the button.
class GoogleSignIn {
public:
    enum class Status { Success, Cancelled, NoAccount, Unavailable, Failed };
    struct Result {
        Status status = Status::Unavailable;
        std::string idToken;  // of a success: opens the account, never to be logged
        std::string message;  // of anything else
    };

    static bool IsSupported() { return Platform && !webClientId.empty(); }
    static Task<Result> RequestIdToken();

    /// At the start: takes the phone's dialog, where there is one.
    static void UseThisDevice();

    /// The game's number at Google: the build's VORLANE_GOOGLE_CLIENT.
    static inline std::string webClientId;
    /// Shows the platform's dialog and answers once, on any thread.
    static inline std::function<void(const std::string& webClientId, std::function<void(Result)> answer)> Platform;
};

}  // namespace Vorlane
