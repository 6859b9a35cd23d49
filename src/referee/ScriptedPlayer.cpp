#include "referee/ScriptedPlayer.h"

#include <algorithm>
#include <sstream>

#include "match/ShotCommand.h"
#include "referee/Lineups.h"

namespace Vorlane {

using namespace Match;

namespace {

constexpr double Loading = 0.3, Thinking = 0.5, Rolling = 1.2, PingEvery = 2, FrameEvery = 0.1;

}  // namespace

ScriptedPlayer::ScriptedPlayer(const std::string& words, std::function<void(OnlineOp, std::string)> send)
    : send(std::move(send)) {
    std::istringstream in(words);
    for (std::string word; in >> word;) script.push_back(word);
    if (script.empty()) script.push_back("shoot");
}

std::string ScriptedPlayer::NextWord() {
    const std::string word = script.front();
    if (script.size() > 1) script.pop_front();
    return word;
}

void ScriptedPlayer::Tick(double time) {
    now = time;
    if (end) return;
    if (start && now - pinged >= PingEvery) {
        pinged = now;
        Say(OnlineOp::Ping, PingMessage{++pings});
    }
    if (sendsFrames && shotAt >= 0 && now - shotAt >= FrameEvery) SendFrame();
    while (!plans.empty() && plans.front().due <= now) {
        const auto act = std::move(plans.front().act);
        plans.pop_front();
        act();
    }
}

// ---- What it hears

void ScriptedPlayer::Hear(OnlineOp op, const std::string& body) {
    switch (op) {
        case OnlineOp::Start:
            start = FromJson<OnlineStartMessage>(body);
            if (script.front() == "absent") return;
            return Later(Loading, [this] { send(OnlineOp::Ready, "{}"); });
        case OnlineOp::Kickoff: return Say(OnlineOp::Lineup, LineupMessage{.slot = start->slot});
        case OnlineOp::LineupRelay:
            if (auto lineup = FromJson<LineupMessage>(body)) lineups[size_t(lineup->slot)] = std::move(*lineup);
            return;
        case OnlineOp::Turn:
            if (const auto told = FromJson<OnlineTurnMessage>(body)) {
                turn = told->turn_index;
                active = told->slot;
                bonus = told->rattanBonusPion;
                TakeTurn(told->slot, told->shot_index);
            }
            return;
        case OnlineOp::ShotRelay:
            if (const auto shot = FromJson<ShotCommand>(body)) shots = shot->shotIndex;
            return;
        case OnlineOp::ResultRelay: lying = body; return;
        case OnlineOp::GoalRelay:
            if (const auto goal = FromJson<OnlineGoalMessage>(body)) ++scores[size_t(goal->slot)];
            lying.clear();
            return;
        case OnlineOp::Timeout:
            if (const auto late = FromJson<OnlineTimeoutMessage>(body); late && late->resolving)
                Later(Rolling, [this] { ReportResult(false); });
            return;
        case OnlineOp::HalfTime:
            half = 2;
            lying.clear();
            return;
        case OnlineOp::Sync:
            if (const auto sync = FromJson<OnlineSyncMessage>(body)) Recall(*sync);
            return;
        case OnlineOp::End: end = FromJson<OnlineEndMessage>(body); return;
        default: return;
    }
}

void ScriptedPlayer::Recall(const OnlineSyncMessage& sync) {
    plans.clear();
    shotAt = -1;
    std::ranges::copy(sync.scores, scores.begin());
    turn = sync.turn_index;
    active = sync.active;
    shots = sync.shot_index;
    half = sync.half;
    bonus = sync.rattanBonusPion;
    lying = sync.last_result;
    if (sync.phase == "aiming") TakeTurn(sync.active, sync.shot_index);
}

// ---- What it does

/// Against the computer it plays both sides, and the computer's side only shoots.
void ScriptedPlayer::TakeTurn(int slot, int shotsBefore) {
    shots = shotsBefore;
    plans.clear();
    const OnlinePlayer* opponent = start->Opponent(start->slot);
    if (slot == start->slot)
        Later(Thinking, [this] { Play(shots > 0 ? "shoot" : NextWord()); });
    else if (opponent && opponent->bot)
        Later(Thinking, [this] { Shoot(); });
}

void ScriptedPlayer::Play(const std::string& word) {
    if (word == "idle") return;
    if (word == "pass") return Say(OnlineOp::Pass, OnlinePassMessage{turn, active});
    if (word == "forfeit") return send(OnlineOp::Forfeit, "{}");
    if (word == "away") absence = 5;
    if (word == "gone") absence = -1;
    if (absence) return;
    if (word == "emote") Say(OnlineOp::Emote, OnlineEmoteMessage{start->slot, "joie"});
    if (word == "power") ArmPower();
    Shoot(word == "keep" ? 0.3f : 0.6f);
    if (word == "goal") plans.back().act = [this] { ReportGoal(); };
    if (word == "keep") plans.back().act = [this] { ReportResult(true); };
    if (word == "foul") plans.back().act = [this] { ReportResult(false, true); };
}

void ScriptedPlayer::Shoot(float power) {
    ++shots;
    shotAt = now;
    Say(OnlineOp::Shot, ShotCommand{turn, shots, active, Shooter(), 1, 0.1f, power});
    Later(Rolling, [this] { ReportResult(false); });
}

/// Made-up positions: the pieces in two rows, the ball slightly moved.
std::vector<PiecePose> ScriptedPlayer::Poses() const {
    const int pions = start->config ? start->config->pions : 5;
    std::vector<PiecePose> poses{{TurnResult::BallId, float(turn % 5) - 2, 0.3f, 0.5f}};
    for (int slot : {0, 1})
        for (int i = 0; i < pions; ++i)
            poses.push_back({Pieces::Id(slot, i), slot ? 4.0f : -4.0f, 0.2f, float(i) * 2 - 4});
    return poses;
}

void ScriptedPlayer::ReportResult(bool passed, bool fouled) {
    shotAt = -1;
    TurnResult result{.passReceived = passed, .shotIndex = shots, .turnIndex = turn, .poses = Poses()};
    if (passed) result.actions.push_back({MatchAction::Pass, Pieces::Id(active, 2), Shooter()});
    if (fouled) result.foulSlot = active;
    lying = ToJson(result);
    send(OnlineOp::Result, lying);
}

void ScriptedPlayer::ReportGoal() {
    shotAt = -1;
    ++scores[size_t(active)];
    lying.clear();
    Say(OnlineOp::Goal,
        OnlineGoalMessage{.shot_index = shots, .turn_index = turn, .slot = active, .scorer = Shooter()});
}

void ScriptedPlayer::SendFrame() {
    shotAt = now;
    if (const auto frame = encoder.Encode({.shotIndex = shots, .turnIndex = turn, .poses = Poses()}))
        Say(OnlineOp::Frame, *frame);
}

void ScriptedPlayer::ArmPower() {
    constexpr PowerId Simple[] = {PowerId::MoabiWall, PowerId::RockSphere, PowerId::Eruption};  // need no target
    for (const LineupCard& card : lineups[size_t(start->slot)].lineup) {
        const PowerId power = Lineups::PowerOf(lineups[size_t(start->slot)], card.pion);
        if (std::ranges::find(Simple, power) == std::end(Simple)) continue;
        return Say(OnlineOp::Power,
                   PowerCommand{.turnIndex = turn, .playerSlot = active, .pionId = card.pion, .power = power});
    }
}

}  // namespace Vorlane
