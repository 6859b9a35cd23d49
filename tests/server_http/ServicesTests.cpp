/*
 * Checks two services at the server's edge: the verification of Google sign-in tokens and the
 * handing of mails to an external program. For the first, a fake issuer with its own RSA key signs
 * tokens and publishes the matching public key, which GoogleKeys gets through a function instead
 * of the network. For the second, small shell scripts stand in for the mail program and leave
 * files in a temporary folder, which the test reads once a marker file appears.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>
#include <unistd.h>

#include <chrono>
#include <ctime>
#include <filesystem>

#include "../base/WaitUntil.h"
#include "base/Files.h"
#include "base/Hash.h"
#include "protocol/SessionToken.h"
#include "server_http/GoogleKeys.h"
#include "server_http/MailCommand.h"

using namespace Vorlane;

namespace {

/// A fake Google that signs tokens and publishes its key.
class Google {
public:
    ~Google() { EVP_PKEY_free(key); }

    // Builds a JSON Web Token: header, claims and signature, each in base64url and joined by dots.
    // The signature covers the first two parts with their dot. life is in seconds from now, so -60
    // gives a token that ended a minute ago.
    std::string Token(const std::string& audience, int64_t life) const {
        const std::string claims = R"({"iss":"https://accounts.google.com","aud":")" + audience +
                                   R"(","sub":"ada","picture":"https://p","exp":)" +
                                   std::to_string(std::time(nullptr) + life) + "}";
        const std::string text = ToBase64Url(R"({"alg":"RS256","kid":"1"})") + "." + ToBase64Url(claims);
        return text + "." + ToBase64Url(Sign(text));
    }
    std::string Keys() const {
        return R"({"keys":[{"kid":"1","n":")" + Part(OSSL_PKEY_PARAM_RSA_N) + R"(","e":")" +
               Part(OSSL_PKEY_PARAM_RSA_E) + R"("}]})";
    }

private:
    std::string Sign(const std::string& text) const {
        EVP_MD_CTX* digest = EVP_MD_CTX_new();
        // An RSA signature is as long as the modulus: 2048 bits are 256 bytes.
        std::string signature(256, '\0');
        size_t size = signature.size();
        EVP_DigestSignInit(digest, nullptr, EVP_sha256(), nullptr, key);
        EVP_DigestSign(digest, reinterpret_cast<uint8_t*>(signature.data()), &size,
                       reinterpret_cast<const uint8_t*>(text.data()), text.size());
        EVP_MD_CTX_free(digest);
        return signature;
    }
    // The number starts as null, so OpenSSL allocates it and it must be freed here. The bytes come
    // out with the highest first and without leading zeros, as a JSON Web Key wants them.
    std::string Part(const char* name) const {
        BIGNUM* number = nullptr;
        EVP_PKEY_get_bn_param(key, name, &number);
        std::string bytes(size_t(BN_num_bytes(number)), '\0');
        BN_bn2bin(number, reinterpret_cast<uint8_t*>(bytes.data()));
        BN_free(number);
        return ToBase64Url(bytes);
    }

    EVP_PKEY* key = EVP_RSA_gen(2048);
};

}  // namespace

TEST(GoogleKeys, AcceptOnlyGooglesTokensForThisGame) {
    // Both issuers use the key id "1", so a token from somebody finds the published key and fails
    // by its signature alone.
    const Google google, somebody;
    GoogleKeys keys({"the game"}, [&](const std::string&) { return google.Keys(); });
    const auto owner = keys.OwnerOf(google.Token("the game", 60));
    ASSERT_TRUE(owner);
    EXPECT_EQ(owner->id + " " + owner->picture, "ada https://p");
    EXPECT_FALSE(keys.OwnerOf(google.Token("another game", 60)));
    EXPECT_FALSE(keys.OwnerOf(google.Token("the game", -60)));
    EXPECT_FALSE(keys.OwnerOf(somebody.Token("the game", 60)));
    EXPECT_FALSE(keys.OwnerOf("a.b.c"));
}

class MailCommandTest : public testing::Test {
protected:
    ~MailCommandTest() override { std::filesystem::remove_all(folder); }

    /// Writes a mail program as a shell script with these lines.
    std::string Script(const std::string& lines) {
        // The shell gets the script as an argument, so the file needs no execute permission.
        Files::WriteAtomically(folder / "script", lines);
        return "/bin/sh " + (folder / "script").string();
    }
    std::string Read(const std::string& name) { return Files::ReadText(folder / name).value_or(""); }

    const Files::Path folder = std::filesystem::temp_directory_path() / ("vorlane-" + NewGuid());
    const Mail mail{"ada@home.org", "123456"};
};

/// The program must not inherit open sockets: the server's port would stay in use until the program ends.
TEST_F(MailCommandTest, GivesTheWholeMailToTheProgram) {
    // Asks for the lowest free descriptor from 100 on. Its three digits can't be mistaken for part
    // of the small numbers that the program's own descriptors have.
    const int port = fcntl(STDERR_FILENO, F_DUPFD, 100);  // inheritable, as sockets are
    // cat returns when its input is closed, and the marker is made last, so both other files are
    // complete once it exists.
    MailCommand program(Script("cd " + folder.string() + "; cat >mail; ls /proc/self/fd >files; touch done"));
    program.Send(mail);
    WaitUntil([&] { return std::filesystem::exists(folder / "done"); }, [] {});
    EXPECT_TRUE(Read("mail").starts_with("To: <ada@home.org>\n"));
    EXPECT_NE(Read("mail").find("123456"), std::string::npos);
    EXPECT_EQ(Read("files").find(std::to_string(port)), std::string::npos) << Read("files");
    close(port);
}

TEST_F(MailCommandTest, DoesntBlockWhileTheMailProgramHangs) {
    const auto start = std::chrono::steady_clock::now();
    {
        // The inner scope puts the destructor into the measured time as well. A single sleep takes
        // 8 seconds, so staying below 5 shows that neither Send nor the destructor waits for one
        // to finish.
        MailCommand program("/bin/sleep 8");
        for (int i = 0; i < 20; ++i) program.Send(mail);
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
}

TEST_F(MailCommandTest, RefusesAMissingProgram) {
    // An empty command, a path without a program and a directory must each be refused at
    // construction, before there is a mail to lose.
    for (const char* command : {"", "/usr/sbin/no-mail -t", "/usr/sbin"})
        EXPECT_THROW(MailCommand{command}, std::runtime_error) << command;
}
