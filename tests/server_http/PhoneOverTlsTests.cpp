#include <cstdlib>
#include <future>

#include "../base/WaitUntil.h"
#include "../server/ServerFixture.h"
#include "backend/HttpTransport.h"
#include "engine/Http.h"
#include "server_http/HttpListener.h"

/// Replaces the standard library's function, through which OpenSSL reads SSL_CERT_FILE: Android starts every app so
/// that it finds nothing.
extern "C" char* secure_getenv(const char*) noexcept {
    return nullptr;
}

using namespace Vorlane;

TEST_F(ServerTest, PhonesReachItOverTls) {
    const Files::Path key = folder / "key.pem", chain = folder / "chain.pem";
    std::filesystem::create_directories(folder);
    const std::string command =
        "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=localhost -addext "
        "subjectAltName=DNS:localhost -keyout '" +
        key.string() + "' -out '" + chain.string() + "' 2>/dev/null";
    ASSERT_EQ(std::system(command.c_str()), 0);
    setenv("SSL_CERT_FILE", chain.c_str(), 1);
    HttpListener::Options options{.port = 0, .content = "content", .address = "127.0.0.1"};
    options.certificate = chain.string();
    options.key = key.string();
    HttpListener listener(*server, std::move(options));
    const std::string url = "https://localhost:" + std::to_string(listener.Port());

    const HttpRequest health(url + "/healthcheck");
    WaitUntil([&] { return health.Done(); }, [] {});
    EXPECT_EQ(health.Reply().status, 200) << health.Reply().error;

    std::promise<std::string> line;
    LiveEvents events;
    events.opened = [&] { line.set_value("open"); };
    events.closed = [&](const std::string& reason) { line.set_value(reason); };
    const auto live = HttpTransport(url, "key").OpenLive(NewPhone().access, std::move(events));
    EXPECT_EQ(line.get_future().get(), "open");
    unsetenv("SSL_CERT_FILE");
}
