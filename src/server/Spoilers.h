#pragma once
#include <map>
#include <string>

#include "referee/Matchmaker.h"
#include "server/Attempts.h"

namespace Vorlane {

/// Players who keep ending matches early, or never join them, spoil them for their opponents. They only meet the
/// computer for a while. Against somebody who uses many accounts, this also goes for networks from which many matches
/// are spoilt, measured by all that their players find: a mobile network or a school may have thousands. There, players
/// who usually play to the end are judged apart from new ones.
class Spoilers {
public:
    using Ticket = Matchmaker::Ticket;

    /// The players of this network who are judged together.
    static std::string GroupOf(const Ticket& ticket);
    void AddFound(const Ticket& one, const Ticket& other, int64_t now);
    void AddSpoilt(const std::string& account, const std::string& group, int64_t now);
    bool Include(const Ticket& ticket, int64_t now) const;

private:
    struct Matches {
        int found = 0, spoilt = 0;
    };
    Matches& MatchesOf(const std::string& group, int64_t now);

    Attempts quits;
    std::map<std::string, Matches> groups;
    int64_t hour = 0;  // in which `groups` were counted
};

}  // namespace Vorlane
