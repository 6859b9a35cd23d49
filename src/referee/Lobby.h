#pragma once
#include <string>
#include <vector>

namespace Vorlane {

/// Waits for the players of a match before it starts, and decides how long. Times are seconds.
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
        Cancelled  // waiting is over: cancel the match
    };
    State StateAt(double now) const;

    void Join(const std::string& account, double now) { SetHere(account, true, now); }
    /// The phone has disconnected and may reconnect.
    void HandleDisconnect(const std::string& account, double now) { SetHere(account, false, now); }
    /// The player doesn't want to play any more.
    void Leave(const std::string& account, double now);
    /// The guest has declined. The match ends a few seconds later, so that the challenger sees the refusal first.
    void Decline(double now);

    bool Expects(const std::string& account) const { return Find(account) != nullptr; }
    bool IsDeclined() const { return declined; }
    /// Whether a challenge that ended at that time was withdrawn or declined, not missed.
    bool EndedEarly(double ended) const;
    bool IsHere(const std::string& account) const;
    Kind MatchKind() const { return kind; }
    /// The challenger.
    const std::string& Host() const { return players.front().account; }

private:
    struct Player {
        std::string account;
        bool here = false;
        double since = 0;  // when the player joined or left
    };
    const Player* Find(const std::string& account) const;
    void SetHere(const std::string& account, bool here, double now);
    State FoundState(double now) const;
    State ChallengeState(double now) const;

    Kind kind;
    std::vector<Player> players;
    double opened, closes;
    bool declined = false;
};

}  // namespace Vorlane
