/*
 * Syncs a local profile with a simulated cloud object and checks that no win is lost, doubled or
 * given to another account. Reads and writes go through the fixture's value and version, which act
 * as the server's copy. Hooks change that copy, or the local profile, in the middle of a write, so
 * conflicts arise at an exact moment.
 */
#include "backend/GameSave.h"

#include "BackendFixture.h"
#include "base/Hash.h"
#include "protocol/Storage.h"

namespace Vorlane {
namespace {

/// Cloud storage with one profile, whose writes can be made to fail.
class CloudSave : public BackendFixture {
protected:
    CloudSave() {
        transport->answers["storage_read"] = [this](auto&) {
            // An empty value means that the cloud has no copy yet, so the list stays empty.
            ObjectList found;
            if (!value.empty()) found.objects.push_back({"save_data", "SaveData", value, std::to_string(version)});
            return ServerAnswer{200, ToJson(found)};
        };
        transport->answers["storage_write"] = [this](const ServerCall& call) { return Write(call); };
        save = &The<GameSave>();
        save->SwitchToAccount("ada");
        ProfileData& profile = save->Data().savedProfiles.emplace();
        profile.nickname = "Ada";
        profile.idEquipe = 2;
        save->Write();
    }

    // A write is accepted only for the version it was based on, or "*" when there is no copy. If
    // the client read version 3 and another phone has since raised it to 4, the write gets 409 and
    // changes nothing.
    ServerAnswer Write(const ServerCall& call) {
        // The hook is cleared before it runs, so it acts on one write only and the retry goes
        // through.
        if (beforeWrite) std::exchange(beforeWrite, nullptr)();
        const StoredObject object = FromJson<ObjectList>(call.body)->objects.at(0);
        if (object.version != (value.empty() ? "*" : std::to_string(version))) return {409, R"({"error":"version"})"};
        value = object.value;
        ++version;
        return std::exchange(loseAnswer, false) ? ServerAnswer{400, R"({"error":"odd"})"} : ServerAnswer{200, "{}"};
    }
    /// Another phone wins a match and saves it to the cloud.
    void PlayElsewhere() {
        auto profile = FromJson<CloudProfile>(value).value_or(CloudProfile());
        profile.stats.NbrWin += 1;
        profile.Mark(NewGuid());
        value = ToJson(profile);
        ++version;
    }
    void Win() {
        ++save->Data().savedProfiles->stats.NbrWin;
        save->Write();
    }
    int Wins() const { return save->Data().savedProfiles->stats.NbrWin; }
    int WinsInCloud() const { return FromJson<CloudProfile>(value)->stats.NbrWin; }

    GameSave* save = nullptr;
    std::string value;
    int version = 0;
    std::function<void()> beforeWrite;
    bool loseAnswer = false;  // the next write works, but is answered with an error
};

TEST_F(CloudSave, MergesTwoPhonesThatSaveAtTheSameTime) {
    ASSERT_TRUE(Finish(save->Sync()));
    Win();
    // The other phone's win makes the first write outdated. The sync must read again and merge:
    // one win here and one there make 2.
    beforeWrite = [this] { PlayElsewhere(); };
    EXPECT_TRUE(Finish(save->Sync()));
    EXPECT_EQ(Wins(), 2);
    EXPECT_EQ(WinsInCloud(), 2);
}

TEST_F(CloudSave, UploadsChangesMadeDuringASyncWithTheNextOne) {
    ASSERT_TRUE(Finish(save->Sync()));
    Win();
    beforeWrite = [this] { Win(); };
    EXPECT_TRUE(Finish(save->Sync()));
    EXPECT_TRUE(save->Unsent());
    // Without this answer the first read stays open, which holds that sync while the other two
    // callers queue up.
    const auto read = transport->answers.extract("storage_read").mapped();
    const auto first = save->Sync(), second = save->Sync(), third = save->Sync();
    EXPECT_EQ(second, third);  // all waiting callers share one sync
    transport->answers["storage_read"] = read;
    transport->Answer(200, read({}).body);
    EXPECT_TRUE(Finish(third));
    EXPECT_EQ(WinsInCloud(), 2);
    EXPECT_EQ(Wins(), 2);
}

TEST_F(CloudSave, CountsASaveOnceWhenItsAnswerWasLost) {
    ASSERT_TRUE(Finish(save->Sync()));
    Win();
    loseAnswer = true;
    EXPECT_FALSE(Finish(save->Sync()));
    Win();
    EXPECT_TRUE(Finish(save->Sync()));
    // The failed sync had already stored one win, so adding it again would give 3.
    EXPECT_EQ(WinsInCloud(), 2);
}

TEST_F(CloudSave, NeverOverwritesAnUnreadableCloudCopy) {
    value = R"({"nickname":7})";
    EXPECT_EQ(Finish(save->Sync()), Outcome::Refusal("unreadable"));
    EXPECT_EQ(value, R"({"nickname":7})");
    EXPECT_EQ(save->Data().savedProfiles->nickname, "Ada");
}

TEST_F(CloudSave, KeepsTheProfilesOfTwoAccountsApart) {
    Win();
    // The read stays open across the account change, and ada's win below can't come from the
    // cloud.
    transport->answers.erase("storage_read");
    const auto exchange = save->Sync();
    SignIn("ben");
    transport->Answer(200, R"({"objects":[]})");
    EXPECT_EQ(Finish(exchange).end, Outcome::Stale);
    EXPECT_EQ(transport->Count("storage_write"), 0u);
    EXPECT_TRUE(save->Data().Owns("ben"));
    EXPECT_FALSE(save->Data().savedProfiles);
    SignIn("ada");
    ASSERT_TRUE(save->Data().savedProfiles);
    EXPECT_EQ(Wins(), 1);
}

}  // namespace
}  // namespace Vorlane
