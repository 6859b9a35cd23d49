/*
 * Runs one match from the gathering of its players to the result. The lobby decides when to start
 * or cancel; Start then creates the referee, which takes over play, and endedAt marks the end of
 * either path. Tick drives all this and hands out a record to save, and the caller answers with
 * Publish once the result may be shown. One mutex guards the state: the entry points lock it,
 * while helpers such as Reconnect, StartWhenReady and Spoiler rely on the lock being held.
 */
#include "server/RunningMatch.h"

#include <algorithm>

#include "server/MatchSeats.h"

namespace Vorlane {
namespace {

constexpr double KeptAfterEnd = 120;  // seconds, in which a disconnected phone can come back for the result
constexpr double SaveRetry = 5;       // seconds between attempts to save

}  // namespace

RunningMatch::RunningMatch(MatchSetup given, LiveChannels& live, RandomSource& random, double now)
    : setup(std::move(given)), live(live), random(random), lobby(setup.kind, setup.expected, now) {}

// The pointer leads into the list of players, so don't keep it across a join or a leave.
RunningMatch::Player* RunningMatch::Find(const std::string& account) {
    const auto found = std::ranges::find(players, account, &Player::account);
    return found == players.end() ? nullptr : &*found;
}

bool RunningMatch::Expects(const std::string& account) const {
    return std::ranges::find(setup.expected, account) != setup.expected.end();
}

void RunningMatch::Send(const Player& player, OnlineOp op, const std::string& body) {
    // Channel 0 means that the phone is disconnected, and the message is dropped.
    if (player.channel) live.Send(player.channel, ToJson(LiveMatchMessage{.match = setup.id, .op = op, .body = body}));
}

// ---- Joining and leaving

/// Must be sent before any message of the match.
void RunningMatch::ConfirmJoin(const LiveRequest& request, int channel) {
    live.Send(channel, ToJson(LiveAnswer{.re = request.id, .ok = true, .match = setup.id}));
}

bool RunningMatch::Rejoin(const std::string& account, const LiveJoin& request, int channel, double now) {
    std::lock_guard lock(mutex);
    return Reconnect(account, request, channel, now);
}

bool RunningMatch::Reconnect(const std::string& account, const LiveJoin& request, int channel, double now) {
    Player* player = Find(account);
    if (!player) return false;
    // The newest channel wins. From here on Receive ignores what still arrives through the earlier
    // one.
    player->channel = channel;
    player->session = live.SessionOf(channel);
    ConfirmJoin(request, channel);
    if (referee)
        referee->HandleReconnect(SlotOf(*player), request.fresh);
    else if (endedAt)
        CancelWithoutOpponent(now);
    else
        lobby.Join(account, now);
    return true;
}

void RunningMatch::Join(const std::string& account, const LiveJoin& request, int channel, MatchSeat seat, double now) {
    std::lock_guard lock(mutex);
    if (Reconnect(account, request, channel, now)) return;  // the phone sent two join requests
    if (referee || endedAt) {
        live.Send(channel, ToJson(LiveAnswer{.re = request.id, .error = "match_gone"}));
        return;
    }
    // Confirmed first, because StartWhenReady below may start the match at once and so send its
    // first messages.
    ConfirmJoin(request, channel);
    players.push_back({account, live.SessionOf(channel), channel, std::move(seat)});
    lobby.Join(account, now);
    StartWhenReady(now);
}

void RunningMatch::Leave(const std::string& account, double now) {
    std::lock_guard lock(mutex);
    if (referee) {
        // Once the match runs, the player stays in the list: the positions there are the referee's
        // slots, and the result still needs the account.
        if (const Player* player = Find(account)) referee->Leave(SlotOf(*player));
        return;
    }
    lobby.Leave(account, now);
    std::erase_if(players, [&](const Player& player) { return player.account == account; });
    StartWhenReady(now);
}

void RunningMatch::CancelIfEmpty(double now) {
    std::lock_guard lock(mutex);
    // Nobody has joined, so the first expected account leaves in their place; the list of expected
    // accounts must not be empty. The next Tick acts on the lobby's new state.
    if (!referee && players.empty()) lobby.Leave(setup.expected.front(), now);
}

void RunningMatch::Decline(double now) {
    std::lock_guard lock(mutex);
    lobby.Decline(now);
}

void RunningMatch::ForgetPhone(const std::string& account, const std::string& session) {
    std::lock_guard lock(mutex);
    Player* player = Find(account);
    // An empty session forgets the phone whatever its session was. Otherwise a phone that has
    // taken over since then is kept. Without a session, IsPlayingElsewhere no longer reports the
    // player.
    if (player && (session.empty() || player->session == session)) player->session.clear();
}

void RunningMatch::Receive(const std::string& account, int channel, OnlineOp op, const std::string& body) {
    std::lock_guard lock(mutex);
    const Player* player = Find(account);
    if (referee && player && player->channel == channel) referee->Receive(SlotOf(*player), op, body);
}

// ---- Time

std::optional<MatchRecord> RunningMatch::Tick(double now) {
    std::lock_guard lock(mutex);
    // Comes first, so that the lobby or the referee knows who is gone before it looks at the time.
    NoticeClosedChannels(now);
    if (!referee) {
        StartWhenReady(now);
        return {};
    }
    referee->Tick(now);
    if (referee->Published()) {
        // Publish doesn't set the end itself; the first Tick after it does.
        if (!endedAt) endedAt = now;
        return {};
    }
    // The record is handed out again until Publish is called. If it was first returned at 100, a
    // Tick at 102 returns nothing and one at 105 returns it again, so the caller may see the same
    // match more than once.
    if (!referee->Result() || (lastSaveAt && now - *lastSaveAt < SaveRetry)) return {};
    lastSaveAt = now;
    MatchRecord record{
        .id = setup.id, .terms = referee->Terms(), .verdict = *referee->Result(), .lineups = referee->CheckedLineups()};
    // Against the computer, slot 1 has no player and its account keeps the default value.
    for (const Player& player : players) record.accounts[size_t(SlotOf(player))] = player.account;
    return record;
}

std::string RunningMatch::Spoiler() const {
    if (!referee || setup.kind != Lobby::Kind::Found) return {};
    // An expected player who isn't in the list when the match runs didn't show up, or was dropped
    // before the start.
    for (const std::string& account : setup.expected)
        if (!Find(account)) return account;
    const auto& result = referee->Result();
    if (!result || result->forfeitSlot < 0) return {};
    // Whoever leaves an opponent that lets turns pass is no quitter.
    const size_t slot = size_t(result->forfeitSlot);
    // This counts the turns missed by the opponent of the one who gave up. If slot 0 gave up, 2
    // missed turns in slot 1 blame slot 1, exactly 1 blames nobody, and 0 blames slot 0 if it gave
    // up early.
    const int missed = result->turnsMissed[1 - slot];
    if (missed > 1) return players[1 - slot].account;
    return missed == 0 && result->GivenUpEarly() ? players[slot].account : "";
}

std::string RunningMatch::TakeSpoiler() {
    std::lock_guard lock(mutex);
    if (spoilerTaken) return {};
    std::string spoiler = Spoiler();
    // An account is handed out once. An empty answer doesn't count, so the question can be asked
    // again later.
    spoilerTaken = !spoiler.empty();
    return spoiler;
}

void RunningMatch::NoticeClosedChannels(double now) {
    for (Player& player : players) {
        if (!player.channel || live.IsOpen(player.channel)) continue;
        // Clearing the channel makes sure that a disconnect is reported once and not at each Tick.
        player.channel = 0;
        if (referee)
            referee->HandleDisconnect(SlotOf(player));
        else
            lobby.HandleDisconnect(player.account, now);
    }
}

void RunningMatch::StartWhenReady(double now) {
    if (referee || endedAt) return;
    switch (lobby.StateAt(now)) {
        case Lobby::State::Waiting: return;
        case Lobby::State::Cancelled: return CancelWithoutOpponent(now);
        case Lobby::State::NeedsComputer:
            // Players who are away lose their place, so that Start finds fewer than two and fills
            // the other seat with the computer.
            std::erase_if(players, [&](const Player& player) { return !lobby.IsHere(player.account); });
            return Start(now);
        case Lobby::State::Complete: return Start(now);
    }
}

void RunningMatch::Start(double now) {
    MatchTerms terms{
        .mode = setup.mode, .config = setup.config, .tournament = setup.tournament, .campaign = setup.campaign};
    const bool againstComputer = players.size() < 2;
    // Chance decides who gets slot 0. The swap must come before SlotOf is used below, and the
    // order must not change afterwards.
    if (!againstComputer && random.Below(2)) std::swap(players[0], players[1]);
    for (const Player& player : players) terms.seats[size_t(SlotOf(player))] = player.seat;
    // One match is enough: friendly becomes true if the usedUp of either seat names an account
    // that plays here.
    for (const Player& player : players)
        for (const std::string& usedUp : player.seat.usedUp) terms.friendly |= Find(usedUp) != nullptr;
    if (againstComputer)
        terms.seats[1] = setup.computer ? *setup.computer : MatchSeats::Bot(random, players[0].seat.player);
    const auto send = [this](int slot, OnlineOp op, const std::string& body) {
        // The computer's slot lies beyond the list of players, so messages to it are dropped.
        if (size_t(slot) < players.size()) Send(players[size_t(slot)], op, body);
    };
    referee = std::make_unique<Referee>(std::move(terms), now, Phones{send});
}

void RunningMatch::CancelWithoutOpponent(double now) {
    // Called again when a phone returns after the cancellation, so the first time is kept.
    if (!endedAt) endedAt = now;
    const OnlineEndMessage end{.scores = {0, 0}, .reason = "cancelled", .cancel_reason = "opponent_missing"};
    for (const Player& player : players) Send(player, OnlineOp::End, ToJson(end));
}

void RunningMatch::Publish(std::array<OnlineEndMessage, 2> ends) {
    std::lock_guard lock(mutex);
    // The first result stands; a second call, or one before the match has started, changes
    // nothing.
    if (referee && !referee->Published()) referee->Publish(std::move(ends));
}

// ---- Queries

bool RunningMatch::IsWaitingFor(const std::string& account) const {
    std::lock_guard lock(mutex);
    return !referee && !endedAt && Expects(account) && !Find(account);
}

bool RunningMatch::IsPlaying(const std::string& account) const {
    std::lock_guard lock(mutex);
    const Player* player = Find(account);
    if (!player || endedAt) return false;
    // A player who has joined counts as playing even while the lobby still waits.
    return !referee || referee->IsPlaying(SlotOf(*player));
}

bool RunningMatch::IsPlayingElsewhere(const std::string& account, const std::string& session) const {
    // IsPlaying locks by itself, so it is called before the lock is taken here. The player may
    // have left in between and is looked up again.
    if (!IsPlaying(account)) return false;
    std::lock_guard lock(mutex);
    const Player* player = Find(account);
    return player && !player->session.empty() && player->session != session;
}

bool RunningMatch::IsOverFor(const std::string& account) const {
    if (IsPlaying(account)) return false;
    std::lock_guard lock(mutex);
    return Find(account);
}

bool RunningMatch::HasPendingResult(const std::string& account) const {
    std::lock_guard lock(mutex);
    // Published is checked too, because endedAt follows only at the next Tick.
    return Find(account) && !endedAt && !(referee && referee->Published());
}

bool RunningMatch::IsChallenge(const std::string& host, const std::string& guest) const {
    // IsWaitingFor takes the lock itself, so it has to be released again before the one below.
    if (lobby.MatchKind() != Lobby::Kind::Challenge || lobby.Host() != host || !IsWaitingFor(guest)) return false;
    std::lock_guard lock(mutex);
    return !lobby.IsDeclined();
}

bool RunningMatch::IsOver() const {
    std::lock_guard lock(mutex);
    return endedAt.has_value();
}

bool RunningMatch::WasCancelled() const {
    std::lock_guard lock(mutex);
    // A match that was played has handed out a record before it ended; a cancelled one never did.
    return endedAt && !lastSaveAt;
}

bool RunningMatch::EndedEarly() const {
    std::lock_guard lock(mutex);
    return endedAt && !referee && lobby.EndedEarly(*endedAt);
}

bool RunningMatch::CanBeRemoved(double now) const {
    std::lock_guard lock(mutex);
    // A played match that ended at 1000 can go from 1120 on, a cancelled one at once.
    return endedAt && now - *endedAt >= (referee ? KeptAfterEnd : 0);
}

}  // namespace Vorlane
