#include "backend/GoogleSignIn.h"

#include <algorithm>

#include "backend/MainThreadCallbacks.h"
#include "base/Text.h"
#include "engine/Input.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"

namespace Vorlane {
namespace {

/// Waits for the dialog's answer; a second answer is dropped.
struct Waiting {
    TaskCompletion<GoogleSignIn::Result> result;
    MainThreadCallbacks<Waiting> callbacks{this};
};

/// Ends some seconds after the player has returned from the dialog, in which the game has no focus.
Task<> PlayerReturned() {
    static constexpr float answerTimeout = 3, longestFrame = 0.1f;  // seconds; a longer frame was a pause
    co_await Until([] { return !Input::Focused(); });
    co_await Until([inGame = 0.0f]() mutable {
        inGame = Input::Focused() ? inGame + std::min(Time::RealDelta(), longestFrame) : 0;
        return inGame > answerTimeout;
    });
}

}  // namespace

Task<GoogleSignIn::Result> GoogleSignIn::RequestIdToken() {
    if (Trim(webClientId).empty()) co_return Result{.message = "Identifiant client Google non renseigné."};
    if (!Platform) co_return Result{.message = "Aucune connexion Google sur cet appareil."};
    const auto waiting = std::make_unique<Waiting>();
    Platform(webClientId, [sender = waiting->callbacks.GetSender()](Result result) {
        sender.Post([result = std::move(result)](Waiting& waiting) { waiting.result.Complete(result); });
    });
    const auto answer = waiting->result.GetTask();
    // Who leaves the dialog by the Home button and opens the game again may never get an answer.
    if (!answer.Done()) co_await WhenAny(answer, PlayerReturned());
    co_return answer.Done() ? answer.Result() : Result{.status = Status::Cancelled};
}

}  // namespace Vorlane
