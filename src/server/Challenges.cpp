/*
 * Lets a player challenge a friend to a friendly match. Send opens a match for exactly these two
 * accounts and leaves the guest a notice with its id; Decline removes that notice, tells the host
 * and declines the match. The match itself is held by work.matches and the notice by the store, so
 * both have to be dealt with whenever a challenge ends.
 */
#include "server/Challenges.h"

#include "protocol/MatchSearch.h"
#include "server/Accounts.h"
#include "server/Notices.h"
#include "server/RunningMatches.h"

namespace Vorlane {
namespace {

constexpr Attempts::Limit ChallengesToOne{10, 10 * 60};  // each one notifies the other phone

// Without a row, Value is empty and compares unequal to Friends, so strangers count as not
// friends.
bool AreFriends(Work& work, const std::string& account, const std::string& other) {
    return work.store.Value<int>("SELECT state FROM friends WHERE account = ? AND other = ?", account, other) ==
           int(FriendState::Friends);
}

void SendChallengeNotice(Work& work, const std::string& from, const std::string& to, NoticeCode code,
                         const std::string& match) {
    const int team = work.store.Value<int>("SELECT team_id FROM accounts WHERE id = ?", from).value_or(0);
    SendNotice(work, to, code, "", ToJson(FriendInviteMessage{match, from, NameOf(work, from), team}), from);
}

}  // namespace

std::string Challenges::Send(Work& work, const std::string& host, const std::string& guest) {
    if (!AreFriends(work, host, guest)) throw Refusal{"not_friends"};
    // A repeated call gets the same match, before the checks below, so it sends no second notice.
    if (const auto open = work.matches.FindChallenge(host, guest)) return open->Setup().id;
    if (const auto theirs = work.matches.FindChallenge(guest, host)) {  // they challenged each other
        // The roles are swapped: here the host is the one who was notified, by the guest.
        DeleteNotices(work, host, guest);
        return theirs->Setup().id;
    }
    if (!work.live.IsOnline(guest)) throw Refusal{"offline"};
    if (work.matches.IsPlaying(guest)) throw Refusal{"match_active"};
    // The key names the two in order, so challenges in the other direction are limited separately.
    work.RefuseTooMany({{"challenges of " + host + " to " + guest, ChallengesToOne}});
    // Comes after all refusals, so that a refused challenge doesn't make the host quit anything.
    work.matches.Quit(host);
    const std::string match = work.matches.Open({.mode = "friendly",
                                                 .config = work.settings.matches.rules,
                                                 .kind = Lobby::Kind::Challenge,
                                                 .expected = {host, guest}});
    DeleteNotices(work, guest, host);  // of an earlier challenge that expired
    SendChallengeNotice(work, host, guest, NoticeCode::Challenge, match);
    return match;
}

void Challenges::Decline(Work& work, const std::string& guest, const std::string& host) {
    DeleteNotices(work, guest, host);
    const auto match = work.matches.FindChallenge(host, guest);
    // The notice is already gone by now, even if its match no longer exists.
    if (!match) return;
    SendChallengeNotice(work, guest, host, NoticeCode::ChallengeDeclined, match->Setup().id);
    match->Decline(work.matches.Now());
}

void Challenges::DeleteNoticeOf(Work& work, const MatchSetup& challenge) {
    // Send puts the host first and the guest last in `expected`. The id is searched in the
    // notice's JSON, so a notice of another challenge between the same two stays.
    work.store.Run("DELETE FROM notices WHERE sender = ? AND code = ? AND account = ? AND instr(content, ?)",
                   challenge.expected.front(), int(NoticeCode::Challenge), challenge.expected.back(), challenge.id);
}

void Challenges::DeleteNotices(Work& work, const std::string& guest, const std::string& host) {
    work.store.Run("DELETE FROM notices WHERE account = ? AND code = ? AND sender = ?", guest,
                   int(NoticeCode::Challenge), host);
}

}  // namespace Vorlane
