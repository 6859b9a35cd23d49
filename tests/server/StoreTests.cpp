// The server with a failing disk, an old database file or a large log.

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include "ServerFixture.h"
#include "server/Accounts.h"
#include "server/Leagues.h"
#include "server/Schema.h"

using namespace Vorlane;

namespace {

// Keeps the database in a real file in the fixture's folder, so that a test can stop the server,
// damage or swap that file and start again with Restart(). The diskFailed callback writes to the
// fixture, which the test then reads.
class StoreTest : public ServerTest {
protected:
    ServerOptions Options() override {
        ServerOptions options = ServerTest::Options();
        options.file = folder / "server.db";
        options.durability = Store::Durability::EveryCommit;
        options.diskFailed = [this] { diskFailed = true; };
        return options;
    }
    /// From now on, syncing the database log to the disk fails.
    void BreakSync() {
        int pipes[2];
        ASSERT_EQ(pipe(pipes), 0);
        // On Linux this folder lists the process's open descriptors as links to their files. One
        // that closes meanwhile gives an error and an empty path, which doesn't match and is
        // passed over.
        for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
            std::error_code gone;
            if (std::filesystem::read_symlink(entry, gone) != folder / "server.db-wal") continue;
            const int file = std::stoi(entry.path().filename().string());
            // Only read-only handles on the log are swapped, so SQLite's own writes still succeed.
            // dup2 keeps the descriptor's number, and its holder notices nothing until it syncs,
            // which a pipe refuses.
            if ((fcntl(file, F_GETFL) & O_ACCMODE) == O_RDONLY) dup2(pipes[0], file);  // SQLite's handles are writable
        }
        close(pipes[0]);
        close(pipes[1]);
    }
    /// A database file as an older version left it, after the first `steps` schema steps.
    void WriteOldFile(int steps, const char* rows) {
        // The server has to let go of its files before the folder is removed. It stays down
        // afterwards; the caller starts it with Restart().
        server.reset();
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        sqlite3* file = nullptr;
        ASSERT_EQ(sqlite3_open((folder / "server.db").c_str(), &file), SQLITE_OK);
        std::string all;
        // With `steps` = 4 this runs steps 0 to 3 and stores 4 as the version, so the server finds
        // a file on which the later steps still have to run.
        for (int step = 0; step < steps; ++step) all += SchemaSteps[step];
        all += rows + ("; PRAGMA user_version = " + std::to_string(steps));
        EXPECT_EQ(sqlite3_exec(file, all.c_str(), nullptr, nullptr, nullptr), SQLITE_OK) << sqlite3_errmsg(file);
        sqlite3_close(file);
    }

    bool diskFailed = false;
};

}  // namespace

TEST_F(StoreTest, AFailedSyncIsReported) {
    Phone phone = NewPhone();
    EXPECT_TRUE(server->IsHealthy());
    EXPECT_FALSE(diskFailed);
    // The phone's account is created before this, because creating it has to write too. The rename
    // is then the first request to meet the broken disk.
    BreakSync();
    EXPECT_EQ(phone.Try("account_rename", RenameCall{"Awa"}), "500 trouble");
    EXPECT_TRUE(diskFailed);
}

/// After a crash, the service manager restarts the server every few seconds.
TEST_F(StoreTest, ADamagedFileIsNeverServed) {
    int page = 0;
    server->Do([&](Work& work) {
        page = *work.store.Value<int>("SELECT rootpage FROM sqlite_schema WHERE name = 'accounts_by_seen'");
    });
    server.reset();
    std::ofstream(folder / "server.db-wal");  // a crash leaves a log
    std::fstream file(folder / "server.db", std::ios::in | std::ios::out | std::ios::binary);
    // SQLite counts pages from 1, so page 5 would begin at byte 16384. Only the root of one index
    // is overwritten; reads that don't use this index could miss the damage, so the start itself
    // has to find it.
    file.seekp(int64_t(page - 1) * 4096) << std::string(4096, 'x');
    file.close();
    // Repeated, because a refused start must not leave anything behind that lets the next one
    // through.
    for (int start = 0; start < 3; ++start) EXPECT_THROW(Server{Options()}, StoreDamaged) << start;
}

TEST_F(StoreTest, ARunningLeagueSurvivesAnUpgrade) {
    WriteOldFile(4, R"(
        INSERT INTO accounts (id, name, name_folded, created, seen)
            VALUES ('a', 'Awa', 'awa', 0, 0), ('b', 'Bako', 'bako', 0, 0), ('c', 'Chidi', 'chidi', 0, 0);
        INSERT INTO leagues VALUES ('ligue_2026_11', '{}', 1773010800, 1773615600, 0),
            ('ligue_2026_10', '{}', 1772406000, 1773010800, 1);
        INSERT INTO league_entries VALUES ('ligue_2026_11', 'a', 2, 4, 1773100000), ('ligue_2026_11', 'b', 3, 4, 1773000000),
            ('ligue_2026_11', 'c', 0, 0, 1773000000), ('ligue_2026_10', 'c', 9, 20, 1772500000))");
    Restart();
    server->Do([&](Work& work) {
        const Tournament league = Leagues::Describe(work, "a");
        // All three entries count as participants, but c has played no match and is left out of
        // `top`. a and b are level on 4 points, with b placed first.
        EXPECT_EQ(league.participants, 3);
        EXPECT_EQ(league.points, 4);
        EXPECT_EQ(league.rank, 2);
        EXPECT_EQ(league.top.size(), 2u);
        EXPECT_EQ(work.store.Value<int>("SELECT count(*) FROM boards"), 2)
            << "only the two unpaid players with matches";
    });
}

TEST_F(StoreTest, ARestoredBackupBringsNoDeletedAccountBack) {
    const auto backUp = [&](const char* name) {
        // Recent commits may still be in the log alone. The checkpoint moves them into server.db,
        // the one file that is copied.
        server->Checkpoint();
        std::filesystem::copy_file(folder / "server.db", folder / name);
    };
    const auto restore = [&](const char* name) {
        server.reset();
        // The log and its index belong to the database being replaced. Left in place, SQLite could
        // apply them to the restored file.
        for (const char* part : {"server.db-wal", "server.db-shm"}) std::filesystem::remove(folder / part);
        std::filesystem::copy_file(folder / name, folder / "server.db",
                                   std::filesystem::copy_options::overwrite_existing);
        Restart();
    };
    EXPECT_TRUE(std::filesystem::exists(folder / "deleted-accounts")) << "backups copy it from the first day on";
    Phone first = NewPhone(), second = NewPhone(), stays = NewPhone();
    const auto leave = [](Phone& phone) {
        phone.Ask<DeleteAccountReply>("account_delete", DeleteAccountRequest{true, phone.id});
    };
    const auto expectGone = [&](const Phone& phone) {
        // The loop restarts the server after each try, so the deletion has to hold at the start
        // after the restore and at the following one.
        for (int start = 0; start < 2; ++start, Restart())
            EXPECT_EQ(Phone(phone).Try("sign_in_device", DeviceSignIn{phone.device, true}), "404 deleted");
        EXPECT_EQ(stays.Try("account_read", Nothing{}), "200");
    };
    // oldest.db still has both accounts and knows of no deletion; older.db was copied after the
    // first one left. Restoring oldest.db brings both rows back, and only the file
    // deleted-accounts can tell that they must go.
    backUp("oldest.db");
    leave(first);
    backUp("older.db");
    leave(second);
    restore("oldest.db");
    expectGone(first);
    expectGone(second);

    // Another machine, without the file.
    server.reset();
    std::filesystem::remove(folder / "deleted-accounts");
    // Now older.db has to remember the first deletion by itself. The restore of oldest.db below,
    // which knows of none, then shows that the first account was also written to the new
    // deleted-accounts file.
    restore("older.db");
    expectGone(first);
    leave(second);
    restore("oldest.db");
    expectGone(first);
    expectGone(second);
}

/// It stored how much of the file it had seen, which said nothing about the file of another machine.
TEST_F(StoreTest, AnOlderDatabaseForgetsNoDeletedAccount) {
    const std::string id(32, 'a');
    WriteOldFile(8, ("INSERT INTO accounts (id, name, name_folded, created, seen) VALUES ('" + id +
                     "', 'Awa', 'awa', 0, 0); INSERT INTO settings VALUES ('deletions', 33)")
                        .c_str());
    // A line break and 32 characters make 33 bytes, exactly the stored 'deletions' value. A server
    // that trusted this value would take the file as read and keep the account.
    Files::WriteAtomically(folder / "deleted-accounts", "\n" + id);
    Restart();
    server->Do([&](Work& work) { EXPECT_FALSE(IsAccount(work, id)); });
}

/// The log can't be truncated during a backup; afterwards it has to shrink again.
TEST_F(StoreTest, TheLogShrinksAfterABackup) {
    const auto write = [&](int megabytes) {
        for (int i = 0; i < megabytes; ++i)
            server->Do([&](Work& work) {
                // The same row is replaced each time, so the log grows by about a megabyte per
                // call while the database stays small.
                work.store.Run("INSERT OR REPLACE INTO settings VALUES ('much', ?)",
                               std::string(1 << 20, char('a' + i % 26)));
            });
    };
    sqlite3* backup = nullptr;
    ASSERT_EQ(sqlite3_open((folder / "server.db").c_str(), &backup), SQLITE_OK);
    // BEGIN alone takes no snapshot; the SELECT does. While it is held, the log can't start over
    // and all 60 megabytes pile up in it.
    sqlite3_exec(backup, "BEGIN; SELECT count(*) FROM accounts", nullptr, nullptr, nullptr);
    write(60);
    EXPECT_GT(std::filesystem::file_size(folder / "server.db-wal"), 50u << 20);
    sqlite3_close(backup);
    server->Checkpoint();
    // The bound has to hold once the log is in use again, not just right after the checkpoint.
    write(2);
    EXPECT_LE(std::filesystem::file_size(folder / "server.db-wal"), 41u << 20);
}

/// SQLite then binds NULL in place of a text, or fails to roll back.
TEST_F(StoreTest, WritesNothingWrongWithoutMemoryAndGoesOnAfterwards) {
    // With a limit of 1 byte every allocation fails, even those for cleaning up. The second limit
    // leaves 100,000 bytes, enough for small needs but not for the text of 1 MiB.
    for (const int64_t most : {sqlite3_int64(1), sqlite3_memory_used() + 100'000}) {
        EXPECT_THROW(server->Do([&](Work& work) {
            sqlite3_hard_heap_limit64(most);
            // If a failed binding went unnoticed, coalesce would turn the NULL into 'lost' and the
            // insert would succeed. The missing exception would then fail the test.
            work.store.Run("INSERT INTO settings VALUES ('long', coalesce(?, 'lost'))", std::string(1 << 20, 'x'));
        }),
                     StoreError)
            << most;
        // The limit holds for the whole process, so it is lifted before the next call. That call
        // does nothing but show that no half-finished transaction blocks the store.
        sqlite3_hard_heap_limit64(0);
        EXPECT_NO_THROW(server->Do([](Work&) {})) << most;
    }
}
