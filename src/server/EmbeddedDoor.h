#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "server/Server.h"

namespace Vorlane {

/// The server inside the game. It works on a thread of its own, so that no frame waits for the disk; in scripts and
/// tests it answers within the call, on the clock and the seed of its options. Live links must go before it does.
class EmbeddedDoor : public ServerDoor {
public:
    enum class Pace { OwnThread, SameFrame };

    /// `prepare` reads tables and settings; it runs on another thread. A damaged store is set aside, and the
    /// player starts with the profile that the phone has. Other trouble is logged, and calls answer 500 until it is
    /// over.
    EmbeddedDoor(std::function<ServerOptions()> prepare, Pace pace);
    ~EmbeddedDoor() override;

    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override;
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override;

    /// For SameFrame: once a frame, brings what a test holds back for a while.
    void Tick();
    /// What tests and scripts do to the server, by name: see Faults.
    ServerAnswer Hook(const std::string& name, const std::string& body);
    /// For SameFrame, where nobody else uses it meanwhile. Null when it couldn't start.
    Server* Get();

private:
    struct Channel;
    class Link;
    struct Job {
        double due;  // by the server's steady clock
        std::function<void()> act;
    };

    void Start();
    void FinishStart();
    void Work();
    void WorkOnOwnThread();
    bool WaitForJobs();
    void Queue(std::function<void()> act, double delay = 0);
    /// Never before what was queued with the same `last`.
    void QueueInOrder(std::function<void()> act, double delay, double& last);
    void Post(std::function<void()> act);
    std::optional<Job> NextDue();
    void Answer(const ServerCall& call, const std::function<void(ServerAnswer)>& answered);
    void Connect(const std::string& token, const std::shared_ptr<Channel>& channel);
    double LiveDelay() const;

    std::function<ServerOptions()> prepare;
    Pace pace;
    std::unique_ptr<Server> server;
    bool diskFull = false;  // why there is none
    std::mutex gate;
    std::condition_variable wake;
    std::deque<Job> jobs;
    bool working = false, ending = false;
    std::thread thread;
};

}  // namespace Vorlane
