#include "server/DeletedAccounts.h"

#include <fstream>
#include <set>

#include "base/Hash.h"
#include "base/Log.h"
#include "server/Store.h"

namespace Vorlane {

void DeletedAccounts::Add(const std::string& account) const {
    if (!file.empty()) Append('\n' + account);
}

/// Each line begins with its line break, so that a line that a full disk has cut off can't damage the next one.
void DeletedAccounts::Append(const std::string& lines) const {
    std::ofstream out(file, std::ios::app | std::ios::binary);
    out << lines;
    out.close();
    if (!out)
        LogError(
            "[Server] " + file.string() +
            " can't be written. The next start tries again; until then, a restored backup may bring accounts back");
}

void DeletedAccounts::Synchronize(Store& store) const {
    if (file.empty()) return;
    std::set<std::string> inFile;
    std::ifstream in(file, std::ios::binary);
    if (!in && std::filesystem::exists(file)) throw StoreError(file.string() + " can't be read");
    for (std::string line; std::getline(in, line);)
        if (IsGuid(line)) inFile.insert(line);
    std::string missing;
    for (const auto& [id] : store.Rows<std::string>("SELECT id FROM deleted_accounts"))
        if (!inFile.contains(id)) missing += '\n' + id;
    for (const std::string& id : inFile) store.Run("INSERT OR IGNORE INTO deleted_accounts VALUES (?)", id);
    Append(missing);  // even nothing: backups copy the file from the first day on
}

}  // namespace Vorlane
