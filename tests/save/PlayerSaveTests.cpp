/*
 * Puts a saved game through process kills, a full disk, unreadable files and account changes, and
 * checks what can still be loaded. The PlayerSave tests change a SavePhone through play, sync or
 * account calls, then usually reload its folder with Restart or a second PlayerSave, so the checks
 * see what reached the disk and not what is in memory. Kills happen in a forked child: the parent
 * shares its files but not its memory, and must reload before looking.
 */
#include "save/PlayerSave.h"

#include "FaultyDisk.h"
#include "SaveFixture.h"

using namespace Vorlane;

namespace {

// Matches part of the name, so a prefix such as "savedata.json.corrupt-" counts files with any
// ending; subfolders aren't searched.
int FilesIn(const std::filesystem::path& folder, const std::string& part) {
    int count = 0;
    for (auto& entry : std::filesystem::directory_iterator(folder))
        count += entry.path().filename().string().find(part) != std::string::npos;
    return count;
}

// The text stops inside a string, so it can't be parsed. A failed ASSERT_TRUE leaves only this
// function, not the calling test.
void Spoil(const std::filesystem::path& file) {
    ASSERT_TRUE(Files::WriteAtomically(file, "{\"diviceID\":\"vor"));
}

}  // namespace

// Kills the game after every step: half a file written, a file written but not renamed, renamed without a backup, etc.
TEST(PlayerSave, HasTheLastStateOrTheOneBeforeWhenKilled) {
    SavePhone phone;
    Begin(phone);
    phone.Play(1, 5);
    int moment = 0;
    // Ends at the first number that `work` outlives. A kill before the new state is in place
    // leaves 1 game, a later one 2, and the next round starts from whichever was found.
    for (bool killed = true; killed; phone.Restart()) {
        const int before = phone.Profile().stats.NbrPlayerGames;
        const auto play = [&] {
            phone.Play(2, 6);
            phone.save->PrepareUpload();
        };
        // Counts from 1, because a count of 0 never kills.
        killed = FaultyDisk::DiesAtChange(++moment, play);
        phone.Restart();
        const ProfileData& found = phone.Profile();
        EXPECT_TRUE(found.stats.NbrPlayerGames == before || found.stats.NbrPlayerGames == before + 1) << moment;
        EXPECT_EQ(found.nickname, "Zoé") << moment;
        EXPECT_EQ(phone.save->Data().cloudUserId, "anna") << moment;
    }
    // If no disk change were intercepted, the first child would finish and the loop would pass
    // without testing a kill.
    EXPECT_GT(moment, 10);
}

TEST(PlayerSave, KeepsUnsentProgressWhenKilledDuringAnAccountChange) {
    // A new phone each round, so that every kill hits the same sequence from the same start.
    for (int moment = 1, killed = 1; killed; ++moment) {
        SavePhone phone;
        Begin(phone);
        phone.Play(1, 5);
        killed = FaultyDisk::DiesAtChange(moment, [&] {
            phone.save->ForgetAccount();
            phone.save->SwitchToAccount("ben");
            phone.save->ForgetAccount();
            phone.save->SwitchToAccount("anna");
        });
        phone.Restart();
        // The kill may have left anna, ben or nobody signed in.
        phone.save->SwitchToAccount("anna");
        ASSERT_TRUE(phone.save->Data().savedProfiles) << moment;
        EXPECT_EQ(phone.Profile().stats.NbrPlayerGames, 1) << moment;
        EXPECT_TRUE(phone.save->Unsent()) << moment;
    }
}

TEST(PlayerSave, KeepsTheOldStateWhileTheDiskIsFull) {
    SavePhone phone;
    Begin(phone);
    {
        FaultyDisk::Full full;
        phone.Profile().nickname = "Max";
        EXPECT_FALSE(phone.save->Write());
        PlayerSave other(phone.folder.path);
        other.Load();
        EXPECT_EQ(other.Data().savedProfiles->nickname, "Zoé");
    }
    // The new nickname is still in memory after the failed write, so it needn't be set again.
    EXPECT_TRUE(phone.save->Write());
    phone.Restart();
    EXPECT_EQ(phone.Profile().nickname, "Max");
}

TEST(PlayerSave, ReplacesAnUnreadableFileWithItsBackup) {
    SavePhone phone;
    Begin(phone);
    phone.Play(1, 5);
    Spoil(phone.folder.path / "savedata.json");
    phone.Restart();
    EXPECT_EQ(phone.Profile().nickname, "Zoé");
    EXPECT_EQ(FilesIn(phone.folder.path, "savedata.json.corrupt-"), 1);
    phone.Restart();  // repaired: the backup isn't needed any more
    EXPECT_EQ(FilesIn(phone.folder.path, "savedata.json.corrupt-"), 1);
}

TEST(PlayerSave, KeepsTheCredentialWhenEveryFileIsUnreadable) {
    SavePhone phone;
    Begin(phone);
    const std::string credential = phone.save->Data().diviceID;
    Cloud cloud;
    phone.Play(1, 5);
    phone.Sync(cloud);
    for (const char* name : {"savedata.json", "savedata.json.bak"}) Spoil(phone.folder.path / name);

    phone.Restart();
    EXPECT_EQ(phone.save->Data().diviceID, credential);
    EXPECT_FALSE(phone.save->Data().savedProfiles);
    phone.save->SwitchToAccount("anna");  // the server recognises the device
    phone.Sync(cloud);
    // The local profile was gone, so this win can only have come from the cloud.
    EXPECT_EQ(phone.Profile().stats.NbrWin, 1);
    EXPECT_GE(FilesIn(phone.folder.path, ".corrupt-"), 1);  // kept, so that it can be repaired by hand
}

TEST(PlayerSave, KeepsOnlyUnsentProgressAfterASignOut) {
    SavePhone phone;
    Begin(phone);
    SaveData& data = phone.save->Data();
    data.SessionData.KeyAuthToken = "secret";
    data.CurrentLanguage = LangueGames::German;
    const std::string credential = data.diviceID;
    Cloud cloud;
    // Without this sync the progress would be unsent, and signing out would have something to
    // keep.
    phone.Sync(cloud);
    phone.save->ForgetAccount();

    EXPECT_TRUE(data.signedOut);
    EXPECT_EQ(data.CurrentLanguage, LangueGames::German);
    EXPECT_NE(data.diviceID, credential);
    // Looks through subfolders too, so a forgotten backup or temporary copy also fails the test.
    for (auto& entry : std::filesystem::recursive_directory_iterator(phone.folder.path)) {
        if (!entry.is_regular_file()) continue;
        const auto text = Files::ReadText(entry.path());
        for (const std::string& part : {std::string("secret"), std::string("Zoé"), credential})
            EXPECT_EQ(text->find(part), std::string::npos) << entry.path();
    }
    phone.Restart();
    EXPECT_FALSE(phone.save->Data().savedProfiles);
}

TEST(PlayerSave, StaysSignedOutWhenTheDiskIsFull) {
    SavePhone phone;
    Begin(phone);
    const std::string credential = phone.save->Data().diviceID;
    Cloud cloud;
    phone.Sync(cloud);
    {
        const FaultyDisk::Full full;
        phone.save->ForgetAccount();
        EXPECT_FALSE(phone.save->KeepsLeftAccount());
    }
    PlayerSave next(phone.folder.path);
    next.Load();
    EXPECT_NE(next.Data().diviceID, credential);
    EXPECT_FALSE(next.Data().savedProfiles);
}

TEST(PlayerSave, DeletesOnlyItsOwnPictureWithTheAccount) {
    SavePhone phone;
    Folder elsewhere;
    // The third path starts with the phone's folder but leads out through "..", so comparing only
    // the beginning of the text would delete a foreign picture.
    for (const auto& [picture, stays] : {std::pair{phone.folder.path / "me.png", false},
                                         {elsewhere.path / "me.png", true},
                                         {phone.folder.path / ".." / elsewhere.path.filename() / "me.png", true}}) {
        // The previous round erased the account, so it is set up again.
        phone.save->SwitchToAccount("anna");
        Begin(phone);
        Files::WriteAtomically(picture, "picture");
        phone.Profile().avatarPath = picture.string();
        phone.save->EraseAccount("anna");
        EXPECT_EQ(std::filesystem::exists(picture), stays) << picture;
        EXPECT_FALSE(phone.save->Data().savedProfiles);
    }
}

TEST(SaveData, ReadsOnlySavesOfThisGame) {
    for (const char* text : {"", "{}", "[1]", "{\"diviceID\":\"vorl", "{\"level\":3}", "{\"diviceID\":7}"})
        EXPECT_FALSE(SaveData::FromText(text)) << text;
    // A save without a profile is still valid: an empty one must survive its own round trip.
    const auto none = SaveData::FromText(SaveData{}.Text());
    ASSERT_TRUE(none);
    EXPECT_FALSE(none->savedProfiles);
}
