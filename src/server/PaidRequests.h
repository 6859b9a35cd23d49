#pragma once
#include <optional>
#include <string>

#include "server/Work.h"

namespace Vorlane {

/// Makes paid requests safe to repeat. A phone that got no answer asks again with the same id, perhaps days later: it
/// gets the stored answer and pays nothing. The answer is stored in the same transaction as the purchase.
struct PaidRequests {
    /// The stored answer for this id, if there is one. `parameters` is the request's content as text: refuses with
    /// "bad_request" when the id was used with others, or is malformed.
    template <class Answer>
    static std::optional<Answer> Find(Caller& caller, const std::string& kind, const std::string& id,
                                      const std::string& parameters) {
        const auto text = FindAnswer(caller, kind, id, parameters);
        return text ? FromJson<Answer>(*text) : std::nullopt;
    }
    static void Save(Caller& caller, const std::string& kind, const std::string& id, const std::string& parameters,
                     const std::string& answer);

private:
    static std::optional<std::string> FindAnswer(Caller& caller, const std::string& kind, const std::string& id,
                                                 const std::string& parameters);
};

}  // namespace Vorlane
