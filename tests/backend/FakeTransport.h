/*
 * Replaces the network in tests by recording each call and either answering it at once from a
 * table or keeping it open until the test answers. Live channels are recorded too: the test plays
 * the server through their events and reads what the client sent. Records stay in the lists, so
 * their sizes count calls and channels.
 */
#pragma once
#include <deque>
#include <map>
#include <memory>
#include <vector>

#include "base/Json.h"
#include "protocol/ServerTransport.h"

namespace Vorlane {

/// A fake server whose answers are set by the test.
class FakeTransport : public ServerTransport {
public:
    std::string address;
    std::string Address() const override { return address; }

    struct Question : ServerCall {
        std::function<void(ServerAnswer)> answer;
    };
    std::deque<Question> open;                                                      // calls without an answer yet
    std::vector<ServerCall> asked;                                                  // all calls
    std::map<std::string, std::function<ServerAnswer(const ServerCall&)>> answers;  // sent immediately, by procedure

    // With a known procedure, the callback runs before this returns, so callers must cope with an
    // immediate answer.
    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override {
        asked.push_back(call);
        const auto known = answers.find(call.procedure);
        if (known != answers.end())
            answered(known->second(call));
        else
            open.push_back({std::move(call), std::move(answered)});
    }

    struct Channel {
        std::string token;
        LiveEvents events;
        std::vector<std::string> sent;
        bool dropped = false;
    };
    std::vector<std::shared_ptr<Channel>> channels;
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override {
        channels.push_back(std::make_shared<Channel>(token, std::move(events)));
        return std::make_unique<Link>(channels.back());
    }

    // Needs at least one open call and answers the oldest. It is removed before the callback runs,
    // since that may open new calls.
    void Answer(int status, std::string body = "{}") {
        auto question = std::move(open.front());
        open.pop_front();
        question.answer({status, std::move(body)});
    }
    size_t Count(const std::string& procedure) const {
        size_t count = 0;
        for (auto& call : asked) count += call.procedure == procedure;
        return count;
    }

private:
    // Shares the record with the test, so the drop can still be seen after the link is destroyed.
    struct Link : LiveLink {
        explicit Link(std::shared_ptr<Channel> channel) : channel(std::move(channel)) {}
        ~Link() override { channel->dropped = true; }
        void Send(std::string text) override { channel->sent.push_back(std::move(text)); }
        std::shared_ptr<Channel> channel;
    };
};

}  // namespace Vorlane
