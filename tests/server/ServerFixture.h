#pragma once
#include "TestServer.h"
#include "base/Hash.h"
#include "protocol/Accounts.h"

namespace Vorlane {

/// A server in memory with its own clock and random seed, and phones that call it.
class ServerTest : public testing::Test {
protected:
    static constexpr int64_t Noon = 1'773'489'600;  // 2026-03-14 12:00 UTC

    ~ServerTest() override {
        server.reset();
        std::filesystem::remove_all(folder);
    }
    virtual ServerOptions Options() { return TestOptions(mails, now); }
    void SetUp() override { Restart(); }
    void Restart() {
        server.reset();
        server = std::make_unique<Server>(Options());
    }

    struct Phone {
        ServerTest* test;
        std::string device, access, refresh, id;

        ServerAnswer Send(std::string procedure, std::string body, std::string callId = {}) {
            return test->server->Handle({std::move(procedure), std::move(body), access, std::move(callId)},
                                        test->address);
        }
        /// The decoded answer; the test fails if the status isn't 200.
        template <class Answer, class Question = Nothing>
        Answer Ask(std::string procedure, const Question& question = {}, std::string callId = {}) {
            const ServerAnswer answer = Send(procedure, ToJson(question), std::move(callId));
            EXPECT_EQ(answer.status, 200) << procedure << " " << answer.body;
            auto value = FromJson<Answer>(answer.body);
            EXPECT_TRUE(value) << procedure << " " << answer.body;
            return value.value_or(Answer{});
        }
        /// The status, with the error if there is one: "409 taken".
        template <class Question>
        std::string Try(std::string procedure, const Question& question) {
            const ServerAnswer answer = Send(procedure, ToJson(question));
            const auto error = FromJson<ServerError>(answer.body).value_or(ServerError{}).error;
            return std::to_string(answer.status) + (error.empty() ? "" : " " + error);
        }
        void Adopt(const std::string& newAccess, const std::string& newRefresh) {
            access = newAccess;
            refresh = newRefresh;
            id = ReadToken(access).value_or(TokenClaims{}).uid;
        }
    };

    Phone NewPhone() {
        Phone phone{this, "vorl-" + Id(), "", "", ""};
        SignIn(phone);
        return phone;
    }
    void SignIn(Phone& phone) {
        const auto session = phone.Ask<SessionTokens>("sign_in_device", DeviceSignIn{phone.device, true});
        phone.Adopt(session.access, session.refresh);
    }
    /// A new id of 32 digits.
    std::string Id() {
        std::string digits = std::to_string(++lastId);
        return std::string(32 - digits.size(), 'a') + digits;
    }

    /// For servers that keep their data in a file. Deleted after the test.
    const Files::Path folder = std::filesystem::temp_directory_path() / ("vorlane-" + NewGuid());
    double now = Noon;
    std::string address;
    std::vector<Mail> mails;
    std::unique_ptr<Server> server;

private:
    int lastId = 0;
};

}  // namespace Vorlane
