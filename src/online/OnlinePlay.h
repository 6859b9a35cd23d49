#pragma once
// Finds and joins online matches: `The<OnlinePlay>()`. Screens only call one of its functions; the search window opens
// by itself, offers to cancel, and leads to the match.
//
//     The<OnlinePlay>().Search();                          // the ranked page's button
//     The<OnlinePlay>().Challenge(friendId, friendName);   // a friend's DÉFIER
//
// Each such request is a wish, and there is one at a time. A new wish cancels the previous one, also on the server, and
// late answers to an older wish are ignored.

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
        Found,  // the match is about to begin or running
        Failed
    };
    OnlinePlay();

    State Now() const { return state; }
    /// A wish is under way that can still be cancelled.
    bool Waiting() const { return state == State::Connecting || state == State::Searching || state == State::Joining; }
    bool InMatch() const { return state == State::Found; }
    /// The match was already running before the game was restarted.
    bool Resumed() const { return resumed; }
    /// Searching for any opponent: a friend's challenge may interrupt that.
    bool MayBeCalledAway() const { return state == State::Searching && friendName.empty(); }
    Event<> Changed;

    // --- starting a match; a version that is too old is refused with UpdateRequired ---
    // None of these starts while a match is being joined or played. An unfinished match from before a restart is
    // resumed first: the wish then ends as Stale.

    /// Searches for an opponent of similar rating, or in the tournament with that id. Does nothing while a wish is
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
    /// Cancels the current wish. Does nothing once the opponent is found.
    void Stop();

    // --- after a match ---

    /// Set by the screens for progress and promotions. Runs between the end screen and leaving the match, which waits
    /// for it.
    static inline std::function<Task<>(OnlineResult)> Farewell;

    // --- for the search window ---

    /// Whether the search window should be open. Accepting a challenge doesn't open it.
    bool OnStage() const { return Waiting() && staged; }
    /// The challenged friend's name; empty when searching for anybody.
    const std::string& Friend() const { return friendName; }
    const std::string& Tournament() const { return tournament; }
    /// The error text of the last wish. Empty when the caller got the error instead.
    const std::string& Failure() const { return failure; }
    bool BlamesConnection() const;
    /// Call when the match is over for this phone.
    void Leave();
    /// Call when this phone can't load the match. If the server doesn't cancel it within `seconds`, this phone leaves
    /// it.
    Task<> CallOff(float seconds);
    Event<bool> Cancelled;  // the match was cancelled after the opponent was found; true if it was ranked

private:
    // Each step of a wish gets the wish's number as `mine`, and stops when that isn't the current `wish` any more.
    struct Wish {
        bool staged = true;
        std::string tournament, friendId, friendName;
    };
    /// Whether a new wish may begin now. `overSearch`: it may replace a search.
    bool MayBegin(bool overSearch = false) const;
    int Begin(Wish what);
    void Withdraw();
    void Enter(State next);
    void Fail(std::string why = "");
    Task<bool> Connect(int mine);
    Outcome NotConnected(int mine);

    // MatchSearch.cpp
    Task<> Look(int mine);
    bool Looking(int mine) const { return mine == wish && state == State::Searching && !live.Joined(); }
    Task<> LookUntil(int mine, double moment);
    Task<Outcome> PlaceTicket(int mine, int ratingWindow);
    SearchTicket DescribeSearch(int ratingWindow) const;
    void DropTicket();
    Task<> AskForBot(int mine);
    void MeetFound();
    Task<> Meet(int mine, std::string match);
    static std::string ExplainSearch(const Outcome& outcome);
    static std::string SearchFailed();

    Task<Outcome> JoinGiven(int mine, Reply<MatchReply> reply);
    void HearLive(std::string_view about, JsonView fields);
    void HearNotice(const Notice& notice);
    void MatchCalledOff(std::optional<OnlineStartMessage> begun);
    void LineLost();
    Task<> ReturnToFriend(int mine);

    LiveMatch& live;
    State state = State::Idle;
    int wish = 0, returning = 0;  // `returning`: the wish that is rejoining a friend's challenge
    bool staged = false, resumed = false;
    bool playsElsewhere = false;  // the last search failed because another phone is in a match
    bool abandons = false;        // the player searched again after that: the server may end the other match
    std::string tournament, friendId, friendName, failure;

    std::string ticket;                        // waiting at the matchmaker now
    std::set<std::string> tickets;             // of this search: an older one may still find a match
    std::map<std::string, std::string> found;  // match ids by ticket
};

}  // namespace Vorlane
