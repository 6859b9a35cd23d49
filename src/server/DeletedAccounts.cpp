#include "server/DeletedAccounts.h"

#include <fstream>

#include "base/Log.h"
#include "server/Store.h"

namespace Vorlane {

void DeletedAccounts::Add(const std::string& account) const {
    if (file.empty()) return;
    std::ofstream out(file, std::ios::app | std::ios::binary);
    out << '\n' << account;  // begins a new line, even after one that a full disk has cut off
    out.close();
    if (!out)
        LogError("[Server] " + file.string() + " can't be written: a restored backup would bring back " + account);
}

/// The database stores how much of the file it has seen. An older database has seen less.
std::vector<std::string> DeletedAccounts::TakeNew(Store& store) const {
    std::ifstream in(file, std::ios::binary);
    if (!in) return {};
    const int64_t size = int64_t(std::filesystem::file_size(file));
    const int64_t seen = store.Value<int64_t>("SELECT value FROM settings WHERE key = 'deletions'").value_or(0);
    if (seen <= size) in.seekg(seen);
    std::vector<std::string> accounts;
    for (std::string line; std::getline(in, line);) accounts.push_back(line);
    store.Run("INSERT OR REPLACE INTO settings VALUES ('deletions', ?)", size);
    return accounts;
}

}  // namespace Vorlane
