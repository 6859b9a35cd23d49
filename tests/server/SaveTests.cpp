/*
 * Checks how a player's profile is stored and read back. A write names the version it replaces, or
 * "*" if there should be none yet, and its answer holds the version that the next write must name.
 * A write based on an older version is refused, so one phone can't overwrite what another has
 * saved since.
 */
#include "ServerFixture.h"
#include "protocol/Storage.h"

using namespace Vorlane;

namespace {

class SaveTest : public ServerTest {
protected:
    static ObjectList Profile(const std::string& value, const std::string& version) {
        return {{{"save_data", "SaveData", value, version}}};
    }
    static std::vector<StoredObject> Read(Phone& phone) {
        return phone.Ask<ObjectList>("storage_read", ObjectKeys{{{"rewards", "daily"}, {"save_data", "SaveData"}}})
            .objects;
    }
};

}  // namespace

TEST_F(SaveTest, AnOutdatedVersionIsRefused) {
    Phone phone = NewPhone();
    EXPECT_TRUE(Read(phone).empty());
    const auto first = phone.Ask<WrittenObjects>("storage_write", Profile(R"({"idEquipe":1})", "*"));
    EXPECT_EQ(phone.Try("storage_write", Profile(R"({"idEquipe":2})", "*")), "409 version");
    const auto second =
        phone.Ask<WrittenObjects>("storage_write", Profile(R"({"idEquipe":3})", first.objects[0].version));
    // The second write replaced this version, so it is outdated although it was valid one call
    // earlier.
    EXPECT_EQ(phone.Try("storage_write", Profile(R"({"idEquipe":4})", first.objects[0].version)), "409 version");

    const auto objects = Read(phone);
    ASSERT_EQ(objects.size(), 1u);
    EXPECT_EQ(objects[0].value, R"({"idEquipe":3})");
    EXPECT_EQ(objects[0].version, second.objects[0].version);
    Phone other = NewPhone();
    EXPECT_TRUE(Read(other).empty());
}

TEST_F(SaveTest, ARepeatedWriteGetsItsFirstAnswer) {
    Phone phone = NewPhone();
    const std::string call = Id();
    server->Hooks()->Fail({"storage_write", "reply_lost"});
    const std::string body = ToJson(Profile("{}", "*"));
    // Status 0 means that no reply arrived, but the profile has been written.
    EXPECT_EQ(phone.Send("storage_write", body, call).status, 0);
    EXPECT_EQ(phone.Send("storage_write", body, call).status, 200);
    // Under a new call id this is a new write, and "*" no longer fits because the profile exists.
    EXPECT_EQ(phone.Send("storage_write", body, Id()).status, 409);
}

/// A short request must not produce an answer of a gigabyte.
TEST_F(SaveTest, AReadIsLimitedToAFewObjects) {
    Phone phone = NewPhone();
    ObjectKeys keys;
    // The same key 1400 times: the limit applies to the keys in the request, even if they name a
    // single object.
    keys.objects.resize(1400, {"save_data", "SaveData"});
    EXPECT_EQ(phone.Try("storage_read", keys), "400 bad_request");
}

TEST_F(SaveTest, OnlyAReadableProfileIsStored) {
    Phone phone = NewPhone();
    EXPECT_EQ(phone.Try("storage_write", Profile("", "*")), "400 unreadable");
    EXPECT_EQ(phone.Try("storage_write", Profile("[]", "*")), "400 unreadable");
    // A phone may ask for this object, as Read does, but may not write it.
    EXPECT_EQ(phone.Try("storage_write", ObjectList{{{"rewards", "daily", "{}", "*"}}}), "400 forbidden");
    // With the braces and the key, the value is 16,392 bytes long.
    EXPECT_EQ(phone.Try("storage_write", Profile("{\"a\":\"" + std::string(16 << 10, 'x') + "\"}", "*")),
              "413 too_large");
    EXPECT_TRUE(Read(phone).empty());
}
