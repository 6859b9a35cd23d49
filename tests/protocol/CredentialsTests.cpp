/*
 * Checks which email addresses and player names are accepted, with lists of good and bad examples
 * that are named in the message when one fails.
 */
#include "protocol/Credentials.h"

#include <gtest/gtest.h>

using namespace Vorlane;

TEST(Credentials, KnowsAddresses) {
    for (const char* good : {"a@b.c", "a.b@c.de", "o'brien+game@mail.x-y.org", "A_1@B.ORG", "élodie@b.c"})
        EXPECT_TRUE(IsEmail(good)) << good;
    for (const char* bad : {"", "@b.c", "a@.c", "a@b", "a@b.", "a b@c.d", "a.b", "a..b@c.d", "-t@c.d"})
        EXPECT_FALSE(IsEmail(bad)) << bad;
}

/// Mail programs could read such an address as several receivers, or write one receiver in many ways.
TEST(Credentials, TakeNoAddressWithMoreThanOneMeaning) {
    for (const char* bad : {"a@x.org,b@y.org", "a(1)@x.org", "a@x.org(b)", "\"a@b.c\"<d@x.org>", "\"a\"@x.org",
                            "a@x.org;b@y.org", "a%b.org@x.org", "b.org!a@x.org", "a@x.org\nBcc:b@y.org", "a@b.c@x.org",
                            "a@[10.0.0.1]", "|a@x.org", "a:b@x.org;", "a@é.org"})
        EXPECT_FALSE(IsEmail(bad)) << bad;
}

TEST(Credentials, NamesAreMadeOfLettersThatCanBeSeen) {
    for (const char* good : {"Zoé_9", "Ndzima-2.0", "Мария", "김민수"}) EXPECT_TRUE(HasNameLettersOnly(good)) << good;
    // The Hangul fillers, such as U+3164, count as letters in Unicode but show nothing, so a test
    // for letters alone would let them through.
    for (const char* bad : {"a b", "a!", "\u115F\u115F\u115F", "Awa\u1160", "\u3164", "Awa\uFFA0", "Awa\u200B", "😀"})
        EXPECT_FALSE(HasNameLettersOnly(bad)) << bad;
}
