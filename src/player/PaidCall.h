#pragma once
#include <functional>
#include <optional>
#include <string>

#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "base/Hash.h"
#include "engine/Preferences.h"
#include "engine/World.h"

namespace Vorlane {

/// A call that costs something. Its question is kept on the phone from before it is sent until the server has answered
/// for good. Asked again, even after a restart, it goes out under the same id: paid once, received once. Each account
/// keeps one question a name; its record has a `request_id`, which is filled in here.
///
///     PaidCall<BuyRequest> buying("shop_buy", "wallet.buy.pending.");
///     auto reply = co_await buying.Ask<WalletState>({.id = item});
template <class Question>
class PaidCall {
public:
    using Decides = bool (*)(const std::string& refusal);

    /// After a refusal that doesn't decide, the question may have been served before: it stays.
    static bool MostDecide(const std::string& refusal) {
        for (const char* trouble : {"error", "retry", "no_session", "ended", "too_many"})
            if (refusal == trouble) return false;
        return true;
    }

    PaidCall(std::string procedure, std::string_view name, Decides decides = &MostDecide)
        : procedure(std::move(procedure)),
          account(The<BackendSession>().UserId()),
          key(std::string(name) + account),
          decides(decides) {}

    /// None when there is none, or none that makes sense any more.
    std::optional<Question> Unanswered() const {
        auto question = FromJson<Question>(Preferences::Text(key));
        if (question && !IsGuid(question->request_id)) question.reset();
        return question;
    }
    void Forget() const {
        Preferences::Remove(key);
        Preferences::Flush();
    }

    /// Another question than the unanswered one takes its place. An answer that isn't `complete` counts as "error".
    template <class Answer>
    Task<Reply<Answer>> Ask(Question question, std::function<bool(const Answer&)> complete = {}) const {
        return Run<Answer>(*this, std::move(question), std::move(complete));
    }

private:
    template <class Answer>
    static Task<Reply<Answer>> Run(PaidCall call, Question question, std::function<bool(const Answer&)> complete) {
        if (call.account.empty()) co_return Outcome{Outcome::Offline};
        const bool resumed = call.Resumes(question);
        if (!resumed && !call.Keep(question)) co_return Outcome::FullDisk();
        auto reply = co_await Backend::Call<Answer>(call.procedure, question, Patience::OfThePlayer());
        const bool whole = !reply || !complete || complete(*reply);
        if (!whole) reply.outcome = Outcome::Refusal("error");
        // A server that repeats half an answer will do so for ever, and other questions mustn't wait for that.
        const bool decided =
            reply || (!whole && resumed) || (reply.outcome.end == Outcome::Refused && call.decides(reply.outcome.code));
        if (decided) call.Forget(question);
        co_return reply;
    }

    bool Resumes(Question& question) const {
        if (const auto kept = Unanswered()) {
            Question again = question;
            again.request_id = kept->request_id;
            // It may have been paid at the price of that time.
            if constexpr (requires { again.price; }) again.price = kept->price;
            if (ToJson(*kept) == ToJson(again)) return question = std::move(again), true;
        }
        question.request_id = NewGuid();
        return false;
    }
    /// What can't be noted mustn't be sent: after a restart nobody would know of it.
    bool Keep(const Question& question) const {
        Preferences::Set(key, ToJson(question));
        if (Preferences::Flush()) return true;
        Preferences::Remove(key);
        return false;
    }
    /// Unless another one has taken its place meanwhile.
    void Forget(const Question& question) const {
        const auto kept = Unanswered();
        if (kept && kept->request_id == question.request_id) Forget();
    }

    std::string procedure, account, key;
    Decides decides;
};

}  // namespace Vorlane
