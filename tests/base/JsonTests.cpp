/*
 * Checks that records survive writing and reading, that missing values keep their defaults, and
 * that invalid text, numbers out of range and deep nesting are refused. The sample records cover
 * inheritance, enums, containers and optional fields; One holds a single value for the number
 * tests.
 */
#include "base/Json.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>

#include "base/Random.h"

using namespace Vorlane;

namespace {

enum class Mood : uint8_t { Calm, Glad };

struct Spot {
    float x = 0, z = 0;
    VORLANE_RECORD(x, z)
};

struct Base {
    int id = -1;
    VORLANE_RECORD(id)
};

// The defaults differ from zero or empty where a test needs to tell an untouched field from one
// that was read.
struct Sheet : Base {
    std::string name = "none";
    Mood mood = Mood::Glad;
    bool ready = false;
    uint64_t seed = 0;
    std::vector<Spot> spots;
    std::array<int, 2> score{};
    std::map<std::string, int> counts;
    std::optional<Spot> ball;
    VORLANE_RECORD_OF(Base, name, mood, ready, seed, spots, score, counts, ball)
};

// The 7 shows whether reading has left the field alone.
template <class T>
struct One {
    T v = 7;
    VORLANE_RECORD(v)
};

template <class T>
std::optional<T> ReadOne(const std::string& number) {
    auto record = FromJson<One<T>>("{\"v\":" + number + "}");
    return record ? std::optional(record->v) : std::nullopt;
}

// Two levels give "[[]]".
std::string Nested(size_t levels) {
    return std::string(levels, '[') + std::string(levels, ']');
}

}  // namespace

TEST(Json, RecordsReadBackUnchanged) {
    Sheet sheet;
    sheet.id = 3;
    sheet.name = "Zoé \"\\\n\x01";
    sheet.seed = UINT64_MAX;
    sheet.spots = {{0.1f, -2}, {}};
    sheet.score = {1, 2};
    sheet.counts = {{"a", 1}, {"b", 2}};
    const std::string text = ToJson(sheet);
    // The fields of Base come first, enums are written as numbers, the largest seed keeps all its
    // digits, and the empty `ball` is left out entirely.
    EXPECT_EQ(text, R"({"id":3,"name":"Zoé \"\\\n\u0001","mood":1,"ready":false,"seed":18446744073709551615,)"
                    R"("spots":[{"x":0.1,"z":-2},{"x":0,"z":0}],"score":[1,2],"counts":{"a":1,"b":2}})");
    auto read = FromJson<Sheet>(text);
    ASSERT_TRUE(read);
    // Comparing the text again covers all written fields without an equality operator for Sheet.
    EXPECT_EQ(ToJson(*read), text);
    EXPECT_FALSE(read->ball);
}

TEST(Json, MissingNullAndUnknownLeaveTheDefaults) {
    // A null keeps the default, an unknown field is skipped with everything inside it, and of two
    // equal keys the last one wins.
    auto sheet = FromJson<Sheet>(R"({"name":null,"future":{"a":[1]},"ball":{"x":1},"id":1,"id":2})");
    ASSERT_TRUE(sheet);
    EXPECT_EQ(sheet->name, "none");
    EXPECT_EQ(sheet->id, 2);
    ASSERT_TRUE(sheet->ball);
    EXPECT_EQ(sheet->ball->x, 1);
}

TEST(Json, RefusesInvalidValues) {
    for (std::string text :
         {"", "null", "[]", "{", "{} x", "{'id':1}", R"({"id":"1"})", R"({"id":1.5})", R"({"id":3000000000})",
          R"({"id":1e999})", R"({"id":NaN})", R"({"seed":-1})", R"({"mood":300})", R"({"spots":{}})",
          R"({"score":[1]})", R"({"ready":1})", R"({"spots":[{"x":1e39}]})", "{\"name\":\"\xFF\"}"})
        EXPECT_FALSE(FromJson<Sheet>(text)) << text;
    // The length of 4 includes the zero byte, which must not hide the text behind it.
    EXPECT_FALSE(FromJson<Sheet>(std::string_view("{}\0{", 4)));
}

TEST(Json, IntegersKeepTheirRange) {
    EXPECT_EQ(ReadOne<int64_t>("-9223372036854775808"), INT64_MIN);
    EXPECT_EQ(ReadOne<int64_t>("9223372036854775807"), INT64_MAX);
    // An exponent is fine for an integer as long as the value is whole and in range.
    EXPECT_EQ(ReadOne<int>("2e3"), 2000);
    // The first is INT64_MAX + 1, a value that a detour through double could not tell from
    // INT64_MAX.
    for (const char* beyond : {"9223372036854775808", "18446744073709551616", "1e19", "-1e300", "9.3e18"})
        EXPECT_FALSE(ReadOne<int64_t>(beyond)) << beyond;
    EXPECT_EQ(ReadOne<uint8_t>("255"), 255);
    EXPECT_FALSE(ReadOne<uint8_t>("256"));
    EXPECT_FALSE(ReadOne<uint64_t>("18446744073709551616"));
}

TEST(Json, FloatsReadBackToTheBit) {
    Random random(11);
    for (int i = 0; i < 100000; ++i) {
        // Random bits reach all magnitudes, including the tiniest ones; infinities and NaN are
        // skipped, as JSON has no numbers for them.
        const auto value = std::bit_cast<float>(random.Next());
        if (!std::isfinite(value)) continue;
        auto read = FromJson<One<float>>(ToJson(One<float>{value}));
        ASSERT_TRUE(read);
        // Compares bits because -0 and 0 are equal as floats.
        ASSERT_EQ(std::bit_cast<uint32_t>(read->v), std::bit_cast<uint32_t>(value)) << value;
    }
    for (float value : {-0.0f, std::numeric_limits<float>::max(), std::numeric_limits<float>::lowest()})
        EXPECT_EQ(std::bit_cast<uint32_t>(FromJson<One<float>>(ToJson(One<float>{value}))->v),
                  std::bit_cast<uint32_t>(value));
    EXPECT_EQ(ToJson(One<float>{NAN}), R"({"v":null})");
    // Infinity is written as null too, and null leaves the default of 7.
    EXPECT_EQ(FromJson<One<float>>(ToJson(One<float>{INFINITY}))->v, 7);
}

TEST(Json, NestingIsLimited) {
    // The limit is 100 levels; without one, a million brackets could exhaust the stack of a
    // recursive parser.
    EXPECT_TRUE(JsonDocument::Parse(Nested(100)));
    EXPECT_FALSE(JsonDocument::Parse(Nested(101)));
    EXPECT_FALSE(JsonDocument::Parse(Nested(1000000)));
}

TEST(Json, WritesReadableTextFromAnyBytes) {
    // Writing replaces an invalid byte, whereas reading refuses it.
    EXPECT_EQ(ToJson(std::string("a\xFF")), "\"a\uFFFD\"");
}
