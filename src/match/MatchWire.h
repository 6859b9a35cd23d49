#pragma once
// Reads shots, results and powers from the other phone. An implausible message is logged and gives no value. To send
// one, use ToJson.

#include <optional>
#include <string_view>

#include "match/Powers.h"
#include "match/ShotCommand.h"
#include "match/TurnResult.h"

namespace Vorlane::Match {

std::optional<ShotCommand> ReadShotCommand(std::string_view json);
std::optional<TurnResult> ReadTurnResult(std::string_view json);
/// Whether the power may be armed is checked by MatchSimulation.
std::optional<PowerCommand> ReadPowerCommand(std::string_view json);

}  // namespace Vorlane::Match
