/*
 * Parses JSON, then judges it: ReadMessage calls FromJson and hands the value to the Plausible
 * overload for its type. The three public readers differ only in the type and the label for the
 * log, so a further message type needs its own overload before it can use the template.
 */
#include "match/MatchWire.h"

#include <algorithm>
#include <string>

#include "base/Log.h"
#include "match/MatchState.h"

namespace Vorlane::Match {

// -1 stands for no side.
static bool IsSlotOrNone(int slot) {
    return slot >= -1 && slot <= 1;
}

static bool Plausible(const ShotCommand& shot) {
    return shot.IsPlayable();
}

static bool Plausible(const TurnResult& result) {
    return std::ranges::all_of(result.poses, &PiecePose::IsOnPitch) && IsSlotOrNone(result.scoringSlot) &&
           IsSlotOrNone(result.foulSlot) && MatchState::IsSideMask(result.moabiTriggeredMask) &&
           MatchState::IsSideMask(result.sanctuaryBrokenMask);
}

// Stone sizes are not judged here; StoneFieldGeometry::Valid does that before walls are placed.
static bool Plausible(const PowerCommand& power) {
    return std::ranges::all_of(power.displaced, &PiecePose::IsOnPitch);
}

template <class Message>
static std::optional<Message> ReadMessage(std::string_view json, const char* name) {
    auto message = FromJson<Message>(json);
    if (message && Plausible(*message)) return message;
    // Keeps a huge message from filling the log; substr accepts shorter ones.
    constexpr size_t Shown = 200;
    LogWarning(std::string("[MatchWire] ") + name + (message ? " refusé : " : " illisible : ") +
               std::string(json.substr(0, Shown)));
    return {};
}

std::optional<ShotCommand> ReadShotCommand(std::string_view json) {
    return ReadMessage<ShotCommand>(json, "Tir");
}

std::optional<TurnResult> ReadTurnResult(std::string_view json) {
    return ReadMessage<TurnResult>(json, "Résultat");
}

std::optional<PowerCommand> ReadPowerCommand(std::string_view json) {
    return ReadMessage<PowerCommand>(json, "Pouvoir");
}

}  // namespace Vorlane::Match
