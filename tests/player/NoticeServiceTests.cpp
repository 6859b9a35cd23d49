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
