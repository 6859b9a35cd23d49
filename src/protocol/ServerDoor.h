#pragma once
// The one way from the game to its server, whether that lives in the same process or behind the network. Nobody above
// the backend's wrapper knows which one is in use.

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
    static constexpr int DiskFull = 507;  // the disk of a server inside the game is the phone's own

    int status = 0;  // as in HTTP; 0 and below: no answer at all
    std::string body;
};

/// The live channel: texts in both directions, in order. Dropping it closes it, and nothing is told any more.
class LiveLink {
public:
    virtual ~LiveLink() = default;
    virtual void Send(std::string text) = 0;
};

struct LiveEvents {
    std::function<void()> opened;
    std::function<void(std::string text)> received;
    std::function<void(std::string why)> closed;  // also when it never opened; the last one
};

/// Answers and events come once each, on any thread, perhaps before the call returns.
class ServerDoor {
public:
    virtual ~ServerDoor() = default;
    virtual void Call(ServerCall call, std::function<void(ServerAnswer)> answered) = 0;
    virtual std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) = 0;
    /// Where its files are, as "https://play.example"; empty where it has none.
    virtual std::string Address() const { return {}; }
};

}  // namespace Vorlane
