#pragma once
#include <optional>
#include <string>

#include "server/Work.h"

namespace Vorlane {

/// A phone that paid and heard nothing asks again under the same id, perhaps days later: it gets what it paid for then,
/// and pays nothing. Kept in the same transaction as what they paid for.
struct PaidRequests {
    /// The first answer under this id. Refuses with "bad_request" what is no id, or was another question then.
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
