#pragma once
// The server's SQLite file. Texts of statements are prepared once; values are always bound, never written into them.
//
//     Store::Transaction all(store);
//     store.Run("UPDATE items SET qty = qty - ? WHERE account = ? AND item = ?", used, account, item);
//     for (auto& [item, qty] : store.Rows<std::string, int>("SELECT item, qty FROM items WHERE account = ?", account))
//     … all.Commit();

#include <cstdint>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

#include "base/Files.h"

struct sqlite3;
struct sqlite3_stmt;

namespace Vorlane {

struct StoreError : std::runtime_error {
    explicit StoreError(const std::string& what, bool diskFull = false)
        : std::runtime_error(what), diskFull(diskFull) {}
    const bool diskFull;
};

/// The file itself is broken: trying again won't help.
struct StoreDamaged : StoreError {
    using StoreError::StoreError;
};

class Store {
public:
    enum class Durability {
        EveryCommit,  // commits survive a power cut once Sync has returned
        Checkpoints,  // a power cut may lose the commits since the last Checkpoint
        None          // never waits for the disk, so a power cut may damage the file: for scripts
    };

    /// Opens the file, or a store in memory without one, and brings its tables up to date. Throws StoreError.
    Store(const Files::Path& file, Durability durability);
    ~Store();
    Store(const Store&) = delete;
    Store& operator=(const Store&) = delete;

    /// EveryCommit only: waits until all earlier commits are on the disk. Other threads may use the store meanwhile.
    void Sync();
    /// Moves commits from the write-ahead log into the database file, and waits for the disk. Other threads may use the
    /// store meanwhile.
    void Checkpoint();

    /// Renames a damaged file, so that a new one can take its place.
    static void SetAside(const Files::Path& file);

    /// Applies all changes until Commit together. Without Commit, the destructor rolls them back.
    class Transaction {
    public:
        explicit Transaction(Store& store);
        ~Transaction();
        void Commit();

    private:
        Store& store;
        bool open = true;
    };

    /// Returns how many rows it changed.
    template <class... Args>
    int Run(std::string_view sql, const Args&... args) {
        Cursor cursor(*this, sql);
        cursor.Bind(args...);
        while (cursor.Next()) {
        }
        return ChangedRows();
    }

    template <class... Columns, class... Args>
    std::vector<std::tuple<Columns...>> Rows(std::string_view sql, const Args&... args) {
        std::vector<std::tuple<Columns...>> rows;
        Cursor cursor(*this, sql);
        cursor.Bind(args...);
        while (cursor.Next()) rows.push_back(cursor.Row<Columns...>());
        return rows;
    }

    /// The first row, if there is one.
    template <class... Columns, class... Args>
    std::optional<std::tuple<Columns...>> Row(std::string_view sql, const Args&... args) {
        Cursor cursor(*this, sql);
        cursor.Bind(args...);
        if (!cursor.Next()) return {};
        return cursor.Row<Columns...>();
    }

    /// The first column of the first row.
    template <class T, class... Args>
    std::optional<T> Value(std::string_view sql, const Args&... args) {
        auto row = Row<T>(sql, args...);
        if (!row) return {};
        return std::move(std::get<0>(*row));
    }

    /// Grows with every row that is inserted, changed or deleted.
    int64_t Changes() const;

private:
    class Cursor {
    public:
        Cursor(Store& store, std::string_view sql);
        ~Cursor();
        Cursor(const Cursor&) = delete;

        template <class... Args>
        void Bind(const Args&... args) {
            [[maybe_unused]] int parameter = 0;
            (BindAny(++parameter, args), ...);
        }
        bool Next();
        template <class... Columns>
        std::tuple<Columns...> Row() {
            int column = 0;
            return std::tuple<Columns...>{Read<Columns>(column++)...};  // braces evaluate from left to right
        }

    private:
        template <class T>
        void BindAny(int parameter, const T& value) {
            if constexpr (std::is_integral_v<T>)
                BindInteger(parameter, int64_t(value));
            else
                BindText(parameter, value);
        }
        template <class T>
        T Read(int column) {
            if constexpr (std::is_integral_v<T>)
                return T(Integer(column));
            else
                return Text(column);
        }
        void BindInteger(int parameter, int64_t value);
        void BindText(int parameter, std::string_view value);
        int64_t Integer(int column);
        std::string Text(int column);

        Store& store;
        sqlite3_stmt* statement;
    };

    void Close();
    bool MarkOpen(const std::string& name);
    void Configure(Durability durability);
    void Check(bool onServer);
    void OpenLog(const Files::Path& file);
    void OpenCheckpoints(const std::string& name);
    void Upgrade();
    void RunScript(const char* sql);
    int ChangedRows() const;
    sqlite3_stmt* Prepare(std::string_view sql);
    [[noreturn]] void Fail(std::string_view what) const;

    sqlite3* connection = nullptr;
    sqlite3* checkpoints = nullptr;  // a connection of their own; none without a file, or for Durability::None
    int log = -1;                    // file handle of the write-ahead log, for Sync
    Files::Path openMark;            // a file that exists until the store is closed: after a crash, it is still there
    std::map<std::string, sqlite3_stmt*, std::less<>> prepared;
};

}  // namespace Vorlane
