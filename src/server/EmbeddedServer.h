#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "server/Server.h"

namespace Vorlane {

/// Runs the server inside the game, on its own thread so that no frame waits for the disk. In scripts and tests
/// (SameFrame) it answers within the call, with the clock and seed of its options. Destroy all live links before it.
class EmbeddedServer : public ServerTransport {
public:
    enum class Pace { OwnThread, SameFrame };

    /// `prepare` reads tables and settings, on another thread. A damaged store is renamed and replaced by an empty one;
    /// the player continues with the profile on the phone. Other errors are logged, and calls fail until a later start
    /// succeeds.
    EmbeddedServer(std::function<ServerOptions()> prepare, Pace pace);
    ~EmbeddedServer() override;

    void Call(ServerCall call, std::function<void(ServerAnswer)> answered) override;
    std::unique_ptr<LiveLink> OpenLive(std::string token, LiveEvents events) override;

    /// SameFrame only: call it once a frame. Advances matches and delivers delayed messages.
    void Tick();
    /// Calls a test hook: see TestHooks::Call.
    ServerAnswer Hook(const std::string& name, const std::string& body);
    /// SameFrame only, where no other thread uses the server. Null when it couldn't start.
    Server* Get();

private:
    struct Channel;
    class Link;
    struct Job {
        double due;  // by the server's steady clock; 0: at once
        std::function<void()> act;
    };

    void Start();
    void FinishStart();
    void RunJobs();
    void RunOwnThread();
    bool WaitForJobs();
    void Queue(std::function<void()> act, double delay = 0);  // seconds
    /// Keeps the order of everything queued with the same `last`.
    void QueueInOrder(std::function<void()> act, double delay, double& last);
    /// Queues it, and with SameFrame runs it before it returns.
    void Post(std::function<void()> act);
    std::optional<Job> NextDue();
    void Answer(const ServerCall& call, const std::function<void(ServerAnswer)>& answered);
    void Connect(const std::string& token, const std::shared_ptr<Channel>& channel);
    double LiveDelay() const;

    std::function<ServerOptions()> prepare;
    Pace pace;
    std::unique_ptr<Server> server;
    bool diskFull = false;  // the reason why `server` is null
    std::mutex mutex;
    std::condition_variable wake;
    std::deque<Job> jobs;
    bool runningJobs = false, stopping = false;
    std::thread thread;
};

}  // namespace Vorlane
