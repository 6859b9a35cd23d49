/*
 * Runs the server's procedures, live messages and background work on one database, one transaction
 * at a time under `mutex`. A call goes from `Handle`, which turns errors into answers, through
 * `Run`, which repeats it when slow work is missing, to `RunInTransaction` and `RunOnce`, which
 * checks the session and remembers answers. `Do` offers the same transaction to internal work.
 * Both queue their commit while they hold the lock and wait for it after unlocking, so that other
 * calls can go on during the wait. `Tick` must be called regularly to advance matches and start
 * checkpoints.
 */
#include "server/Server.h"

#include <chrono>
#include <ctime>

#include "base/Failure.h"
#include "base/Hash.h"
#include "base/Log.h"
#include "server/Accounts.h"
#include "server/MatchResults.h"
#include "server/RunningMatches.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

// Used only when the options bring no `runLater` of their own.
constexpr int LaterThreads = 8;
// How long a repeated call still gets its first answer, see RunOnce.
constexpr int64_t AnswersKept = 10 * 60;  // seconds
// In bytes: 1 << 20 is 1048576. A longer answer is refused with status 413.
constexpr size_t LongestAnswer = 1 << 20;

ServerAnswer Failure(int status, const std::string& error) {
    return {status, ToJson(ServerError{error})};
}

constexpr const char* ChangedSettings = "SELECT value FROM settings WHERE key = 'changed'";

double SystemClock() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
// Unlike the system clock, it doesn't jump when the date is changed.
double UptimeClock() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// Goes on while the machine sleeps, as the date does. std::chrono's steady clock stands still.
double BootClock() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

}  // namespace

// SigningKey reads `store` and may draw from `random`, so both have to be initialized before
// `tokens`. An empty file path leaves `deletedAccounts` without a file as well.
Server::Server(ServerOptions given)
    : options(std::move(given)),
      hooks(options.testHooks ? std::make_unique<TestHooks>(*this) : nullptr),
      random(options.seed),
      store(options.file, options.durability),
      tokens(SigningKey()),
      dayFiles(options.file.parent_path()),
      deletedAccounts(options.file.empty() ? Files::Path() : options.file.parent_path() / "deleted-accounts"),
      commits([this] { Sync(); }),
      cleanup(options.isPublic) {
    // Settings changed in an earlier run are restored only with test hooks. If they can't be read,
    // the SettingsError ends the construction.
    if (hooks) ApplySettings(store.Value<std::string>(ChangedSettings).value_or("{}"));
    // The order of these lines matters. If only `clock` is given, the steady and boot clocks
    // follow it, so one clock drives all three. Setting the default for `clock` first would make
    // the steady clock follow the date, and setting the one for `steadyClock` before `bootClock`
    // is chosen would keep BootClock from ever being used.
    if (!options.steadyClock) options.steadyClock = options.clock;
    bootClock = options.steadyClock ? options.steadyClock : &BootClock;
    if (!options.steadyClock) options.steadyClock = &UptimeClock;
    if (!options.clock) options.clock = &SystemClock;
    // With hooks, mails go to their outbox unless the options name a real sender.
    if (hooks && !options.services.sendMail)
        options.services.sendMail = [this](const Mail& mail) { hooks->AddToOutbox(mail); };
    if (hooks && !options.services.checkGoogleToken) options.services.checkGoogleToken = &TestHooks::OwnerOfGoogleToken;
    if (!options.runLater) {
        workers = std::make_unique<Workers>(LaterThreads);
        options.runLater = [this](std::function<void()> act) { workers->Add(std::move(act)); };
    }
    matches = std::make_unique<RunningMatches>(*this);
    MatchResults::CancelOpen(store);
    if (options.seed) random.Seed(*options.seed + CountStart());
    for (auto* add : {&AddSessions, &AddAccounts, &AddLogins, &AddSaves, &AddBoards, &AddFriends, &AddNotices,
                      &AddRanked, &AddDraws, &AddShop, &AddCollection, &AddRewards, &AddWheel, &AddAds, &AddDownloads,
                      &AddTournaments, &AddMatches, &AddTelemetry})
        add(procedures);
    // Has to come after `matches` is created, because Do hands it to the work.
    DeleteRestoredAccounts();
}

Server::~Server() = default;

/// The key that signs session tokens, created at the first start. A new one would end all sessions.
std::string Server::SigningKey() {
    if (auto known = store.Value<std::string>("SELECT value FROM settings WHERE key = 'secret'")) return *known;
    const std::string secret = random.Hex(64);
    store.Run("INSERT INTO settings VALUES ('secret', ?)", secret);
    return secret;
}

/// Added to the seed: the same seed at each start would create the same ids again.
uint64_t Server::CountStart() {
    // The first start returns 0 and stores 1, the second returns 1. A seed of 7 thus becomes 7,
    // then 8.
    const int64_t before = store.Value<int64_t>("SELECT value FROM settings WHERE key = 'starts'").value_or(0);
    store.Run("INSERT OR REPLACE INTO settings VALUES ('starts', ?)", before + 1);
    return uint64_t(before);
}

/// A restored backup contains accounts that were deleted since.
void Server::DeleteRestoredAccounts() {
    Do([this](Work& work) {
        // Must run before the query, which relies on `deleted_accounts` being up to date.
        deletedAccounts.Synchronize(store);
        // SQLite doesn't reorder a CROSS JOIN: it goes through the deleted ids and looks each up
        // in `accounts`, instead of reading all accounts.
        const auto restored = store.Rows<std::string>("SELECT id FROM deleted_accounts CROSS JOIN accounts USING (id)");
        for (const auto& [account] : restored) DeleteAccount(work, account);
    });
}

void Server::ApplySettings(const std::string& keys) {
    // Works on a copy, so that unreadable input leaves the current settings as they were.
    ServerSettings changed = options.settings;
    const auto document = JsonDocument::Parse(keys);
    if (!document || !JsonDetail::Read(document->Root(), changed)) throw SettingsError("the settings can't be read");
    options.settings = std::move(changed);
}

void Server::ChangeSettings(const std::string& keys) {
    std::lock_guard lock(mutex);
    ApplySettings(keys);
    // Stores the complete settings, not just the given keys, so one row is enough after several
    // changes.
    store.Run("INSERT OR REPLACE INTO settings VALUES ('changed', ?)", ToJson(options.settings));
}

void Server::Sync() {
    try {
        store.Sync();
    } catch (const StoreError&) {
        if (options.diskFailed) options.diskFailed();
        // Thrown on, so that `commits` learns that the data isn't on the disk.
        throw;
    }
}

bool Server::IsHealthy() {
    // Held during the check itself: callers that arrive meanwhile wait, then share its result
    // instead of writing, too.
    std::lock_guard lock(healthMutex);
    const auto now = std::chrono::steady_clock::now();
    // Both good and bad results are reused for a second, so frequent questions cause at most about
    // one write per second.
    if (healthCheckedAt && now - *healthCheckedAt < std::chrono::seconds(1)) return healthy;
    healthCheckedAt = now;
    return healthy = CanWrite();
}

/// Writes as much as a large call does.
bool Server::CanWrite() {
    constexpr size_t Much = 64 << 10;
    try {
        // If the free space can't be determined, `available` is the largest possible number. That
        // doesn't count as full, and the write below decides.
        std::error_code unknown;
        if (!options.file.empty() && std::filesystem::space(options.file.parent_path(), unknown).available < Much)
            return false;  // the log's existing space could hide a full disk
        // Goes through Do, and so waits for the commit as a call does. The same row is replaced
        // each time, so the table doesn't grow.
        Do([](Work& work) {
            work.store.Run("INSERT OR REPLACE INTO settings VALUES ('health', ?)", std::string(Much, ' '));
        });
        return true;
    } catch (const std::exception& e) {
        LogError(std::string("[Server] nothing can be written: ") + e.what());
        return false;
    }
}

double Server::Clock() const {
    return options.clock() + (hooks ? hooks->ClockShift() : 0);
}

ServerAnswer Server::Handle(const ServerCall& call, const std::string& address) {
    // "request_lost" returns before anything has run. "reply_lost" lets the call act and then
    // drops its answer, which is what the stored answers in RunOnce are for. Anything else is
    // taken as a status: "503" fails with 503.
    const std::string fault = hooks ? hooks->TakeFailure(call.procedure) : "";
    if (fault == "request_lost") return {};
    if (!fault.empty() && fault != "reply_lost") return Failure(std::atoi(fault.c_str()), "fault");

    if (call.procedure == "healthcheck") return {200, "{}"};  // phones ask it after an outage
    const Procedures::Procedure* procedure = procedures.Find(call.procedure);
    if (!procedure) return Failure(404, "unknown_procedure");
    try {
        const ServerAnswer answer = Run(*procedure, call, address);
        return fault.empty() ? answer : ServerAnswer{};
    } catch (const Procedures::BadRequest&) {
        return Failure(400, "bad_request");
    } catch (const StoreError& e) {
        // The details go to the log only. The caller learns no more than whether the disk was
        // full.
        LogError("[Server] " + call.procedure + ": " + e.what());
        return e.diskFull ? Failure(ServerAnswer::DiskFull, "disk_full") : Failure(500, "trouble");
    } catch (const std::exception& e) {
        LogError("[Server] " + call.procedure + ": " + e.what());
        return Failure(500, "trouble");
    }
}

/// A procedure that needs slow work throws `Needed`. The work is done outside the lock, then the procedure runs again.
ServerAnswer Server::Run(const Procedures::Procedure& procedure, const ServerCall& call, const std::string& address) {
    // Read once and before the lock is taken. Each repetition uses the same request.
    const Procedures::Request request = procedure.read(call.body);
    // Lives outside the loop: what one round prepares is found by the next. Without that, the
    // procedure would ask for the same work forever.
    SlowResults results = NoResults();
    for (;;) {
        try {
            // An exception leaves the transaction before its commit, so a procedure may have
            // written to the store before it asks for slow work. Effects outside the store would
            // happen again in each round.
            return RunInTransaction(procedure, request, call, address, results);
        } catch (const SlowHashes::Needed& needed) {
            results.hashes.Prepare(needed);
        } catch (const GoogleTokens::Needed& needed) {
            results.google.Prepare(needed);
        } catch (const LongHistory& history) {
            // Deletes a part in a transaction of its own, then tries again. A long history takes
            // several rounds, and other calls can get the lock in between.
            Do([&](Work& work) { DeleteSomeHistory(work, history.account); });
        }
    }
}

// Checks the token alone, not whether its session still exists. Thus a repeated call finds its
// answer even if the first one ended the session. Empty if the token isn't valid.
std::string Server::AccountOf(const std::string& token) const {
    return tokens.Verify(token, "access", Now()).value_or(TokenClaims{}).uid;
}

// `now` is read once, so that everything in one transaction sees the same time.
Work Server::MakeWork(SlowResults& results) {
    return {.store = store,
            .random = random,
            .settings = options.settings,
            .services = options.services,
            .live = live,
            .matches = *matches,
            .hashes = results.hashes,
            .google = results.google,
            .tokens = tokens,
            .attempts = attempts,
            .dayFiles = dayFiles,
            .deletedAccounts = deletedAccounts,
            .now = Now()};
}

ServerAnswer Server::RunInTransaction(const Procedures::Procedure& procedure, const Procedures::Request& request,
                                      const ServerCall& call, const std::string& address, SlowResults& results) {
    std::unique_lock lock(mutex);
    Caller caller{MakeWork(results)};
    caller.address = address;
    // Before the call's own transaction begins, so that the cleanup remains when the call is
    // refused.
    CleanUp(caller);
    // Counted after the cleanup: only the call's own changes decide whether its commit has
    // something to sync.
    const int64_t before = store.Changes();
    Store::Transaction all(store);
    try {
        const ServerAnswer answer = RunOnce(procedure.access, request, call, caller);
        all.Commit();
        // Added while the lock is held, so commits are queued in the order in which they were
        // made.
        const uint64_t commit = commits.Add(store.Changes() != before, std::move(caller.afterCommit));
        lock.unlock();
        // The answer must not go out earlier: after a crash, the phone could know of something
        // that the database has lost.
        commits.Wait(commit);
        // Sent after the commit and outside the lock, so a slow mail service holds up this call
        // only. A refused call sends none.
        for (const Mail& mail : caller.mails) options.services.sendMail(mail);
        return answer;
    } catch (const Refusal& refusal) {
        // Reached without Commit. The call's mails and after-commit actions are dropped with
        // `caller`.
        return procedure.refuse(refusal);
    }
}

/// Its after-commit actions are queued at once, so that they also run when the current call is refused. Its errors are
/// only logged: a page that is damaged in old data must not fail all calls.
void Server::CleanUp(Work& work) {
    const int64_t before = store.Changes();
    // After a failure, the actions collected so far would announce changes that may not have been
    // made.
    if (!TryTo("Cleanup", [&] { cleanup.Step(work, bootClock()); })) work.afterCommit.clear();
    // Leaves an empty list behind. Otherwise the caller would queue the same actions again with
    // its own commit.
    commits.Add(store.Changes() != before, std::exchange(work.afterCommit, {}));
}

/// Known call id: the first answer got lost, so repeat it without acting again.
ServerAnswer Server::RunOnce(Procedures::Access access, const Procedures::Request& request, const ServerCall& call,
                             Caller& caller) {
    const std::string account = AccountOf(call.token);
    // Without a proper call id, the call simply runs each time.
    const bool mayRepeat = IsGuid(call.callId);
    // Comes before Authorize, because the first run may have ended the session or deleted the
    // account. At time 10000, an answer stored at 9401 is repeated, but one from 9400 no longer
    // is.
    if (mayRepeat) {
        const auto earlier =
            store.Row<int, std::string>("SELECT status, answer FROM calls WHERE account = ? AND call_id = ? AND at > ?",
                                        account, call.callId, caller.now - AnswersKept);
        if (earlier) return {std::get<0>(*earlier), std::get<1>(*earlier)};
    }
    if (!Authorize(access, call.token, caller)) return Failure(401, "no_session");

    const int64_t before = store.Changes();
    const ServerAnswer answer = request(caller);
    // Thrown rather than returned, so that the changes aren't committed when the player can't get
    // the answer.
    if (answer.body.size() > LongestAnswer) throw Refusal{"too_large", 413};
    // A call that changed nothing can run again without harm. Secret answers are never written to
    // the database, so such a call acts again when it is repeated.
    if (mayRepeat && !caller.secretAnswer && store.Changes() != before) {
        store.Run("DELETE FROM calls WHERE at <= ?", caller.now - AnswersKept);
        // Uses the account found before the request ran, so the answer to a deletion is stored
        // under the deleted id.
        store.Run("INSERT OR REPLACE INTO calls VALUES (?, ?, ?, ?, ?)", account, call.callId, answer.status,
                  answer.body, caller.now);
    }
    return answer;
}

bool Server::Authorize(Procedures::Access access, const std::string& token, Caller& caller) {
    using Access = Procedures::Access;
    // Doesn't even look at the token, so an outdated one does no harm here.
    if (access == Access::Anybody) return true;
    // Guests are those who send no token. A token that is sent but no longer valid is refused,
    // even where guests are allowed, and `caller.account` stays unset for guests.
    if (token.empty()) return access == Access::PlayersAndGuests;
    const auto claims = tokens.Verify(token, "access", caller.now);
    if (!claims) return false;
    const auto account = store.Value<std::string>("SELECT account FROM sessions WHERE sid = ?", claims->sid);
    // The signature alone would let a token work until it expires. Comparing with the session's
    // row ends it as soon as that row is deleted, since a missing row doesn't equal any uid.
    if (account != claims->uid) return false;
    caller.account = claims->uid;
    caller.session = claims->sid;
    return true;
}

// Commits as RunInTransaction does, but runs `act` only once: if it needs slow results, or fails
// in another way, the exception reaches the caller and nothing is committed.
void Server::Do(const std::function<void(Work&)>& act) {
    SlowResults results = NoResults();
    std::unique_lock lock(mutex);
    Work work = MakeWork(results);
    const int64_t before = store.Changes();
    Store::Transaction all(store);
    act(work);
    all.Commit();
    const uint64_t commit = commits.Add(store.Changes() != before, std::move(work.afterCommit));
    lock.unlock();
    commits.Wait(commit);
}

std::function<void()> Server::JobOf(std::function<void(Work&)> work) {
    // Jobs run where nobody could catch an error, so TryTo keeps it from leaving the job.
    return [this, work = std::move(work)] { TryTo("Server", [&] { Do(work); }); };
}

std::function<void()> Server::ReadLive(int channel, std::string_view text) {
    auto work = live.Receive(channel, text);
    // Null if the message leaves nothing to do. Callers have to test for it before they run the
    // job.
    return work ? JobOf(std::move(work)) : nullptr;
}

void Server::ReceiveLive(int channel, std::string_view text) {
    if (auto job = ReadLive(channel, text)) options.runLater(std::move(job));
}

void Server::Tick() {
    if (options.durability == Store::Durability::EveryCommit) CheckpointOften();
    matches->Tick();
    if (hooks) hooks->Tick();
}
bool Server::IsBusy() const {
    return matches->IsBusy();
}

/// Otherwise a commit would have to move 40 MB while all calls wait.
void Server::CheckpointOften() {
    constexpr double Interval = 1;  // seconds
    // The time is tested first, so that the flag is set only when a checkpoint really starts. The
    // flag prevents a second one while the first still runs, even if that takes longer than the
    // interval.
    if (SteadyClock() < nextCheckpoint || checkpointRuns.exchange(true)) return;
    nextCheckpoint = SteadyClock() + Interval;
    // Runs later and without taking `mutex`, so neither Tick nor the calls wait for the file to be
    // written.
    options.runLater([this] {
        store.Checkpoint();
        checkpointRuns = false;
    });
}

std::optional<int> Server::OpenLive(const std::string& token, LiveChannels::Peer peer) {
    SlowResults results = NoResults();
    std::lock_guard lock(mutex);
    Caller caller{MakeWork(results)};
    // Guests get no channel. The lock covers both the check and the opening, so no transaction can
    // end the session in between.
    if (!Authorize(Procedures::Access::Players, token, caller)) return {};
    return live.Open(caller.account, caller.session, std::move(peer));
}

}  // namespace Vorlane
