#pragma once
#include <functional>
#include <map>
#include <string>

#include "base/Json.h"
#include "protocol/Accounts.h"
#include "protocol/ServerDoor.h"
#include "server/Work.h"

namespace Vorlane {

/// Everything that can be asked of the server, by name. A procedure is a function from one record to another:
///
///     WalletState Read(Caller& caller, const Nothing&);
///     procedures.Add("wallet_read", &Read);
class Procedures {
public:
    enum class Access {
        Players,           // a session, or 401
        PlayersAndGuests,  // a session that has ended is 401, none at all is fine
        Anybody            // sessions aren't looked at
    };

    struct Procedure {
        Access access;
        std::function<ServerAnswer(Caller&, const std::string& body)> act;
        std::function<ServerAnswer(const Refusal&)> refuse;
    };

    template <class Answer, class Question>
    void Add(std::string name, Answer (*act)(Caller&, const Question&), Access access = Access::Players) {
        all.emplace(std::move(name), Procedure{access,
                                               [act](Caller& caller, const std::string& body) -> ServerAnswer {
                                                   const auto question = FromJson<Question>(body.empty() ? "{}" : body);
                                                   if (!question) throw BadRequest();
                                                   return {200, ToJson(act(caller, *question))};
                                               },
                                               &Refuse<Answer>});
    }

    const Procedure* Find(const std::string& name) const {
        const auto found = all.find(name);
        return found == all.end() ? nullptr : &found->second;
    }

    /// The question isn't the record that the procedure takes: 400 for every kind of procedure.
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
