/*
 * Checks that text functions cope with invalid bytes, convert between encodings and treat accented
 * letters properly, and that hashes and GUIDs have their standard form.
 */
#include "base/Text.h"

#include <gtest/gtest.h>

#include "base/Hash.h"

using namespace Vorlane;

TEST(Text, SurvivesInvalidBytes) {
    // Each broken byte becomes one replacement character, also the \xC3 whose second byte is
    // missing.
    EXPECT_EQ(CodePoints("a\xFF\xC3"), U"a\uFFFD\uFFFD");
    EXPECT_EQ(CodePoints("\xED\xA0\x80").find(char32_t(0xD800)), std::u32string::npos);  // half of a surrogate pair
    EXPECT_EQ(Utf8(char32_t(0xD800)), "\uFFFD");
    EXPECT_EQ(Utf8(char32_t(0xFFFFFFFF)), "\uFFFD");
    // Trim only cuts at the ends and passes invalid bytes on unchanged.
    EXPECT_EQ(Trim(" \xFF "), "\xFF");
    EXPECT_EQ(Decompose("\xFF"), "\uFFFD");
}

TEST(Text, ConvertsBetweenItsForms) {
    EXPECT_EQ(Utf16("é😀"), u"é😀");
    EXPECT_EQ(Utf8(CodePoints("é😀")), "é😀");
    EXPECT_EQ(Decompose("Éà"), "E\u0301a\u0300");
}

TEST(Text, HandlesUnicodeLetters) {
    // ß stays, since its capital form would be two letters.
    EXPECT_EQ(ToUpper("été à Gießen"), "ÉTÉ À GIEßEN");
    EXPECT_EQ(ToLower("ÉTÉ Ñ"), "été ñ");
    EXPECT_EQ(Trim("\u00A0\t Zoé Léa\u3000\n"), "Zoé Léa");
    EXPECT_EQ(Trim(" \t"), "");
    EXPECT_TRUE(EqualsIgnoreCase("ÉQUIPE", "équipe"));
    // Case is ignored, but accents are not.
    EXPECT_FALSE(EqualsIgnoreCase("equipe", "équipe"));
    EXPECT_TRUE(ContainsIgnoreCase("Les Éclairs", "éCL"));
    EXPECT_TRUE(IsLetter(U'ñ') && IsLetter(U'漢') && !IsLetter(U'_') && !IsLetter(U'5'));
    // Digits of other scripts count, but fractions do not.
    EXPECT_TRUE(IsDigit(U'5') && IsDigit(U'٣') && !IsDigit(U'½'));
    EXPECT_TRUE(IsNonSpacingMark(0x301) && !IsNonSpacingMark(U'e'));
}

TEST(Text, SplitsJoinsAndReplaces) {
    // The number of parts is always one more than the number of separators, so even an empty text
    // gives one empty part.
    EXPECT_EQ(Split("a,,b,", ','), (std::vector<std::string>{"a", "", "b", ""}));
    EXPECT_EQ(Split("", ','), std::vector<std::string>{""});
    EXPECT_EQ(Join({"a", "b", ""}, ", "), "a, b, ");
    // The inserted text is not searched again, which would never end here.
    EXPECT_EQ(Replace("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(Replace("abc", "", "x"), "abc");
}

TEST(Hash, MatchesKnownValues) {
    EXPECT_EQ(Fnv1aUtf16(""), 2166136261u);
    EXPECT_EQ(Fnv1aUtf16("a"), 0xE40C292Cu);
    EXPECT_EQ(Fnv1aUtf16("€"), (2166136261u ^ 0x20ACu) * 16777619u);  // one UTF-16 unit, not three UTF-8 bytes
    EXPECT_EQ(Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST(Hash, GuidsAreRandomOfVersionFour) {
    const std::string guid = NewGuid();
    ASSERT_EQ(guid.size(), 32u);
    EXPECT_EQ(guid.find_first_not_of("0123456789abcdef"), std::string::npos);
    // In 32 hex digits without hyphens, position 12 holds the version and position 16 the variant,
    // which is 8, 9, a or b.
    EXPECT_EQ(guid[12], '4');
    EXPECT_NE(std::string("89ab").find(guid[16]), std::string::npos);
    EXPECT_NE(guid, NewGuid());
}
