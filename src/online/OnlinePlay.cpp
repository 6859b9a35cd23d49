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

namespace Vorlane {
namespace {

constexpr float challengerMayReturn = 8;  // seconds until the server cancels a challenge whose sender has disconnected

const Outcome lost{Outcome::Offline}, overtaken{Outcome::Stale};

int OwnTeam() {
    const ProfileData* profile = The<DataManager>().ProfilActu();
    return profile ? profile->idEquipe : 0;
}

template <class Request>
Request FromThisGame(Request request) {
    static_cast<CompatibilityCall&>(request) = VersionCheck::ThisGame();
    return request;
}

}  // namespace

const OnlineRatingChange* OnlineResult::Rating() const {
    if (!end.ratings) return nullptr;
    const auto mine = std::ranges::find(*end.ratings, start.slot, &OnlineRatingChange::slot);
    return mine == end.ratings->end() ? nullptr : &*mine;
}

OnlinePlay::OnlinePlay() : live(The<LiveMatch>()) {
    live.Started.Add(this, [this] { Enter(State::Found); });
    live.CalledOff.Add(this, &OnlinePlay::MatchCalledOff);
    auto& channel = The<LiveChannel>();
    channel.Heard.Add(this, &OnlinePlay::HearLive);
    channel.OnDisconnected.Add(this, &OnlinePlay::LineLost);
    The<BackendSession>().Leaving.Add(this, [this] {
        Withdraw();
        Enter(State::Idle);
    });
}

// --- one wish at a time ---

bool OnlinePlay::MayBegin(bool overSearch) const {
    return !InMatch() && state != State::Joining && (overSearch || !Waiting());
}

int OnlinePlay::Begin(Wish what) {
    Withdraw();
    staged = what.staged;
    tournament = std::move(what.tournament);
    friendId = std::move(what.friendId);
    friendName = std::move(what.friendName);
    failure.clear();
    state = State::Connecting;
    Changed();  // also when the previous wish was in the same state
    return wish;
}

void OnlinePlay::Withdraw() {
    ++wish;
    DropTicket();
    tickets.clear();
    found.clear();
    live.Leave();
    resumed = false;
    tournament.clear();
    friendId.clear();
    friendName.clear();
}

void OnlinePlay::Enter(State next) {
    if (std::exchange(state, next) != next) Changed();
}

void OnlinePlay::Fail(std::string why) {
    Withdraw();
    failure = std::move(why);
    Enter(State::Failed);
}

void OnlinePlay::Stop() {
    if (!Waiting()) return;
    Withdraw();
    Enter(State::Idle);
}

void OnlinePlay::Leave() {
    if (!InMatch()) return;
    Withdraw();
    Enter(State::Idle);
}

Task<> OnlinePlay::CallOff(float seconds) {
    const int mine = wish;
    live.Send(OnlineOp::LoadingFailed);
    co_await Delay(seconds);
    if (mine == wish && InMatch()) MatchCalledOff(live.Start());
}

/// Checks the version and the connection. False if one fails, or if another wish has replaced this one. An unfinished
/// match is resumed instead, because the server would end it for a new one.
Task<bool> OnlinePlay::Connect(int mine) {
    const bool allowed = co_await The<VersionCheck>().Allowed();
    if (!allowed || mine != wish) co_return false;
    const bool connected = co_await The<LiveChannel>().Need();
    if (!connected || mine != wish) co_return false;
    if (LiveMatch::Unfinished().empty()) co_return true;
    resumed = true;
    const Outcome back = co_await live.Resume();
    if (mine != wish) co_return false;
    if (back.end == Outcome::Refused) {  // the old match has ended
        resumed = false;
        co_return true;
    }
    if (!back) co_return false;
    ++wish;
    if (!InMatch()) Enter(State::Joining);
    co_return false;
}

Outcome OnlinePlay::NotConnected(int mine) {
    if (mine != wish) return overtaken;
    Fail();
    return The<VersionCheck>().Failure() == VersionCheck::TooOld() ? Outcome::Refusal(UpdateRequired) : lost;
}

// --- friends and cups: the server names the match ---

Task<Outcome> OnlinePlay::Challenge(std::string id, std::string name) {
    if (!MayBegin(true)) co_return Outcome::Refusal("match_active");
    const int mine = Begin({.friendId = id, .friendName = std::move(name)});
    if (!co_await Connect(mine)) co_return NotConnected(mine);
    InviteRequest request = FromThisGame(InviteRequest{});
    request.user_id = std::move(id);
    request.team_id = OwnTeam();
    const auto outcome = co_await JoinGiven(
        mine, co_await Backend::Call<MatchReply>("friend_invite", std::move(request), Patience::OfThePlayer()));
    if (outcome && !InMatch()) Enter(State::Searching);
    co_return outcome;
}

Task<Outcome> OnlinePlay::Accept(FriendInviteMessage challenge) {
    if (!MayBegin(true)) co_return Outcome::Refusal("match_active");
    const int mine = Begin({.staged = false});
    if (!co_await Connect(mine)) co_return NotConnected(mine);
    co_return co_await JoinGiven(mine, MatchReply{.ok = true, .match_id = challenge.match_id});
}

void OnlinePlay::Decline(std::string challengerId) {
    InviteRequest request = FromThisGame(InviteRequest{});
    request.user_id = std::move(challengerId);
    if (!request.user_id.empty()) Backend::Call("friend_decline", std::move(request));
}

Task<Outcome> OnlinePlay::PlayCup(std::string cup) {
    if (!MayBegin()) co_return Outcome::Refusal("match_active");
    const int mine = Begin({.tournament = cup});
    if (!co_await Connect(mine)) co_return NotConnected(mine);
    CpuCupRequest request = FromThisGame(CpuCupRequest{});
    request.id = std::move(cup);
    request.team_id = OwnTeam();
    co_return co_await JoinGiven(
        mine, co_await Backend::Call<MatchReply>("cpu_tournament_play", std::move(request), Patience::OfThePlayer()));
}

Task<> OnlinePlay::Resume() {
    if (!MayBegin() || LiveMatch::Unfinished().empty()) co_return;
    Withdraw();
    staged = false;
    resumed = true;
    const int mine = wish;
    Enter(State::Joining);
    const Outcome outcome = co_await live.Resume();
    if (mine == wish && !outcome) Enter(State::Idle);
}

Task<Outcome> OnlinePlay::JoinGiven(int mine, Reply<MatchReply> reply) {
    if (mine != wish) {
        // The player has cancelled: tell the server, so that the opponent doesn't wait.
        if (reply) The<LiveChannel>().Send("leave", LiveLeave{.match = reply->match_id});
        co_return overtaken;
    }
    Outcome outcome = reply.outcome;
    if (outcome && !reply->match_id.empty()) {
        Enter(State::Joining);
        outcome = co_await live.Join(reply->match_id);
    }
    if (mine != wish) co_return overtaken;
    if (outcome) co_return outcome;
    The<VersionCheck>().Refuses(outcome.code);
    LogWarning("[OnlineMatchSession] Match refusé par le serveur : " + outcome.code);
    Fail();
    co_return outcome;
}

// --- events from the server ---

void OnlinePlay::HearLive(std::string_view about, JsonView fields) {
    if (about == "found") {
        const std::string *of = fields["ticket"].Text(), *match = fields["match"].Text();
        if (!of || !match) return;
        found[*of] = *match;
        MeetFound();
    } else if (about == "notice") {
        LiveNotice heard;
        if (JsonDetail::Read(fields, heard)) HearNotice(heard.notice);
    }
}

void OnlinePlay::HearNotice(const Notice& notice) {
    if (NoticeCode(notice.code) != NoticeCode::ChallengeDeclined || !Waiting()) return;
    auto about = FromJson<FriendInviteMessage>(notice.content).value_or(FriendInviteMessage{});
    if (about.from_id.empty()) about.from_id = notice.sender_id;
    if (about.from_id != friendId) return;
    Fail(about.from.empty() ? Texts::Get("Friends_Declined_Unknown", "Ton ami a refusé le défi.")
                            : Texts::Get("Friends_Declined", "{0} a refusé le défi.", {about.from}));
}

/// The match was cancelled before it was played. `begun` is empty when no opponent had come yet.
void OnlinePlay::MatchCalledOff(std::optional<OnlineStartMessage> begun) {
    if (begun) {
        Withdraw();
        Enter(State::Idle);
        return Cancelled(OnlineResult{*begun, {}}.Ranked());
    }
    Fail(friendName.empty() ? SearchFailed() : Texts::Get("Friends_NoAnswer", "Ton ami n'a pas répondu."));
}

void OnlinePlay::LineLost() {
    if (state != State::Searching && state != State::Joining) return;
    if (live.Joined() && !friendName.empty()) {
        ReturnToFriend(wish);
    } else if (state == State::Searching && std::exchange(abandons, false)) {
        ticket.clear();
        Look(++wish);  // the other phone has briefly taken over the connection, to learn how its match ended
    } else {
        Fail(ExplainSearch(lost));
    }
}

/// Rejoins the player's own challenge, which the server keeps open for a few seconds.
Task<> OnlinePlay::ReturnToFriend(int mine) {
    if (std::exchange(returning, mine) == mine) co_return;  // already trying: the new connection was lost, too
    const double latest = Time::SinceStart() + challengerMayReturn;
    while (mine == wish && Waiting()) {
        const auto outcome = co_await live.Rejoin();
        if (mine != wish) co_return;
        if (outcome) break;
        if (outcome.end != Outcome::Offline || Time::SinceStart() > latest) Fail(ExplainSearch(lost));
    }
    if (returning == mine) returning = 0;
}

}  // namespace Vorlane
