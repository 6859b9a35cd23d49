#include "referee/Matchmaker.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <sstream>
#include <tuple>

namespace Vorlane {
namespace {

using Ticket = Matchmaker::Ticket;

/// The value of a term such as "+properties.mode:ranked"; none when it is about another property.
std::optional<std::string> ValueOf(const std::string& term, const std::string& property) {
    const std::string start = "+properties." + property + ":";
    if (!term.starts_with(start) || term.size() == start.size()) return {};
    return term.substr(start.size());
}

bool IsWord(std::string_view text) {
    return std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; });
}

bool ReadNumber(std::string_view text, long long& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

bool ReadTerm(const std::string& term, SearchQuery& query) {
    if (const auto bound = ValueOf(term, "rating")) {
        const std::string_view text = *bound;
        if (text.starts_with(">=")) return ReadNumber(text.substr(2), query.least);
        return text.starts_with("<=") && ReadNumber(text.substr(2), query.most);
    }
    const auto mode = ValueOf(term, "mode"), tournament = ValueOf(term, "tournament");
    if (mode) query.mode = *mode;
    if (tournament) query.tournament = *tournament;
    return (mode && IsWord(*mode)) || (tournament && IsWord(*tournament));
}

bool Accepts(const Ticket& one, const Ticket& other) {
    const SearchQuery& query = one.query;
    return other.mode == query.mode && other.TournamentId() == query.tournament && other.rating >= query.least &&
           other.rating <= query.most;
}

/// Whether a match between them would count.
bool Counts(const Ticket& one, const Ticket& other) {
    return std::ranges::find(one.usedUp, other.account) == one.usedUp.end();
}

bool MayMeet(const Ticket& a, const Ticket& b) {
    if (a.onlyComputer || b.onlyComputer) return false;
    return a.protocol == b.protocol && a.account != b.account && Accepts(a, b) && Accepts(b, a) && Counts(a, b) &&
           Counts(b, a);
}

}  // namespace

std::optional<SearchQuery> SearchQuery::Parse(std::string_view text) {
    SearchQuery query;
    std::istringstream terms{std::string(text)};
    for (std::string term; terms >> term;)
        if (!ReadTerm(term, query)) return {};
    if (query.mode != "ranked" && query.mode != "tournament") return {};
    if ((query.mode == "tournament") == query.tournament.empty()) return {};
    return query;
}

void Matchmaker::Add(Ticket ticket) {
    RemoveAll(ticket.account);
    tickets.push_back(std::move(ticket));
}
void Matchmaker::Remove(const std::string& account, const std::string& id) {
    std::erase_if(tickets, [&](const Ticket& ticket) { return ticket.account == account && ticket.id == id; });
}
bool Matchmaker::RemoveAll(const std::string& account) {
    return std::erase_if(tickets, [&](const Ticket& ticket) { return ticket.account == account; }) > 0;
}
void Matchmaker::RemoveChannel(int channel) {
    std::erase_if(tickets, [&](const Ticket& ticket) { return ticket.channel == channel; });
}

std::vector<std::pair<Ticket, Ticket>> Matchmaker::Pair() {
    constexpr size_t Neighbours = 16;  // nearest ratings to compare with: comparing all pairs would take too long
    std::ranges::sort(tickets, {}, [](const Ticket& ticket) {
        return std::tuple(std::string_view(ticket.mode), ticket.TournamentId(), ticket.protocol, ticket.rating);
    });
    struct Candidate {
        int ratingDifference;
        double since;
        size_t first, second;  // indices of both tickets
    };
    std::vector<Candidate> candidates;
    for (size_t i = 0; i < tickets.size(); ++i)
        for (size_t j = i + 1; j < std::min(tickets.size(), i + 1 + Neighbours); ++j)
            if (MayMeet(tickets[i], tickets[j]))
                candidates.push_back({std::abs(tickets[i].rating - tickets[j].rating),
                                      std::min(tickets[i].since, tickets[j].since), i, j});
    std::ranges::sort(candidates, {}, [](const Candidate& c) { return std::pair(c.ratingDifference, c.since); });

    std::vector<std::pair<Ticket, Ticket>> pairs;
    std::vector<std::string> paired;  // accounts
    const auto isPaired = [&](const Ticket& ticket) {
        return std::ranges::find(paired, ticket.account) != paired.end();
    };
    for (const Candidate& candidate : candidates) {
        const Ticket &first = tickets[candidate.first], &second = tickets[candidate.second];
        if (isPaired(first) || isPaired(second)) continue;
        paired.insert(paired.end(), {first.account, second.account});
        pairs.emplace_back(first, second);
    }
    std::erase_if(tickets, isPaired);
    return pairs;
}

}  // namespace Vorlane
