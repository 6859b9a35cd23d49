#pragma once
#include <map>
#include <string_view>

#include "backend/MainThreadCallbacks.h"
#include "base/Json.h"
#include "base/Outcome.h"
#include "engine/Task.h"
#include "protocol/Live.h"
#include "protocol/ServerTransport.h"

namespace Vorlane {

/// A WebSocket for server messages and for requests that can't wait for an HTTP call: `The<LiveChannel>()`. Open while
/// somebody is signed in; it reconnects by itself.
///
/// An account has only one. After another phone of the player has taken it over, this one reconnects when something is
/// asked here, when the other phone has gone, or when the player uses this one while the other is idle.
///
///     The<LiveChannel>().MessageReceived.Add(this, [this](std::string_view about, JsonView fields) { … });
///     auto placed = co_await The<LiveChannel>().Ask("search", LiveSearch{.ticket = ticket});
class LiveChannel : public Tracked {
public:
    LiveChannel();

    bool IsOpen() const { return open; }
    /// Closed, and another phone of the player has opened it.
    bool IsTakenOver() const { return takenOver; }
    Event<> OnConnected, OnDisconnected;
    /// The message's type (its "on" field), and the whole message.
    Event<std::string_view, JsonView> MessageReceived;

    /// Offline when the channel is closed, closes before the answer, or brings none within 10 s.
    template <class Request>
    Task<Reply<LiveAnswer>> Ask(std::string action, Request request) {
        request.action = std::move(action);
        request.id = ++lastId;
        co_return ReadAnswer(co_await SendRequest(lastId, ToJson(request)));
    }
    /// Expects no reply; dropped while the channel is closed.
    template <class Message>
    void Send(std::string action, Message message) {
        message.action = std::move(action);
        if (open) link->Send(ToJson(message));
    }

    /// Closes the channel and, if somebody is signed in, opens a new one.
    void Reopen();
    /// For a connection that is open but delivers nothing: closes it and reconnects.
    void DropConnection();
    /// Reconnects without the usual pause, even if another phone has taken the channel over. Without `byPlayer`, that
    /// one keeps it while it searches or plays. False when it isn't open within 10 s.
    Task<bool> ReconnectNow(bool byPlayer = true);

private:
    Task<> StayConnected(int thisChannel);
    Task<> LookForOtherPhone(int thisChannel);
    Task<> WaitForOtherPhone(int thisChannel);
    LiveEvents EventsOf(int thisChannel);
    void Opened();
    void Received(const std::string& text);
    void Closed(const std::string& why);
    Task<std::string> SendRequest(int id, std::string request);
    static Reply<LiveAnswer> ReadAnswer(const std::string& answer);

    std::shared_ptr<ServerTransport> transport;  // must outlive `link`
    std::unique_ptr<LiveLink> link;
    std::string account;
    int number = 0;  // of the present channel: events of older ones are ignored
    bool open = false, takenOver = false, sessionEnded = false;
    TaskCompletion<> ended;
    std::map<int, TaskCompletion<std::string>> unanswered;  // requests by id
    int lastId = 0;
    double lastReceived = 0;  // time of the last message
    int needs = 0;            // callers that wait in `ReconnectNow`
    int needsOfPlayer = 0;    // those with `byPlayer`
    MainThreadCallbacks<LiveChannel> callbacks{this};
};

}  // namespace Vorlane
