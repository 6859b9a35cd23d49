#pragma once
#include <algorithm>
#include <cctype>
#include <optional>
#include <string>

#include "backend/BackendSession.h"
#include "base/Hash.h"
#include "base/Json.h"
#include "engine/Preferences.h"
#include "engine/World.h"

namespace Vorlane {

/// A question that costs something, kept on the phone from before it is sent until the server has answered for good.
/// Asked again with the same id, even after a restart, it is paid once and received once. Each account has its own.
template <class Question>
class UnansweredRequest {
public:
    explicit UnansweredRequest(std::string_view name) : key(std::string(name) + The<BackendSession>().UserId()) {}

    /// None when there is none, or none that makes sense any more.
    std::optional<Question> Read() const {
        auto question = FromJson<Question>(Preferences::Text(key));
        if (question && !IsGuid(question->request_id)) question.reset();
        return question;
    }
    void Keep(const Question& question) const {
        Preferences::Set(key, ToJson(question));
        Preferences::Flush();
    }
    void Forget() const {
        Preferences::Remove(key);
        Preferences::Flush();
    }

    /// Whether a refusal is about the question itself. Otherwise it may have been served before: it stays.
    static bool IsFinal(const std::string& refusal) {
        constexpr std::string_view troubles[] = {"error", "retry", "no_session", "ended", "too_many"};
        return std::ranges::find(troubles, refusal) == std::end(troubles);
    }

private:
    std::string key;
};

}  // namespace Vorlane
