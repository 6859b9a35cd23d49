// Client and server together: the calls of a phone's first start, over a real connection.

#include "../backend/BackendFixture.h"
#include "../base/WaitUntil.h"
#include "../server/TestServer.h"
#include "backend/GameSave.h"
#include "backend/HttpTransport.h"
#include "protocol/Ads.h"
#include "protocol/Collection.h"
#include "protocol/MatchSearch.h"
#include "protocol/Ranked.h"
#include "protocol/Rewards.h"
#include "protocol/Social.h"
#include "protocol/Storage.h"
#include "protocol/Tournaments.h"
#include "protocol/Wallet.h"
#include "server_http/HttpListener.h"

using namespace Vorlane;

namespace {

// Runs server and phone in one process. The members' order matters: the listener is given the
// server, so it is built after it and destroyed before it. Port 0 lets the system choose a free
// port, which the tests read back with Port().
class FirstStart : public testing::Test {
protected:
    template <class T>
    T Finish(Task<T> task) {
        // Waiting alone isn't enough: the world is stepped by 0.01 s between checks, so that the
        // client's side can move on while an answer is under way.
        WaitUntil([&] { return task.Done(); }, [&] { world.Step(0.01f); });
        return task.Result();
    }
    template <class Answer, class Question = Nothing>
    Answer Ask(const std::string& procedure, Question question = {}) {
        // A refused call fails the test with its name and error code but doesn't stop it, and the
        // answer's value is returned all the same. Calls that are meant to be refused therefore go
        // through Backend::Call instead.
        const Reply<Answer> reply = Finish(Backend::Call<Answer>(procedure, std::move(question)));
        EXPECT_TRUE(reply) << procedure << ": " << reply.outcome.code;
        return reply.value;
    }

    Server server{{.settings = GameSettings()}};
    HttpListener listener{server, {.port = 0, .content = "content", .address = "127.0.0.1"}};
    EmptyPhone phone;
    World world;
};

}  // namespace

TEST_F(FirstStart, ClientAndServerUnderstandEachOther) {
    Backend::Use(std::make_shared<HttpTransport>("http://127.0.0.1:" + std::to_string(listener.Port()), "test"));
    BackendSession& session = The<BackendSession>();
    ASSERT_TRUE(Finish(session.ConnectWithDevice(true)));
    // Kept to check that beginning a new account really leaves the first one, which has no save.
    const std::string unused = session.UserId();
    const ObjectKeys profile{{{"save_data", "SaveData"}}};
    EXPECT_TRUE(Ask<ObjectList>("storage_read", profile).objects.empty());

    ASSERT_TRUE(Finish(session.BeginNewAccount()));
    EXPECT_NE(session.UserId(), unused);
    Ask<Nothing>("account_rename", RenameCall{"Awa.237"});
    Ask<WrittenObjects>("storage_write", ObjectList{{{"save_data", "SaveData", R"({"idEquipe":3})", "*"}}});
    EXPECT_EQ(Ask<ObjectList>("storage_read", profile).objects.size(), 1u);
    EXPECT_EQ(Ask<AccountInfo>("account_read").user.username, "Awa.237");

    EXPECT_TRUE(Ask<WalletState>("wallet_read").draw_rules->enabled);
    EXPECT_EQ(Ask<CollectionReply>("collection_read").squad->size(), 5u);
    EXPECT_EQ(Ask<RewardsReply>("rewards_list").entries->size(), 2u);
    EXPECT_EQ(Ask<WheelReply>("lucky_wheel_status").status->remaining, 1);
    EXPECT_EQ(Ask<RankedProfile>("ranked_profile").division, "argent");
    EXPECT_TRUE(Ask<TournamentList>("tournaments_list").ok);
    EXPECT_FALSE(Ask<AdReply>("monetization_config").config->ads_enabled);
    EXPECT_TRUE(Ask<FriendList>("friends_list").friends.empty());
    EXPECT_TRUE(Ask<NoticeList>("notices_list", NoticesCall{}).notices.empty());
    EXPECT_TRUE(Ask<Compatibility>("client_compatibility", CompatibilityCall{"1.0.0", MatchProtocol}).compatible);

    const auto refused = Finish(Backend::Call<Nothing>("account_rename", RenameCall{"x"}));
    EXPECT_EQ(refused.outcome.code, "invalid");
}

/// The reason tells the phone to renew its session.
TEST_F(FirstStart, SaysWhyALiveChannelIsRefused) {
    HttpTransport transport("http://127.0.0.1:" + std::to_string(listener.Port()), "test");
    std::mutex mutex;
    std::string reason;
    // Declared after the mutex and the reason that its callback uses, so it is destroyed before
    // them. No session here has the token "expired".
    const auto link = transport.OpenLive("expired", {.closed = [&](std::string why) {
                                             // The callback may run on another thread than the
                                             // test, so both sides take the mutex before touching
                                             // the reason.
                                             std::lock_guard lock(mutex);
                                             reason = std::move(why);
                                         }});
    WaitUntil(
        [&] {
            std::lock_guard lock(mutex);
            return !reason.empty();
        },
        [] {});
    EXPECT_EQ(reason, "no_session");
}
