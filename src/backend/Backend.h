#pragma once
// The game's questions to its server. One line a call; what can go wrong comes back as the reply's outcome:
//
//     Task<Outcome> Wallet::Buy(std::string item) {
//         auto reply = co_await Backend::Call<WalletState>("shop_buy", BuyRequest{.id = std::move(item)});
//         if (reply) Put(*reply);                            // else offline, refused, or another account by now
//         co_return reply.outcome;
//     }

#include "backend/ServerCalls.h"
#include "base/Json.h"
#include "base/Outcome.h"
#include "protocol/Accounts.h"

namespace Vorlane {

class Backend {
public:
    /// The way to the server from now on: the one within the game, or the network's.
    static void Use(std::shared_ptr<ServerDoor> door);

    /// Waits for a sign-in under way, repeats what got lost, renews a session that ran out, and drops an answer that
    /// comes after a change of account. A refusal brings its value too, where the server sent one.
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
