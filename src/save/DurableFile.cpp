/*
 * Guards one text with companion files in the same folder. Save checks the new text, secures the
 * current file as backup or sets it aside, and only then writes. Load tries the main file, then
 * ".bak", then ".tmp", and restores the main file from the first valid one. Both rely on ReadGood,
 * so content that fails the owner's check is neither returned nor made a backup.
 */
#include "save/DurableFile.h"

#include <unistd.h>

#include "base/Hash.h"
#include "base/Log.h"

namespace Vorlane {
namespace fs = std::filesystem;

// An absolute path keeps pointing to the same file if the working directory changes, and gives
// Delete a folder to search.
DurableFile::DurableFile(Files::Path path, Check isGood)
    : path(fs::absolute(std::move(path))), isGood(std::move(isGood)) {}

Files::Path DurableFile::Beside(std::string_view suffix) const {
    // The suffix follows the full name: "savedata.json" becomes "savedata.json.bak". Staying in
    // the same folder lets link and rename work without crossing file systems.
    return path.parent_path() / (path.filename().string() + std::string(suffix));
}

// Missing and invalid files both give nothing; Load tells them apart with Exists.
std::optional<std::string> DurableFile::ReadGood(const Files::Path& file) const {
    auto text = Files::ReadText(file);
    return text && isGood(*text) ? text : std::nullopt;
}

bool DurableFile::Exists() const {
    std::error_code ignored;
    return fs::exists(path, ignored) || fs::exists(Beside(".bak"), ignored) || fs::exists(Beside(".tmp"), ignored);
}

bool DurableFile::Save(std::string_view text) const {
    if (!isGood(text)) {
        LogError("[LocalSave] " + path.filename().string() + " : contenu refusé, l'ancien est conservé.");
        return false;
    }
    const auto current = ReadGood(path);
    // Saving the same text again must not touch the backup, or it would lose the previous state
    // and hold a second copy of this one.
    if (current == text) return true;
    if (current)
        KeepAsBackup(*current);
    else
        RenameCorrupt();
    return Files::WriteAtomically(path, text);
}

/// A hard link instead of a copy needs no space, so the backup also works on a full disk.
void DurableFile::KeepAsBackup(std::string_view text) const {
    const auto backup = Beside(".bak"), fresh = Beside(".bak.new");
    // link fails if its target exists, so a leftover from an interrupted run has to go first. The
    // rename then replaces the backup in one step, so there is no moment without one. Until the
    // main file is replaced, both names share the same data, so it must never be rewritten in
    // place.
    unlink(fresh.c_str());
    const bool kept = link(path.c_str(), fresh.c_str()) == 0 && rename(fresh.c_str(), backup.c_str()) == 0;
    unlink(fresh.c_str());                            // left over if it already was the same file as the backup
    if (!kept) Files::WriteAtomically(backup, text);  // some file systems have no hard links
}

void DurableFile::RenameCorrupt() const {
    // The new identifier gives each unreadable file its own name, so a later one doesn't overwrite
    // it. If there is no main file, the rename just fails.
    rename(path.c_str(), Beside(".corrupt-" + NewGuid()).c_str());
}

DurableFile::Content DurableFile::Load() const {
    if (auto text = ReadGood(path)) return {State::Good, std::move(*text)};
    for (const char* suffix : {".bak", ".tmp"}) {
        auto text = ReadGood(Beside(suffix));
        if (!text) continue;
        Repair(suffix, *text);
        return {State::Good, std::move(*text)};
    }
    return {Exists() ? State::Unreadable : State::Missing, ""};
}

/// `text` is the valid content of the companion file with this suffix.
void DurableFile::Repair(std::string_view suffix, std::string_view text) const {
    RenameCorrupt();
    // The unfinished file is moved, not copied: writing would begin by emptying it.
    const bool moved = suffix == ".tmp" && rename(Beside(".tmp").c_str(), path.c_str()) == 0;
    // A failed repair is only logged, since Load returns the recovered text anyway.
    if (!moved && !Files::WriteAtomically(path, text)) LogWarning("[LocalSave] Réparation différée : " + path.string());
    LogWarning("[LocalSave] Sauvegarde récupérée depuis " + Beside(suffix).filename().string() + ".");
}

bool DurableFile::Delete(Part part) const {
    const std::string name = path.filename().string();
    std::error_code ignored;
    // Paths are collected first because deleting during the iteration could affect which entries
    // it still visits.
    std::vector<Files::Path> unwanted;
    for (const auto& entry : fs::directory_iterator(path.parent_path(), ignored)) {
        const std::string file = entry.path().filename().string();
        if (!file.starts_with(name)) continue;
        const std::string suffix = file.substr(name.size());
        const bool backup = suffix == ".bak" || suffix == ".tmp" || suffix == ".bak.new" || suffix == ".bak.tmp";
        const bool unreadable = suffix.starts_with(".corrupt-") || suffix.starts_with(".bak.corrupt-") ||
                                suffix.starts_with(".tmp.corrupt-");
        // Backups removes only the companions, BackupsAndUnreadable also the files set aside, and
        // Everything the main file as well. Files with other suffixes stay.
        if (backup || (unreadable && part != Part::Backups) || (suffix.empty() && part == Part::Everything))
            unwanted.push_back(entry.path());
    }
    bool gone = true;
    // &= doesn't stop at a failure, so the remaining files are still deleted.
    for (const auto& file : unwanted) gone &= part == Part::Everything ? Files::Erase(file) : fs::remove(file, ignored);
    return gone;
}

}  // namespace Vorlane
