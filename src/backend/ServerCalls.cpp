#include "backend/ServerCalls.h"

#include <algorithm>

#include "base/Hash.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"

namespace Vorlane {

void ServerCalls::Use(std::shared_ptr<ServerTransport> newTransport) {
    transport = std::move(newTransport);
}

void ServerCalls::Deliver(int number, ServerAnswer answer) {
    auto question = waiting.extract(number);
    if (question) question.mapped().Complete(std::move(answer));  // otherwise it has timed out
}

Task<ServerAnswer> ServerCalls::Try(ServerCall call) {
    if (!transport) co_return ServerAnswer{};
    const int number = ++lastNumber;
    const Task<ServerAnswer> answer = waiting[number].GetTask();
    const float timeout = call.timeout;
    const auto held = transport;  // `Use` may replace the transport meanwhile
    held->Call(std::move(call), [home = answers.ForOthers(), number](ServerAnswer answer) {
        home.Bring([number, answer = std::move(answer)](ServerCalls& calls) mutable {
            calls.Deliver(number, std::move(answer));
        });
    });
    if (!answer.Done()) co_await WhenAny(answer, Delay(timeout));
    if (answer.Done()) co_return answer.Result();
    waiting.erase(number);
    co_return ServerAnswer{};
}

Task<ServerAnswer> ServerCalls::Ask(ServerCall call, Patience patience) {
    if (call.callId.empty()) call.callId = NewGuid();
    const double last = Time::SinceStart() + patience.altogether;
    float pause = patience.pause;
    for (int repeats = 0;; ++repeats, pause *= 2) {
        const double now = Time::SinceStart();
        call.timeout = std::min(patience.timeout, float(last - now));
        auto answer = co_await Try(call);
        const bool again = repeats < patience.repeats && Time::SinceStart() + pause < last;
        if (!Unreachable(answer) || answer.status == ServerAnswer::DiskFull || !again) co_return answer;
        co_await Delay(pause);
    }
}

}  // namespace Vorlane
