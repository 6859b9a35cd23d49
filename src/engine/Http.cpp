#include "engine/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <thread>

namespace Vorlane {

namespace {

template <class T, void (*Free)(T*)>
struct Freeing {
    void operator()(T* thing) const { Free(thing); }
};
using Easy = std::unique_ptr<CURL, Freeing<CURL, curl_easy_cleanup>>;
using Headers = std::unique_ptr<curl_slist, Freeing<curl_slist, curl_slist_free_all>>;

void PrepareOnce() {
    static const CURLcode prepared = curl_global_init(CURL_GLOBAL_DEFAULT);
    (void)prepared;  // without it, every request fails with its own words
}

}  // namespace

/// Works on a thread of its own, which never outlives it: Abort wakes the thread from any wait.
struct HttpRequest::State {
    State(const std::string& url, HttpOptions wanted) : options(std::move(wanted)), multi(curl_multi_init()) {
        easy.reset(curl_easy_init());
        SetUp(url);
        worker = std::thread([this] { Work(); });
    }
    ~State() {
        Abort();
        worker.join();
        curl_multi_cleanup(multi);
    }
    void Abort() {
        aborted = true;
        curl_multi_wakeup(multi);
    }

    void SetUp(const std::string& url);
    void Work();
    CURLcode Exchange();
    size_t Take(const char* bytes, size_t count);

    HttpOptions options;
    CURLM* multi;
    Easy easy;
    Headers headers;
    std::FILE* file = nullptr;
    HttpReply reply;  // the worker's until `done`
    std::atomic<size_t> received = 0;
    std::atomic<bool> aborted = false, done = false;
    std::thread worker;
};

void HttpRequest::State::SetUp(const std::string& url) {
    CURL* request = easy.get();
    for (const std::string& header : options.headers)
        headers.reset(curl_slist_append(headers.release(), header.c_str()));
    curl_easy_setopt(request, CURLOPT_URL, url.c_str());
    curl_easy_setopt(request, CURLOPT_PROTOCOLS_STR, "https,http");  // plain for a server on the developer's desk
    curl_easy_setopt(request, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    curl_easy_setopt(request, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(request, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(request, CURLOPT_HTTPHEADER, headers.get());
    curl_easy_setopt(request, CURLOPT_TIMEOUT_MS, std::max(1L, long(options.timeout * 1000)));
    curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request, CURLOPT_QUICK_EXIT, 1L);  // a slow name server must not hold up the one who aborts
    if (options.method != "GET") curl_easy_setopt(request, CURLOPT_CUSTOMREQUEST, options.method.c_str());
    if (options.method != "GET" || !options.body.empty()) {
        curl_easy_setopt(request, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(options.body.size()));
        curl_easy_setopt(request, CURLOPT_POSTFIELDS, options.body.data());
    }
    curl_write_callback take = [](char* bytes, size_t, size_t count, void* self) {
        return static_cast<State*>(self)->Take(bytes, count);
    };
    curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, take);
    curl_easy_setopt(request, CURLOPT_WRITEDATA, this);
}

size_t HttpRequest::State::Take(const char* bytes, size_t count) {
    if (count > options.most - received) return 0;  // ends the exchange
    if (file && std::fwrite(bytes, 1, count, file) != count) return 0;
    if (!file) reply.body.append(bytes, count);
    received += count;
    return count;
}

CURLcode HttpRequest::State::Exchange() {
    curl_multi_add_handle(multi, easy.get());
    CURLcode result = CURLE_ABORTED_BY_CALLBACK;
    for (int running = 1; running && !aborted;) {
        if (curl_multi_perform(multi, &running) != CURLM_OK) break;
        if (running) curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
    }
    for (int left = 0; const CURLMsg* message = curl_multi_info_read(multi, &left);)
        if (message->msg == CURLMSG_DONE) result = message->data.result;
    curl_multi_remove_handle(multi, easy.get());
    return result;
}

void HttpRequest::State::Work() {
    if (!options.file.empty()) file = std::fopen(options.file.c_str(), "wb");
    CURLcode result = options.file.empty() || file ? Exchange() : CURLE_WRITE_ERROR;
    if (file && std::fclose(file) != 0) result = CURLE_WRITE_ERROR;
    long status = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    reply.status = int(status);
    reply.ok = result == CURLE_OK && status >= 200 && status < 300;
    if (result != CURLE_OK)
        reply.error = curl_easy_strerror(result);
    else if (!reply.ok)
        reply.error = "HTTP " + std::to_string(status);
    std::error_code ignored;
    if (file && !reply.ok) std::filesystem::remove(options.file, ignored);
    done = true;
}

HttpRequest::HttpRequest(const std::string& url, HttpOptions options) {
    PrepareOnce();
    state = std::make_shared<State>(url, std::move(options));
}

bool HttpRequest::Done() const {
    return !state || state->done;
}
size_t HttpRequest::Received() const {
    return state ? state->received.load() : 0;
}
void HttpRequest::Abort() {
    if (state) state->Abort();
}
HttpReply HttpRequest::Reply() const {
    return state && state->done ? state->reply : HttpReply{};
}

Task<HttpReply> HttpRequest::Ended() const {
    const HttpRequest kept = *this;  // the caller's may be a passing one
    co_await Until([&] { return kept.Done(); });
    co_return kept.Reply();
}

}  // namespace Vorlane
