#include "server/Store.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <fstream>
#include <system_error>

#include "base/Log.h"
#include "protocol/GameDay.h"
#include "server/Schema.h"

namespace Vorlane {

namespace {

/// Only the owner may read the file, which holds the key that signs all sessions. Set before anything is written.
void KeepPrivate(const Files::Path& file) {
    std::ofstream(file, std::ios::app);
    std::error_code ignored;
    std::filesystem::permissions(file, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write,
                                 ignored);
}

}  // namespace

Store::Store(const Files::Path& file, Durability durability) {
    if (!file.empty() && file.has_parent_path()) {
        std::error_code ignored;  // opening the file reports the error
        std::filesystem::create_directories(file.parent_path(), ignored);
    }
    if (!file.empty()) KeepPrivate(file);
    const std::string name = file.empty() ? ":memory:" : file.string();
    const bool checked = durability == Durability::EveryCommit && !file.empty() && MarkOpen(name);
    try {
        if (sqlite3_open(name.c_str(), &connection) != SQLITE_OK) Fail("open");
        Configure(durability);
        // Reads the whole file, which takes minutes for a million players: on a server, only after a crash.
        if (!checked) Check(durability == Durability::EveryCommit);
        Upgrade();
        if (durability == Durability::EveryCommit && !file.empty()) OpenLog(file);
        if (durability != Durability::None && !file.empty()) OpenCheckpoints(name);
    } catch (...) {
        Close();
        throw;
    }
}

Store::~Store() {
    if (log >= 0) close(log);
    Close();
    std::error_code ignored;
    if (!openMark.empty()) std::filesystem::remove(openMark, ignored);
}

/// Returns whether the last server that used the file has closed it. SQLite's log alone doesn't tell: whoever looks at
/// the file after a crash removes it.
bool Store::MarkOpen(const std::string& name) {
    std::error_code none;
    openMark = name + "-open";
    const bool closed = !std::filesystem::exists(openMark, none) && !std::filesystem::exists(name + "-wal", none);
    std::ofstream(openMark, std::ios::app);
    return closed;
}

void Store::Close() {
    for (auto& [sql, statement] : prepared) sqlite3_finalize(statement);
    sqlite3_close(checkpoints);
    sqlite3_close(connection);
}

void Store::SetAside(const Files::Path& file) {
    std::error_code missing;
    const auto day = std::chrono::floor<std::chrono::days>(std::chrono::system_clock::now()).time_since_epoch();
    const std::string name = file.string() + ".broken-" + GameDay::Name(day.count());
    std::string unused = name;
    for (int i = 2; std::filesystem::exists(unused, missing); ++i) unused = name + "-" + std::to_string(i);
    for (const char* part : {"", "-wal", "-shm"}) std::filesystem::rename(file.string() + part, unused + part, missing);
}

void Store::Configure(Durability durability) {
    sqlite3_busy_timeout(connection, 5000);
    // SQLite's automatic checkpoints delay requests, so they only come after 40 MB, when Checkpoint can't keep up.
    // A backup blocks all checkpoints: the size limit shrinks the log again afterwards.
    RunScript(durability == Durability::None ? "PRAGMA synchronous = OFF"
                                             : "PRAGMA synchronous = NORMAL; PRAGMA wal_autocheckpoint = 10000; "
                                               "PRAGMA journal_size_limit = 41943040");
    RunScript("PRAGMA journal_mode = WAL; PRAGMA foreign_keys = ON;");
}

void Store::Check(bool onServer) {
    if (onServer) LogInfo("[Store] checking the whole database");
    if (Value<std::string>("PRAGMA quick_check(1)") != "ok")
        throw StoreDamaged(std::string(sqlite3_db_filename(connection, "main")) + " is damaged");
    if (onServer) LogInfo("[Store] the database is undamaged");
}

/// SQLite keeps the same log file while the store is open, so the handle stays valid.
void Store::OpenLog(const Files::Path& file) {
    log = open((file.string() + "-wal").c_str(), O_RDONLY | O_CLOEXEC);
    if (log < 0) throw StoreError("the log can't be opened");
    Sync();
}

void Store::Sync() {
    if (log >= 0 && fdatasync(log) != 0) throw StoreError("the log can't be synced");
}

void Store::OpenCheckpoints(const std::string& name) {
    // It finds the log when it first reads.
    if (sqlite3_open(name.c_str(), &checkpoints) != SQLITE_OK ||
        sqlite3_exec(checkpoints, "SELECT count(*) FROM settings", nullptr, nullptr, nullptr) != SQLITE_OK)
        throw StoreError(sqlite3_errmsg(checkpoints));
}

void Store::Checkpoint() {
    if (checkpoints) sqlite3_wal_checkpoint_v2(checkpoints, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
}

void Store::Upgrade() {
    const int steps = int(std::size(SchemaSteps));
    const int done = *Value<int>("PRAGMA user_version");
    if (done > steps) throw StoreError("the file was written by a newer version");
    for (int step = done; step < steps; ++step) {
        Transaction all(*this);
        RunScript(SchemaSteps[step]);
        RunScript(("PRAGMA user_version = " + std::to_string(step + 1)).c_str());
        all.Commit();
    }
}

void Store::RunScript(const char* sql) {
    if (sqlite3_exec(connection, sql, nullptr, nullptr, nullptr) != SQLITE_OK) Fail(sql);
}

int64_t Store::Changes() const {
    return sqlite3_total_changes(connection);
}
int Store::ChangedRows() const {
    return sqlite3_changes(connection);
}

sqlite3_stmt* Store::Prepare(std::string_view sql) {
    const auto known = prepared.find(sql);
    if (known != prepared.end()) return known->second;
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v3(connection, sql.data(), int(sql.size()), SQLITE_PREPARE_PERSISTENT, &statement, nullptr) !=
        SQLITE_OK)
        Fail(sql);
    prepared.emplace(sql, statement);
    return statement;
}

void Store::Fail(std::string_view what) const {
    const std::string reason = std::string(sqlite3_errmsg(connection)) + " (" + std::string(what.substr(0, 80)) + ")";
    const int code = sqlite3_errcode(connection);
    if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) throw StoreDamaged(reason);
    const int system = sqlite3_system_errno(connection);  // a full disk can appear as a failed write to the log
    const bool diskFull = system == ENOSPC || system == EDQUOT || system == EFBIG;
    throw StoreError(reason, code == SQLITE_FULL || (code == SQLITE_IOERR && diskFull));
}

Store::Transaction::Transaction(Store& store) : store(store) {
    if (!sqlite3_get_autocommit(store.connection)) store.RunScript("ROLLBACK");  // it failed before, without memory
    store.RunScript("BEGIN IMMEDIATE");
}
Store::Transaction::~Transaction() {
    if (open) sqlite3_exec(store.connection, "ROLLBACK", nullptr, nullptr, nullptr);
}
void Store::Transaction::Commit() {
    store.RunScript("COMMIT");
    open = false;
}

Store::Cursor::Cursor(Store& store, std::string_view sql) : store(store), statement(store.Prepare(sql)) {}
Store::Cursor::~Cursor() {
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
}

bool Store::Cursor::Next() {
    const int step = sqlite3_step(statement);
    if (step != SQLITE_ROW && step != SQLITE_DONE) store.Fail(sqlite3_sql(statement));
    return step == SQLITE_ROW;
}

void Store::Cursor::BindInteger(int parameter, int64_t value) {
    sqlite3_bind_int64(statement, parameter, value);
}
void Store::Cursor::BindText(int parameter, std::string_view value) {
    const char* text = value.data() ? value.data() : "";  // a null pointer would bind NULL
    if (sqlite3_bind_text(statement, parameter, text, int(value.size()), SQLITE_TRANSIENT) != SQLITE_OK)
        store.Fail(sqlite3_sql(statement));  // without memory for it, the parameter would be NULL
}

int64_t Store::Cursor::Integer(int column) {
    return sqlite3_column_int64(statement, column);
}
std::string Store::Cursor::Text(int column) {
    const unsigned char* text = sqlite3_column_text(statement, column);
    return text ? std::string(reinterpret_cast<const char*>(text), size_t(sqlite3_column_bytes(statement, column)))
                : std::string();
}

}  // namespace Vorlane
