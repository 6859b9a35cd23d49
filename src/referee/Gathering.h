#pragma once
#include <string>
#include <vector>

namespace Vorlane {

/// A match before its start: who is expected, who has come, and how long the others wait. Times are seconds.
class Gathering {
public:
    enum class Kind {
        Found,      // two who searched: the computer takes the place of who doesn't come
        Challenge,  // the challenger, then the guest
        Computer    // one person
    };
    Gathering(Kind kind, std::vector<std::string> expected, double now);

    enum class State {
        Waiting,
        Complete,
        NeedsComputer,
        Off  // nobody waits any more: whoever is here goes home
    };
    State Look(double now) const;

    void Join(const std::string& account, double now);
    /// Its line has gone. It may come back.
    void Lose(const std::string& account, double now);
    /// It doesn't want to play any more.
    void Leave(const std::string& account, double now);
    /// The guest has said no. The challenger reads that before the match is taken away.
    void Decline(double now);

    bool Expects(const std::string& account) const { return Find(account) != nullptr; }
    bool IsDeclined() const { return declined; }
    /// A challenge that ended then: its host didn't want to wait for an answer.
    bool WasWithdrawn(double ended) const;
    bool IsHere(const std::string& account) const;
    Kind Which() const { return kind; }
    const std::string& Host() const { return guests.front().account; }

private:
    struct Expected {
        std::string account;
        bool here = false;
        double since = 0;  // it came, or went
    };
    const Expected* Find(const std::string& account) const;
    void Set(const std::string& account, bool here, double now);
    State LookAtFound(double now) const;
    State LookAtChallenge(double now) const;

    Kind kind;
    std::vector<Expected> guests;
    double begun, off;
    bool declined = false;
};

}  // namespace Vorlane
