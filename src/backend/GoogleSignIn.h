#pragma once
#include <functional>
#include <string>

#include "engine/Task.h"

namespace Vorlane {

/// Gets a Google id token from the phone's sign-in dialog. Where `IsSupported()` is false, the button is hidden.
class GoogleSignIn {
public:
    enum class Status { Success, Cancelled, NoAccount, Unavailable, Failed };
    struct Result {
        Status status = Status::Unavailable;
        std::string idToken;  // on success: opens the account, so never log it
        std::string message;  // otherwise
    };

    static bool IsSupported() { return Platform && !webClientId.empty(); }
    static Task<Result> RequestIdToken();

    /// Called at startup: connects `Platform` to the phone's dialog, if it has one.
    static void UseThisDevice();

    /// Google's OAuth client id, from the build's VORLANE_GOOGLE_CLIENT.
    static inline std::string webClientId;
    /// Shows the platform's dialog; `answer` is called once, on any thread.
    static inline std::function<void(const std::string& webClientId, std::function<void(Result)> answer)> Platform;
};

}  // namespace Vorlane
