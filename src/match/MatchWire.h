#pragma once
// Shots, results and powers as the other phone sends them. What can't be a message of a sane match doesn't get in: no
// value comes back, and the log says why. Sending one is ToJson.

#include <optional>
#include <string_view>

#include "match/Powers.h"
#include "match/ShotCommand.h"
#include "match/TurnResult.h"

namespace Vorlane::Match {

std::optional<ShotCommand> ReadShotCommand(std::string_view json);
std::optional<TurnResult> ReadTurnResult(std::string_view json);
/// Whether the power may be armed is for MatchSimulation to say.
std::optional<PowerCommand> ReadPowerCommand(std::string_view json);

}  // namespace Vorlane::Match
