/*
 * Keeps the player's notices current from two sources: single ones pushed over the live channel,
 * and the whole list, which is read again on each connection. Both paths drop codes that aren't
 * shown and report new notices through `Announce`, whose set of ids prevents a second report.
 * Server times from either source set a clock offset, from which the age of a notice and the end
 * of a challenge are worked out. The newest date seen is kept in the preferences, apart from the
 * list.
 */
#include "player/NoticeService.h"

#include <algorithm>
#include <cstdio>
#include <stdexcept>

#include "backend/Backend.h"
#include "backend/LiveChannel.h"
#include "base/LocalDate.h"
#include "engine/Preferences.h"
#include "engine/SleeplessClock.h"
#include "protocol/MatchTimes.h"

namespace Vorlane {
namespace {

/// Unix seconds of "2026-03-14T12:00:00Z"; none if it isn't a date.
std::optional<double> ReadDate(const std::string& text) {
    LocalDate date;
    int hour = 0, minute = 0, second = 0;
    // All six numbers must be read; whatever follows the seconds, such as "Z", is ignored.
    if (std::sscanf(text.c_str(), "%d-%d-%dT%d:%d:%d", &date.year, &date.month, &date.day, &hour, &minute, &second) !=
        6)
        return {};
    try {
        // The date gives midnight and the time is added in seconds: 12:00:00 adds 12 * 3600 =
        // 43200.
        return double(date.ToUnixSeconds() + hour * 3600 + minute * 60 + second);
    } catch (const std::out_of_range&) {
        return {};
    }
}

bool IsShown(const Notice& notice) {
    switch (NoticeCode(notice.code)) {
        case NoticeCode::Challenge:
        case NoticeCode::ChallengeDeclined:
        case NoticeCode::FriendJoined:
        case NoticeCode::TournamentEnded:
        case NoticeCode::RewardReady:
        case NoticeCode::FriendRequest:
        case NoticeCode::FriendAccepted: return true;
    }
    // Codes this version doesn't know end here, so a newer server can send them without showing
    // the player an empty entry.
    return false;
}

std::string SeenKey() {
    return "notifications.seen." + The<BackendSession>().UserId();
}

}  // namespace

NoticeService::NoticeService() {
    The<LiveChannel>().MessageReceived.Add(this, [this](std::string_view about, JsonView fields) {
        if (about == "notice") ReceiveNotice(fields["notice"]);
    });
    // Reads the notices that were sent while the channel was closed.
    The<LiveChannel>().OnConnected.Add(this, [this] { ReadAgain(); });
}

Task<Reply<NoticeList>> NoticeService::Read() {
    auto reply = co_await Backend::Call<NoticeList>("notices_list", NoticesCall{}, RetryPolicy::ForPlayer());
    if (!reply) co_return reply;
    // A reply without a time has 0 here and leaves the clock as it was.
    if (reply->now > 0) SetClock(double(reply->now));
    std::erase_if(reply->notices, [](const Notice& notice) { return !IsShown(notice); });
    // This runs before the new list is returned, so `Knows` still compares with the previous one.
    if (Loaded())
        for (const Notice& notice : reply->notices)
            if (!Knows(notice)) Announce(notice);
    co_return reply;
}

bool NoticeService::Knows(const Notice& notice) const {
    const auto& known = Current().notices;
    // A notice without an id never counts as known, since two of them couldn't be told apart.
    return !notice.id.empty() && std::ranges::find(known, notice.id, &Notice::id) != known.end();
}

void NoticeService::SetClock(double serverTime) {
    // If the server says 1000 while the local clock shows 400, the offset is 600; at 450 the
    // server's time is then taken as 1050.
    clockOffset = serverTime - SleeplessClock::Now();
}

void NoticeService::ReceiveNotice(JsonView fields) {
    Notice notice;
    if (!JsonDetail::Read(fields, notice)) return;
    if (!IsShown(notice)) return;
    // A notice may come late, after the phone has slept: the server's time is at least this.
    if (const auto sent = ReadDate(notice.create_time)) SetClock(std::max(*sent, SleeplessClock::Now() + clockOffset));
    if (!Knows(notice))
        Edit([&](NoticeList& mine) {
            // A friend's new challenge replaces the earlier one, which was withdrawn or has expired.
            if (notice.code == int(NoticeCode::Challenge))
                std::erase_if(mine.notices, [&](const Notice& earlier) {
                    // The code is compared too, so that other notices from the same friend stay.
                    return earlier.code == notice.code && earlier.sender_id == notice.sender_id;
                });
            // New notices go to the front of the list.
            mine.notices.insert(mine.notices.begin(), notice);
        });
    Announce(notice);  // even if the first list already had it
}

void NoticeService::Announce(const Notice& notice) {
    // `insert` reports true only for an id that wasn't in the set, so a notice that comes live and
    // again with the list raises the event once.
    if (announced.insert(notice.id).second) Arrived(notice);
}

void NoticeService::Drop(const std::string& challenge) {
    Edit([&](NoticeList& mine) {
        std::erase_if(mine.notices, [&](const Notice& notice) {
            return notice.code == int(NoticeCode::Challenge) && notice.content == challenge;
        });
    });
}

void NoticeService::Settle(const std::vector<Reward>& claimed) {
    const auto isSettled = [&](const Notice& notice) {
        return notice.code == int(NoticeCode::RewardReady) &&
               std::ranges::find(claimed, notice.subject, &Reward::title) != claimed.end();
    };
    // Checked first so that the list is edited only if there is something to remove.
    if (std::ranges::any_of(Current().notices, isSettled))
        Edit([&](NoticeList& mine) { std::erase_if(mine.notices, isSettled); });
}

double NoticeService::AgeOf(const Notice& notice) const {
    const auto date = ReadDate(notice.create_time);
    // With an offset of 600, a clock at 450 and a date of 1020, the age is 30. A date slightly
    // ahead of the estimated clock gives 0 instead of a negative age, and so does an unreadable
    // one.
    return date ? std::max(0.0, SleeplessClock::Now() + clockOffset - *date) : 0;
}

bool NoticeService::IsOpen(const Notice& notice) const {
    return notice.code == int(NoticeCode::Challenge) && AgeOf(notice) < MatchTimes::ChallengeLife;
}

std::string NoticeService::SeenUntil() const {
    return Preferences::Text(SeenKey());
}

int NoticeService::Unseen() const {
    const std::string seen = SeenUntil();
    // Before anything was marked, the stored text is empty and every notice with a date counts as
    // unseen.
    return int(std::ranges::count_if(Current().notices, [&](const Notice& n) { return n.create_time > seen; }));
}

void NoticeService::MarkSeen() {
    std::string newest = SeenUntil();
    // Starts from the stored mark, so the mark can't move back when the newest notice has been
    // removed from the list.
    for (const Notice& notice : Current().notices) newest = std::max(newest, notice.create_time);
    if (newest == SeenUntil()) return;
    Preferences::Set(SeenKey(), newest);
    Preferences::Flush();
    // The list itself wasn't edited, so the change has to be announced here, for example for a
    // count of unseen notices.
    Changed();
}

}  // namespace Vorlane
