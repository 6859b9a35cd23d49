/*
 * Checks that dates turn into text and seconds and back, that ranges include both ends, and that
 * impossible dates throw.
 */
#include "base/LocalDate.h"

#include <gtest/gtest.h>

using namespace Vorlane;

TEST(LocalDates, KnowTheCalendar) {
    const LocalDate birthday{1987, 6, 4};
    EXPECT_EQ(birthday.ToString(), "1987-06-04");
    // 86'399 is the last second of the same day, one short of the 86'400 of a full day.
    EXPECT_EQ(LocalDate::From(birthday.ToUnixSeconds() + 86'399), birthday);
    EXPECT_TRUE(LocalDate::IsWithin(birthday, birthday, birthday));
    EXPECT_FALSE(LocalDate::IsWithin(birthday, {1987, 6, 5}, {1990, 1, 1}));
    for (const LocalDate impossible : {LocalDate{2024, 13, 1}, {2023, 2, 30}, {2024, 1, 0}, {}})
        EXPECT_THROW((void)impossible.ToUnixSeconds(), std::out_of_range);
}
