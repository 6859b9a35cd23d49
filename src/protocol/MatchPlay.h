#pragma once
// Messages between the phones and the referee during a match. Each is a number and the JSON text of one record, "{}"
// for messages without fields. Shots, results, frames and powers are records of the rules: match/MatchWire.h reads
// them.

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "match/EssenceLedger.h"
#include "match/Ratings.h"
#include "match/TurnResult.h"
#include "protocol/MatchTimes.h"

namespace Vorlane {

enum class OnlineOp : int64_t {
    // From the phone.
    Ready = 1,           // {}
    Shot = 2,            // Match::ShotCommand
    Result = 3,          // Match::TurnResult
    Goal = 4,            // OnlineGoalMessage
    Emote = 5,           // OnlineEmoteMessage
    Forfeit = 6,         // {}
    Frame = 7,           // Match::CompactFrame
    Lineup = 8,          // LineupMessage
    Power = 9,           // Match::PowerCommand
    Pass = 10,           // OnlinePassMessage
    LoadingFailed = 11,  // {}
    Ping = 12,           // PingMessage

    // To the phone. A relay passes on what the other phone sent.
    Start = 101,    // OnlineStartMessage
    Kickoff = 102,  // {}
    Turn = 103,     // OnlineTurnMessage
    ShotRelay = 104,
    ResultRelay = 105,
    GoalRelay = 106,
    EmoteRelay = 107,
    Timeout = 108,  // OnlineTimeoutMessage
    Away = 109,     // OnlineAwayMessage
    Back = 110,     // {}
    End = 111,      // OnlineEndMessage
    Sync = 112,     // OnlineSyncMessage
    FrameRelay = 113,
    LineupRelay = 114,  // of either slot, as the server has checked it
    HalfTime = 115,     // OnlineHalfTimeMessage
    PowerRelay = 116,
    Settling = 117,  // {}: the result is being saved
    Pong = 118       // PongMessage
};

struct OnlineTurnMessage {
    int rattanBonusPion = -1;  // the piece that may take the bonus shot of a RattanWeave
    int shot_index = 0;        // shots taken in this turn
    int turn_index = 0;
    int slot = 0;         // whose turn it is
    float turn_time = 0;  // seconds left
    float match_time = 0;
    std::array<int, 2> owed_turns{};  // to each side, after fouls
    /// Of each side. Corrects the phone's own count, which may differ: a shot near the start of the final rush can fall
    /// before it on the phone and after it on the server.
    std::vector<int> essence;

    VORLANE_RECORD(rattanBonusPion, shot_index, turn_index, slot, turn_time, match_time, owed_turns, essence)
};

struct OnlineGoalMessage {
    int shot_index = 0;
    std::vector<Match::MatchAction> actions;  // of the shot, up to the goal
    bool finalRush = false;
    int turn_index = 0;
    int slot = 0;     // that scored
    int scorer = -1;  // piece
    int foul_slot = -1;
    std::vector<int> scores;  // always empty

    /// The result of the shot that scored, without positions.
    Match::TurnResult Result() const {
        return {.actions = actions,
                .finalRush = finalRush,
                .shotIndex = shot_index,
                .turnIndex = turn_index,
                .scoringSlot = slot,
                .foulSlot = foul_slot};
    }

    VORLANE_RECORD(shot_index, actions, finalRush, turn_index, slot, scorer, foul_slot, scores)
};

struct OnlineEmoteMessage {
    int slot = 0;
    std::string emote_id;

    VORLANE_RECORD(slot, emote_id)
};

/// A turn given up without a shot.
struct OnlinePassMessage {
    int turnIndex = 0;
    int playerSlot = 0;

    VORLANE_RECORD(turnIndex, playerSlot)
};

struct OnlineTimeoutMessage {
    int turn_index = 0;
    bool resolving = false;  // true: play the shot under way to its end here; false: the turn is lost
    int shot_index = 0;      // shots that have counted in the lost turn
    bool powered = false;    // and whether a power has

    VORLANE_RECORD(turn_index, resolving, shot_index, powered)
};

/// That side has disconnected, and loses the match after so many seconds.
struct OnlineAwayMessage {
    int slot = 0;
    int seconds = 0;

    VORLANE_RECORD(slot, seconds)
};

struct OnlineHalfTimeMessage {
    int half = 2;
    int kickoff = 0;  // the side that kicks off
    float pause = MatchTimes::HalfTime;

    VORLANE_RECORD(half, kickoff, pause)
};

/// The phone leaves `level` at 0; the server fills it.
struct LineupCard {
    int pion = 0;
    std::string card;
    std::string name;
    Match::PlayerRole role = Match::PlayerRole::Gardien;
    int power = 0, glide = 0, stability = 0, control = 0, strike = 0;
    int level = 0;

    VORLANE_RECORD(pion, card, name, role, power, glide, stability, control, strike, level)
};

struct LineupMessage {
    int slot = 0;
    std::vector<LineupCard> lineup;
    std::string formation;

    VORLANE_RECORD(slot, lineup, formation)
};

struct PingMessage {
    int n = 0;          // from 1; the answer has the same
    bool away = false;  // the game is in the background

    VORLANE_RECORD(n, away)
};

/// Also tells what the server's clocks show: a phone that slept, or got its messages late, corrects its own.
struct PongMessage {
    int n = 0;
    int turn_index = 0, shot_index = 0;        // of the present turn; 0 while the clocks stand still
    float turn_time = 0, match_time = 0;       // seconds left
    float grace = MatchTimes::ReconnectGrace;  // seconds for which this phone may try to reconnect

    VORLANE_RECORD(n, turn_index, shot_index, turn_time, match_time, grace)
};

/// Stone walls that rose at the start of a turn, and the rock prison standing then: walls push no piece into its rocks.
struct StoneRise {
    int owner = 0, remaining = 0;
    Match::PowerCommand command;
    std::optional<Match::PowerCommand> prison;

    VORLANE_RECORD(owner, remaining, command, prison)
};

/// The whole state of a match, for a phone that reconnects or whose report was refused.
struct OnlineSyncMessage {
    Match::PowerCommand pendingDjalondePower;  // of any kingdom: armed, and waiting for its caster's shot
    int rattanBonusPion = -1;
    std::vector<Match::MoabiWallSnapshot> moabiWalls;
    int shot_index = 0;
    std::vector<Match::StoneFieldSnapshot> stoneFields;
    std::vector<Match::ForestSanctuarySnapshot> sanctuaries;
    bool progressionReady = false;  // the next four fields are set
    int lastPowerTurn = -1;
    std::vector<Match::PowerProgression> powers;
    std::vector<int> passBonus;   // pieces
    std::vector<int> passChains;  // one count per side
    int slot = 0;                 // the receiver's
    std::string phase;            // "aiming", "resolving", "goal", "settling"
    int turn_index = 0;
    int active = 0;
    std::vector<int> scores;
    float match_time = 0, turn_time = 0;
    std::string last_result;  // Match::TurnResult as JSON text: where everything lies
    int half = 1;
    std::vector<Match::RootsSnapshot> roots;
    std::vector<Match::RockPrisonSnapshot> prisons;
    bool kickoff = false;  // pieces stand where a kick-off puts them, and `last_result` is empty
    /// The walls that have risen since `last_result`, in order. Each has pushed away the pieces in its place, which the
    /// phone must repeat.
    std::vector<StoneRise> stone_rises;
    std::array<int, 2> owed_turns{};
    std::vector<Match::GoalTally> scorers;
    float freeze_time = 0;  // seconds for which a power still holds the clocks

    /// The phase alone isn't enough: it is "resolving" before the first turn and at half-time, too.
    bool ShotIsUnderWay() const { return phase == "resolving" && shot_index > 0; }

    VORLANE_RECORD(pendingDjalondePower, rattanBonusPion, moabiWalls, shot_index, stoneFields, sanctuaries,
                   progressionReady, lastPowerTurn, powers, passBonus, passChains, slot, phase, turn_index, active,
                   scores, match_time, turn_time, last_result, roots, prisons, half, kickoff, stone_rises, owed_turns,
                   scorers, freeze_time)
};

}  // namespace Vorlane
