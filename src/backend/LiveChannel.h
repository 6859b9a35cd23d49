#pragma once
#include <map>
#include <string_view>

#include "backend/Mailbox.h"
#include "base/Json.h"
#include "base/Outcome.h"
#include "engine/Task.h"
#include "protocol/Live.h"
#include "protocol/ServerDoor.h"

namespace Vorlane {

/// What the server tells without being asked, and what can't wait for a call: `The<LiveChannel>()`. It is open for as
/// long as somebody is signed in, and comes back by itself. Nothing else ever waits for it.
///
/// An account has one. When another phone of the player's takes it over, this one leaves it there until the player
/// comes back to the game, or something is asked here.
///
///     The<LiveChannel>().Heard.Add(this, [this](std::string_view about, JsonView fields) { … });
///     auto placed = co_await The<LiveChannel>().Ask("search", LiveSearch{.ticket = ticket});
class LiveChannel : public Tracked {
public:
    LiveChannel();

    bool IsOpen() const { return open; }
    Event<> OnConnected, OnDisconnected;
    /// The word that stands in "on", and the whole message.
    Event<std::string_view, JsonView> Heard;

    /// Offline when the channel is closed, closes before the answer, or brings none within 10 s.
    template <class Question>
    Task<Reply<LiveAnswer>> Ask(std::string action, Question question) {
        question.action = std::move(action);
        question.id = ++lastId;
        const int id = lastId;
        co_return Judge(co_await Exchange(id, ToJson(question)));
    }
    /// Without an answer; lost when the channel is closed.
    template <class Message>
    void Send(std::string action, Message message) {
        message.action = std::move(action);
        if (open) link->Send(ToJson(message));
    }

    /// Drops the present channel; a new one follows when somebody is signed in.
    void Reopen();
    /// It swallows whatever is sent, though nobody has closed it: another one takes its place.
    void GiveUp();
    /// Somebody can't do without it now: it comes back without its usual pause, also from another phone. False when it
    /// hasn't within 10 s.
    Task<bool> Need();

private:
    Task<> Keep(int mine);
    Task<> LeaveToOtherPhone(int mine);
    LiveEvents EventsOf(int mine);
    void Opened();
    void Received(const std::string& text);
    void Closed(const std::string& why);
    Task<std::string> Exchange(int id, std::string question);
    static Reply<LiveAnswer> Judge(const std::string& answer);

    std::shared_ptr<ServerDoor> door;  // stays as long as its link
    std::unique_ptr<LiveLink> link;
    std::string account;
    int current = 0;  // which channel may speak
    bool open = false, takenOver = false, sessionEnded = false;
    TaskCompletion<> ended;
    std::map<int, TaskCompletion<std::string>> waiting;
    int lastId = 0;
    double heardAt = 0;  // anything at all
    int needs = 0;       // how many wait for it to come back
    Mailbox<LiveChannel> mailbox{this};
};

}  // namespace Vorlane
