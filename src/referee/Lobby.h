#pragma once
#include <string>
#include <vector>

namespace Vorlane {

/// Waits for the players of a match before it starts, and decides how long the others wait. Times are seconds.
class Lobby {
public:
    enum class Kind {
        Found,      // two who searched; the computer replaces one who doesn't come
        Challenge,  // the challenger, then the guest
        Computer    // one player
    };
    Lobby(Kind kind, std::vector<std::string> expected, double now);

    enum class State {
        Waiting,
        Complete,
        NeedsComputer,
        Off  // waiting is over: cancel the match
    };
    State Look(double now) const;

    void Join(const std::string& account, double now);
    /// The phone has disconnected and may reconnect.
    void Lose(const std::string& account, double now);
    /// The player doesn't want to play any more.
    void Leave(const std::string& account, double now);
    /// The guest has declined. The match ends a few seconds later, so that the challenger sees the refusal first.
    void Decline(double now);

    bool Expects(const std::string& account) const { return Find(account) != nullptr; }
    bool IsDeclined() const { return declined; }
    /// Whether a challenge that ended at that time was withdrawn by its host.
    bool WasWithdrawn(double ended) const;
    bool IsHere(const std::string& account) const;
    Kind Which() const { return kind; }
    const std::string& Host() const { return guests.front().account; }

private:
    struct Expected {
        std::string account;
        bool here = false;
        double since = 0;  // when it came or went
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
