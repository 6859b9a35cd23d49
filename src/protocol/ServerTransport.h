#pragma once
// The game's only interface to its server, which runs in the same process or across the network. Only the backend room
// knows which one is in use.

#include <functional>
#include <memory>
#include <string>

namespace Vorlane {

struct ServerCall {
    std::string procedure;  // "wallet_read"
    std::string body;       // one JSON object; empty reads as {}
    std::string token;      // the session's access token; empty on sign-in
    std::string callId;     // 32 hexadecimal digits; the same again when the call is repeated
    float timeout = 20;     // seconds
};

struct ServerAnswer {
    static constexpr int DiskFull = 507;  // only from the server inside the game: the phone's disk is full

    int status = 0;  // as in HTTP; 0 and below: no answer at all
    std::string body;
};

/// The live channel: texts in both directions, in order. Destroying the link closes the channel, and no more events
/// follow.
class LiveLink {
public:
    virtual ~LiveLink() = default;
    virtual void Send(std::string text) = 0;
};

struct LiveEvents {
    std::function<void()> opened;
    std::function<void(std::string text)> received;
    std::function<void(std::string why)> closed;  // also when it never opened; always the last event
};

/// Each call gets exactly one answer. Answers and events may come on any thread, even before the call returns.
class ServerTransport {
public:
    virtual ~ServerTransport() = default;
    virtual void Call(ServerCall call, std::function<void(ServerAnswer)> answered) = 0;
    virtual std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) = 0;
    /// Base address of its downloads, such as "https://play.example"; empty when it has none.
    virtual std::string Address() const { return {}; }
};

}  // namespace Vorlane
