#include "protocol/Credentials.h"

#include <gtest/gtest.h>

using namespace Vorlane;

TEST(Credentials, KnowsAddresses) {
    for (const char* good : {"a@b.c", "a.b@c.de"}) EXPECT_TRUE(IsEmail(good)) << good;
    for (const char* bad : {"", "@b.c", "a@.c", "a@b", "a@b.", "a b@c.d", "a.b"}) EXPECT_FALSE(IsEmail(bad)) << bad;
}
