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

/// A call that costs something. Its request is stored on the phone before it is sent, until the server has given a
/// final answer. A retry, even after a restart, has the same request id, so that nothing is paid twice. Each account
/// stores one request per `name`; the request needs a `request_id` field, which is filled in here.
///
///     PaidCall<BuyRequest> buying("shop_buy", "wallet.buy.pending.");
///     auto reply = co_await buying.Ask<WalletState>({.id = item});
template <class Question>
class PaidCall {
public:
    using Decides = bool (*)(const std::string& refusal);

    /// False for errors that leave open whether the request was served: it stays stored.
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

    /// The stored unanswered request, if valid.
    std::optional<Question> Unanswered() const {
        auto question = FromJson<Question>(Preferences::Text(key));
        if (question && !IsGuid(question->request_id)) question.reset();
        return question;
    }
    void Forget() const {
        Preferences::Remove(key);
        Preferences::Flush();
    }

    /// Replaces a different unanswered request. An answer that isn't `complete` counts as "error".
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
        // The server would repeat the same incomplete answer for ever, which would block other requests.
        const bool decided =
            reply || (!whole && resumed) || (reply.outcome.end == Outcome::Refused && call.decides(reply.outcome.code));
        if (decided) call.Forget(question);
        co_return reply;
    }

    bool Resumes(Question& question) const {
        if (const auto kept = Unanswered()) {
            Question again = question;
            again.request_id = kept->request_id;
            // The first try may have been paid at the old price.
            if constexpr (requires { again.price; }) again.price = kept->price;
            if (ToJson(*kept) == ToJson(again)) return question = std::move(again), true;
        }
        question.request_id = NewGuid();
        return false;
    }
    /// False if the request can't be stored. Then it isn't sent, since it would be lost after a restart.
    bool Keep(const Question& question) const {
        Preferences::Set(key, ToJson(question));
        if (Preferences::Flush()) return true;
        Preferences::Remove(key);
        return false;
    }
    /// Only if no newer request has replaced it.
    void Forget(const Question& question) const {
        const auto kept = Unanswered();
        if (kept && kept->request_id == question.request_id) Forget();
    }

    std::string procedure, account, key;
    Decides decides;
};

}  // namespace Vorlane
