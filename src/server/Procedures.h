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

    struct Procedure {
        Access access;
        std::function<ServerAnswer(Caller&, const std::string& body)> run;
        std::function<ServerAnswer(const Refusal&)> refuse;
    };

    template <class Answer, class Request>
    void Add(std::string name, Answer (*run)(Caller&, const Request&), Access access = Access::Players) {
        all.emplace(std::move(name), Procedure{access,
                                               [run](Caller& caller, const std::string& body) -> ServerAnswer {
                                                   const auto request = FromJson<Request>(body.empty() ? "{}" : body);
                                                   if (!request) throw BadRequest();
                                                   return {200, ToJson(run(caller, *request))};
                                               },
                                               &Refuse<Answer>});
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
            return {200, ToJson(answer)};
        } else {
            return {refusal.status, ToJson(ServerError{refusal.error})};
        }
    }

    std::map<std::string, Procedure> all;
};

}  // namespace Vorlane
