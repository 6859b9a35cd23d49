/*
 * Keeps players' notices in the store and serves two procedures, one to list them and one to
 * delete them. SendNotice writes a row as part of the caller's work and leaves the live message
 * until the commit, so a phone that isn't connected then can still find the notice in the list.
 * Expiry is applied on reading, by comparing with the caller's time.
 */
#include "server/Notices.h"

#include <fmt/format.h>

#include <algorithm>

#include "protocol/Live.h"
#include "server/Procedures.h"
#include "server/Topics.h"

namespace Vorlane {
namespace {

constexpr int MostListed = 50;
constexpr int64_t NoticeLife = 7 * GameDay::Seconds;  // an expired challenge is still shown as missed

/// "2026-03-14T18:05:09Z"
std::string Iso8601(int64_t unixSeconds) {
    // For 18:05:09 the rest of the day is 65109 seconds: 65109 / 3600 = 18, 65109 / 60 % 60 = 5
    // and 65109 % 60 = 9.
    const int64_t day = unixSeconds / GameDay::Seconds, second = unixSeconds % GameDay::Seconds;
    return fmt::format("{}T{:02}:{:02}:{:02}Z", GameDay::Name(day), second / 3600, second / 60 % 60, second % 60);
}

NoticeList ListNotices(Caller& caller, const NoticesCall& call) {
    NoticeList list{.now = caller.now};
    // The rowid settles the order within the same second. The limit is clamped: 0 gives one row,
    // 500 gives 50.
    for (auto& [id, code, subject, content, sender, at] :
         caller.store.Rows<std::string, int, std::string, std::string, std::string, int64_t>(
             "SELECT id, code, subject, content, sender, at FROM notices WHERE account = ? AND expires > ? "
             "ORDER BY at DESC, rowid DESC LIMIT ?",
             caller.account, caller.now, std::clamp(call.limit, 1, MostListed)))
        list.notices.push_back({id, code, subject, content, sender, Iso8601(at)});
    return list;
}

Nothing DeleteNotices(Caller& caller, const NoticeIds& call) {
    if (call.ids.size() > MostListed) throw Refusal{"bad_request"};
    // The account is part of the condition, so another player's id deletes nothing, just like an
    // unknown one.
    for (const std::string& id : call.ids)
        caller.store.Run("DELETE FROM notices WHERE account = ? AND id = ?", caller.account, id);
    return {};
}

}  // namespace

void AddNotices(Procedures& procedures) {
    procedures.Add("notices_list", &ListNotices);
    procedures.Add("notices_delete", &DeleteNotices);
}

void SendNotice(Work& work, const std::string& account, NoticeCode code, const std::string& subject,
                const std::string& content, const std::string& sender) {
    const Notice notice{work.random.Hex(32), int(code), subject, content, sender, Iso8601(work.now)};
    work.store.Run("INSERT INTO notices VALUES (?, ?, ?, ?, ?, ?, ?, ?)", notice.id, account, notice.code, subject,
                   content, sender, work.now, work.now + NoticeLife);
    // Account and text are copied into the callback, since the arguments may be gone when the
    // commit comes.
    work.AfterCommit(
        [&live = work.live, account, text = ToJson(LiveNotice{.notice = notice})] { live.Send(account, text); });
}

}  // namespace Vorlane
