#pragma once
// From the wish to meet somebody to the pitch: `The<OnlinePlay>()`. Screens only say what the player wants; the stage
// with both sides comes up by itself, waits, offers the way back and leads to the match.
//
//     The<OnlinePlay>().Search();                          // the ranked page's button
//     The<OnlinePlay>().Challenge(friendId, friendName);   // a friend's DÉFIER
//
// There is one wish at a time. A new one withdraws what was under way, also on the server, and what belongs to an older
// wish and comes late changes nothing.

#include <functional>
#include <map>
#include <set>
#include <string>

#include "online/LiveMatch.h"

namespace Vorlane {

/// How an online match ended, for those who show what it brought.
struct OnlineResult {
    OnlineStartMessage start;
    OnlineEndMessage end;

    bool Ranked() const { return !start.IsFriendly() && !start.IsTournament() && !start.IsAdventure(); }
    /// Of this phone's side; null when the match changed no rating.
    const OnlineRatingChange* Rating() const;
};

class OnlinePlay : public Tracked {
public:
    enum class State {
        Idle,
        Connecting,
        Searching,  // or waiting for the friend who was challenged
        Joining,
        Found,  // the match is about to begin, or under way
        Failed
    };
    OnlinePlay();

    State Now() const { return state; }
    /// Something is under way that can still be called off.
    bool Waiting() const { return state == State::Connecting || state == State::Searching || state == State::Joining; }
    bool InMatch() const { return state == State::Found; }
    /// The match goes on since before the game was killed.
    bool Resumed() const { return resumed; }
    /// Looks for anybody: whoever is challenged meanwhile may take that instead.
    bool MayBeCalledAway() const { return state == State::Searching && friendName.empty(); }
    Event<> Changed;

    // --- what the player wants; a game that is too old is refused with UpdateRequired ---
    // None of these begins while a match is joined or played. A match that was being played when the game was killed
    // comes first: the wish then ends as Stale.

    /// Somebody about as good; with the id of a tournament, somebody in it. Nothing while a wish is under way. The
    /// stage tells when nothing came of it.
    void Search(std::string tournament = "");
    /// Done once the challenge is out: then the stage waits for the friend, and tells if nobody comes. Refused with
    /// the server's code: "not_friends", "offline", "match_active". A search gives way to it.
    Task<Outcome> Challenge(std::string friendId, std::string friendName);
    /// Done once the challenger's match is joined: it begins by itself. "match_gone": too late. A search gives way.
    Task<Outcome> Accept(FriendInviteMessage challenge);
    void Decline(std::string challengerId);
    /// The next match of a cup against computer teams. Refused with the server's code, or "match_active".
    Task<Outcome> PlayCup(std::string cup);
    /// Into the match that was being played when the game was killed, if there is one and the server can be asked.
    Task<> Resume();
    /// Back out of any of these. Nothing once the opponent is found.
    void Stop();

    // --- after a match ---

    /// Filled by whoever shows progress and promotions. It runs between the end screen and the way on, which waits.
    static inline std::function<Task<>(OnlineResult)> Farewell;

    // --- for the stage ---

    /// Whether the player is to see the search. Who accepts a challenge stays where it was read.
    bool OnStage() const { return Waiting() && staged; }
    /// Who was asked for by name; empty: anybody.
    const std::string& Friend() const { return friendName; }
    const std::string& Tournament() const { return tournament; }
    /// Why nothing came of it, in the player's words. Empty where the caller hears it.
    const std::string& Failure() const { return failure; }
    bool BlamesConnection() const;
    /// The match is over for this phone.
    void Leave();
    /// This phone can't show the match: the server has so many seconds to call it off itself.
    Task<> CallOff(float seconds);
    Event<bool> Cancelled;  // after the opponent was found, for nobody's fault; whether it was ranked

private:
    // Each step of a wish knows which wish it belongs to, and ends when that isn't the present one any more.
    struct Wish {
        bool staged = true;
        std::string tournament, friendId, friendName;
    };
    /// Whether a new wish may begin now. `overSearch`: what is still searched for may be given up for it.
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
    int wish = 0, returning = 0;  // `returning`: the wish that is looking for its way back to a friend's challenge
    bool staged = false, resumed = false;
    bool playsElsewhere = false;  // the player was told that another phone is in a match
    bool abandons = false;        // and searches here all the same
    std::string tournament, friendId, friendName, failure;

    std::string ticket;                        // that waits for somebody now
    std::set<std::string> tickets;             // all of this search: one may be met while the next is placed
    std::map<std::string, std::string> found;  // matches by ticket
};

}  // namespace Vorlane
