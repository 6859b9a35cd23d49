/*
 * Plays a scripted player against the server through a live channel, as a real client would. The
 * constructor picks an account, opens the channel, then joins a match, searches for one or waits
 * for a challenge. The server's messages pile up in `received` until `Tick` hands them to
 * `Receive`, which passes those of the current match to the `ScriptedPlayer`, and what that player
 * sends goes back through `Send`. `Tick` must be called repeatedly until `Done`, since
 * reconnecting happens there, too.
 */
#include "server/ScriptedOpponent.h"

#include "protocol/MatchSearch.h"
#include "server/Accounts.h"
#include "server/Challenges.h"
#include "server/RunningMatches.h"
#include "server/Server.h"

namespace Vorlane {

// The parameter isn't called `call`, so that the script and the lambda use the member: `given` has
// been moved from by then.
ScriptedOpponent::ScriptedOpponent(Server& server, Call given)
    : server(server), call(std::move(given)), player(call.script, [this](OnlineOp op, std::string body) {
          // Reads `call.match` at the time of sending, because a search or a challenge fills it in
          // only later.
          Send("send", LiveSend{.match = call.match, .op = op, .body = std::move(body)});
      }) {
    // Must come before Connect, which opens the channel for `account`.
    server.Do([this](Work& work) { account = ChooseAccount(work); });
    Connect();
    if (!call.match.empty())
        Join();
    else if (call.user.empty())
        Search();
}

ScriptedOpponent::~ScriptedOpponent() {
    server.CloseLive(channel);
}

// A named user wins. Otherwise it takes the first expected player for whom the match is still
// waiting, and creates an account only if there is none.
std::string ScriptedOpponent::ChooseAccount(Work& work) const {
    if (!call.user.empty()) return call.user;
    if (const auto match = work.matches.Find(call.match))
        for (const std::string& expected : match->Setup().expected)
            if (match->IsWaitingFor(expected)) return expected;
    return CreateAccount(work);
}

void ScriptedOpponent::Connect() {
    channel = server.Live().Open(account, "scripted",
                                 {.send =
                                      [this](std::string text) {
                                          // The server may call this from any thread, so the text
                                          // is only stored here and handled in the next Tick.
                                          std::lock_guard lock(mutex);
                                          received.push_back(std::move(text));
                                      },
                                  .close = [](std::string) {}});
}

template <class Record>
void ScriptedOpponent::Send(const char* what, Record record) {
    record.action = what;
    server.ReceiveLive(channel, ToJson(record));
}

void ScriptedOpponent::Search() {
    // The range from -9999 to 9999 keeps the rating from narrowing the search.
    const char* query = "+properties.mode:ranked +properties.rating:>=-9999 +properties.rating:<=9999";
    const TicketLabels labels{.client_version = "999", .match_protocol = std::to_string(MatchProtocol)};
    Send("search", LiveSearch{.ticket = {.query = query, .strings = labels}});
}

void ScriptedOpponent::Join() {
    const JoinAbout about{.client_version = "999", .match_protocol = std::to_string(MatchProtocol)};
    Send("join", LiveJoin{.match = call.match, .about = about});
}

void ScriptedOpponent::Tick(double now) {
    std::vector<std::string> texts;
    {
        // Held for the swap only. Receiving can send an answer, and if the server replied at once
        // on this thread, the `send` callback would lock the same mutex again.
        std::lock_guard lock(mutex);
        texts.swap(received);
    }
    for (const std::string& text : texts) Receive(text);
    player.Tick(now);
    // A positive absence is a break: 5 at time 100 reconnects at 105. With 0 or less there is no
    // time to return, so the opponent is done.
    if (player.absence) {
        if (*player.absence > 0) reconnectAt = now + *player.absence;
        player.absence.reset();
        server.CloseLive(channel);
        done = !reconnectAt;
    }
    if (reconnectAt && now >= *reconnectAt) {
        reconnectAt.reset();
        // The old channel is closed, so it needs a new one first, and then has to join the same
        // match again.
        Connect();
        Join();
    }
    if (player.end) done = true;
}

void ScriptedOpponent::Receive(const std::string& text) {
    const auto document = JsonDocument::Parse(text);
    const std::string* what = document ? document->Root()["on"].Text() : nullptr;
    // Texts that aren't JSON or have no "on" are ignored.
    if (!what) return;
    if (*what == "found") {
        call.match = FromJson<LiveFound>(text)->match;
        Join();
    } else if (*what == "match") {
        const auto message = FromJson<LiveMatchMessage>(text);
        // Messages of another match must not reach the script.
        if (message->match == call.match) player.Receive(message->op, message->body);
    } else if (*what == "notice") {
        ReceiveNotice(FromJson<LiveNotice>(text)->notice);
    }
}

void ScriptedOpponent::ReceiveNotice(const Notice& notice) {
    // Only the first accepted challenge counts: `call.match` is set from then on. After declining
    // it stays empty, so later challenges are declined as well.
    if (notice.code != int(NoticeCode::Challenge) || !call.match.empty()) return;
    const auto invite = FromJson<FriendInviteMessage>(notice.content);
    if (call.script.starts_with("decline"))
        return server.Do([&](Work& work) { Challenges::Decline(work, account, invite->from_id); });
    call.match = invite->match_id;
    Join();
}

}  // namespace Vorlane
