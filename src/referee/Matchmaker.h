#pragma once
#include <functional>
#include <optional>
#include <string>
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

/// Finds opponents. Each player must meet the other's query; the closest rating is best, then the longest wait.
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
        std::string address;              // of the phone's network
        bool reliable = true;             // usually plays matches to the end

        std::string_view TournamentId() const { return tournament ? std::string_view(tournament->id) : ""; }
    };

    using Condition = std::function<bool(const Ticket&)>;
    /// Removes and returns the best opponent's ticket. If there is none that also meets `condition`, keeps this ticket
    /// for later searches. It replaces the account's previous one.
    std::optional<Ticket> Search(Ticket ticket, const Condition& condition = {});
    /// Does nothing when the ticket has gone already.
    void Remove(const std::string& account, const std::string& id);
    void RemoveAll(const std::string& account);
    void RemoveChannel(int channel);
    bool Any() const { return !tickets.empty(); }
    bool Has(const std::string& account) const;

private:
    std::vector<Ticket> tickets;
};

}  // namespace Vorlane
