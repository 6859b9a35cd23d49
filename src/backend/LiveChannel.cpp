#include "backend/LiveChannel.h"

#include <algorithm>

#include "backend/BackendSession.h"
#include "backend/ServerCalls.h"
#include "backend/ServerLink.h"
#include "base/Log.h"
#include "engine/Input.h"
#include "engine/TaskTools.h"
#include "engine/Time.h"

namespace Vorlane {
namespace {
constexpr float shortestPause = 0.5f, firstPause = 1, longestPause = 30;  // seconds before a reconnect
constexpr float steady = 60;  // seconds: a connection that lasted longer resets the pause
constexpr float answerTime = 10;
}  // namespace

LiveChannel::LiveChannel() {
    auto& session = The<BackendSession>();
    session.AccountForgotten.Add(this, &LiveChannel::Reopen);
    session.LoggedIn.Add(this, [this] {
        if (account != The<BackendSession>().UserId()) Reopen();
    });
    Reopen();
}

void LiveChannel::Reopen() {
    ++current;
    link.reset();
    if (open) Closed("another account");
    account = The<BackendSession>().UserId();
    if (!account.empty()) Keep(current);
}

void LiveChannel::GiveUp() {
    if (!open) return;
    link.reset();
    Closed("silent");
}

Task<> LiveChannel::Keep(int mine) {
    auto& session = The<BackendSession>();
    for (float pause = firstPause;; pause = std::min(pause * 2, longestPause)) {
        if (session.Ageing()) co_await session.Renew(session.AccessToken());
        // `Need` can't wait for the next health check.
        const auto mayTry = [this, mine] { return mine != current || needs > 0 || The<ServerLink>().Available(); };
        if (!mayTry()) co_await Until(mayTry);
        if (mine != current) co_return;
        const double since = Time::SinceStart();
        ended = {};
        link.reset();  // must be destroyed before its transport
        transport = The<ServerCalls>().Transport();
        if (transport) link = transport->OpenLive(session.AccessToken(), EventsOf(mine));
        if (link) co_await ended.GetTask();
        if (mine != current) co_return;
        if (takenOver) co_await LeaveToOtherPhone(mine);
        if (sessionEnded) co_await session.Renew(session.AccessToken());  // shows whether the account still exists
        if (Time::SinceStart() - since > steady) pause = firstPause;
        const double from = Time::SinceStart();
        co_await Until([this, mine, from, pause] {
            return mine != current || Time::SinceStart() - from >= (needs > 0 ? shortestPause : pause);
        });
        if (mine != current) co_return;
    }
}

Task<bool> LiveChannel::Need() {
    co_await The<BackendSession>().Settled();
    takenOver = false;
    ++needs;
    const double latest = Time::SinceStart() + answerTime;
    co_await Until([this, latest] { return open || account.empty() || Time::SinceStart() >= latest; });
    --needs;
    co_return open;
}

Task<> LiveChannel::LeaveToOtherPhone(int mine) {
    const auto over = [this, mine] { return mine != current || !takenOver; };
    co_await Until([over] { return over() || !Input::Focused(); });
    co_await Until([over] { return over() || Input::Focused(); });
    takenOver = false;
}

LiveEvents LiveChannel::EventsOf(int mine) {
    const auto tell = [home = mailbox.ForOthers(), mine](auto what) {
        home.Send([what = std::move(what), mine](LiveChannel& channel) {
            if (channel.current == mine) what(channel);
        });
    };
    return {
        .opened = [tell] { tell([](LiveChannel& channel) { channel.Opened(); }); },
        .received =
            [tell](std::string text) {
                tell([text = std::move(text)](LiveChannel& channel) { channel.Received(text); });
            },
        .closed =
            [tell](std::string why) { tell([why = std::move(why)](LiveChannel& channel) { channel.Closed(why); }); }};
}

void LiveChannel::Opened() {
    open = true;
    LogInfo("[WS] Socket connected");
    OnConnected();
}

void LiveChannel::Closed(const std::string& why) {
    const bool wasOpen = std::exchange(open, false);
    takenOver = why == "replaced";
    sessionEnded = why == "deleted" || why == "signed_out";
    for (auto& [id, answer] : std::exchange(waiting, {})) answer.Complete("");
    ended.Complete();
    if (!wasOpen) return;
    LogInfo("[WS] Socket closed: " + why);
    OnDisconnected();
}

void LiveChannel::Received(const std::string& text) {
    heardAt = Time::SinceStart();
    const auto document = JsonDocument::Parse(text);
    if (!document) return LogWarning("[WS] Unreadable message");
    const JsonView message = document->Root();
    if (const auto id = message["re"].Integer()) {
        if (auto question = waiting.extract(int(*id))) question.mapped().Complete(text);
    } else if (const std::string* about = message["on"].Text()) {
        Heard(*about, message);
    }
}

Task<std::string> LiveChannel::Exchange(int id, std::string question) {
    if (takenOver) co_await Need();
    if (!open) co_return "";
    const auto answer = waiting[id].GetTask();
    const double asked = Time::SinceStart();
    link->Send(std::move(question));
    if (!answer.Done()) co_await WhenAny(answer, Delay(answerTime));
    if (answer.Done()) co_return answer.Result();
    waiting.erase(id);
    if (heardAt < asked) GiveUp();
    co_return "";
}

Reply<LiveAnswer> LiveChannel::Judge(const std::string& answer) {
    auto read = FromJson<LiveAnswer>(answer);
    if (!read) return Outcome{Outcome::Offline};
    if (!read->ok) return Outcome::Refusal(read->error);
    return std::move(*read);
}

}  // namespace Vorlane
