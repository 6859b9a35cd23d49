#pragma once
#include <algorithm>
#include <functional>

#include "engine/Input.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "telemetry/ServiceCallbacks.h"

namespace Vorlane {

/// Waits for seconds in the game itself: time in a video, a form or the store doesn't count.
inline Task<> SecondsInGame(float seconds) {
    constexpr float longestFrame = 0.1f;  // a longer one was a pause
    while (seconds > 0) {
        co_await NextFrame();
        if (Input::Focused()) seconds -= std::min(Time::RealDelta(), longestFrame);
    }
}

/// The answer of a phone service, which may come on any thread, or an empty value after `timeout` seconds in the game.
/// Later answers are dropped.
template <class T>
Task<T> AnswerOf(std::function<void(std::function<void(T)> answered)> ask, float timeout) {
    const TaskCompletion<T> answer;
    try {
        ask([post = The<ServiceCallbacks>().GetSender(), answer](T value) {
            post.Post([answer, value = std::move(value)] { answer.Complete(value); });
        });
    } catch (const std::exception&) {
        answer.Complete(T());
    }
    if (!answer.Done()) co_await WhenAny(answer.GetTask(), SecondsInGame(timeout));
    answer.Complete(T());
    co_return answer.GetTask().Result();
}

}  // namespace Vorlane
