#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "protocol/MatchStart.h"

namespace Vorlane {

/// What a search requires of an opponent, parsed from a query such as "+properties.mode:ranked +properties.rating:>=850
/// +properties.rating:<=1150".
struct SearchQuery {
    std::string mode, tournament;
    long long least = -1'000'000, most = 1'000'000;  // rating

    /// None when the text contains anything else.
    static std::optional<SearchQuery> Parse(std::string_view text);
};

/// Pairs up players who search for an opponent. Each must meet the other's query; the closest ratings are paired first,
/// then the longest waits.
class Matchmaker {
public:
    struct Ticket {
        std::string id, account;
        int channel = 0;  // the search ends when this channel closes
        std::string mode;
        std::optional<OnlineTournamentInfo> tournament;
        OnlineConfig config;  // of the match to create
        int protocol = 0, rating = 0;
        SearchQuery query;
        double since = 0;
        std::vector<std::string> usedUp;  // accounts with whom another match today doesn't count
        bool onlyComputer = false;        // finds nobody, so that the phone asks for a computer opponent

        std::string_view TournamentId() const { return tournament ? std::string_view(tournament->id) : ""; }
    };

    /// Replaces the account's previous ticket.
    void Add(Ticket ticket);
    /// Does nothing when the ticket has gone already.
    void Remove(const std::string& account, const std::string& id);
    /// False when it had none.
    bool RemoveAll(const std::string& account);
    void RemoveChannel(int channel);
    bool Any() const { return !tickets.empty(); }

    /// Removes and returns the tickets that are paired now.
    std::vector<std::pair<Ticket, Ticket>> Pair();

private:
    std::vector<Ticket> tickets;
};

}  // namespace Vorlane
