/*
 * Runs the server's TLS side with real certificates: how a certificate nearing its end is reported
 * in the log, and how a client reaches the listener over https. MakeCertificate has the openssl
 * program write a self-signed pair, and SetDates then rewrites its validity in place for the
 * expiry test. In the second test the listener serves such a pair on a free local port, and the
 * client must get both a plain reply and an open live connection. The log listener and
 * SSL_CERT_FILE are shared by the whole process, so each test puts them back.
 */
#include <openssl/pem.h>

#include <cstdlib>
#include <future>

#include "../base/WaitUntil.h"
#include "../server/ServerFixture.h"
#include "backend/HttpTransport.h"
#include "base/Log.h"
#include "engine/Http.h"
#include "server_http/Certificate.h"
#include "server_http/HttpListener.h"

/// Replaces the standard library's function, through which OpenSSL reads SSL_CERT_FILE: Android starts every app so
/// that it finds nothing.
extern "C" char* secure_getenv(const char*) noexcept {
    return nullptr;
}

using namespace Vorlane;

// The single quotes let the paths hold spaces, but not a quote. The key is written without a
// passphrase, so it can be read back without asking for one.
static void MakeCertificate(const Files::Path& chain, const Files::Path& key) {
    std::filesystem::create_directories(chain.parent_path());
    const std::string command =
        "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=localhost -addext "
        "subjectAltName=DNS:localhost -keyout '" +
        key.string() + "' -out '" + chain.string() + "' 2>/dev/null";
    // ASSERT_EQ leaves just this helper: the calling test goes on even if no certificate was made.
    ASSERT_EQ(std::system(command.c_str()), 0);
}

/// In days from now. `openssl req` can only make certificates that begin now.
static void SetDates(const Files::Path& chain, const Files::Path& key, int begin, int end) {
    using File = std::unique_ptr<BIO, decltype(&BIO_free)>;
    const File oldChain(BIO_new_file(chain.c_str(), "r"), &BIO_free),
        keyFile(BIO_new_file(key.c_str(), "r"), &BIO_free);
    const std::unique_ptr<X509, decltype(&X509_free)> certificate(
        PEM_read_bio_X509(oldChain.get(), nullptr, nullptr, nullptr), &X509_free);
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> signer(
        PEM_read_bio_PrivateKey(keyFile.get(), nullptr, nullptr, nullptr), &EVP_PKEY_free);
    // A null time means now. The end gets 60 extra seconds, so that with end = 6 a full six days
    // are still left when the check runs a moment later.
    X509_time_adj_ex(X509_getm_notBefore(certificate.get()), begin, 0, nullptr);
    X509_time_adj_ex(X509_getm_notAfter(certificate.get()), end, 60, nullptr);
    // The signature covers the dates, so the changed certificate must be signed again, with the
    // same key, to remain valid and to match the key file.
    X509_sign(certificate.get(), signer.get(), EVP_sha256());
    // Opening for writing empties the file, which is possible here because the old certificate is
    // already in memory.
    const File newChain(BIO_new_file(chain.c_str(), "w"), &BIO_free);
    PEM_write_bio_X509(newChain.get(), certificate.get());
}

TEST_F(ServerTest, LogsThatItsCertificateExpiresSoon) {
    const Files::Path key = folder / "key.pem", chain = folder / "chain.pem";
    MakeCertificate(chain, key);
    int errors = 0;
    // The listener refers to the local counter, so the previous one must be back before the test
    // returns.
    const LogListener previous =
        ListenToLog([&](LogLevel level, std::string_view) { errors += level == LogLevel::Error; });
    // No fixed number of days fits these rows: 6 days left is an error but 3 is not. What counts
    // is the share of the lifetime: 6 of 90 and 1 of 6 are too little, 30 of 90 and 3 of 6 are
    // enough.
    const struct {
        int begin, end, errors;
    } cases[] = {
        {-90, -1, 1}, {-84, 6, 1}, {-60, 30, 0}, {-3, 3, 0}, {-5, 1, 1}};  // the last two are valid for six days
    for (const auto& [begin, end, expected] : cases) {
        SetDates(chain, key, begin, end);
        errors = 0;
        Certificate certificate(chain, key);
        certificate.Current();
        EXPECT_EQ(errors, expected) << begin << " to " << end;
    }
    // A renewed one is checked at once.
    Certificate certificate(chain, key);
    errors = 0;
    SetDates(chain, key, -89, 1);
    // Both writes can fall into the same tick of the file clock, so the time is moved on by a
    // second to make the change visible. The second call to Current must not report again.
    std::filesystem::last_write_time(chain, std::filesystem::last_write_time(chain) + std::chrono::seconds(1));
    certificate.Current();
    certificate.Current();
    EXPECT_EQ(errors, 1);
    ListenToLog(previous);
}

TEST_F(ServerTest, PhonesReachItOverTls) {
    const Files::Path key = folder / "key.pem", chain = folder / "chain.pem";
    MakeCertificate(chain, key);
    setenv("SSL_CERT_FILE", chain.c_str(), 1);
    HttpListener::Options options{.port = 0, .content = "content", .address = "127.0.0.1"};
    options.certificate = chain.string();
    options.key = key.string();
    HttpListener listener(*server, std::move(options));
    // The certificate names localhost, so the URL must use that name and not the address
    // 127.0.0.1.
    const std::string url = "https://localhost:" + std::to_string(listener.Port());

    const HttpRequest health(url + "/healthcheck");
    WaitUntil([&] { return health.Done(); }, [] {});
    EXPECT_EQ(health.Reply().status, 200) << health.Reply().error;

    std::promise<std::string> line;
    LiveEvents events;
    // Whichever callback comes first settles the promise, so a failed connection shows its reason
    // in the comparison.
    events.opened = [&] { line.set_value("open"); };
    events.closed = [&](const std::string& reason) { line.set_value(reason); };
    const auto live = HttpTransport(url, "key").OpenLive(NewPhone().access, std::move(events));
    EXPECT_EQ(line.get_future().get(), "open");
    unsetenv("SSL_CERT_FILE");
}
