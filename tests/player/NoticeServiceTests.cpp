#include "player/NoticeService.h"

#include "../backend/BackendFixture.h"
#include "protocol/Live.h"

using namespace Vorlane;

/// A live notice during a read makes the service read again; the first answer's notices were already announced then.
TEST_F(BackendFixture, EachNoticeIsAnnouncedOnce) {
    const auto notice = [](const char* id) { return Notice{.id = id, .code = int(NoticeCode::RewardReady)}; };
    NoticeList server{.notices = {notice("old")}};
    auto& notices = The<NoticeService>();
    std::string announced;
    notices.Arrived.Add([&](const Notice& notice) { announced += notice.id + " "; });
    auto read = notices.Refresh();
    transport->Answer(200, ToJson(server));
    ASSERT_TRUE(Finish(read));
    EXPECT_EQ(announced, "");

    read = notices.Refresh();
    Pass(0.1f);
    transport->channels.back()->events.received(ToJson(LiveNotice{.notice = notice("live")}));
    Pass(0.1f);
    server.notices = {notice("live"), notice("missed"), notice("old")};
    while (!read.Done()) {
        if (!transport->open.empty()) transport->Answer(200, ToJson(server));
        Pass(0.1f);
    }
    EXPECT_EQ(notices.Current().notices.size(), 3u);
    EXPECT_EQ(announced, "live missed ");
}

/// The earlier one was withdrawn: it must not open again once the new one is answered.
TEST_F(BackendFixture, AFriendsNewChallengeReplacesTheEarlierOne) {
    auto& notices = The<NoticeService>();
    for (const auto& [id, sender] : {std::pair{"1", "awa"}, {"2", "ben"}, {"3", "awa"}}) {
        transport->channels.back()->events.received(ToJson(
            LiveNotice{.notice = {.id = id, .code = int(NoticeCode::Challenge), .content = id, .sender_id = sender}}));
        Pass(0.1f);
    }
    std::string left;
    for (const Notice& notice : notices.Current().notices) left += notice.id;
    EXPECT_EQ(left, "32");
}
