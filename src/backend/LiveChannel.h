#pragma once
#include <map>
#include <string_view>

#include "backend/Mailbox.h"
#include "base/Json.h"
#include "base/Outcome.h"
#include "engine/Task.h"
#include "protocol/ServerDoor.h"

namespace Vorlane {

/// What the server tells without being asked, and what can't wait for a call: `The<LiveChannel>()`. It is open for as
/// long as somebody is signed in, and comes back by itself. Nothing else ever waits for it.
///
/// An account has one. When another phone of the player's takes it over, this one leaves it there until the player
/// comes back to the game, or something is asked here.
///
///     The<LiveChannel>().Heard.Add(this, [this](std::string_view about, JsonView fields) { … });
///     auto ticket = co_await The<LiveChannel>().Ask<SearchReply>("search", SearchCall{…});
class LiveChannel : public Tracked {
public:
    LiveChannel();

    bool IsOpen() const { return open; }
    Event<> OnConnected, OnDisconnected;
    /// The word that stands in "on", and the whole message.
    Event<std::string_view, JsonView> Heard;

    /// Offline when the channel is closed, or closes before the answer.
    template <class Answer, class Question>
    Task<Reply<Answer>> Ask(std::string what, Question question) {
        const std::string text = co_await Exchange(what, ToJson(question));
        Reply<Answer> reply(Judge(text));
        if (auto value = FromJson<Answer>(text)) reply.value = std::move(*value);
        co_return reply;
    }
    /// Without an answer; lost when the channel is closed.
    template <class Message>
    void Send(std::string_view what, const Message& message) {
        if (open) link->Send(Compose(what, 0, ToJson(message)));
    }

    /// Drops the present channel; a new one follows when somebody is signed in.
    void Reopen();

private:
    Task<> Keep(int mine);
    Task<> LeaveToOtherPhone(int mine);
    LiveEvents EventsOf(int mine);
    void Opened();
    void Received(const std::string& text);
    void Closed(const std::string& why);
    Task<std::string> Exchange(std::string what, std::string fields);
    static std::string Compose(std::string_view what, int id, std::string fields);
    static Outcome Judge(const std::string& answer);

    std::shared_ptr<ServerDoor> door;  // stays as long as its link
    std::unique_ptr<LiveLink> link;
    std::string account;
    int current = 0;  // which channel may speak
    bool open = false, takenOver = false;
    TaskCompletion<> ended;
    std::map<int, TaskCompletion<std::string>> waiting;
    int lastId = 0;
    Mailbox<LiveChannel> mailbox{this};
};

}  // namespace Vorlane
