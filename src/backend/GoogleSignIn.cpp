#include "backend/GoogleSignIn.h"

#include "backend/MainThreadCallbacks.h"
#include "base/Text.h"

namespace Vorlane {
namespace {

/// Waits for the dialog's answer; a second answer is dropped.
struct Waiting {
    TaskCompletion<GoogleSignIn::Result> result;
    MainThreadCallbacks<Waiting> callbacks{this};
};

}  // namespace

Task<GoogleSignIn::Result> GoogleSignIn::RequestIdToken() {
    if (Trim(webClientId).empty()) co_return Result{.message = "Identifiant client Google non renseigné."};
    if (!Platform) co_return Result{.message = "Aucune connexion Google sur cet appareil."};
    const auto waiting = std::make_unique<Waiting>();
    Platform(webClientId, [sender = waiting->callbacks.GetSender()](Result result) {
        sender.Post([result = std::move(result)](Waiting& waiting) { waiting.result.Complete(result); });
    });
    co_return co_await waiting->result.GetTask();
}

}  // namespace Vorlane
