/*
 * Reads whole files and replaces them so that a crash leaves either the old content or the new. A
 * write goes to a temporary file, which is flushed, read back and compared, then renamed over the
 * target, and finally the folder is flushed. Failures come back as false or nothing, and `errno`
 * must survive until it is logged.
 */
#include "base/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <mutex>

#include "base/Log.h"

namespace Vorlane::Files {
namespace {

class Descriptor {
public:
    // The mode counts only when `open` creates the file; an existing one keeps its permissions.
    Descriptor(const Path& file, int flags) : number(open(file.c_str(), flags | O_CLOEXEC, OwnerOnly)) {}
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    ~Descriptor() {
        if (number >= 0) close(number);
    }
    explicit operator bool() const { return number >= 0; }

    const int number;

private:
    static constexpr mode_t OwnerOnly = 0600;  // saves contain login credentials
};

/// Reads until the end instead of trusting the size: the file may be growing.
template <class Content>
std::optional<Content> ReadAll(const Path& file, size_t most) {
    const Descriptor source(file, O_RDONLY);
    if (!source) return {};
    struct stat about {};
    if (fstat(source.number, &about) != 0 || !S_ISREG(about.st_mode) || size_t(about.st_size) > most) return {};

    // The extra byte leaves room for the read that finds the end: a file of 100 bytes fills 100 of
    // 101, and the next read returns 0 without growing the buffer. It also keeps the size above
    // zero, which doubling couldn't grow.
    Content content(size_t(about.st_size) + 1, 0);
    for (size_t filled = 0;;) {
        if (filled == content.size()) content.resize(content.size() * 2);
        const ssize_t count = read(source.number, content.data() + filled, content.size() - filled);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return {};
        filled += size_t(count);
        if (count > 0) continue;
        content.resize(filled);
        return content;
    }
}

bool WriteAll(int descriptor, std::string_view content) {
    while (!content.empty()) {
        const ssize_t count = write(descriptor, content.data(), content.size());
        // A signal interrupted the call before anything was written, so the same bytes are tried
        // again. A partial write continues after the bytes taken.
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return false;
        content.remove_prefix(size_t(count));
    }
    return true;
}

bool FlushToDevice(int descriptor) {
#ifdef F_FULLFSYNC  // where fsync only reaches the drive's cache
    if (fcntl(descriptor, F_FULLFSYNC) == 0) return true;
#endif
    return fsync(descriptor) == 0;
}

bool WriteWhole(const Path& file, std::string_view content) {
    const Descriptor target(file, O_WRONLY | O_CREAT | O_TRUNC);
    return target && WriteAll(target.number, content) && FlushToDevice(target.number);
}

/// Makes the rename durable. Some file systems can't flush a folder; they order such changes themselves.
bool FlushFolder(const Path& folder) {
    const Descriptor opened(folder.empty() ? Path(".") : folder, O_RDONLY | O_DIRECTORY);
    return !opened || FlushToDevice(opened.number) || errno == EINVAL || errno == ENOTSUP;
}

bool WriteAndRename(const Path& file, const Path& temporary, std::string_view content) {
    // The order matters: renaming before the content is flushed and checked could put an
    // incomplete file in place of a good one.
    return WriteWhole(temporary, content) && ReadText(temporary) == content &&
           rename(temporary.c_str(), file.c_str()) == 0 && FlushFolder(file.parent_path());
}

}  // namespace

std::optional<std::string> ReadText(const Path& file) {
    return ReadAll<std::string>(file, SIZE_MAX);
}
std::optional<std::vector<uint8_t>> ReadBytes(const Path& file, size_t most) {
    return ReadAll<std::vector<uint8_t>>(file, most);
}

bool WriteAtomically(const Path& file, std::string_view content) {
    static std::mutex mutex;  // two threads may write the same file, and so share its temporary file
    const std::lock_guard lock(mutex);
    std::error_code ignored;  // if the folder is missing, opening the file fails
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), ignored);

    Path temporary = file;
    // In the same folder, because `rename` can't move a file to another file system.
    temporary += ".tmp";
    if (WriteAndRename(file, temporary, content)) return true;
    // Copied before `unlink`, which may change `errno`.
    const std::string reason = std::strerror(errno);
    unlink(temporary.c_str());
    LogError("[Files] " + file.string() + " : " + reason);
    return false;
}

bool Erase(const Path& file) {
    // Emptied first, so that the content is gone even if the name can't be removed. Either step is
    // enough for success, and so is a file that doesn't exist.
    const int emptied = truncate(file.c_str(), 0);
    const bool gone = emptied == 0 || errno == ENOENT;
    return unlink(file.c_str()) == 0 || gone;
}

bool WriteAtomically(const Path& file, const std::vector<uint8_t>& content) {
    return WriteAtomically(file, std::string_view(reinterpret_cast<const char*>(content.data()), content.size()));
}

}  // namespace Vorlane::Files
