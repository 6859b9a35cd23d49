/*
 * Runs a loopback server on a thread of its own, for tests that need an exact reply, even a broken
 * one. `ListenHere` opens the socket and fills in `url` before the thread starts. The destructor
 * wakes a waiting `accept` with `shutdown`, joins the thread and then closes the socket, so the
 * thread never uses a closed listener.
 */
#pragma once
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <thread>

namespace Vorlane {

inline int ListenHere(std::string& url, int atOnce) {
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    // The port stays 0, so the system picks a free one; `getsockname` reads it back for the URL.
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    const timeval timeout{30, 0};  // seconds until accept and receive give up
    setsockopt(listener, SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof timeout);
    socklen_t size = sizeof address;
    auto* plain = reinterpret_cast<sockaddr*>(&address);
    if (bind(listener, plain, size) || listen(listener, atOnce) || getsockname(listener, plain, &size))
        ADD_FAILURE() << "no socket";
    url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/file";
    return listener;
}

/// Answers one request with fixed bytes. If they are empty, it stays silent until the client disconnects.
class OneAnswerServer {
public:
    explicit OneAnswerServer(std::string answer)
        : listener(ListenHere(url, 1)), server([this, answer = std::move(answer)] { Serve(answer); }) {}
    ~OneAnswerServer() {
        shutdown(listener, SHUT_RDWR);
        server.join();
        close(listener);
    }
    std::string url, heard;

private:
    void Serve(const std::string& answer) {
        const int client = accept(listener, nullptr, nullptr);
        if (client < 0) return;
        char bytes[2048];
        ssize_t count = read(client, bytes, sizeof bytes);
        // Stored before the answer is sent, so a test that has its reply can read it.
        heard.assign(bytes, size_t(std::max<ssize_t>(count, 0)));
        // `MSG_NOSIGNAL` turns a lost client into an error instead of a SIGPIPE, which would end
        // the test program.
        if (send(client, answer.data(), answer.size(), MSG_NOSIGNAL) < 0) count = 0;
        while (answer.empty() && count > 0) count = read(client, bytes, sizeof bytes);
        close(client);
    }
    int listener;
    std::thread server;
};

}  // namespace Vorlane
