/*
 * Plays as a scripted opponent through the same live channel messages that a phone would use. The
 * constructor picks an account, goes online and then joins a given match, searches for one or
 * waits for a challenge. Incoming texts are queued by the channel's callback and handled in Beat,
 * which has to be called regularly: it also runs the puppet's clock and its planned absences, and
 * sets done at the end.
 */
#include "server/PuppetPlayer.h"

#include "protocol/MatchSearch.h"
#include "server/Accounts.h"
#include "server/Challenges.h"
#include "server/MatchHall.h"
#include "server/Server.h"

namespace Vorlane {

PuppetPlayer::PuppetPlayer(Server& server, Call given)
    : server(server), call(std::move(given)), puppet(call.script, [this](OnlineOp op, std::string body) {
          LiveSend message;
          message.match = call.match;
          message.op = op;
          message.body = std::move(body);
          Say("send", std::move(message));
      }) {
    // The order matters: going online needs the account, and joining or searching needs the
    // channel. With a user but no match nothing is sent, and HearNotice takes up a challenge
    // later.
    server.Do([this](Work& work) { account = ChooseAccount(work); });
    GoOnline();
    if (!call.match.empty())
        Join();
    else if (call.user.empty())
        Search();
}

PuppetPlayer::~PuppetPlayer() {
    // The channel's callback points into this object, so the channel is closed before the members
    // go.
    server.CloseLive(channel);
}

std::string PuppetPlayer::ChooseAccount(Work& work) const {
    if (!call.user.empty()) return call.user;
    // Without a given user, the puppet takes the first expected seat that is still open, and a new
    // account if there is none.
    if (const auto table = work.matches.Find(call.match))
        for (const std::string& expected : table->Setup().expected)
            if (table->Awaits(expected)) return expected;
    return CreateAccount(work);
}

void PuppetPlayer::GoOnline() {
    channel = server.Live().Open(account, "puppet",
                                 {.send =
                                      [this](std::string text) {
                                          std::lock_guard lock(gate);
                                          heard.push_back(std::move(text));
                                      },
                                  .close = [](std::string) {}});
}

template <class Record>
void PuppetPlayer::Say(const char* what, Record record) {
    record.action = what;
    server.HearLive(channel, ToJson(record));
}

void PuppetPlayer::Search() {
    LiveSearch search;
    search.ticket.query = "+properties.mode:ranked +properties.rating:>=-9999 +properties.rating:<=9999";
    search.ticket.strings.client_version = "999";
    search.ticket.strings.match_protocol = std::to_string(MatchProtocol);
    Say("search", std::move(search));
}

void PuppetPlayer::Join() {
    LiveJoin join;
    join.match = call.match;
    join.about = {.client_version = "999", .match_protocol = std::to_string(MatchProtocol)};
    Say("join", std::move(join));
}

void PuppetPlayer::Beat(double now) {
    std::vector<std::string> texts;
    {
        // The lock ends before the texts are handled, because Hear can call the server, and a
        // reply that comes back through the callback needs the same lock.
        std::lock_guard lock(gate);
        texts.swap(heard);
    }
    for (const std::string& text : texts) Hear(text);
    puppet.Tick(now);
    if (puppet.absence) {
        // An absence of 5 at time 100 sets the return to 105. Zero or less sets none, so the
        // puppet is done once the channel is closed.
        if (*puppet.absence > 0) back = now + *puppet.absence;
        puppet.absence.reset();
        server.CloseLive(channel);
        done = !back;
    }
    if (back && now >= *back) {
        back.reset();
        // The old channel is closed, so a new one is opened before joining the same match again.
        GoOnline();
        Join();
    }
    if (puppet.end) done = true;
}

void PuppetPlayer::Hear(const std::string& text) {
    const auto document = JsonDocument::Parse(text);
    const std::string* what = document ? document->Root()["on"].Text() : nullptr;
    if (!what) return;
    if (*what == "found") {
        call.match = FromJson<LiveFound>(text)->match;
        Join();
    } else if (*what == "match") {
        const auto message = FromJson<LiveMatchMessage>(text);
        // Messages of a match other than the current one are dropped.
        if (message->match == call.match) puppet.Hear(message->op, message->body);
    } else if (*what == "notice") {
        HearNotice(FromJson<LiveNotice>(text)->notice);
    }
}

void PuppetPlayer::HearNotice(const Notice& notice) {
    // A puppet that already has a match ignores challenges.
    if (notice.code != int(NoticeCode::Challenge) || !call.match.empty()) return;
    const auto invite = FromJson<FriendInviteMessage>(notice.content);
    if (call.script.starts_with("decline"))
        return server.Do([&](Work& work) { Challenges::Decline(work, account, invite->from_id); });
    call.match = invite->match_id;
    Join();
}

}  // namespace Vorlane
