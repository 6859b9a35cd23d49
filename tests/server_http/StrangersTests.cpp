#include "server_http/Strangers.h"

#include <gtest/gtest.h>

using namespace Vorlane;

/// Slow phones need some seconds for their first request; silent connections must not keep others out for longer.
TEST(StrangersTest, ANewConnectionReplacesTheOldestOnlyAfterSomeSeconds) {
    Strangers strangers(3, 2);
    std::string closed;
    const auto enter = [&](const char* address, double now, const char* name) {
        return strangers.Enter(address, now, [&closed, name] { closed += name; });
    };
    const auto a = enter("one", 0, "a"), b = enter("two", 1, "b"), c = enter("two", 2, "c");
    EXPECT_TRUE(a && b && c);
    EXPECT_FALSE(enter("three", 4.9, "d")) << "all are young";
    EXPECT_FALSE(enter("two", 5.9, "d")) << "those of this address are young";
    EXPECT_EQ(closed, "");
    const auto d = enter("two", 6, "d"), e = enter("three", 6, "e");
    EXPECT_TRUE(d && e);
    EXPECT_EQ(closed, "ba");
}

TEST(StrangersTest, AnEndedConnectionMakesRoom) {
    Strangers strangers(1, 1);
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
