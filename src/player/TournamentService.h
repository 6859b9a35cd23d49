#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "backend/Service.h"
#include "protocol/Tournaments.h"

namespace Vorlane {

/// Cups against the computer and leagues against other players: The<TournamentService>(). The server keeps their state.
class TournamentService : public Service<TournamentList> {
public:
    /// Null when it doesn't exist, or no longer.
    const Tournament* Find(std::string_view id) const;
    /// The server's time, which tournaments use, in Unix seconds.
    int64_t ServerNow() const;

    Task<Outcome> Join(std::string id);
    /// Saves a cup's squad and formation; with `restart`, for its next run.
    Task<Outcome> SaveFormation(std::string id, std::vector<std::string> squad, std::string formation, bool restart);

    static std::string Title(const Tournament& tournament);
    static std::string Description(const Tournament& tournament);
    /// Id of the cup's next computer team; 0 if unknown.
    static int OpponentOf(const Tournament& cup);
    static std::string StageName(std::string_view stage);
    /// Error text for the player; empty on success or when the account has changed.
    static std::string Explain(const Outcome& outcome);

private:
    Task<Reply<TournamentList>> Read() override;
    double clockOffset = 0;  // server time minus SleeplessClock, in seconds
};

}  // namespace Vorlane
