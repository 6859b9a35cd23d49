/*
 * Pairs players who search at different times. Parse turns a query's text into limits and refuses
 * the whole text at the first term it can't read; a ticket carries those limits. Search compares a
 * new ticket with the waiting ones and either takes one out or joins them, so the list holds at
 * most one ticket per account.
 */
#include "referee/Matchmaker.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>
#include <utility>

#include "base/Text.h"

namespace Vorlane {
namespace {

using Ticket = Matchmaker::Ticket;

/// The value of a term such as "+properties.mode:ranked"; none when it is about another property.
std::optional<std::string> ValueOf(const std::string& term, const std::string& property) {
    const std::string start = "+properties." + property + ":";
    // An empty value counts as none, so ReadTerm refuses "+properties.mode:" as well.
    if (!term.starts_with(start) || term.size() == start.size()) return {};
    return term.substr(start.size());
}

bool IsWord(std::string_view text) {
    // The parameter is unsigned because std::isalnum is undefined for negative characters.
    return std::ranges::all_of(text, [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; });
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
    // A term can name only one property, so one valid word is enough. An unknown property gives
    // neither value and fails.
    return (mode && IsWord(*mode)) || (tournament && IsWord(*tournament));
}

bool Accepts(const Ticket& one, const Ticket& other) {
    const SearchQuery& query = one.query;
    // An empty tournament in the query accepts only tickets without a tournament id.
    return other.mode == query.mode && other.TournamentId() == query.tournament && other.rating >= query.least &&
           other.rating <= query.most;
}

/// Whether a match between them would count.
bool Counts(const Ticket& one, const Ticket& other) {
    return std::ranges::find(one.usedUp, other.account) == one.usedUp.end();
}

bool MayMeet(const Ticket& a, const Ticket& b) {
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
    // Tournament mode needs an id and ranked mode must have none: "ranked" with an id compares
    // false with false and is refused.
    if ((query.mode == "tournament") == query.tournament.empty()) return {};
    return query;
}

std::optional<Ticket> Matchmaker::Search(Ticket ticket, const Condition& condition) {
    RemoveAll(ticket.account);
    const auto order = [&](const Ticket& other) {
        // Pairs compare the distance first: for a rating of 1000, 970 beats 1040 (30 against 40).
        // Only at equal distances does the smaller since decide.
        return std::pair(std::abs(other.rating - ticket.rating), other.since);
    };
    auto best = tickets.end();
    for (auto other = tickets.begin(); other != tickets.end(); ++other)
        if ((best == tickets.end() || order(*other) < order(*best)) && MayMeet(ticket, *other) &&
            (!condition || condition(*other)))
            best = other;
    if (best == tickets.end()) {
        tickets.push_back(std::move(ticket));
        return {};
    }
    Ticket opponent = std::move(*best);
    tickets.erase(best);
    return opponent;
}
bool Matchmaker::Has(const std::string& account) const {
    return std::ranges::find(tickets, account, &Ticket::account) != tickets.end();
}
void Matchmaker::Remove(const std::string& account, const std::string& id) {
    // Both must match, so a late withdrawal of a replaced search leaves the account's newer ticket
    // alone.
    std::erase_if(tickets, [&](const Ticket& ticket) { return ticket.account == account && ticket.id == id; });
}
void Matchmaker::RemoveAll(const std::string& account) {
    std::erase_if(tickets, [&](const Ticket& ticket) { return ticket.account == account; });
}
void Matchmaker::RemoveChannel(int channel) {
    std::erase_if(tickets, [&](const Ticket& ticket) { return ticket.channel == channel; });
}

}  // namespace Vorlane
