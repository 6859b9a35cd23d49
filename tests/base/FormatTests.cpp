/*
 * Checks the filling of placeholders, the refusal of broken patterns, and the rounding and decimal
 * sign of numbers.
 */
#include "base/Format.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Vorlane;

TEST(Format, FillsPlaceholders) {
    EXPECT_EQ(Format("{0}:{1:00}", {3, 7}), "3:07");
    // Doubled braces stand for plain ones, so `{{{0}}}` is a brace, a placeholder and a brace.
    EXPECT_EQ(Format("{1} {{{0}}} {1}", {1, "Zoé"}), "Zoé {1} Zoé");
    EXPECT_EQ(Format("{0:D4}-{1:D2}", {1987, 6}), "1987-06");
    EXPECT_EQ(Format("({0:F2},{1:F1})", {-0.5f, 2}), "(-0.50,2.0)");
    EXPECT_EQ(Format("{0}", {0.1f}), "0.1");
    EXPECT_EQ(Format("{0}", {INT64_MIN}), "-9223372036854775808");
    // A placeholder without an argument leaves the whole pattern as it is.
    EXPECT_EQ(Format("{0} %", {}), "{0} %");
}

TEST(Format, RefusesBrokenPatterns) {
    // One argument is given, so "{1}" is already out of range. TryFormat reports each failure,
    // while Format shows the pattern unchanged. Huge widths and precisions are refused as well, so
    // a pattern cannot ask for gigantic output.
    for (const char* pattern : {"{", "}", "{0", "0}", "{}", "{a}", "{-1}", "{1}", "{99999999999999999999}",
                                "{0:F999999999}", "{0:D99999}", "{0:0.0.0}", "{0:X}", "{0,999999999}", "{0:{0}}",
                                "{0:F-2}", "{0:000000000000000000000000000000000000000000}"}) {
        EXPECT_FALSE(TryFormat(pattern, {1})) << pattern;
        EXPECT_EQ(Format(pattern, {1}), pattern);
    }
    // D is for whole numbers only.
    EXPECT_FALSE(TryFormat("{0:D2}", {1.5f}));
}

TEST(Format, RoundsNumbersAsTheyAreWritten) {
    struct Case {
        double value;
        const char *pattern, *text;
    };
    // 2.675 is stored as slightly less than that, yet must give 2.68: rounding follows the decimal
    // digits as written, with halves away from zero. A result that rounds to zero loses its minus
    // sign, and an unknown pattern falls back to the plain number.
    for (auto [value, pattern, text] : {Case{2.675, "0.00", "2.68"},
                                        {0.35f, "0.#", "0.4"},
                                        {0.125, "0.###", "0.125"},
                                        {2, "0.##", "2"},
                                        {9.96, "0.0", "10.0"},
                                        {99.5, "00", "100"},
                                        {-0.04, "0.0", "0.0"},
                                        {-1.25, "F1", "-1.3"},
                                        {0.5, "#.#", ".5"},
                                        {1e-320, "F2", "0.00"},
                                        {1.5, "nonsense", "1.5"},
                                        {std::nan(""), "0.0", "NaN"},
                                        {-INFINITY, "F1", "-∞"}})
        EXPECT_EQ(FormatNumber(value, pattern, false), text) << value << ' ' << pattern;
    // 1e308 has one digit followed by 308 more.
    EXPECT_EQ(FormatNumber(1e308, "0").size(), 309u);
}

TEST(Format, FollowsTheLanguagesDecimalSign) {
    SetDecimalComma(true);
    EXPECT_EQ(Format("{0:0.0} s", {1.5f}), "1,5 s");
    // With `false` the point stays, whatever the language.
    EXPECT_EQ(FormatNumber(1.5, "0.0", false), "1.5");
    // The setting is global, so it must be put back for the tests that follow.
    SetDecimalComma(false);
    EXPECT_EQ(Format("{0:0.0} s", {1.5f}), "1.5 s");
}
