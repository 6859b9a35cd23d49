/*
 * Runs web requests on one worker thread over a shared libcurl multi handle. Add puts an exchange
 * in a locked list and wakes the worker, whose loop drops aborted exchanges, starts waiting ones
 * within the limits, lets libcurl transfer and finishes what has ended. Arriving bytes go through
 * Receive into memory or a file. End closes the file, fills in the reply and sets `done` last,
 * since other threads read the reply from then on.
 */
#include "engine/HttpQueue.h"

#include <algorithm>

namespace Vorlane {

namespace {

constexpr long PartialContent = 206, RangeNotSatisfiable = 416;  // HTTP statuses

// Empty for a URL that can't be parsed. The port isn't included, so servers on different ports of
// a host share its limit.
std::string HostOf(const std::string& url) {
    const CurlOwned<CURLU, &CurlFunctions::url_cleanup> parts(Curl().url());
    char* host = nullptr;
    if (Curl().url_set(parts.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return {};
    if (Curl().url_get(parts.get(), CURLUPART_HOST, &host, 0) != CURLUE_OK) return {};
    std::string name = host;
    Curl().free(host);
    return name;
}

}  // namespace

// Runs on the caller's thread. HttpRequest::State fetches the queue first, so libcurl's
// global_init comes before this easy_init.
HttpExchange::HttpExchange(const std::string& url, HttpOptions wanted)
    : host(HostOf(url)), options(std::move(wanted)), easy(Curl().easy_init()) {
    SetUp(url);
}

void HttpExchange::SetUp(const std::string& url) {
    CURL* request = easy.get();
    // Appending returns the head of the same list, so ownership is released beforehand; otherwise
    // reset would free the list it was just given.
    for (const std::string& header : options.headers)
        headers.reset(Curl().slist_append(headers.release(), header.c_str()));
    // Lets FinishEnded get from libcurl's handle back to this exchange.
    Curl().easy_setopt(request, CURLOPT_PRIVATE, this);
    Curl().easy_setopt(request, CURLOPT_URL, url.c_str());
    Curl().easy_setopt(request, CURLOPT_PROTOCOLS_STR, "https,http");  // http is for local test servers
    Curl().easy_setopt(request, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    Curl().easy_setopt(request, CURLOPT_FOLLOWLOCATION, 1L);
    Curl().easy_setopt(request, CURLOPT_MAXREDIRS, 5L);
    Curl().easy_setopt(request, CURLOPT_HTTPHEADER, headers.get());
    // At least 1 ms, because libcurl takes 0 as no timeout: 0.0004 seconds would round down to
    // that.
    Curl().easy_setopt(request, CURLOPT_TIMEOUT_MS, std::max(1L, long(options.timeout * 1000)));
    Curl().easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
    if (const char* certificates = HttpRequest::CertificateFile())
        Curl().easy_setopt(request, CURLOPT_CAINFO, certificates);
    Curl().easy_setopt(request, CURLOPT_QUICK_EXIT, 1L);  // aborting must not wait for a slow DNS server
    if (options.method != "GET") Curl().easy_setopt(request, CURLOPT_CUSTOMREQUEST, options.method.c_str());
    if (options.method != "GET" || !options.body.empty()) {
        Curl().easy_setopt(request, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(options.body.size()));
        // libcurl keeps the pointer and doesn't copy, so the body has to stay in `options` for the
        // whole transfer. The same holds for `headers`.
        Curl().easy_setopt(request, CURLOPT_POSTFIELDS, options.body.data());
    }
    curl_write_callback take = [](char* bytes, size_t, size_t count, void* self) {
        return static_cast<HttpExchange*>(self)->Receive(bytes, count);
    };
    Curl().easy_setopt(request, CURLOPT_WRITEFUNCTION, take);
    Curl().easy_setopt(request, CURLOPT_WRITEDATA, this);
}

size_t HttpExchange::Receive(const char* bytes, size_t count) {
    if (options.resumes && !Succeeds()) return count;  // an error's text doesn't belong into the file
    // Decided at the first bytes. With 1000 bytes saved, status 206 continues the file at 1000,
    // while 200 empties it and counts from 0.
    if (std::exchange(resumed, false) && Status() != PartialContent) {
        received = 0;  // the server sends the whole file
        file = std::freopen(options.file.c_str(), "wb", file);
    }
    if (aborted || count > options.maxBytes - received) return 0;  // makes libcurl abort the transfer
    // `file` is null here if freopen failed. Returning less than `count` ends the transfer with
    // CURLE_WRITE_ERROR.
    if (!options.file.empty() && (!file || std::fwrite(bytes, 1, count, file) != count)) {
        reply.diskFull = true;
        return 0;
    }
    if (!file) reply.body.append(bytes, count);
    received += count;
    return count;
}

/// Continues the file where an earlier request has left it.
void HttpExchange::Resume() {
    // Before the first write, the position of a file opened for appending needn't be its end, and
    // ftell would give a wrong size.
    std::fseek(file, 0, SEEK_END);
    received = size_t(std::ftell(file));
    resumed = received > 0;
    if (resumed) Curl().easy_setopt(easy.get(), CURLOPT_RANGE, (std::to_string(received) + "-").c_str());
}

bool HttpExchange::Begin(CURLM* connections) {
    if (!options.file.empty()) file = std::fopen(options.file.c_str(), options.resumes ? "ab" : "wb");
    if (file && options.resumes) Resume();
    const bool canKeepIt = options.file.empty() || file;
    if (canKeepIt && Curl().multi_add_handle(connections, easy.get()) == CURLM_OK) return true;
    reply.diskFull = !canKeepIt;
    // The handle may not have been added; libcurl accepts removing it anyway. The exchange is done
    // when this returns false.
    End(connections, canKeepIt ? CURLE_FAILED_INIT : CURLE_WRITE_ERROR);
    return false;
}

long HttpExchange::Status() const {
    long status = 0;
    Curl().easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    return status;
}

bool HttpExchange::Succeeds() const {
    return Status() >= 200 && Status() < 300;
}

/// Whether another request can continue the file. Not if it is too large or has ended already.
bool HttpExchange::CanBeResumed(CURLcode result) const {
    // An abort can also surface as CURLE_WRITE_ERROR, through Receive returning 0, so the flag
    // tells it from a real write failure.
    const bool fits = aborted || result != CURLE_WRITE_ERROR;
    return options.resumes && fits && reply.status != RangeNotSatisfiable;
}

void HttpExchange::End(CURLM* connections, CURLcode result) {
    Curl().multi_remove_handle(connections, easy.get());
    // Closing writes out buffered bytes, so a full disk may show only here, after a complete
    // transfer. From here on `file` serves just as a sign that there was one.
    if (file && std::fclose(file) != 0) {
        reply.diskFull |= result == CURLE_OK;
        result = CURLE_WRITE_ERROR;
    }
    reply.status = int(Status());
    reply.ok = result == CURLE_OK && Succeeds();
    if (result != CURLE_OK)
        reply.error = Curl().easy_strerror(result);
    else if (!reply.ok)
        reply.error = "HTTP " + std::to_string(reply.status);
    std::error_code ignored;
    if (file && !reply.ok && !CanBeResumed(result)) std::filesystem::remove(options.file, ignored);
    file = nullptr;
    done = true;
}

std::shared_ptr<HttpQueue> HttpQueue::Shared() {
    static const std::shared_ptr<HttpQueue> queue = [] {
        Curl().global_init(CURL_GLOBAL_DEFAULT);  // if it fails, every request fails with an error of its own
        return std::make_shared<HttpQueue>();
    }();
    // Requests hold a copy, so the queue outlives this static if some of them last longer.
    return queue;
}

// `worker` is the last member, so all that Run uses exists before the thread starts.
HttpQueue::HttpQueue() : connections(Curl().multi_init()), worker([this] { Run(); }) {}

HttpQueue::~HttpQueue() {
    // Set before waking; otherwise the thread could see it unset and go back to polling.
    stopping = true;
    Wake();
    worker.join();
}

void HttpQueue::Add(std::shared_ptr<HttpExchange> exchange) {
    {
        const std::lock_guard lock(mutex);
        waiting.push_back(std::move(exchange));
    }
    Wake();
}

void HttpQueue::Run() {
    constexpr int untilWoken = 3600 * 1000;  // milliseconds; libcurl's own timers wake it earlier
    while (!stopping) {
        DropAborted();
        BeginNext();
        int unfinished = 0;  // not needed
        Curl().multi_perform(connections.get(), &unfinished);
        // After an exchange has ended, the loop goes round at once to give its place to a waiting
        // one. A wake-up that arrives before the poll isn't lost: libcurl makes the next poll
        // return immediately.
        if (!FinishEnded()) Curl().multi_poll(connections.get(), nullptr, 0, untilWoken, nullptr);
    }
    // Sets `done` for whoever still waits on them, and detaches their handles before the multi
    // handle is cleaned up.
    for (const Exchange& exchange : running) exchange->End(connections.get(), CURLE_ABORTED_BY_CALLBACK);
}

void HttpQueue::DropAborted() {
    const auto drop = [this](const Exchange& exchange) {
        if (exchange->aborted) exchange->End(connections.get(), CURLE_ABORTED_BY_CALLBACK);
        return exchange->done.load();
    };
    // `running` belongs to the worker thread and needs no lock, unlike `waiting`.
    std::erase_if(running, drop);
    const std::lock_guard lock(mutex);
    std::erase_if(waiting, drop);
}

bool HttpQueue::MayBegin(const Exchange& exchange) const {
    const auto same = std::ranges::count(running, exchange->host, [](const Exchange& other) { return other->host; });
    // With six running to one host, a seventh waits, but two to other hosts may still begin.
    return running.size() < MostAtOnce && size_t(same) < MostPerHost;
}

void HttpQueue::BeginNext() {
    const std::lock_guard lock(mutex);
    // Goes through the whole list, so a busy host doesn't hold up the others. Exchanges that fail
    // to begin leave it too, as they have already ended.
    std::erase_if(waiting, [this](const Exchange& exchange) {
        if (!MayBegin(exchange)) return false;
        if (exchange->Begin(connections.get())) running.push_back(exchange);
        return true;
    });
}

bool HttpQueue::FinishEnded() {
    bool any = false;
    for (int left = 0; const CURLMsg* message = Curl().multi_info_read(connections.get(), &left);) {
        if (message->msg != CURLMSG_DONE) continue;
        const CURLcode result = message->data.result;  // End() invalidates the message
        HttpExchange* ended = nullptr;
        Curl().easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &ended);
        ended->End(connections.get(), result);
        // Comes after End because this may drop the last owner and destroy the exchange.
        std::erase_if(running, [ended](const Exchange& exchange) { return exchange.get() == ended; });
        any = true;
    }
    return any;
}

}  // namespace Vorlane
