/*
 * Keeps one live connection for the signed-in account and matches answers to requests by their id.
 * `StayConnected` is the loop behind it: it opens a link, sleeps until `Closed` completes `ended`,
 * pauses and tries again. Link events are posted to the main thread with the channel's number, and
 * `Reopen` raises that number, which retires the older loop and its events. While another phone
 * holds the channel, `takenOver` keeps the loop waiting until that phone is gone or idle, or
 * somebody here calls `ReconnectNow`.
 */
#include "backend/LiveChannel.h"

#include <algorithm>

#include "backend/Backend.h"
#include "backend/BackendSession.h"
#include "backend/RetryPause.h"
#include "backend/ServerCalls.h"
#include "backend/ServerLink.h"
#include "base/Log.h"
#include "engine/Input.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"
#include "protocol/Live.h"

namespace Vorlane {
namespace {
// Seconds.
constexpr float FirstPause = 4, LongestPause = 60;  // before a reconnect, at most
constexpr float NeededPause = 1;                    // the same while somebody waits for the channel, as in a match
constexpr float StableAfter = 60;                   // a connection that lasted longer resets the pause
constexpr float AnswerTimeout = 10;
constexpr float OtherPhoneCheck = 10;  // between questions about the phone that has taken the channel over
}  // namespace

LiveChannel::LiveChannel() {
    auto& session = The<BackendSession>();
    session.AccountChanged.Add(this, &LiveChannel::Reopen);
    session.LoggedIn.Add(this, [this] {
        // A new login to the same account keeps the present connection.
        if (account != The<BackendSession>().UserId()) Reopen();
    });
    Reopen();
}

void LiveChannel::Reopen() {
    // Comes first, so that the old loop and events already posted by the old link find themselves
    // outdated.
    ++number;
    link.reset();
    // A dropped link no longer reports its end, so waiting requests and listeners are told here.
    if (open) Closed("another account");
    account = The<BackendSession>().UserId();
    if (!account.empty()) StayConnected(number);
}

void LiveChannel::DropConnection() {
    if (!open) return;
    link.reset();
    // This reason sets neither `takenOver` nor `sessionEnded`, so the loop simply reconnects.
    Closed("silent");
}

/// Ends when `Reopen` has opened a newer channel.
Task<> LiveChannel::StayConnected(int thisChannel) {
    // To be asked after each wait, since the account may have changed meanwhile.
    const auto outdated = [this, thisChannel] { return thisChannel != number; };
    auto& session = The<BackendSession>();
    bool reconnects = false;
    // The upper limit of the pause grows 4, 8, 16, 32, 60 and then stays at 60 seconds.
    for (float longest = FirstPause;; longest = std::min(longest * 2, LongestPause)) {
        // `ReconnectNow` can't wait for the next health check.
        const auto mayTry = [this, outdated] { return outdated() || needs > 0 || The<ServerLink>().Available(); };
        if (!mayTry()) co_await Until(mayTry);
        // The first round skips the question about another phone, as no connection has been lost
        // yet.
        if (std::exchange(reconnects, true) && !takenOver) co_await LookForOtherPhone(thisChannel);
        if (takenOver) co_await WaitForOtherPhone(thisChannel);
        if (session.ExpiresSoon()) co_await session.Renew(session.AccessToken());
        if (outdated()) co_return;
        const double openedAt = Time::RealNow();
        // Needs to be fresh before the link opens: a completed one from the last round would end
        // the wait below at once.
        ended = {};
        link.reset();  // must be destroyed before its transport
        transport = The<ServerCalls>().Transport();
        if (transport) link = transport->OpenLive(session.AccessToken(), EventsOf(thisChannel));
        // Without a link nothing would ever complete `ended`, so the loop goes straight to the
        // pause.
        if (link) co_await ended.GetTask();
        if (outdated()) co_return;
        if (sessionEnded) co_await session.Renew(session.AccessToken());  // shows whether the account still exists
        if (Time::RealNow() - openedAt > StableAfter) longest = FirstPause;
        const double now = Time::RealNow(), retryAt = now + RetryPause(takenOver ? NeededPause : longest);
        // A need can only shorten the pause. With `retryAt` 40 s away and `neededAt` 1 s away, a
        // `ReconnectNow` after 5 s ends the wait at the next check.
        const double neededAt = std::min(retryAt, now + RetryPause(NeededPause));
        co_await Until([this, outdated, retryAt, neededAt] {
            return outdated() || Time::RealNow() >= (needs > 0 ? neededAt : retryAt);
        });
        if (outdated()) co_return;
    }
}

// Doesn't connect by itself: clearing `takenOver` ends `WaitForOtherPhone`, and a raised `needs`
// lets the loop skip the health check and most of its pause. Both are counts because several
// callers may wait at once.
Task<bool> LiveChannel::ReconnectNow(bool byPlayer) {
    co_await The<BackendSession>().WaitForSignIn();
    takenOver = false;
    ++needs;
    needsOfPlayer += byPlayer;
    const double deadline = Time::RealNow() + AnswerTimeout;
    // Without `byPlayer`, `LookForOtherPhone` may set `takenOver` again, which ends the wait early
    // with false.
    co_await Until(
        [=, this] { return open || (takenOver && !byPlayer) || account.empty() || Time::RealNow() >= deadline; });
    --needs;
    needsOfPlayer -= byPlayer;
    co_return open;
}

/// After a lost connection: another phone may have opened the channel meanwhile.
Task<> LiveChannel::LookForOtherPhone(int thisChannel) {
    const auto needed = [this, thisChannel] { return thisChannel != number || needsOfPlayer > 0; };
    if (needed()) co_return;
    const auto other =
        Backend::Call<LiveState>("live_state", Nothing{}, {.timeout = AnswerTimeout, .retries = 0, .silent = true});
    // A player who asks meanwhile doesn't have to wait for the answer.
    co_await Until([needed, other] { return needed() || other.Done(); });
    // If nobody needs the channel by now, the answer has come. An open channel elsewhere is left
    // alone when nobody waits here; a waiting caller yields only to a busy phone. A failed call
    // counts as no other phone.
    if (!needed()) takenOver = other.Result() && other.Result()->open && (needs == 0 || other.Result()->busy);
}

/// Two phones that lie side by side must not take the channel from each other: only one that is used may take it.
Task<> LiveChannel::WaitForOtherPhone(int thisChannel) {
    const auto over = [this, thisChannel] { return thisChannel != number || !takenOver; };
    while (!over()) {
        // Starts anew each round, so a touch counts only for the next question, not for one
        // minutes later.
        bool used = false;
        const double nextCheck = Time::RealNow() + OtherPhoneCheck;
        co_await Until([over, &used, nextCheck] {
            used = used || !Input::Focused() ||
                   !Input::Touches().empty();  // the player returned to the game, or touched it
            return over() || (Input::Focused() && Time::RealNow() >= nextCheck);
        });
        if (over()) break;
        const auto other = co_await Backend::Call<LiveState>("live_state");
        // A failed call changes nothing; the question is repeated after another 10 s.
        if (!over() && other && (!other->open || (used && !other->busy))) takenOver = false;
    }
}

LiveEvents LiveChannel::EventsOf(int thisChannel) {
    const auto post = [sender = callbacks.GetSender(), thisChannel](auto handle) {
        sender.Post([handle = std::move(handle), thisChannel](LiveChannel& channel) {
            // Compared when the event runs, not when it is posted, because `Reopen` may come in
            // between.
            if (channel.number == thisChannel) handle(channel);
        });
    };
    return {
        .opened = [post] { post([](LiveChannel& channel) { channel.Opened(); }); },
        .received =
            [post](std::string text) {
                post([text = std::move(text)](LiveChannel& channel) { channel.Received(text); });
            },
        .closed =
            [post](std::string why) { post([why = std::move(why)](LiveChannel& channel) { channel.Closed(why); }); }};
}

void LiveChannel::Opened() {
    open = true;
    LogInfo("[WS] Socket connected");
    OnConnected();
}

// Also runs for a connection that never opened: the loop must wake up then too, but
// `OnDisconnected` is raised only after an `OnConnected`.
void LiveChannel::Closed(const std::string& why) {
    const bool wasOpen = std::exchange(open, false);
    takenOver = why == "replaced";
    sessionEnded = why == "deleted" || why == "signed_out" || why == "no_session";
    // The map is emptied before the callers wake, so they can't disturb this loop. `ReadAnswer`
    // makes `Offline` of the empty text.
    for (auto& [id, answer] : std::exchange(unanswered, {})) answer.Complete("");
    ended.Complete();
    if (!wasOpen) return;
    LogInfo("[WS] Socket closed: " + why);
    OnDisconnected();
}

void LiveChannel::Received(const std::string& text) {
    lastReceived = Time::RealNow();
    const auto document = JsonDocument::Parse(text);
    if (!document) return LogWarning("[WS] Unreadable message");
    const JsonView message = document->Root();
    if (const auto id = message["re"].Integer()) {
        // Taking the request out lets it be answered once; a late or repeated answer finds nothing
        // and is dropped.
        if (auto request = unanswered.extract(int(*id))) request.mapped().Complete(text);
    } else if (const std::string* about = message["on"].Text()) {
        MessageReceived(*about, message);
    }
}

Task<std::string> LiveChannel::SendRequest(int id, std::string request) {
    // Asking something here counts as use by the player, so it takes the channel back.
    if (takenOver) co_await ReconnectNow();
    if (!open) co_return "";
    // Registered before sending, so that the answer finds it.
    const auto answer = unanswered[id].GetTask();
    const double sent = Time::RealNow();
    link->Send(std::move(request));
    if (!answer.Done()) co_await WhenAny(answer, Delay(AnswerTimeout));
    if (answer.Done()) co_return answer.Result();
    unanswered.erase(id);
    // Sent at 100 s and unanswered at 110 s: with the last message at 95 s the connection counts
    // as dead, with one at 104 s only this request has failed.
    if (lastReceived < sent) DropConnection();  // nothing at all arrived since
    co_return "";
}

Reply<LiveAnswer> LiveChannel::ReadAnswer(const std::string& answer) {
    auto read = FromJson<LiveAnswer>(answer);
    if (!read) return Outcome{Outcome::Offline};
    if (!read->ok) return Outcome::Refusal(read->error);
    return std::move(*read);
}

}  // namespace Vorlane
