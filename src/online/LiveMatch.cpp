/*
 * Keeps this phone in one match that the server runs: joining, rejoining after a lost connection,
 * resuming after the process was killed, and leaving. HandleLiveMessage sorts incoming messages by
 * match, and Receive acts on the start and on cancellations and queues the rest for Take.
 * `joining` names a match whose answer is pending, `id` the joined one. Reset raises `latestJoin`,
 * so a coroutine compares its copy after each wait and gives up as Stale when something newer has
 * begun.
 */
#include "online/LiveMatch.h"

#include "backend/BackendSession.h"
#include "base/Calendar.h"
#include "base/Log.h"
#include "engine/Input.h"
#include "engine/Preferences.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "player/EmoteChoice.h"
#include "protocol/KeptData.h"

namespace Vorlane {
namespace {

// Limits what is kept while a join waits for its answer; further messages are dropped.
constexpr size_t MaxEarlyMessages = 64;

// The user id in the key keeps accounts on the same phone apart.
std::string UnfinishedKey(const char* detail = "") {
    return "match.unfinished." + The<BackendSession>().UserId() + detail;
}

int HoursNow() {
    return int(Calendar::Now() / 3600);
}

}  // namespace

LiveMatch::LiveMatch() {
    The<LiveChannel>().MessageReceived.Add(this, &LiveMatch::HandleLiveMessage);
    The<LiveChannel>().OnDisconnected.Add(this, [this] {
        if (!Joined()) return;
        // Set before ConnectionLost and also read by Rejoin, to notice a connection that closes
        // again during its request.
        disconnected = true;
        ConnectionLost();
    });
}

/// The server already knows the player's name, club and rating.
Task<Reply<LiveAnswer>> LiveMatch::RequestJoin(const std::string& match, bool abandons) const {
    JoinAbout about{.emote_packs = ToJson(EmotePackIds{{EmoteChoice::Selected()}}),
                    .client_version = Device::Version(),
                    .match_protocol = std::to_string(MatchProtocol)};
    // `fresh` is true while no start message is held, as on a first join or after the process was
    // killed.
    return The<LiveChannel>().Ask(
        "join", LiveJoin{.match = match, .about = std::move(about), .fresh = !start, .abandons = abandons});
}

Task<Outcome> LiveMatch::Join(std::string match, bool abandons) {
    Leave();
    const int join = ++latestJoin;
    // Set before the request, because messages of the match can arrive ahead of the answer; they
    // wait in `earlyMessages`.
    joining = match;
    const auto answer = co_await RequestJoin(match, abandons);
    if (join != latestJoin) {
        // The server has let the phone into a match that is no longer wanted, so it is told to
        // forget it.
        if (answer) The<LiveChannel>().Send("leave", LiveLeave{.match = match});
        co_return {Outcome::Stale};
    }
    if (!answer) {
        Leave();  // the server may have got the request, only its answer was lost
        co_return answer.outcome;
    }
    id = std::exchange(joining, "");
    // The exchange empties the member before the loop, since Receive can call Reset, which clears
    // it. Joined is asked again each time, because an early message may cancel the match.
    for (auto& message : std::exchange(earlyMessages, {}))
        if (Joined()) Receive(std::move(message));
    co_return {};
}

Task<Outcome> LiveMatch::Rejoin() {
    // Copied without raising it: this is still the same match, and only a newer join or a Reset
    // should overtake it.
    const int join = latestJoin;
    if (!Joined()) co_return {Outcome::Stale};
    if (!co_await The<LiveChannel>().ReconnectNow()) co_return {Outcome::Offline};
    if (join != latestJoin) co_return {Outcome::Stale};
    disconnected = false;  // before the request: the new connection may close right after the answer
    const auto answer = co_await RequestJoin(id);
    if (join != latestJoin) co_return {Outcome::Stale};
    // The answer arrived, but the connection closed again meanwhile; `disconnected` stays true for
    // the next try.
    if (answer && disconnected) co_return {Outcome::Offline};
    disconnected = !answer;
    co_return answer.outcome;
}

// ---- Resuming after the game was killed

std::string LiveMatch::Unfinished() {
    return Preferences::Text(UnfinishedKey());
}

bool LiveMatch::UnfinishedWaits() {
    return Preferences::Int(UnfinishedKey(".waits")) != 0;
}

/// Written at once: a killed process gets no notice.
void LiveMatch::SaveUnfinished(const std::string& match, bool waits) {
    // The same match again keeps its first ".since", so its age counts from the first start
    // message and not from a resume.
    if (match == Unfinished()) return;
    if (match.empty()) {
        for (const char* detail : {"", ".since", ".waits"}) Preferences::Remove(UnfinishedKey(detail));
    } else {
        Preferences::Set(UnfinishedKey(), match);
        Preferences::Set(UnfinishedKey(".since"), HoursNow());
        Preferences::Set(UnfinishedKey(".waits"), int(waits));
    }
    Preferences::Flush();
}

/// The server deletes results after a week. Then it answers as for a cancelled match, although the player may have
/// lost: such a match is refused as "forgotten".
Task<Outcome> LiveMatch::Resume() {
    constexpr int ResultKept = KeptData::ResultDays * 24;  // hours
    // Read before Rejoin, as a refusal deletes ".since". With results kept for 168 hours, a match
    // saved at hour 1000 is old from hour 1168 on.
    const bool isOld = HoursNow() - Preferences::Int(UnfinishedKey(".since")) >= ResultKept;
    Reset();
    // Set by hand after the Reset, so that Rejoin finds a match to return to.
    id = Unfinished();
    const int join = latestJoin;
    const Outcome outcome = co_await Rejoin();
    if (join != latestJoin || outcome) co_return outcome;
    // Only a refusal forgets the match. Without a connection the entry stays, and the player can
    // try again.
    if (outcome.end == Outcome::Refused) SaveUnfinished("");
    Reset();
    co_return outcome.code == "match_gone" && isOld ? Outcome::Refusal("forgotten") : outcome;
}

// ---- Leaving

void LiveMatch::Leave() {
    // Worked out before the lines below clear what it depends on. A saved match that has not sent
    // its start yet is left without telling the server, so it can still be resumed.
    const bool resuming = !start && Joined() && id == Unfinished();
    const std::string match = Joined() ? id : joining;
    // Leaving after the start gives the match up, so it is not offered again.
    if (start) SaveUnfinished("");
    Reset();
    if (!match.empty() && !resuming) The<LiveChannel>().Send("leave", LiveLeave{.match = match});
}

void LiveMatch::Suspend() {
    // Sends no "leave" and keeps the saved entry, so Resume can pick the match up later.
    Reset();
}

void LiveMatch::Reset() {
    ++latestJoin;
    id.clear();
    joining.clear();
    disconnected = false;
    start.reset();
    kickedOff = false;
    earlyMessages.clear();
    messages.clear();
}

void LiveMatch::Send(OnlineOp op, std::string body) {
    if (Joined()) The<LiveChannel>().Send("send", LiveSend{.match = id, .op = op, .body = std::move(body)});
}

std::optional<LiveMatch::Message> LiveMatch::Take() {
    if (messages.empty()) return {};
    Message oldest = std::move(messages.front());
    messages.pop_front();
    return oldest;
}

void LiveMatch::HandleLiveMessage(std::string_view about, JsonView fields) {
    if (about != "match") return;
    const std::string *match = fields["match"].Text(), *body = fields["body"].Text();
    const auto op = fields["op"].Integer();
    // An empty name would equal `id` or `joining` while these are empty, so it is refused; a
    // missing body is allowed.
    if (!match || match->empty() || !op) return;
    Message message{OnlineOp(*op), body ? *body : ""};
    if (*match == id)
        Receive(std::move(message));
    else if (*match == joining && earlyMessages.size() < MaxEarlyMessages)
        earlyMessages.push_back(std::move(message));
}

void LiveMatch::Receive(Message message) {
    // A start message that comes when one is already held is queued like any other.
    if (message.op == OnlineOp::Start && !start) return Begin(message.body);
    if (message.op == OnlineOp::End) {
        const auto end = FromJson<OnlineEndMessage>(message.body);
        // An end without a start, or one marked as cancelled, closes the match here and never
        // reaches the queue.
        if (!start || (end && end->IsCancelled())) {
            // Taken before the saved entry and the match state are cleared.
            const CancelledMatch match = IfCancelled();
            SaveUnfinished("");
            Reset();
            return Cancelled(match);
        }
    }
    // A phone that comes back after the end gets the lineups, but no kick-off.
    kickedOff = kickedOff || message.op == OnlineOp::Kickoff || message.op == OnlineOp::LineupRelay;
    messages.push_back(std::move(message));
}

void LiveMatch::Begin(const std::string& body) {
    start = FromJson<OnlineStartMessage>(body);
    // `start` stays empty, so a later readable start message can still begin the match.
    if (!start) return LogError("[MatchLoading] START illisible, match " + id + " : " + body);
    startedAt = Time::RealNow();
    // Saved before Started, so the match can be resumed even if the process dies right after.
    SaveUnfinished(id, start->AgainstComputer());
    LogInfo("[MatchLoading] START reçu : match " + id + ", camp " + std::to_string(start->slot) + ", mode " +
            start->mode);
    Started();
}

}  // namespace Vorlane
