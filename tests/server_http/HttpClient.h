/*
 * Sends blocking HTTP requests to a server on this machine through one curl handle, whose
 * connection and options carry over from call to call. Each public method picks the kind of
 * request and then goes through Exchange, which adds the headers and collects the body. As the
 * handle is shared state, one client serves one thread at a time.
 */
#pragma once
#include <curl/curl.h>

#include <memory>
#include <string>
#include <vector>

#include "protocol/ServerTransport.h"

namespace Vorlane {

/// A phone's HTTP connection, kept open between calls.
class HttpClient {
public:
    explicit HttpClient(int port) : base("http://127.0.0.1:" + std::to_string(port)), curl(curl_easy_init()) {
        curl_easy_setopt(curl.get(), CURLOPT_WRITEFUNCTION, &Take);
        curl_easy_setopt(curl.get(), CURLOPT_TIMEOUT, 30L);
        curl_easy_setopt(curl.get(), CURLOPT_NOSIGNAL, 1L);
    }

    std::vector<std::string> headers;  // sent in addition to the usual ones

    ServerAnswer Get(const std::string& path) {
        // Also undoes the NOBODY option that an earlier Head left on the handle.
        curl_easy_setopt(curl.get(), CURLOPT_HTTPGET, 1L);
        return Exchange(path, {});
    }
    ServerAnswer Head(const std::string& path) {
        curl_easy_setopt(curl.get(), CURLOPT_NOBODY, 1L);
        return Exchange(path, {});
    }
    ServerAnswer Post(const std::string& path, const std::string& body, const std::string& token = {},
                      const std::string& callId = {}) {
        // The size goes first because COPYPOSTFIELDS copies that many bytes, so a body may contain
        // zero bytes.
        curl_easy_setopt(curl.get(), CURLOPT_POSTFIELDSIZE, long(body.size()));
        curl_easy_setopt(curl.get(), CURLOPT_COPYPOSTFIELDS, body.c_str());
        return Exchange(path, {"Authorization: Bearer " + token, "Call-Id: " + callId});
    }

private:
    static size_t Take(char* bytes, size_t size, size_t count, void* out) {
        static_cast<std::string*>(out)->append(bytes, size * count);
        return size * count;
    }
    ServerAnswer Exchange(const std::string& path, std::vector<std::string> all) {
        std::string body;
        curl_slist* list = nullptr;
        all.insert(all.end(), headers.begin(), headers.end());
        for (const std::string& header : all) list = curl_slist_append(list, header.c_str());
        curl_easy_setopt(curl.get(), CURLOPT_URL, (base + path).c_str());
        curl_easy_setopt(curl.get(), CURLOPT_HTTPHEADER, list);
        curl_easy_setopt(curl.get(), CURLOPT_WRITEDATA, &body);
        const CURLcode done = curl_easy_perform(curl.get());
        // Curl doesn't copy the list, so it may be freed only after the transfer.
        curl_slist_free_all(list);
        long status = 0;
        curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status);
        // A timeout or a dropped connection gives an empty answer, which tests see as status 0.
        return done == CURLE_OK ? ServerAnswer{int(status), body} : ServerAnswer{};
    }

    struct Cleanup {
        void operator()(CURL* handle) const { curl_easy_cleanup(handle); }
    };
    std::string base;
    std::unique_ptr<CURL, Cleanup> curl;
};

}  // namespace Vorlane
