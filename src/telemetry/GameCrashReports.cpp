/*
 * Turns signals of the last run and caught exceptions into notes, keeps the newest in memory and
 * in a JSON file, and sends them one at a time. The context map describes where the player is; it
 * is copied into handled notes and, once watching has begun, into the text that the signal handler
 * writes. Begin loads the old notes and starts watching, and Forget undoes both. Changes to the
 * note list are written to disk at once, so a note survives until it is delivered, dropped or
 * forgotten.
 */
#include "telemetry/GameCrashReports.h"

#include <csignal>
#include <thread>
#include <typeinfo>

#include "backend/Backend.h"
#include "base/Calendar.h"
#include "base/Failure.h"
#include "base/Files.h"
#include "base/Hash.h"
#include "engine/Input.h"
#include "engine/Resources.h"
#include "engine/TaskTools.h"
#include "engine/World.h"
#include "telemetry/CrashTrace.h"
#include "telemetry/GameAnalytics.h"

namespace Vorlane {
namespace {

constexpr int Tries = 3;
constexpr float RetryAfter = 30;  // seconds

// The content of the kept file.
struct NoteFile {
    std::vector<CrashNote> notes;

    VORLANE_RECORD(notes)
};

Files::Path KeptFile() {
    return Resources::DataFolder() / "crashes.json";
}
Files::Path SignalFile() {
    return Resources::DataFolder() / "crash.note";
}

// Other signals are given by number, so 31 becomes "31".
std::string SignalName(int signal) {
    switch (signal) {
        case SIGSEGV: return "SIGSEGV";
        case SIGABRT: return "SIGABRT";
        case SIGBUS: return "SIGBUS";
        case SIGFPE: return "SIGFPE";
        case SIGILL: return "SIGILL";
        default: return std::to_string(signal);
    }
}

/// Only the type: the message may contain user input.
std::string KindOf(const std::exception_ptr& exception) {
    // Rethrowing is how the type behind an exception_ptr is reached. The pointer must not be null,
    // which RecordHandled checks first. Anything not derived from std::exception is "unknown".
    try {
        std::rethrow_exception(exception);
    } catch (const std::exception& e) {
        return typeid(e).name();
    } catch (...) {
        return "unknown";
    }
}

}  // namespace

GameCrashReports::GameCrashReports() {
    deliver = [](CrashBatch batch) -> Task<Outcome> {
        co_return (co_await Backend::Call("crashes_send", std::move(batch), RetryPolicy::ForStatistics())).outcome;
    };
#ifdef NDEBUG
    const char* type = "release";
#else
    const char* type = "development";
#endif
    context = {{"game_version", Device::Version()}, {"build_type", type}, {"startup_step", "launch"}};
    // Runs on the thread that created this object. The notes and the set of recorded failures have
    // no lock, so other threads must stay out.
    ListenToFailures([this, thread = std::this_thread::get_id()](const std::string& place, const auto& exception) {
        if (std::this_thread::get_id() == thread)
            RecordOnce(exception, place);  // not from the embedded server's threads
    });
}

// The listener holds `this` and must not outlive it.
GameCrashReports::~GameCrashReports() {
    ListenToFailures({});
}

// The order matters. Old notes are loaded before Keep, which rewrites their file from memory. The
// last signal note is taken before the same path is watched again, and the context is set before
// watching so that an early crash has it. Further calls do nothing until Forget.
void GameCrashReports::Begin() {
    if (begun || !GameAnalytics::Allowed()) return;
    begun = true;
    if (const auto text = Files::ReadText(KeptFile())) kept = FromJson<NoteFile>(*text).value_or(NoteFile()).notes;
    if (auto last = CrashTrace::TakeNote(SignalFile()))
        Keep({.id = NewGuid(),
              .kind = "signal",
              .reason = SignalName(last->signal),
              .build = std::move(last->build),
              .at = last->at,
              .trace = std::move(last->trace),
              .keys = FromJson<std::map<std::string, std::string>>(last->context)
                          .value_or(std::map<std::string, std::string>())});
    CrashTrace::SetContext(ToJson(context));
    CrashTrace::Watch(SignalFile());
}

// --- where the player is ---

void GameCrashReports::Set(const std::string& key, const std::string& value) {
    // An unchanged value returns early and spares building the JSON again.
    std::string& known = context[key];
    if (known == value) return;
    known = value;
    if (begun) CrashTrace::SetContext(ToJson(context));
}

// The scene name stands in for the screen until a more exact one is set. Match details are reset
// so that they don't stick to notes from the next scene.
void GameCrashReports::SetScene(const std::string& scene) {
    Set("scene", scene);
    Set("screen", scene);
    ClearMatchContext();
}

void GameCrashReports::SetMatchContext(const std::string& mode, const std::string& opponent,
                                       const std::string& connection) {
    Set("match_mode", mode);
    Set("opponent", opponent);
    Set("connection", connection);
}

// --- notes ---

void GameCrashReports::RecordHandled(const std::exception_ptr& exception, std::string stage) {
    if (!exception || !GameAnalytics::Allowed()) return;
    CrashNote note{.id = NewGuid(),
                   .kind = "handled",
                   .reason = KindOf(exception),
                   .build = CrashTrace::BuildId(),
                   .at = int64_t(Calendar::Now()),
                   .trace = CrashTrace::CurrentTrace(),
                   .keys = context};
    // Added to the note's copy only; the shared context must not carry the stage into later notes.
    note.keys["handled_stage"] = stage.empty() ? "unknown" : std::move(stage);
    Keep(std::move(note));
    World::Current().Post([self = Ref<GameCrashReports>(*this)] {  // in the next frame: the game may be ending
        if (self && The<GameAnalytics>().MaySend()) self->SendKept();
    });
}

/// Errors may repeat every frame, with changing messages: the limit keeps them from pushing out the other notes.
void GameCrashReports::RecordOnce(const std::exception_ptr& exception, const std::string& place) {
    // The size is tested before the insert, so the set stops growing at eight. The same place and
    // message count once; a message with a running number uses up the eight places and is then
    // ignored.
    if (recorded.size() < Most && recorded.insert(place + ": " + MessageOf(exception)).second)
        RecordHandled(exception, place);
}

void GameCrashReports::Keep(CrashNote note) {
    // The ninth note pushes out the oldest.
    if (kept.size() >= Most) kept.erase(kept.begin());
    kept.push_back(std::move(note));
    Write();
}

void GameCrashReports::Write() const {
    std::error_code ignored;
    if (kept.empty())
        std::filesystem::remove(KeptFile(), ignored);
    else
        Files::WriteAtomically(KeptFile(), ToJson(NoteFile{kept}));
}

// Writing the empty list deletes the file. Clearing `begun` lets a later Begin start again, and a
// running send loop finds nothing left and ends.
void GameCrashReports::Forget() {
    kept.clear();
    Write();
    if (std::exchange(begun, false)) CrashTrace::Unwatch();
}

void GameCrashReports::SendKept() {
    if (!sending.Valid() || sending.Done()) sending = SendAll();
}

Task<> GameCrashReports::SendAll() {
    int refused = 0;
    while (!kept.empty() && The<GameAnalytics>().MaySend()) {
        // A copy, because the list can change while the delivery is awaited. For the same reason
        // the note is later erased by id and not by position.
        const CrashNote note = kept.front();
        const Outcome outcome = co_await deliver({{note}});
        // Only final refusals count; a lost connection can be retried without limit. With a pause
        // after the first and second refusal, the third drops the note about 60 seconds after the
        // first.
        refused += outcome.end == Outcome::Refused && !MayBeSentAgain(outcome.code);
        if (outcome || refused >= Tries) {
            std::erase_if(kept, [&](const CrashNote& one) { return one.id == note.id; });
            Write();
            refused = 0;
        } else {
            co_await Delay(RetryAfter);
        }
    }
}

}  // namespace Vorlane
