#pragma once
#include <functional>
#include <map>
#include <string>

#include "base/Json.h"
#include "protocol/Accounts.h"
#include "protocol/ServerTransport.h"
#include "server/Work.h"

namespace Vorlane {

/// All procedures of the server, by name. A procedure is a function from one record to another:
///
///     WalletState Read(Caller& caller, const Nothing&);
///     procedures.Add("wallet_read", &Read);
class Procedures {
public:
    enum class Access {
        Players,           // needs a session, else 401
        PlayersAndGuests,  // no session is fine, but one that has ended is 401
        Anybody            // sessions are ignored
    };

    /// A call whose body has been read. It may run several times: see SlowHashes.
    using Request = std::function<ServerAnswer(Caller&)>;

    struct Procedure {
        Access access;
        /// Outside the store's lock, since other calls would wait for it. Throws BadRequest.
        std::function<Request(const std::string& body)> read;
        std::function<ServerAnswer(const Refusal&)> refuse;
    };

    template <class Answer, class Question>
    void Add(std::string name, Answer (*run)(Caller&, const Question&), Access access = Access::Players) {
        const auto read = [run](const std::string& body) -> Request {
            auto question = FromJson<Question>(body.empty() ? "{}" : body);
            if (!question) throw BadRequest();
            return [run, question = std::move(*question)](Caller& caller) {
                return ServerAnswer{200, ToJson(run(caller, question))};
            };
        };
        all.emplace(std::move(name), Procedure{access, read, &Refuse<Answer>});
    }

    const Procedure* Find(const std::string& name) const {
        const auto found = all.find(name);
        return found == all.end() ? nullptr : &found->second;
    }

    /// The body can't be read as the procedure's request record. Always answered with 400.
    struct BadRequest {};

private:
    template <class Answer>
    static ServerAnswer Refuse(const Refusal& refusal) {
        if constexpr (requires(Answer answer) { answer.ok = false, answer.error = ""; }) {
            Answer answer;
            answer.error = refusal.error;
            if constexpr (requires { answer.seconds = 0; }) answer.seconds = refusal.seconds;
            return {200, ToJson(answer)};
        } else {
            return {refusal.status, ToJson(ServerError{refusal.error})};
        }
    }

    std::map<std::string, Procedure> all;
};

}  // namespace Vorlane
