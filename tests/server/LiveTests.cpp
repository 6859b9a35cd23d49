/*
 * Checks how live channels hand on messages and report their end, without a real connection. Tests
 * register callbacks for messages and closing, then open channels and feed them text directly.
 * Because the callbacks run within these calls, results can be checked on the next line.
 */
#include "ServerFixture.h"

using namespace Vorlane;

namespace {

class Live : public ServerTest {
protected:
    int Open(const Phone& phone) {
        // The phone ignores what it is sent. 0 stands for a refused channel.
        return server->OpenLive(phone.access, {.send = [](std::string) {}, .close = [](std::string) {}}).value_or(0);
    }
};

}  // namespace

TEST_F(Live, ReceivesMessagesWhileTheStoreIsBusy) {
    const Phone phone = NewPhone();
    const int channel = Open(phone);
    std::string sender;
    server->Live().OnMessage("shout", [&](const LiveMessage& message) { sender = message.account; });
    // Do is still busy with the store when the message comes in. A message that needed the store
    // just to be passed on would have to wait for the very work that sends it.
    server->Do([&](Work&) { server->ReceiveLive(channel, R"({"do":"shout"})"); });
    EXPECT_EQ(sender, phone.id);
}

TEST_F(Live, CallsBackHoweverAChannelCloses) {
    Phone phone = NewPhone();
    std::vector<int> closed;
    server->Live().OnClosed([&](const std::string& account, int channel) {
        EXPECT_EQ(account, phone.id);
        closed.push_back(channel);
    });
    const int lost = Open(phone);
    server->CloseLive(lost);
    // Closing it twice must report it once: the list below has `lost` a single time.
    server->CloseLive(lost);
    // Opening the second channel closes the first, as an account has one at a time. The second is
    // closed by signing out.
    const int replaced = Open(phone), signedOut = Open(phone);
    phone.Ask<Nothing>("sign_out", SignOutCall{phone.access});
    SignIn(phone);
    const int deleted = Open(phone);
    phone.Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, phone.id});
    EXPECT_EQ(closed, (std::vector{lost, replaced, signedOut, deleted}));
}

/// A search that starts while its channel closes must still be cancelled.
TEST_F(Live, CallsBackAgainAfterTheLastMessage) {
    const Phone phone = NewPhone();
    const int channel = Open(phone);
    bool searching = false;
    server->Live().OnClosed([&](const std::string&, int) { searching = false; });
    server->Live().OnMessage("search", [&](const LiveMessage& message) {
        // Closes the channel before the search is noted, so the callback that comes with it is too
        // early to cancel anything. Only a second call, after this handler has returned, can set
        // `searching` back.
        server->CloseLive(message.channel);
        searching = true;
    });
    server->ReceiveLive(channel, R"({"do":"search"})");
    EXPECT_FALSE(searching);
}
