#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "protocol/MatchStart.h"

namespace Vorlane {

/// What a search wants of the other one, out of its query's text:
/// "+properties.mode:ranked +properties.rating:>=850 +properties.rating:<=1150".
struct SearchQuery {
    std::string mode, tournament;
    long long least = -1'000'000, most = 1'000'000;  // rating

    /// None for anything that isn't exactly such terms.
    static std::optional<SearchQuery> Parse(std::string_view text);
};

/// Brings together who searches. Each must accept the other; the closest ratings meet first, then who has waited
/// longest.
class Matchmaker {
public:
    struct Ticket {
        std::string id, account;
        int channel = 0;  // it ends with that one
        std::string mode;
        std::optional<OnlineTournamentInfo> tournament;
        OnlineConfig config;  // of the match that it may become
        int protocol = 0, rating = 0;
        SearchQuery query;
        double since = 0;

        std::string_view TournamentId() const { return tournament ? std::string_view(tournament->id) : ""; }
    };

    /// In place of the one that the account had.
    void Add(Ticket ticket);
    /// Gone already is fine.
    void Remove(const std::string& account, const std::string& id);
    /// False when it had none.
    bool RemoveAll(const std::string& account);
    void RemoveChannel(int channel);
    bool Any() const { return !tickets.empty(); }

    /// Those who meet now; their tickets are gone.
    std::vector<std::pair<Ticket, Ticket>> Pair();

private:
    std::vector<Ticket> tickets;
};

}  // namespace Vorlane
