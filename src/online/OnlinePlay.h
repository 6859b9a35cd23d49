#pragma once
// Finds and joins online matches: `The<OnlinePlay>()`. Screens only call one of its functions; the search window opens
// by itself, offers to cancel, and leads to the match.
//
//     The<OnlinePlay>().Search();                          // the ranked page's button
//     The<OnlinePlay>().Challenge(friendId, friendName);   // a friend's DÉFIER
//
// Each such call is an attempt to get into a match, and there is one at a time. A new attempt cancels the previous one,
// also on the server, and late answers to an older attempt are ignored.

#include <functional>
#include <map>
#include <set>
#include <string>

#include "online/LiveMatch.h"

namespace Vorlane {

/// The start and end of an online match, for the screens that show what it brought.
struct OnlineResult {
    OnlineStartMessage start;
    OnlineEndMessage end;

    bool Ranked() const { return !start.IsFriendly() && !start.IsTournament() && !start.IsAdventure(); }
    /// This player's rating change; null when there is none.
    const OnlineRatingChange* Rating() const;
};

class OnlinePlay : public Tracked {
public:
    enum class State {
        Idle,
        Connecting,
        Searching,  // or waiting for a challenged friend
        Joining,
        Found,  // this phone is in a match that has begun
        Failed
    };
    OnlinePlay();

    State Now() const { return InMatch() ? State::Found : state; }
    /// An attempt is under way that can still be cancelled.
    bool Waiting() const { return state == State::Connecting || state == State::Searching || state == State::Joining; }
    /// Not stored here: a match may end in many ways, and whoever holds none may always look for one.
    bool InMatch() const { return live.Start().has_value(); }
    /// The player is about to enter a match, or in one: nothing may open by itself.
    bool EntersMatch() const { return InMatch() || state == State::Joining; }
    /// The match was already running before the game was restarted.
    bool Resumed() const { return resumed; }
    /// Searching for any opponent: a friend's challenge may interrupt that.
    bool MayBeInterrupted() const { return state == State::Searching && wanted.friendName.empty(); }
    Event<> Changed;

    // --- starting a match; a version that is too old is refused with UpdateRequired ---
    // None of these starts while a match is being joined or played. An unfinished match from before a restart is
    // resumed instead: the call then returns Stale.

    /// Searches for an opponent of similar rating, or in the tournament with that id. Does nothing while an attempt is
    /// under way. The search window shows errors.
    void Search(std::string tournament = "");
    /// Ends when the challenge is sent; the search window then waits for the friend, and tells the player if nobody
    /// comes. Refusals have the server's code: "not_friends", "offline", "match_active". Replaces a search.
    Task<Outcome> Challenge(std::string friendId, std::string friendName);
    /// Ends when the challenger's match is joined, which then begins by itself. Refused with "match_gone" when it is
    /// too late. Replaces a search.
    Task<Outcome> Accept(FriendInviteMessage challenge);
    void Decline(std::string challengerId);
    /// The next match of a cup against computer teams. Refused with the server's code, or "match_active".
    Task<Outcome> PlayCup(std::string cup);
    /// Rejoins the match that was running when the game was killed, if there is one and the server can be reached.
    Task<> Resume();
    /// Cancels the current attempt. Does nothing once the opponent is found.
    void Stop();
    /// Explains the refusals that each of these may get. Empty for all others.
    static std::string Explain(const Outcome& outcome);

    // --- for the match ---

    /// Call when this phone can't load the match. If the server doesn't cancel it within `seconds`, this phone leaves
    /// it.
    Task<> ReportLoadingFailed(float seconds);
    /// Call when the server refuses to let this phone rejoin: it doesn't know the match any more, as after a restart,
    /// or another phone of the player has taken it over.
    void Abandon(const Outcome& refusal);
    /// The match was cancelled after the opponent was found. One from before a restart of the game has no `start`.
    Event<const LiveMatch::CancelledMatch&> Cancelled;
    /// Call when the match is over for this phone.
    void Leave();
    /// Set by the screens for progress and promotions. Runs between the end screen and leaving the match, which waits
    /// for it.
    static inline std::function<Task<>(OnlineResult)> ShowAfterEndScreen;

    // --- for the search window ---

    /// Whether the search window should be open. Accepting a challenge doesn't open it.
    bool WantsSearchWindow() const { return Waiting() && wanted.opensWindow; }
    /// The challenged friend's name; empty when searching for anybody.
    const std::string& Friend() const { return wanted.friendName; }
    const std::string& Tournament() const { return wanted.tournament; }
    /// The error text of the last attempt. Empty when the caller got the error instead.
    const std::string& Failure() const { return failure; }
    bool FailedByConnection() const;

private:
    // Each step of an attempt gets its number, and stops when that isn't the `currentAttempt` any more.
    struct Attempt {
        bool opensWindow = true;
        std::string tournament, friendId, friendName;

        bool operator==(const Attempt&) const = default;
    };
    bool MayBegin(bool mayReplaceSearch = false) const;
    Outcome RefuseToBegin();
    /// Cancels the current attempt and returns the new one's number.
    int Begin(Attempt next);
    void CancelAttempt();
    void Enter(State next);
    void Fail(std::string why = "");
    void NoteRefusal(const Outcome& refusal);
    Task<bool> Connect(int attempt);
    Outcome NotConnected(int attempt);
    Task<Outcome> JoinMatchOf(int attempt, Reply<MatchReply> reply);
    Task<Outcome> Join(int attempt, std::string match);
    Task<> Rejoin(int attempt);
    Task<> WatchForStart(int attempt);
    void HandleLiveMessage(std::string_view about, JsonView fields);
    void HandleNotice(const Notice& notice);
    void HandleCancelled(const LiveMatch::CancelledMatch& match);
    void HandleDisconnect();
    static int OwnTeam();

    // OnlinePlaySearch.cpp
    Task<> RunSearch(int attempt);
    Task<> SearchOn();
    bool IsSearching(int attempt) const {
        return attempt == currentAttempt && state == State::Searching && !live.Joined();
    }
    Task<> SearchUntil(int attempt, double seconds);
    Task<> EndForgottenSearch();
    Task<Outcome> PlaceTicket(int attempt, int ratingWindow);
    SearchTicket DescribeSearch(int ratingWindow) const;
    void DropTicket();
    Task<> AskForBot(int attempt);
    void JoinFoundMatch();
    Task<> JoinOpponent(int attempt, std::string match);
    void HandleLostOpponent(const Outcome& why);
    static std::string SearchError(const Outcome& outcome);
    static std::string SearchFailed();
    static std::string WhyDisconnected();
    static std::string OpenElsewhere();

    LiveMatch& live;
    State state = State::Idle;  // of the current attempt; Idle again once its match has begun
    int currentAttempt = 0;
    Attempt wanted;     // what the current attempt is for
    int rejoining = 0;  // the attempt that is returning to its match after a disconnect
    bool resumed = false;
    struct {
        std::optional<Attempt> wanted;
        double at = 0;
    } refusedElsewhere;           // the last attempt that failed because another phone of the player is in a match
    bool endsOtherMatch = false;  // the player tried the same again at once: the server may end the other match
    std::string failure;

    double searchBegan = 0;                    // with the first ticket
    std::string ticket;                        // waiting at the matchmaker now
    std::set<std::string> tickets;             // of this search: an older one may still find a match
    std::map<std::string, std::string> found;  // match ids by ticket
};

}  // namespace Vorlane
