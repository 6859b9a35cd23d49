/*
 * Remembers the answers to paid requests by account, kind and request id. A caller looks for a
 * stored answer first and, if there is none, does the work and saves its answer along with the
 * parameters, which later tell a repeat from a different request under the same id.
 */
#include "server/PaidRequests.h"

#include "base/Hash.h"

namespace Vorlane {

std::optional<std::string> PaidRequests::FindAnswer(Caller& caller, const std::string& kind, const std::string& id,
                                                    const std::string& parameters) {
    if (!IsGuid(id)) throw Refusal{"bad_request"};
    const auto row = caller.store.Row<std::string, std::string>(
        "SELECT question, answer FROM requests WHERE account = ? AND kind = ? AND request_id = ?", caller.account, kind,
        id);
    if (!row) return {};
    // The texts are compared exactly, so callers must write equal parameters in the same way each
    // time.
    if (std::get<0>(*row) != parameters) throw Refusal{"bad_request"};
    return std::get<1>(*row);
}

void PaidRequests::Save(Caller& caller, const std::string& kind, const std::string& id, const std::string& parameters,
                        const std::string& answer) {
    caller.store.Run("INSERT INTO requests VALUES (?, ?, ?, ?, ?, ?)", caller.account, kind, id, parameters, answer,
                     caller.now);
}

}  // namespace Vorlane
