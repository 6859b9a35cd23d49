/*
 * Combines a team's look from the source, the fallback and the caller's name. If neither source
 * knows the team, the crest stays null and the name is empty unless given.
 */
#include "ui/TeamVisuals.h"

namespace Vorlane {

std::shared_ptr<ITeamVisualSource> TeamVisuals::Source, TeamVisuals::Fallback;

TeamVisual TeamVisuals::Resolve(int slot, int teamId, const std::string& name) {
    std::optional<TeamVisual> found;
    if (Source) found = Source->TryGetTeamVisual(teamId);
    if (!found && Fallback) found = Fallback->TryGetTeamVisual(teamId);
    TeamVisual look = found.value_or(TeamVisual{});
    if (!name.empty()) look.displayName = name;
    look.color = KitForSlot(slot);
    return look;
}

}  // namespace Vorlane
