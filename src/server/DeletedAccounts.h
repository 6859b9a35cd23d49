#pragma once
#include <string>
#include <vector>

#include "base/Files.h"

namespace Vorlane {

class Store;

/// The ids of all accounts that were deleted on request, one per line in a file beside the database. A restored backup
/// brings such accounts back, so the server deletes them again when it starts.
class DeletedAccounts {
public:
    /// With an empty `file`, nothing is stored.
    explicit DeletedAccounts(Files::Path file) : file(std::move(file)) {}

    /// Call it once the deletion is on the disk.
    void Add(const std::string& account) const;
    /// Those that the database doesn't know to be deleted yet. Call it at the start, in a transaction that deletes
    /// them.
    std::vector<std::string> TakeNew(Store& store) const;

private:
    Files::Path file;
};

}  // namespace Vorlane
