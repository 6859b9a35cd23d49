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
    template <class Answer = Nothing, class Question = Nothing>
    static Task<Reply<Answer>> Call(std::string procedure, Question question = {}, Patience patience = {}) {
        const Heard heard = co_await Ask(procedure, ToJson(question), patience);
        Reply<Answer> reply(heard.outcome);
        if (heard.body.empty()) co_return reply;
        if (auto value = FromJson<Answer>(heard.body))
            reply.value = std::move(*value);
        else if (reply)
            reply.outcome = Unreadable(procedure);
        co_return reply;
    }

private:
    struct Heard {
        Outcome outcome;
        std::string body;
    };
    static Task<Heard> Ask(std::string procedure, std::string body, Patience patience);
    static Heard Judge(const std::string& procedure, ServerAnswer answer, const Patience& patience);
    static Outcome Unreadable(const std::string& procedure);
};

}  // namespace Vorlane
