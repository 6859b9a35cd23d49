/*
 * Tests the limits on connections, in total and per address, with times passed in as plain
 * numbers, so nothing waits. Enter returns a place that counts for as long as it is held, and
 * takes a callback that is called when the connection has to give way. The callbacks append
 * letters to a string, which shows who was closed and in what order.
 */
#include "server_http/Strangers.h"

#include <gtest/gtest.h>

using namespace Vorlane;

/// Slow phones need some seconds for their first request; silent connections must not keep others out for longer.
TEST(StrangersTest, ANewConnectionReplacesTheOldestOnlyAfterSomeSeconds) {
    // The first row reaches the total limit with different addresses, the second the limit for a
    // single address.
    const struct {
        size_t most, mostPerAddress;
        const char *first, *second, *third;
    } limits[] = {{2, 9, "one", "two", "three"}, {9, 2, "one", "one", "one"}};
    for (const auto& limit : limits) {
        Strangers strangers(limit.most, limit.mostPerAddress);
        std::string closed;
        const auto enter = [&](const char* address, double now, const char* name) {
            return strangers.Enter(address, now, [&closed, name] { closed += name; });
        };
        // The places must stay in variables, or they would be free again at once. At 5.9 the
        // oldest has been here 4.9 seconds and stays; at 6 it has had its 5 seconds and goes.
        const auto a = enter(limit.first, 1, "a"), b = enter(limit.second, 2, "b");
        EXPECT_TRUE(a && b);
        EXPECT_FALSE(enter(limit.third, 5.9, "c"));
        EXPECT_EQ(closed, "");
        EXPECT_TRUE(enter(limit.third, 6, "c"));
        EXPECT_EQ(closed, "a");
    }
}

TEST(StrangersTest, AnAddressWithManyConnectionsMakesRoomAtOnce) {
    Strangers strangers(3, 3);
    std::string closed;
    const auto enter = [&](const char* address, const char* name) {
        return strangers.Enter(address, 0, [&closed, name] { closed += name; });
    };
    // Address "two" holds two of the three places. A newcomer from "three" takes the older of
    // them, b, although no time has passed.
    const auto a = enter("one", "a"), b = enter("two", "b"), c = enter("two", "c");
    EXPECT_FALSE(enter("one", "d")) << "nobody has more";
    EXPECT_TRUE(enter("three", "d"));
    EXPECT_EQ(closed, "b");
}

TEST(StrangersTest, AnEndedConnectionMakesRoom) {
    Strangers strangers(1, 1);
    // The returned place is dropped at the end of each statement, which frees the single one for
    // the next round.
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(strangers.Enter("one", 0, [] {}));
}

TEST(StrangersTest, ShortMemoryClosesTheOlderHalf) {
    Strangers strangers(4, 4);
    std::string closed;
    std::vector<Strangers::Place> places;
    for (const char name : {'a', 'b', 'c', 'd'})
        places.push_back(strangers.Enter("one", 0, [&closed, name] { closed += name; }));
    strangers.MakeRoom();
    EXPECT_EQ(closed, "ab");
    EXPECT_TRUE(strangers.Enter("one", 0, [] {}));
}
