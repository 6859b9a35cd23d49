/*
 * Gives every request a number, under which `SendOnce` keeps its completion in `unanswered`. The
 * transport's callback brings the number back to the main thread, where `ReceiveAnswer` completes
 * the entry. `Send` repeats this under one deadline. The map has no lock, so call these methods on
 * the main thread.
 */
#include "backend/ServerCalls.h"

#include <algorithm>

#include "backend/RetryPause.h"
#include "base/Hash.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"

namespace Vorlane {

void ServerCalls::Use(std::shared_ptr<ServerTransport> newTransport) {
    transport = std::move(newTransport);
}

void ServerCalls::ReceiveAnswer(int number, ServerAnswer answer) {
    auto call = unanswered.extract(number);
    if (call) call.mapped().Complete(std::move(answer));  // otherwise it has timed out
}

Task<ServerAnswer> ServerCalls::SendOnce(ServerCall call) {
    if (!transport) co_return ServerAnswer{};
    const int number = ++lastNumber;
    // Taken before `Call`, because an answer may arrive inside it and remove the entry.
    const Task<ServerAnswer> answer = unanswered[number].GetTask();
    const float timeout = call.timeout;
    const auto held = transport;  // `Use` may replace the transport meanwhile
    held->Call(std::move(call), [sender = callbacks.GetSender(), number](ServerAnswer answer) {
        sender.RunOrPost([number, answer = std::move(answer)](ServerCalls& calls) mutable {
            calls.ReceiveAnswer(number, std::move(answer));
        });
    });
    if (!answer.Done()) co_await WhenAny(answer, Delay(timeout));
    if (answer.Done()) co_return answer.Result();
    unanswered.erase(number);
    co_return ServerAnswer{};
}

Task<ServerAnswer> ServerCalls::Send(ServerCall call, RetryPolicy policy) {
    if (call.callId.empty()) call.callId = NewGuid();
    const double deadline = Time::RealNow() + policy.totalTimeout;
    float shortestPause = policy.pause;
    for (int retries = 0;; ++retries, shortestPause *= 2) {
        // With the default policy, a first try that times out after 20 s and a pause of 0.5 to 1 s
        // leaves the second about 4 s.
        call.timeout = std::min(policy.timeout, float(deadline - Time::RealNow()));
        auto answer = co_await SendOnce(call);
        const bool mayHelp = Unreachable(answer) && answer.status != ServerAnswer::DiskFull;
        if (!mayHelp || retries == policy.retries) co_return answer;
        // A phone that changes from Wi-Fi to its mobile network has no line for a second: the retries must last longer.
        const float pause = shortestPause + RetryPause(shortestPause);
        if (Time::RealNow() + pause >= deadline) co_return answer;
        co_await Delay(pause);
    }
}

}  // namespace Vorlane
