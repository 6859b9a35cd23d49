#pragma once

namespace Vorlane {

class Scene;

/// The scoreboard with clocks, teams and the goal's announcement, on the match's canvas.
void BuildMatchHud(Scene& scene);

}  // namespace Vorlane
