#pragma once
#include <optional>
#include <string>

#include "server/Work.h"

namespace Vorlane {

/// Makes paid requests safe to repeat. A phone that got no answer asks again with the same id, perhaps days later: it
/// gets the stored answer and pays nothing. The answer is stored in the same transaction as the purchase.
struct PaidRequests {
    /// The stored answer for this id, if there is one. Refuses with "bad_request" when the id is malformed or was used
    /// for a different request.
    template <class Answer>
    static std::optional<Answer> Find(Caller& caller, const std::string& kind, const std::string& id,
                                      const std::string& question) {
        const auto text = FindText(caller, kind, id, question);
        return text ? FromJson<Answer>(*text) : std::nullopt;
    }
    static void Keep(Caller& caller, const std::string& kind, const std::string& id, const std::string& question,
                     const std::string& answer);

private:
    static std::optional<std::string> FindText(Caller& caller, const std::string& kind, const std::string& id,
                                               const std::string& question);
};

}  // namespace Vorlane
