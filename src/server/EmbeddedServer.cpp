/*
 * Turns calls, live texts and the server's own follow-up work into jobs in one queue, which either
 * a separate thread or the calling frame works off. A job can have a due time by the server's
 * clock, which is how test hooks delay answers and texts. The mutex guards the queue and
 * `stopping`, and isn't held while a job runs. A live connection has two ends: the Link sends the
 * game's texts, and the Channel, which outlives it if need be, raises the events.
 */
#include "server/EmbeddedServer.h"

#include <algorithm>
#include <chrono>
#include <future>

#include "base/Failure.h"
#include "base/Log.h"
#include "server/Sessions.h"

namespace Vorlane {

/// Shared by the link and the texts that wait to be delivered to it.
struct EmbeddedServer::Channel {
    std::recursive_mutex mutex;  // recursive: held during callbacks, which may destroy the link
    LiveEvents events;
    bool open = true;
    int number = 0;
    double lastSentDue = 0, lastReceivedDue = 0;  // when the latest text in each direction is delivered

    // Holds the lock during the callback, so a link that is destroyed on another thread waits for
    // it to end, and no event follows.
    template <class Event, class... Args>
    void Raise(Event event, Args&&... args) {
        std::lock_guard lock(mutex);
        if (open && events.*event) (events.*event)(std::forward<Args>(args)...);
    }
    void Close(const std::string& why) {
        std::lock_guard lock(mutex);
        // Raised while `open` is still true, or Raise would drop it. A second Close raises
        // nothing.
        Raise(&LiveEvents::closed, why);
        open = false;
    }
};

class EmbeddedServer::Link : public LiveLink {
public:
    Link(EmbeddedServer& embedded, std::shared_ptr<Channel> channel)
        : embedded(embedded), channel(std::move(channel)) {}
    ~Link() override {
        {
            std::lock_guard lock(channel->mutex);
            channel->open = false;
        }
        // Captures the channel instead of the link, which may be gone when the job runs. The job
        // comes after Connect's in the queue, so the number is set by then if a session was found.
        embedded.Post([&embedded = embedded, channel = channel] {
            if (embedded.server) embedded.server->CloseLive(channel->number);
        });
    }
    void Send(std::string text) override {
        // The first job looks at the server and its delay, and queues the delivery as a second
        // one. A text sent before the connection exists waits behind Connect's job.
        embedded.Post([&embedded = embedded, channel = channel, text = std::move(text)] {
            if (!embedded.server) return;
            embedded.QueueInOrder([&embedded, channel, text] { embedded.server->ReceiveLive(channel->number, text); },
                                  embedded.LiveDelay(), channel->lastSentDue);
        });
    }

private:
    EmbeddedServer& embedded;
    std::shared_ptr<Channel> channel;
};

EmbeddedServer::EmbeddedServer(std::function<ServerOptions()> prepare, Pace pace)
    : prepare(std::move(prepare)), pace(pace) {
    // With SameFrame the thread ends after the start, and FinishStart joins it.
    thread = std::thread([this, pace] { pace == Pace::OwnThread ? RunOwnThread() : Start(); });
}

EmbeddedServer::~EmbeddedServer() {
    {
        // Set under the mutex, or WaitForJobs could miss the wake-up between its check and its
        // wait. Jobs that are still waiting for their time are dropped.
        std::lock_guard lock(mutex);
        stopping = true;
    }
    wake.notify_all();
    if (thread.joinable()) thread.join();
}

void EmbeddedServer::Start() {
    diskFull = false;
    try {
        ServerOptions options = prepare();
        // Has no delay, so Queue doesn't ask for the clock of a server that is still being built.
        options.runLater = [this](std::function<void()> act) { Queue(std::move(act)); };
        try {
            server = std::make_unique<Server>(options);
        } catch (const StoreDamaged& e) {
            LogWarning(std::string("[Server] The store is set aside: ") + e.what());
            Store::SetAside(options.file);
            // If this fails too, the outer handlers log it and `server` stays null.
            server = std::make_unique<Server>(options);
            server->Do([](Work& work) {
                work.store.Run("INSERT OR REPLACE INTO settings VALUES (?, '1')", StoreReplacedKey);
            });
        }
    } catch (const StoreError& e) {
        diskFull = e.diskFull;
        LogError(std::string("[Server] ") + e.what());
    } catch (const std::exception& e) {
        LogError(std::string("[Server] ") + e.what());
    }
}

/// SameFrame: the server starts in the background while scenes load, and the first call waits for it.
void EmbeddedServer::FinishStart() {
    if (pace == Pace::SameFrame && thread.joinable()) thread.join();
}

Server* EmbeddedServer::Get() {
    FinishStart();
    return server.get();
}

/// Only queues, since the server calls this while it holds locks.
void EmbeddedServer::Queue(std::function<void()> act, double delay) {
    std::lock_guard lock(mutex);
    jobs.push_back({delay > 0 ? server->SteadyClock() + delay : 0, std::move(act)});
    wake.notify_one();
}

void EmbeddedServer::QueueInOrder(std::function<void()> act, double delay, double& last) {
    std::lock_guard lock(mutex);
    const double now = server->SteadyClock();
    // A text delayed by 2 s at 10 is due at 12. If the delay ends at 11, the next text is due at
    // 12 too, and NextDue takes the one queued first.
    last = std::max(last, now + delay);
    jobs.push_back({last > now ? last : 0, std::move(act)});
    wake.notify_one();
}

void EmbeddedServer::Post(std::function<void()> act) {
    Queue(std::move(act));
    if (pace == Pace::SameFrame) RunJobs();
}

std::optional<EmbeddedServer::Job> EmbeddedServer::NextDue() {
    std::lock_guard lock(mutex);
    // Takes the first due job in the queue, not the one that is due earliest. Jobs with 0 don't
    // touch `server`, which may be null.
    const auto due =
        std::ranges::find_if(jobs, [&](const Job& job) { return job.due == 0 || job.due <= server->SteadyClock(); });
    if (due == jobs.end()) return {};
    Job job = std::move(*due);
    jobs.erase(due);
    return job;
}

/// A callback may post another call; the loop that is already running handles it.
void EmbeddedServer::RunJobs() {
    if (runningJobs) return;
    FinishStart();
    runningJobs = true;
    while (auto job = NextDue()) TryTo("EmbeddedServer", job->act);
    runningJobs = false;
}

void EmbeddedServer::Tick() {
    if (Get()) server->Tick();
    RunJobs();
}

void EmbeddedServer::RunOwnThread() {
    Start();
    do {
        if (server) TryTo("EmbeddedServer", [this] { server->Tick(); });
        RunJobs();
    } while (WaitForJobs());
}

/// Waits for the next job or tick; after a quiet second, uses the time for a checkpoint. False once the server is
/// stopping.
bool EmbeddedServer::WaitForJobs() {
    const auto woken = [this] { return stopping || !jobs.empty(); };
    // Asked before the mutex is taken: the server calls Queue, which needs it, while it holds its
    // own locks.
    const bool busy = server && server->IsBusy();
    std::unique_lock lock(mutex);
    if (stopping) return false;
    if (!jobs.empty()) {
        // Waits without `woken`, which is already true here and would make the loop spin.
        wake.wait_for(lock, std::chrono::milliseconds(5));  // only messages that a test delays are left
    } else if (busy) {
        wake.wait_for(lock, std::chrono::milliseconds(50), woken);
    } else if (!wake.wait_for(lock, std::chrono::seconds(1), woken)) {
        // Unlocked, so that calls can be queued during the checkpoint; `woken` then finds them
        // without a new notification.
        lock.unlock();
        if (server) server->Checkpoint();
        lock.lock();
        wake.wait(lock, woken);
    }
    return !stopping;
}

// With OwnThread, `answered` runs on the server's thread.
void EmbeddedServer::Call(ServerCall call, std::function<void(ServerAnswer)> answered) {
    Post([this, call = std::move(call), answered = std::move(answered)] { Answer(call, answered); });
}

void EmbeddedServer::Answer(const ServerCall& call, const std::function<void(ServerAnswer)>& answered) {
    if (!server) Start();  // try again: a full disk may have room by now
    if (!server && diskFull) return answered({ServerAnswer::DiskFull, R"({"error":"disk_full"})"});
    if (!server) return answered({500, R"({"error":"trouble"})"});
    ServerAnswer answer = server->Handle(call);
    const TestHooks* hooks = server->Hooks();
    const double delay = hooks ? hooks->DelayOf(call.procedure) : 0;
    if (delay <= 0) return answered(std::move(answer));
    // With a delay of 30 s and a timeout of 10 s, an empty answer comes after 10 s, though the
    // server has handled the call.
    if (delay >= call.timeout) answer = {};
    Queue([answered, answer = std::move(answer)] { answered(answer); }, std::min(delay, double(call.timeout)));
}

std::unique_ptr<LiveLink> EmbeddedServer::OpenLive(std::string token, LiveEvents events) {
    auto channel = std::make_shared<Channel>();
    channel->events = std::move(events);
    auto link = std::make_unique<Link>(*this, channel);
    // With SameFrame, events can arrive before this returns.
    Post([this, token = std::move(token), channel] { Connect(token, channel); });
    return link;
}

void EmbeddedServer::Connect(const std::string& token, const std::shared_ptr<Channel>& channel) {
    const TestHooks* hooks = server ? server->Hooks() : nullptr;
    if (!server || (hooks && hooks->IsDown())) return channel->Close("unreachable");
    // Texts that the server sends at once are queued, while `opened` is raised directly below, so
    // it comes first.
    const auto number = server->OpenLive(
        token, {.send =
                    [this, channel](std::string text) {
                        QueueInOrder([channel, text = std::move(text)] { channel->Raise(&LiveEvents::received, text); },
                                     LiveDelay(), channel->lastReceivedDue);
                    },
                .close = [this, channel](std::string why) { Queue([channel, why] { channel->Close(why); }); }});
    if (!number) return channel->Close("no_session");
    channel->number = *number;
    channel->Raise(&LiveEvents::opened);
}

double EmbeddedServer::LiveDelay() const {
    const TestHooks* hooks = server ? server->Hooks() : nullptr;
    return hooks ? hooks->DelayOf("live") : 0;
}

ServerAnswer EmbeddedServer::Hook(const std::string& name, const std::string& body) {
    FinishStart();
    const auto act = [&] {
        TestHooks* hooks = server ? server->Hooks() : nullptr;
        return hooks ? hooks->Call(name, body) : ServerAnswer{404, R"({"error":"no_hooks"})"};
    };
    if (pace == Pace::SameFrame) return act();
    std::promise<ServerAnswer> answer;
    // The captured references hold because this call waits for the job, so it must not come from a
    // job itself.
    Post([&] { answer.set_value(act()); });
    return answer.get_future().get();
}

}  // namespace Vorlane
