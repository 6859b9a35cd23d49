#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/Files.h"

namespace Vorlane {

/// One text that survives crashes, full disks and bad content. A new text replaces the old in one step; the one before
/// stays beside it (".bak"), and a file that can't be read is set aside (".corrupt-…") before anything overwrites
/// it. Reading mends the file from its companions.
class DurableFile {
public:
    using Check = std::function<bool(std::string_view text)>;  // whether a text is a good one
    enum class State { Missing, Good, Unreadable };
    struct Content {
        State state = State::Missing;
        std::string text;  // when good
    };

    DurableFile(Files::Path path, Check isGood);

    /// False when the text is no good or the disk refuses it: the file then holds the old one.
    bool Save(std::string_view text) const;
    Content Load() const;

    bool Exists() const;

    enum class Part { Backups, BackupsAndUnreadable, Everything };
    void Delete(Part part) const;

private:
    std::optional<std::string> ReadGood(const Files::Path& file) const;
    Files::Path Beside(std::string_view suffix) const;
    void KeepAsBackup(std::string_view text) const;
    void SetAside() const;
    void Repair(const std::string& companion, std::string_view text) const;

    const Files::Path path;
    const Check isGood;
};

}  // namespace Vorlane
