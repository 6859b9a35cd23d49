/*
 * Writes a note to disk when a fatal signal arrives, and later turns it into a readable trace.
 * Watch prepares everything that needs the heap, so that the handler only copies fixed buffers and
 * raw addresses. TakeNote resolves those addresses with the memory map saved in the same note,
 * since libraries may be loaded elsewhere in another run. CurrentTrace resolves the present stack
 * in the same way. WriteNote and TakeNote must agree on the format: five lines for signal, time,
 * build, context and addresses, followed by the map.
 */
#include "telemetry/CrashTrace.h"

#include <fcntl.h>
#include <link.h>
#include <signal.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <boost/stacktrace/safe_dump_to.hpp>
#include <charconv>
#include <cstring>
#include <ctime>
#include <map>
#include <utility>

#include "base/Text.h"

namespace Vorlane::CrashTrace {
namespace {

constexpr size_t MostFrames = 48;
constexpr int FatalSignals[] = {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL};
constexpr unsigned WriteTimeout = 5;  // seconds: ends the process if writing the note hangs

// ---- used by the signal handler: no heap, no locks

char notePath[1024], build[64], ownLibrary[256];
bool watching = false;
// One buffer is complete while the other is being filled; `latest` says which one the handler may
// read.
std::array<char, 1024> contexts[2];
std::atomic<int> latest = 0;
struct sigaction previousHandlers[std::size(FatalSignals)];
alignas(16) char handlerStack[128 * 1024];  // the game's own stack may have overflowed

void Put(int file, const char* text, size_t size) {
    // write may take only a part, so this goes on with the rest and gives up on an error.
    while (size > 0) {
        const ssize_t written = write(file, text, size);
        if (written <= 0) return;
        text += written;
        size -= size_t(written);
    }
}
void Put(int file, const char* text) {
    Put(file, text, strlen(text));
}
void PutNumber(int file, uint64_t number) {
    // Sixteen digits hold any 64-bit number. They are filled from the end: 26 puts down "a", then
    // "1", and gives "1a". The loop runs at least once, so 0 gives "0".
    char digits[16];
    size_t first = sizeof digits;
    do digits[--first] = "0123456789abcdef"[number % 16];
    while (number /= 16);
    Put(file, digits + first, sizeof digits - first);
}

size_t Collect(const void** frames) {
    // The size is in bytes, the result in frames. Callers also stop at a null frame, which ends
    // the list.
    return boost::stacktrace::safe_dump_to(frames, MostFrames * sizeof(void*));
}

void CopyMap(int file) {
    const int map = open("/proc/self/maps", O_RDONLY);
    if (map < 0) return;
    char part[4096];
    // Copied piece by piece through the stack, as the handler can't allocate room for the whole
    // map.
    for (ssize_t size; (size = read(map, part, sizeof part)) > 0;) Put(file, part, size_t(size));
    close(map);
}

/// Most important parts first: in a damaged process the rest may fail.
void WriteNote(int signal) {
    // Replaces an older note. Only the owner may read it.
    const int file = open(notePath, O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (file < 0) return;
    PutNumber(file, uint64_t(signal));
    Put(file, "\n");
    PutNumber(file, uint64_t(time(nullptr)));
    Put(file, "\n");
    Put(file, build);
    Put(file, "\n");
    Put(file, contexts[latest].data());
    Put(file, "\n");
    const void* frames[MostFrames];
    const size_t count = Collect(frames);
    for (size_t i = 0; i < count && frames[i]; ++i) {
        PutNumber(file, uint64_t(frames[i]));
        Put(file, " ");
    }
    Put(file, "\n");
    // Comes before the map, because Libraries keeps the first of overlapping ranges. Otherwise our
    // addresses could be named after the APK.
    Put(file, ownLibrary);
    CopyMap(file);
    close(file);
}

void HandleSignal(int signal, siginfo_t* cause, void*) {
    // If time runs out, SIGALRM ends the process by default.
    alarm(WriteTimeout);
    // Restored before writing, so that another fatal signal during WriteNote goes to the previous
    // handlers instead of starting a second note.
    for (size_t i = 0; i < std::size(FatalSignals); ++i) sigaction(FatalSignals[i], &previousHandlers[i], nullptr);
    WriteNote(signal);
    alarm(0);
    // A real fault happens again when the handler returns and the instruction is repeated, and
    // then reaches the previous handler. A signal from abort() or kill() has a code of 0 or less
    // and must be raised again. It stays blocked until this handler returns.
    if (cause->si_code <= 0) raise(signal);  // sent by a process, so it won't recur by itself
}

// ---- resolving addresses

uint64_t Hexadecimal(std::string_view digits) {
    // Stays 0 if the text doesn't start with a digit or the number is too large.
    uint64_t number = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
    return number;
}

/// Address ranges of the loaded libraries, read from /proc/self/maps.
class Libraries {
public:
    explicit Libraries(std::string_view map) {
        for (const std::string& line : Split(std::string(map), '\n')) Add(line);
    }
    std::string NameOf(uint64_t address) const {
        // Finds the first range that starts after the address, so only the one before it can hold
        // the address. There may be a hole between the two, hence the test of the end.
        const auto next = ranges.upper_bound(address);
        if (next == ranges.begin()) return "?";
        const Range& range = std::prev(next)->second;
        if (address >= range.end) return "?";
        // Exactly enough for "+0x", 16 digits and the final zero.
        char offset[20];
        std::snprintf(offset, sizeof offset, "+0x%llx", static_cast<unsigned long long>(address - range.base));
        return range.name + offset;
    }

private:
    struct Range {
        uint64_t end, base;
        std::string name;
    };
    /// "7f1c…-7f1d… r-xp 00020000 08:01 1234   /usr/lib/libgame.so". Of overlapping ranges, the first one counts.
    void Add(const std::string& line) {
        // Memory without a file, such as the heap or a stack, has no path and is skipped.
        const size_t dash = line.find('-'), space = line.find(' '), path = line.find('/');
        if (dash == line.npos || space == line.npos || path == line.npos || dash > space) return;
        const uint64_t start = Hexadecimal(std::string_view(line).substr(0, dash));
        const uint64_t end = Hexadecimal(std::string_view(line).substr(dash + 1, space - dash - 1));
        if (const auto next = ranges.upper_bound(start); next != ranges.begin() && start < std::prev(next)->second.end)
            return;
        const std::string file = line.substr(path);
        // A file usually has several ranges, and offsets must count from its first. With ranges at
        // 1000-2000 and 2000-5000, address 2010 becomes "+0x1010", not "+0x10".
        const uint64_t base = bases.emplace(file, start).first->second;  // the file's lowest address comes first
        ranges[start] = {end, base, file.substr(file.rfind('/') + 1)};
    }

    std::map<std::string, uint64_t> bases;
    std::map<uint64_t, Range> ranges;
};

/// The library that this code is in.
struct OwnLibrary {
    std::string buildId;
    std::string mapLine;  // its address range, in the format of /proc/self/maps
};

std::string ReadBuildId(const dl_phdr_info& library) {
    std::string id;
    for (int i = 0; i < library.dlpi_phnum; ++i) {
        const auto& part = library.dlpi_phdr[i];
        if (part.p_type != PT_NOTE) continue;
        // Read from the loaded library in memory, so the file isn't needed.
        const char* note = reinterpret_cast<const char*>(library.dlpi_addr + part.p_vaddr);
        const char* end = note + part.p_memsz;
        while (note + sizeof(ElfW(Nhdr)) <= end) {
            ElfW(Nhdr) header;
            std::memcpy(&header, note, sizeof header);
            // Name and content are each padded to a multiple of 4: a name of 5 bytes takes (5 + 3)
            // / 4 * 4 = 8.
            const char* content = note + sizeof header + (header.n_namesz + 3) / 4 * 4;
            if (header.n_type == NT_GNU_BUILD_ID && std::string_view(note + sizeof header, 3) == "GNU") {
                char digits[3];
                for (size_t k = 0; k < header.n_descsz; ++k) {
                    std::snprintf(digits, sizeof digits, "%02x", static_cast<unsigned char>(content[k]));
                    id += digits;
                }
                return id;
            }
            note = content + (header.n_descsz + 3) / 4 * 4;
        }
    }
    return id;
}

/// Android loads libraries straight from the APK, so /proc/self/maps names the APK instead of the library. The linker
/// knows where the library begins.
std::string MapLineOf(const dl_phdr_info& library) {
    const std::string_view path = library.dlpi_name;
    const std::string_view name = path.substr(path.rfind('/') + 1);
    if (name.empty()) return {};  // the main program has no name
    uint64_t end = library.dlpi_addr;
    for (int i = 0; i < library.dlpi_phnum; ++i) {
        const auto& part = library.dlpi_phdr[i];
        // The furthest end of all loaded parts, so that a single range covers the whole library.
        if (part.p_type == PT_LOAD) end = std::max(end, uint64_t(library.dlpi_addr + part.p_vaddr + part.p_memsz));
    }
    char line[sizeof ownLibrary];
    // The slash is needed because Libraries::Add skips lines without a path, and the line break
    // because the real map follows directly.
    const int size = std::snprintf(line, sizeof line, "%llx-%llx r-xp 0 0:0 0 /%.*s\n",
                                   static_cast<unsigned long long>(library.dlpi_addr),
                                   static_cast<unsigned long long>(end), int(name.size()), name.data());
    // A line cut short would lack its line break and run into the map, so it is left out.
    return size < int(sizeof line) ? std::string(line) : std::string();
}

int FindOwnLibrary(dl_phdr_info* library, size_t, void* found) {
    // This function's own address serves as the mark: the library whose loaded part holds it is
    // ours.
    const auto here = reinterpret_cast<uintptr_t>(&FindOwnLibrary);
    const auto* parts = library->dlpi_phdr;
    const auto holds = [&](const ElfW(Phdr) & part) {
        const uintptr_t start = library->dlpi_addr + part.p_vaddr;
        return part.p_type == PT_LOAD && here >= start && here < start + part.p_memsz;
    };
    if (std::none_of(parts, parts + library->dlpi_phnum, holds)) return 0;
    *static_cast<OwnLibrary*>(found) = {ReadBuildId(*library), MapLineOf(*library)};
    // Anything but 0 ends dl_iterate_phdr's search.
    return 1;
}

OwnLibrary FindOwnLibrary() {
    OwnLibrary library;
    dl_iterate_phdr(&FindOwnLibrary, &library);
    return library;
}

}  // namespace

std::string BuildId() {
    return FindOwnLibrary().buildId;
}

void Watch(const Files::Path& file) {
    const std::string path = file.string();
    // A path that doesn't fit changes nothing; a shortened one would put the note in another file.
    if (path.size() >= sizeof notePath) return;
    std::strcpy(notePath, path.c_str());
    const OwnLibrary library = FindOwnLibrary();
    // Leaves the last byte alone. It is zero from the start, so the text is terminated even when
    // cut.
    std::strncpy(build, library.buildId.c_str(), sizeof build - 1);
    std::strncpy(ownLibrary, library.mapLine.c_str(), sizeof ownLibrary - 1);
    if (std::exchange(watching, true)) return;  // otherwise our handler would be saved as the previous one
    const stack_t stack{.ss_sp = handlerStack, .ss_size = sizeof handlerStack};
    sigaltstack(&stack, nullptr);
    struct sigaction action {};
    action.sa_sigaction = &HandleSignal;
    // SA_ONSTACK selects handlerStack, and SA_SIGINFO supplies the cause that HandleSignal
    // examines.
    action.sa_flags = SA_ONSTACK | SA_SIGINFO;
    for (size_t i = 0; i < std::size(FatalSignals); ++i) sigaction(FatalSignals[i], &action, &previousHandlers[i]);
}

void Unwatch() {
    if (!std::exchange(watching, false)) return;
    for (size_t i = 0; i < std::size(FatalSignals); ++i) sigaction(FatalSignals[i], &previousHandlers[i], nullptr);
}

void SetContext(std::string_view context) {
    // Fills the buffer that isn't in use and switches at the end, so a crash during the copy still
    // finds the previous context whole. Calls must not overlap, as they would pick the same
    // buffer. The context should be one line, because TakeNote splits the note at line breaks. At
    // most 1023 bytes are kept.
    const int next = 1 - latest;
    auto& text = contexts[next];
    const size_t size = std::min(context.size(), text.size() - 1);
    std::copy_n(context.begin(), size, text.begin());
    text[size] = 0;
    latest = next;
}

std::optional<Crash> TakeNote(const Files::Path& file) {
    std::error_code trouble;
    if (!std::filesystem::exists(file, trouble)) return {};
    const std::string text = Files::ReadText(file).value_or("");
    // Removed at once, so that a crash is reported only once.
    std::filesystem::remove(file, trouble);
    std::vector<std::string_view> lines;  // the map follows after the fifth line
    std::string_view rest = text;
    while (lines.size() < 5) {
        // A note may break off anywhere. Missing lines come out empty, so all five can be read
        // below.
        const size_t end = std::min(rest.find('\n'), rest.size());
        lines.push_back(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    // The file was created, but not even the signal was written.
    if (lines[0].empty()) return {};
    Crash crash{.signal = int(Hexadecimal(lines[0])),
                .at = int64_t(Hexadecimal(lines[1])),
                .build = std::string(lines[2]),
                .context = std::string(lines[3])};
    const Libraries libraries(rest);
    // Each address is followed by a space, so the last piece is empty.
    for (const std::string& address : Split(std::string(lines[4]), ' '))
        if (!address.empty()) crash.trace.push_back(libraries.NameOf(Hexadecimal(address)));
    return crash;
}

std::vector<std::string> CurrentTrace() {
    const void* frames[MostFrames];
    const size_t count = Collect(frames);
    // Same order as in a note: our own range first, then the map.
    const Libraries libraries(FindOwnLibrary().mapLine + Files::ReadText("/proc/self/maps").value_or(""));
    std::vector<std::string> trace;
    for (size_t i = 0; i < count && frames[i]; ++i) trace.push_back(libraries.NameOf(uint64_t(frames[i])));
    return trace;
}

}  // namespace Vorlane::CrashTrace
