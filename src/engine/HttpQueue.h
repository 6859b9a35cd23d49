#pragma once
#include <atomic>
#include <cstdio>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "engine/Curl.h"
#include "engine/Http.h"

namespace Vorlane {

/// One request and its response. Only the queue's thread works on it; other threads may read the atomics, and `reply`
/// once `done` is set.
class HttpExchange {
public:
    HttpExchange(const std::string& url, HttpOptions options);

    bool Begin(CURLM* connections);
    void End(CURLM* connections, CURLcode result);

    std::string host;
    HttpReply reply;  // written by the queue's thread until `done`
    std::atomic<size_t> received = 0;
    std::atomic<bool> aborted = false, done = false;

private:
    void SetUp(const std::string& url);
    size_t Receive(const char* bytes, size_t count);
    void Resume();
    long Status() const;
    bool Succeeds() const;
    bool CanBeResumed(CURLcode result) const;

    HttpOptions options;
    CurlOwned<CURL, &CurlFunctions::easy_cleanup> easy;
    CurlOwned<curl_slist, &CurlFunctions::slist_free_all> headers;
    std::FILE* file = nullptr;
    bool resumed = false;  // asked for the rest of the file; nothing has arrived yet
};

/// Runs all web requests on one thread, a few at once; the others wait in a queue. Connections stay open for the next
/// request to the same host.
class HttpQueue {
public:
    static std::shared_ptr<HttpQueue> Shared();

    HttpQueue();
    ~HttpQueue();
    void Add(std::shared_ptr<HttpExchange> exchange);
    void Wake() { Curl().multi_wakeup(connections.get()); }  // also makes the thread drop aborted requests

private:
    static constexpr size_t MostAtOnce = 8, MostPerHost = 6;
    using Exchange = std::shared_ptr<HttpExchange>;

    void Run();
    void DropAborted();
    void BeginNext();
    bool FinishEnded();
    bool MayBegin(const Exchange& exchange) const;

    CurlOwned<CURLM, &CurlFunctions::multi_cleanup> connections;
    std::mutex mutex;
    std::deque<Exchange> waiting;  // guarded by `mutex`
    std::vector<Exchange> running;
    std::atomic<bool> stopping = false;
    std::thread worker;
};

}  // namespace Vorlane
