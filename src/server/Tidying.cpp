#include "server/Tidying.h"

#include <tuple>

#include "server/Leagues.h"

namespace Vorlane {
namespace {

constexpr int StepRows = 50;
constexpr double StepEvery = 0.1;  // seconds
constexpr int64_t UnusedKept = 7 * GameDay::Seconds, UnplayedKept = 60 * GameDay::Seconds;
constexpr int64_t RequestsKept = 90 * GameDay::Seconds, ResultsKept = 7 * GameDay::Seconds;

struct Old {
    const char* deletion;  // takes a time and the most rows to delete
    int64_t kept;
};
constexpr Old Lists[] = {
    {"DELETE FROM requests WHERE (account, kind, request_id) IN "
     "(SELECT account, kind, request_id FROM requests WHERE at <= ? LIMIT ?)",
     RequestsKept},
    {"DELETE FROM matches WHERE id IN (SELECT id FROM matches WHERE at <= ? LIMIT ?)", ResultsKept},
    {"DELETE FROM ad_tickets WHERE id IN (SELECT id FROM ad_tickets WHERE issued <= ? LIMIT ?)", ResultsKept},
    // Entries of leagues that are fully paid. The leagues themselves stay, so that a wrong clock can't reopen one.
    {"DELETE FROM league_entries WHERE (league, account) IN (SELECT league, account "
     "FROM leagues CROSS JOIN league_entries ON league = id WHERE paid = 1 AND finish <= ? LIMIT ?)",
     0},
    {"DELETE FROM notices WHERE id IN (SELECT id FROM notices WHERE expires <= ? LIMIT ?)", 0},
    {"DELETE FROM sessions WHERE sid IN (SELECT sid FROM sessions WHERE expires <= ? LIMIT ?)", 0},
    {"DELETE FROM reset_codes WHERE email IN (SELECT email FROM reset_codes WHERE expires <= ? LIMIT ?)", 0}};
constexpr size_t Tasks = std::size(Lists) + 2;

}  // namespace

void Tidying::Step(Work& work, double clock) {
    if (work.Today() != day) {
        *this = Tidying(forStrangers);
        day = work.Today();
        work.attempts.DropOld(work.now);
        work.dayFiles.DropOld(work.now);
    }
    if (clock < next || task == Tasks) return;
    next = clock + StepEvery;
    Store::Transaction all(work.store);
    while (task < Tasks && GoOn(work)) ++task;
    all.Commit();
}

/// True when today's task is done. League prizes come first, since leagues end with a game day.
bool Tidying::GoOn(Work& work) {
    if (task == 0) return Leagues::RewardNext(work, StepRows);
    if (task > std::size(Lists)) return DeleteUnusedAccounts(work);
    const Old& old = Lists[task - 1];
    return work.store.Run(old.deletion, work.now - old.kept, StepRows) < StepRows;
}

/// Deletes accounts without a finished match, e-mail address or Google identity: after a week if they have no team and
/// never had money, on a public server after 60 days in any case. Goes through them once a day. Without INDEXED BY,
/// SQLite would read all accounts that have no Google identity.
bool Tidying::DeleteUnusedAccounts(Work& work) {
    const auto unused = work.store.Rows<int64_t, std::string, int>(
        "SELECT seen, id, team_id FROM accounts INDEXED BY accounts_unused WHERE (seen, id) > (?, ?) AND seen <= ? "
        "AND played = 0 AND email IS NULL AND google_id IS NULL ORDER BY seen, id LIMIT ?",
        lastSeen, lastAccount, work.now - UnusedKept, StepRows);
    for (const auto& [seen, id, team] : unused)
        if (forStrangers && seen <= work.now - UnplayedKept)
            work.store.Run("DELETE FROM accounts WHERE id = ?", id);
        else if (team == 0)
            work.store.Run(
                "DELETE FROM accounts WHERE id = ? AND NOT EXISTS (SELECT 1 FROM ledger WHERE account = accounts.id)",
                id);
    if (int(unused.size()) < StepRows) return true;
    std::tie(lastSeen, lastAccount, std::ignore) = unused.back();
    return false;
}

}  // namespace Vorlane
