#include "online/OnlinePlay.h"

#include <algorithm>

#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "online/VersionCheck.h"
#include "player/DataManager.h"
#include "protocol/MatchTimes.h"

namespace Vorlane {

static const Outcome offline{Outcome::Offline}, superseded{Outcome::Stale};

const OnlineRatingChange* OnlineResult::Rating() const {
    if (!end.ratings) return nullptr;
    const auto change = std::ranges::find(*end.ratings, start.slot, &OnlineRatingChange::slot);
    return change == end.ratings->end() ? nullptr : &*change;
}

OnlinePlay::OnlinePlay() : live(The<LiveMatch>()) {
    live.Started.Add(this, [this] { Enter(State::Idle); });
    live.Cancelled.Add(this, &OnlinePlay::HandleCancelled);
    auto& channel = The<LiveChannel>();
    channel.MessageReceived.Add(this, &OnlinePlay::HandleLiveMessage);
    channel.OnDisconnected.Add(this, &OnlinePlay::HandleDisconnect);
    The<BackendSession>().AccountChanging.Add(this, [this] {
        if (InMatch()) live.Suspend();  // signed out by the server: after the next login, home resumes the match
        CancelAttempt();
        refusedElsewhere = {};
        Enter(State::Idle);
    });
}

// --- one attempt at a time ---

bool OnlinePlay::MayBegin(bool mayReplaceSearch) const {
    return !InMatch() && state != State::Joining && (mayReplaceSearch || !Waiting());
}

/// An unfinished match that is being resumed is shown in the search window.
Outcome OnlinePlay::RefuseToBegin() {
    if (!resumed || !Waiting()) return Outcome::Refusal("match_active");
    wanted.opensWindow = true;
    Changed();
    return superseded;
}

int OnlinePlay::Begin(Attempt next) {
    CancelAttempt();
    constexpr float remembered = 20;  // seconds: later, the other phone may be in another match
    endsOtherMatch = refusedElsewhere.wanted == next && Time::RealNow() - refusedElsewhere.at < remembered;
    refusedElsewhere = {};
    wanted = std::move(next);
    failure.clear();
    Enter(State::Connecting);
    return currentAttempt;
}

void OnlinePlay::CancelAttempt() {
    ++currentAttempt;
    DropTicket();
    tickets.clear();
    found.clear();
    live.Leave();
    resumed = false;
    wanted = {};
}

void OnlinePlay::Enter(State next) {
    state = next;
    Changed();  // also in the same state: the attempt may be another one, or a match has begun or ended
}

void OnlinePlay::Fail(std::string why) {
    CancelAttempt();
    failure = std::move(why);
    Enter(State::Failed);
}

/// Call before Fail, which forgets what the attempt was for.
void OnlinePlay::NoteRefusal(const Outcome& refusal) {
    The<VersionCheck>().DemandsUpdate(refusal.code);
    if (refusal.code == PlaysElsewhere) refusedElsewhere = {wanted, Time::RealNow()};
}

void OnlinePlay::Stop() {
    if (!Waiting()) return;
    CancelAttempt();
    Enter(State::Idle);
}

void OnlinePlay::Leave() {
    if (!InMatch()) return;
    CancelAttempt();
    Enter(State::Idle);
}

Task<> OnlinePlay::ReportLoadingFailed(float seconds) {
    const int attempt = currentAttempt;
    live.Send(OnlineOp::LoadingFailed);
    co_await Delay(seconds);
    if (attempt == currentAttempt && InMatch()) HandleCancelled(live.IfCancelled());
}

/// Checks the version and the connection. False if one fails, or if another attempt has replaced this one. An
/// unfinished match is resumed instead, because the server would end it for a new one.
Task<bool> OnlinePlay::Connect(int attempt) {
    const bool allowed = co_await The<VersionCheck>().Allowed();
    if (!allowed || attempt != currentAttempt) co_return false;
    const bool connected = co_await The<LiveChannel>().ReconnectNow();
    if (!connected || attempt != currentAttempt) co_return false;
    if (LiveMatch::Unfinished().empty()) co_return true;
    resumed = true;
    const Outcome rejoined = co_await live.Resume();
    if (attempt != currentAttempt) co_return false;
    if (rejoined.end == Outcome::Refused) {  // the old match has ended
        resumed = false;
        co_return true;
    }
    if (!rejoined) co_return false;
    ++currentAttempt;  // ends the caller's attempt
    if (!InMatch()) Enter(State::Joining);
    WatchForStart(currentAttempt);
    co_return false;
}

Outcome OnlinePlay::NotConnected(int attempt) {
    if (attempt != currentAttempt) return superseded;
    Fail();
    return The<VersionCheck>().Failure() == VersionCheck::UpdateRequiredText() ? Outcome::Refusal(UpdateRequired)
                                                                               : offline;
}

int OnlinePlay::OwnTeam() {
    const ProfileData* profile = The<DataManager>().ProfilActu();
    return profile ? profile->idEquipe : 0;
}

// --- friends and cups: the server names the match ---

Task<Outcome> OnlinePlay::Challenge(std::string id, std::string name) {
    if (!MayBegin(true)) co_return RefuseToBegin();
    const int attempt = Begin({.friendId = id, .friendName = std::move(name)});
    if (!co_await Connect(attempt)) co_return NotConnected(attempt);
    auto request = VersionCheck::FromThisGame<InviteRequest>();
    request.user_id = std::move(id);
    request.team_id = OwnTeam();
    request.abandons = endsOtherMatch;
    const auto outcome = co_await JoinMatchOf(
        attempt, co_await Backend::Call<MatchReply>("friend_invite", std::move(request), RetryPolicy::ForPlayer()));
    if (outcome && !InMatch()) Enter(State::Searching);
    co_return outcome;
}

Task<Outcome> OnlinePlay::Accept(FriendInviteMessage challenge) {
    if (!MayBegin(true)) co_return RefuseToBegin();
    const int attempt = Begin({.opensWindow = false});
    if (!co_await Connect(attempt)) co_return NotConnected(attempt);
    co_return co_await JoinMatchOf(attempt, MatchReply{.ok = true, .match_id = std::move(challenge.match_id)});
}

void OnlinePlay::Decline(std::string challengerId) {
    auto request = VersionCheck::FromThisGame<InviteRequest>();
    request.user_id = std::move(challengerId);
    if (!request.user_id.empty()) Backend::Call("friend_decline", std::move(request));
}

Task<Outcome> OnlinePlay::PlayCup(std::string cup) {
    if (!MayBegin()) co_return RefuseToBegin();
    const int attempt = Begin({.tournament = cup});
    if (!co_await Connect(attempt)) co_return NotConnected(attempt);
    auto request = VersionCheck::FromThisGame<CpuCupRequest>();
    request.id = std::move(cup);
    request.team_id = OwnTeam();
    request.abandons = endsOtherMatch;
    co_return co_await JoinMatchOf(attempt, co_await Backend::Call<MatchReply>(
                                                "cpu_tournament_play", std::move(request), RetryPolicy::ForPlayer()));
}

Task<> OnlinePlay::Resume() {
    if (!MayBegin() || LiveMatch::Unfinished().empty()) co_return;
    CancelAttempt();
    wanted.opensWindow = false;
    resumed = true;
    const int attempt = currentAttempt;
    Enter(State::Joining);
    const Outcome outcome = co_await live.Resume();
    if (attempt != currentAttempt) co_return;
    if (outcome) co_return void(WatchForStart(attempt));
    Enter(State::Idle);
    if (outcome.end == Outcome::Refused && outcome.code != "forgotten")
        Cancelled({.played = true, .elsewhere = outcome.code == PlaysElsewhere});
}

Task<Outcome> OnlinePlay::JoinMatchOf(int attempt, Reply<MatchReply> reply) {
    if (attempt != currentAttempt) {
        // The player has cancelled: tell the server, so that the opponent doesn't wait.
        if (reply) The<LiveChannel>().Send("leave", LiveLeave{.match = reply->match_id});
        co_return superseded;
    }
    Outcome outcome = reply.outcome;
    if (outcome && reply->match_id.empty()) outcome = Outcome::Refusal("match_gone");
    if (outcome) outcome = co_await Join(attempt, reply->match_id);
    if (attempt != currentAttempt) co_return superseded;
    if (outcome) co_return outcome;
    NoteRefusal(outcome);
    LogWarning("[OnlineMatchSession] Match refusé par le serveur : " + outcome.code);
    Fail();
    co_return outcome;
}

// --- events from the server ---

void OnlinePlay::HandleLiveMessage(std::string_view about, JsonView fields) {
    if (about == "found") {
        const std::string *foundTicket = fields["ticket"].Text(), *match = fields["match"].Text();
        if (!foundTicket || !match) return;
        found[*foundTicket] = *match;
        JoinFoundMatch();
    } else if (about == "notice") {
        LiveNotice message;
        if (JsonDetail::Read(fields, message)) HandleNotice(message.notice);
    }
}

void OnlinePlay::HandleNotice(const Notice& notice) {
    if (NoticeCode(notice.code) != NoticeCode::ChallengeDeclined || !Waiting()) return;
    auto about = FromJson<FriendInviteMessage>(notice.content).value_or(FriendInviteMessage{});
    if (about.from_id.empty()) about.from_id = notice.sender_id;
    if (about.from_id != wanted.friendId) return;
    Fail(about.from.empty() ? Texts::Get("Friends_Declined_Unknown", "Ton ami a refusé le défi.")
                            : Texts::Get("Friends_Declined", "{0} a refusé le défi.", {about.from}));
}

void OnlinePlay::Abandon(const Outcome& refusal) {
    auto match = live.IfCancelled();
    match.elsewhere = refusal.code == PlaysElsewhere;
    HandleCancelled(match);
}

void OnlinePlay::HandleCancelled(const LiveMatch::CancelledMatch& match) {
    if (!match.start) return HandleLostOpponent(Outcome::Refusal("match_gone"));
    CancelAttempt();
    Enter(State::Idle);
    Cancelled(match);
}

void OnlinePlay::HandleDisconnect() {
    if (state != State::Searching && state != State::Joining) return;
    if (resumed) {
        Fail(WhyDisconnected());  // home tries again
    } else if (live.Joined()) {
        Rejoin(currentAttempt);
    } else if (state == State::Searching) {
        // The search ends only if the player uses another phone now. That phone may also have taken over the connection
        // for a moment, to learn how its match ended.
        const bool expected = std::exchange(endsOtherMatch, false);
        expected || !The<LiveChannel>().IsTakenOver() ? void(SearchOn()) : Fail(OpenElsewhere());
    }
}

// --- into the match: the other player waits there, so a lost connection isn't the end ---

Task<Outcome> OnlinePlay::Join(int attempt, std::string match) {
    Enter(State::Joining);
    const double latest = Time::RealNow() + MatchTimes::Join;
    Outcome outcome = co_await live.Join(match, endsOtherMatch);
    while (outcome.end == Outcome::Offline && Time::RealNow() < latest && attempt == currentAttempt &&
           co_await The<LiveChannel>().ReconnectNow() && attempt == currentAttempt)
        outcome = co_await live.Join(match, endsOtherMatch);
    if (outcome && attempt == currentAttempt) WatchForStart(attempt);
    co_return outcome;
}

/// The server soon starts or cancels a match that was joined. If nothing comes, the connection is dead.
Task<> OnlinePlay::WatchForStart(int attempt) {
    constexpr float slack = 5;  // seconds
    const double latest =
        Time::RealNow() + slack + (wanted.friendName.empty() ? MatchTimes::Join : float(MatchTimes::ChallengeLife));
    const auto waits = [this, attempt] { return attempt == currentAttempt && live.Joined() && !InMatch(); };
    co_await Until([=, this] { return !waits() || live.Disconnected() || Time::RealNow() >= latest; });
    if (waits() && !live.Disconnected()) The<LiveChannel>().DropConnection();
}

/// After a disconnect between joining the match and its start.
Task<> OnlinePlay::Rejoin(int attempt) {
    if (std::exchange(rejoining, attempt) == attempt) co_return;  // already trying: the new connection was lost, too
    const bool takenOver = The<LiveChannel>().IsTakenOver();
    const double latest = Time::RealNow() + MatchTimes::Join;
    Outcome outcome = offline;
    while (outcome.end == Outcome::Offline && Time::RealNow() < latest && attempt == currentAttempt && Waiting())
        outcome = co_await live.Rejoin();
    if (rejoining == attempt) rejoining = 0;
    if (attempt != currentAttempt || !Waiting()) co_return;
    if (takenOver && outcome.code == "match_gone") co_return Fail(OpenElsewhere());  // left there by the player
    if (!outcome) co_return HandleLostOpponent(outcome);
    WatchForStart(attempt);
}

}  // namespace Vorlane
