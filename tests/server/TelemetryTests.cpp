/*
 * Sends batches of statistics and crashes from a phone and compares them with the files the server
 * writes, one per day and kind with a JSON object on each line. The fixture's clock `now` decides
 * which day's file is written and which old files are removed. After moving it by days, the tests
 * sign in again before they go on. Repeats, size limits and the switch for statistics are all
 * checked through the replies and these files.
 */
#include <fstream>

#include "ServerFixture.h"
#include "protocol/Telemetry.h"

using namespace Vorlane;

namespace {

class DayFileTest : public ServerTest {
protected:
    ServerOptions Options() override {
        ServerOptions options = ServerTest::Options();
        options.file = folder / "server.db";
        options.settings.ads.analytics_enabled = on;
        return options;
    }
    std::string Day(const char* name, const char* what = "statistics") {
        // A missing file reads as empty text, so "" also stands for a day whose file was removed.
        return Files::ReadText(folder / what / (std::string(name) + ".jsonl")).value_or("");
    }
    static StatisticsBatch Events(int64_t from, int64_t to, std::string flow = "f1") {
        StatisticsBatch batch{.game_version = "1.0.0"};
        // Both ends are included: Events(1, 3) gives the sequence numbers 1, 2 and 3 with 10, 20
        // and 30 ms elapsed.
        for (int64_t i = from; i <= to; ++i) batch.events.push_back({"step", flow, i, i * 10, 5, {{"n", i}}});
        return batch;
    }

    // Options() reads this when a server is built, so a change needs a Restart() to count.
    bool on = true;
};

}  // namespace

TEST_F(DayFileTest, StoresEachEventOnceInOrder) {
    Phone phone = NewPhone();
    EXPECT_EQ(phone.Try("statistics_send", Events(1, 2)), "200");
    EXPECT_EQ(phone.Try("statistics_send", Events(1, 3)), "200");  // repeated, because the first answer got lost
    // Numbers start again in each flow. This event 1 is new although "f1" has had its own, so
    // repeats must be recognised by flow and number together.
    EXPECT_EQ(phone.Try("statistics_send", Events(1, 1, "f2")), "200");
    const auto line = [](int i, const char* flow) {
        return R"({"event":"step","n":)" + std::to_string(i) + R"(,"flow_id":")" + flow + R"(","event_seq":)" +
               std::to_string(i) + R"(,"elapsed_ms":)" + std::to_string(i * 10) +
               R"(,"occurred_at_ms":5,"game_version":"1.0.0"})" + "\n";
    };
    EXPECT_EQ(Day("2026-03-14"), line(1, "f1") + line(2, "f1") + line(3, "f1") + line(1, "f2"));

    const CrashBatch crash{{{.id = "c1", .kind = "signal", .reason = "SIGSEGV", .trace = {"libgame.so+0x10"}}}};
    now += 24 * 60 * 60;
    SignIn(phone);
    EXPECT_EQ(phone.Try("crashes_send", crash), "200");
    EXPECT_EQ(phone.Try("crashes_send", crash), "200");
    EXPECT_EQ(Day("2026-03-15", "crashes"),
              R"({"event":"crash","id":"c1","kind":"signal","reason":"SIGSEGV","build":"","at":0,)"
              R"("trace":["libgame.so+0x10"],"keys":{}})"
              "\n");
    // It is now 90 days after 15 March and 91 after 14 March: the older file is gone, the other is
    // just young enough to stay.
    now += 90 * 24 * 60 * 60;
    SignIn(phone);
    EXPECT_EQ(Day("2026-03-14"), "");
    EXPECT_NE(Day("2026-03-15", "crashes"), "");
}

TEST_F(DayFileTest, RefusesGuestsAndInvalidEvents) {
    Phone phone = NewPhone(), stranger = phone;
    stranger.access = "";
    EXPECT_EQ(stranger.Try("statistics_send", Events(1, 1)), "401 no_session");
    EXPECT_EQ(phone.Try("statistics_send", Events(1, 129)), "400 too_long");
    StatisticsBatch bad = Events(1, 1);
    bad.events[0].parameters[0].text = std::string(201, 'x');
    EXPECT_EQ(phone.Try("statistics_send", bad), "400 too_long");
    // Parameters are written into the same JSON object as these fields, so a parameter of that
    // name would give the line the same key twice. Replacing the whole parameter also drops the
    // long text from above.
    for (const char* ownKey : {"event", "flow_id", "game_version"}) {
        bad.events[0].parameters[0] = {ownKey, "x"};
        EXPECT_EQ(phone.Try("statistics_send", bad), "400 bad_request") << ownKey;
    }
}

TEST_F(DayFileTest, LimitsEachAccountAndEachDay) {
    Phone phone = NewPhone(), other = NewPhone();
    int64_t sent = 0;
    std::string last = "200";
    // Each batch continues the numbering, or it would be skipped as a repeat and never fill the
    // quota. The bound on `sent` ends the loop if no limit is met.
    for (; last == "200" && sent < 100'000; sent += 100)
        last = phone.Try("statistics_send", Events(sent + 1, sent + 100));
    EXPECT_EQ(last, "400 too_many");
    // A batch is about 12 KB and is refused as a whole, so the file may stop up to a batch short
    // of 512 KiB.
    EXPECT_NEAR(double(Day("2026-03-14").size()), 512 << 10, 20'000);
    EXPECT_EQ(phone.Try("crashes_send", CrashBatch{{{.id = "c1"}}}), "200");
    EXPECT_EQ(other.Try("statistics_send", Events(1, 1)), "200");

    const auto days = folder / "statistics";
    // Growing a file this way normally leaves a hole, so these sizes cost hardly any disk space.
    std::filesystem::resize_file(days / "2026-03-14.jsonl", 512 << 20);  // the day's file is full
    EXPECT_EQ(other.Try("statistics_send", Events(2, 2)), "400 retry");
    EXPECT_EQ(other.Try("crashes_send", CrashBatch{{{.id = "c1"}}}), "200");
    // These files are at most 33 days old after the jump below, too young to go by age. Of the
    // eleven full files seven stay, 3.5 GiB, with the newest among them.
    for (int day = 10; day < 20; ++day) {
        std::ofstream(days / ("2026-02-" + std::to_string(day) + ".jsonl"));
        std::filesystem::resize_file(days / ("2026-02-" + std::to_string(day) + ".jsonl"), 512 << 20);
    }
    now += 24 * 60 * 60;
    SignIn(other);
    const std::filesystem::directory_iterator kept(days);
    EXPECT_EQ(std::distance(begin(kept), end(kept)), 7);
    EXPECT_TRUE(std::filesystem::exists(days / "2026-03-14.jsonl"));
}

TEST_F(DayFileTest, StaysEmptyWhileDisabled) {
    on = false;
    Restart();
    Phone phone = NewPhone();
    EXPECT_EQ(phone.Try("statistics_send", Events(1, 1)), "400 disabled");
    EXPECT_EQ(server->Hooks()->Call("settings", R"({"ads":{"analytics_enabled":true}})").status, 200);
    // `on` is still false, so Options() asks for disabled statistics again; the stored settings
    // have to win over it.
    Restart();  // the changed settings survive a restart
    EXPECT_EQ(phone.Try("statistics_send", Events(1, 1)), "200");
    EXPECT_EQ(server->Hooks()->Call("settings", R"({"ads":3})").status, 400);
}
