#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "backend/Service.h"
#include "protocol/Tournaments.h"

namespace Vorlane {

/// Cups against computer teams and leagues against people: The<TournamentService>(). The server says how they stand.
class TournamentService : public Service<TournamentList> {
public:
    /// Null for one that isn't there, or no longer.
    const Tournament* Find(std::string_view id) const;
    /// The clock that tournaments go by, in Unix seconds.
    int64_t ServerNow() const;

    Task<Outcome> Join(std::string id);
    /// Who plays a cup; with `restart` in its next run.
    Task<Outcome> SaveFormation(std::string id, std::vector<std::string> squad, std::string formation, bool restart);

    static std::string Title(const Tournament& tournament);
    static std::string Description(const Tournament& tournament);
    /// The computer team that a cup brings next; 0 when it isn't known.
    static int OpponentOf(const Tournament& cup);
    static std::string StageName(std::string_view stage);
    /// Why it didn't work, in the player's words; empty when nobody needs to know.
    static std::string Explain(const Outcome& outcome);

private:
    Task<Reply<TournamentList>> Read() override;
    double ahead = 0;  // the server's clock before the SleeplessClock
};

}  // namespace Vorlane
