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
constexpr float firstPause = 1, longestPause = 30;  // seconds between two channels
constexpr float steady = 60;                        // so long must one last for the next to come soon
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

Task<> LiveChannel::Keep(int mine) {
    auto& session = The<BackendSession>();
    for (float pause = firstPause;; pause = std::min(pause * 2, longestPause)) {
        if (session.Ageing()) co_await session.Renew(session.AccessToken());
        if (!The<ServerLink>().Available())
            co_await Until([this, mine] { return mine != current || The<ServerLink>().Available(); });
        if (mine != current) co_return;
        const double since = Time::SinceStart();
        ended = {};
        link.reset();  // before its door
        door = The<ServerCalls>().Door();
        if (door) link = door->OpenLive(session.AccessToken(), EventsOf(mine));
        if (link) co_await ended.GetTask();
        if (mine != current) co_return;
        if (takenOver) co_await LeaveToOtherPhone(mine);
        if (Time::SinceStart() - since > steady) pause = firstPause;
        co_await Delay(pause);
        if (mine != current) co_return;
    }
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
    for (auto& [id, answer] : std::exchange(waiting, {})) answer.Complete("");
    ended.Complete();
    if (!wasOpen) return;
    LogInfo("[WS] Socket closed: " + why);
    OnDisconnected();
}

void LiveChannel::Received(const std::string& text) {
    const auto document = JsonDocument::Parse(text);
    if (!document) return LogWarning("[WS] Unreadable message");
    const JsonView message = document->Root();
    if (const auto id = message["re"].Integer()) {
        if (auto question = waiting.extract(int(*id))) question.mapped().Complete(text);
    } else if (const std::string* about = message["on"].Text()) {
        Heard(*about, message);
    }
}

Task<std::string> LiveChannel::Exchange(std::string what, std::string fields) {
    if (std::exchange(takenOver, false)) {
        const double latest = Time::SinceStart() + answerTime;
        co_await Until([this, latest] { return open || Time::SinceStart() >= latest; });
    }
    if (!open) co_return "";
    const int id = ++lastId;
    const auto answer = waiting[id].GetTask();
    link->Send(Compose(what, id, std::move(fields)));
    if (!answer.Done()) co_await WhenAny(answer, Delay(answerTime));
    waiting.erase(id);
    co_return answer.Done() ? answer.Result() : "";
}

/// The question's own fields stand behind what all questions have.
std::string LiveChannel::Compose(std::string_view what, int id, std::string fields) {
    std::string head = "{\"do\":\"" + std::string(what) + "\"";
    if (id) head += ",\"id\":" + std::to_string(id);
    return head + (fields == "{}" ? "}" : "," + fields.substr(1));
}

Outcome LiveChannel::Judge(const std::string& answer) {
    const auto document = JsonDocument::Parse(answer);
    if (!document) return {Outcome::Offline};
    if (document->Root()["ok"].Bool() != false) return {};
    const std::string* code = document->Root()["error"].Text();
    return Outcome::Refusal(code ? *code : "");
}

}  // namespace Vorlane
