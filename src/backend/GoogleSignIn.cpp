#include "backend/GoogleSignIn.h"

#include "backend/Mailbox.h"
#include "base/Text.h"

namespace Vorlane {
namespace {

/// Waits for the dialog's answer; a second answer is dropped.
struct Waiting {
    TaskCompletion<GoogleSignIn::Result> result;
    Mailbox<Waiting> mailbox{this};
};

}  // namespace

Task<GoogleSignIn::Result> GoogleSignIn::RequestIdToken() {
    if (Trim(webClientId).empty()) co_return Result{.message = "Identifiant client Google non renseigné."};
    if (!Platform) co_return Result{.message = "Aucune connexion Google sur cet appareil."};
    const auto waiting = std::make_unique<Waiting>();
    Platform(webClientId, [home = waiting->mailbox.ForOthers()](Result result) {
        home.Send([result = std::move(result)](Waiting& waiting) { waiting.result.Complete(result); });
    });
    co_return co_await waiting->result.GetTask();
}

}  // namespace Vorlane
