#pragma once
#include <map>
#include <string>

#include "referee/Matchmaker.h"
#include "server/Attempts.h"

namespace Vorlane {

/// Players who keep ending matches early, or never join them, spoil them for their opponents. They only meet the
/// computer for a while. Somebody may use many accounts, so this also goes for networks that spoil nearly all of their
/// matches. Thousands of strangers may share an address, and many new players leave their first match: that alone must
/// never count against a network. There, players who usually play to the end are judged apart from new ones, and what
/// they do to each other apart from what they do to strangers.
class Spoilers {
public:
    using Ticket = Matchmaker::Ticket;

    bool MayMeet(const Ticket& one, const Ticket& other, int64_t now);
    /// With whom a player who meets this opponent is judged.
    static std::string GroupOf(const Ticket& player, const Ticket& opponent);

    // Report each match that two players find, by group: when it is found, and who spoilt it.
    void AddFound(const std::string& group);
    void AddSpoilt(const std::string& group, const std::string& account, int64_t now);

private:
    struct Matches {
        int found = 0, spoilt = 0;
    };
    void ForgetOld(int64_t now);
    bool IsBad(const std::string& group) const;

    Attempts quits;
    std::map<std::string, Matches> groups;
    int64_t hour = 0;
};

}  // namespace Vorlane
