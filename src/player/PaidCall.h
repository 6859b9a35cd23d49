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
template <class Request>
class PaidCall {
public:
    using IsFinal = bool (*)(const std::string& refusal);

    /// False for errors that leave open whether the request was served: it stays stored.
    static bool IsUsuallyFinal(const std::string& refusal) {
        for (const char* code : {"error", "retry", "no_session", "ended", "too_many"})
            if (refusal == code) return false;
        return true;
    }

    PaidCall(std::string procedure, std::string_view name, IsFinal isFinal = &IsUsuallyFinal)
        : procedure(std::move(procedure)),
          account(The<BackendSession>().UserId()),
          key(std::string(name) + account),
          isFinal(isFinal) {}

    /// The stored unanswered request, if valid.
    std::optional<Request> Unanswered() const {
        auto request = FromJson<Request>(Preferences::Text(key));
        if (request && !IsGuid(request->request_id)) request.reset();
        return request;
    }
    void Forget() const {
        Preferences::Remove(key);
        Preferences::Flush();
    }

    /// Replaces a different unanswered request. An answer that isn't `complete` counts as "error".
    template <class Answer>
    Task<Reply<Answer>> Ask(Request request, std::function<bool(const Answer&)> complete = {}) const {
        return Run<Answer>(*this, std::move(request), std::move(complete));
    }

private:
    /// Has its own copy of the call: the caller's may be destroyed before the answer comes.
    template <class Answer>
    static Task<Reply<Answer>> Run(PaidCall call, Request request, std::function<bool(const Answer&)> complete) {
        if (call.account.empty()) co_return Outcome{Outcome::Offline};
        const bool isRetry = call.TakeStoredId(request);
        if (!isRetry && !call.Store(request)) co_return Outcome::FullDisk();
        auto reply = co_await Backend::Call<Answer>(call.procedure, request, RetryPolicy::ForPlayer());
        const bool incomplete = reply && complete && !complete(*reply);
        if (incomplete) reply.outcome = Outcome::Refusal("error");
        // A second incomplete answer is final: the server would repeat it for ever, which would block other requests.
        const bool decided = reply || (incomplete && isRetry) ||
                             (reply.outcome.end == Outcome::Refused && call.isFinal(reply.outcome.code));
        if (decided) call.Forget(request);
        co_return reply;
    }

    /// Sets the request's id. True if the same request is already stored: then it gets that one's id and price.
    bool TakeStoredId(Request& request) const {
        if (const auto stored = Unanswered()) {
            Request again = request;
            again.request_id = stored->request_id;
            // The first try may have been paid at the old price.
            if constexpr (requires { again.price; }) again.price = stored->price;
            if (ToJson(*stored) == ToJson(again)) {
                request = std::move(again);
                return true;
            }
        }
        request.request_id = NewGuid();
        return false;
    }
    /// False if the request can't be stored. Then it isn't sent, since it would be lost after a restart.
    bool Store(const Request& request) const {
        Preferences::Set(key, ToJson(request));
        if (Preferences::Flush()) return true;
        Preferences::Remove(key);
        return false;
    }
    /// Only if no newer request has replaced it.
    void Forget(const Request& request) const {
        const auto stored = Unanswered();
        if (stored && stored->request_id == request.request_id) Forget();
    }

    std::string procedure, account, key;
    IsFinal isFinal;
};

}  // namespace Vorlane
