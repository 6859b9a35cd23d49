#pragma once
// Sends requests to the game server. Failures come back as the reply's outcome:
//
//     Task<Outcome> Wallet::Buy(std::string item) {
//         auto reply = co_await Backend::Call<WalletState>("shop_buy", BuyRequest{.id = std::move(item)});
//         if (reply) Put(*reply);                            // else offline, refused, or the account changed
//         co_return reply.outcome;
//     }

#include "backend/ServerCalls.h"
#include "base/Json.h"
#include "base/Outcome.h"
#include "protocol/Accounts.h"

namespace Vorlane {

class Backend {
public:
    /// Selects the server: the one embedded in the game, or a remote one.
    static void Use(std::shared_ptr<ServerTransport> transport);

    /// Waits for a running sign-in, retries when no answer comes, renews an expired session, and drops a reply that
    /// arrives after an account change. A refusal has a value too if the server sent one.
    template <class Answer = Nothing, class Request = Nothing>
    static Task<Reply<Answer>> Call(std::string procedure, Request request = {}, RetryPolicy policy = {}) {
        const RawReply raw = co_await Send(procedure, ToJson(request), policy);
        Reply<Answer> reply(raw.outcome);
        if (raw.body.empty()) co_return reply;
        if (auto value = FromJson<Answer>(raw.body))
            reply.value = std::move(*value);
        else if (reply)
            reply.outcome = Unreadable(procedure);
        co_return reply;
    }

private:
    struct RawReply {
        Outcome outcome;
        std::string body;
    };
    static Task<RawReply> Send(std::string procedure, std::string body, RetryPolicy policy);
    static RawReply ReadAnswer(const std::string& procedure, ServerAnswer answer, const RetryPolicy& policy);
    static Outcome Unreadable(const std::string& procedure);
};

}  // namespace Vorlane
