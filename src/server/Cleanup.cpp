#include "server/Cleanup.h"

#include <tuple>

#include "base/Log.h"
#include "protocol/KeptData.h"
#include "server/Leagues.h"

namespace Vorlane {
namespace {

constexpr int StepRows = 50;
constexpr double StepInterval = 0.1, RetryInterval = 60;  // seconds
constexpr int64_t UnusedKept = 7 * GameDay::Seconds, UsedOnceKept = KeptData::UsedOnceDays * GameDay::Seconds;
constexpr int64_t AccountsKept = KeptData::AccountYears * 365 * GameDay::Seconds;
constexpr int64_t LedgerKept = 365 * GameDay::Seconds;
constexpr int64_t RequestsKept = 90 * GameDay::Seconds, ResultsKept = KeptData::ResultDays * GameDay::Seconds;

struct ExpiredRows {
    const char* deletion;  // its parameters: a time, and how many rows to delete at most
    int64_t kept;          // seconds
};
constexpr ExpiredRows Deletions[] = {
    {"DELETE FROM requests WHERE (account, kind, request_id) IN "
     "(SELECT account, kind, request_id FROM requests WHERE at <= ? LIMIT ?)",
     RequestsKept},
    {"DELETE FROM ledger WHERE id IN (SELECT id FROM ledger WHERE at <= ? LIMIT ?)", LedgerKept},
    {"DELETE FROM matches WHERE id IN (SELECT id FROM matches WHERE at <= ? LIMIT ?)", ResultsKept},
    {"DELETE FROM ad_tickets WHERE id IN (SELECT id FROM ad_tickets WHERE issued <= ? LIMIT ?)", ResultsKept},
    // Entries of leagues that are fully paid. The leagues themselves stay, so that a wrong clock can't reopen one.
    {"DELETE FROM league_entries WHERE (league, account) IN (SELECT league, account "
     "FROM leagues CROSS JOIN league_entries ON league = id WHERE paid = 1 AND finish <= ? LIMIT ?)",
     0},
    {"DELETE FROM notices WHERE id IN (SELECT id FROM notices WHERE expires <= ? LIMIT ?)", 0},
    {"DELETE FROM sessions WHERE sid IN (SELECT sid FROM sessions WHERE expires <= ? LIMIT ?)", 0},
    {"DELETE FROM reset_codes WHERE email IN (SELECT email FROM reset_codes WHERE expires <= ? LIMIT ?)", 0}};
constexpr size_t Tasks = 2 + std::size(Deletions) + 2;  // league prizes, files, deletions, two for accounts

}  // namespace

void Cleanup::Step(Work& work, double clock) {
    if (work.Today() != day) {
        day = work.Today();
        task = 0;
        nextStepAt = 0;
        lastAccount.clear();
        lastSeen = 0;
    }
    if (clock < nextStepAt) return;
    nextStepAt = clock + RetryInterval;  // when this step throws
    if (isPublic) date.Watch(work.store, work.now, clock);
    for (bool done = true; done && MayContinue(work);) {
        Store::Transaction all(work.store);
        done = ContinueTask(work);
        all.Commit();
        if (done) ++task;
    }
    LogDeletedAccounts();
    nextStepAt = clock + StepInterval;
}

/// The league's prizes wait less than deletions, since players wait for them.
bool Cleanup::MayContinue(const Work& work) const {
    return task < Tasks && date.IsSettled(work.now, task == 0 ? 10 * 60 : GameDay::Seconds);
}

/// During a long clean-up, too: an operator may want to stop it.
void Cleanup::LogDeletedAccounts() {
    if (deletedAccounts == 0 || (task < Tasks && deletedAccounts < 1000)) return;
    LogInfo("[Cleanup] deleted accounts that nobody used any more: " + std::to_string(deletedAccounts));
    deletedAccounts = 0;
}

/// Does at most StepRows rows of the current task. True when it is done for today. League prizes come first, since
/// leagues end with a game day.
bool Cleanup::ContinueTask(Work& work) {
    if (task == 0) return Leagues::RewardNext(work, StepRows);
    if (task == 1) return work.dayFiles.DropOld(work.now), true;
    if (task == Tasks - 2) return DeleteAccountsUsedOnce(work);
    if (task == Tasks - 1) return DeleteOldAccount(work);
    const ExpiredRows& expired = Deletions[task - 2];
    return work.store.Run(expired.deletion, work.now - expired.kept, StepRows) < StepRows;
}

/// Deletes accounts that were used on one day only, have finished no match and have no e-mail address or Google
/// identity: after a week if they have no team and never had money, on a public server after 60 days in any case. Goes
/// through them once a day.
/// Without INDEXED BY, SQLite would read all accounts that have no Google identity.
bool Cleanup::DeleteAccountsUsedOnce(Work& work) {
    const auto unused = work.store.Rows<int64_t, std::string, int>(
        "SELECT seen, id, team_id FROM accounts INDEXED BY accounts_used_once WHERE (seen, id) > (?, ?) AND seen <= ? "
        "AND played = 0 AND (seen + 3600) / 86400 = (created + 3600) / 86400 AND email IS NULL AND google_id IS NULL "
        "ORDER BY seen, id LIMIT ?",
        lastSeen, lastAccount, work.now - UnusedKept, StepRows);
    for (const auto& [seen, id, team] : unused)
        if (isPublic && seen <= work.now - UsedOnceKept)
            deletedAccounts += work.store.Run("DELETE FROM accounts WHERE id = ?", id);
        else if (team == 0 && seen > work.now - LedgerKept + GameDay::Seconds)  // else the ledger has forgotten it
            deletedAccounts += work.store.Run(
                "DELETE FROM accounts WHERE id = ? AND NOT EXISTS (SELECT 1 FROM ledger WHERE account = accounts.id)",
                id);
    if (int(unused.size()) < StepRows) return true;
    std::tie(lastSeen, lastAccount, std::ignore) = unused.back();
    return false;
}

/// On a public server, deletes an account that nobody has used for two years. One at a time: it may have many rows.
bool Cleanup::DeleteOldAccount(Work& work) {
    if (!isPublic) return true;
    const int deleted = work.store.Run(
        "DELETE FROM accounts WHERE id = (SELECT id FROM accounts WHERE seen <= ? LIMIT 1)", work.now - AccountsKept);
    deletedAccounts += deleted;
    return deleted == 0;
}

}  // namespace Vorlane
