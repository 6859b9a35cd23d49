#pragma once
#include <string>

#include "base/Files.h"

namespace Vorlane {

class Store;

/// The ids of all accounts that were deleted on request, so that a restored backup doesn't bring them back: the server
/// deletes them again when it starts. They are in the database, and one per line in a file beside it, which is newer
/// than a restored database.
class DeletedAccounts {
public:
    /// With an empty `file`, they are only in the database.
    explicit DeletedAccounts(Files::Path file) : file(std::move(file)) {}

    /// Adds an id to the file. Call it once the deletion is on the disk.
    void Add(const std::string& account) const;
    /// Adds to the database what only the file contains, and to the file what only the database contains. Call it at
    /// the start: either of them may come from an older backup or from another machine.
    void Synchronize(Store& store) const;

private:
    void Append(const std::string& lines) const;

    Files::Path file;
};

}  // namespace Vorlane
