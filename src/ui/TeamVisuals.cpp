#include "ui/TeamVisuals.h"

namespace Vorlane {

std::shared_ptr<ITeamVisualSource> TeamVisuals::Source, TeamVisuals::Fallback;
std::shared_ptr<IPlayerAvatarSource> PlayerAvatars::Source;

TeamVisual TeamVisuals::Resolve(int slot, int teamId, const std::string& name) {
    std::optional<TeamVisual> found;
    if (Source) found = Source->TryGetTeamVisual(teamId);
    if (!found && Fallback) found = Fallback->TryGetTeamVisual(teamId);
    TeamVisual look = found.value_or(TeamVisual{});
    if (!name.empty()) look.displayName = name;
    look.color = KitForSlot(slot);
    return look;
}

void TeamVisuals::ResolvePair(int teamIdSlot0, const std::string& nameSlot0, int teamIdSlot1,
                              const std::string& nameSlot1, TeamVisual& slot0, TeamVisual& slot1) {
    slot0 = Resolve(0, teamIdSlot0, nameSlot0);
    slot1 = Resolve(1, teamIdSlot1, nameSlot1);
}

std::shared_ptr<Sprite> PlayerAvatars::TryGet(int slot, const Match::MatchContext* context) {
    return context && Source ? Source->TryGetAvatar(slot, *context) : nullptr;
}

}  // namespace Vorlane
