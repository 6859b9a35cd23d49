/*
 * Checks that a token's claims can be read without verifying its signature, and that the URL form
 * of Base64 gives back the bytes it was given.
 */
#include "protocol/SessionToken.h"

#include <gtest/gtest.h>

using namespace Vorlane;

TEST(SessionTokens, SayWhoseTheyAreWithoutTheServersSecret) {
    const TokenClaims claims{.uid = "a1", .name = "Éto'o", .exp = 1767000000, .sid = "s", .kind = "access"};
    const auto read = ReadToken(ToBase64Url(ToJson(claims)) + ".c2lnbmF0dXJl");
    ASSERT_TRUE(read);
    EXPECT_EQ(ToJson(*read), ToJson(claims));
    for (const char* broken : {"", "abc", "%%.x", "e30", "bm90IGpzb24.x"}) EXPECT_FALSE(ReadToken(broken)) << broken;
}

TEST(SessionTokens, SpellBytesOfAnyLength) {
    EXPECT_EQ(ToBase64Url("\xff\xfe\xfd"), "__79");
    // Lengths 0 to 8 cover each remainder of a division by three, where the encoding ends
    // differently.
    for (std::string bytes; bytes.size() < 9; bytes += char(200 + bytes.size()))
        EXPECT_EQ(FromBase64Url(ToBase64Url(bytes)), bytes);
}
