#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "base/Files.h"

namespace Vorlane {

/// Stores one text so that it survives crashes, full disks and invalid content. A new text replaces the old one
/// atomically; the previous one is kept as ".bak", and an unreadable file is renamed to ".corrupt-…" before anything
/// overwrites it. Loading repairs the file from its backup or an unfinished write.
class DurableFile {
public:
    using Check = std::function<bool(std::string_view text)>;  // whether a text is valid
    enum class State { Missing, Good, Unreadable };
    struct Content {
        State state = State::Missing;
        std::string text;  // when good
    };

    DurableFile(Files::Path path, Check isGood);

    /// False when the text is invalid or can't be written: the file then keeps the old one.
    bool Save(std::string_view text) const;
    Content Load() const;

    bool Exists() const;

    enum class Part { Backups, BackupsAndUnreadable, Everything };
    /// False when something couldn't be deleted.
    bool Delete(Part part) const;

private:
    std::optional<std::string> ReadGood(const Files::Path& file) const;
    Files::Path Beside(std::string_view suffix) const;
    void KeepAsBackup(std::string_view text) const;
    void RenameCorrupt() const;
    void Repair(std::string_view suffix, std::string_view text) const;

    const Files::Path path;
    const Check isGood;
};

}  // namespace Vorlane
